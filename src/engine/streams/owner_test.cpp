/*
 * Checks when an Owner ends what was added to it, using actions that record that they ran. The
 * tests cover the order, changes made from inside an ending action, an action that throws, and
 * scopes.
 */
#include "engine/streams/owner.h"

#include <gmock/gmock.h>

#include <memory>
#include <vector>

#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Owner, ClearEndsInOrderWhatWasAddedBefore) {
  std::vector<int> ended;
  Owner owner;
  owner.WhenEnded([&] {
    ended.push_back(1);
    owner.WhenEnded([&] { ended.push_back(3); });
  });
  owner.WhenEnded([&] { ended.push_back(2); });
  owner.Clear();
  EXPECT_THAT(ended, ElementsAre(1, 2));
  owner.End();
  EXPECT_THAT(ended, ElementsAre(1, 2, 3));
  owner.WhenEnded([&] { ended.push_back(4); });
  EXPECT_THAT(ended, ElementsAre(1, 2, 3, 4)) << "an ended owner accepts nothing";
}

TEST(Owner, CanBeDestroyedOrClearedByACallbackItEnds) {
  std::vector<int> ended;
  auto owner = std::make_unique<Owner>();
  // Three Clear loops nest here: the outer one, this one and the one that the destructor runs in
  // the second action. The innermost ends the third action and also the marks of the other two, so
  // these stop without touching the destroyed owner.
  owner->WhenEnded([&] { owner->Clear(); });
  owner->WhenEnded([&] { owner.reset(); });
  owner->WhenEnded([&] { ended.push_back(3); });
  owner->Clear();
  EXPECT_THAT(ended, ElementsAre(3));
}

TEST(Owner, EndsTheOthersWhenOneOfThemFails) {
  int ended = 0;
  Owner owner;
  owner.WhenEnded([] { throw Error("stuck"); });
  owner.WhenEnded([&] { ++ended; });
  const LogCapture log;
  owner.End();
  EXPECT_EQ(ended, 1);
  EXPECT_THAT(log.Texts(), ElementsAre(testing::HasSubstr("stuck")));
}

TEST(Scope, EndsWithItsOwnerOrEarlier) {
  int ended = 0;
  Owner owner;
  Scope lasting(owner);
  lasting.WhenEnded([&] { ++ended; });
  {
    Scope brief(owner);
    brief.WhenEnded([&] { ++ended; });
  }
  EXPECT_EQ(ended, 1);
  owner.End();
  EXPECT_EQ(ended, 2);
  EXPECT_TRUE(lasting.HasEnded());
}

}  // namespace
}  // namespace engine
