// The explosion of kegs and the like. It goes off when its trigger turns true: blocks break along the two axes,
// everything in reach is hit, and bodies are flung away.
//
//   _blast->Setup(definition.Blast, Model().IsTriggered);
//   _blast->Exploded.Subscribe(*this, [this] { ... });
#pragma once

#include <memory>
#include <vector>

#include "app/sound/audio_service.h"
#include "engine/data/curve.h"

namespace world {

class HitReceiverModel;

struct BlastSettings {
  float Radius = 1;  // within which it breaks and hits
  // The push on bodies by distance, which may exceed the radius.
  engine::Curve PushCurve = engine::Curve::Linear(0, 1, 2, 0);

  static auto Fields() {
    return engine::FieldList(engine::Field("radius", &BlastSettings::Radius),
                             engine::Field("push", &BlastSettings::PushCurve));
  }
};

class Blast final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("origin", &Blast::_origin), engine::Field("sounds", &Blast::_sounds));
  }

  engine::Subject<engine::Unit> Exploded;

  void Setup(const BlastSettings& settings, const engine::Stream<bool>& trigger);
  void Explode();

 private:
  void BreakBlocks(engine::Vec2 centre) const;
  void HitBodies(engine::Vec2 centre);

  engine::Ref<engine::Transform> _origin;  // its own position by default
  engine::Ref<app::AudioService> _sounds;
  BlastSettings _settings;
  std::vector<std::shared_ptr<HitReceiverModel>> _hit;  // by the current blast: each is hit once
};

}  // namespace world
