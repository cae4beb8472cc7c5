// Shows the rewards that the player has just received: one icon per amount, fanned out over the place they came from.
//
//   fan.Show(timer.Rewards, gate.GetTransform().Position());
#pragma once

#include <vector>

#include "app/sound/audio_service.h"
#include "engine/objects/component.h"
#include "foundation/amounts/amounts.h"

namespace engine {
class Image;
class Label;
}  // namespace engine

namespace app {

class AmountIcon : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("image", &AmountIcon::_image), engine::Field("text", &AmountIcon::_text));
  }
  void Show(const foundation::AmountPair& amount, engine::Vec2 place, int index);
  void Hide();

 private:
  engine::Ref<engine::Image> _image;
  engine::Ref<engine::Label> _text;
};

class RewardFanView : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(
        engine::Field("icon", &RewardFanView::_icon), engine::Field("radius", &RewardFanView::_radius),
        engine::Field("seconds", &RewardFanView::_seconds), engine::Field("sounds", &RewardFanView::_sounds));
  }

  // Replaces the previous rewards. They disappear after a while.
  void Show(const std::vector<foundation::AmountPair>& rewards, engine::Vec3 place);
  void Hide();

 private:
  engine::Ref<AmountIcon> _icon;  // the first one; the others are copies of it
  float _radius = 0.4f;
  float _seconds = 2;
  std::vector<engine::Ref<AmountIcon>> _icons;
  engine::Ref<AudioService> _sounds;  // may be absent
  engine::Scope _showing{*this};
};

}  // namespace app
