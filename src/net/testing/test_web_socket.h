// The server's side of a web socket, for the scripts of a TestServer. It sends whatever it is told to, also frames
// that no proper server would send.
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

  std::string Head(std::uint64_t length) const;  // in the shortest form that announces so many bytes
  bool operator==(const TestFrame&) const = default;
};

class TestWebSocket {
 public:
  // Reads the request and switches protocols, which "Name: value" headers may refine.
  explicit TestWebSocket(TestConnection& client, const TestHeaders& headers = {});
  TestWebSocket(TestConnection& client, TestRequest request, const TestHeaders& headers = {});  // read already

  std::optional<TestFrame> Read();  // unmasked; none when the client has gone
  bool Send(const TestFrame& frame);
  bool SendClose(int code, const std::string& reason);
  void Echo();  // sends messages back and answers pings, until both sides have said goodbye

  const TestRequest Request;

 private:
  TestConnection& _client;
};

// The head of an answer that goes on with events; and one chunk of a body that says so in its head.
std::string EventStreamHead(const TestHeaders& headers = {});
std::string Chunk(std::string_view data);

}  // namespace net
