// The map scene: loads what shows the map, hands it the map, and leads on to levels and to the title.
#pragma once

#include <string>

#include "engine/container/container.h"
#include "flow/steps/flow_step.h"

namespace app {
class MessageService;
}

namespace flow {

class AreaContext;
class AreaSetupSignals;

class AreaEntryStep final : public FlowStep {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("content", &AreaEntryStep::_content)); }

  void Construct(AreaSetupSignals& signals, AreaContext& areas, engine::Container& container,
                 app::MessageService& messages);

 private:
  engine::Task<> OpenAsync(engine::Container* container);
  engine::Task<> EnterAsync(std::string id);

  std::string _content;  // the address of a prefab; empty if everything is in the scene
  AreaSetupSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  app::MessageService* _messages = nullptr;
};

}  // namespace flow
