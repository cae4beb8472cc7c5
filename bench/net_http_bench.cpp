// Requests to a small local server: the client library compared with libcurl's easy interface.
#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <curl/curl.h>
#include <netinet/tcp.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <thread>

#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"

namespace {

// Starts a tiny server inside the benchmark process and times small answers, parallel requests, a
// large download and a large upload, through net::HttpRequest and through libcurl. Address starts
// the server on its first call, and each connection gets its own thread running Serve. Send and
// Wait carry one of our requests from start to finish, while CurlLoop repeats a transfer on a
// single curl handle. The server relies on these two sizes, so clients must send or expect exactly
// these amounts.
constexpr std::size_t DownloadSize = 1 << 30;
constexpr std::size_t UploadSize = 1 << 28;

bool SendAll(int client, const char* data, std::size_t size) {
  while (size > 0) {
    // One call may take only part of the data, hence the loop. MSG_NOSIGNAL turns a closed
    // connection into an error result instead of a signal that would end the process.
    const ssize_t count = send(client, data, size, MSG_NOSIGNAL);
    if (count <= 0) return false;
    data += count;
    size -= static_cast<std::size_t>(count);
  }
  return true;
}

// "/small" is a short page, "/upload" answers once UploadSize bytes have arrived, anything else is a gigabyte.
void Serve(int client) {
  const int isOn = 1;
  // Sends short pieces at once instead of holding them back to join them with later data, which
  // could distort the small requests.
  setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &isOn, sizeof isOn);
  static const std::string block(1 << 18, 'x');
  static const std::string small =
      "HTTP/1.1 200 OK\r\nContent-Type: text/plain\r\nContent-Length: 100\r\n\r\n" + std::string(100, 'x');
  static const std::string large = "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(DownloadSize) + "\r\n\r\n";
  std::string request;
  std::string data(1 << 18, ' ');
  for (ssize_t count; (count = recv(client, data.data(), data.size(), 0)) > 0;) {
    request.append(data, 0, static_cast<std::size_t>(count));
    const bool isUpload = request.starts_with("POST");
    const std::size_t headEnd = request.find("\r\n\r\n");
    // The head can arrive in several pieces; request keeps growing until the blank line is there.
    if (headEnd == request.npos) continue;
    if (isUpload) {
      // Part of the body may have come with the head. With headEnd at 196 and 1,000 bytes
      // received, 1000 - 196 - 4 = 800 bytes count already and 268,434,656 are still to come.
      // Those are only counted, not stored.
      std::size_t rest = UploadSize - (request.size() - headEnd - 4);
      while (rest > 0 && (count = recv(client, data.data(), data.size(), 0)) > 0)
        rest -= static_cast<std::size_t>(count);
    }
    const bool isSmall = isUpload || request.starts_with("GET /small");
    // The connection stays open for further requests, and each has to start with an empty buffer.
    request.clear();
    if (!SendAll(client, (isSmall ? small : large).data(), (isSmall ? small : large).size())) break;
    // The size is a multiple of the block, so 4,096 whole blocks match the announced length
    // exactly.
    for (std::size_t sent = 0; !isSmall && sent < DownloadSize; sent += block.size()) {
      if (!SendAll(client, block.data(), block.size())) break;
    }
  }
  close(client);
}

// The static is initialised once, even with several callers, so one server serves the whole
// program. Port 0 lets the system pick a free port, which getsockname then reads back. Listening
// starts before the address is returned, so an early connection waits in the queue until accept
// takes it.
std::string Address(const std::string& path) {
  static const int port = [] {
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address = {.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof address;
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener, 256);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    std::thread([listener] {
      while (true) std::thread(Serve, accept(listener, nullptr, nullptr)).detach();
    }).detach();
    return ntohs(address.sin_port);
  }();
  return "http://127.0.0.1:" + std::to_string(port) + path;
}

// ru_maxrss is the highest use so far, in kilobytes on Linux. It does not fall, so a difference
// shows only growth beyond the earlier peak.
double PeakMegabytes() {
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  return static_cast<double>(usage.ru_maxrss) / 1024;
}

net::HttpRequestPtr Send(const std::string& path, const std::function<void(net::HttpRequest&)>& setUp = {}) {
  auto request = std::make_shared<net::HttpRequest>(net::Uri(Address(path)));
  request->SetDisableCache(true);
  if (setUp) setUp(*request);
  return request->Send();
}

// Keeps updating the library until the request has ended, so callers can look at the response
// straight afterwards.
void Wait(const net::HttpRequestPtr& request) {
  while (request->MoveNext()) net::HttpLibraryManager::WaitAndUpdate();
}

void OursGet(benchmark::State& state) {
  for (auto _ : state) {
    const auto request = Send("/small");
    Wait(request);
    if (!request->Response() || request->Response()->Data.size() != 100) state.SkipWithError("no answer");
  }
  state.SetItemsProcessed(state.iterations());
}

// Many requests at once share the connections allowed to one server.
void OursGetMany(benchmark::State& state) {
  for (auto _ : state) {
    std::vector<net::HttpRequestPtr> requests(100);
    for (auto& request : requests) request = Send("/small");
    for (auto& request : requests) Wait(request);
  }
  state.SetItemsProcessed(state.iterations() * 100);
}

void OursDownload(benchmark::State& state) {
  const double before = PeakMegabytes();
  for (auto _ : state) {
    std::size_t received = 0;
    Wait(Send("/large", [&](net::HttpRequest& request) {
      request.SetUseStreaming(true);
      // The body is handed over in fragments of 64 KB and only counted, so the gigabyte need not
      // be kept.
      request.SetStreamFragmentSize(1 << 16);
      request.Callback = [&](auto&, const net::HttpResponsePtr& response) {
        for (const auto& fragment : response->GetStreamedFragments()) received += fragment.Size();
      };
    }));
    if (received != DownloadSize) state.SkipWithError("cut short");
  }
  state.SetBytesProcessed(state.iterations() * DownloadSize);
  state.counters["grownMB"] = PeakMegabytes() - before;
}

void OursUpload(benchmark::State& state) {
  // Built once, outside the loop, so that filling 256 MB is not timed; each round sends the same
  // request again.
  const auto request = std::make_shared<net::HttpRequest>(net::Uri(Address("/upload")), net::HttpMethod::Post);
  request->RawData = net::Bytes(UploadSize, 'x');
  for (auto _ : state) {
    Wait(request->Send());
    if (!request->Response()) state.SkipWithError("no answer");
  }
  state.SetBytesProcessed(state.iterations() * UploadSize);
}

// libcurl takes a result other than the number of bytes offered as a failure and ends the
// transfer.
std::size_t Count(char*, std::size_t size, std::size_t count, void* received) {
  *static_cast<std::size_t*>(received) += size * count;
  return size * count;
}

void CurlLoop(benchmark::State& state, const std::string& path, std::size_t expected, const std::string& body = "") {
  CURL* const curl = curl_easy_init();
  std::size_t received = 0;
  const std::string address = Address(path);
  curl_easy_setopt(curl, CURLOPT_URL, address.c_str());
  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, Count);
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, &received);
  curl_slist* const headers = curl_slist_append(nullptr, "Expect:");  // or it waits a second before sending a body
  curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
  if (!body.empty()) {
    // libcurl does not copy the body, so it must stay alive through the loop. Without the size
    // below, it would be measured up to the first zero byte.
    curl_easy_setopt(curl, CURLOPT_POSTFIELDS, body.data());
    curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
  }
  for (auto _ : state) {
    received = 0;
    if (curl_easy_perform(curl) != CURLE_OK || received != expected) state.SkipWithError("no answer");
  }
  curl_easy_cleanup(curl);
  curl_slist_free_all(headers);
}

void CurlGet(benchmark::State& state) {
  CurlLoop(state, "/small", 100);
  state.SetItemsProcessed(state.iterations());
}

void CurlGetMany(benchmark::State& state) {
  CURLM* const many = curl_multi_init();
  const std::string address = Address("/small");
  std::size_t received = 0;
  std::vector<CURL*> handles(100);
  for (CURL*& handle : handles) {
    handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_URL, address.c_str());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, Count);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &received);
  }
  curl_multi_setopt(many, CURLMOPT_MAX_HOST_CONNECTIONS, state.range(0));
  for (auto _ : state) {
    // A finished handle runs again only after it has been removed and added anew. The multi handle
    // keeps the connections between rounds.
    for (CURL* const handle : handles) curl_multi_add_handle(many, handle);
    for (int running = 1; running > 0;) {
      curl_multi_perform(many, &running);
      if (running > 0) curl_multi_poll(many, nullptr, 0, 100, nullptr);
    }
    for (CURL* const handle : handles) curl_multi_remove_handle(many, handle);
  }
  for (CURL* const handle : handles) curl_easy_cleanup(handle);
  curl_multi_cleanup(many);
  state.SetItemsProcessed(state.iterations() * 100);
}

void CurlDownload(benchmark::State& state) {
  const double before = PeakMegabytes();
  CurlLoop(state, "/large", DownloadSize);
  state.SetBytesProcessed(state.iterations() * DownloadSize);
  state.counters["grownMB"] = PeakMegabytes() - before;
}

void CurlUpload(benchmark::State& state) {
  // The upload is answered with the short page, hence the 100 bytes expected.
  CurlLoop(state, "/upload", 100, std::string(UploadSize, 'x'));
  state.SetBytesProcessed(state.iterations() * UploadSize);
}

BENCHMARK(OursGet)->UseRealTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(CurlGet)->UseRealTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(OursGetMany)->UseRealTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(CurlGetMany)->Arg(4)->Arg(100)->UseRealTime()->Unit(benchmark::kMicrosecond);
// Downloads are registered before the uploads, whose large bodies would raise the peak and hide
// growth.
BENCHMARK(OursDownload)->UseRealTime()->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(CurlDownload)->UseRealTime()->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(OursUpload)->UseRealTime()->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK(CurlUpload)->UseRealTime()->Iterations(10)->Unit(benchmark::kMillisecond);

}  // namespace
