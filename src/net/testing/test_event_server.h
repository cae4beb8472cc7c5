// The server of event sockets, for tests. It opens connections over polling and web sockets, lets a client change from
// the one to the other, answers pings, and gives each event that wants an acknowledgement its own arguments back, but
// for events named "wait". Like real ones it drops what comes for a namespace that it has not admitted yet.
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

  // The bytes to answer requests with from now on, nothing to hang up, or Silence. Without any: as usual again. They
  // are "handshake", "poll", "post" and "socket".
  void Set(const std::string& request, std::optional<std::string> answer);

  // Set before a client connects.
  std::string Handshake = R"({"sid":"a&b","upgrades":["websocket"],"pingInterval":25000,"pingTimeout":5000})";
  bool AnswersPings = true;
  bool WritesLengthsInDigits = false;  // in answers to polls, as servers do where nothing has attachments
  bool IsAdmittingLate = false;        // but for the root: not before Admit

  void Admit(const std::string& name);

  void Push(const std::string& packet, const std::vector<std::string>& attachments = {});  // waits for a client
  void HangUp();  // on who listens; a client that polls is forgotten

  // Requests by name, and each packet that came, with "<bytes>" behind it for each attachment, or "dropped" before it.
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
  TestConnection* _poll = nullptr;  // waits for its answer
  TestConnection* _socketClient = nullptr;
  bool _hasForgotten = false;        // the client, whose poll broke off
  bool _isChanging = false;          // to the web socket: polls end at once
  TestWebSocket* _socket = nullptr;  // once it carries the connection
  TestServer _server;                // the last one: its threads use all of the above
};

}  // namespace net
