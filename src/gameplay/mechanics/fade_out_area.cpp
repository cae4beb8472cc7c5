/*
 * Covers a part of the level with a dark area that fades once the character gets inside. A change
 * of the area or of the object's position goes through OnAreaChanged, which fits the sprites and
 * the press target and rebuilds _cellInfos. Both the edges and the occupied cells are made from
 * that map, so it has to be filled before they are updated. Pressing closes the target and fades
 * sprite, shade and edges together through SetAlpha.
 */
#include "gameplay/mechanics/fade_out_area.h"

#include <algorithm>
#include <utility>

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/streams/combine.h"
#include "engine/tween/tween.h"

namespace gameplay {

using engine::Rect;
using engine::Vec2;
using engine::Vec2Int;
using engine::Vec3;
using foundation::BlockKind;
using foundation::EditorKind;
using foundation::JsonSafe;
using foundation::MinKey;
using foundation::ParamSet;
using foundation::ParamWriter;
using foundation::ShowLabelKey;
using foundation::StepKey;

REGISTER_COMPONENT(FadeOutArea);

// Levels by other players can have 1,000 of them, each as large as the level. Beyond this, they are plain and dark.
constexpr int MaxCellsInLevel = 20'000;

namespace {

ParamSet AreaSpec() {
  ParamSet spec{EditorKind::Rect};
  ParamWriter::SetBool(spec, ShowLabelKey, false);
  // Whole steps and a smallest size of 1 keep the borders on the cells' edges, given a start like
  // the default, which runs from -1.5 to 1.5 and covers 3 by 3 cells.
  ParamWriter::SetFloat(spec, StepKey, 1);
  ParamWriter::SetFloat(spec, MinKey, 1);
  return spec;
}

}  // namespace

void FadeOutArea::Construct(board::TileEdgeRenderer& edges, const board::TileWorldSignals& level,
                            WorldEffectPlayer& effects) {
  _edges = &edges;
  _level = &level;
  _effects = &effects;
}

void FadeOutArea::OnInitialized() {
  const auto& area = AddParamDefinition<foundation::RectParamDefinition>(
      "area", JsonSafe::Serialize(Rect{-1.5f, -1.5f, 3, 3}), AreaSpec());
  _showEdges = &AddParamDefinition<foundation::BoolParamDefinition>("edges", foundation::ParamFormat::ToInvariant(true),
                                                                    ParamSet{EditorKind::Toggle})
                    .Value;

  _showEdges->Subscribe(*this, [this] { ShowEdges(); });
  engine::CombineLatest(area.Value, WorldPosition()).Subscribe(*this, [this](const Rect& now, Vec3 place) {
    // The parameter is relative to the object; it is moved to its place first and then limited to
    // the level.
    OnAreaChanged(_level->Bound({now.x + place.x, now.y + place.y, now.width, now.height}));
  });
  _pressTarget->Enabled.Follow(*this, Model().IsActive);
  _pressTarget->Command.Subscribe(*this, [this] { OnPressed(); });
}

void FadeOutArea::OnAreaChanged(const Rect& area) {
  constexpr float Overlap = 0.05f, ShadeReach = 0.75f, MinInside = 0.1f;
  _sprite->GetTransform().SetPosition(area.Centre());
  _sprite->SetSize(area.Size() + Vec2(Overlap, Overlap));
  _shade->SetSize(area.Size() + Vec2(2 * ShadeReach, 2 * ShadeReach));

  // The character has to come in past the border before anything fades. With a border of 0.5, a
  // width of 3 leaves 2; a width of 1 would leave nothing, so 0.1 is kept.
  const Vec2 inside{std::max(MinInside, area.width - 2 * _border), std::max(MinInside, area.height - 2 * _border)};
  _pressTarget->GetTransform().SetPosition(area.Centre());
  _pressTarget->Area.Set(Rect::Around({}, inside));

  _cellInfos.Clear();
  // Cells have their centres at whole numbers, and those with their centre in the area count: -1.5
  // to 1.5 gives -1, 0 and 1.
  const Vec2Int first{engine::CeilToInt(area.x), engine::CeilToInt(area.y)};
  const Vec2Int last{engine::FloorToInt(area.High().x), engine::FloorToInt(area.High().y)};
  // Each side is limited by itself, as two negative sides would multiply to a positive count.
  const int count = std::max(0, last.x - first.x + 1) * std::max(0, last.y - first.y + 1);
  // The area's own cells are given back first, or each move or resize would count them again.
  _allCells -= std::exchange(_ownCells, 0);
  const bool hasForm = _allCells + count <= MaxCellsInLevel;
  // Without form _ownCells stays 0, so the next change gives back nothing. If others hold 19,995
  // cells, 9 more exceed the limit and the map stays empty.
  if (hasForm) _allCells += _ownCells = count;
  for (int x = first.x; x <= last.x && hasForm; ++x) {
    for (int y = first.y; y <= last.y; ++y) {
      _cellInfos.Set({x, y}, {.Phase = foundation::BlockPhase::Standing,
                              .Kind = BlockKind::Bedrock,
                              .Cell = {x, y},
                              .Variant = static_cast<std::uint8_t>(x + y)});
    }
  }
  ShowEdges();
  UpdateOccupiedCells();
}

void FadeOutArea::ShowEdges() {
  // Dropping the layer hides the edges; switching them on again builds a new one from the current
  // cells.
  if (!_showEdges->Value()) return _edgeLayer.reset();
  if (!_edgeLayer) _edgeLayer = _edges->AddLayer(_edgeColor);
  _edgeLayer->Build({.Cells = _cellInfos});
}

void FadeOutArea::AddOccupiedCells(Cells& cells) const {
  // Added even if the map is empty, so that an area without form still occupies a cell.
  AddAnchorCell(cells);
  for (const auto& [cell, state] : _cellInfos) AddCell(cells, {foundation::CellKind::Covered, cell});
}

void FadeOutArea::OnPressed() {
  engine::Log::Message("{}: fades", Name());
  // Closed at once, so that a second press cannot restart the fade.
  _pressTarget->Enabled.Set(false);
  // The fade starts at the opacity of the edges, and the sprite and the shade take on the same
  // value from its first step.
  _alpha = _edgeColor.a;
  engine::TweenTo<float>(*this, [this] { return _alpha; }, [this](float alpha) { SetAlpha(alpha); }, 0, 1);
  if (_effectAnchor) _effects->Play(WorldEffect::Reveal, *_effectAnchor);
}

void FadeOutArea::SetAlpha(float alpha) {
  _alpha = alpha;
  // There is no layer while the edges are switched off.
  if (_edgeLayer) _edgeLayer->SetColor(_edgeColor.WithAlpha(alpha));
  _sprite->SetAlpha(alpha);
  _shade->SetAlpha(alpha);
}

}  // namespace gameplay
