#include "net/hub/server_sent_events_transport.h"

#include "net/http/http_request.h"
#include "net/hub/server_sent_event_source.h"

namespace net {
namespace {

constexpr const char* InitializedText = "initialized";  // the first event

}  // namespace

ServerSentEventsTransport::ServerSentEventsTransport(ConnectionTransportHost& host)
    : PostSendTransport("serverSentEvents", host) {}

void ServerSentEventsTransport::Open(HubRequestKind kind) {
  // A stream that was dropped inside one of its handlers may still call the others.
  const auto ifCurrent = [this](auto handler) {
    return [this, weak = weak_from_this(), handler](ServerSentEventSource& source, const auto&... arguments) {
      const auto self = weak.lock();
      if (self && _eventSource.get() == &source) handler(arguments...);
    };
  };
  _eventSource = std::make_shared<ServerSentEventSource>(Host()->BuildUri(kind, Name()));
  _eventSource->OnMessage = ifCurrent([this](const ServerSentEvent& event) { OnEvent(event.Data); });
  _eventSource->OnError = ifCurrent([this](const std::string& reason) { Lose(reason); });
  _eventSource->OnClosed = ifCurrent([this] { Lose("the server ended the event stream"); });
  _eventSource->OnRetry = [](ServerSentEventSource&) { return false; };  // reconnecting is up to the connection
  Host()->PrepareRequest(*_eventSource->Request, kind);
  _eventSource->Open();
}

void ServerSentEventsTransport::Stop() {
  PostSendTransport::Stop();
  _eventSource = nullptr;
}

void ServerSentEventsTransport::OnEvent(const std::string& data) {
  if (data == InitializedText) return OnConnected();
  Receive(data);
}

}  // namespace net
