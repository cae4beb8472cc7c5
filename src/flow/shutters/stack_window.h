// A window that covers the screen while something changes behind it, as the window stack sees it.
#pragma once

#include "engine/streams/property.h"
#include "engine/streams/task.h"

namespace flow {

enum class StackWindowState { Hidden, Showing, Shown, Hiding };

class IStackWindow {
 public:
  virtual ~IStackWindow() = default;

  virtual const engine::ReadOnlyProperty<StackWindowState>& State() const = 0;

  // Done when the window has come to rest; `atOnce` skips motion and sound.
  virtual engine::Task<> ShowAsync(bool atOnce) = 0;
  virtual engine::Task<> HideAsync(bool atOnce) = 0;
};

}  // namespace flow
