// The parts of the frame loop for streams, timers and tasks. Each function belongs to one step of the frame; the Stage
// calls them (engine/objects/stage.h).
#pragma once

namespace engine {

struct Unit;
template <class T>
class Subject;  // subject.h

class Loop {
 public:
  // Published by the frame loop at the end of the matching step, after the components' own callbacks.
  static Subject<Unit>& FixedUpdated();
  static Subject<Unit>& Updated();
  static Subject<Unit>& LateUpdated();

  static void RunWorkerResults();  // at the start of a frame: delivers the results of worker jobs
  static void RunTimers();         // due timers by due time, then by age; then waiting tasks
  static void RunEndOfFrame();     // tasks that wait for the end of the frame

  // For tests.
  static void WaitForWorkers();  // until all jobs are done; RunWorkerResults then delivers them
  static void Reset();           // drops all timers, tasks and subscribers that are left
};

}  // namespace engine
