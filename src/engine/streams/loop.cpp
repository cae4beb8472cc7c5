/*
 * Runs the steps of a frame by passing them on to the worker jobs, alarms and waiting tasks, and
 * holds the three subjects, which are created at their first use.
 */
#include "engine/streams/loop.h"

#include "engine/base/clock.h"
#include "engine/streams/alarm.h"
#include "engine/streams/subject.h"
#include "engine/streams/task.h"
#include "engine/streams/worker.h"

namespace engine {
namespace {

void DropSubscribers(Subject<Unit>& subject) { static_cast<Source*>(subject.GetFeed())->Drop(); }

}  // namespace

// Never destroyed: subscribers may outlive them at exit.
Subject<Unit>& Loop::FixedUpdated() {
  static auto* const subject = new Subject<Unit>;
  return *subject;
}

Subject<Unit>& Loop::Updated() {
  static auto* const subject = new Subject<Unit>;
  return *subject;
}

Subject<Unit>& Loop::LateUpdated() {
  static auto* const subject = new Subject<Unit>;
  return *subject;
}

void Loop::RunWorkerResults() {
  constexpr int SlowFrames = 16;
  // While Clock::IsSlow() holds, results wait for a frame whose number is a multiple of 16.
  if (!Clock::IsSlow() || Clock::FrameCount() % SlowFrames == 0) WorkerJob::DeliverFinished();
}

void Loop::RunTimers() {
  Alarm::RingDue();
  Wait::RunThrough(Wait::ForNextStep());
}

void Loop::RunEndOfFrame() { Wait::RunThrough(Wait::ForEndOfFrame()); }

void Loop::WaitForWorkers() { WorkerJob::WaitForAll(); }

void Loop::Reset() {
  WorkerJob::WaitAsAtExit();
  // Results come first, since their handlers may start tasks or alarms, which the next lines then
  // stop.
  WorkerJob::DeliverFinished();
  Wait::StopAll();
  Alarm::StopAll();
  for (auto* subject : {&FixedUpdated(), &Updated(), &LateUpdated()}) DropSubscribers(*subject);
}

}  // namespace engine
