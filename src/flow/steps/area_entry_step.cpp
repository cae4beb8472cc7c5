/*
 * Opens the map scene and turns the signals of its screen into scene changes. Construct subscribes
 * first and then starts OpenAsync, which makes the content, ensures a current area and announces
 * it through Opened. EnterAsync loads a chosen level and leaves it in AreaContext for the next
 * scene.
 */
#include "flow/steps/area_entry_step.h"

#include "app/requests.h"
#include "app/texts/localization.h"
#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/context/inject.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/screen_signals.h"

namespace flow {

using namespace engine;
using foundation::SceneId;

REGISTER_COMPONENT(AreaEntryStep);

void AreaEntryStep::Construct(AreaSetupSignals& signals, AreaContext& areas, Container& container,
                              app::MessageService& messages) {
  _signals = &signals;
  _areas = &areas;
  _messages = &messages;
  signals.Reload.Subscribe(*this, [this] { Model().RaiseSignal(SceneId::Map); });
  signals.Return.Subscribe(*this, [this] { Model().RaiseSignal(SceneId::Menu); });
  signals.Enter.Subscribe(*this, [this](const std::string& id) { Run(EnterAsync(id)); });
  // Only the first Ready counts, and the step reports itself ready four frames after it.
  signals.Ready.Take(1).Delay(Frames(4)).Subscribe(UntilReset(), [this] { Model().StepsReady.Set(true); });
  Run(OpenAsync(&container));
}

Task<> AreaEntryStep::OpenAsync(Container* container) {
  if (_content.empty()) {
    co_await Frames(1);  // by then, everything in the scene is constructed
  } else {
    const Ref<GameObject> prefab = co_await Assets::Load<GameObject>(*this, _content);
    MakeFromPrefab<Transform>(*container, *prefab);
  }
  // Must come before Opened, whose receivers are handed this context.
  _areas->EnsureCurrentArea();
  _signals->Opened.Execute(_areas);  // received by the new components
}

Task<> AreaEntryStep::EnterAsync(std::string id) {
  const auto level = co_await _areas->Loader->LoadArea(id, true);
  if (!level) {
    _messages->Show.Execute(app::Localization::Get("editor.cannotOpen"));
    Model().RaiseSignal(SceneId::Map);  // where the player can continue
    co_return;
  }
  // The level and the Code are set before the signal, so that they are in place when the scene
  // changes. Code is Map here, and LevelEditor when the level editor starts a test play.
  _areas->PendingArea = level;
  _areas->Code = SceneId::Map;
  Model().RaiseSignal(SceneId::Level);
}

}  // namespace flow
