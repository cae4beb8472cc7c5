// Shows the character's current hint (hint_channel.h) as a picture over its head. A requested hint that has no picture
// counts as a tap by the player instead.
#pragma once

#include "engine/graphics/sprite_renderer.h"
#include "engine/tween/tween.h"
#include "foundation/models/reactive_state_model.h"
#include "gameplay/hint_channel.h"

namespace gameplay {

class StatusBubble final : public engine::Component {
 public:
  struct Icon {
    int Code = 0;
    engine::Ref<engine::Sprite> Picture;

    static auto Fields() {
      return engine::FieldList(engine::Field("code", &Icon::Code), engine::Field("picture", &Icon::Picture));
    }
  };

  static auto Fields() {
    using engine::Field;
    using B = StatusBubble;
    return engine::FieldList(Field("icon", &B::_icon), Field("icons", &B::_icons), Field("duration", &B::_duration),
                             Field("tappable", &B::_isTappable));
  }

  // It vanishes at once when the character is placed somewhere else.
  void Wire(HintChannel& hints, const engine::Stream<int>& source, foundation::ReactiveStateModel& controls,
            const engine::Stream<engine::Unit>& placed);

  bool ContainsPoint(engine::Vec2 point) const;  // in world coordinates, for taps on it
  bool IsUnshown(int code) const;                // there is no picture for it

  void Awake() override;

 private:
  engine::Ref<engine::Sprite> FindPicture(int code) const;
  void SetHint(int code);
  void SetVisible(bool isVisible);

  engine::Ref<engine::SpriteRenderer> _icon;
  std::vector<Icon> _icons;
  float _duration = 2;  // of brief hints, in seconds
  bool _isTappable = true;
  bool _isVisible = false;
  engine::Ref<engine::Tween> _tween;
};

}  // namespace gameplay
