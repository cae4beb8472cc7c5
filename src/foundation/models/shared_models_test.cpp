/*
 * Tests small shared models: counters that expire, the selection of a tracked point, a keyed
 * registry and a number field with bound values. The counters depend on time, which their tests
 * move on with Step. The tests of the selection and the registry collect what a stream delivers
 * and compare the whole list, so a missing or surplus notification fails them too.
 */
#include <gmock/gmock.h>

#include "engine/streams/frames_for_test.h"
#include "foundation/bodies/tracked_point.h"
#include "foundation/models/keyed_subject_registry.h"
#include "foundation/models/number_field.h"
#include "foundation/models/reactive_state_model.h"

namespace foundation {
namespace {

using namespace engine;
using testing::ElementsAre;

using ReactiveInitObjectTest = FramesTest;

TEST_F(ReactiveInitObjectTest, BecomesPendingAfterItsPeriod) {
  ReactiveInitObject hint(2), never;
  Step(1.9);
  EXPECT_FALSE(hint.HasPending());
  // Makes 2.1 seconds in all, just past the period of 2.
  Step(0.2);
  EXPECT_TRUE(hint.HasPending());
  EXPECT_FALSE(never.HasPending());

  hint.ResetCount();
  EXPECT_FALSE(hint.HasPending());
  hint.Increment();  // stops the timer
  // Adds nothing, as one event is pending already. The count of 1 below also shows that the timer
  // restarted by ResetCount did not fire within the 3 seconds.
  hint.IncrementIfIdle();
  Step(3);
  EXPECT_EQ(hint.Count(), 1);
}

TEST_F(ReactiveInitObjectTest, ATapExpiresAfterHalfASecond) {
  ReactiveStateModel controls;
  EXPECT_EQ(controls.Command.Value(), NoCommand::Shared());
  controls.Command.Set(std::make_shared<TapCommand>());
  Step(0.6);
  EXPECT_TRUE(controls.Command.Value()->HasPending());
}

TEST(TrackedPointSelection, FollowsTheSelectedPoint) {
  TrackedPointSelection selection;
  Owner owner;
  std::vector<float> seen;
  selection.CurrentPosition().Subscribe(owner, [&](Vec2 position) { seen.push_back(position.x); });
  EXPECT_TRUE(selection.CurrentIsActive().Value());

  Property<Vec2> left{Vec2{1, 0}}, right{Vec2{2, 0}};
  const auto a = std::make_shared<TrackedPoint>(), b = std::make_shared<TrackedPoint>();
  // One point is inactive and the other active, so the flag tells which of them is followed.
  a->Bind(left, ConstantProperty<bool>(false));
  b->Bind(right, ConstantProperty<bool>(true));
  selection.SelectCommand.Execute(a);
  EXPECT_FALSE(selection.CurrentIsActive().Value());
  selection.SelectCommand.Execute(b);
  left.Set({5, 0});  // no longer followed
  right.Set({3, 0});
  EXPECT_EQ(&selection.GetCurrentCommand(), &b->FloatCommand);

  // Deselecting a point that is not the current one leaves the current one in place.
  selection.DeselectCommand.Execute(a);
  EXPECT_EQ(selection.Current.Value(), b);
  selection.DeselectCommand.Execute(b);
  EXPECT_EQ(selection.Current.Value(), TrackedPoint::Empty());
  // The first 0 comes on subscribing, 1 and 2 from the two selections, 3 from the move of `right`,
  // and the last 0 from the empty point. The 5 is absent, as `left` had been replaced by then.
  EXPECT_THAT(seen, ElementsAre(0, 1, 2, 3, 0));

  selection.SelectCommand.Execute(a);
  selection.SelectCommand.Execute(b);
  selection.DeselectCommand.Execute(b);
  // Here `a` was never deselected, so it takes over again; above, it had been deselected before
  // `b`, and the empty point followed.
  EXPECT_EQ(selection.Current.Value(), a) << "a body on both is still on the first";
}

TEST(KeyedSubjectRegistry, ClearsItsEntriesAndKeepsItsSubscribers) {
  engine::Owner owner;
  KeyedSubjectRegistry<std::string, int> sizes;
  std::vector<int> told;
  sizes.Subject.Subscribe(owner, [&](int size) { told.push_back(size); });
  sizes.Add("lamp", 1);
  sizes.Dispose();
  EXPECT_TRUE(sizes.Entries.empty());
  // The key is free again, and the subscriber from before Dispose hears of the new entry.
  sizes.Add("lamp", 2);
  EXPECT_EQ(told, (std::vector{1, 2}));
}

// A switch, a number and a text that show the same value.
TEST(NumberField, PublishesAndReceivesChanges) {
  engine::Owner owner;
  NumberField field("2.5");
  const auto exact = BindNumber<float>(owner, field);
  const auto whole = BindNumber<int>(owner, field);
  const auto isOn = BindNumber<bool>(owner, field);
  EXPECT_EQ(exact->Value(), 2.5f);
  EXPECT_EQ(whole->Value(), 2);
  // On means that the integer form is not 0, which is 2 here; a field with "0.3" would be off.
  EXPECT_TRUE(isOn->Value());

  // Writes the field, whose Changed then updates the other two values.
  whole->Set(7);
  EXPECT_EQ(field.Text(), "7");
  EXPECT_EQ(exact->Value(), 7);
  exact->Set(4.5f);
  // The integer follows as 4 but does not write it back, since the field already reads as 4 for an
  // int.
  EXPECT_EQ(whole->Value(), 4);
  EXPECT_EQ(field.Text(), "4.5") << "the others lose nothing";
  // Writes 0 to the field, because 4.5 counted as on until now.
  isOn->Set(false);
  EXPECT_EQ(whole->Value(), 0);
  field.SetText("many");
  EXPECT_EQ(field.FloatValue(), 0);
}

}  // namespace
}  // namespace foundation
