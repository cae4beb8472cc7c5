/*
 * Drives a transport through its states and reports to the host. Connect opens the channel,
 * OnConnected sends the start request, and only the expected answer leads to Started; a reconnect
 * skips the start request. Connect, start and poll requests go through the single owned request,
 * which Stop drops, whereas abort and send requests run on their own and outlive it. Abort clears
 * the host pointer, so code that runs later must check it first.
 */
#include "net/hub/connection_transport.h"

#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"

namespace net {
namespace {

constexpr const char* StartedText = "started";
// Counts repeats, not attempts: with the first one, up to six requests are sent.
constexpr int MaxRepeats = 5;  // for a failed start or abort
const engine::TimeSpan StartGrace = engine::TimeSpan::FromSeconds(10);

}  // namespace

ConnectionTransport::ConnectionTransport(std::string name, ConnectionTransportHost& host)
    : _name(std::move(name)), _host(&host) {}

void ConnectionTransport::Connect() {
  _state = ConnectionTransportState::Connecting;
  Open(HubRequestKind::Connect);
}

void ConnectionTransport::Reconnect() {
  // Must come before the new state is set, because Stop resets it to Initial and OnConnected would
  // then ignore the new channel.
  Stop();
  _state = ConnectionTransportState::Reconnecting;
  Open(HubRequestKind::Reconnect);
}

void ConnectionTransport::Stop() {
  _state = ConnectionTransportState::Initial;
  _request.Drop();
}

HttpRequestPtr ConnectionTransport::MakeRequest(HubRequestKind kind, HttpMethod method) const {
  auto request = std::make_shared<HttpRequest>(_host->BuildUri(kind, _name), method, true, true, nullptr);
  request->WaitsForNews = kind != HubRequestKind::Send;  // long downloads must not end the connection
  return request;
}

void ConnectionTransport::SendOwned(const HttpRequestPtr& request, HttpCallbackA onEnded) {
  if (!_host) return;  // closed while preparing the request
  _request.Send(request, [this, onEnded = std::move(onEnded)](HttpRequest& ended, const HttpResponsePtr& response) {
    // The handler may lead the connection to release this transport, so this reference keeps it
    // alive until the handler returns.
    const auto self = shared_from_this();
    onEnded(ended, response);
  });
}

void ConnectionTransport::OnConnected() {
  if (_state == ConnectionTransportState::Connecting) return Start();
  // In any other state the report is ignored, so a second one after the start changes nothing.
  if (_state != ConnectionTransportState::Reconnecting) return;
  _state = ConnectionTransportState::Started;
  _host->TransportReconnected();
}

void ConnectionTransport::Start() {
  if (_host->Protocol() == 0) return FinishStart();  // that version has no start request
  _state = ConnectionTransportState::Starting;
  const HttpRequestPtr request = MakeRequest(HubRequestKind::Start);
  // Repeats are counted in SendStart, so the request must not add retries of its own.
  request->DisableRetry = true;
  // With a connection timeout of 110 seconds, for example, the request may take 120.
  request->Timeout = _host->NegotiationResult()->ConnectionTimeout + StartGrace;
  _host->PrepareRequest(*request, HubRequestKind::Start);
  SendStart(request, 0);
}

void ConnectionTransport::SendStart(const HttpRequestPtr& request, int repeats) {
  SendOwned(request, [this, repeats](HttpRequest& ended, const HttpResponsePtr& response) {
    const std::string failure = DescribeFailure(ended, response);
    if (!failure.empty()) {
      // Sends the same request object again, so it keeps its URI and what PrepareRequest added.
      if (repeats < MaxRepeats) return SendStart(ended.shared_from_this(), repeats + 1);
      return _host->Error("the server did not start the connection: " + failure);
    }
    // A request that succeeded is not enough, and a wrong answer is reported at once, without a
    // repeat.
    const std::string answer = ParseResponse(response->GetDataAsText());
    if (answer != StartedText) return _host->Error("the server answered \"" + answer + "\" to the start");
    FinishStart();
  });
}

void ConnectionTransport::FinishStart() {
  _state = ConnectionTransportState::Started;
  _host->TransportStarted();
}

void ConnectionTransport::Receive(const std::string& text) {
  if (!_host) return;
  if (auto message = ParseMessage(_host->Encoder(), text)) _host->OnMessage(std::move(*message));
}

void ConnectionTransport::Lose(const std::string& reason) {
  // Stop comes first because the host may call Reconnect from within ChannelLost; stopping
  // afterwards would drop the new channel. The host is checked after it for the case that the
  // transport was aborted.
  Stop();
  if (_host) _host->ChannelLost(reason);
}

void ConnectionTransport::Abort() {
  if (!_host) return;
  // Only a started connection is ended on the server; before that, dropping the channel is enough.
  if (_state == ConnectionTransportState::Started) {
    const HttpRequestPtr request = MakeRequest(HubRequestKind::Abort);
    request->DisableRetry = true;
    _host->PrepareRequest(*request, HubRequestKind::Abort);
    SendAbort(request, 0);
  } else {
    Stop();
  }
  // Cleared last, since building and preparing the request need the host. A second Abort returns
  // at the top.
  _host = nullptr;
}

// The request keeps the transport alive, so that messages already queued on its channel are still sent.
void ConnectionTransport::SendAbort(const HttpRequestPtr& request, int repeats) {
  // Each repeat installs a new callback with a higher count. After the last one the failure goes
  // to the log, because there is no host left to report to.
  request->Callback = [self = shared_from_this(), repeats](HttpRequest& ended, const HttpResponsePtr& response) {
    const std::string failure = DescribeFailure(ended, response);
    if (failure.empty()) return;
    if (repeats < MaxRepeats) return self->SendAbort(ended.shared_from_this(), repeats + 1);
    HttpLibraryManager::GetLogger()->Warning(self->_name, "the server did not end the connection: " + failure);
  };
  request->Send();
}

// True means only that the request was handed over; a later failure reaches the host through
// Error.
bool PostSendTransport::Send(const std::string& text) {
  const HttpRequestPtr request = MakeRequest(HubRequestKind::Send, HttpMethod::Post);
  request->FormUsage = FormUsage::UrlEncoded;
  request->AddField("data", text);
  request->Priority = -1;
  // Not affected by Stop: a message under way still arrives if the connection closes in the meantime.
  request->Callback = [this, weak = weak_from_this()](HttpRequest& ended, const HttpResponsePtr& response) {
    const auto self = weak.lock();
    // The weak reference does not keep the transport alive, and after Abort there is no host, so
    // late answers are dropped in both cases.
    if (!self || !Host()) return;
    const std::string failure = DescribeFailure(ended, response);
    if (!failure.empty()) return Host()->Error("a message was not sent: " + failure);
    // The server may put a message into its answer, which is handled like one from the channel.
    if (!response->Data.empty()) Receive(response->GetDataAsText());
  };
  Host()->PrepareRequest(*request, HubRequestKind::Send);
  request->Send();
  return true;
}

void PostSendTransport::Abort() {
  ConnectionTransport::Abort();
  // The base class leaves the channel of a started connection open. Closing it here does not
  // affect the abort request, which is not the owned one.
  Stop();
}

}  // namespace net
