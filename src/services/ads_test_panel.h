// Two buttons that show advertisements, to try them out: `./play --scene ads`.
#pragma once

#include <string>

#include "engine/ui/controls.h"

namespace services {

class AdsTestPanel final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("video", &AdsTestPanel::_video), Field("interstitial", &AdsTestPanel::_interstitial),
                             Field("placement", &AdsTestPanel::_placement));
  }

  void Start() override;
  void Update() override;  // shows what is ready; Escape quits

 private:
  void ShowVideo();
  void ShowInterstitial();

  engine::Ref<engine::Button> _video, _interstitial;
  engine::Ref<engine::Label> _videoLabel, _interstitialLabel;
  std::string _placement;
};

}  // namespace services
