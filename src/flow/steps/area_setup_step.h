// The map editor scene: hands the editor the map, saves the result, and says whether that succeeded. The game's own map
// never changes: an edited one becomes the player's own.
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
  // Asks the player first if they already have a map of their own.
  engine::Task<bool> MayBecomeOwnAsync(std::string key);
  // Copies the levels to which a map of the game leads; from then on, the map leads to the copies.
  engine::Task<bool> CopyLevelsAsync(Map map);
  engine::Task<std::string> FindCopyAsync(std::shared_ptr<app::CellArea> level);

  AreaSetupSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  app::AreaLoader* _ownMaps = nullptr;
  PromptQueue* _prompts = nullptr;
  app::MessageService* _messages = nullptr;
  TurnQueue _saving;
  bool _isOwn = false;                         // the game's map has become the player's
  std::map<std::string, std::string> _copies;  // of the map and its levels, by their original ids
};

}  // namespace flow
