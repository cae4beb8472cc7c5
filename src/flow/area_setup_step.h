// The scene of the map editor: hands it the map, and saves what it makes.
#pragma once

#include "flow/flow_step.h"

namespace app {
struct AreaEntry;
}

namespace flow {

class AreaContext;
class AreaSetupSignals;

class AreaSetupStep final : public FlowStep {
 public:
  void Construct(AreaSetupSignals& signals, AreaContext& areas);

 private:
  engine::Task<> OpenAsync();
  engine::Task<> SaveAsync(std::shared_ptr<app::AreaEntry> map);

  AreaSetupSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
};

}  // namespace flow
