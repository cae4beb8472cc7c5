// How a hub connection reaches its server: over a web socket, an event stream or long polling. The connection makes a
// transport, tells it to connect, sends through it and lets it reconnect after a failure. With Abort the transport is
// done, and the connection hears nothing of it any more.
#pragma once

#include <memory>
#include <string>

#include "net/http/owned_request.h"
#include "net/hub/hub_request.h"
#include "net/hub/negotiation_data.h"
#include "net/hub/server_message.h"
#include "net/io/uri.h"

namespace net {

// What a transport needs from its connection, and tells it. Each report may be the last: handlers run in it, and they
// may close the connection.
class ConnectionTransportHost {
 public:
  virtual int Protocol() const = 0;                              // position in the list of versions, the oldest first
  virtual const NegotiationData* NegotiationResult() const = 0;  // there while there is a transport
  virtual const ConnectionJsonEncoder& Encoder() const = 0;
  virtual Uri BuildUri(HubRequestKind kind, std::string_view transport) = 0;
  virtual void PrepareRequest(HttpRequest& request, HubRequestKind kind) = 0;

  virtual void OnMessage(ServerMessage message) = 0;
  virtual void TransportStarted() = 0;
  virtual void TransportReconnected() = 0;
  virtual void ChannelLost(const std::string& reason) = 0;  // nothing goes or comes until the transport reconnects
  virtual void Error(const std::string& reason) = 0;        // something else failed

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
  virtual bool Send(const std::string& text) = 0;  // false when it cannot be sent
  virtual void Update() {}                         // once a frame, while the connection stands or is sought again
  virtual void Abort();                            // a connection that stands is ended on the server, too

  const std::string& Name() const { return _name; }
  virtual bool SupportsKeepAlive() const { return true; }

 protected:
  virtual void Open(HubRequestKind kind) = 0;  // the channel: to connect or to reconnect
  virtual void Stop();                         // drops it

  // For the channel's handlers.
  void OnConnected();
  void Receive(const std::string& text);
  void Lose(const std::string& reason);

  ConnectionTransportState State() const { return _state; }
  ConnectionTransportHost* Host() const { return _host; }  // null after Abort
  HttpRequestPtr MakeRequest(HubRequestKind kind, HttpMethod method = HttpMethod::Get) const;

  // For the handlers of a channel: one that was dropped inside a handler may still call the others.
  template <class Channel>
  auto IfCurrent(const std::shared_ptr<Channel>& current, auto handler) {
    return [weak = weak_from_this(), &current, handler](Channel& channel, const auto&... arguments) {
      const auto self = weak.lock();
      if (self && current.get() == &channel) handler(arguments...);
    };
  }

  // For connect, start and poll: there is one of them at a time, and Stop drops it.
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

// The transports whose channel leads only from the server to us: what we send goes out as requests.
class PostSendTransport : public ConnectionTransport {
 public:
  using ConnectionTransport::ConnectionTransport;

  bool Send(const std::string& text) override;
  void Abort() override;
};

}  // namespace net
