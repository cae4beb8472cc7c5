// The scenes in which levels are played. Both show the pending level, and are ready when their screen is.
#pragma once

#include "flow/steps/flow_step.h"

namespace flow {

class AreaContext;
class AreaScreenSignals;

class LevelStep : public FlowStep {
 public:
  using ConstructFirst = engine::Classes<FlowStep, LevelStep>;
  void Construct(AreaScreenSignals& screen, AreaContext& areas);

 protected:
  AreaScreenSignals& Screen() const { return *_screen; }
  AreaContext& Areas() const { return *_areas; }

 private:
  engine::Task<> ShowPendingAsync();

  AreaScreenSignals* _screen = nullptr;
  AreaContext* _areas = nullptr;
};

// For the first levels, which follow one another without a map.
class ReadinessLinkStep final : public LevelStep {};

// For all others: when one is over, the player returns to where they entered it.
class SignalRelayStep final : public LevelStep {
 public:
  void Start() override;
};

}  // namespace flow
