// Changes scenes, one after another, behind the shutter. A scene asks for the next one through its FlowModel:
//
//   model.RaiseSignal(SceneId::Map);
//
// If a scene cannot be loaded, the error is logged and the player returns to the previous one. docs/start-to-play.md
// follows a change through the code.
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

  // Does nothing if the scene is already loading or waiting for its turn.
  void RequestScene(foundation::SceneId scene);

 private:
  engine::Task<> ServeAsync();
  engine::Task<> ChangeAsync(foundation::SceneId scene);
  engine::Task<bool> ShowAsync(foundation::SceneId scene);  // until it is ready to be shown
  engine::Task<bool> LoadAsync(foundation::SceneId scene);

  foundation::ThreeValueModel* _app = nullptr;
  WindowStack* _windows = nullptr;
  const SceneList* _scenes = nullptr;
  SceneLoadState* _state = nullptr;
  std::deque<foundation::SceneId> _pending;
  std::optional<foundation::SceneId> _current;
};

// Waits until a scene is ready to be shown. If that takes too long, something in it has failed: logs an error and
// returns false, so that the caller shows the scene anyway.
engine::Task<bool> IsReadyInTime(engine::Owner& owner, std::shared_ptr<foundation::FlowModel> flow);

}  // namespace flow
