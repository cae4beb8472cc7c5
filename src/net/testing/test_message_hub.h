// A server for tests of HubClient: it negotiates, completes the handshake and answers every call with the call's own
// arguments, one by one if they are to be streamed. Methods named Fail and Wait do just that; Echo returns its single
// argument.
//
//   TestMessageHub server;
//   server.Negotiations = {R"({"url":"/other"})"};
//   HubClient client(Uri(server.Address()));
//   ...
//   server.Push(TestMessageHub::End(R"({"type":1,"target":"say","arguments":["hello"]})"));
//   server.Log();   // "/hub/negotiate", "/other/negotiate", "/other?id=1", {"protocol"..., ...
#pragma once

#include <deque>

#include "net/testing/test_web_socket.h"

namespace net {

class TestMessageHub {
 public:
  static constexpr const char* Silence = "silence";
  static std::string End(const std::string& message) { return message + "\x1e"; }

  TestMessageHub();
  std::string Address() const { return _server.Address() + "/hub"; }

  // Set before a client connects.
  std::deque<std::string> Negotiations;  // the first responses: a body or a whole response; an empty one hangs up
  std::string Handshake = End("{}");     // or Silence
  bool IsBinary = false;                 // sends the handshake as a binary message
  bool AnswersPings = true;              // those of the web socket

  void Push(const std::string& frame);
  void SayGoodbye();
  void HangUp();

  std::vector<std::string> Log() const;  // the requests and messages received
  std::vector<TestRequest> Requests() const;

 private:
  void Serve(TestConnection& client);
  void ServeSocket(TestWebSocket& socket);
  std::string Answer(const std::string& message) const;

  mutable std::mutex _lock;
  std::vector<std::string> _log;
  std::vector<TestRequest> _requests;
  TestConnection* _client = nullptr;
  TestWebSocket* _socket = nullptr;
  TestServer _server;  // must be last: its threads use the members above
};

}  // namespace net
