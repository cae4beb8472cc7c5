/*
 * Teaches moves by fading in one picture at a time. Each frame, FollowMoves updates the timers and
 * notes the moves the character makes, FindMissing picks the unknown move that matters most now,
 * and Show swaps the picture. Using things is learned elsewhere, from the taps that the
 * subscription in Construct sees. What is known is a bit mask kept in Preferences, so a later
 * MoveHints does not teach it again.
 */
#include "screens/play/move_hints.h"

#include <array>
#include <cmath>
#include <utility>

#include "app/debug_switches.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/preferences.h"
#include "engine/physics/physics.h"
#include "engine/tween/fade.h"
#include "foundation/views/looping_tween_behaviour.h"
#include "gameplay/mechanics/area_spawn_mechanics.h"
#include "world/placing/cell_block_model.h"

namespace ui {

using namespace engine;
using gameplay::CharacterBody;
using gameplay::MotionKind;

REGISTER_COMPONENT(MoveHints);

static constexpr const char* KnownMovesKey = "known moves";

static bool HasSomethingToUse(const CharacterBody& body) {
  return static_cast<bool>(body.Interaction->FindFirst([](const world::StateZone& zone) { return zone.IsActive(); }));
}

void MoveHints::Construct(foundation::ReactiveStateModel& controls, gameplay::CharacterContext& character,
                          app::PlayerFlags& player) {
  _controls = &controls;
  _character = &character;
  const bool isNew = !player.Finished.Value();
  // Without a saved value, a player whose Finished flag is set starts with all five bits, 1 + 2 +
  // 4 + 8 + 16 = 31, and sees no hints.
  _known = Preferences::GetInt(KnownMovesKey, isNew ? None : Walk | Jump | Use | Dig | DigAhead);
  for (const Picture& picture : {_walk, _jump, _use, _dig, _digAhead}) {
    picture->SetAlpha(0);
    picture->GetObject().SetActive(false);
  }
  controls.Command.Changes().Subscribe(*this, [this](const foundation::GestureCommand& command) {
    const auto body = _character->Body.Value();
    const bool isTap = dynamic_cast<foundation::TapCommand*>(command.get()) != nullptr;
    if (isTap && body && HasSomethingToUse(*body)) Learn(Use);
  });
  // A character that stops before the first earth does not touch it yet, but has a thought of digging there.
  character.Body.Subscribe(*this, [this](const std::shared_ptr<CharacterBody>& body) {
    _hasThoughtOfDigging = false;
    // Drops the subscription to the former body, whose thoughts must not count for the new one.
    _thoughts.Clear();
    if (!body) return;
    body->Hints.Codes()
        .Where([](int code) { return code == static_cast<int>(gameplay::Thought::Pick); })
        .Subscribe(_thoughts, [this] { _hasThoughtOfDigging = true; });
  });
}

void MoveHints::Update() {
  const auto body = _character->Body.Value();
  const bool isBare = app::DebugSwitches::HidesPlayControls().Value();
  if (!body || !_character->InPlay.Value() || !_controls->Visible.Value() || isBare) return Show(None);
  FollowMoves(*body);
  const Move missing = FindMissing(*body);
  constexpr float LongEnough = 3;  // seconds to read it, even if its reason is gone
  _shownFor = missing == _shown ? 0 : _shownFor + Clock::GameDelta();
  // A hint whose reason is gone stays until 3 seconds have passed, but another missing move
  // replaces it at once, and learning the shown move removes it at once.
  if (missing != None || _shownFor > LongEnough || (_known & _shown)) Show(missing);
}

// Not in front of a gate or a high wall: the hint would only make the player jump in vain.
static bool IsFreeAbove(Vec2 place, foundation::Direction direction) {
  // The line runs one unit higher than the character and 0.8 to the side, so a step of one block
  // leaves it free and a wall of two stops it.
  const Vec2 above = place + Vec2{0, 1};
  const Vec2 ahead{direction == foundation::Direction::Left ? -0.8f : 0.8f, 0};
  std::array<CastHit, 1> hits;
  return Physics::CastLine(above, above + ahead, hits, {.hasTriggers = false}) == 0;
}

void MoveHints::FollowMoves(const CharacterBody& body) {
  const MotionKind state = body.State.Value();
  const float x = _character->Position.Value().x;
  const foundation::Direction direction = _controls->Direction.Value();
  const bool isSteered = direction != foundation::Direction::None;
  // exchange stores x in every call, so this compares with the previous call even after a time
  // without steering.
  const bool hasMoved = std::abs(x - std::exchange(_lastX, x)) > 0.002f;
  const bool isStuck =
      state == MotionKind::Walk && isSteered && !hasMoved && IsFreeAbove(_character->Position.Value(), direction);
  _stuckFor = isStuck ? _stuckFor + Clock::GameDelta() : 0;
  _restedFor = state == MotionKind::Idle && !isSteered ? _restedFor + Clock::GameDelta() : 0;

  if (state == MotionKind::Walk) Learn(Walk);
  if (state == MotionKind::Jump) Learn(Jump);
  if (state == MotionKind::Dig) Learn(body.DigAxis.Value() == 2 ? Dig : DigAhead);
}

static bool StandsOnEarth(const CharacterBody& body) {
  const auto below = body.Contacts.Below.Value();
  const auto block = below ? foundation::ZerrelExtensions::ForwardGameObject<world::CellBlockModel>(*below) : nullptr;
  return block && block->Strike.CanExecute().Value();
}

MoveHints::Move MoveHints::FindMissing(const CharacterBody& body) {
  if (!(_known & Walk)) return Walk;
  if (!(_known & Use) && HasSomethingToUse(body)) return Use;
  if (!(_known & Jump) && _stuckFor > 0.3f) return Jump;
  if (!(_known & DigAhead) && _hasThoughtOfDigging && _restedFor > 0.5f) return DigAhead;
  if (!(_known & Dig) && _restedFor > 1.5f && StandsOnEarth(body)) return Dig;
  return None;
}

void MoveHints::Learn(Move move) {
  if (_known & move) return;
  _known |= move;
  Preferences::Set(KnownMovesKey, _known);
}

void MoveHints::Show(Move move) {
  if (move == _shown) return;
  _shown = move;
  _shownFor = 0;
  Fade(_walk, move == Walk);
  Fade(_jump, move == Jump);
  Fade(_use, move == Use);
  Fade(_dig, move == Dig);
  Fade(_digAhead, move == DigAhead);
}

void MoveHints::Fade(const Picture& picture, bool isShown) {
  GameObject& object = picture->GetObject();
  // A picture that is still fading out keeps its running motions instead of starting them again.
  if (isShown && !object.IsActive()) {
    object.SetActive(true);
    for (auto* motion : object.FindAllInChildren<foundation::LoopingTweenBehaviour>()) motion->Play();
  }
  // Without this, the end of an earlier fade-out could switch off a picture that is wanted again.
  KillTweens(*picture);
  FadeTo(*picture, isShown ? 1 : 0, 0.3f).OnComplete([&object, isShown] { object.SetActive(isShown); });
}

}  // namespace ui
