// What is drawn over what. Things in a level keep to the named layers between and around its blocks; things on the map
// stand in the order of their cell, and what is nearer to the viewer comes later.
//
//   group.SetSortingOrder(SortingOrderRules::FromPosition(cell) + static_cast<int>(CellOrderLayer::ObjectBody));
#pragma once

#include <vector>

#include "engine/base/enum_names.h"
#include "engine/base/vec.h"
#include "foundation/cells/cell_block_state.h"

namespace foundation {

// The order at which each layer of a level begins. Blocks have their back at 30 to 38 and their front at 110 to 118.
enum class OrderLayer : int {
  BackdropFar = -200,
  BackdropNear = -100,
  MechanicBack = 0,  // behind all blocks
  MechanicBody = 40,
  PickupBody = 60,
  CharacterBody = 80,
  MechanicFront = 130,  // before all blocks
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

// The same on the map, above the order of the cell.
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

// A filter admits the layers that have its name as a part of theirs; Any admits all.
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

  // From the lowest on, but those below 0 at the end: the first is what a group falls back to.
  static const std::vector<OrderLayer>& GetOrderLayers(OrderLayerFilter filter);
  static const std::vector<CellOrderLayer>& GetCellOrderLayers(CellOrderLayerFilter filter);
};

}  // namespace foundation
