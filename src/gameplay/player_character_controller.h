// The character. Its object has a body with colliders and a driver; this class assembles the parts that move it,
// announces it to the CharacterContext and loads its pictures. The prefab is content/character/character.json.
#pragma once

#include <map>
#include <memory>

#include "engine/streams/task.h"
#include "gameplay/character_context.h"
#include "gameplay/curve_motion.h"
#include "world/light/light_registry.h"
#include "world/light/light_source.h"

namespace gameplay {

class PlayerCharacterController final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("view", &PlayerCharacterController::_viewAddress),
                             engine::Field("effects", &PlayerCharacterController::_effectsAddress));
  }

  void Construct(CharacterContext& context, const MotionSettings& settings, foundation::ReactiveStateModel& controls,
                 world::LightRegistry* lights);

  void Awake() override;
  void OnDestroy() override;

 private:
  void BindContext();
  void BindMotion();
  void BindInteraction();
  void BindControls();
  engine::Task<> LoadViewAsync();
  engine::Task<> LoadEffectsAsync();

  std::string _viewAddress, _effectsAddress;

  CharacterContext* _context = nullptr;
  const MotionSettings* _settings = nullptr;
  foundation::ReactiveStateModel* _controls = nullptr;
  world::LightRegistry* _lights = nullptr;

  std::shared_ptr<CharacterBody> _body;
  std::shared_ptr<CharacterIntent> _intent;
  std::unique_ptr<ContactProbe> _probe;
  std::unique_ptr<CurveMotionMachine> _machine;
  world::LightSource _presence;                      // keeps it visible in the dark
  std::map<engine::ObjectId, engine::Scope> _hints;  // of the zones around it
};

}  // namespace gameplay
