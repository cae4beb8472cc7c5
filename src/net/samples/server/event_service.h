// The server side of event sockets, for any number of clients, over polling or web sockets. Derived classes handle the
// events.
#pragma once

#include <chrono>
#include <list>
#include <mutex>

#include "net/json/value.h"
#include "net/testing/test_web_socket.h"

namespace net {

class EventService {
 public:
  virtual ~EventService() = default;

  bool Serve(TestConnection& connection, const TestRequest& request);  // false: the connection has ended
  void OnEnd(const TestConnection& connection);                        // call when any connection ends

 protected:
  struct Packet {
    std::string text, attachment;
  };
  struct Client {
    std::string id, name;
    std::vector<Packet> waiting = {};
    TestConnection* poll = nullptr;  // awaiting its response
    TestWebSocket* socket = nullptr;
    std::chrono::steady_clock::time_point lastHeard = std::chrono::steady_clock::now();
  };

  // Calls to these are serialized across all clients.
  virtual void OnEvent(Client& client, const std::string& event, const ValueList& arguments) = 0;
  virtual void OnGone(Client&) {}  // called after the client was removed

  void Emit(Client& client, const std::string& event, const ValueList& arguments, const std::string& attachment = "");
  // Sends to all named clients except this one.
  void EmitToOthers(const Client* client, const std::string& event, const ValueList& arguments,
                    const std::string& attachment = "");
  int NamedCount() const;

 private:
  Client& Add();
  void Remove(const std::string& id);
  void RemoveSilent();
  Client* Find(const std::string& id);
  void ServeSocket(TestConnection& connection, const TestRequest& request);
  void OnBody(Client& client, std::string_view body);
  void OnPacket(Client& client, const std::string& text);
  static void SendWaiting(Client& client);

  std::mutex _lock;
  std::list<Client> _clients;
  int _lastId = 0;
};

}  // namespace net
