// Runs jobs that may block for minutes. A job never waits for another: where no thread is free, a new one starts.
//
//   ThreadPool::Run([connection] { connection->Work(); });   // the job holds what it uses
//
// Only where the system gives no more threads does a job wait, until one is free or can be started.
// Threads end when they had nothing to do for a while; the process may end while some still run.
#pragma once

#include <functional>

namespace net {

class ThreadPool {
 public:
  static void Run(std::function<void()> job);     // what the job throws is logged
  static bool TryRun(std::function<void()> job);  // false, and nothing runs, where it would have to wait
  static void StartMissing();                     // for the library's update: tries again to start threads
  static int RunningJobs();
};

}  // namespace net
