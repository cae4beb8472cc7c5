/*
 * Keeps a rewarded video loaded, shows it on request and reports the outcome to the newest caller,
 * and manages interstitials in one slot per ad unit. For the video, the ad events only set _state;
 * Update reads it, answers through _rewarded or _failed and loads the next one. A routine that
 * looks every 30 seconds makes up for failed loads. Videos need Initialize first, while
 * interstitials work without it.
 */
#include "services/ads_manager.h"

#include "app/app_settings.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/device/outside.h"
#include "engine/objects/scenes.h"
#include "engine/streams/waits.h"
#include "services/interstitial_slot.h"

namespace services {

using engine::Log;

namespace {

const std::string& RewardedUnit() { return app::AppSettings::GetAdsSettings().Units.RewardedUnitId; }

std::string UnitOf(const std::string& placement) {
  std::string unitId = app::AppSettings::GetAdsSettings().Units.GetInterstitialUnitId(placement);
  // Every interstitial method passes through here, so even a mere query throws for an unknown
  // placement.
  if (unitId.empty()) throw engine::KeyMissingError("ads: the settings have no unit for \"" + placement + "\"");
  return unitId;
}

}  // namespace

AdsManager::AdsManager() : _client(engine::Outside::Get().ads) {}
// Defined here because the map's unique_ptr needs the complete InterstitialSlot, which the header
// only declares.
AdsManager::~AdsManager() = default;

AdsManager& AdsManager::Instance() {
  static engine::Ref<AdsManager> instance;
  // Tested on each call instead of being set once, so an emptied Ref leads to a new object.
  if (!instance) {
    auto& object = engine::GameObject::Create("ads");
    engine::Scenes::Keep(object);
    instance = &object.Add<AdsManager>();
  }
  return *instance;
}

void AdsManager::Initialize() {
  if (_video) return;
  const auto& units = app::AppSettings::GetAdsSettings().Units;
  _client.PauseInBackground(true);
  _client.Configure(units.ApplicationId);
  _video = &_client.RewardedVideo();
  // The handlers must be in place before RestartAdCheck, which may start the first load at once.
  Listen();
  RestartAdCheck();
}

// The handlers only record the events; Update acts on them.
void AdsManager::Listen() {
  _video->loaded.Subscribe(*this, [this] {
    _state = RewardedState::Loaded;
    Log::Message("ads: a video from {} has loaded", _video->AdapterName());
  });
  _video->failedToLoad.Subscribe(*this, [this](const std::string& reason) {
    _state = RewardedState::Idle;
    Log::Message("ads: no video: {}", reason);
  });
  _video->opening.Subscribe(*this, [this] {
    _state = RewardedState::Opened;
    Log::Message("ads: the video opens");
  });
  _video->started.Subscribe(*this, [this] {
    _state = RewardedState::Started;
    Log::Message("ads: the video plays");
  });
  _video->rewarded.Subscribe(*this, [this](const engine::AdReward& reward) {
    _reward = reward;
    _state = RewardedState::Rewarded;
  });
  _video->closed.Subscribe(*this, [this] {
    // For a watched video, closed can follow rewarded before the next Update; the state then has
    // to stay Rewarded, or the player would get nothing.
    if (_state != RewardedState::Rewarded) _state = RewardedState::ClosedWithoutReward;
  });
}

void AdsManager::RestartAdCheck() {
  if (!_video) return;
  // Ends the previous routine, so that two never check side by side.
  _check.Clear();
  Run(CheckRoutine(_check));
}

engine::Task<> AdsManager::CheckRoutine(engine::Scope&) {
  for (;;) {
    // The first look happens at once. A failed load sets Idle and is therefore repeated at the
    // next look, at most 30 seconds later.
    if (!_video->IsLoaded() && _state != RewardedState::Loading) ReloadRewarded();
    co_await engine::Seconds(30);
  }
}

void AdsManager::ReloadRewarded() {
  // Set before Load, so that a result reported during the call is not overwritten.
  _state = RewardedState::Loading;
  _video->Load(RewardedUnit(), app::AppSettings::GetAdsSettings().IsForChildren);
}

bool AdsManager::IsReady() const { return _video && _video->IsLoaded(); }

void AdsManager::ShowRewarded(engine::Owner& owner, std::function<void(const engine::AdReward&)> rewarded,
                              std::function<void(const std::string&)> failed) {
  if (!_video) throw engine::InvalidOperationError("ads: a video was requested before Initialize");
  _rewarded.Await(owner, std::move(rewarded));
  _failed.Await(owner, std::move(failed));
  // IsShowing compares a range of RewardedState, so the order of its values matters. The callbacks
  // were already replaced above.
  if (IsShowing()) return;  // pressed twice: the video counts for the newer request
  _state = RewardedState::Idle;
  if (!_video->IsLoaded()) return FailRewarded("no video is ready");
  _state = RewardedState::ShowRequested;
  _video->Show();
}

void AdsManager::Update() {
  // Readiness is refreshed once per update, so subscribers may learn of a change later than a
  // caller of IsReady.
  _readiness.Set(IsReady());
  if (_state == RewardedState::ClosedWithoutReward) {
    FailRewarded("the video was closed before its end");
    ReloadRewarded();
  } else if (_state == RewardedState::Rewarded) {
    FinishReward();
    ReloadRewarded();
  }
  for (const auto& [unitId, slot] : _slots) slot->Update();
}

void AdsManager::FinishReward() {
  // State and the other callback are cleared before Give. A callback that throws then leaves no
  // reward to pay twice, and one that requests another video does not have its new failure
  // callback forgotten. FailRewarded keeps the same order.
  _state = RewardedState::Idle;
  _failed.Forget();
  _rewarded.Give(_reward);
}

void AdsManager::FailRewarded(const std::string& reason) {
  _state = RewardedState::Idle;
  Log::Message("ads: {}", reason);
  _rewarded.Forget();
  _failed.Give(reason);
}

InterstitialSlot* AdsManager::FindSlot(const std::string& placement) const {
  const auto found = _slots.find(UnitOf(placement));
  return found == _slots.end() ? nullptr : found->second.get();
}

void AdsManager::LoadInterstitial(const std::string& placement, bool reloadsAfterClose) {
  // Looked up first, so an unknown placement throws before anything is added to _slots.
  const std::string unitId = UnitOf(placement);
  if (_slots.empty()) _client.PauseInBackground(true);
  auto& slot = _slots[unitId];
  // Placements with the same unit share a slot, and reloadsAfterClose counts only when that slot
  // is created; later calls just reload it.
  if (!slot) slot = std::make_unique<InterstitialSlot>(_client, unitId, reloadsAfterClose);
  slot->Reload();
}

bool AdsManager::IsInterstitialLoaded(const std::string& placement) const {
  const auto* slot = FindSlot(placement);
  return slot && slot->IsLoaded();
}

bool AdsManager::IsInterstitialClosed(const std::string& placement) const {
  const auto* slot = FindSlot(placement);
  return !slot || slot->IsClosed();
}

void AdsManager::ShowInterstitial(const std::string& placement, engine::Owner& owner,
                                  std::function<void(bool)> closed) {
  if (auto* slot = FindSlot(placement)) return slot->Show(owner, std::move(closed));
  Log::Error("ads: the interstitial for \"{}\" was requested before it was ever loaded", placement);
  // A temporary Answer delivers false before this method returns, so the caller hears back even
  // without a slot.
  Answer<bool> answer;
  answer.Await(owner, std::move(closed));
  answer.Give(false);
}

}  // namespace services
