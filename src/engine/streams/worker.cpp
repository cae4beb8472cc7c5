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
  int finishing = 0;  // those of them that the program waits for at exit

  void Wait(const int& count) {
    std::unique_lock lock(mutex);
    isIdle.wait(lock, [&] { return count == 0; });
  }
};

Workers& All() {
  static Workers* const workers = [] {
    std::atexit(WorkerJob::WaitAsAtExit);
    return new Workers;  // never destroyed: threads may still be leaving it at exit
  }();
  return *workers;
}

}  // namespace

// One thread per job: there are few, and a pool full of waiting jobs would hang the game.
void WorkerJob::Start(std::unique_ptr<WorkerJob> job, AtExit atExit) {
  Workers& workers = All();
  const std::lock_guard lock(workers.mutex);
  const int finishing = atExit == AtExit::Finish ? 1 : 0;
  std::thread thread([&workers, finishing, job = std::move(job)]() mutable {
    job->Work();
    const std::lock_guard lock(workers.mutex);
    workers.finished.push_back(std::move(job));
    --workers.busy;
    workers.finishing -= finishing;
    workers.isIdle.notify_all();
  });
  ++workers.busy;
  workers.finishing += finishing;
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

void WorkerJob::WaitForAll() { All().Wait(All().busy); }
void WorkerJob::WaitAsAtExit() { All().Wait(All().finishing); }

}  // namespace engine
