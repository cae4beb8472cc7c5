/*
 * Answers requests for windows by name, sharing one load among requests that overlap and keeping
 * the view in _views for later ones. Every window, from the scene or from a prefab, passes through
 * Register, which injects it and follows its state; from then on OnWindowStateChanged keeps the
 * sorting orders, the list for the back key and the backdrop up to date. Requests and shadows
 * arrive through the model, and state changes, readiness and the closable count go back out
 * through it. Construct must run first, because it sets the container and the model.
 */
#include "ui/framework/window_manager.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>
#include <vector>

#include "app/tagged_log.h"
#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/input/input.h"
#include "ui/framework/window_catalog.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(WindowManager);

static constexpr std::string_view LogTag = "windows";
static constexpr int OrdersOfLayer = 100;
static constexpr int OrderStep = 5;  // leaves room for the backdrop, and for parts with a canvas of their own
static constexpr float BackdropSeconds = 0.2f;

// This name becomes the key in _views. It must equal the name used in requests and in the catalog,
// or a loaded window is not found again.
static std::string TypeOf(const UiViewBase& view) {
  const auto* type = ComponentTypes::Of(view);
  if (!type) throw InvalidOperationError("the class of the window \"" + view.Name() + "\" is not registered");
  return type->name;
}

void WindowManager::Construct(Container& container, WindowModel& model, const PreloadedWindows* preloaded) {
  _container = &container;
  _model = &model;
  if (auto* camera = container.Resolver::Find<Camera>("UI")) Get<Canvas>().SetCamera(camera);

  // Subscribed on the component and not in _answering, which it clears.
  model.ReleaseCommand.Subscribe(*this, [this] { _answering.Clear(); });
  model.Requests.Subscribe(_answering, [this](const Request& request) { Run(AnswerAsync(request)); });
  model.ShadowRequest.Subscribe(_answering, [this](const ShadowRequest& request) { _backdrop.Show(request); });
  _closable.CountChanged().Subscribe(_answering, [&model](int count) { model.ClosableCount.Set(count); });

  // Registered before preloading starts, so a listed window that is already in the scene is not
  // loaded again.
  for (auto* view : GetObject().FindAllInChildren<UiViewBase>()) Register(*view);
  Run(PreloadAsync(preloaded ? preloaded->Views : std::vector<std::string>()));
}

// Loads one after another. A window that is missing or fails to load gives null, so it does not
// keep IsReady from being set.
Task<> WindowManager::PreloadAsync(std::vector<std::string> views) {
  for (const auto& view : views) co_await GetOrCreateAsync(view);
  _model->IsReady.Set(true);
}

Task<> WindowManager::AnswerAsync(Request request) {
  const Ref<UiViewBase> view = co_await GetOrCreateAsync(request.GetRequest());
  // Failure is answered with null, so that the requester is not left waiting.
  request.Publish(view ? &view->State() : nullptr);
  request.Complete();
}

Task<Ref<UiViewBase>> WindowManager::GetOrCreateAsync(std::string view) {
  if (const auto known = _views.find(view); known != _views.end()) co_return known->second;
  // Requests made while it loads wait for the same window.
  auto running = _loads.find(view);
  if (running == _loads.end()) running = _loads.emplace(view, LoadAsync(view)).first;
  // Copied out of the map, because another waiter may erase the entry before this one resumes.
  const auto load = running->second;
  const Ref<UiViewBase> loaded = co_await load;
  _loads.erase(view);
  co_return loaded;
}

Task<Ref<UiViewBase>> WindowManager::LoadAsync(std::string view) {
  const auto catalog = WindowCatalog::Instance();
  const auto* address = catalog ? catalog->Find(view) : nullptr;
  if (!address) {
    Log::Error("there is no window \"{}\" in the catalog", view);
    co_return nullptr;
  }
  app::TaggedLog::Info(LogTag, "loading " + view);
  const double start = Clock::SteadySeconds();
  Ref<GameObject> prefab;
  try {
    prefab = co_await Assets::Load<GameObject>(*this, *address);
  } catch (const CancelledError&) {
    // Cancelling is not a failed load, so it is neither logged nor turned into null.
    throw;
  } catch (...) {
    Log::Exception(std::current_exception(), "loading the window \"" + view + "\"");
    co_return nullptr;
  }
  // It wakes once its dependencies are injected and everything has subscribed to it.
  const HoldWaking hold;
  auto& object = Instantiate(*prefab, &GetTransform());
  app::TaggedLog::Info(LogTag,
                       fmt::format("{} has loaded in {:.0f} ms", view, 1000 * (Clock::SteadySeconds() - start)));
  auto* made = object.Find<UiViewBase>();
  if (made && Register(*made)) co_return made;
  // If Register refused the window, it has already logged why.
  if (!made) Log::Error("\"{}\" has no window on its root object", *address);
  object.Destroy();
  co_return nullptr;
}

bool WindowManager::Register(UiViewBase& view) {
  try {
    const std::string type = TypeOf(view);
    // Caught below: the first window stays in use and the second is logged and deactivated.
    if (_views.contains(type)) throw InvalidOperationError("there is a second " + type + ", \"" + view.Name() + "\"");
    // Components in a window can have the view and its state injected.
    Given parts(*_container, view, view.State());
    Inject(view.GetObject(), parts);
    // Follows the injection, so a view whose dependencies fail does not get into _views.
    _views[type] = view;

    auto& state = view.State();
    view.GetCanvas().SetSortingLayer(Get<Canvas>().GetSortingLayer());
    state.State.Subscribe(*this, [this, type, &state] { OnWindowStateChanged(type, state); });
    state.ShadowRequest.Subscribe(*this, [this](const ShadowRequest& r) { _model->ShadowRequest.Execute(r); });
    AssignSortingOrder(state);
    return true;
  } catch (...) {
    Log::Exception(std::current_exception(), "adding the window \"" + view.Name() + "\"");
    view.GetObject().SetActive(false);  // it must not wake without its dependencies
    return false;
  }
}

void WindowManager::OnWindowStateChanged(const std::string& type, UiViewState& state) {
  const auto now = state.State.Value();
  _model->StateChanges.Publish({now, type});
  switch (now) {
    case WindowState::Opened:
      break;
    case WindowState::Opening:
      AssignSortingOrder(state);
      // A window can open again without having been Closed. Removing it first moves it to the end,
      // where Update looks, and avoids a second entry.
      _closable.Remove(&state);
      if (state.Settings.Value().StoreInClosableQueue) _closable.Add(&state);
      break;
    case WindowState::Closing:
      _backdrop.Remove(state, BackdropSeconds);
      break;
    case WindowState::Closed:
      // Lies below the start of every layer, so AssignSortingOrder passes over closed windows.
      state.SortingOrder.Set(-1);
      _closable.Remove(&state);
      break;
    case WindowState::Destroyed:
      _views.erase(type);
      // The list holds plain pointers, so the entry must go before the state does.
      _closable.Remove(&state);
      _backdrop.Remove(state, 0);
      break;
  }
}

// Puts the window above the others in its layer. Dialogs has the value 2 and starts at 200; with
// windows at 200 and 205, the next gets 210.
void WindowManager::AssignSortingOrder(UiViewState& state) const {
  const int first = static_cast<int>(state.Layer) * OrdersOfLayer;
  std::vector<UiViewState*> others;
  for (const auto& [type, view] : _views) {
    if (!view || &view->State() == &state || view->State().Layer != state.Layer) continue;
    if (view->State().SortingOrder.Value() >= first) others.push_back(&view->State());
  }
  std::ranges::sort(others, {}, [](const UiViewState* other) { return other->SortingOrder.Value(); });
  int next = others.empty() ? first : others.back()->SortingOrder.Value() + OrderStep;
  if (next >= first + OrdersOfLayer) {  // if each window opens while the last one is still closing, the orders climb
    next = first;
    // Packs the others from the start of the layer, keeping their sequence. If one is left at 295,
    // the next order would be 300, in the layer above; instead it moves to 200 and the new window
    // gets 205.
    for (UiViewState* const other : others) other->SortingOrder.Set(std::exchange(next, next + OrderStep));
  }
  state.SortingOrder.Set(next);
}

void WindowManager::Update() {
  if (_closable.Count() == 0 || !Input::Get().IsKeyDown(Key::Escape)) return;
  // Only the top window is asked. If it does not allow closing this way, its command refuses and
  // the key does not pass to the windows below.
  _closable.Values().back()->BackCommand.Execute();
}

}  // namespace ui
