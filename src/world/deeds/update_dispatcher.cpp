/*
 * Starts, ticks and drops behaviours: Register starts one or queues it, Update ticks the active
 * ones and then starts queued ones whose tags are free, and a completed one is removed through its
 * Completed stream. Because starting comes after ticking, a successor starts in the frame in which
 * its predecessor ends, and the busy state, set last, does not drop in between.
 */
#include "world/deeds/update_dispatcher.h"

#include <algorithm>
#include <ranges>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"

namespace world {

REGISTER_COMPONENT(UpdateDispatcher);

void UpdateDispatcher::Construct(FactoryHolder& factories, BehaviourResets& resets) {
  _factories = &factories;
  resets.Scene.Subscribe(*this, [this] { StopAll(); });
  resets.Level.Subscribe(*this, [this] { StopAll(); });
}

void UpdateDispatcher::Register(std::shared_ptr<WorldObjectLogic> logic, RegisterMode mode) {
  if (!logic || logic->HasEnded()) return;
  // Captures a plain pointer, since a shared one would be held by the logic's own stream and keep
  // it alive.
  logic->Completed().Subscribe(*this, [this, done = logic.get()] { Remove(done); });
  if (mode == RegisterMode::Immediate) {
    Begin(logic);
  } else {
    _pending.push_back(std::move(logic));
  }
}

void UpdateDispatcher::Update() {
  // Each may dispose of itself and of others.
  const Logics running = _active;
  for (const auto& logic : std::views::reverse(running)) {
    if (!logic->HasEnded()) logic->Tick(engine::Clock::GameDelta(), engine::Clock::RealDelta());
  }
  // Goes by index, since a behaviour may register or remove others as it starts.
  for (std::size_t i = 0; i < _pending.size();) {
    const auto logic = _pending[i];
    if (CanStart(*logic)) {
      _pending.erase(_pending.begin() + static_cast<std::ptrdiff_t>(i));
      Begin(logic);
    } else {
      ++i;
    }
  }
  _isBusy.Set(!_active.empty());
}

bool UpdateDispatcher::CanStart(const WorldObjectLogic& logic) const {
  return std::ranges::none_of(_active, [&](const auto& other) {
    return std::ranges::find_first_of(logic.Tags, other->Tags) != logic.Tags.end();
  });
}

void UpdateDispatcher::Begin(const std::shared_ptr<WorldObjectLogic>& logic) {
  // Listed before it starts, so that a behaviour that disposes of itself in OnStart is found here
  // and removed.
  _active.push_back(logic);
  logic->Start();
}

void UpdateDispatcher::Remove(const WorldObjectLogic* logic) {
  for (Logics* list : {&_active, &_pending})
    std::erase_if(*list, [&](const auto& other) { return other.get() == logic; });
}

void UpdateDispatcher::StopAll() {
  const Logics running = _active;
  for (const auto& logic : std::views::reverse(running)) logic->Dispose();
  _pending.clear();
}

void UpdateDispatcher::OnDestroy() {
  // Whatever waits for their completion is being destroyed, too.
  for (const auto& logic : _active) logic->End();
}

}  // namespace world
