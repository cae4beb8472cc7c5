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
  _eventSource = std::make_shared<ServerSentEventSource>(Host()->BuildUri(kind, Name()));
  _eventSource->OnMessage = IfCurrent(_eventSource, [this](const ServerSentEvent& event) { OnEvent(event.Data); });
  _eventSource->OnError = IfCurrent(_eventSource, [this](const std::string& reason) { Lose(reason); });
  _eventSource->OnClosed = IfCurrent(_eventSource, [this] { Lose("the server ended the event stream"); });
  _eventSource->OnRetry = [](ServerSentEventSource&) { return false; };  // the connection handles reconnecting
  Host()->PrepareRequest(*_eventSource->Request, kind);
  if (_eventSource) _eventSource->Open();  // unless PrepareRequest has closed the connection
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
