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
  request->WaitsForNews = true;
  request->Timeout = engine::TimeSpan::Max();  // an unanswered ping ends the connection sooner
  _pollRequest.Send(request, IfOpen([this](const HttpRequest& ended, const HttpResponsePtr& response) {
                      if (!HasFailed(ended, response)) ReceiveBody(response->Data);
                    }));
}

void PollingEventTransport::SendAll(const std::vector<SocketPacket>& packets) {
  if (IsClosed()) return;  // it has failed, and disconnecting would fail as well
  const auto request =
      std::make_shared<HttpRequest>(_connection.BuildUri(Kind()), HttpMethod::Post, true, true, nullptr);
  request->SetHeader("Content-Type", "application/octet-stream");
  request->WaitsForNews = true;  // a ping queued behind long downloads would be too late
  request->RawData.emplace();
  for (const SocketPacket& packet : packets) {
    Log("sent", packet);
    packet.EncodeBinary(*request->RawData);
  }
  if (_isSending) return _lastWords.push_back(request);  // servers accept only one at a time
  Post(request);
}

// The request keeps this transport alive until the response arrives, even after Close.
void PollingEventTransport::Post(const HttpRequestPtr& request) {
  const HttpCallbackA onEnded =
      IfOpen([this](const HttpRequest& ended, const HttpResponsePtr& response) { HasFailed(ended, response); });
  request->Callback = [this, self = shared_from_this(), onEnded](HttpRequest& ended, const HttpResponsePtr& response) {
    _isSending = false;
    if (!IsClosed()) return onEnded(ended, response);
    if (_lastWords.empty()) return _pollRequest.Drop();
    const HttpRequestPtr next = _lastWords.front();
    _lastWords.pop_front();
    Post(next);
  };
  _isSending = true;
  request->Send();
}

void PollingEventTransport::Close() {
  EventSocketTransport::Close();
  if (!_isSending) _pollRequest.Drop();  // after an aborted poll, servers reject further packets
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
      if (IsClosed()) return;
    }
  } catch (const engine::FormatError& error) {
    _connection.EmitError(std::string("the server's response is invalid: ") + error.what());
  }
}

}  // namespace net
