// The server of a hub client, for tests: it negotiates, shakes hands and answers every call with the call's own
// arguments, one by one where they are to be streamed. Methods named Fail and Wait do so, Echo gives back the one
// argument that it has.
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
  std::deque<std::string> Negotiations;  // what to answer first: a body, or a whole answer; nothing hangs up
  std::string Handshake = End("{}");     // or Silence
  bool IsBinary = false;                 // sends its handshake so
  bool AnswersPings = true;              // those of the web socket

  void Push(const std::string& frame);
  void SayGoodbye();
  void HangUp();

  std::vector<std::string> Log() const;  // what was asked for and received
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
  TestServer _server;  // the last one: its threads use all of the above
};

}  // namespace net
