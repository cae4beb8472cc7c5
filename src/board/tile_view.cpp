/*
 * Keeps the look of one cell in step with its TileModel. Awake subscribes to the model; each
 * TileEvent first chooses the four ground pictures in _look, then either settles ground and
 * occupants at once or animates both. _fadeSequence holds the running animation of the ground and
 * _popSequence that of the occupants, and the old one is killed before another takes its place,
 * because both would change the same transforms. A poke settles everything first and then plays on
 * top of the final state.
 */
#include "board/tile_view.h"

#include "engine/assets/component_type.h"
#include "engine/tween/transform_tweens.h"
#include "foundation/cells/grid_coords.h"
#include "foundation/cells/sorting_order_rules.h"

namespace board {

using namespace engine;
using foundation::CellState;
using world::WorldEntity;

REGISTER_COMPONENT(TileView);

namespace {

// Not zero, so that a shrunken object still has a sign in its scale for FullScale to read.
constexpr float Gone = 0.0001f;  // of the full size

// Mirrored objects stay mirrored.
Vec2 FullScale(const WorldEntity& occupant) {
  // Only the sign of the current scale is used, so this also works in the middle of an animation:
  // with a size of 1, (-0.3, 0.3) gives (-1, 1).
  const Vec2 now = occupant.GetTransform().LocalScale();
  const float size = occupant.Orientation.Value().Scale;
  return {std::copysign(size, now.x), std::copysign(size, now.y)};
}

}  // namespace

void TileView::Awake() {
  // Comes first, since the handlers below read _model.
  _model = foundation::ZerrelExtensions::FromComponent<TileModel>(*this);
  _model->Occupants.Added().Subscribe(*this, [this](int, const Ref<WorldEntity>& o) { AttachOccupant(*o); });
  _model->Pokes.Subscribe(*this, [this] { PlayPoke(); });
  _model->TileEvents.Subscribe(*this, [this](const TileEvent& event) { ApplyTileEvent(event); });
  _model->CellPosition.Subscribe(*this, [this](Vec2Int cell) { PlaceAt(cell); });
}

void TileView::PlaceAt(Vec2Int cell) {
  GetTransform().SetPosition(foundation::GridCoords::ToIsoWorld(cell));
  // For cell (3, 4) this is -700, which puts the variants at -900, the base at -800 and the
  // overlay at -550.
  const int order = foundation::SortingOrderRules::FromPosition(cell);
  _base->SetSortingOrder(order - 100);
  _variantA->SetSortingOrder(order - 200);
  _variantB->SetSortingOrder(order - 200);
  _overlay->SetSortingOrder(order + 150);
  // All cells of one row on the screen have the same pictures; some are mirrored so that they do not look alike.
  const unsigned chance = static_cast<unsigned>(cell.x) * 2654435761u ^ static_cast<unsigned>(cell.y) * 2246822519u;
  // One bit of a hash of the position: the same cell is mirrored the same way each time. The
  // products wrap around as unsigned numbers, so large and negative coordinates are fine too.
  _variantB->SetFlip((chance >> 13 & 1) != 0, false);
}

void TileView::ApplyTileEvent(const TileEvent& event) {
  GetObject().SetActive(event.State != CellState::Hidden);
  // Without a theme the look stays empty. The sprites keep their old pictures until ShowLook runs.
  _look = {};
  if (const auto& theme = event.Config->GetTheme()) {
    // The variants are picked by position, so the position has to be set before the event; PlaceAt
    // does not pick again.
    const Vec2Int cell = _model->CellPosition.Value();
    const app::TileVariantSet& ground = *theme->Tiles.GetVariantSetByKind(event.State);
    _look = {ground.Base, ground.PickFirst(cell), ground.PickSecond(cell), theme->Overlays.GetByType(event.State)};
  }
  // Changes without animation are silent as well.
  if (!event.Animate) {
    SettleGround();
    SettleOccupants();
    return;
  }
  AnimateOccupants();
  CrossFadeSprites();
  if (event.State == CellState::Blocked) PlaySound(app::SoundId::TileBlocked);
  if (event.State == CellState::Open) PlaySound(app::SoundId::TileOpened);
}

void TileView::PlaySound(app::SoundId sound) {
  if (_sounds) _sounds->Events.PlayId.Publish(sound);
}

// --- The ground

void TileView::ShowLook() {
  _base->SetSprite(_look.Base);
  _variantA->SetSprite(_look.VariantA);
  _variantB->SetSprite(_look.VariantB);
  _overlay->SetSprite(_look.Overlay);
}

void TileView::SetAlpha(float alpha) {
  for (const auto& renderer : {_base, _variantA, _variantB, _overlay}) renderer->SetAlpha(alpha);
}

// Stops any animation, and shows the final state.
void TileView::SettleGround() {
  // A killed cross-fade may not have reached its change of pictures, so pictures, alpha, position
  // and scale are all set here.
  Kill(_fadeSequence);
  ShowLook();
  SetAlpha(1);
  _body->SetLocalPosition({});
  _body->SetLocalScale({1, 1});
}

void TileView::CrossFadeSprites() {
  const auto fade = [this](float alpha, float seconds) -> Tween& {
    // Reading the alpha of the base is enough, since SetAlpha gives all four renderers the same
    // value.
    return TweenTo<float>(*this, [this] { return _base->Alpha(); }, [this](float a) { SetAlpha(a); }, alpha, seconds);
  };
  Kill(_fadeSequence);
  // The sequence just killed may have been the squeeze of a poke, and nothing below would bring
  // the scale back to 1.
  _body->SetLocalScale({1, 1});
  Sequence& sequence = NewSequence(*this);
  sequence.Insert(0, LocalMoveTo(*_body, {0, -0.18f, 0}, 0.15f).SetEase(Ease::InSine));
  sequence.Insert(0, fade(0, 0.2f));
  // The pictures change at the moment when the alpha has reached 0; the tile is back in place at
  // 0.35 s.
  sequence.InsertCallback(0.2f, [this] { ShowLook(); });
  sequence.Insert(0.2f, LocalMoveTo(*_body, {}, 0.15f).SetEase(Ease::OutBack));
  sequence.Insert(0.2f, fade(1, 0.15f));
  _fadeSequence = sequence;
}

// --- The objects on it

void TileView::AttachOccupant(WorldEntity& occupant) {
  // The animations dereference each entry of the list, so a destroyed object has to leave it.
  occupant.Destroyed().Subscribe(*this, [this](const Ref<WorldEntity>& gone) { _model->Occupants.Remove(gone); });
  occupant.GetTransform().SetParent(&GetTransform());
  occupant.GetObject().SetActive(AreOccupantsShown());
}

void TileView::SettleOccupants() {
  Kill(_popSequence);
  for (const auto& occupant : _model->Occupants) {
    occupant->GetTransform().SetLocalScale(FullScale(*occupant));
    occupant->GetObject().SetActive(AreOccupantsShown());
  }
}

void TileView::AnimateOccupants() {
  Kill(_popSequence);
  Sequence& sequence = NewSequence(*this);
  for (const auto& occupant : _model->Occupants) {
    Transform& transform = occupant->GetTransform();
    const Vec2 full = FullScale(*occupant);
    if (AreOccupantsShown()) {
      transform.SetLocalScale(full * Gone);
      occupant->GetObject().SetActive(true);
      // Objects start to grow at 0.3 s, after the ground has changed at 0.2 s, and are complete at
      // 0.7 s.
      sequence.Insert(0.3f, ScaleTo(transform, full, 0.4f).SetEase(Ease::InSine));
    } else if (occupant->GetObject().IsActive()) {
      sequence.Insert(0, ScaleTo(transform, full * Gone, 0.25f).SetEase(Ease::OutSine));
      // Holds its own reference and tests it, because the object can be destroyed during the 0.25
      // s.
      sequence.InsertCallback(0.25f, [occupant] {
        if (occupant) occupant->GetObject().SetActive(false);
      });
    }
  }
  _popSequence = sequence;
}

void TileView::PlayPoke() {
  if (foundation::CellStateStack::IsBlocking(_model->CellState.Value())) PlaySound(app::SoundId::TilePoked);
  // Ends a change in progress: its new pictures and objects appear at once, and the poke starts
  // from full size.
  SettleGround();
  SettleOccupants();

  Sequence& pop = NewSequence(*this);
  for (const auto& occupant : _model->Occupants) {
    Transform& transform = occupant->GetTransform();
    const Vec2 full = FullScale(*occupant);
    pop.Insert(0, ScaleTo(transform, full * 0.9f, 0.15f).SetEase(Ease::OutSine));
    pop.Insert(0.15f, ScaleTo(transform, full, 0.4f).SetEase(Ease::InSine));
  }
  _popSequence = pop;

  Sequence& squeeze = NewSequence(*this);
  squeeze.Insert(0, ScaleTo(*_body, 0.8f, 0.1f).SetEase(Ease::OutSine));
  squeeze.Insert(0.1f, ScaleTo(*_body, 1, 0.3f).SetEase(Ease::InSine));
  // Kept as the ground's animation, so that the next change or poke stops it.
  _fadeSequence = squeeze;
}

}  // namespace board
