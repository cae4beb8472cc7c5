/*
 * Pins the numbers and lists that decide what is drawn over what: orders computed from positions,
 * offsets by block kind, and the layers that a filter picks.
 */
#include "foundation/cells/sorting_order_rules.h"

#include <gmock/gmock.h>

namespace foundation {
namespace {

TEST(SortingOrderRules, DrawNearerCellsLater) {
  // Both results are -100 times the sum of the coordinates: 3 + 4 gives -700, and -2 + 1 gives
  // 100.
  EXPECT_EQ(SortingOrderRules::FromPosition({3, 4}), -700);
  EXPECT_EQ(SortingOrderRules::FromPosition({-2, 1}), 100);
  EXPECT_EQ(SortingOrderRules::FromXY({0.3f, 0.4f}), -70);
  // The same rule gives about 0.5 here, which must end as 0 and not as 1.
  EXPECT_EQ(SortingOrderRules::FromXY({-0.005f, 0}), 0);
}

TEST(SortingOrderRules, DrawHarderBlocksOverSofterOnes) {
  EXPECT_EQ(SortingOrderRules::GetLayerOffset(BlockKind::Ore), 6);
  EXPECT_EQ(SortingOrderRules::GetLayerOffset(BlockKind{5}), 0);
  EXPECT_EQ(SortingOrderRules::GetLayerOffsetPlus110(BlockKind::Bedrock), 118);
  EXPECT_EQ(SortingOrderRules::GetLayerOffsetPlus30(BlockKind::Earth), 32);
}

TEST(SortingOrderRules, SelectLayersByAPartOfTheirNames) {
  EXPECT_THAT(SortingOrderRules::GetOrderLayers(OrderLayerFilter::Mechanic),
              testing::ElementsAre(OrderLayer::MechanicBack, OrderLayer::MechanicBody, OrderLayer::MechanicFront));
  // A filter that selects nothing yields an empty list.
  EXPECT_THAT(SortingOrderRules::GetCellOrderLayers(CellOrderLayerFilter{9}), testing::IsEmpty());

  const auto& all = SortingOrderRules::GetOrderLayers(OrderLayerFilter::Any);
  EXPECT_EQ(all.size(), NamesOf(OrderLayer()).size());
  EXPECT_EQ(all.front(), OrderLayer::MechanicBack);
  EXPECT_EQ(all.back(), OrderLayer::BackdropNear);  // negative ones come last
}

}  // namespace
}  // namespace foundation
