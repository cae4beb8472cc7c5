/*
 * Checks what subscribers of properties, held values, constants and commands receive, and what
 * still works once an owner or the object itself is gone. Handlers record into vectors or strings,
 * so a repeated, missing or misplaced value fails the comparison. Where something has to end in
 * the middle of a test, it sits in a unique_ptr that is reset at that point.
 */
#include "engine/streams/property.h"

#include <gmock/gmock.h>

#include <limits>
#include <memory>
#include <string>

#include "engine/base/errors.h"
#include "engine/streams/combine.h"
#include "engine/streams/command.h"
#include "engine/streams/subject.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Changes() leaves out the starting value, so the result counts only the calls to Set that
// published.
template <class T>
int CountChanges(T from, std::initializer_list<T> values) {
  Property<T> property(from);
  Owner owner;
  int count = 0;
  property.Changes().Subscribe(owner, [&] { ++count; });
  for (const T& value : values) property.Set(value);
  return count;
}

TEST(Property, ReplaysItsValueAndPublishesChangesOnly) {
  Property<int> property{1};
  Owner owner;
  std::vector<int> all, later;
  property.Subscribe(owner, [&](int n) { all.push_back(n); });
  property.Changes().Subscribe(owner, [&](int n) { later.push_back(n); });
  for (const int n : {1, 2, 2, 3}) property.Set(n);
  EXPECT_THAT(all, ElementsAre(1, 2, 3));
  EXPECT_THAT(later, ElementsAre(2, 3));
}

TEST(Property, ComparesValuesExactly) {
  constexpr float nan = std::numeric_limits<float>::quiet_NaN();
  // One, not two: the second NaN counts as the same, although NaN == NaN is false.
  EXPECT_EQ(CountChanges<float>(0, {nan, nan}), 1);
  EXPECT_EQ(CountChanges<Vec2>({1, 1}, {{1.000001f, 1}}), 1) << "nearly equal is not the same";
  EXPECT_EQ(CountChanges<std::vector<int>>({1}, {{1}}), 1) << "another list";
}

TEST(Property, AllSubscribersGetTheLastValueWhenAHandlerSetsItAgain) {
  Property<std::string> property;
  Owner owner;
  std::vector<std::string> first, second;
  property.Changes().Subscribe(owner, [&](const std::string& text) {
    if (text == "a") property.Set("b");
    first.push_back(text);
  });
  property.Changes().Subscribe(owner, [&](const std::string& text) { second.push_back(text); });
  property.Set("a");
  // The inner Set finishes before the outer handler records, hence "b" before "a". The outer round
  // then stops, so the second subscriber gets no outdated "a".
  EXPECT_THAT(first, ElementsAre("b", "a"));
  EXPECT_THAT(second, ElementsAre("b"));
}

TEST(Property, ASetInsideTheReplayReachesTheNewSubscriber) {
  Property<int> property{1};
  Owner owner;
  std::vector<int> heard;
  property.Subscribe(owner, [&](int n) {
    heard.push_back(n);
    // The handler runs again for this 2 and sets 2 once more, which changes nothing and so ends
    // the recursion.
    property.Set(2);
  });
  EXPECT_THAT(heard, ElementsAre(1, 2));
}

TEST(Property, CanFollowAStream) {
  Subject<int> source;
  auto property = std::make_unique<Property<int>>();
  Owner owner;
  property->Follow(owner, source);
  source.Publish(3);
  EXPECT_EQ(property->Value(), 3);
  property.reset();
  // The subscription belongs to `owner` and still writes into the value, which outlives the
  // property. A followed source does not finish the property, so its failure goes back to the
  // publisher.
  source.Publish(4);
  EXPECT_THROW(source.Fail(std::make_exception_ptr(IoError("broken"))), IoError);
}

TEST(Held, IsSilentUntilItsSourceEmitsAndKeepsTheLastValue) {
  Subject<int> source;
  auto model = std::make_unique<Owner>();
  const Held<int> held(*model, source), begun(*model, source, 7);
  Owner owner;
  std::vector<int> heard;
  held.Subscribe(owner, [&](int n) { heard.push_back(n); });
  EXPECT_EQ(held.Value(), 0);
  EXPECT_EQ(begun.Value(), 7);
  EXPECT_THAT(heard, IsEmpty());
  // The first 0 is published although Value() already gave 0, because no value had been set yet;
  // the second is a repeat.
  for (const int n : {0, 0, 1}) source.Publish(n);
  EXPECT_THAT(heard, ElementsAre(0, 1));
  model.reset();
  source.Publish(2);
  EXPECT_EQ(held.Value(), 1);
}

TEST(Held, PassesAnErrorToItsSubscribersOrElseToThePublisher) {
  Subject<int> source;
  Owner owner;
  const Held<int> held(owner, source.Do([] { throw IoError("broken"); }));
  EXPECT_THROW(source.Publish(1), IoError) << "nobody else would receive it";
  std::string heard;
  // The error finished the property before it was thrown to the publisher, so a late subscriber
  // still receives it.
  held.Subscribe(owner, [] {}, [&](const std::exception_ptr& error) { heard = Describe(error); });
  EXPECT_EQ(heard, "broken");
}

TEST(ConstantProperty, PublishesItsValueThenCompletes) {
  std::string heard;
  Owner owner;
  // The ConstantProperty is gone after this line; the copied handle keeps its value readable.
  const ReadOnlyProperty<int> zero = ConstantProperty<int>(0);
  zero.Subscribe(owner, [&](int n) { heard += std::to_string(n); }, [](const auto&) {}, [&] { heard += "."; });
  EXPECT_EQ(heard, "0.");
}

TEST(Command, ExecutesOnlyWhenItCan) {
  Property<bool> hasShovel{false};
  Command<int> dig{hasShovel};
  Owner owner;
  std::vector<int> dug;
  dig.Subscribe(owner, [&](int depth) { dug.push_back(depth); });
  EXPECT_FALSE(dig.Execute(1)) << "the source overrides the initial value at once";
  // Gets through although the command cannot execute at this point.
  dig.ForceExecute(2);
  hasShovel.Set(true);
  EXPECT_TRUE(dig.CanExecute().Value());
  EXPECT_TRUE(dig.Execute(3));
  EXPECT_THAT(dug, ElementsAre(2, 3));
  EXPECT_TRUE(Command<>().Execute());
}

TEST(Command, ExecutesWithTheValuesOfAStream) {
  Property<bool> canDig{false};
  auto dig = std::make_unique<Command<int>>(canDig);
  Subject<int> depths;
  Owner owner;
  std::vector<int> dug;
  dig->Subscribe(owner, [&](int depth) { dug.push_back(depth); });
  dig->Follow(owner, depths);
  depths.Publish(1);
  canDig.Set(true);
  depths.Publish(2);
  dig.reset();
  depths.Publish(3);
  EXPECT_THAT(dug, ElementsAre(2));
}

}  // namespace
}  // namespace engine
