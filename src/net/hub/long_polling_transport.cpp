#include "net/hub/long_polling_transport.h"

#include <limits>

#include "engine/base/clock.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"

namespace net {
namespace {

const engine::TimeSpan PollGrace = engine::TimeSpan::FromSeconds(10);
constexpr double RefusalTime = 1;  // seconds within which a server rejects an unknown connection

}  // namespace

LongPollingTransport::LongPollingTransport(ConnectionTransportHost& host) : PostSendTransport("longPolling", host) {}

void LongPollingTransport::Update() {
  const double now = engine::Clock::SteadySeconds();
  // The server may hold its response to the reconnection until it has a message.
  if (State() == ConnectionTransportState::Reconnecting && now - *_sentAt >= RefusalTime) return OnConnected();
  if (State() != ConnectionTransportState::Started || HasOwnedRequest()) return;
  const engine::TimeSpan wait = _pollDelay + Host()->NegotiationResult()->LongPollDelay;
  if (now - _lastAnswerAt >= wait.TotalSeconds()) Open(HubRequestKind::Poll);
}

void LongPollingTransport::Open(HubRequestKind kind) {
  const HttpRequestPtr request = MakeRequest(kind);
  request->Timeout = Host()->NegotiationResult()->ConnectionTimeout + PollGrace;
  Host()->PrepareRequest(*request, kind);
  _sentAt = std::make_shared<std::atomic<double>>(std::numeric_limits<double>::infinity());
  request->OnBeforeHeaderSend.Add([sentAt = _sentAt](HttpRequest&) { *sentAt = engine::Clock::SteadySeconds(); });
  SendOwned(request, [this](HttpRequest& ended, const HttpResponsePtr& response) {
    const std::string failure = DescribeFailure(ended, response);
    const bool isStarted = State() == ConnectionTransportState::Started;
    // After a timeout, poll again; any other failure ends the channel.
    if (isStarted && ended.State() == RequestState::TimedOut) return Host()->Error("a poll failed: " + failure);
    if (!failure.empty()) return Lose("a poll failed: " + failure);
    if (!isStarted) _lastAnswerAt = engine::Clock::SteadySeconds();
    OnConnected();
    TakeAnswer(response->GetDataAsText());
  });
}

void LongPollingTransport::TakeAnswer(const std::string& text) {
  if (!Host()) return;
  auto message = ParseMessage(Host()->Encoder(), text);
  if (!message) return;
  _lastAnswerAt = engine::Clock::SteadySeconds();
  const auto* several = std::get_if<MultiMessage>(&*message);
  if (several && several->PollDelay) _pollDelay = *several->PollDelay;
  Host()->OnMessage(std::move(*message));
}

}  // namespace net
