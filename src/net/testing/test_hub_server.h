// The server of a hub connection, for tests. It speaks web sockets, event streams and long polling, answers every call
// with the call's own arguments, and keeps a log. What it should do otherwise it is told, by the name that the request
// has in the log:
//
//   TestHubServer server;
//   server.Set("connect webSockets", Answer(500, "broken"));
//   HubConnection connection(Uri(server.Address()), {hub});
//   ...
//   server.Push(R"({"C":"1","M":[{"H":"chat","M":"say","A":["hello"]}]})");
//   server.Log();   // "negotiate", "connect webSockets", "connect serverSentEvents", "start serverSentEvents"
#pragma once

#include <deque>

#include "net/testing/test_server.h"

namespace net {

class TestHubServer {
 public:
  static constexpr const char* Silence = "silence";
  static std::string Negotiation(const std::string& changes = "");  // "\"TryWebSockets\":false"

  TestHubServer();

  std::string Address() const { return _server.Address() + "/live"; }

  // The bytes to answer with from now on, nothing to hang up, or Silence. Without any: as usual again.
  void Set(const std::string& request, std::optional<std::string> answer);

  bool HoldsReconnections = false;  // over long polling: answers them only with a message, as it does with polls

  void Push(const std::string& message);  // waits until a client can take it
  void HangUp();                          // on the client that listens

  // Requests by name, and "send" with what was sent over whichever transport.
  std::vector<std::string> Log() const;
  int Count(const std::string& entry) const;
  TestRequest Last(const std::string& request) const;

 private:
  struct Channel {
    TestConnection* client;
    std::function<void(const std::string&)> send;
    bool isForOne;  // message
  };

  void Serve(TestConnection& client);
  bool ServeOne(TestConnection& client, const TestRequest& request);  // false: the connection has ended
  void ServeWebSocket(TestConnection& client, const TestRequest& request);
  std::string TakeCall(const std::string& text);
  void OpenChannel(Channel channel);
  void SendWaiting();

  mutable std::mutex _lock;
  std::map<std::string, std::string> _answers;
  std::vector<std::string> _log;
  std::map<std::string, TestRequest> _requests;
  std::deque<std::string> _waiting;
  std::optional<Channel> _channel;
  TestServer _server;  // the last one: its threads use all of the above
};

}  // namespace net
