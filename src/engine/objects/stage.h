// The running program: the clock, the scenes, the systems, and the frame loop that drives them. There is one at a time.
//
// A frame
//   1. results of workers, input, pause and quit events, a due scene load
//   2. for each fixed step: fixed callbacks, fixed stream, physics, contact messages
//   3. update callbacks in order of creation, update stream
//   4. due timers, then waiting tasks
//   5. animators, then tweens
//   6. late callbacks, late stream
//   7. destruction of marked objects
//   8. layout, drawing, end-of-frame waits, destruction again
// Start runs before 2, 3 and 6, for components that have woken since.
//
// Tests step it by hand, and nothing sleeps:
//
//   Stage stage;
//   auto& door = GameObject::Create("door").Add<Door>();
//   door.Open();
//   stage.Step(0.5f);
//   EXPECT_TRUE(door.IsOpen());
#pragma once

#include <memory>

namespace engine {

template <class T>
class Subject;
struct Unit;

class Stage {
 public:
  enum class Time { ByHand, Real };

  explicit Stage(Time time = Time::ByHand);
  ~Stage();  // quits, unless it already has
  Stage(const Stage&) = delete;

  static constexpr float FixedStep = 0.02f;
  static constexpr int MaxFixedSteps = 10;  // per frame; physics skips the rest of its time

  // Runs one frame. Without a screen, or with `isSeen` false, nothing is drawn.
  void Step(float seconds = 1 / 60.f, bool isSeen = true);
  void Steps(int count, float seconds = 1 / 60.f);

  // Announces the end, so that pending saves are written, destroys all objects, then ends the services.
  void Quit();
  static Subject<Unit>& Quitting();
  static Subject<Unit>& ObjectsGone();
  static void RequestQuit();  // ends the program after this frame
  static bool IsQuitRequested();

 private:
  void RunFixedSteps();

  struct Systems;
  std::unique_ptr<Systems> _systems;
  double _fixedTime;
  double _unsteppedTime = 0;
  bool _hasQuit = false;
};

}  // namespace engine
