// The server side of a web socket, for the scripts of a TestServer. It can also send invalid frames.
//
//   TestServer server([](TestConnection& client) {
//     TestWebSocket socket(client);
//     socket.Send({.Opcode = TestFrame::Text, .Payload = "he", .IsFinal = false});
//     socket.Send({.Opcode = TestFrame::Continuation, .Payload = "llo"});
//     socket.Echo();
//   });
//   auto socket = std::make_shared<WebSocket>(Uri(server.Address()));
#pragma once

#include <optional>
#include <string>

#include "net/testing/test_server.h"

namespace net {

struct TestFrame {
  enum { Continuation = 0, Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10 };

  int Opcode = Text;
  std::string Payload = {};
  bool IsFinal = true;
  int ExtensionBits = 0;  // 4 for a compressed message
  bool IsMasked = false;

  std::string Head(std::uint64_t length) const;  // in the shortest form for this length
  bool operator==(const TestFrame&) const = default;
};

class TestWebSocket {
 public:
  // Reads the request and switches protocols, with additional "Name: value" headers in the response.
  explicit TestWebSocket(TestConnection& client, const TestHeaders& headers = {});
  TestWebSocket(TestConnection& client, TestRequest request, const TestHeaders& headers = {});  // already read

  std::optional<TestFrame> Read();  // unmasked; nullopt if the client has disconnected
  bool Send(const TestFrame& frame);
  bool SendClose(int code, const std::string& reason);
  void Echo();  // returns messages and answers pings until both sides have closed

  const TestRequest Request;

 private:
  TestConnection& _client;
};

// The head of an event stream response, and one chunk of a chunked body.
std::string EventStreamHead(const TestHeaders& headers = {});
std::string Chunk(std::string_view data);

}  // namespace net
