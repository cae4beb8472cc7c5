// Shows the block of ground on one cell, follows its CellBlockModel, and animates how it is dug away or blasted. Blocks
// come from a pool and return there when their model is released.
//
//   "CellBlockView": {"front": "#front", "cover": "#cover", "growth": "#growth", "body": "#front"}
#pragma once

#include <memory>

#include "app/pools/pooled_object.h"
#include "board/reveal_effects.h"
#include "engine/physics/collider.h"
#include "world/placing/cell_block_model.h"

namespace board {

class CellBlockView final : public app::PooledObject {
 public:
  static auto Fields() {
    using engine::Field;
    using C = CellBlockView;
    return engine::FieldList(Field("body", &C::_body), Field("growth", &C::_growth), Field("front", &C::_front),
                             Field("cover", &C::_cover));
  }

  const std::shared_ptr<world::CellBlockModel>& Model() const { return _model; }

  void Awake() override;

 private:
  void OnDespawned() override;

  void Setup(const world::CellBlockModel::Setup& setup);
  void ApplyPhase(const foundation::CellBlockState& state);
  void SetPhase(foundation::BlockPhase phase);
  void SetAlpha(float alpha);

  void Clear();                                       // at once: something was placed here
  void Strike(const world::StrikeArguments& strike);  // the character digs
  void Reset();                                       // stops digging before the block gives way
  void Break();                                       // by a blast
  void ShowBurst();
  void StopEffects();

  engine::Ref<engine::Collider> _body;          // its collider
  engine::Ref<engine::SpriteRenderer> _growth;  // on top of it, behind characters
  engine::Ref<engine::SpriteRenderer> _front;   // the block itself
  engine::Ref<engine::SpriteRenderer> _cover;   // in front of it

  std::shared_ptr<world::CellBlockModel> _model;
  engine::Ref<app::TileContentLibrary> _library;
  engine::Ref<MaskRevealEffect> _effect;  // while it plays
  float _alpha = 1;
};

}  // namespace board
