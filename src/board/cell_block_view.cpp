/*
 * Turns the signals of a CellBlockModel into the look of one block of ground. Awake subscribes to
 * the model, Setup dresses the block for its cell, and the other handlers move it from phase to
 * phase. They write the phase to the model's State, and the subscription to that state switches
 * the renderers and the collider, so the two stay in step. StopEffects is the common way to cut an
 * animation short and make the block opaque again.
 */
#include "board/cell_block_view.h"

#include "app/content/tile_content_library.h"
#include "board/skeletal_cell_effect.h"
#include "engine/assets/component_type.h"
#include "engine/tween/tween.h"
#include "foundation/cells/sorting_order_rules.h"

namespace board {

using engine::Ease;
using foundation::BlockKind;
using foundation::BlockPhase;
using foundation::CellBlockState;
using foundation::SortingOrderRules;
using world::CellBlockModel;

REGISTER_COMPONENT(CellBlockView);

void CellBlockView::Awake() {
  _model = foundation::ZerrelExtensions::FromComponent<CellBlockModel>(*this);
  _model->IsShown.Subscribe(*this, [this](bool isShown) { _growth->SetEnabled(isShown); });
  _model->State.Subscribe(*this, [this](const CellBlockState& state) { ApplyPhase(state); });
  _model->Setups.Subscribe(*this, [this](const auto& setup) { Setup(setup); });
  _model->Strike.Subscribe(*this, [this](const auto& strike) { Strike(strike); });
  _model->ReleaseSignal.Subscribe(*this, [this] { Despawn(); });
  _model->Changed.Subscribe(*this, [this] { Clear(); });
  _model->Act.Subscribe(*this, [this] { Break(); });
  _model->Finish.Subscribe(*this, [this] { Reset(); });
}

void CellBlockView::Setup(const CellBlockModel::Setup& setup) {
  StopEffects();
  _library = setup.Config;
  const engine::Vec2 place(setup.Cell);
  // The diagonal of the cell gives the depth: cell (3, 5) gets z = 8 / -1000 = -0.008. The
  // division keeps its fraction because the cell was converted to Vec2 first.
  GetTransform().SetPosition({place, (place.x + place.y) / -1000});
  _growth->SetSortingOrder(SortingOrderRules::GetLayerOffsetPlus30(setup.Kind));
  _front->SetSortingOrder(SortingOrderRules::GetLayerOffsetPlus110(setup.Kind));
  _cover->SetSortingOrder(_front->SortingOrder() + 1);
  _front->SetSprite(_library->PickFirst(setup.Kind, setup.Variant));
  _growth->SetSprite(_library->PickSecond(setup.Kind, setup.Variant));
  _cover->SetSprite(_library->PickThird(setup.Kind, setup.Variant));
  // Comes last, when the sprites are in place. A block of kind None starts as Cleared, so it has
  // no front and no collider.
  _model->State.Set({.Phase = setup.Kind == BlockKind::None ? BlockPhase::Cleared : BlockPhase::Standing,
                     .Kind = setup.Kind,
                     .Cell = setup.Cell,
                     .Variant = setup.Variant});
}

void CellBlockView::ApplyPhase(const CellBlockState& state) {
  // These comparisons depend on the order of the values in BlockPhase; moving one changes what is
  // drawn and what collides. The cover has a limit of its own because it goes as soon as the block
  // breaks.
  _front->SetEnabled(state.Phase < BlockPhase::Cleared);
  _cover->SetEnabled(state.Phase < BlockPhase::Breaking);
  _body->SetEnabled(state.Phase < BlockPhase::Cleared);
}

void CellBlockView::SetPhase(BlockPhase phase) {
  CellBlockState state = _model->State.Value();
  state.Phase = phase;
  _model->State.Set(state);
}

void CellBlockView::SetAlpha(float alpha) {
  _alpha = alpha;
  for (const auto& renderer : {_growth, _front, _cover}) renderer->SetAlpha(alpha);
}

void CellBlockView::Clear() {
  const CellBlockState& state = _model->State.Value();
  if (state.Phase == BlockPhase::Unset || state.Kind == BlockKind::None) return;
  StopEffects();
  SetPhase(BlockPhase::Cleared);
}

void CellBlockView::Strike(const world::StrikeArguments& strike) {
  const BlockKind kind = _model->State.Value().Kind;
  _effect = _library->SpawnFirst<MaskRevealEffect>(kind);
  if (!_effect) return Break();  // a look without this effect must not make the ground unbreakable

  // Busy lasts until the effect calls start, or until StopEffects ends the attempt.
  _model->IsBusy.Set(true);
  // The last quarter is kept for fading: of 2 s in total, the effect plays for 1.5 s and the fade
  // takes 0.5 s.
  const float fadeTime = strike.TotalDuration / 4;
  const auto start = [this, strike, kind] {
    _model->IsBusy.Set(false);
    SetPhase(BlockPhase::Struck);
    if (auto* const dust = _library->SpawnThird<TimedAnimatorEffect>(kind)) {
      dust->Play(_model->GetCell(), strike.Direction, strike.FirstDuration, strike.TotalDuration);
    }
  };
  const auto showFrame = [this](int frame, int count) {
    // Frames count from zero, so with 8 frames the burst comes at frame 7.
    if (frame == count - 1) ShowBurst();
  };
  const auto end = [this, fadeTime] {
    _effect->FadeOut(fadeTime);
    // Cleared switches the collider off before the fade, so the cell is free while the remains
    // still disappear. StopEffects then restores the opacity for the next use.
    SetPhase(BlockPhase::Cleared);
    engine::TweenTo<float>(
        WhileSpawned(), [] { return 1.f; }, [this](float alpha) { SetAlpha(alpha); }, 0, fadeTime)
        .OnComplete([this] { StopEffects(); });
  };
  _effect->Play({_front, _cover, _growth}, strike.Direction, {start, showFrame, end}, strike.TotalDuration - fadeTime,
                strike.FirstDuration);
}

void CellBlockView::Reset() {
  StopEffects();
  SetPhase(BlockPhase::Standing);
}

void CellBlockView::Break() {
  StopEffects();  // digging that has begun must not restore the block later
  SetPhase(BlockPhase::Breaking);
  ShowBurst();
  // InQuart holds the block nearly opaque at first: halfway through, 0.5^4 = 0.06 of the fade is
  // done. Cleared waits for the end because it disables the front.
  engine::TweenTo<float>(
      WhileSpawned(), [this] { return _alpha; }, [this](float alpha) { SetAlpha(alpha); }, 0, 0.1f)
      .SetEase(Ease::InQuart)
      .OnComplete([this] { SetPhase(BlockPhase::Cleared); });
}

void CellBlockView::ShowBurst() {
  const CellBlockState& state = _model->State.Value();
  if (auto* const burst = _library->SpawnSecond<SkeletalCellEffect>(state.Kind)) burst->Play(state.Cell);
}

void CellBlockView::StopEffects() {
  // Ends the tweens before the opacity is reset, or one of them could lower it again. The
  // subscriptions from Awake belong to the component and not to this scope, so they remain.
  WhileSpawned().Clear();
  if (_effect) _effect->Stop();
  _effect = nullptr;
  _model->IsBusy.Set(false);
  SetAlpha(1);
}

// The view and its model are used again from the pool, so hits, flags and state of this block must
// not reach the next one.
void CellBlockView::OnDespawned() {
  StopEffects();
  _model->PendingHits.Set(0);
  _model->IsKept.Set(false);
  _model->State.Set({});
}

}  // namespace board
