/*
 * Routes the requests of a connection to the shared chat, game and hub services, or answers them
 * directly. Serve reads requests in a loop and ServeOne picks the handler by path; the boolean
 * that travels back tells whether the connection can carry another request. Connections share the
 * service objects, and the chat and the game are told when a connection ends.
 */
#include "net/samples/server/sample_server.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <thread>

#include "engine/assets/content.h"
#include "net/samples/server/bundle_file.h"

namespace net {
namespace {

// Nothing if there is no such picture. The name is looked up, and never used as a path.
std::optional<std::string> ReadPicture(const std::string& name) {
  // Cuts the name at its first dot, so "rope.png" looks up "pictures/things/rope"; a name without
  // a dot is kept whole.
  const std::string file = engine::Content::Find("pictures/things/" + name.substr(0, name.find('.')), ".png");
  std::ifstream stream(file, std::ios::binary);
  if (file.empty() || !stream) return std::nullopt;
  return std::string(std::istreambuf_iterator<char>(stream), {});
}

std::string Found(const std::optional<std::string>& body, const TestHeaders& headers) {
  return body ? Answer(200, *body, headers) : Answer(404, "there is no such file");
}

}  // namespace

SampleServer::SampleServer(std::chrono::milliseconds pause)
    : _pause(pause), _olderHubs(pause), _server([this](TestConnection& client) { Serve(client); }) {
  engine::Content::Folder();  // must be found before threads use it
}

void SampleServer::Serve(TestConnection& client) {
  try {
    for (bool isOpen = true; isOpen;) {
      const auto request = client.ReadRequest();
      // Without a request the right side is skipped, so the empty optional is never dereferenced.
      isOpen = request && ServeOne(client, *request);
    }
  } catch (const std::exception& error) {
    std::fprintf(stderr, "sample server: %s\n", error.what());  // and hang up
  }
  // Reached after a normal end and after an exception alike, even for a connection that used
  // neither service.
  _chat.OnEnd(client);
  _game.OnEnd(client);
}

bool SampleServer::ServeOne(TestConnection& client, const TestRequest& request) {
  // The query is cut only for routing, "/token?x=1" becoming "/token"; the handlers still get the
  // full request.
  const std::string path = request.Target.substr(0, request.Target.find('?'));
  const auto isBelow = [&](std::string_view folder) { return path.starts_with(folder); };
  if (isBelow("/chat/")) return _chat.Serve(client, request);
  if (isBelow("/play/")) return _game.Serve(client, request);
  // Must come before the test for "/hub", which "/hubs" also starts with.
  if (isBelow("/hubs") || isBelow("/messages") || isBelow("/news")) return _olderHubs.Serve(client, request);
  if (isBelow("/hub") || isBelow("/guarded-hub") || isBelow("/moved-hub")) return _hub.Serve(client, request);
  if (isBelow("/large-file")) return SendLargeFile(client, request.Header("Range"));

  const TestHeaders mayBeStored = {"Cache-Control: max-age=600"};
  if (isBelow("/pictures/")) return client.Send(Found(ReadPicture(path.substr(10)), mayBeStored));
  if (path == "/lamps.bundle") {
    return client.Send(Answer(200, PackFiles({{"lamp", ReadPicture("lamp_standing").value_or("")}}), mayBeStored));
  }
  if (path == "/token") return client.Send(Answer(200, std::string(MessageHub::Token) + "\n"));
  if (path == "/echo") {
    TestWebSocket(client, request).Echo();
    // After the echo the connection no longer speaks HTTP, so no further request may be read from
    // it.
    return false;
  }
  return client.Send(Answer(404, "there is nothing here"));
}

bool SampleServer::SendLargeFile(TestConnection& client, const std::string& range) const {
  const std::string from = Between(range, "bytes=", "-");
  const int start = from.empty() ? 0 : std::atoi(from.c_str());
  if (start >= LargeFileSize || start < 0) return client.Send(Answer(416, ""));
  // The answer runs from the start to the end of the file: a start of 8388000 leaves 608 bytes,
  // sent as "bytes 8388000-8388607/8388608".
  const int length = LargeFileSize - start;
  std::string head = range.empty() ? "HTTP/1.1 200 OK\r\n" : "HTTP/1.1 206 Partial Content\r\n";
  if (!range.empty()) {
    head += "Content-Range: bytes " + std::to_string(start) + "-" + std::to_string(LargeFileSize - 1) + "/" +
            std::to_string(LargeFileSize) + "\r\n";
  }
  if (!client.Send(head + "Content-Length: " + std::to_string(length) + "\r\n\r\n")) return false;
  const std::string piece(1 << 16, '.');
  for (int sent = 0; sent < length; sent += static_cast<int>(piece.size())) {
    // substr shortens the last piece: a length of 100000 is sent as 65536 and then 34464 bytes.
    if (!client.Send(std::string_view(piece).substr(0, static_cast<std::size_t>(length - sent)))) return false;
    // The whole file takes 128 pieces, so it adds up to 32 full pauses.
    std::this_thread::sleep_for(_pause / 4);
  }
  return true;
}

}  // namespace net
