// The lists of levels in the level editor: fills them, lets the player choose, and saves or deletes what was chosen.
//
//   const auto choice = co_await lists.ListLocal.Add();          // nothing: no choice
//   const auto saved = co_await lists.EditRequests.Add(level);   // asks for a name; null when it was not saved
//
// The player gets a message if a level cannot be opened or saved.
#pragma once

#include <memory>
#include <optional>

#include "app/saved/area_loader.h"
#include "engine/container/resolver.h"
#include "engine/streams/observable_list.h"
#include "flow/requests/status_holder.h"
#include "foundation/models/zerrel_pair_map.h"

namespace app {
class MessageService;
}

namespace flow {

class PromptQueue;

enum class AreaAction { New, Edit, Play };

// Connects the lists with the window that shows them.
class AreaListCommands {
 public:
  engine::Command<> OpenRequests;
  engine::ObservableList<app::AreaRecord> Areas;
  engine::Command<std::pair<AreaAction, app::AreaRecord>> Actions;
  engine::Command<app::AreaRecord> ThirdActionCommand;  // delete it
};

struct AreaChoice {
  AreaAction Action = AreaAction::New;
  std::shared_ptr<app::CellArea> Area;  // null for a new one
};

class AreaListView : public engine::Owner {
 public:
  AreaListView(AreaListCommands& commands, PromptQueue& prompts, StatusHolder& edit,
               engine::Named<app::AreaLoader, "Local"> local, engine::Named<app::AreaLoader, "Tutorial"> tutorial,
               engine::Named<app::AreaLoader, "Production"> production, app::MessageService& messages);
  ~AreaListView() { End(); }

  using Area = std::shared_ptr<app::CellArea>;
  using ListRequests = foundation::ZerrelPairMap<engine::Unit, std::optional<AreaChoice>>;
  ListRequests ListLocal, ListTutorial, ListProduction;
  foundation::ZerrelPairMap<Area, Area> EditRequests;

  engine::Task<Area> FindSavedAsync(std::string id);  // null if no level with this id was ever saved

 private:
  using ListItem = foundation::ZerrelPairItem<engine::Unit, std::optional<AreaChoice>>;
  using EditItem = foundation::ZerrelPairItem<Area, Area>;

  engine::Task<> AnswerListAsync(ListItem item, app::AreaLoader* loader);
  engine::Task<std::optional<AreaChoice>> ChooseAsync(app::AreaLoader* loader);
  engine::Task<> AnswerEditAsync(EditItem item);
  engine::Task<Area> EditAsync(Area area);
  engine::Task<> DeleteAsync(app::AreaRecord record);

  AreaListCommands& _commands;
  PromptQueue& _prompts;
  StatusHolder& _edit;
  app::AreaLoader& _local;
  std::vector<app::AreaLoader*> _loaders;
  app::MessageService& _messages;
};

}  // namespace flow
