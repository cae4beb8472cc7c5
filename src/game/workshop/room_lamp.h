// A lamp that goes on and off at a touch, and swings when it is moved.
#pragma once

#include "engine/audio/audio_source.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/tween/tween.h"
#include "engine/ui/controls.h"

namespace game {

class RoomLamp final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("picture", &RoomLamp::_picture), Field("lit", &RoomLamp::_lit),
                             Field("dark", &RoomLamp::_dark), Field("glow", &RoomLamp::_glow),
                             Field("button", &RoomLamp::_button), Field("on", &RoomLamp::_on),
                             Field("off", &RoomLamp::_off), Field("hangs", &RoomLamp::_hangs));
  }

  bool IsLit() const { return _isLit; }
  void SetLit(bool isLit);
  void Swing(float degrees);  // to one side, then ever less

  void Start() override;

 private:
  engine::Ref<engine::SpriteRenderer> _picture;
  engine::Ref<engine::Sprite> _lit, _dark;
  engine::Ref<engine::Transform> _glow;
  engine::Ref<engine::Button> _button;
  engine::Ref<engine::AudioClip> _on, _off;
  bool _hangs = true;
  bool _isLit = true;
  engine::Ref<engine::Tween> _swing;
};

}  // namespace game
