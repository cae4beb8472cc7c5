/*
 * Checks the drawing orders that the three sorting components give to the parts of small prefabs
 * written as JSON. Make builds such a prefab and instantiates it, which already applies the orders
 * in Awake, and OrdersOf reads them back from the children. Tests that change parts afterwards
 * step the stage so that LateUpdate sorts them again. The expected numbers are the layer's value
 * plus offset, base order and the steps of the parts before.
 */
#include "world/placing/sorting_order_groups.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/instantiate.h"
#include "engine/base/log.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/objects/stage.h"
#include "world/content_for_test.h"

namespace world {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

// Three parts with steps 1, 2 and 0; the second is a group.
struct SortingOrderGroupsTest : testing::Test {
  GameObject& Make(std::string_view component, std::string_view layer) {
    // The counter gives each prefab of a test its own name, as one test may call Make several
    // times.
    const std::string name = "thing " + std::to_string(++made);
    // Doubled braces are literal ones for fmt. The layer is inserted unescaped, so a test can
    // close its quotes and append further fields.
    content.Write(name, fmt::format(R"({{
      "{}": {{"groups": [{{"layer": "{}", "offset": 3, "targets": [
        {{"object": "#a", "step": 1}}, {{"object": "#b", "step": 2}}, {{"object": "#c"}}]}}]}},
      "children": [{{"name": "a", "SpriteRenderer": {{}}}}, {{"name": "b", "SortingGroup": {{}}}},
                   {{"name": "c", "SpriteRenderer": {{}}}}]}})",
                                    component, layer));
    return Instantiate(*Assets::Find<GameObject>(name));
  }
  static std::vector<int> OrdersOf(const GameObject& thing) {
    std::vector<int> orders;
    for (const Sorted* part : thing.FindAllInChildren<Sorted>()) orders.push_back(part->SortingOrder());
    return orders;
  }

  ContentForTest content;
  Stage stage;
  int made = 0;
};

TEST_F(SortingOrderGroupsTest, PartsAreOrderedWithinTheirLayer) {
  // The layer is 130 and the offset 3, so the first part gets 133; its step of 1 leads to 134, and
  // the second's step of 2 to 136.
  EXPECT_THAT(OrdersOf(Make("LayerOrderGroups", "MechanicFront")), ElementsAre(133, 134, 136));
  EXPECT_THAT(OrdersOf(Make("LayerOrderGroups", "")), ElementsAre(0, 0, 0)) << "without a layer they stay as they are";
  LogCapture log;
  // An unknown name falls back to the first layer that the filter admits: 0 for the default
  // filter, hence 0 + 3 for the first part.
  EXPECT_THAT(OrdersOf(Make("LayerOrderGroups", "Nonsense")), ElementsAre(3, 4, 6));
  // The inserted text also sets the filter, so the misspelt name falls back to the first Pickup
  // layer, 60, rather than to 0.
  EXPECT_THAT(OrdersOf(Make("LayerOrderGroups", "Pikcup\", \"filter\": \"Pickup")), ElementsAre(63, 64, 66));
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("Nonsense"), HasSubstr("Pikcup")));
}

// A cart whose load is sorted again with it.
TEST_F(SortingOrderGroupsTest, APartMovesItsDependentParts) {
  content.Write("cart", R"({
    "SortingOrderComponent": {"layer": "MechanicBody", "targets": [{"object": "#box"}], "parts": ["#load"]},
    "children": [{"name": "box", "SpriteRenderer": {}},
                 {"name": "load", "SpriteRenderer": {},
                  "SortingOrderComponent": {"layer": "PickupBody", "offset": 2, "targets": [{"object": "#load"}]}}]})");
  auto& cart = Instantiate(*Assets::Find<GameObject>("cart"));
  // The box gets 40 from its layer, the load 60 + 2 from its own component.
  EXPECT_THAT(OrdersOf(cart), ElementsAre(40, 62));
  cart.Get<SortingOrderComponent>().SetBaseOrder(5);
  // SetBaseOrder does not reach the parts, so only the box moves by 5.
  EXPECT_THAT(OrdersOf(cart), ElementsAre(45, 62));
  for (auto* part : cart.FindAllInChildren<Sorted>()) part->SetSortingOrder(0);  // as if an effect had changed them
  // The recursive refresh restores both, and the load still uses its own base order of 0 instead
  // of the cart's 5.
  cart.Get<SortingOrderComponent>().Refresh(true);
  EXPECT_THAT(OrdersOf(cart), ElementsAre(45, 62));
}

TEST_F(SortingOrderGroupsTest, AMissingPartLeavesNoGap) {
  auto& thing = Make("CellOrderGroups", "ObjectBody");
  thing.Child(1).Get<SortingGroup>().Destroy();
  stage.Steps(2);
  // The missing target is skipped together with its step of 2, so the third part gets 14 instead
  // of 16.
  EXPECT_THAT(OrdersOf(thing), ElementsAre(13, 14));
}

TEST_F(SortingOrderGroupsTest, MapPartsAreSortedByCellAndHeight) {
  auto& thing = Make("CellOrderGroups", "ObjectBody");
  thing.Get<CellOrderGroups>().SetBaseOrder(-700);
  // The layer is 10: 10 + 3 - 700 = -687 for the first part.
  EXPECT_THAT(OrdersOf(thing), ElementsAre(-687, -686, -684));
  thing.Child(0).GetTransform().SetLocalPosition(Vec2{0, 0.125f});
  thing.Child(2).GetTransform().SetLocalPosition(Vec2{0, 0.375f});
  stage.Step();
  // Heights of 0.125 and 0.375 give 12.5 and 37.5, which round to the even 12 and 38: -687 - 12 =
  // -699 and -684 - 38 = -722.
  EXPECT_THAT(OrdersOf(thing), ElementsAre(-699, -686, -722));

  auto& flat = Make("CellOrderGroups", "ObjectBody\", \"heights\": false, \"filter\": \"Object");
  flat.Child(0).GetTransform().SetLocalPosition(Vec2{0, 0.125f});
  stage.Step();
  // With heights off, the raised part keeps its 13. The filter has no effect either, since the
  // layer is known.
  EXPECT_THAT(OrdersOf(flat), ElementsAre(13, 14, 16));
}

}  // namespace
}  // namespace world
