// Stands in for the play of levels while that is still to be joined to the game: shows which one it is, with a button
// that wins it. It answers the scene's step through the same signals as the real one will.
#pragma once

#include "engine/container/resolver.h"
#include "engine/ui/controls.h"
#include "foundation/flow_model.h"

namespace app {
class ProgressService;
}
namespace flow {
class AreaContext;
class AreaScreenSignals;
class LevelProgression;
}  // namespace flow

namespace game {

class StandIn final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("scene", &StandIn::_scene, engine::SavedAs<engine::ByName>),
                             Field("text", &StandIn::_text), Field("done", &StandIn::_doneButton));
  }

  void Construct(flow::AreaScreenSignals& level, flow::LevelProgression& progression, flow::AreaContext& areas,
                 app::ProgressService& progress);

 private:
  foundation::SceneId _scene = foundation::SceneId::Level;
  engine::Ref<engine::Label> _text;
  engine::Ref<engine::Button> _doneButton;
};

}  // namespace game
