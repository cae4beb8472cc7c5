// Listens to a stream of server-sent events, and connects again after it was interrupted.
//
//   _events = std::make_shared<ServerSentEventSource>(Uri("https://server.test/events"));
//   _events->OnMessage = [this](ServerSentEventSource&, const ServerSentEvent& event) { Show(event.Data); };
//   _events->Open();
//
// All of it belongs to the thread that pumps the library's updates, and handlers run there. They may close or drop
// their own source. Once the last reference to it has gone, the connection ends and no handler runs any more, so
// whoever keeps the source as a member may capture `this`.
#pragma once

#include <map>
#include <optional>

#include "engine/base/date_time.h"
#include "net/hub/types.h"
#include "net/io/frame_update_registry.h"
#include "net/io/uri.h"

namespace net {

struct ServerSentEvent {
  std::string ToString() const;  // name and data

  std::optional<std::string> Id;  // an empty one makes the source forget the last
  std::string Event;              // its name, or empty
  std::string Data;               // lines separated by \n
  engine::TimeSpan RetryTime;     // how long to wait before connecting again, where positive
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

  void Open();   // also again, once it has closed; at once after the last attempt, it waits for ReconnectDelay first
  void Close();  // OnClosed follows

  EventSourceState State() const { return _state; }

  SourceEventHandler OnOpen;
  SourceMessageHandler OnMessage;  // an event with data
  SourceErrorHandler OnError;
  SourceRetryHandler OnRetry;  // false: close instead of connecting again, as a source that posts does without it
  SourceEventHandler OnClosed;
  SourceStateChangedHandler OnStateChanged;                   // also when the state stays the same
  std::map<std::string, SourceMessageHandler> EventHandlers;  // by the event's name, after OnMessage

  engine::TimeSpan ReconnectDelay = engine::TimeSpan::FromMilliseconds(2000);  // the server may change it
  std::optional<std::string> LastEventId;  // the server continues after this event when we connect again
  const HttpRequestPtr Request;            // for own headers and the like, before Open

  void OnFrameUpdate(engine::TimeSpan elapsed) override;  // for the library

 private:
  template <class... Parameters>
  void Tell(const std::function<void(ServerSentEventSource&, Parameters...)>& handler,
            std::type_identity_t<Parameters>... arguments);
  void SetState(EventSourceState state);
  void OnUpgraded(const HttpResponsePtr& response);
  void OnRequestFinished(const HttpResponsePtr& response);
  void OnEventReceived(const ServerSentEvent& event);
  void Retry();
  void WaitSince(double seconds);
  bool MayRetry();
  void FinishClosing();

  EventSourceState _state = EventSourceState::Initial;
  int _retryCount = 0;            // since a stream was last accepted
  std::optional<double> _sentAt;  // the latest request; this and the next in steady seconds
  double _waitingSince = 0;
};

}  // namespace net
