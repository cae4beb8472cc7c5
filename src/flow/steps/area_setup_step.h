// The map editor scene: hands the editor the map, saves the result, and says whether that succeeded. The game's own map
// never changes: an edited one becomes the player's own.
#pragma once

#include <memory>
#include <string>

#include "flow/steps/flow_step.h"
#include "flow/turn_queue.h"

namespace app {
class AreaLoader;
class CellArea;
class LevelStateHolder;
class MessageService;
class Wallet;
struct AreaEntry;
}  // namespace app

namespace flow {

class AreaContext;
class AreaSetupSignals;
class PromptQueue;

class AreaSetupStep final : public FlowStep {
 public:
  void Construct(AreaSetupSignals& signals, AreaContext& areas, engine::Named<app::AreaLoader, "Local"> ownMaps,
                 app::LevelStateHolder& progress, app::Wallet& wallet, PromptQueue& prompts,
                 app::MessageService& messages);

  static std::string DraftOf(const app::AreaLoader& maps);  // its name in the EditHistory

 private:
  using Map = std::shared_ptr<app::AreaEntry>;

  engine::Task<> OpenAsync();
  engine::Task<> SaveAsync(Map map);
  // Asks the player first if they already have a map of their own.
  engine::Task<bool> MayBecomeOwnAsync(std::string key);
  // Copies the levels to which a map of the game leads; from then on, the map leads to the copies.
  engine::Task<bool> CopyLevelsAsync(Map map);
  engine::Task<std::string> CopyLevelAsync(std::shared_ptr<app::CellArea> level);  // returns its id, empty on failure

  AreaSetupSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  app::AreaLoader* _ownMaps = nullptr;
  app::LevelStateHolder* _progress = nullptr;
  app::Wallet* _wallet = nullptr;
  PromptQueue* _prompts = nullptr;
  app::MessageService* _messages = nullptr;
  TurnQueue _saving;
  bool _isOwn = false;  // the game's map has become the player's
};

}  // namespace flow
