/*
 * Builds the parts of the character from the components of its object and connects them. In Awake
 * the body, the intent, the contact probe and the motion machine are made first, then bound to the
 * context, the fixed ticks, the zones and the controls. The pictures and effects are loaded last
 * and join when they arrive. From then on the ticks drive the motion, and the other classes follow
 * the body, the intent and the context.
 */
#include "gameplay/player_character_controller.h"

#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/objects/scene_util.h"
#include "engine/objects/stage.h"
#include "engine/physics/rigidbody.h"
#include "foundation/ticks/startup_services.h"
#include "gameplay/character_animator_view.h"
#include "gameplay/character_effects_view.h"
#include "gameplay/springy_figure.h"
#include "world/mechanics/noticeable_target.h"

namespace gameplay {

using engine::Stage;
using engine::Vec2;
using foundation::StartupServices;
using foundation::ZerrelExtensions;

REGISTER_COMPONENT(PlayerCharacterController);

// Must run before Awake, which uses these pointers. Only the lights may be null.
void PlayerCharacterController::Construct(CharacterContext& context, const MotionSettings& settings,
                                          foundation::ReactiveStateModel& controls, world::LightRegistry* lights) {
  _context = &context;
  _settings = &settings;
  _controls = &controls;
  _lights = lights;
}

void PlayerCharacterController::Awake() {
  const auto movement = ZerrelExtensions::FromComponent<world::BodyStateModel>(*this);
  movement->MaxSpeed.Set({_settings->WalkSpeed, _settings->WalkSpeed});
  movement->Mass.Set(_settings->Mass);
  Get<engine::Rigidbody>().SetGravityScale(_settings->Gravity);

  std::vector<engine::Ref<engine::Collider>> colliders;
  for (auto* const collider : GetObject().FindAllInChildren<engine::Collider>()) colliders.emplace_back(collider);
  _body = std::make_shared<CharacterBody>(ZerrelExtensions::FromComponent<world::HitReceiverModel>(*this),
                                          ZerrelExtensions::FromComponent<world::PriorityRegistry>(*this));
  _intent = std::make_shared<CharacterIntent>(colliders, movement,
                                              ZerrelExtensions::FromComponent<foundation::PointCommandModel>(*this));
  _probe = std::make_unique<ContactProbe>(GetTransform(), colliders, _settings->ProbeLayers);
  _machine = std::make_unique<CurveMotionMachine>(
      CharacterParts{*_settings, GetTransform(), *_body, *_intent, _context->Input});

  ZerrelExtensions::FromComponent<world::NoticeableTarget>(*this);

  // The bindings use the body, the intent, the probe and the machine, so all four must exist by
  // now.
  BindContext();
  BindMotion();
  BindInteraction();
  BindControls();
  Run(LoadViewAsync());
  Run(LoadEffectsAsync());
}

void PlayerCharacterController::BindContext() {
  // A new place goes through the machine rather than straight to the transform, so that the motion
  // in progress learns of it.
  _context->PlaceCommand.Subscribe(*this, [this](Vec2 position) { _machine->Place(position); });
  _context->CharacterTransform.Set(GetTransform());
  _context->Body.Set(_body);
  _context->Intent.Set(_intent);
  _context->Kind.Follow(*this, _body->AnimationKind);
  _context->Position.Follow(*this, _intent->Position);
}

void PlayerCharacterController::BindMotion() {
  // The first tick takes in where the body is and what it touches; the machine acts on that in the
  // second.
  StartupServices::FixedTick1().SubscribeGuarded(*this, [this] {
    _intent->Follow(GetTransform().Position().XY());
    _body->Contacts.Update(*_probe);
  });
  StartupServices::FixedTick2().SubscribeGuarded(*this, [this] { _machine->Tick(Stage::FixedStep); });
}

void PlayerCharacterController::BindInteraction() {
  _body->Layer.Changes().Subscribe(*this,
                                   [this](int layer) { engine::LayerUtil::SetLayerRecursive(GetObject(), layer); });

  using Zone = world::PriorityRegistry::Zone;
  const auto& zones = _body->Interaction->Zones();
  zones.Added().Subscribe(*this, [this](int, const Zone& zone) {
    // A zone with code 0 gives no hint. The others get a scope under their id, which lasts until
    // the zone is removed; erasing an id without a scope does nothing.
    if (const int code = zone->GetStateCode())
      _body->Hints.Add(_hints.try_emplace(zone.Id(), *this).first->second, code);
  });
  zones.Removed().Subscribe(*this, [this](int, const Zone& zone) { _hints.erase(zone.Id()); });

  // There may be no lights in the scene. All that follows is about light, so put other bindings
  // above this line.
  if (!_lights) return;
  _presence.Radius.Set(2);
  _presence.Position.Follow(*this, _intent->Position);
  _lights->Register(*this, _presence);
}

void PlayerCharacterController::BindControls() {
  _controls->HorizontalSensitivity.Set(1);
  // Vertical input counts only while the character can fly; at a sensitivity of 0 it has no
  // effect.
  _controls->VerticalSensitivity.Follow(*this, _body->FlightEnabled.Select([](bool canFly) { return canFly ? 2 : 0; }));
}

engine::Task<> PlayerCharacterController::LoadViewAsync() {
  const auto view = co_await engine::Assets::Instantiate(*this, _viewAddress, &GetTransform());
  view->Get<CharacterAnimatorView>().Wire(*_context, *_controls);
  // The springy figure is optional, unlike the animator view above.
  if (auto* const springy = view->FindInChildren<SpringyFigure>()) springy->Wire(*_body);
  // Set last, so that whoever waits for Playing finds the pictures in place and wired.
  _context->Playing.Set(true);
}

engine::Task<> PlayerCharacterController::LoadEffectsAsync() {
  const auto effects = co_await engine::Assets::Instantiate(*this, _effectsAddress, &GetTransform());
  effects->Get<CharacterEffectsView>().Wire(*_body);
}

void PlayerCharacterController::OnDestroy() {
  // The context outlives the character, so it must let go of the action before the machine stops.
  _context->ClearAction();
  _machine->Stop();
}

}  // namespace gameplay
