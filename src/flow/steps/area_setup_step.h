// The scene of the map editor: hands it the map, and saves what it makes, and says whether that went well. The game's
// own map stays as it is: what somebody makes of it becomes his.
#pragma once

#include <map>
#include <string>

#include "flow/steps/flow_step.h"
#include "flow/turn_queue.h"

namespace app {
class AreaLoader;
class CellArea;
class MessageService;
struct AreaEntry;
}  // namespace app

namespace flow {

class AreaContext;
class AreaSetupSignals;
class PromptQueue;

class AreaSetupStep final : public FlowStep {
 public:
  void Construct(AreaSetupSignals& signals, AreaContext& areas, engine::Named<app::AreaLoader, "Local"> ownMaps,
                 PromptQueue& prompts, app::MessageService& messages);

 private:
  using Map = std::shared_ptr<app::AreaEntry>;

  engine::Task<> OpenAsync();
  engine::Task<> SaveAsync(Map map);
  // The player is asked when he has a map of his own already.
  engine::Task<bool> MayBecomeOwnAsync(std::string key);
  // The levels to which a map of the game leads come along as copies, to which it leads from then on.
  engine::Task<bool> CopyLevelsAsync(Map map);
  engine::Task<std::string> FindCopyAsync(std::shared_ptr<app::CellArea> level);

  AreaSetupSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  app::AreaLoader* _ownMaps = nullptr;
  PromptQueue* _prompts = nullptr;
  app::MessageService* _messages = nullptr;
  TurnQueue _saving;
  bool _isOwn = false;                         // the map of the game has become the player's
  std::map<std::string, std::string> _copies;  // of it and of its levels, by their ids there
};

}  // namespace flow
