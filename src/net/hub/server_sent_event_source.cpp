#include "net/hub/server_sent_event_source.h"

#include <fmt/format.h>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/protocol_factory.h"
#include "net/hub/event_stream_response.h"
#include "net/hub/raise.h"

namespace net {
namespace {

constexpr const char* Division = "ServerSentEventSource";

struct Ending {
  std::string reason;  // passed to OnError, unless empty
  bool mayRetry = true;
};

Ending Judge(const HttpRequest& request, const HttpResponse* response) {
  switch (request.State()) {
    case RequestState::Processing:  // the stream was accepted; if it had a length, it is complete
      return {"", !response || !response->HasHeader("content-length")};
    case RequestState::Finished: {
      const int status = response->StatusCode;
      if (status == 500 || (status >= 502 && status <= 504)) return {};
      if (status == 200) return {"the response is not an event stream", false};
      return {response->Describe(), false};
    }
    case RequestState::Error:
      return {"the event stream failed: " +
              (request.Exception ? engine::Describe(request.Exception) : std::string("for an unknown reason"))};
    case RequestState::ConnectionTimedOut:
      return {"the server of the event stream could not be reached in time"};
    case RequestState::TimedOut:
      return {"the server of the event stream did not respond in time"};
    default:
      return {};
  }
}

}  // namespace

std::string ServerSentEvent::ToString() const { return Event.empty() ? Data : Event + ": " + Data; }

ServerSentEventSource::ServerSentEventSource(const Uri& uri)
    : Request(std::make_shared<HttpRequest>(uri, HttpMethod::Get, true, true, nullptr)) {
  ProtocolFactory::SetCreator(SupportedProtocol::ServerSentEvents, [](auto&&... arguments) {
    return std::make_shared<EventStreamResponse>(std::forward<decltype(arguments)>(arguments)...);
  });
  Request->SetHeader("Accept", "text/event-stream");
  Request->SetHeader("Cache-Control", "no-cache");
  Request->SetHeader("Accept-Encoding", "identity");  // events must be readable as they arrive
  Request->ProtocolHandler = SupportedProtocol::ServerSentEvents;
  Request->DisableRetry = true;
}

ServerSentEventSource::~ServerSentEventSource() {
  if (_state != EventSourceState::Connecting && _state != EventSourceState::Open) return;
  try {
    Request->Abort();
  } catch (const std::exception& error) {
    HttpLibraryManager::GetLogger()->Warning(Division, error.what());
  }
}

// The library itself holds one reference to the source for each level of nested calls. Once there are no others, the
// owner has released the source, and no more handlers run.
void ServerSentEventSource::ForEach(const auto& event, const auto& call) {
  ++_callDepth;
  event.ForEach([&](const auto& handler) {
    if (weak_from_this().use_count() > _callDepth) Guard(Division, [&] { call(handler); });
  });
  --_callDepth;
}

void ServerSentEventSource::Tell(const auto& event, const auto&... arguments) {
  ForEach(event, [&](const auto& handler) { handler(*this, arguments...); });
}

void ServerSentEventSource::SetState(EventSourceState state) {
  const EventSourceState oldState = std::exchange(_state, state);
  Tell(OnStateChanged, oldState, state);
}

void ServerSentEventSource::Open() {
  const auto self = shared_from_this();
  Connect();
}

void ServerSentEventSource::Connect() {
  if (_state != EventSourceState::Initial && _state != EventSourceState::Retrying &&
      _state != EventSourceState::Closed) {
    return;
  }
  if (HttpLibraryManager::IsQuitting) return;  // quitting closes all connections, and OnClosed may try to reopen them
  const double now = engine::Clock::SteadySeconds();
  if (_state == EventSourceState::Closed) {
    _retryCount = 0;
    // Otherwise, reopening in OnClosed would flood a server that rejects us.
    if (_sentAt && now - *_sentAt < ReconnectDelay.TotalSeconds()) return WaitSince(*_sentAt);
  }
  _sentAt = now;
  Request->OnUpgraded = [weak = weak_from_this()](HttpRequest&, const HttpResponsePtr& response) {
    if (const auto self = weak.lock()) self->OnUpgraded(response);
  };
  Request->Callback = [weak = weak_from_this()](HttpRequest&, const HttpResponsePtr& response) {
    if (const auto self = weak.lock()) self->OnRequestFinished(response);
  };
  if (LastEventId && !LastEventId->empty()) {
    Request->SetHeader("Last-Event-ID", *LastEventId);
  } else {
    Request->RemoveHeader("Last-Event-ID");
  }
  Request->Send();
  SetState(EventSourceState::Connecting);
}

void ServerSentEventSource::Close() {
  const auto self = shared_from_this();
  if (_state == EventSourceState::Closing || _state == EventSourceState::Closed) return;
  const bool hasRequest = _state == EventSourceState::Connecting || _state == EventSourceState::Open;
  if (_state == EventSourceState::Open) _sentAt.reset();  // nothing has failed: Open may connect at once
  SetState(EventSourceState::Closing);
  if (!hasRequest) return FinishClosing();
  Request->Abort();  // its callback finishes closing
}

void ServerSentEventSource::FinishClosing() {
  HttpLibraryManager::GetLogger()->Information(Division, Request->GetUri().Loggable() + ": closed");
  SetState(EventSourceState::Closed);
  Tell(OnClosed);
}

void ServerSentEventSource::OnUpgraded(const HttpResponsePtr& response) {
  const auto stream = std::dynamic_pointer_cast<EventStreamResponse>(response);
  if (!stream) return Tell(OnError, "the response is not an event stream");
  HttpLibraryManager::GetLogger()->Information(Division, Request->GetUri().Loggable() + ": open");
  Tell(OnOpen);
  if (_state != EventSourceState::Connecting) return;
  stream->OnEvent = [weak = weak_from_this()](const ServerSentEvent& event) {
    if (const auto self = weak.lock()) self->OnEventReceived(event);
  };
  stream->StartReader();
  _retryCount = 0;
  SetState(EventSourceState::Open);
}

void ServerSentEventSource::OnRequestFinished(const HttpResponsePtr& response) {
  if (_state == EventSourceState::Closed) return;
  if (_state == EventSourceState::Closing || Request->State() == RequestState::Aborted) return FinishClosing();
  const Ending ending = Judge(*Request, response.get());
  if (!ending.reason.empty()) Tell(OnError, ending.reason);
  // The handler may have closed the source.
  if (_state == EventSourceState::Closing || !ending.mayRetry) return FinishClosing();
  Retry();
}

void ServerSentEventSource::OnEventReceived(const ServerSentEvent& event) {
  if (_state == EventSourceState::Closing || _state == EventSourceState::Closed) return;
  if (const auto logger = HttpLibraryManager::GetLogger(); logger->IsVerbose()) {
    logger->Verbose(Division, fmt::format("{}: received \"{}\" with {} bytes", Request->GetUri().Loggable(),
                                          event.Event, event.Data.size()));
  }
  if (event.Id) LastEventId = event.Id;
  if (event.RetryTime > engine::TimeSpan()) ReconnectDelay = event.RetryTime;
  if (event.Data.empty()) return;
  Tell(OnMessage, event);
  if (const auto handler = EventHandlers.find(event.Event); handler != EventHandlers.end()) {
    Tell(handler->second, event);
  }
}

// Retries once, and gives up if that does not open a stream.
void ServerSentEventSource::Retry() {
  if (_retryCount > 0 || !MayRetry() || _state == EventSourceState::Closing) return FinishClosing();
  ++_retryCount;
  WaitSince(engine::Clock::SteadySeconds());
}

void ServerSentEventSource::WaitSince(double seconds) {
  _waitingSince = seconds;
  HttpLibraryManager::GetFrameUpdateRegistry().Subscribe(shared_from_this());
  SetState(EventSourceState::Retrying);
}

bool ServerSentEventSource::MayRetry() {
  if (!OnRetry) return Request->MethodType == HttpMethod::Get;  // only a GET is safe to repeat
  bool mayRetry = true;
  ForEach(OnRetry, [&](const auto& handler) { mayRetry = mayRetry && handler(*this); });
  return mayRetry;
}

void ServerSentEventSource::OnFrameUpdate(engine::TimeSpan) {
  const double waited = engine::Clock::SteadySeconds() - _waitingSince;
  if (_state == EventSourceState::Retrying && waited >= ReconnectDelay.TotalSeconds()) Connect();
  // A handler may have started another wait.
  if (_state != EventSourceState::Retrying) HttpLibraryManager::GetFrameUpdateRegistry().Unsubscribe(this);
}

}  // namespace net
