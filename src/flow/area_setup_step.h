// The scene of the map editor: hands it the map, and saves what it makes, and says whether that went well.
#pragma once

#include "flow/flow_step.h"

namespace app {
class MessageService;
struct AreaEntry;
}  // namespace app

namespace flow {

class AreaContext;
class AreaSetupSignals;

class AreaSetupStep final : public FlowStep {
 public:
  void Construct(AreaSetupSignals& signals, AreaContext& areas, app::MessageService& messages);

 private:
  engine::Task<> OpenAsync();
  engine::Task<> SaveAsync(std::shared_ptr<app::AreaEntry> map);

  AreaSetupSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  app::MessageService* _messages = nullptr;
};

}  // namespace flow
