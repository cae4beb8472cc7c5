// What explosives carry. It goes off when its trigger turns true: blocks break along the two axes, whatever stands in
// reach is hit, and bodies fly away.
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
  float Radius = 1;  // in which it breaks and hits
  // How hard bodies are pushed by their distance, which may be beyond the radius.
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

  engine::Ref<engine::Transform> _origin;  // its own place, unless a file names another
  engine::Ref<app::AudioService> _sounds;
  BlastSettings _settings;
  std::vector<std::shared_ptr<HitReceiverModel>> _hit;  // in the present blast: each counts once
};

}  // namespace world
