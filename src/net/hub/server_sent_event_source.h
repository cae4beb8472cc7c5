// Receives a stream of server-sent events, and reconnects after an interruption.
//
//   _events = std::make_shared<ServerSentEventSource>(Uri("https://server.test/events"));
//   _events->OnMessage = [this](ServerSentEventSource&, const ServerSentEvent& event) { Show(event.Data); };
//   _events->Open();
//
// Use it only on the thread that pumps the library's updates, which also runs the handlers. They may close or release
// their own source. Releasing the last reference ends the connection, and no handler runs after that, so a class that
// has the source as a member may capture `this`.
#pragma once

#include <map>
#include <optional>

#include "engine/base/date_time.h"
#include "net/http/event.h"
#include "net/hub/types.h"
#include "net/io/frame_update_registry.h"
#include "net/io/uri.h"

namespace net {

struct ServerSentEvent {
  std::string ToString() const;  // name and data

  std::optional<std::string> Id;  // an empty one clears the last id
  std::string Event;              // its name, or empty
  std::string Data;               // lines separated by \n
  engine::TimeSpan RetryTime;     // the new reconnection delay, if positive
};

enum class EventSourceState { Initial, Connecting, Open, Retrying, Closing, Closed };

using SourceEventHandler = std::function<void(ServerSentEventSource&)>;
using SourceMessageHandler = std::function<void(ServerSentEventSource&, const ServerSentEvent&)>;
using SourceErrorHandler = std::function<void(ServerSentEventSource&, const std::string& reason)>;
using SourceRetryHandler = std::function<bool(ServerSentEventSource&)>;
using SourceStateChangedHandler =
    std::function<void(ServerSentEventSource&, EventSourceState oldState, EventSourceState newState)>;

class ServerSentEventSource : public FrameUpdateSubscriber, public std::enable_shared_from_this<ServerSentEventSource> {
 public:
  explicit ServerSentEventSource(const Uri& uri);
  ~ServerSentEventSource() override;

  void Open();   // may be called again after closing, but waits for ReconnectDelay after the last attempt
  void Close();  // OnClosed follows

  EventSourceState State() const { return _state; }

  Event<SourceEventHandler> OnOpen;
  Event<SourceMessageHandler> OnMessage;  // an event with data
  Event<SourceErrorHandler> OnError;
  // If one returns false, the source closes instead of reconnecting. Without handlers, only GET requests reconnect.
  Event<SourceRetryHandler> OnRetry;
  Event<SourceEventHandler> OnClosed;
  Event<SourceStateChangedHandler> OnStateChanged;                   // also if the state is unchanged
  std::map<std::string, Event<SourceMessageHandler>> EventHandlers;  // by event name; called after OnMessage

  engine::TimeSpan ReconnectDelay = engine::TimeSpan::FromMilliseconds(2000);  // the server may change it
  std::optional<std::string> LastEventId;  // tells the server where to continue after a reconnection
  const HttpRequestPtr Request;            // to add headers, for example, before Open

  void OnFrameUpdate(engine::TimeSpan elapsed) override;  // called by the library

 private:
  void ForEach(const auto& event, const auto& call);
  void Tell(const auto& event, const auto&... arguments);
  void SetState(EventSourceState state);
  void Connect();
  void OnUpgraded(const HttpResponsePtr& response);
  void OnRequestFinished(const HttpResponsePtr& response);
  void OnEventReceived(const ServerSentEvent& event);
  void Retry();
  void WaitSince(double seconds);
  bool MayRetry();
  void FinishClosing();

  EventSourceState _state = EventSourceState::Initial;
  int _callDepth = 0;             // of nested handlers, such as OnClosed within OnError
  int _retryCount = 0;            // since a stream was last accepted
  std::optional<double> _sentAt;  // the latest request; this and the next in steady seconds
  double _waitingSince = 0;
};

}  // namespace net
