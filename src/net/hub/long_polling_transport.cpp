#include "net/hub/long_polling_transport.h"

#include "engine/base/clock.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"

namespace net {
namespace {

const engine::TimeSpan PollGrace = engine::TimeSpan::FromSeconds(10);

}  // namespace

LongPollingTransport::LongPollingTransport(ConnectionTransportHost& host) : PostSendTransport("longPolling", host) {}

void LongPollingTransport::Open(HubRequestKind kind) {
  const HttpRequestPtr request = MakeRequest(kind);
  Host()->PrepareRequest(*request, kind);
  SendOwned(request, [this](HttpRequest& ended, const HttpResponsePtr& response) {
    const std::string failure = DescribeFailure(ended, response);
    if (!failure.empty()) return Lose("long polling cannot begin: " + failure);
    _lastAnswerAt = engine::Clock::SteadySeconds();
    OnConnected();
    TakeAnswer(response->GetDataAsText());
  });
}

void LongPollingTransport::Update() {
  if (State() != ConnectionTransportState::Started || HasOwnedRequest()) return;
  const engine::TimeSpan wait = _pollDelay + Host()->NegotiationResult()->LongPollDelay;
  if (engine::Clock::SteadySeconds() - _lastAnswerAt >= wait.TotalSeconds()) Poll();
}

void LongPollingTransport::Poll() {
  const HttpRequestPtr request = MakeRequest(HubRequestKind::Poll);
  request->Timeout = Host()->NegotiationResult()->ConnectionTimeout + PollGrace;
  Host()->PrepareRequest(*request, HubRequestKind::Poll);
  SendOwned(request, [this](HttpRequest& ended, const HttpResponsePtr& response) {
    const std::string failure = DescribeFailure(ended, response);
    if (failure.empty()) return TakeAnswer(response->GetDataAsText());
    // A server that had nothing to say for too long is asked again; any other failure ends the channel.
    if (ended.State() == RequestState::TimedOut) return Host()->Error("a poll failed: " + failure);
    Lose("a poll failed: " + failure);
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
