// Runs jobs that may block for minutes. Jobs never wait for each other: if no thread is idle, a new one is started.
//
//   ThreadPool::Run([connection] { connection->Work(); });   // the job holds what it uses
//
// If the system refuses to create a thread, the job waits until one becomes idle or can be created. Idle threads end
// after a while. The process may exit while some are still running.
#pragma once

#include <functional>

namespace net {

class ThreadPool {
 public:
  static void Run(std::function<void()> job);     // exceptions are logged
  static bool TryRun(std::function<void()> job);  // false, without running the job, if it would have to wait
  static void StartMissing();                     // called by the library's update: retries creating threads
  static int RunningJobs();
};

}  // namespace net
