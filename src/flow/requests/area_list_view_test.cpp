#include "flow/requests/area_list_view.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "flow/areas_for_test.h"
#include "flow/requests/prompt_queue.h"

namespace flow {
namespace {

using namespace engine;
using app::AreaLoader;
using app::PromptRequest;
using testing::ElementsAre;

struct AreaListViewTest : testing::Test {
  AreaListViewTest() {
    // Both loaders have a level with the same id, so a test can tell from the result which loader
    // was used.
    for (auto* areas : {&local, &tutorial}) {
      areas->Add("cave");
      areas->listed = {"cave"};
    }
    // The answer is read when a question arrives, so a test sets it before the command that asks.
    dialogs.Requests.Subscribe(test, [this](const auto& item) { item.Publish(answer); });
    messages.Show.Subscribe(test, [this](const std::string& text) { said.push_back(text); });
  }
  // Null when nothing was saved.
  std::shared_ptr<app::CellArea> Edit(const std::shared_ptr<app::CellArea>& area, NameChoice choice) {
    // Starts as the level itself, so a null result proves that null was really published.
    std::shared_ptr<app::CellArea> saved = area;
    lists.EditRequests.Add(area).Subscribe(test, [&](const auto& result) { saved = result; });
    // This has to follow the request, because StatusHolder sets Text to the level's present name
    // when the request arrives.
    edit.Text.Set("grotto");
    edit.Submit(choice);
    return saved;
  }

  LogCapture log;
  Stage stage;
  Owner test;
  TestAreas local{"Local"}, tutorial{"Tutorial"}, production{"Production"};
  app::DialogService dialogs;
  app::MessageService messages;
  std::vector<std::string> said;
  int answer = PromptRequest::Declined;
  PromptQueue prompts{dialogs};
  AreaListCommands commands;
  StatusHolder edit;
  // Declared last, so it is built after everything it refers to and destroyed before it.
  AreaListView lists{commands,
                     prompts,
                     edit,
                     Named<AreaLoader, "Local">(local),
                     Named<AreaLoader, "Tutorial">(tutorial),
                     Named<AreaLoader, "Production">(production),
                     messages};
};

TEST_F(AreaListViewTest, ReturnsTheChosenLevel) {
  std::vector<std::optional<AreaChoice>> choices;
  // Starts a new request each time, as one request yields one choice.
  const auto list = [&] {
    lists.ListTutorial.Add().Subscribe(test, [&](const auto& choice) { choices.push_back(choice); });
  };
  list();
  ASSERT_EQ(commands.Areas.Count(), 1);
  commands.Actions.Execute({AreaAction::Play, commands.Areas[0]});
  ASSERT_EQ(choices.size(), 1u);
  EXPECT_EQ(choices[0]->Area, tutorial.areas["cave"]);

  list();
  commands.Actions.Execute({AreaAction::New, {}});
  EXPECT_EQ(choices.back()->Action, AreaAction::New);
  list();
  // The window's list still shows the level, but loading it now finds nothing: the choice is empty
  // and the player gets a message.
  tutorial.areas.clear();
  commands.Actions.Execute({AreaAction::Edit, commands.Areas[0]});
  EXPECT_FALSE(choices.back()) << "it is gone";
  EXPECT_EQ(said.size(), 1u);
}

TEST_F(AreaListViewTest, SavesUnderTheNameThatThePlayerGives) {
  const auto cave = local.areas["cave"];
  EXPECT_EQ(Edit(cave, NameChoice::Cancel), nullptr);
  EXPECT_EQ(cave->Record.Name, "cave");
  EXPECT_EQ(Edit(cave, NameChoice::Save), cave);
  EXPECT_EQ(cave->Record.Name, "grotto");

  // A level that came with the game can only be copied; the copy is the player's own.
  for (const NameChoice choice : {NameChoice::SaveCopy, NameChoice::Save}) {
    // Save and SaveCopy are expected to end the same way here: a level with a new id, stored by
    // the local loader.
    const auto copy = Edit(tutorial.areas["cave"], choice);
    ASSERT_TRUE(copy);
    EXPECT_EQ(local.areas[copy->GetId()], copy);
    EXPECT_EQ(copy->GetState(), &local);
  }
  // Both copies were named "grotto"; the original was not renamed.
  EXPECT_EQ(tutorial.areas["cave"]->Record.Name, "cave");

  local.canSave = false;
  EXPECT_EQ(Edit(cave, NameChoice::Save), nullptr);
  // One message for the failed save; the cancelled one and the successful ones before it gave
  // none.
  EXPECT_EQ(said.size(), 1u);
}

TEST_F(AreaListViewTest, DeletesOnlyAfterConfirmation) {
  // Nobody needs the choice here; the request is made to fill Areas.
  lists.ListLocal.Add();
  // A copy, because the entry itself is removed from the list below.
  const app::AreaRecord cave = commands.Areas[0];
  // The answer is still Declined at this point, so the level has to survive.
  commands.ThirdActionCommand.Execute(cave);
  EXPECT_TRUE(local.areas.contains("cave"));
  answer = PromptRequest::Confirmed;
  commands.ThirdActionCommand.Execute(cave);
  EXPECT_FALSE(local.areas.contains("cave"));
  EXPECT_EQ(commands.Areas.Count(), 0);
}

}  // namespace
}  // namespace flow
