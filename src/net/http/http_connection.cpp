#include "net/http/http_connection.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <limits>
#include <map>
#include <mutex>
#include <thread>
#include <utility>

#include "engine/base/errors.h"
#include "net/http/cookie_jar.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_proxy.h"
#include "net/http/http_tls_client.h"
#include "net/http/protocol_factory.h"
#include "net/http/request_work.h"
#include "net/http/response_cache.h"
#include "net/http/response_reader.h"
#include "net/io/buffered_streams.h"
#include "net/io/header_parser.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

constexpr std::size_t MaxShortBody = 1 << 12;  // short enough to be sent without blocking

// The shortest idle time, in seconds, after which this server dropped a request that must not be resent. Few servers
// announce when they close idle connections, and a program that sends requests at just that pace would otherwise lose
// one after another.
std::atomic<double>& ShortestPatience(const std::string& server) {
  static std::mutex lock;
  static auto* const all = new std::map<std::string, std::atomic<double>>;  // never destroyed: threads outlive main
  const std::lock_guard guard(lock);
  return all->try_emplace(server, std::numeric_limits<double>::infinity()).first->second;
}

// Only the data that has arrived; reading beyond it throws.
class ArrivedStream : public Stream {
 public:
  explicit ArrivedStream(ByteView data) : _rest(data) {}

  std::int64_t Read(ByteSpan target) override {
    if (_rest.empty()) throw engine::IoError("the rest has not arrived yet");
    const std::size_t count = std::min(target.size(), _rest.size());
    std::copy_n(_rest.begin(), count, target.begin());
    _rest = _rest.subspan(count);
    return static_cast<std::int64_t>(count);
  }

 private:
  ByteView _rest;
};

// Accepts only as much as the system can buffer, even if the server reads nothing.
class ShortWriteStream : public Stream {
 public:
  ShortWriteStream(Stream& inner, int systemBuffer)
      : _inner(inner), _room(static_cast<std::size_t>(std::min(systemBuffer / 2, RequestWork::UploadChunkSize))) {}

  bool HasWritten() const { return _hasWritten; }

  void Write(ByteView data) override {
    if (data.size() > _room) throw engine::NotSupportedError("the request is too long to be sent at once");
    _room -= data.size();
    _hasWritten = true;
    _inner.Write(data);
  }

 private:
  Stream& _inner;
  std::size_t _room;
  bool _hasWritten = false;
};

// Whether the server has already responded, and not with success. It may then never read the rest of the request.
bool IsRejected(Stream& stream) {
  std::array<std::uint8_t, 1024> arrived;
  const std::int64_t count = std::max<std::int64_t>(0, stream.Peek(arrived));
  std::string_view text = AsText(ByteView(arrived).first(static_cast<std::size_t>(count)));
  while (text.starts_with("HTTP/1.1 1")) {  // such as "100 Continue"; the final response follows
    const auto end = text.find("\r\n\r\n");
    text.remove_prefix(end == text.npos ? text.size() : end + 4);
  }
  constexpr std::size_t StatusAt = std::string_view("HTTP/1.1 ").size();
  return text.size() > StatusAt && text.starts_with("HTTP/") && text[StatusAt] >= '3' && text[StatusAt] <= '5';
}

struct Rejection {};

class ConnectTimeout : public engine::TimeoutError {
 public:
  using TimeoutError::TimeoutError;
};

bool IsRedirect(const HttpResponse& response) {
  return response.StatusCode == 301 || response.StatusCode == 302 || response.StatusCode == 307 ||
         response.StatusCode == 308;
}

// Whether a request with this method may make the stored response outdated.
bool ChangesPages(HttpMethod method) {
  using enum HttpMethod;
  return method == Post || method == Put || method == Patch || method == Delete;
}

// The target, if the response is a redirect and the request should follow it.
std::optional<Uri> TargetOfRedirect(HttpRequest& request, HttpResponse& response) {
  if (!IsRedirect(response) || request.RedirectCount >= request.MaxRedirects) return std::nullopt;
  ++request.RedirectCount;
  const std::string* location = response.GetFirstHeaderValue("location");
  if (!location || location->empty()) {
    throw engine::KeyMissingError(fmt::format("the response {} has no Location header", response.StatusCode));
  }
  Uri target = request.GetUri().Resolve(*location);
  const bool isForSockets = target.Scheme() == "ws" || target.Scheme() == "wss";
  const bool isAllowed = isForSockets ? request.ProtocolHandler == SupportedProtocol::WebSocket
                                      : target.Scheme() == "http" || target.Scheme() == "https";
  if (!isAllowed) {
    throw engine::FormatError(fmt::format("a server cannot redirect to \"{}:\"", target.Scheme()));
  }
  if (!request.Work().CallOnBeforeRedirection(response, target)) {
    HttpLibraryManager::GetLogger()->Information("HttpConnection", "a redirect was refused");
    return std::nullopt;
  }
  // Servers often answer a posted form with a redirect to the same page. Posting the form there again would repeat the
  // order endlessly.
  const bool isBack =
      target.Origin() == request.GetUri().Origin() && target.PathAndQuery() == request.GetUri().PathAndQuery();
  if (isBack && ChangesPages(request.MethodType) && response.StatusCode <= 302) return std::nullopt;
  return target;
}

void CheckAddress(const Uri& uri) {
  const std::string& scheme = uri.Scheme();
  if (scheme != "http" && scheme != "https" && scheme != "ws" && scheme != "wss") {
    throw engine::ArgumentError(fmt::format("{} begins with neither http:// nor https://", uri.Loggable()));
  }
  if (uri.Host().empty()) throw engine::ArgumentError(fmt::format("{} has no host", uri.Loggable()));
}

std::vector<std::string> NamesFor(const Uri& server) {
  if (HttpExtensions::IsHostIPAddress(server)) return {};
  return {server.DnsHost()};
}

bool IsSame(const std::shared_ptr<Credentials>& a, const std::shared_ptr<Credentials>& b) {
  return a == b || (a && b && *a == *b);
}

void TakeCookies(const HttpRequest& request, HttpResponse& response) {
  const auto* const headers = response.GetHeaderValues("set-cookie");
  if (!request.CookiesEnabled || !headers) return;
  response.Cookies = CookieJar::SetFromResponse(*headers, request.GetUri());
  CookieJar::SaveSoon();
}

}  // namespace

bool HttpConnection::IsRemovable() const {
  return HttpConnectionBase::IsRemovable() || (IsFree() && _keepAliveTimeout && IdleTime() >= *_keepAliveTimeout);
}

void HttpConnection::ShutDown() {
  const std::lock_guard guard(_clientLock);
  _isShutDown = true;
  if (_client) _client->Abort();
}

void HttpConnection::Dispose() {
  _begun.reset();
  _keepAliveTimeout.reset();
  try {
    if (_stream && !_isShutDown) {
      // TLS says goodbye, but must not wait for a server that reads nothing.
      _client->SetSendTimeout(engine::TimeSpan::FromMilliseconds(100));
      _stream->Dispose();
    }
  } catch (const std::exception&) {  // the server has already disconnected
  }
  _stream.reset();
  const std::lock_guard guard(_clientLock);
  if (_client) _client->Dispose();
  _client.reset();
}

HttpConnectionBase::Outcome HttpConnection::WorkerMain(const HttpRequestPtr& request) {
  try {
    return Serve(request);
  } catch (const ConnectTimeout&) {
    Dispose();
    return {.error = std::current_exception(), .errorState = RequestState::ConnectionTimedOut};
  }
}

// Only for requests that need no files, run no callbacks and cannot block.
bool HttpConnection::SendAtOnce(const HttpRequestPtr& request) {
  RequestWork& work = request->Work();
  const bool isPlain = dynamic_cast<NetworkStream*>(_stream.get()) != nullptr;
  const bool isShort = !request->FieldCollector && (!request->RawData || request->RawData->size() <= MaxShortBody);
  const bool isPage = !work.WaitsForNews() && !request->UseStreaming();  // long polls may take hours
  if (!isPlain || !isShort || !isPage || request->OnBeforeHeaderSend) return false;
  if (!IsReusable(*request) || !_client->IsIdle()) return false;
  if (work.MayUseCache() && ResponseCache::MayHave(request->GetUri())) return false;
  ShortWriteStream stream(*_stream, _client->SendBufferSize());
  try {
    work.StartClock();
    _begun = Begun{.sendingError = SendOut(*request, stream), .answer = nullptr};
    return true;
  } catch (const std::exception&) {  // the worker will send it, or report the error
    if (stream.HasWritten()) Dispose();
    return false;
  }
}

// Only accepts a response that has arrived completely and need not be cached. Otherwise nothing is consumed.
bool HttpConnection::HasAnswer(const HttpRequestPtr& request) {
  std::array<std::uint8_t, BufferedReadStream::ReadBufferSize> data;
  const std::int64_t count = _stream->Peek(data);
  if (count <= 0) return false;
  const ByteSpan arrived = ByteSpan(data).first(static_cast<std::size_t>(count));
  if (AsText(arrived).find("\n\r\n") == std::string_view::npos) return false;  // the head is incomplete
  const auto stream = std::make_shared<BufferedReadStream>(std::make_shared<ArrivedStream>(arrived));
  const auto answer = std::make_shared<ResponseReader>(request, stream, false, false);
  try {
    const bool isPage = answer->Receive() && answer->StatusCode >= 200 && answer->StatusCode < 300;
    const bool isStored = request->Work().MayUseCache() && ResponseCache::IsCacheable(request->MethodType, *answer);
    if (isPage && !isStored) {
      _client->GetStream()->Read(arrived);
      _begun->answer = answer;
      return true;
    }
  } catch (const std::exception&) {  // incomplete
  }
  request->Downloaded = 0;
  return false;
}

HttpConnectionBase::Outcome HttpConnection::Serve(const HttpRequestPtr& request) {
  CheckAddress(request->GetUri());
  if (_begun) {
    CheckIsWanted();
  } else if (const ResponseReaderPtr cached = TryLoadAllFromCache(request)) {
    if (auto target = TargetOfRedirect(*request, *cached)) return {.redirectTarget = std::move(target)};
    if (!cached->IsStreamed || StreamBody(request, cached)) return {.response = cached};
  }

  if (!_begun && !IsReusable(*request)) Dispose();
  RequestWork& work = request->Work();
  bool hasRetried = false;
  bool hasLostAnswer = false;
  while (true) {
    if (!_begun && _client && !_client->IsIdle()) DropLost();
    const bool isKept = _stream != nullptr;
    Connect(request);
    CheckIsWanted();
    // A server may close an idle connection at any time, so only failures on a new one count as a retry.
    const bool mayRetry = !request->DisableRetry && (isKept || !hasRetried);
    const ResponseReaderPtr response = isKept ? ExchangeOnKept(request, mayRetry) : Exchange(request, mayRetry);
    CheckIsWanted();
    if (!response) {
      hasRetried = !isKept;
      isKept ? DropLost() : Dispose();
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      CheckIsWanted();
      continue;
    }

    TakeCookies(*request, *response);
    if (ChangesPages(request->MethodType) && response->StatusCode < 400) ResponseCache::DeleteEntity(request->GetUri());
    const bool isAsked = work.CanAnswerChallenge(*response);
    if (auto target = TargetOfRedirect(*request, *response)) {
      Dispose();
      // Most likely a loop, which only ends with the timeout, so spare the server.
      if (request->RedirectCount > 20) std::this_thread::sleep_for(std::chrono::milliseconds(100));
      return {.redirectTarget = std::move(target)};
    }
    if (response->IsStreamed && isAsked) {
      Dispose();  // discards the rest of the page
      continue;
    }
    if (response->IsStreamed) StreamBody(request, response);
    KeepOrClose(*request, *response);
    if (isAsked) continue;
    if (response->StatusCode == 304 && work.MayUseCache() && !LoadFromCache(request, *response) &&
        !std::exchange(hasLostAnswer, true)) {
      continue;  // the stored response is gone, so ask for a new one
    }
    if (work.MayUseCache() && !request->UseStreaming() && !response->IsFromCache && !response->IsCutShort() &&
        ResponseCache::IsCacheable(request->MethodType, *response)) {
      ResponseCache::Store(*request, *response);
    }
    return {.response = response};
  }
}

ResponseReaderPtr HttpConnection::TryLoadAllFromCache(const HttpRequestPtr& request) {
  // Only the server can check the credentials.
  if (!request->Work().MayUseCache() || request->Credentials) return nullptr;
  const auto stored = ResponseCache::OpenFresh(request->GetUri());
  if (!stored) return nullptr;
  const auto response = std::make_shared<ResponseReader>(request, std::make_shared<BufferedReadStream>(stored->stream),
                                                         request->UseStreaming(), true);
  response->CacheRecord = stored->entry;
  try {
    if (response->Receive(-1, false)) {
      if (!ResponseCache::IsMeantFor(*request, *response)) return nullptr;
      if (!response->IsStreamed) response->ReadPayload(stored->entry->BodyLength);
      return response;
    }
  } catch (const std::exception&) {
    CheckIsWanted();
  }
  ResponseCache::DeleteEntity(request->GetUri());
  return nullptr;
}

bool HttpConnection::StreamBody(const HttpRequestPtr& request, const ResponseReaderPtr& response) {
  Publish(request, response);
  if (!response->IsFromCache) {
    response->ReadPayload();
    return true;
  }
  try {
    response->ReadPayload(response->CacheRecord->BodyLength);
    return true;
  } catch (const std::exception&) {
    CheckIsWanted();
    ResponseCache::DeleteEntity(request->GetUri());
    if (request->Downloaded > 0) throw;  // the caller already has part of the body
    return false;
  }
}

void HttpConnection::DropLost() {
  _isLostSoon = IdleTime() < engine::TimeSpan::FromSeconds(1);
  Dispose();
}

// A server accepted by another verifier may not be acceptable to this one, and tunnels depend on the credentials.
bool HttpConnection::IsReusable(HttpRequest& request) const {
  if (!_client || !_stream) return false;
  if (IdleTime() > HttpLibraryManager::MaxConnectionIdleTime) return false;  // routers may have silently dropped it
  if (_isLostSoon && request.DisableRetry) return false;                     // a failure could not be retried
  if (request.DisableRetry && IdleTime().TotalSeconds() >= ShortestPatience(ServerAddress()) * 0.75) return false;
  if (_keepAliveTimeout && IdleTime() >= *_keepAliveTimeout * 0.75) return false;  // might close while we write
  const bool hasTunnel = request.Proxy && request.Proxy->HasTunnel(request.GetUri());
  if (hasTunnel && !IsSame(_tunnelLogin, request.Proxy->Credentials)) return false;
  const bool usesTls = ProtocolFactory::IsSecureScheme(request.GetUri()) ||
                       (request.Proxy && ProtocolFactory::IsSecureScheme(request.Proxy->Address));
  return !usesTls || (_trust == Trust(request) && !_trust.hasHandlers);
}

HttpConnection::Trust::Trust(const HttpRequest& request)
    : verifier(request.CertificateVerifier),
      credentials(request.ClientCredentialsProvider),
      serverNames(request.ServerNames),
      usesLibrary(request.UseTlsLibrary),
      hasHandlers(!request.UseTlsLibrary && request.CertificateValidation) {}

void HttpConnection::Connect(const HttpRequestPtr& request) {
  if (_stream) return request->Work().StartClock();
  _trust = Trust(*request);
  std::shared_ptr<Stream> stream;
  if (request->Proxy) {
    _tunnelLogin = request->Proxy->Credentials;
    do {
      stream = OpenProxy(request);
    } while (!request->Proxy->Connect(stream, request));
  } else {
    stream = OpenSocket(*request, request->GetUri());
  }
  _stream = ProtocolFactory::IsSecureScheme(request->GetUri()) ? Secure(stream, request) : stream;
}

// Always verifies the proxy's certificate, because the proxy receives secrets such as its password.
std::shared_ptr<Stream> HttpConnection::OpenProxy(const HttpRequestPtr& request) {
  const Uri& address = request->Proxy->Address;
  const std::shared_ptr<Stream> stream = OpenSocket(*request, address);
  if (!ProtocolFactory::IsSecureScheme(address)) return stream;
  const auto verify = [request, &address](const CertificateChain& chain) {
    const bool hasVerifier = request->UseTlsLibrary && request->CertificateVerifier;
    return hasVerifier ? request->CertificateVerifier->IsValid(address, chain)
                       : DefaultCertificateVerifier().IsValid(address, chain);
  };
  return std::make_shared<HttpTlsClient>(stream, NamesFor(address), verify, nullptr);
}

std::shared_ptr<Stream> HttpConnection::OpenSocket(HttpRequest& request, const Uri& address) {
  const auto client = std::make_shared<TcpSocketClient>();
  {
    const std::lock_guard guard(_clientLock);
    _client = client;
    _isShutDown = false;
  }
  CheckIsWanted();  // an earlier abort would not have found the client
  client->SetConnectTimeout(request.ConnectTimeout);
  if (const int size = HttpLibraryManager::SendBufferSize) client->SetSendBufferSize(size);
  if (const int size = HttpLibraryManager::ReceiveBufferSize) client->SetReceiveBufferSize(size);
  client->SetNoDelay(true);  // proxies and TLS start with short messages in both directions
  try {
    client->Connect(address.DnsHost(), address.Port());
  } catch (const engine::TimeoutError& error) {
    throw ConnectTimeout(error.what());
  }
  request.Work().StartClock();
  return client->GetStream();
}

std::shared_ptr<Stream> HttpConnection::Secure(std::shared_ptr<Stream> stream, const HttpRequestPtr& request) {
  const Uri& target = request->GetUri();
  const auto verify = [&](const CertificateChain& chain) {
    if (!request->UseTlsLibrary) {
      return request->Work().CallCertificateValidation(chain, DefaultCertificateVerifier().IsValid(target, chain));
    }
    if (request->CertificateVerifier) return request->CertificateVerifier->IsValid(target, chain);
    return DefaultCertificateVerifier().IsValid(target, chain);
  };
  const auto& names = request->ServerNames;
  return std::make_shared<HttpTlsClient>(std::move(stream), names.empty() ? NamesFor(target) : names, verify,
                                         request->ClientCredentialsProvider);
}

// If the server hangs up, this is not an error yet, because it may have sent a response first.
std::exception_ptr HttpConnection::SendOut(HttpRequest& request, Stream& stream) {
  const auto socket = _client->GetStream();
  socket->OnStall = [this] {
    if (IsRejected(*_stream)) throw Rejection();
  };
  std::exception_ptr error;
  try {
    // A long body may use full packets, but its end must not wait for more data.
    const bool mayDelay = request.Work().GetEntityBody().size() > MaxShortBody && !request.MinimizeTcpLatency;
    if (mayDelay) _client->SetNoDelay(false);
    request.Work().SendOutTo(stream);
    if (mayDelay) _client->SetNoDelay(true);
  } catch (const Rejection&) {  // the response says why
  } catch (const engine::IoError&) {
    error = std::current_exception();
  }
  socket->OnStall = nullptr;
  return error;
}

// Null if there was no response and the request may be sent again.
ResponseReaderPtr HttpConnection::Exchange(const HttpRequestPtr& request, bool mayRetry) {
  const Begun begun = _begun ? *std::exchange(_begun, std::nullopt) : Begun{SendOut(*request, *_stream), nullptr};
  const std::exception_ptr& sendingError = begun.sendingError;
  if (begun.answer) return begun.answer;
  if (sendingError && mayRetry) return nullptr;

  const SupportedProtocol protocol = request->Work().Protocol();
  const bool isStreamed = request->UseStreaming() && protocol == SupportedProtocol::Http;
  const ResponseReaderPtr response = ProtocolFactory::CreateResponse(protocol, request, _stream, isStreamed, false);
  try {
    if (response->Receive(-1, !isStreamed)) return response;
  } catch (const engine::IoError&) {
    if (!sendingError) throw;
  }
  if (sendingError) std::rethrow_exception(sendingError);
  if (mayRetry) return nullptr;
  if (response->ReceiveError) std::rethrow_exception(response->ReceiveError);
  throw engine::IoError("the server closed the connection without a response");
}

// A server may close an idle connection just as we write. If it hung up without acknowledging a single byte, it has not
// read the request, so any kind of request can be sent again. A reset proves nothing: data that was just read may not
// have been acknowledged yet.
ResponseReaderPtr HttpConnection::ExchangeOnKept(const HttpRequestPtr& request, bool mayRetry) {
  const double idle = IdleTime().TotalSeconds();
  try {
    return Exchange(request, mayRetry);
  } catch (const engine::IoError&) {
    CheckIsWanted();
    const TcpSocketClient::Traffic now = _client->GetTraffic();
    if (now.Acknowledged == _idleTraffic.Acknowledged && now.Received != _idleTraffic.Received) return nullptr;
    std::atomic<double>& patience = ShortestPatience(ServerAddress());
    if (idle > 1) patience = std::min<double>(patience, idle);
    throw;
  }
}

// Adds the headers and body of the stored response, which the server confirmed. False if it no longer exists.
bool HttpConnection::LoadFromCache(const HttpRequestPtr& request, ResponseReader& notModified) {
  const Uri& uri = request->GetUri();
  const auto stored = ResponseCache::Open(uri);
  if (!stored) {
    HttpLibraryManager::GetLogger()->Warning("HttpConnection",
                                             "the server confirmed a response that is not in the cache");
    return false;
  }
  ResponseCache::Refresh(uri, notModified);
  try {
    const auto stream = std::make_shared<BufferedReadStream>(stored->stream);
    ResponseReader answer(request, stream, false, true);
    if (!answer.Receive(-1, false) || !ResponseCache::IsMeantFor(*request, answer)) {
      ResponseCache::DeleteEntity(uri);
      return false;
    }
    for (const auto& [name, values] : answer.Headers) {
      if (notModified.HasHeader(name)) continue;
      for (const std::string& value : values) notModified.AddHeader(name, value);
    }
    notModified.IsFromCache = true;
    notModified.CacheRecord = stored->entry;
    notModified.ReadRaw(*stream, stored->entry->BodyLength);
    return true;
  } catch (const std::exception&) {
    CheckIsWanted();
    ResponseCache::DeleteEntity(uri);
    if (request->UseStreaming() && request->Downloaded > 0) throw;  // the caller already has part of the body
    return false;
  }
}

void HttpConnection::KeepOrClose(const HttpRequest& request, const ResponseReader& response) {
  if (response.IsProtocolStream && response.IsUpgraded) return;  // the response keeps the connection
  const bool isOldServer = response.VersionMajor < 1 || (response.VersionMajor == 1 && response.VersionMinor == 0);
  const bool isKept = request.IsKeepAlive() && !response.HasHeaderWithValue("connection", "close") &&
                      !(isOldServer && !response.HasHeaderWithValue("connection", "keep-alive"));
  // Some servers reject a request before reading its body, and then misinterpret the rest of it.
  const bool mayBeUnread = request.Uploaded < request.UploadLength ||
                           (response.StatusCode >= 400 && request.Uploaded > std::int64_t(MaxShortBody));
  if (!isKept || mayBeUnread || response.HasSpareBytes() || response.IsCutShort()) return Dispose();
  _idleTraffic = _client->GetTraffic();

  if (const std::string* keepAlive = response.GetFirstHeaderValue("keep-alive")) {
    const HeaderParser parser(*keepAlive);
    if (const HeaderValue* timeout = parser.TryGet("timeout"); timeout && timeout->HasValue()) {
      const std::int64_t seconds = HttpExtensions::ToInt64(timeout->Value, -1);
      _keepAliveTimeout = seconds < 0 ? engine::TimeSpan::Max() : engine::TimeSpan::FromSeconds(double(seconds));
    }
  }
}

}  // namespace net
