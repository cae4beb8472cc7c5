// The small one who looks after the lamps. Strolls about, climbs over crates, waves when touched, and lights every lamp
// that somebody has put out. What falls on the helmet hurts a little.
#pragma once

#include <optional>
#include <vector>

#include "engine/animation/skeleton.h"
#include "engine/audio/audio_source.h"
#include "engine/streams/task.h"
#include "engine/ui/controls.h"

namespace game {

class RoomLamp;

class LampKeeper final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("figure", &LampKeeper::_figure), Field("button", &LampKeeper::_button),
                             Field("from", &LampKeeper::_from), Field("to", &LampKeeper::_to),
                             Field("steps", &LampKeeper::_steps), Field("hello", &LampKeeper::_hello),
                             Field("bonk", &LampKeeper::_bonk));
  }

  void Start() override;
  void FixedUpdate() override;
  void OnContactEnter(const engine::Contact& contact) override;

 private:
  engine::Task<> Live(engine::Scope& doing);
  engine::Task<> Greet(engine::Scope& doing);
  engine::Task<> RecoverFromBonk(engine::Scope& doing);

  engine::Ref<RoomLamp> FindDarkLamp() const;
  bool IsSomethingAt(engine::Vec2 from, engine::Vec2 to) const;  // besides the keeper
  void Walk();
  void Hop(float speedAhead);
  void Show(const char* animation);

  engine::Ref<engine::Skeleton> _figure;
  engine::Ref<engine::Button> _button;
  float _from = -3.5f, _to = 4.5f;  // where strolls lead
  std::vector<engine::Ref<engine::AudioClip>> _steps;
  engine::Ref<engine::AudioClip> _hello, _bonk;

  engine::Scope _doing{*this};
  std::optional<float> _goal;  // while walking
  bool _isOnGround = true;
};

}  // namespace game
