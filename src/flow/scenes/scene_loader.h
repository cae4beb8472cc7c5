// Changes scenes, one after the other, behind the shutter. A scene asks for the next one through its FlowModel:
//
//   model.RaiseSignal(SceneId::Map);
//
// A scene that cannot be loaded is logged, and the player is back in the one before. docs/start-to-play.md follows a
// change through the code.
#pragma once

#include <deque>
#include <optional>
#include <string>

#include "engine/objects/component.h"
#include "engine/streams/task.h"
#include "foundation/models/three_value_model.h"

namespace flow {

class SceneList;
class SceneLoadState;
class WindowStack;

class SceneLoader final : public engine::Component {
 public:
  void Construct(foundation::ThreeValueModel& app, WindowStack& windows, const SceneList& scenes,
                 SceneLoadState& state);

  // Nothing happens for a scene that loads already or waits for its turn.
  void RequestScene(foundation::SceneId scene);

 private:
  engine::Task<> ServeAsync();
  engine::Task<> ChangeAsync(foundation::SceneId scene);
  engine::Task<bool> ShowAsync(foundation::SceneId scene);  // until it is ready to be seen
  engine::Task<bool> LoadAsync(foundation::SceneId scene);

  foundation::ThreeValueModel* _app = nullptr;
  WindowStack* _windows = nullptr;
  const SceneList* _scenes = nullptr;
  SceneLoadState* _state = nullptr;
  std::deque<foundation::SceneId> _pending;
  std::optional<foundation::SceneId> _current;
};

// Waits until a scene is ready to be seen. False, and an error in the log, when that takes too long: then something in
// it has failed, and the player shall at least see what there is.
engine::Task<bool> IsReadyInTime(engine::Owner& owner, std::shared_ptr<foundation::FlowModel> flow);

}  // namespace flow
