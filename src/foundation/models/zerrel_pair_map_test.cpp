/*
 * Checks that answers reach a requester whether they come before or after it subscribes. Listen
 * writes what an item delivers into `heard`: values as text, then "error" or "end". Ask covers the
 * other way to wait, with co_await.
 */
#include "foundation/models/zerrel_pair_map.h"

#include <gmock/gmock.h>

#include "engine/streams/frames_for_test.h"
#include "engine/streams/waits.h"

namespace foundation {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

using Item = ZerrelPairItem<std::string, int>;

struct ZerrelPairMapTest : FramesTest {
  void Listen(const Item& item, Owner& listener) {
    item.Subscribe(
        listener, [this](int answer) { heard.push_back(std::to_string(answer)); },
        [this](const std::exception_ptr&) { heard.emplace_back("error"); }, [this] { heard.emplace_back("end"); });
  }

  ZerrelPairMap<std::string, int> questions;
  std::vector<std::string> heard;
  Owner owner;
};

Task<> Ask(Owner&, Item question, int& answer) { answer = co_await question; }

TEST_F(ZerrelPairMapTest, AnImmediateAnswerReachesTheRequester) {
  questions.Subscribe(owner, [](const Item& item) {
    item.Publish(static_cast<int>(item.GetRequest().size()));
    item.Complete();
  });
  // The subscriber answers inside Add, before Listen runs. The item keeps the 4 and its
  // completion, and hands both over here.
  Listen(questions.Add("four"), owner);
  EXPECT_THAT(heard, ElementsAre("4", "end"));

  int answer = 0;
  engine::Run(Ask(owner, questions.Add("seventh"), answer));
  EXPECT_EQ(answer, 7);
}

TEST_F(ZerrelPairMapTest, KeepsOnlyValuesThatNobodyReceived) {
  const Item item = questions.Add("?");
  Owner first, second;
  // Nobody listens yet, so 1 is kept for `first`. It is removed on delivery, and 2 goes straight
  // to `first`, so `second` hears neither.
  item.Publish(1);
  Listen(item, first);
  item.Publish(2);
  Listen(item, second);
  EXPECT_THAT(std::exchange(heard, {}), ElementsAre("1", "2"));
  EXPECT_FALSE(item.IsCancelled());

  // One listener leaving is enough to cancel, though `second` still listens.
  first.End();
  EXPECT_TRUE(item.IsCancelled());
  second.End();
  // Without listeners the 3 is kept again, and the error waits behind it.
  item.Publish(3);
  item.Fail(std::make_exception_ptr(Error("no")));
  EXPECT_THAT(heard, IsEmpty());
  Listen(item, owner);
  EXPECT_THAT(heard, ElementsAre("3", "error"));
}

}  // namespace
}  // namespace foundation
