// A lamp that only glimmers until the character passes within sight, and burns from then on. Once the character has
// left through the exit, the lamps around it flare up one after another. In editors, lamps simply burn.
#pragma once

#include "app/sound/audio_service.h"
#include "gameplay/particles.h"
#include "world/light/flickering_light.h"

namespace engine {
class Tween;
}
namespace flow {
class ResultWindowModel;
}

namespace gameplay {

class CharacterContext;

class Kindling final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using K = Kindling;
    return engine::FieldList(Field("reach", &K::_reach), Field("flame", &K::_flame), Field("lit", &K::_lit),
                             Field("sounds", &K::_sounds), Field("spark", &K::_spark));
  }

  // `ending` is null in editors, where levels cannot end.
  void Construct(CharacterContext& character, flow::ResultWindowModel* ending);

  void Awake() override;
  void Update() override;

 private:
  void SayGoodbye();
  bool IsPassed() const;
  void Kindle();
  void FlareUp();
  engine::Tween& ChangeStrength(float end, float seconds);

  float _reach = 1.5f;  // cells, to each side
  engine::Ref<world::FlickeringLight> _flame;
  engine::Ref<engine::GameObject> _lit;  // shown only while it burns
  engine::Ref<app::AudioService> _sounds;
  engine::Ref<Particles> _spark;
  CharacterContext* _character = nullptr;  // null in editors
  bool _isBurning = false;
};

}  // namespace gameplay
