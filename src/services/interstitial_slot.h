// The full-screen ad of one unit, for AdsManager: loaded in advance, and tried again every 30 seconds of game time
// while there is none.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/device/ads.h"
#include "services/answer.h"

namespace services {

class InterstitialSlot {
 public:
  InterstitialSlot(engine::AdClient& client, std::string unitId, bool reloadsAfterClose)
      : _client(client), _unitId(std::move(unitId)), _reloadsAfterClose(reloadsAfterClose) {}

  bool IsLoaded() const { return _ad && _ad->IsLoaded(); }
  bool IsClosed() const { return _state == State::Closed; }

  void Reload();
  void Show(engine::Owner& owner, std::function<void(bool wasShown)> closed);
  void Update();

 private:
  enum class State { NotLoaded, Loading, Loaded, ShowRequested, Opened, Closed };

  void Load();
  void Listen();
  void CheckClosed();
  void Tick();

  engine::AdClient& _client;
  std::string _unitId;
  bool _reloadsAfterClose;
  std::unique_ptr<engine::Ad> _ad;
  engine::Owner _listening;  // to the present ad
  State _state = State::NotLoaded;
  float _untilRetry = 0;
  Answer<bool> _closed;
};

}  // namespace services
