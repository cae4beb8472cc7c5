/*
 * Shows three rewards and then one in the same fan, built from JSON with a radius of 2. The
 * expected places are local to the fan and follow from the 60 degrees between neighbours; the
 * second call checks that left-over icons stay hidden.
 */
#include "app/views/reward_fan_view.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/assets/object_file.h"
#include "engine/objects/game_object.h"
#include "engine/objects/stage.h"
#include "engine/ui/graphic.h"

namespace app {
namespace {

using foundation::AmountKind;

struct Shown {
  std::string text;
  engine::Vec2 place;
};

TEST(RewardFanView, SpreadsAnIconForEachRewardAndRemovesThem) {
  engine::Stage stage;
  engine::GameObject& object = engine::ReadObject(engine::ParseJson(R"({
    "RewardFanView": {"icon": "#icon", "radius": 2},
    "children": [{"name": "icon", "AmountIcon": {"image": "#icon", "text": "#text"}, "Image": {},
                  "children": [{"name": "text", "Label": {}}]}]})"),
                                                  "fan");
  auto& fan = object.Get<RewardFanView>();
  // Finds just the active icons, so switched-off ones kept for reuse do not count.
  const auto shown = [&] {
    std::vector<Shown> icons;
    for (const AmountIcon* icon : object.FindAllInChildren<AmountIcon>()) {
      icons.push_back(
          {icon->GetObject().FindInChildren<engine::Label>()->Text(), icon->GetTransform().LocalPosition().XY()});
    }
    return icons;
  };

  fan.Show({{AmountKind::Coins, 5}, {AmountKind::Gems, 1}, {AmountKind::Energy, 2}}, engine::Vec2(1, 2));
  stage.Step(0.5f);
  const auto three = shown();
  ASSERT_EQ(three.size(), 3u);
  EXPECT_EQ(three[1].text, "1");
  EXPECT_NEAR((three[1].place - engine::Vec2(0, 2)).Length(), 0, 1e-5);
  // The third icon is at 60 degrees: x is 2 sin 60 = 1.732 and y is 2 cos 60 = 1.
  EXPECT_NEAR((three[2].place - engine::Vec2(std::sqrt(3.f), 1)).Length(), 0, 1e-5);

  fan.Show({{AmountKind::Coins, 7}}, engine::Vec2(1, 2));
  ASSERT_EQ(shown().size(), 1u);
  EXPECT_NEAR((shown()[0].place - engine::Vec2(0, 2)).Length(), 0, 1e-5);
  // Three seconds are enough for the default two and for the scaling out.
  stage.Steps(30, 0.1f);
  EXPECT_EQ(shown().size(), 0u);
}

}  // namespace
}  // namespace app
