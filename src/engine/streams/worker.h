// Runs slow work on another thread, so that it does not hold up a frame. The result is delivered on the main thread;
// the job finishes even if its result is no longer needed.
//
//   const std::string text = co_await OnWorker([path] { return ReadFile(path); });
//
// The function must work on copies, and not access the state of the game.
//
// At exit the program waits for its workers, so that files are written to the end. Network requests are not worth that
// wait: OnWorker([...] { ... }, AtExit::Drop).
#pragma once

#include "engine/streams/task.h"

namespace engine {

enum class AtExit { Finish, Drop };

class WorkerJob {
 public:
  virtual ~WorkerJob() = default;
  virtual void Work() = 0;     // on the other thread
  virtual void Deliver() = 0;  // on the main thread

  static void Start(std::unique_ptr<WorkerJob> job, AtExit atExit);
  static void DeliverFinished();
  static void WaitForAll();    // until every job has done its work; delivers nothing
  static void WaitAsAtExit();  // the same, except for jobs that may be dropped
};

template <class F>
auto OnWorker(F work, AtExit atExit = AtExit::Finish) {
  using T = std::invoke_result_t<F&>;
  struct Job final : WorkerJob {
    explicit Job(F f) : work(std::move(f)) {}
    void Work() override {
      try {
        if constexpr (std::is_void_v<T>) {
          work();
        } else {
          outcome->value.emplace(work());
        }
      } catch (...) {
        outcome->error = std::current_exception();
      }
    }
    void Deliver() override { outcome->Finish(); }
    F work;
    std::shared_ptr<OutcomeOf<T>> outcome = std::make_shared<OutcomeOf<T>>();
  };
  auto job = std::make_unique<Job>(std::move(work));
  Task<T> task(job->outcome);
  WorkerJob::Start(std::move(job), atExit);
  return task;
}

}  // namespace engine
