/*
 * Wires two buttons to the ads manager and shows on their labels, frame by frame, whether an
 * advertisement is ready. Start subscribes to the clicks, finds the labels that Update writes to,
 * and requests the first interstitial. A click checks readiness again before it shows anything,
 * and the outcome goes only to the log.
 */
#include "services/ads_test_panel.h"

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/objects/stage.h"
#include "services/ads_manager.h"

namespace services {

using engine::Log;

REGISTER_COMPONENT(AdsTestPanel);

void AdsTestPanel::Start() {
  _video->Clicked().Subscribe(*this, [this] { ShowVideo(); });
  _interstitial->Clicked().Subscribe(*this, [this] { ShowInterstitial(); });
  // The labels are looked up below the buttons, so the scene assigns only the buttons. Update uses
  // both labels without a check.
  _videoLabel = _video->GetObject().FindInChildren<engine::Label>();
  _interstitialLabel = _interstitial->GetObject().FindInChildren<engine::Label>();
  AdsManager::Instance().Initialize();
  AdsManager::Instance().LoadInterstitial(_placement, true);
}

void AdsTestPanel::Update() {
  const AdsManager& ads = AdsManager::Instance();
  _videoLabel->SetText("Video: " + engine::ToText(ads.IsReady()));
  _interstitialLabel->SetText("Interstitial: " + engine::ToText(ads.IsInterstitialLoaded(_placement)));
  if (engine::Input::Get().IsKeyDown(engine::Key::Escape)) engine::Stage::RequestQuit();
}

void AdsTestPanel::ShowVideo() {
  AdsManager& ads = AdsManager::Instance();
  // A click while no video is ready does nothing.
  if (!ads.IsReady()) return;
  ads.ShowRewarded(
      *this, [](const engine::AdReward& reward) { Log::Message("ads test: {} {}", reward.amount, reward.type); },
      [](const std::string& reason) { Log::Message("ads test: no reward, {}", reason); });
}

void AdsTestPanel::ShowInterstitial() {
  AdsManager& ads = AdsManager::Instance();
  if (!ads.IsInterstitialLoaded(_placement)) return;
  ads.ShowInterstitial(_placement, *this, [](bool wasShown) {
    Log::Message("ads test: the interstitial was {}", wasShown ? "shown" : "not shown");
  });
}

}  // namespace services
