#include "engine/streams/task.h"

#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace engine {
namespace {

void MoveAll(Link& from, Link& to) {
  while (!from.IsAlone()) from.Next()->JoinBefore(to);
}

}  // namespace

Outcome::~Outcome() {
  if (error && !isSeen) Log::Exception(error, "task");
}

void Outcome::Finish() {
  const Running running;
  isDone = true;
  Link due;
  MoveAll(awaiters, due);
  Routine::ResumeAll(due);
}

void Routine::Start(std::coroutine_handle<> frame) {
  const Running running;
  _frame = frame;
  Link due;
  Resume(due);
  ResumeAll(due);
}

// The only way into a coroutine. Its awaiters are resumed from the list, not here, so that long chains need no stack.
void Routine::Resume(Link& due) {
  _isRunning = true;
  if (!HasEnded()) _frame.resume();
  _isRunning = false;
  if (HasEnded() || _frame.done()) Close(due);  // a task that has ended itself is now at its next wait
}

void Routine::ResumeAll(Link& due) {
  while (!due.IsAlone()) {
    auto* wait = static_cast<Wait*>(due.Next());
    wait->Leave();
    wait->_routine->Resume(due);
  }
}

void Routine::OnEnd() {
  if (!_isRunning) Close(Wait::ForNextStep());
}

void Routine::Close(Link& due) {
  _isRunning = true;  // the destructors of its locals may end its owner
  const auto outcome = std::move(_outcome);
  if (!_frame.done()) outcome->error = std::make_exception_ptr(CancelledError("task: its owner has ended"));
  _frame.destroy();  // *this is gone
  outcome->isDone = true;
  MoveAll(outcome->awaiters, due);
}

Link& Wait::ForNextStep() {
  static Link* const ring = new Link;  // never destroyed: tasks may outlast it at exit
  return *ring;
}

Link& Wait::ForEndOfFrame() {
  static Link* const ring = new Link;
  return *ring;
}

bool Wait::Begin(Routine& routine) {
  _routine = &routine;
  const bool isOver = !routine.HasEnded() && IsOver();
  if (routine.HasEnded()) return true;  // stays suspended
  if (!isOver) JoinBefore(_ring);
  return !isOver;
}

void Wait::RunThrough(Link& ring) {
  Link asked;
  MoveAll(ring, asked);
  while (!asked.IsAlone()) {
    const Running running;
    auto* wait = static_cast<Wait*>(asked.Next());
    Routine& routine = *wait->_routine;
    wait->JoinBefore(ring);
    routine._isRunning = true;  // checking may end its owner
    const bool isOver = wait->IsOver();
    routine._isRunning = false;
    if (!isOver && !routine.HasEnded()) continue;
    Link due;
    wait->JoinBefore(due);
    Routine::ResumeAll(due);
  }
}

void Wait::StopAll() {
  for (Link* ring : {&ForEndOfFrame(), &ForNextStep()}) {
    while (!ring->IsAlone()) static_cast<Wait*>(ring->Next())->_routine->End();
  }
}

}  // namespace engine
