// Watches whether the network can be reached, by pinging a remote machine from time to time. A single failure does not
// count as offline yet. Going offline and coming back are published on the event bus, once each, and Device::isOnline
// follows.
//
//   EventBus::Subscribe<ConnectivityLostEvent>(*this, [this] { ... });
//
// PingSettings says which machine it pings and how often. Its log lines have the tag "network".
#pragma once

#include <functional>
#include <optional>

#include "engine/device/services.h"
#include "engine/objects/component.h"
#include "engine/streams/subject.h"
#include "engine/streams/task.h"

namespace services {

enum class ConnectivityState { Unknown, Online, Degraded, Offline };

struct ConnectivityLostEvent {};
struct ConnectivityRestoredEvent {};  // also for the first answer after the start

class ConnectivityProbe final : public engine::Component {
 public:
  void Construct(engine::Pinger& pinger) { _pinger = &pinger; }
  void Start() override { Run(MonitorAsync()); }

  ConnectivityState GetState() const { return _state; }
  // Receives the same changes: true when the network is back, false when it is gone. Replaces an earlier callback.
  void SetCallback(engine::Owner& owner, std::function<void(bool isOnline)> callback);

 private:
  engine::Task<> MonitorAsync();
  engine::Task<bool> PingAsync();
  void NoteFailure();
  void SetState(ConnectivityState state);
  void Announce(bool isOnline);

  engine::Pinger* _pinger = nullptr;
  ConnectivityState _state = ConnectivityState::Unknown;
  int _failures = 0;  // since the last success
  engine::Subject<bool> _announced;
  std::optional<engine::Scope> _listener;
};

}  // namespace services
