/*
 * Holds a body kinematic in its cell and lets it go when that cell is cleared. `SetCells` supplies
 * the two cells and `Setup` the model, and `Bind` joins their states into streams. Digging out the
 * cell below leads through `Shake` and the `_break` command to `BreakCell`, which clears the
 * surrounding cell. The body then drops by the same subscription as when that cell is dug away
 * directly.
 */
#include "world/mechanics/support_block_view.h"

#include <algorithm>
#include <array>

#include "engine/assets/component_type.h"
#include "engine/base/random.h"
#include "engine/physics/physics.h"
#include "engine/tween/transform_tweens.h"
#include "foundation/models/zerrel_composite.h"
#include "world/mechanic_state.h"
#include "world/placing/cell_block_model.h"

namespace world {

using engine::CombineLatest;
using engine::Random;
using foundation::BlockPhase;
using foundation::CellBlockRules;
using foundation::CellBlockState;

REGISTER_COMPONENT(SupportBlockView);

// Follows the state of whichever block is set at the moment: a new block replaces the old one's
// stream, and null is passed over. It is static because it already serves to initialize `_state`.
engine::Stream<CellBlockState> SupportBlockView::StateOf(const engine::Stream<Block>& cell) {
  return cell.WhereNotNull()
      .Select([](const Block& block) { return engine::Stream<CellBlockState>(block->State); })
      .SwitchLatest();
}

void SupportBlockView::Awake() {
  if (!_body) _body = Get<engine::Rigidbody>();
  _body->SetType(engine::BodyType::Kinematic);
  Jitter();
}

void SupportBlockView::Jitter() {
  constexpr float MaxShake = 0.05f;
  if (_jitterPosition) {
    const float x = Random::Range(-MaxShake, MaxShake), y = Random::Range(-MaxShake, MaxShake);
    _shakeTarget->SetPosition(_shakeTarget->Position() + engine::Vec3(x, y, 0));
  }
  if (_randomRotation) _rotationTarget->SetLocalRotation(Random::Range(0.f, 360.f));
}

void SupportBlockView::SetCells(Block cell, Block below) {
  _cell.Set(std::move(cell));
  _cellBelow.Set(std::move(below));
}

void SupportBlockView::Setup(MechanicState& state, engine::LayerMask ground, float shakeDuration) {
  _groundMask = ground;
  _shakeDuration = shakeDuration;
  Bind(state);
}

void SupportBlockView::Bind(MechanicState& state) {
  if (_countsOnCell) {
    // This keeps the cell reserved for the view, until `BreakCell` takes the count back.
    _cell.WhereNotNull().Subscribe(*this,
                                   [](const Block& block) { block->PendingHits.Set(block->PendingHits.Value() + 1); });
  }
  state.Category.Set(1);
  state.Category.Follow(
      *this, _state.Select([](const CellBlockState& cell) { return CellBlockRules::TypeToCategory(cell.Phase); }));
  _break.Subscribe(*this, [this] { BreakCell(); });

  // Either may come first: a cell cleared before the level begins lets the body fall on
  // activation.
  CombineLatest(state.IsActive, _state).Subscribe(*this, [this](bool isActive, const CellBlockState& cell) {
    if (isActive && cell.Phase == BlockPhase::Cleared) _body->SetType(engine::BodyType::Dynamic);
  });
  // Only earth gives way like this; stone around the block holds it even with nothing below.
  // `Take(1)` keeps later changes of state from starting a second shake.
  CombineLatest(state.IsActive, _state, StateOf(_cellBelow).Select(&CellBlockRules::IsPastStanding))
      .Where([](bool isActive, const CellBlockState& cell, bool isBelowGone) {
        return isActive && isBelowGone && foundation::TileKindRules::IsEarth(cell.Kind);
      })
      .Take(1)
      .Delay(0.1f)
      .Subscribe(*this, [this] { Shake(); });
}

bool SupportBlockView::HasGround() const {
  // The line runs one unit wide, 1.2 below the centre: for a block at (0, 0) from (-0.5, -1.2) to
  // (0.5, -1.2), inside the cell below.
  const engine::Vec2 left = GetTransform().Position().XY() + engine::Vec2(-0.5f, -1.2f);
  std::array<engine::CastHit, 3> hits;
  const int count =
      engine::Physics::CastLine(left, left + engine::Vec2(1, 0), hits, {.layers = _groundMask, .hasTriggers = false});
  return std::any_of(hits.begin(), hits.begin() + count, [](const engine::CastHit& hit) {
    return !foundation::ZerrelExtensions::ForComponentGameObject<CellBlockModel>(*hit.collider);
  });
}

void SupportBlockView::Shake() {
  if (_cell.Value()->IsKept.Value()) return;  // a door or lever stands on it
  if (_sounds) _sounds->Events.PlayId.Publish(app::SoundId::Shaking);
  // If the cell is struck while this still shakes, `_break` can no longer be executed and nothing
  // is broken twice.
  ShakePosition(*_shakeTarget, _shakeDuration, 0.1f).OnComplete([this] { _break.Execute(); });
}

void SupportBlockView::BreakCell() {
  // The copy keeps the block alive while its own removal runs.
  const Block block = _cell.Value();
  if (!block) return;
  if (_countsOnCell) block->PendingHits.Set(block->PendingHits.Value() - 1);
  block->Act.ForceExecute();
  // Sent last, so that listeners find the cell already acted on.
  Done.Publish();
}

}  // namespace world
