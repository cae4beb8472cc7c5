// A shutter that moves when the test says so.
#pragma once

#include "engine/streams/waits.h"
#include "flow/shutters/stack_window.h"

namespace flow {

// A window without an animator: a call sets Showing or Hiding immediately, then stays suspended
// until isMoved is published, and only then sets Shown or Hidden. A test can thus check the states
// in between. Both methods ignore their argument.
struct TestShutter final : engine::Owner, IStackWindow {
  ~TestShutter() override { End(); }
  const engine::ReadOnlyProperty<StackWindowState>& State() const override { return state; }
  engine::Task<> ShowAsync(bool) override {
    state.Set(StackWindowState::Showing);
    co_await isMoved.Take(1);
    state.Set(StackWindowState::Shown);
  }
  engine::Task<> HideAsync(bool) override {
    state.Set(StackWindowState::Hiding);
    co_await isMoved.Take(1);
    state.Set(StackWindowState::Hidden);
  }

  engine::Property<StackWindowState> state;
  engine::Subject<engine::Unit> isMoved;
};

}  // namespace flow
