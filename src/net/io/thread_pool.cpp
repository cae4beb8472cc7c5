#include "net/io/thread_pool.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "net/io/settings.h"
#include "net/io/sync.h"

namespace net {
namespace {

constexpr std::chrono::seconds LongestIdleTime(20);
constexpr std::chrono::microseconds LongestWatch(20);

struct Pool {
  std::mutex lock;
  std::condition_variable hasJobs;
  std::deque<std::function<void()>> jobs;
  std::atomic<std::size_t> jobCount = 0;  // the same, for a look without the lock
  std::size_t idleThreads = 0;
  std::size_t watchingThreads = 0;  // idle, but still awake
  int runningJobs = 0;
};

// Never destroyed: its threads outlive main.
Pool& ThePool() {
  static auto* pool = new Pool;
  return *pool;
}

void RunJob(std::function<void()> job) {
  try {
    job();
  } catch (...) {
    HttpSettings::GetLogger()->Exception("ThreadPool", "a job failed", std::current_exception());
  }
}

void WorkUntilIdle() {
  Pool& pool = ThePool();
  std::unique_lock guard(pool.lock);
  while (true) {
    ++pool.idleThreads;
    ++pool.watchingThreads;
    guard.unlock();
    SpinUntil([&] { return pool.jobCount > 0; }, LongestWatch);
    guard.lock();
    --pool.watchingThreads;
    const bool hasJob = pool.hasJobs.wait_for(guard, LongestIdleTime, [&] { return !pool.jobs.empty(); });
    --pool.idleThreads;
    if (!hasJob) return;

    auto job = std::move(pool.jobs.front());
    pool.jobs.pop_front();
    --pool.jobCount;
    guard.unlock();
    RunJob(std::move(job));
    guard.lock();
    --pool.runningJobs;
  }
}

}  // namespace

void ThreadPool::Run(std::function<void()> job) {
  Pool& pool = ThePool();
  std::unique_lock guard(pool.lock);
  // Threads that were woken but have not taken their job yet still count as idle, and so do those jobs as waiting.
  if (pool.jobs.size() >= pool.idleThreads) std::thread(WorkUntilIdle).detach();
  pool.jobs.push_back(std::move(job));
  ++pool.runningJobs;
  const bool isSeen = ++pool.jobCount <= pool.watchingThreads;
  guard.unlock();  // first, or who is woken would wait for the lock
  if (!isSeen) pool.hasJobs.notify_one();
}

int ThreadPool::RunningJobs() {
  const std::lock_guard guard(ThePool().lock);
  return ThePool().runningJobs;
}

}  // namespace net
