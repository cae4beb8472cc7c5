/*
 * Checks how a path grows, how it is measured, when it reports changes and how it is stored. The
 * paths mostly run along the axes, so that lengths can be added up by hand. The stream tests
 * record or forbid calls to a subscriber, which depends on a list handing out its current value on
 * subscription.
 */
#include "foundation/cells/point_list.h"

#include <gmock/gmock.h>

#include "engine/data/json.h"

namespace foundation {
namespace {

using engine::Vec2;
using testing::ElementsAre;
using Points = PointList::Points;

TEST(PointList, ExtendsStraightAtBothEnds) {
  EXPECT_EQ(PointList(3).GetPoints(), (Points{{0, 0}, {1, 0}, {2, 0}}));

  PointList list(Points{{0, 0}, {2, 0}});
  list.AddPoint();
  list.AddPointAtStart();
  EXPECT_EQ(list.GetPoints(), (Points{{-1, 0}, {0, 0}, {2, 0}, {3, 0}}));

  PointList one(1);
  one.AddPointAtStart();
  EXPECT_EQ(one.GetPoints(), (Points{{-1, 0}, {0, 0}}));

  // Equal points give no direction, so the path cannot grow.
  PointList still(Points{{1, 1}, {1, 1}});
  still.AddPoint();
  EXPECT_EQ(still.GetPoints().back(), (Vec2{1, 1}));
}

TEST(PointList, MeasuresPositionsAlongItsPath) {
  const PointList list(Points{{0, 0}, {3, 0}, {3, 4}});
  EXPECT_FLOAT_EQ(list.Length(), 7);
  // The first segment uses up 3, which leaves 1 of the 4 units upwards.
  EXPECT_EQ(list.GetPointAtDistance(4), (Vec2{3, 1}));
  EXPECT_EQ(list.GetPointAtDistance(10), (Vec2{3, 4}));
  EXPECT_EQ(list.GetPointAtDistance(-1), (Vec2{0, 0}));
  EXPECT_EQ(PointList().GetPointAtDistance(5), Vec2());

  EXPECT_TRUE(PointList(Points{{0, 0}, {1, 0}, {1, 1}, {0, 0.0005f}}).IsClosed());
  EXPECT_FALSE(PointList(Points{{0, 0}, {1, 0}, {1, 1}, {0, 0.002f}}).IsClosed());
  // A single point is its own start and end, but a closed path needs two.
  EXPECT_FALSE(PointList(1).IsClosed());
}

TEST(PointList, PublishesOnlyRealChanges) {
  engine::Owner owner;
  PointList list(2);
  std::vector<float> lengths;
  list.Subscribe(owner, [&](const PointList* now) { lengths.push_back(now->Length()); });
  list.SetPoints(Points{{0, 0}, {1, 0}});
  list.SetFrom(list);
  list.SetPoints(Points{{0, 0}, {5, 0}});
  list.AddPoint();
  // The 1 comes from subscribing. Setting equal points adds nothing, not even from the list
  // itself; then come 5 and one more unit.
  EXPECT_THAT(lengths, ElementsAre(1, 5, 6));
}

TEST(PointList, ItsStreamOutlivesItSilently) {
  engine::Owner owner;
  engine::Stream<const PointList*> stream;
  {
    const PointList list(2);
    // Copies the stream part only, which shares the feed with the list.
    stream = list;
  }
  // If the destructor left the value in place, this would at once be called with a dangling
  // pointer.
  stream.Subscribe(owner, [](const PointList*) { FAIL(); });
}

TEST(PointList, CopiesPointsOver) {
  Points target(5, Vec2{9, 9});
  EXPECT_EQ(PointList(3).CopyInto(target), 3);
  EXPECT_EQ(target, (Points{{0, 0}, {1, 0}, {2, 0}, {9, 9}, {9, 9}}));
}

TEST(PointList, KeepsTheLengthFromItsFileUntilItChanges) {
  // The stored 10 differs from the real length of 3 on purpose, to show which one is used.
  auto list = engine::FromJson<PointList>(R"({"points": [[0, 0], [3, 0]], "length": 10})");
  EXPECT_FLOAT_EQ(list.Length(), 10);
  EXPECT_EQ(engine::ToJson(list), R"({"points":[{"x":0.0,"y":0.0},{"x":3.0,"y":0.0}],"length":10.0})");
  list.AddPoint();
  // The change measures the path again: 3 and the new unit.
  EXPECT_FLOAT_EQ(list.Length(), 4);
}

}  // namespace
}  // namespace foundation
