/*
 * Takes scene requests from the current flow and works through them one at a time. A request goes
 * into a queue; a single running coroutine takes it out, closes the shutter, loads the transition
 * scene and then the wanted one, waits until that is ready and opens the shutter again. The scene
 * in progress doubles as the sign that the coroutine is running.
 */
#include "flow/scenes/scene_loader.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/objects/scenes.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"
#include "flow/scenes/scene_list.h"
#include "flow/scenes/scene_load_state.h"
#include "flow/shutters/window_stack.h"

namespace flow {

using namespace engine;
using namespace foundation;

REGISTER_COMPONENT(SceneLoader);

void SceneLoader::Construct(ThreeValueModel& app, WindowStack& windows, const SceneList& scenes,
                            SceneLoadState& state) {
  _app = &app;
  _windows = &windows;
  _scenes = &scenes;
  _state = &state;
  // Follows the signals of the newest flow; those of the flow before it are dropped as soon as
  // another takes its place.
  app.Reference.WhereNotNull()
      .Select([](const std::shared_ptr<FlowModel>& flow) -> Stream<FlowSignal> { return flow->Signals; })
      .SwitchLatest()
      .Subscribe(*this, [this](SceneId scene) { RequestScene(scene); });
}

void SceneLoader::RequestScene(SceneId scene) {
  // If Map, Level, Map and Level are requested in a row, Map is in progress and Level waits, so
  // the last two are ignored.
  if (_current == scene || std::ranges::count(_pending, scene) > 0) return;
  _pending.push_back(scene);
  if (!_current) Run(ServeAsync());
}

Task<> SceneLoader::ServeAsync() {
  while (!_pending.empty()) {
    _current = _pending.front();
    _pending.pop_front();
    // An exception must not end the loop: _current would stay set, and no later request would
    // start it again.
    try {
      co_await ChangeAsync(*_current);
    } catch (...) {
      Log::Exception(std::current_exception(), "changing to scene " + ToText(*_current));
    }
  }
  // There is no wait between finding the queue empty and this line, so no request can slip in
  // unserved.
  _current.reset();
}

Task<> SceneLoader::ChangeAsync(SceneId scene) {
  // Read first, because ShowAsync changes ActiveScene.
  const SceneId before = _app->ActiveScene.Value();
  _state->SetLoadState(LoadState::Begun);
  const auto shutter = co_await _windows->AwaitLayerStateAsync(0);
  bool isShown = co_await ShowAsync(scene);
  // The loading scene would only ask for the same one again, endlessly.
  const bool canGoBack = before != scene && before != SceneId::Loading;
  // If Level fails after Map, the player returns to Map. If the scene before was Loading, or the
  // very one that failed, it is Menu instead.
  if (!isShown) isShown = co_await ShowAsync(canGoBack ? before : SceneId::Menu);
  co_await Frames(2);  // the first ones of a new scene are slow
  _state->SetLoadState(LoadState::Ready);
  co_await _windows->AwaitStateAsync(shutter);
  if (isShown) Log::Message("scene {} is open", ToText(_app->ActiveScene.Value()));
}

Task<bool> SceneLoader::ShowAsync(SceneId scene) {
  try {
    // The flow being left is told while its scene still exists.
    if (const auto left = _app->Reference.Value()) left->ResetRequests.Execute();
    co_await LoadAsync(SceneId::Transition);  // frees the old scene before the new one takes memory
    co_await Frames(1);
    if (!co_await LoadAsync(scene)) co_return false;
    _app->ActiveScene.Set(scene);
    // Read again, since loading the scene may have put a new flow here.
    const auto flow = _app->Reference.Value();
    if (flow) co_await IsReadyInTime(*this, flow);
    co_return true;
  } catch (...) {
    Log::Exception(std::current_exception(), "showing scene " + ToText(scene));
  }
  co_return false;
}

Task<bool> SceneLoader::LoadAsync(SceneId scene) {
  // Shared with the callback, which may come after this coroutine is gone.
  const auto loaded = std::make_shared<SingleValue<bool>>();
  Scenes::Load(_scenes->AddressOf(scene), [loaded](bool isLoaded) { loaded->Publish(isLoaded); });
  co_return co_await *loaded;
}

Task<bool> IsReadyInTime(Owner&, std::shared_ptr<FlowModel> flow) {
  constexpr float MaxWait = 30;
  // Drops the initial false, so that the first value to arrive is either true from the flow or
  // false from the timer.
  const auto ready = flow->IsReady().Where([](bool isReady) { return isReady; });
  const auto tooLate = Timer(RealSeconds(MaxWait)).Select([] { return false; });
  const bool isReady = co_await Merge(ready, tooLate).Take(1);
  if (!isReady) Log::Error("scene \"{}\" is not ready after {} s", Scenes::Active().Name(), MaxWait);
  co_return isReady;
}

}  // namespace flow
