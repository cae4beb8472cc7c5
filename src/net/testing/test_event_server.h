// An event-socket server for tests. It accepts connections over polling and web sockets, lets clients upgrade from one
// to the other, answers pings, and acknowledges events by returning their own arguments, except for events named
// "wait". Like real servers, it drops events for a namespace that it has not admitted yet.
//
//   TestEventServer server;
//   server.Set("socket", Answer(500, "broken"));
//   SocketManager manager(Uri(server.Address()));
//   ...
//   server.Push(R"(42["say","hello"])");
//   server.Log();   // "handshake", "socket", "42[\"join\"]" ...
#pragma once

#include <deque>
#include <set>

#include "net/testing/test_web_socket.h"

namespace net {

class TestEventServer {
 public:
  static constexpr const char* Silence = "silence";

  TestEventServer();
  std::string Address() const { return _server.Address() + "/events/"; }

  // Overrides the response to a request: the bytes to send, an empty string to hang up, or Silence; nullopt restores
  // the default. The requests are "handshake", "poll", "post" and "socket".
  void Set(const std::string& request, std::optional<std::string> answer);

  // Set before a client connects.
  std::string Handshake = R"({"sid":"a&b","upgrades":["websocket"],"pingInterval":25000,"pingTimeout":5000})";
  bool AnswersPings = true;
  bool WritesLengthsInDigits = false;  // in responses to polls, as servers do if nothing has attachments
  bool IsAdmittingLate = false;        // admits namespaces other than the root only on Admit

  void Admit(const std::string& name);

  void Push(const std::string& packet, const std::vector<std::string>& attachments = {});  // sent once a client listens
  void HangUp();  // on a listening web socket; a polling client is forgotten

  // Requests by name, and each received packet, followed by "<bytes>" for each attachment, or preceded by "dropped".
  std::vector<std::string> Log() const;
  int Count(const std::string& entry) const;
  TestRequest Last(const std::string& request) const;

 private:
  struct Packet {
    std::string text;
    std::vector<std::string> attachments;
  };

  void Serve(TestConnection& client);
  void Greet();
  void ServeSocket(TestConnection& client, const TestRequest& request);
  void OnBody(const std::string& body);
  void OnPacket(const std::string& text);
  void AdmitNow(const std::string& name);
  void SendWaiting();

  mutable std::mutex _lock;
  std::map<std::string, std::string> _answers;
  std::vector<std::string> _log;
  std::map<std::string, TestRequest> _requests;
  std::deque<Packet> _waiting;
  std::set<std::string> _admitted;
  TestConnection* _poll = nullptr;  // awaiting its response
  TestConnection* _socketClient = nullptr;
  bool _hasForgotten = true;         // the client: before its handshake, and after its poll broke off
  bool _isChanging = false;          // to the web socket: polls end immediately
  TestWebSocket* _socket = nullptr;  // set once it carries the connection
  TestServer _server;                // must be last: its threads use the members above
};

}  // namespace net
