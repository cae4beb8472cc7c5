#include "engine/streams/worker.h"

#include <condition_variable>
#include <cstdlib>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {
namespace {

struct Workers {
  std::mutex mutex;
  std::condition_variable isIdle;
  std::vector<std::unique_ptr<WorkerJob>> finished;
  int busy = 0;
};

Workers& All() {
  static Workers* const workers = [] {
    std::atexit(WorkerJob::WaitForAll);  // a file that is being written gets written
    return new Workers;                  // never destroyed: threads may still be leaving it at exit
  }();
  return *workers;
}

}  // namespace

// A thread for each job: jobs are few, and a pool that is full of waiting ones would hang the game.
void WorkerJob::Start(std::unique_ptr<WorkerJob> job) {
  Workers& workers = All();
  const std::lock_guard lock(workers.mutex);
  std::thread thread([&workers, job = std::move(job)]() mutable {
    job->Work();
    const std::lock_guard lock(workers.mutex);
    workers.finished.push_back(std::move(job));
    if (--workers.busy == 0) workers.isIdle.notify_all();
  });
  ++workers.busy;
  thread.detach();
}

void WorkerJob::DeliverFinished() {
  std::vector<std::unique_ptr<WorkerJob>> finished;
  {
    const std::lock_guard lock(All().mutex);
    finished.swap(All().finished);
  }
  for (const auto& job : finished) job->Deliver();
}

void WorkerJob::WaitForAll() {
  std::unique_lock lock(All().mutex);
  All().isIdle.wait(lock, [] { return All().busy == 0; });
}

}  // namespace engine
