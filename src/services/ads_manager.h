// Shows advertisements: a video that pays a reward, and full-screen ads between certain screens. They are loaded in
// advance, and again after each use.
//
//   AdsManager& ads = AdsManager::Instance();
//   ads.ShowRewarded(*this, [this](const AdReward&) { Pay(); }, [this](const std::string& reason) { Close(); });
//
// The game is paused while one is shown. Results arrive with the next update.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/device/ads.h"
#include "engine/objects/component.h"
#include "engine/streams/property.h"
#include "engine/streams/task.h"
#include "services/answer.h"

namespace services {

class InterstitialSlot;

class AdsManager final : public engine::Component {
 public:
  AdsManager();
  ~AdsManager() override;
  static AdsManager& Instance();  // survives scene changes

  void Initialize();  // once; later calls do nothing

  // ShowRewarded calls one of its callbacks, at once if no video is ready. A later call replaces one that is still
  // waiting. The owner must outlive the video, so it cannot be part of a scene.
  bool IsReady() const;
  const engine::ReadOnlyProperty<bool>& Readiness() const { return _readiness; }  // the same, to subscribe to
  void ShowRewarded(engine::Owner& owner, std::function<void(const engine::AdReward&)> rewarded,
                    std::function<void(const std::string& reason)> failed);

  // Placements are names from the settings; an unknown one throws.
  void LoadInterstitial(const std::string& placement, bool reloadsAfterClose);
  bool IsInterstitialLoaded(const std::string& placement) const;
  bool IsInterstitialClosed(const std::string& placement) const;  // also true if it was never loaded
  void ShowInterstitial(const std::string& placement, engine::Owner& owner, std::function<void(bool wasShown)> closed);

  void RestartAdCheck();

  void Start() override { Initialize(); }
  void Update() override;

 private:
  enum class RewardedState { Idle, Loading, Loaded, ShowRequested, Opened, Started, Rewarded, ClosedWithoutReward };

  bool IsShowing() const { return _state >= RewardedState::ShowRequested && _state <= RewardedState::Started; }
  void Listen();
  engine::Task<> CheckRoutine(engine::Scope& check);
  void ReloadRewarded();
  void FinishReward();
  void FailRewarded(const std::string& reason);
  InterstitialSlot* FindSlot(const std::string& placement) const;

  engine::AdClient& _client;
  engine::Ad* _video = nullptr;  // once initialized
  RewardedState _state = RewardedState::Idle;
  engine::Property<bool> _readiness;
  engine::AdReward _reward;
  Answer<const engine::AdReward&> _rewarded;
  Answer<const std::string&> _failed;
  engine::Scope _check{*this};
  std::map<std::string, std::unique_ptr<InterstitialSlot>> _slots;  // by the id of their unit
};

}  // namespace services
