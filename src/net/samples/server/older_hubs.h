// The server side of the older hub protocol, over web sockets: hubs, and messages outside of hubs.
#pragma once

#include <chrono>
#include <list>
#include <mutex>
#include <set>

#include "net/json/value.h"
#include "net/testing/test_web_socket.h"

namespace net {

class OlderHubs {
 public:
  explicit OlderHubs(std::chrono::milliseconds pause) : _pause(pause) {}

  bool Serve(TestConnection& connection, const TestRequest& request);  // false: the connection has ended

 private:
  struct Client {
    TestWebSocket* socket;
    std::string name = "somebody";
    std::set<std::string> groups = {};
  };

  void ServeSocket(TestConnection& connection, const TestRequest& request);
  void OnCall(Client& client, const ValueMap& call);
  void OnMessage(Client& client, int kind, const std::string& value);
  Value Run(Client& client, const std::string& hub, const std::string& method, const ValueMap& call,
            ValueMap& changedState);
  void Send(const Client& client, const ValueMap& message);
  void Push(const Client& client, const Value& item);  // a method call, progress, or plain data
  void CallClient(const Client& client, const std::string& hub, const std::string& method, const ValueList& arguments);

  const std::chrono::milliseconds _pause;
  std::mutex _lock;
  std::list<Client> _clients;
  int _lastMessage = 0;
};

}  // namespace net
