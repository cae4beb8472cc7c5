/*
 * Tests the pool from outside: jobs report through events, and the tests wait for most of these
 * with a limit. The whole process shares one pool, so the tests that need it without threads, or
 * that exit while it works, run in a process of their own.
 */
#include "net/io/thread_pool.h"

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <future>
#include <thread>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "net/io/buffer_pool.h"
#include "net/io/testing.h"

namespace net {
namespace {

constexpr std::chrono::seconds Long(20);

class Event {
 public:
  // Works once: a second set_value would throw, so only one of several jobs may call it.
  void Set() { _promise.set_value(); }
  bool Wait(std::chrono::milliseconds limit = Long) { return _set.wait_for(limit) == std::future_status::ready; }

 private:
  std::promise<void> _promise;
  std::future<void> _set = _promise.get_future();
};

TEST(ThreadPool, AJobNeverWaitsForOthersToEnd) {
  constexpr int Count = 100;
  Event allStarted, allEnded;
  std::atomic<int> started = 0, ended = 0;
  std::atomic<bool> mayEnd = false;
  for (int i = 0; i < Count; ++i) {
    ThreadPool::Run([&] {
      if (++started == Count) allStarted.Set();
      mayEnd.wait(false);
      if (++ended == Count) allEnded.Set();
    });
  }
  // No job ends before mayEnd is true, so all 100 can start only if each has its own thread.
  EXPECT_TRUE(allStarted.Wait(Long));
  EXPECT_GE(ThreadPool::RunningJobs(), Count);
  mayEnd = true;
  mayEnd.notify_all();
  EXPECT_TRUE(allEnded.Wait(Long));
}

TEST(ThreadPool, LogsExceptionsOfJobs) {
  engine::LogCapture log;
  ThreadPool::Run([] { throw engine::Error("broken"); });
  while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();
  // A job counts as running until its exception has been logged, so the text is there by now.
  EXPECT_THAT(log.Texts(), testing::ElementsAre(testing::HasSubstr("broken")));
}

// An idle thread would run the job, so this test starts in a new process, which has none.
TEST(ThreadPoolDeathTest, AJobWaitsIfTheSystemHasNoThread) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto run = [] {
    Event hasRun;
    {
      const NoThreads shortage;
      if (ThreadPool::TryRun([] {})) std::exit(1);
      ThreadPool::Run([&] { hasRun.Set(); });
      ThreadPool::StartMissing();
      if (hasRun.Wait(std::chrono::milliseconds(20))) std::exit(2);
    }
    // Run counted one missing thread, which the call above could not start; this one can, and the
    // new thread finds the job in the queue.
    ThreadPool::StartMissing();
    std::exit(hasRun.Wait(Long) ? 0 : 3);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "^$");
}

// As when the user quits while connections are open.
TEST(ThreadPoolDeathTest, TheProcessEndsCleanlyWhileJobsRun) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto quit = [] {
    Event hasStarted;
    ThreadPool::Run([&] {
      hasStarted.Set();
      while (true) BufferPool::Get(1000);
    });
    hasStarted.Wait();
    std::exit(0);
  };
  EXPECT_EXIT(quit(), testing::ExitedWithCode(0), "^$");
}

}  // namespace
}  // namespace net
