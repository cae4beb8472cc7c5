/*
 * Runs three kinds of job for the level editor: choosing from a list, saving under a name, and
 * deleting. The constructor subscribes a coroutine to each request stream, so a request starts its
 * job and the job publishes the answer on the request's own item. The lists share one set of
 * entries and one stream of actions in the commands object, through which the window and these
 * coroutines talk. Where a level or record carries no loader of its own, saving and deleting fall
 * back to the local one.
 */
#include "flow/requests/area_list_view.h"

#include <algorithm>

#include "app/requests.h"
#include "app/texts/localization.h"
#include "engine/base/log.h"
#include "engine/crypto/crypto.h"
#include "engine/streams/waits.h"
#include "flow/requests/prompt_queue.h"
#include "foundation/ticks/time_shortcut.h"

namespace flow {

using namespace engine;
using app::AreaLoader;
using app::AreaRecord;
using app::Localization;
using app::PromptRequest;

AreaListView::AreaListView(AreaListCommands& commands, PromptQueue& prompts, StatusHolder& edit,
                           Named<AreaLoader, "Local"> local, Named<AreaLoader, "Tutorial"> tutorial,
                           Named<AreaLoader, "Production"> production, app::MessageService& messages)
    : _commands(commands),
      _prompts(prompts),
      _edit(edit),
      _local(local),
      _loaders{&*local, &*tutorial, &*production},
      _messages(messages) {
  const auto serve = [this](ListRequests& requests, AreaLoader& loader) {
    requests.Subscribe(*this, [this, &loader](const ListItem& item) { Run(AnswerListAsync(item, &loader)); });
  };
  // The three lists differ only in the loader that is passed on to AnswerListAsync.
  serve(ListLocal, local);
  serve(ListTutorial, tutorial);
  serve(ListProduction, production);
  EditRequests.Subscribe(*this, [this](const EditItem& item) { Run(AnswerEditAsync(item)); });
  commands.ThirdActionCommand.Subscribe(*this, [this](const AreaRecord& record) { Run(DeleteAsync(record)); });
}

// The item is taken by value, so it stays in the coroutine's frame while the player is choosing.
Task<> AreaListView::AnswerListAsync(ListItem item, AreaLoader* loader) {
  std::optional<AreaChoice> choice;
  try {
    choice = co_await ChooseAsync(loader);
  } catch (...) {
    Log::Exception(std::current_exception(), "listing the levels of " + loader->Key());
  }
  // After an exception the choice is still empty, so whoever asked gets "no choice" instead of
  // waiting forever.
  item.Publish(choice);
  item.Complete();
}

Task<std::optional<AreaChoice>> AreaListView::ChooseAsync(AreaLoader* loader) {
  // Entries of the list shown before must go first, because all three lists fill the same Areas.
  _commands.Areas.Clear();
  const auto areas = co_await loader->ListAreas();
  for (const AreaRecord& area : areas) _commands.Areas.Add(area);
  _commands.OpenRequests.Execute();
  const auto [action, record] = co_await _commands.Actions.Take(1);
  // A new level has no record to load, so the record that came with the action is not read.
  if (action == AreaAction::New) co_return AreaChoice();
  const Area area = co_await loader->LoadArea(record.Id, false);  // the player may just have deleted it
  if (area) co_return AreaChoice{action, area};
  _messages.Show.Execute(Localization::Get("editor.cannotOpen"));
  co_return std::nullopt;
}

Task<AreaListView::Area> AreaListView::FindSavedAsync(std::string id) {
  // The order decides which level wins if an id exists more than once: local, then tutorial, then
  // production.
  for (AreaLoader* const loader : _loaders) {
    if (const Area saved = co_await loader->LoadArea(id, false)) co_return saved;
  }
  co_return nullptr;
}

Task<> AreaListView::AnswerEditAsync(EditItem item) {
  Area saved;
  try {
    saved = co_await EditAsync(item.GetRequest());
  } catch (...) {
    Log::Exception(std::current_exception(), "saving a level");
  }
  // This is null after an exception as well as after a cancelled or failed save.
  item.Publish(saved);
  item.Complete();
}

Task<AreaListView::Area> AreaListView::EditAsync(Area area) {
  const bool isFixed = area->GetState() && !area->GetState()->CanSave();  // can only be saved as a copy
  _edit.Requests.Execute({!area->GetState() || isFixed, area->Record.GetName()});
  const TextPromptResult answer = co_await _edit.Answers.Take(1);
  if (answer.Choice == NameChoice::Cancel) co_return nullptr;
  // Save keeps the level's id and changes its record in place. A level whose loader cannot save
  // takes the other branch even if the player chose Save.
  if (answer.Choice == NameChoice::Save && !isFixed) {
    area->Record.Name = answer.Text;
    area->Record.CreatedAt = foundation::TimeShortcut::Now();
  } else {
    // The copy gets a new id and belongs to the local loader, so the original keeps its name and
    // its place.
    area = area->Create(NewGuid(), answer.Text);
    area->SetState(&_local);
  }
  Log::Message("saving level {}", area->GetLabel());
  AreaLoader& loader = area->GetState() ? *area->GetState() : _local;
  const bool isSaved = co_await loader.SaveArea(area);
  area->IsPending = false;
  if (isSaved) co_return area;
  _messages.Show.Execute(Localization::Get("editor.notSaved"));
  co_return nullptr;
}

Task<> AreaListView::DeleteAsync(AreaRecord record) {
  const auto question =
      PromptRequest::CreateWarning(Localization::Format("editor.delete", record.Name),
                                   Localization::Get("editor.deleteYes"), Localization::Get("editor.deleteNo"));
  const int answer = co_await _prompts.Enqueue(question);
  // Declined is also what the queue returns when no window can ask, so nothing is deleted unasked.
  if (answer != PromptRequest::Confirmed) co_return;
  AreaLoader& loader = record.State ? *record.State : _local;
  const bool isDeleted = co_await loader.DeleteArea(record.Id);
  if (!isDeleted) {
    _messages.Show.Execute(Localization::Get("editor.notDeleted"));
    co_return;
  }
  // The list may have been filled again during the waits above, so the position is looked up now,
  // by id. With "cave" as the second entry, the difference is 1 and RemoveAt(1) takes it out; if
  // the id is not listed, the list stays as it is.
  const auto& listed = _commands.Areas.Values();
  const auto found = std::ranges::find(listed, record.Id, &AreaRecord::Id);
  if (found != listed.end()) _commands.Areas.RemoveAt(static_cast<int>(found - listed.begin()));
}

}  // namespace flow
