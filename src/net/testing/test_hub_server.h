// A server for tests of HubConnection. It supports web sockets, event streams and long polling, answers every call with
// the call's own arguments, and keeps a log. Its responses can be overridden, using the names that requests have in the
// log:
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

  // Overrides the response to a request: the bytes to send, an empty string to hang up, or Silence; nullopt restores
  // the default.
  void Set(const std::string& request, std::optional<std::string> answer);

  bool HoldsReconnections = false;  // over long polling: answers them only with a message, like polls

  void Push(const std::string& message);  // queued until a client can receive it
  void HangUp();                          // on the listening client

  // Requests by name, and "send" followed by each message received, over any transport.
  std::vector<std::string> Log() const;
  int Count(const std::string& entry) const;
  TestRequest Last(const std::string& request) const;

 private:
  struct Channel {
    TestConnection* client;
    std::function<void(const std::string&)> send;
    bool isForOne;  // for a single message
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
  TestServer _server;  // must be last: its threads use the members above
};

}  // namespace net
