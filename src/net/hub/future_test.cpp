/*
 * Tests what a future tells the callbacks that are added before and after its end, and which
 * values a circular buffer keeps. Log records the callbacks as texts in the order of their calls,
 * so that one comparison shows which of them ran, when and with what value.
 */
#include "net/hub/future.h"

#include <gmock/gmock.h>

#include <string>

#include "net/hub/circular_buffer.h"

namespace net {
namespace {

using testing::ElementsAre;

const std::exception_ptr Lost = std::make_exception_ptr(engine::IoError("lost"));

// All callbacks of a future, in order.
struct Log : std::vector<std::string> {
  void Listen(FutureHandle<int>& future, const std::string& name) {
    future.OnItem([this, name](int value) { push_back(name + " item " + std::to_string(value)); })
        .OnSuccess([this, name](int value) { push_back(name + " value " + std::to_string(value)); })
        .OnError([this, name](const std::exception_ptr& error) { push_back(name + " " + engine::Describe(error)); });
  }
};

TEST(FutureTest, DeliversItemsAndTheResult) {
  Future<int> future;
  Log log;
  EXPECT_THROW(future.Value(), engine::InvalidOperationError);
  log.Listen(future, "early");
  // The initial value reaches no item callback, so the expected log has no "early item 0".
  future.BeginProcess(0);
  future.AssignItem(1);
  future.AssignValue(2);
  // After the end, only the callback for the actual outcome runs, immediately; the earlier item is
  // not repeated.
  log.Listen(future, "late");
  EXPECT_THAT(log, ElementsAre("early item 1", "early value 2", "late value 2"));
  EXPECT_THROW(future.AssignValue(3), engine::InvalidOperationError);
  EXPECT_THROW(future.Fail(Lost), engine::InvalidOperationError);
  EXPECT_EQ(future.Value(), 2);
}

TEST(FutureTest, DeliversAFailureInsteadOfAResult) {
  Future<int> future;
  Log log;
  log.Listen(future, "early");
  future.BeginProcess(1);
  future.Fail(Lost);
  log.Listen(future, "late");
  EXPECT_THAT(log, ElementsAre("early lost", "late lost"));
  // The failure has also discarded the value 1 from BeginProcess.
  EXPECT_THROW(future.Value(), engine::InvalidOperationError);
  EXPECT_EQ(future.Error(), Lost);
}

TEST(CircularBufferTest, KeepsTheNewestValues) {
  CircularBuffer<int> buffer(5);
  const auto content = [&] {
    std::vector<int> values;
    for (std::size_t i = 0; i < buffer.Count(); ++i) values.push_back(buffer[i]);
    return values;
  };
  for (const int value : {1, 2}) buffer.Add(value);
  EXPECT_THAT(content(), ElementsAre(1, 2));
  for (const int value : {3, 4, 5, 6, 7}) buffer.Add(value);
  // Seven values went into five places, so 1 and 2 are gone and index 0 is the oldest one left, 3.
  EXPECT_THAT(content(), ElementsAre(3, 4, 5, 6, 7));
  EXPECT_THROW(buffer[5], engine::OutOfRangeError);
}

}  // namespace
}  // namespace net
