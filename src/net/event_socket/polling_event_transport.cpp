/*
 * Keeps one GET waiting for the server's packets and posts outgoing ones, each through a request
 * that the transport owns. The callback of either request goes through HasFailed, which reports a
 * failure to the connection; the body of a successful poll is then split into packets, while that
 * of a successful post is ignored.
 */
#include "net/event_socket/polling_event_transport.h"

#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"

namespace net {

void PollingEventTransport::Poll() {
  if (_pollRequest.IsUnderWay()) return;
  const auto request =
      std::make_shared<HttpRequest>(_connection.BuildUri(Kind()), HttpMethod::Get, true, true, nullptr);
  // Before the handshake there is no session whose events could be lost, so that first request may
  // be repeated.
  request->DisableRetry = _connection.Handshake() != nullptr;  // servers do not repeat events that were lost
  request->WaitsForNews = true;
  request->Timeout = engine::TimeSpan::Max();  // an unanswered ping ends the connection sooner
  _pollRequest.Send(request, IfOpen([this](const HttpRequest& ended, const HttpResponsePtr& response) {
                      if (!HasFailed(ended, response)) ReceiveBody(response->Data);
                    }));
}

void PollingEventTransport::SendAll(const std::vector<SocketPacket>& packets) {
  // Once closed, the transport reuses the URI of its latest post, so an earlier call must have
  // stored one.
  if (!IsClosed()) _sendUri = _connection.BuildUri(Kind());
  const auto request = std::make_shared<HttpRequest>(*_sendUri, HttpMethod::Post, true, true, nullptr);
  request->SetHeader("Content-Type", "application/octet-stream");
  request->WaitsForNews = true;  // a ping queued behind long downloads would be too late
  request->RawData.emplace();
  for (const SocketPacket& packet : packets) {
    Log("sent", packet);
    packet.EncodeBinary(*request->RawData);
  }
  _sendRequest.Send(request, IfOpen([this](const HttpRequest& ended, const HttpResponsePtr& response) {
                      HasFailed(ended, response);
                    }));
}

bool PollingEventTransport::HasFailed(const HttpRequest& request, const HttpResponsePtr& response) {
  const std::string failure = DescribeFailure(request, response);
  if (!failure.empty()) _connection.OnTransportError(*this, request.Uri.Loggable() + ": " + failure);
  return !failure.empty();
}

void PollingEventTransport::ReceiveBody(ByteView body) {
  try {
    while (const auto item = TakePayloadItem(body)) {
      item->IsText ? ReceiveText(engine::RepairUtf8(AsText(item->Data))) : ReceiveAttachment(item->Data);
      // Receiving a packet can close the transport, and the rest of the body is then ignored.
      if (IsClosed()) return;
    }
  } catch (const engine::FormatError& error) {
    // Packets ahead of the malformed one have been received by now, and they stay valid.
    _connection.EmitError(std::string("the server's response is invalid: ") + error.what());
  }
}

}  // namespace net
