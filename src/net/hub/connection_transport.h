// Connects a hub connection to its server, over a web socket, an event stream or long polling. The connection creates a
// transport, tells it to connect, sends through it and lets it reconnect after a failure. After Abort, the transport no
// longer reports to the connection.
#pragma once

#include <memory>
#include <string>

#include "net/http/owned_request.h"
#include "net/hub/hub_request.h"
#include "net/hub/negotiation_data.h"
#include "net/hub/server_message.h"
#include "net/io/uri.h"

namespace net {

// The interface through which a transport reports to its connection. Any report may run handlers that close the
// connection.
class ConnectionTransportHost {
 public:
  virtual int Protocol() const = 0;                              // index into the list of versions, oldest first
  virtual const NegotiationData* NegotiationResult() const = 0;  // not null while there is a transport
  virtual const ConnectionJsonEncoder& Encoder() const = 0;
  virtual Uri BuildUri(HubRequestKind kind, std::string_view transport) = 0;
  virtual void PrepareRequest(HttpRequest& request, HubRequestKind kind) = 0;

  virtual void OnMessage(ServerMessage message) = 0;
  virtual void TransportStarted() = 0;
  virtual void TransportReconnected() = 0;
  virtual void ChannelLost(const std::string& reason) = 0;  // no messages pass until the transport reconnects
  virtual void Error(const std::string& reason) = 0;        // any other failure

 protected:
  ~ConnectionTransportHost() = default;
};

enum class ConnectionTransportState { Initial, Connecting, Starting, Started, Reconnecting };

class ConnectionTransport : public std::enable_shared_from_this<ConnectionTransport> {
 public:
  ConnectionTransport(std::string name, ConnectionTransportHost& host);
  virtual ~ConnectionTransport() = default;

  void Connect();
  void Reconnect();
  virtual bool Send(const std::string& text) = 0;  // false if it cannot be sent
  virtual void Update() {}                         // once a frame, while connected or reconnecting
  virtual void Abort();                            // also ends an established connection on the server

  const std::string& Name() const { return _name; }
  virtual bool SupportsKeepAlive() const { return true; }

 protected:
  virtual void Open(HubRequestKind kind) = 0;  // opens the channel, to connect or to reconnect
  virtual void Stop();                         // drops the channel

  // For the channel's handlers.
  void OnConnected();
  void Receive(const std::string& text);
  void Lose(const std::string& reason);

  ConnectionTransportState State() const { return _state; }
  ConnectionTransportHost* Host() const { return _host; }  // null after Abort
  HttpRequestPtr MakeRequest(HubRequestKind kind, HttpMethod method = HttpMethod::Get) const;

  // For the handlers of a channel: ignores calls from a channel that was dropped, perhaps by one of its own handlers.
  template <class Channel>
  auto IfCurrent(const std::shared_ptr<Channel>& current, auto handler) {
    return [weak = weak_from_this(), &current, handler](Channel& channel, const auto&... arguments) {
      const auto self = weak.lock();
      if (self && current.get() == &channel) handler(arguments...);
    };
  }

  // Sends a connect, start or poll request. Only one of them runs at a time, and Stop aborts it.
  void SendOwned(const HttpRequestPtr& request, HttpCallbackA onEnded);
  bool HasOwnedRequest() const { return _request.IsUnderWay(); }

 private:
  void Start();
  void SendStart(const HttpRequestPtr& request, int repeats);
  void FinishStart();
  void SendAbort(const HttpRequestPtr& request, int repeats);

  const std::string _name;
  ConnectionTransportHost* _host;
  ConnectionTransportState _state = ConnectionTransportState::Initial;
  OwnedRequest _request;
};

// For transports whose channel only receives: messages to the server are sent as separate requests.
class PostSendTransport : public ConnectionTransport {
 public:
  using ConnectionTransport::ConnectionTransport;

  bool Send(const std::string& text) override;
  void Abort() override;
};

}  // namespace net
