#include "net/io/thread_pool.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <system_error>
#include <thread>

#include "net/io/settings.h"
#include "net/io/sync.h"

namespace net {
namespace {

constexpr std::chrono::seconds MaxIdleTime(20);
constexpr std::chrono::microseconds MaxWatch(20);

struct Pool {
  std::mutex lock;
  std::condition_variable hasJobs;
  std::deque<std::function<void()>> jobs;
  std::atomic<std::size_t> jobCount = 0;  // jobs.size(), readable without the lock
  std::size_t idleThreads = 0;
  std::size_t watchingThreads = 0;  // idle, but still spinning
  std::size_t missingThreads = 0;   // needed, but refused by the system
  int runningJobs = 0;

  bool StartThread();
  void Add(std::function<void()> job, std::unique_lock<std::mutex>& guard);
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
    SpinUntil([&] { return pool.jobCount > 0; }, MaxWatch);
    guard.lock();
    --pool.watchingThreads;
    const bool hasJob = pool.hasJobs.wait_for(guard, MaxIdleTime, [&] { return !pool.jobs.empty(); });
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

// False if the system refuses to create a thread.
bool Pool::StartThread() {
  try {
    std::thread(WorkUntilIdle).detach();
    return true;
  } catch (const std::system_error&) {
    return false;
  }
}

void Pool::Add(std::function<void()> job, std::unique_lock<std::mutex>& guard) {
  jobs.push_back(std::move(job));
  ++runningJobs;
  const bool isSeen = ++jobCount <= watchingThreads;
  guard.unlock();  // before notifying, or the woken thread would wait for the lock
  if (!isSeen) hasJobs.notify_one();
}

}  // namespace

bool ThreadPool::TryRun(std::function<void()> job) {
  Pool& pool = ThePool();
  std::unique_lock guard(pool.lock);
  // Threads that were woken but have not taken their job yet still count as idle, and their jobs still count as
  // waiting.
  if (pool.jobs.size() >= pool.idleThreads && !pool.StartThread()) return false;
  pool.Add(std::move(job), guard);
  return true;
}

void ThreadPool::Run(std::function<void()> job) {
  Pool& pool = ThePool();
  std::unique_lock guard(pool.lock);
  if (pool.jobs.size() >= pool.idleThreads && !pool.StartThread()) ++pool.missingThreads;
  pool.Add(std::move(job), guard);
}

void ThreadPool::StartMissing() {
  Pool& pool = ThePool();
  const std::lock_guard guard(pool.lock);
  if (pool.jobs.empty()) pool.missingThreads = 0;  // other threads have run them in the meantime
  while (pool.missingThreads > 0 && pool.StartThread()) --pool.missingThreads;
}

int ThreadPool::RunningJobs() {
  const std::lock_guard guard(ThePool().lock);
  return ThePool().runningJobs;
}

}  // namespace net
