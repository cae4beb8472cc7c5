// Fake rock that hides a part of the level, and vanishes when the character reaches its inner part.
#pragma once

#include "board/tile_edge_renderer.h"
#include "board/tile_world_signals.h"
#include "engine/container/resolver.h"
#include "gameplay/mechanics/world_effect_player.h"
#include "world/deeds/state_zone.h"
#include "world/world_mechanic.h"

namespace gameplay {

class FadeOutArea final : public world::WorldMechanic {
 public:
  static auto Fields() {
    using engine::Field;
    using F = FadeOutArea;
    return engine::FieldList(WorldMechanic::Fields(), Field("border", &F::_border), Field("zone", &F::_pressTarget),
                             Field("sprite", &F::_sprite), Field("shade", &F::_shade),
                             Field("edgeColor", &F::_edgeColor), Field("effectAnchor", &F::_effectAnchor));
  }

  ~FadeOutArea() override { _allCells -= _ownCells; }

  using ConstructFirst = engine::Classes<WorldMechanic>;
  void Construct(board::TileEdgeRenderer& edges, const board::TileWorldSignals& level, WorldEffectPlayer& effects);

 private:
  void OnInitialized() override;
  void AddOccupiedCells(Cells& cells) const override;
  void OnAreaChanged(const engine::Rect& area);  // in world coordinates
  void ShowEdges();
  void OnPressed();
  void SetAlpha(float alpha);

  float _border = 0.5f;  // between the area and its inner part
  engine::Ref<world::StateZone> _pressTarget;
  engine::Ref<engine::SpriteRenderer> _sprite, _shade;  // the second is a soft shadow around the first
  engine::Color _edgeColor{0, 0, 0, 1};
  engine::Ref<engine::Transform> _effectAnchor;

  board::TileEdgeRenderer* _edges = nullptr;
  const board::TileWorldSignals* _level = nullptr;
  WorldEffectPlayer* _effects = nullptr;
  board::CellStateMap _cellInfos;
  int _ownCells = 0;
  static inline int _allCells = 0;
  const engine::ReadOnlyProperty<bool>* _showEdges = nullptr;
  std::unique_ptr<board::TileEdgeLayer> _edgeLayer;
  float _alpha = 1;
};

}  // namespace gameplay
