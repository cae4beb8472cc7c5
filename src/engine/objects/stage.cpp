/*
 * Owns the systems and drives them through each frame. Registrations collect in one list sorted by
 * rank; the Stage constructor builds a system from each entry and publishes the map that GetSystem
 * searches, so lookups need a living Stage. Step alternates between the object world, the loop's
 * streams and timers, and the systems, with each system call guarded on its own. The destructor
 * quits first, so that objects are gone before the systems are.
 */
#include "engine/objects/stage.h"

#include <fmt/format.h>

#include <algorithm>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/objects/object_world.h"
#include "engine/objects/system.h"
#include "engine/streams/loop.h"
#include "engine/streams/subject.h"

namespace engine {
namespace {

struct Kind {
  const std::type_info* type;
  SystemRank rank;
  std::unique_ptr<System> (*make)();
};

// A local static, because registrations run while other .cpp files initialise their statics, in no
// defined order; the first to arrive creates the list.
std::vector<Kind>& Kinds() {
  static std::vector<Kind> kinds;
  return kinds;
}

std::unordered_map<std::type_index, System*>* theSystems = nullptr;
bool isQuitRequested = false;

// A system or subscriber that fails is logged; the frame goes on.
template <class F>
void Guard(const char* what, F run) {
  const Running running;
  try {
    run();
  } catch (...) {
    Log::Exception(std::current_exception(), what);
  }
}

}  // namespace

detail::SystemKind::SystemKind(const std::type_info& type, SystemRank rank, std::unique_ptr<System> (*make)()) {
  Kinds().push_back({&type, rank, make});
  // Stable, so that systems of equal rank keep their order of registration.
  std::ranges::stable_sort(Kinds(), {}, &Kind::rank);
}

System& detail::GetSystem(const std::type_info& type) {
  if (!theSystems) throw InvalidOperationError(fmt::format("{} needs a Stage: create one first", TypeName(type)));
  const auto found = theSystems->find(type);
  if (found == theSystems->end()) throw InvalidOperationError(fmt::format("{} is not registered", TypeName(type)));
  return *found->second;
}

struct Stage::Systems {
  ObjectWorld world;
  std::vector<std::unique_ptr<System>> inOrder;
  std::unordered_map<std::type_index, System*> byType;

  template <class F>
  void Each(const char* what, F call) {
    for (auto& system : inOrder) Guard(what, [&] { call(*system); });
  }
};

Stage::Stage(Time time) {
  if (time == Time::ByHand) Clock::Freeze();
  _fixedTime = Clock::GameTime();
  isQuitRequested = false;
  _systems = std::make_unique<Systems>();
  theSystems = &_systems->byType;
  for (auto& kind : Kinds()) {
    _systems->inOrder.push_back(kind.make());
    // Entered only once its constructor has returned: while being built, a system can look up
    // those built before it, but not itself or later ones.
    _systems->byType[*kind.type] = _systems->inOrder.back().get();
  }
}

Stage::~Stage() {
  Quit();
  while (!_systems->inOrder.empty()) _systems->inOrder.pop_back();
  // Cleared only now, so that a system's destructor can still look up those of lower rank.
  theSystems = nullptr;
  _systems.reset();
  Loop::Reset();
  Clock::Unfreeze();
}

void Stage::Step(float seconds, bool isSeen) {
  auto& world = _systems->world;
  Clock::BeginFrame(seconds);

  Loop::RunWorkerResults();
  _systems->Each("reading input", [](System& s) { s.ReadInput(); });
  world.RunDueLoad([&] { _systems->Each("unloading a scene", [](System& s) { s.OnSceneUnloaded(); }); });

  world.RunStarts();
  RunFixedSteps();

  world.RunStarts();
  world.RunUpdates();
  Loop::Updated().PublishGuarded("update stream");
  Loop::RunTimers();
  _systems->Each("animation", [](System& s) { s.Animate(); });

  world.RunStarts();
  world.RunLateUpdates();
  Loop::LateUpdated().PublishGuarded("late update stream");
  // Before layout and drawing, so that neither meets an object marked during the updates; the
  // second call takes those marked since.
  world.DestroyDoomed();

  _systems->Each("layout", [](System& s) { s.Layout(); });
  if (isSeen) _systems->Each("drawing", [](System& s) { s.Draw(); });
  Loop::RunEndOfFrame();
  world.DestroyDoomed();
}

void Stage::RunFixedSteps() {
  // Frame times are rounded: a frame of exactly two steps must not run one.
  constexpr double Tolerance = 1e-6;
  _unsteppedTime += Clock::GameDelta();
  // With steps of 0.02, a first frame of 0.05 seconds runs two and carries 0.01 over to the next.
  for (int i = 0; i < MaxFixedSteps && _unsteppedTime + Tolerance >= FixedStep; ++i) {
    _unsteppedTime -= FixedStep;
    _fixedTime += FixedStep;
    Clock::BeginFixedStep(_fixedTime, FixedStep);
    _systems->world.RunFixedUpdates();
    Loop::FixedUpdated().PublishGuarded("fixed update stream");
    _systems->Each("physics", [](System& s) { s.PhysicsStep(FixedStep); });
    Clock::EndFixedStep();
  }
  // True only when the limit was hit. A frame of 0.5 seconds runs 10 steps, which use 0.2; the
  // other 0.3 are dropped and fixed time jumps to game time, so that one slow frame does not
  // burden the next.
  if (_unsteppedTime + Tolerance >= FixedStep) {
    _fixedTime = Clock::GameTime();
    _unsteppedTime = 0;
  }
}

void Stage::Steps(int count, float seconds) {
  for (int i = 0; i < count; ++i) Step(seconds);
}

void Stage::Quit() {
  // The destructor calls this too, so only the first call may act.
  if (std::exchange(_hasQuit, true)) return;
  Quitting().PublishGuarded("quitting");
  _systems->world.DestroyAll();
  ObjectsGone().PublishGuarded("ending services");
}

Subject<Unit>& Stage::Quitting() {
  static Subject<Unit> subject;
  return subject;
}

Subject<Unit>& Stage::ObjectsGone() {
  static Subject<Unit> subject;
  return subject;
}

void Stage::RequestQuit() { isQuitRequested = true; }
bool Stage::IsQuitRequested() { return isQuitRequested; }

}  // namespace engine
