/*
 * Follows one ad through its events: Load makes an ad and listens to it, the events set _state,
 * and Update acts on that state. An ad that closes is merely noted at first; the next Update gives
 * the answer to the caller of Show and then loads another ad or lets go of this one.
 */
#include "services/interstitial_slot.h"

#include "engine/base/clock.h"
#include "engine/base/log.h"

namespace services {
namespace {
constexpr float RetrySeconds = 30;
}

void InterstitialSlot::Reload() {
  _untilRetry = RetrySeconds;
  Load();
}

void InterstitialSlot::Load() {
  // First, so that a late event of the former ad cannot change the state of the new one.
  _listening.Clear();
  _ad = _client.CreateInterstitial();
  Listen();
  _state = State::Loading;
  _ad->Load(_unitId, false);
}

void InterstitialSlot::Listen() {
  const auto follow = [this](const engine::Stream<engine::Unit>& event, State state, const char* news) {
    event.Subscribe(_listening, [this, state, news] {
      _state = state;
      engine::Log::Message("ads: the interstitial for \"{}\" {}", _unitId, news);
    });
  };
  follow(_ad->loaded, State::Loaded, "has loaded");
  follow(_ad->opening, State::Opened, "opens");
  follow(_ad->closed, State::Closed, "has closed");
  _ad->failedToLoad.Subscribe(_listening, [this](const std::string& reason) {
    _state = State::NotLoaded;
    engine::Log::Message("ads: no interstitial for \"{}\": {}", _unitId, reason);
  });
}

void InterstitialSlot::Show(engine::Owner& owner, std::function<void(bool)> closed) {
  // Before the check, so that a refusal reaches the same callback.
  _closed.Await(owner, std::move(closed));
  if (!IsLoaded()) {
    engine::Log::Message("ads: the interstitial for \"{}\" has not loaded", _unitId);
    return _closed.Give(false);
  }
  _state = State::ShowRequested;
  _ad->Show();
}

void InterstitialSlot::Update() {
  if (_ad) CheckClosed();
  if (_ad) Tick();
}

void InterstitialSlot::CheckClosed() {
  if (_state != State::Closed) return;
  _closed.Give(true);
  if (_state != State::Closed) return;  // the callback may have loaded the next one
  if (_reloadsAfterClose) {
    Load();
  } else {
    // Ends the subscriptions while the ad they belong to still exists.
    _listening.Clear();
    _ad = nullptr;
  }
}

void InterstitialSlot::Tick() {
  _untilRetry -= engine::Clock::GameDelta();
  if (_untilRetry > 0) return;
  _untilRetry = RetrySeconds;
  if (!IsLoaded() && _state != State::Loading && _state != State::Closed) Load();
}

}  // namespace services
