// The drawing order. Things in a level use the named layers between and around its blocks; things on the map are
// ordered by cell, the ones nearer to the viewer on top.
//
//   group.SetSortingOrder(SortingOrderRules::FromPosition(cell) + static_cast<int>(CellOrderLayer::ObjectBody));
#pragma once

#include <vector>

#include "engine/base/enum_names.h"
#include "engine/base/vec.h"
#include "foundation/cells/cell_block_state.h"

namespace foundation {

// Where each layer of a level begins. The backs of blocks are at 30 to 38, their fronts at 110 to 118.
enum class OrderLayer : int {
  BackdropFar = -200,
  BackdropNear = -100,
  MechanicBack = 0,  // behind all blocks
  MechanicBody = 40,
  PickupBody = 60,
  CharacterBody = 80,
  MechanicFront = 130,  // in front of all blocks
  EffectBody = 150,
  EffectGlow = 170,
};
constexpr auto NamesOf(OrderLayer) {
  return std::to_array<engine::EnumName<OrderLayer>>({{OrderLayer::BackdropFar, "BackdropFar"},
                                                      {OrderLayer::BackdropNear, "BackdropNear"},
                                                      {OrderLayer::MechanicBack, "MechanicBack"},
                                                      {OrderLayer::MechanicBody, "MechanicBody"},
                                                      {OrderLayer::PickupBody, "PickupBody"},
                                                      {OrderLayer::CharacterBody, "CharacterBody"},
                                                      {OrderLayer::MechanicFront, "MechanicFront"},
                                                      {OrderLayer::EffectBody, "EffectBody"},
                                                      {OrderLayer::EffectGlow, "EffectGlow"}});
}

// The same on the map, added to the order of the cell.
enum class CellOrderLayer : int {
  ObjectShadow = 0,
  ObjectBody = 10,
  ObjectFront = 40,
  MarkerBody = 160,  // over the tile's own frame
  MarkerText = 180,
};
constexpr auto NamesOf(CellOrderLayer) {
  return std::to_array<engine::EnumName<CellOrderLayer>>({{CellOrderLayer::ObjectShadow, "ObjectShadow"},
                                                          {CellOrderLayer::ObjectBody, "ObjectBody"},
                                                          {CellOrderLayer::ObjectFront, "ObjectFront"},
                                                          {CellOrderLayer::MarkerBody, "MarkerBody"},
                                                          {CellOrderLayer::MarkerText, "MarkerText"}});
}

// A filter admits the layers whose names contain its own; Any admits all.
enum class OrderLayerFilter : int { Any, Backdrop, Mechanic, Pickup, Character, Effect };
constexpr auto NamesOf(OrderLayerFilter) {
  return std::to_array<engine::EnumName<OrderLayerFilter>>({{OrderLayerFilter::Any, "Any"},
                                                            {OrderLayerFilter::Backdrop, "Backdrop"},
                                                            {OrderLayerFilter::Mechanic, "Mechanic"},
                                                            {OrderLayerFilter::Pickup, "Pickup"},
                                                            {OrderLayerFilter::Character, "Character"},
                                                            {OrderLayerFilter::Effect, "Effect"}});
}
enum class CellOrderLayerFilter : int { Any, Object, Marker };
constexpr auto NamesOf(CellOrderLayerFilter) {
  return std::to_array<engine::EnumName<CellOrderLayerFilter>>({{CellOrderLayerFilter::Any, "Any"},
                                                                {CellOrderLayerFilter::Object, "Object"},
                                                                {CellOrderLayerFilter::Marker, "Marker"}});
}

struct SortingOrderRules {
  // Each step away from the viewer is 100 lower.
  static int FromPosition(engine::Vec2Int cell) { return FromXY(engine::Vec2(cell)); }
  static int FromXY(engine::Vec2 position) { return engine::ToInteger((position.x + position.y) * -100); }

  static int GetLayerOffset(BlockKind kind);
  static int GetLayerOffsetPlus110(BlockKind kind) { return GetLayerOffset(kind) + 110; }  // a block's front
  static int GetLayerOffsetPlus30(BlockKind kind) { return GetLayerOffset(kind) + 30; }    // and its back

  // In ascending order, but negative ones last: a group falls back to the first one.
  static const std::vector<OrderLayer>& GetOrderLayers(OrderLayerFilter filter);
  static const std::vector<CellOrderLayer>& GetCellOrderLayers(CellOrderLayerFilter filter);
};

}  // namespace foundation
