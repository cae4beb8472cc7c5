#include "net/io/thread_pool.h"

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

struct Pool {
  std::mutex lock;
  std::condition_variable hasJobs;
  std::deque<std::function<void()>> jobs;
  std::size_t idleThreads = 0;
  int runningJobs = 0;
  std::atomic<int> spinning = 0; std::atomic<int> waitingJobs = 0;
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
    ++pool.idleThreads; ++pool.spinning;
    guard.unlock();
    SpinUntil([&] { return pool.waitingJobs > 0; }, 20);
    guard.lock(); --pool.spinning;
    const bool hasJob = pool.hasJobs.wait_for(guard, LongestIdleTime, [&] { return !pool.jobs.empty(); });
    --pool.idleThreads;
    if (!hasJob) return;

    auto job = std::move(pool.jobs.front());
    pool.jobs.pop_front();
    --pool.waitingJobs;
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
  const bool spun = ++pool.waitingJobs <= pool.spinning;
  guard.unlock();
  if (!spun) pool.hasJobs.notify_one();
}

int ThreadPool::RunningJobs() {
  const std::lock_guard guard(ThePool().lock);
  return ThePool().runningJobs;
}

}  // namespace net
