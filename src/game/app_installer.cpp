/*
 * Fills the container of the whole program, one helper for each group of services, and then adds
 * those of the services module. Some bindings refer to objects that exist already, some pass on a
 * part or an interface of another bound service, and the others leave the creation to the
 * container. Assets are looked up while the bindings are made, so they must be available before
 * Install is called.
 */
#include "game/app_installer.h"

#include "app/input/keyboard_input_source.h"
#include "app/requests.h"
#include "app/saved/area_file_store.h"
#include "app/saved/built_in_area_catalog.h"
#include "app/saved/edit_history.h"
#include "app/saved/player_flags.h"
#include "app/saved/player_settings.h"
#include "app/saved/progress_data_store.h"
#include "app/saved/progress_service.h"
#include "app/saved/reminders.h"
#include "app/saved/save_settings.h"
#include "app/saved/save_warning.h"
#include "app/saved/wallet_service.h"
#include "app/sound/audio_mixer_router.h"
#include "engine/context/inject.h"
#include "flow/area_context.h"
#include "flow/requests/haptic_requests.h"
#include "flow/scenes/scene_list.h"
#include "flow/scenes/scene_load_state.h"
#include "flow/scenes/scene_loader.h"
#include "flow/shutters/window_factory.h"
#include "flow/shutters/window_stack.h"
#include "flow/steps/level_progression.h"
#include "flow/time_scale_stack.h"
#include "foundation/amounts/amount_defaults.h"
#include "foundation/ticks/startup_services.h"
#include "services/install.h"
#include "ui/diagnostics/toggled_view.h"
#include "ui/gestures/pointer_world_bridge.h"
#include "ui/gestures/touch_input.h"

namespace game {

using namespace engine;

namespace {

void InstallScenes(Container& container) {
  // The state and the scene list belong to others; the container is handed the existing objects,
  // so its users share them with code outside it.
  container.Bind<foundation::ThreeValueModel>().From(foundation::StartupServices::AppState());
  container.Bind<flow::SceneList>().From(*flow::SceneList::Instance());
  container.Bind<flow::SceneLoadState>();
  container.Bind<flow::WindowStack>();
  container.Bind<flow::WindowFactory>().From(
      InPrefab<flow::WindowFactory>(Assets::Find<GameObject>("shutters/factory")));
  container.Bind<flow::SceneLoader>().NonLazy();
  container.Bind<flow::AreaContext>().NonLazy();
  container.Bind<flow::LevelProgression>().NonLazy();
  container.Bind<flow::TimeScaleStack>().NonLazy();
}

// Even if the catalog's own file is missing or broken, its levels are found.
app::AreaLoader& FindAreas(Container& container, const std::string& name, const std::string& folder) {
  if (auto* const found = Assets::Find<app::BuiltInAreaCatalog>("levels/" + name)) return *found;
  // The container keeps the fallback catalog, because callers hold on to the reference returned
  // here.
  auto& usual = container.Keep(new app::BuiltInAreaCatalog);
  usual.SetName(name);
  // The folder matters only for the fallback. For the tutorial, the asset sought is
  // levels/Tutorial, and the fallback gets levels/tutorial.
  usual.Folder = folder;
  return usual;
}

void InstallAreas(Container& container) {
  container.Bind<app::AreaFileStore>();
  // Several loaders share one type, so each is bound under a name. This one hands out the injected
  // file store itself, seen through its loader interface.
  container.Bind<app::AreaLoader>().Named("Local").From([](app::AreaFileStore& s) -> app::AreaLoader& { return s; });
  // FindAreas runs now, as an argument, and not when someone first asks for the loader.
  container.Bind<app::AreaLoader>().Named("Tutorial").From(FindAreas(container, "Tutorial", "levels/tutorial"));
  container.Bind<app::AreaLoader>().Named("Production").From(FindAreas(container, "Production", "levels/production"));
}

void InstallPlayer(Container& container) {
  // Comes before the bindings of the saving services, so that an empty wallet pass phrase ends the
  // installation before any of them can write a file.
  if (app::SaveSettings::Instance()->WalletPassPhrase.empty()) {
    throw MissingReferenceError("config/SaveSettings.json: without its pass phrases all saved games would be lost");
  }
  container.Bind<foundation::AmountDefaults>().From(*foundation::AmountDefaults::Instance());
  container.Bind<app::ProgressDataStore>();
  container.Bind<app::LevelStateHolder>().NonLazy();
  container.Bind<app::ProgressService>();
  container.Bind<app::PlayerFlags>();
  container.Bind<app::EditHistory>();
  container.Bind<app::PlayerSettings>().NonLazy();
  container.Bind<app::WalletService>().NonLazy();
  // The wallet belongs to WalletService. Forwarding to it makes those who ask for a Wallet see the
  // same amounts as the service, where a binding of its own would create a second one.
  container.Bind<app::Wallet>().From([](app::WalletService& s) -> app::Wallet& { return s.GetWallet(); });
}

void InstallPointers(Container& container) {
  container.Bind<ui::TouchInput>().NonLazy();
  // Forwards to the events of the one TouchInput, so listeners can depend on the events without
  // knowing their source.
  container.Bind<ui::TouchInputEvents>().From([](ui::TouchInput& i) -> ui::TouchInputEvents& { return i.Events(); });
  container.Bind<ui::CameraRig>().NonLazy();
  container.Bind<ui::PointerWorldBridge>().NonLazy();
  // The bridge gives out its events through GetComponentHandle; as above, nothing new is created
  // here.
  container.Bind<ui::ObjectPointerEvents>().From(
      [](ui::PointerWorldBridge& b) -> ui::ObjectPointerEvents& { return b.GetComponentHandle(); });
}

void InstallScreen(Container& container) {
  container.Bind<app::DialogService>();
  container.Bind<app::MessageService>();
  container.Bind<app::SaveWarning>().NonLazy();
  container.Bind<app::ShopRequest>();
  container.Bind<flow::HapticRequests>();
  // The binding is kept in a variable because its source is decided afterwards: with the prefab,
  // the router comes from there, and without it the binding stays as it is.
  auto sound = container.Bind<app::AudioMixerRouter>().As<app::IAudioOutput>();
  if (auto* found = Assets::Find<GameObject>("sounds/windows")) sound.From(InPrefab<app::AudioMixerRouter>(found));
  // Without this prefab ToggledView is not bound at all, so code that wants it must be able to do
  // without.
  if (auto* found = Assets::Find<GameObject>("windows/diagnostics")) {
    container.Bind<ui::ToggledView>().From(InPrefab<ui::ToggledView>(found)).NonLazy();
  }
  container.Bind<foundation::ReactiveStateModel>();
  container.Bind<app::KeyboardInputSource>()
      .From([](Container& c, foundation::ReactiveStateModel& controls) -> app::KeyboardInputSource& {
        // The keyboard is connected to the controls before it is returned, so nobody receives it
        // unconnected. The container supplies both parameters, the controls from the binding
        // above.
        auto& keyboard = c.MakeComponent<app::KeyboardInputSource>();
        keyboard.Bind(controls);
        return keyboard;
      })
      .NonLazy();
}

}  // namespace

// InstallPlayer can throw. The exception then goes on to the caller, and the pointers, the screen
// and the other services remain unbound.
void AppInstaller::Install(Container& container) {
  InstallScenes(container);
  InstallAreas(container);
  InstallPlayer(container);
  InstallPointers(container);
  InstallScreen(container);
  services::InstallServices(container);
}

}  // namespace game
