// The map editor scene: hands the editor the map, saves the result, and says whether that succeeded. The maps of the
// game and of other players never change: the first save makes a copy that is the player's own.
#pragma once

#include <memory>
#include <string>

#include "app/saved/edit_history.h"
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
                 app::LevelStateHolder& progress, app::Wallet& wallet, app::EditHistory& history, PromptQueue& prompts,
                 app::MessageService& messages);

  static std::string DraftOf(const app::AreaLoader& maps);  // its name in the EditHistory
  static bool HasDraft(const app::AreaLoader& maps);

 private:
  using Map = std::shared_ptr<app::AreaEntry>;

  engine::Task<> OpenAsync();
  engine::Task<> SaveAsync(Map map);
  engine::Task<bool> MayReplaceAsync(std::string key);  // asks the player if they have a map or a draft of one
  // Copies the levels of the game, and lets the map lead to the copies.
  engine::Task<bool> CopyLevelsAsync(Map map);
  engine::Task<std::string> CopyLevelAsync(std::shared_ptr<app::CellArea> level);  // returns its id, empty on failure

  AreaSetupSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  app::AreaLoader* _ownMaps = nullptr;
  app::LevelStateHolder* _progress = nullptr;
  app::Wallet* _wallet = nullptr;
  app::EditHistory* _history = nullptr;
  PromptQueue* _prompts = nullptr;
  app::MessageService* _messages = nullptr;
  TurnQueue _saving;
  bool _isOwn = false;            // the player has saved it, now or earlier
  app::EditHistory::Ids _copies;  // of the game's map and levels, which the editor still shows under the old ids
};

}  // namespace flow
