// Shows one cell of the map: the ground for the cell's state, and the objects on it. When the state changes, the tile
// sinks, is replaced and rises again; a tap squeezes it.
#pragma once

#include "app/sound/audio_service.h"
#include "board/tile_model.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/tween/tween.h"

namespace board {

class TileView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TileView;
    return engine::FieldList(Field("body", &T::_body), Field("base", &T::_base), Field("variantA", &T::_variantA),
                             Field("variantB", &T::_variantB), Field("overlay", &T::_overlay),
                             Field("sounds", &T::_sounds));
  }

  void Awake() override;

 private:
  // How the ground looks in one state.
  struct Look {
    engine::Ref<engine::Sprite> Base, VariantA, VariantB, Overlay;
  };

  void PlaceAt(engine::Vec2Int cell);
  void ApplyTileEvent(const TileEvent& event);
  void PlayPoke();
  void PlaySound(app::SoundId sound);

  void ShowLook();
  void SetAlpha(float alpha);
  void SettleGround();
  void CrossFadeSprites();

  void AttachOccupant(world::WorldEntity& occupant);
  bool AreOccupantsShown() const { return _model->CellState.Value() >= foundation::CellState::Open; }
  void SettleOccupants();
  void AnimateOccupants();

  engine::Ref<engine::Transform> _body;  // the part that moves
  engine::Ref<engine::SpriteRenderer> _base, _variantA, _variantB, _overlay;
  engine::Ref<app::AudioService> _sounds;

  std::shared_ptr<TileModel> _model;
  Look _look;                                // current, or about to be shown
  engine::Ref<engine::Tween> _fadeSequence;  // of the ground
  engine::Ref<engine::Tween> _popSequence;   // of the objects on it
};

}  // namespace board
