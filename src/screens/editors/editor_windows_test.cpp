// The editors' windows as in the game, with their looks.
#include <list>

#include "board/tile_world_signals.h"
#include "flow/requests/area_list_view.h"
#include "screens/editors/area_windows.h"
#include "screens/editors/mode_windows.h"
#include "screens/editors/object_choice_dialog.h"
#include "screens/editors/text_prompt_dialog.h"
#include "ui/framework/windows_for_test.h"

namespace ui {
namespace {

using namespace engine;
using flow::AreaAction;
using flow::EditorMode;
using flow::NameChoice;
using testing::ElementsAre;
using testing::IsEmpty;

// The models are members bound in the constructor, so a test drives a window through the same
// objects that the window receives, and reads the results back from them. The editor is bound for
// both its own type and ObjectChoiceModel, so that windows asking for either share one state.
struct EditorWindowsTest : WindowsTest {
  EditorWindowsTest() {
    auto& program = Contexts::Get().Program();
    program.Bind<flow::AreaSelection>().From(menu);
    program.Bind<flow::AreaListCommands>().From(list);
    program.Bind<flow::StatusHolder>().From(names);
    program.Bind<CatalogModel>().From(catalog);
    program.Bind<AreaEditorModel>().As<ObjectChoiceModel>().From(editor);
    program.Bind<board::TileWorldSignals>().From(level);
    program.Bind<CameraRig>();
    program.Bind<TouchInputEvents>().From(touches);
  }

  // Builds the scene with this single window. The bindings must be complete by then, and Find has
  // nothing to look in before it. The wait lets the first animations end.
  void Open(const char* window) {
    preloaded.Views = {window};
    BuildScene();
    Wait(0.5f);
  }
  // A window that is still moving does not count as open, so callers wait first.
  template <class Window>
  bool IsOpen() {
    return Find<Window>().State().State.Value() == WindowState::Opened;
  }
  // The first button of that name wins, in the order of the scene. A missing one throws, which
  // also serves to prove that a button is not offered.
  Button& FindButton(const std::string& name) {
    for (auto* button : scene->FindAllInChildren<Button>()) {
      if (button->Name() == name) return *button;
    }
    throw KeyMissingError("no button " + name);
  }
  // Waits after the click, so that a window which opens or closes because of it has come to rest.
  void Click(const std::string& name) {
    FindButton(name).Click();
    Wait(0.5f);
  }
  // Of all active entries of a list.
  template <class Entry>
  std::vector<std::string> Entries() {
    std::vector<std::string> texts;
    for (auto* entry : scene->FindAllInChildren<Entry>()) {
      texts.push_back(entry->GetObject().template FindInChildren<Label>()->Text());
    }
    return texts;
  }

  flow::AreaSelection menu;
  flow::AreaListCommands list;
  flow::StatusHolder names;
  CatalogModel catalog;
  AreaEditorModel editor;
  board::TileWorldSignals level;
  TouchInputEvents touches;
};

// Entries must follow the list both when the window opens and while it is open.
TEST_F(EditorWindowsTest, TheListFollowsDeletions) {
  Open("AreaListWindow");
  for (const char* id : {"cave", "store", "well"}) list.Areas.Add(app::AreaRecord(id, {5, 6}, nullptr, id));
  std::vector<std::pair<AreaAction, std::string>> actions;
  // Keeps only the id of each record, together with the action, so that the order of the actions
  // can be compared as well.
  list.Actions.Subscribe(
      *scene, [&](AreaAction action, const app::AreaRecord& area) { actions.emplace_back(action, area.Id); });
  menu.Mode.Set(EditorMode::List);
  list.OpenRequests.Execute();
  Wait(0.5f);
  EXPECT_THAT(Entries<AreaListEntry>(), ElementsAre("cave", "store", "well"));
  // Index 1 is "store"; the others must keep their order.
  list.Areas.RemoveAt(1);
  Wait(0.5f);
  EXPECT_THAT(Entries<AreaListEntry>(), ElementsAre("cave", "well"));
  // Several entries have a button of this name, and the first one found belongs to "cave".
  Click("play");
  Press(Key::Escape);
  EXPECT_THAT(actions, ElementsAre(std::pair(AreaAction::Play, "cave"), std::pair(AreaAction::New, "")));
  Wait(0.5f);
  EXPECT_FALSE(IsOpen<AreaListWindow>());
}

// Starts at both limits at once, 5 wide and 40 high, so that one step further in either direction
// must change nothing.
TEST_F(EditorWindowsTest, TheSidesOfANewLevelHaveFiveToFortyCells) {
  // The only look in the catalog, so the new level must refer to exactly this object.
  app::TileContentLibrary look;
  const app::LevelLookCatalog looks({look});
  Open("NewAreaWindow");
  menu.Mode.Set(EditorMode::New);
  menu.NewSize.Set({5, 40});
  Wait(0.5f);
  for (const char* button : {"narrower", "taller"}) Click(button);
  EXPECT_EQ(menu.NewSize.Value(), Vec2Int(5, 40));
  // Away from the limit the same controls do work: the width goes from 5 to 6.
  Click("wider");
  app::AreaRecord created;
  menu.CreateCommand.Subscribe(*scene, [&](const app::AreaRecord& area) { created = area; });
  Click("create");
  EXPECT_EQ(created.Size, Vec2Int(6, 40));
  EXPECT_EQ(created.EditorMark, 1);
  // A GUID written with hyphens has 36 characters.
  EXPECT_EQ(created.Id.size(), 36u);
  EXPECT_EQ(created.Config.Get(), &look);

  // Emptied, so that a second creation would show. The click comes while the window closes after
  // Escape, and must do nothing.
  created = {};
  Press(Key::Escape);
  EXPECT_EQ(menu.Mode.Value(), EditorMode::Menu);
  Click("create");
  EXPECT_EQ(created.Id, "") << "the window is already closing";
}

// Each tap makes the level square, whatever its sides were: 12 by 17 becomes 20 by 20. After 40
// the sides start again at 5.
TEST_F(EditorWindowsTest, LargeLevelsNeedFewTaps) {
  Open("NewAreaWindow");
  menu.Mode.Set(EditorMode::New);
  menu.NewSize.Set({12, 17});
  Wait(0.5f);
  for (const int side : {20, 25, 30, 35, 40, 5}) {
    Click("next");
    EXPECT_EQ(menu.NewSize.Value(), Vec2Int(side, side));
  }
  // Sizes between two steps belong to a step as well; steps are counted from zero.
  EXPECT_EQ(NewAreaWindow::SizeToStep(12), 1);
  EXPECT_EQ(NewAreaWindow::SizeToStep(17), 2);
}

// Three requests must give exactly three answers, so the list at the end also shows that none is
// answered twice.
TEST_F(EditorWindowsTest, AsksForANameOnce) {
  Open("TextPromptDialog");
  std::vector<std::pair<NameChoice, std::string>> answers;
  names.Answers.Subscribe(*scene, [&](const auto& answer) { answers.emplace_back(answer.Choice, answer.Text); });
  names.Requests.Execute({true, ""});
  Wait(0.5f);
  // Neither an empty name nor a blank is accepted. The dialog stays open, and the name entered
  // afterwards still answers the same request.
  for (const char* nothing : {"", " "}) {
    Find<InputField>().Text().Set(nothing);
    Click("save");
  }
  EXPECT_THAT(answers, IsEmpty()) << "it needs a name";
  EXPECT_THROW(FindButton("copy"), KeyMissingError) << "there is nothing to copy";
  Find<InputField>().Text().Set("Cave");
  Click("save");
  names.Requests.Execute({false, "Old"});
  Wait(0.5f);
  Click("copy");
  names.Requests.Execute({false, "Old"});
  Wait(0.5f);
  Find<InputField>().Text().Set("New");
  // Cancelling reports the text as it stands in the field, "New", and not the "Old" it was opened
  // with.
  Press(Key::Escape);
  EXPECT_THAT(answers, ElementsAre(std::pair(NameChoice::Save, "Cave"), std::pair(NameChoice::SaveCopy, "Old"),
                                   std::pair(NameChoice::Cancel, "New")));
}

struct CatalogTest : EditorWindowsTest {
  // Key and title are equal, so the texts of the entries can be compared with keys.
  Ref<app::WorldObjectDefinition> Thing(const char* key, const char* label, bool isHidden = false) {
    auto& thing = things.emplace_back();
    thing.Key = thing.Title = key;
    thing.Label = label;
    thing.IsHidden = isHidden;
    return thing;
  }
  // A std::list, since its elements stay where they are when more are added; the references handed
  // out by Thing would not survive a growing vector.
  std::list<app::WorldObjectDefinition> things;
};

// The first category and its first label are chosen from the start. "A" belongs to two things but
// is offered once, and choosing a thing closes the dialog.
TEST_F(CatalogTest, ThingsAreOfferedByCategoryAndLabel) {
  Open("CatalogDialog");
  EXPECT_THAT(Entries<OptionEntry>(), IsEmpty());
  catalog.Categories.Set({{"First", {Thing("a", "A"), Thing("b", "B"), Thing("c", "A"), Thing("d", "C", true)}},
                          {"Second", {Thing("e", "A")}}});
  catalog.OpenCommand.Execute();
  Wait(0.5f);
  EXPECT_THAT(Entries<OptionEntry>(), ElementsAre("First", "Second", "A", "B", "C"));
  EXPECT_THAT(Entries<ListEntryView>(), ElementsAre("a", "c"));
  // The label of a hidden thing is still offered, though nothing is listed under it.
  catalog.SelectedGroup.Set("C");
  Wait(0.1f);
  EXPECT_THAT(Entries<ListEntryView>(), IsEmpty()) << "it is hidden";
  // Index 1 is "Second", whose only thing has the label "A".
  catalog.SelectedIndex.Set(1);
  Wait(0.1f);
  EXPECT_THAT(Entries<OptionEntry>(), ElementsAre("First", "Second")) << "a single group is no choice";

  std::string chosen;
  catalog.ChooseCommand.Subscribe(*scene, [&](const std::string& key) { chosen = key; });
  Click("thing");
  EXPECT_EQ(chosen, "e");
  EXPECT_FALSE(IsOpen<CatalogDialog>());
}

// After a to e the list is e d c b a. Choosing b again moves it to the front, "gone" is not in the
// catalog and changes nothing, and f pushes out a: f b e d c.
TEST_F(CatalogTest, RecentlyPlacedThingsComeFirst) {
  Open("ModeTabsWindow");
  CatalogCategory category{"All", {}};
  for (const char* key : {"a", "b", "c", "d", "e", "f"}) category.Entries.push_back(Thing(key, ""));
  catalog.Categories.Set({category});
  editor.State.Set(EditorState::Arranging);
  // The state is right, but nothing has been placed yet, so the list stays hidden.
  EXPECT_FALSE(Find<ListItemView>().GetObject().IsActiveSelf());
  for (const char* key : {"a", "b", "c", "d", "e", "b", "gone", "f"}) catalog.ChooseCommand.Execute(key);
  Wait(0.5f);
  std::string chosen;
  catalog.ChooseCommand.Subscribe(*scene, [&](const std::string& key) { chosen += key; });
  std::vector<Button*> buttons;
  // Collected once, as the entries stay in place and are only given other things.
  for (auto* entry : Find<ListItemView>().GetObject().FindAllInChildren<ListEntryView>()) {
    buttons.push_back(&entry->Get<Button>());
  }
  ASSERT_EQ(buttons.size(), 5u);
  buttons[4]->Click();  // the oldest, which is now the newest
  // The click before turned the list into c f b e d, so the second button now stands for f.
  buttons[1]->Click();
  EXPECT_EQ(chosen, "cf");
}

// Covers a press on nothing, on one thing and on two, as each takes another path through the
// dialog.
TEST_F(CatalogTest, ALongPressPicksUpAThing) {
  Open("ObjectChoiceDialog");
  editor.State.Set(EditorState::Arranging);
  ObjectChoiceModel::Entities offers;
  for (const char* key : {"crate", "lamp"}) {
    auto& object = GameObject::Create(key).Add<world::WorldEntity>();
    object.Initialize(*Thing(key, ""), {.Id = key}, things.back(), nullptr);
    offers.push_back(object);
  }
  std::size_t count = 0;  // of those that lie there
  // Answers at once with the first count offers, as the dialog expects of an editor.
  editor.ObjectQueries.Subscribe(*scene, [&](const auto& query) {
    query.Publish({offers.begin(), offers.begin() + static_cast<std::ptrdiff_t>(count)});
    query.Complete();
  });
  std::vector<std::string> taken;
  // A null object would be noted as "none", so the lists below also prove that no empty choice was
  // made.
  editor.EditObjectCommand.Subscribe(
      *scene, [&](const ObjectChoiceModel::Entity& object) { taken.push_back(object ? object->GetId() : "none"); });
  // The count is set before the press, because the dialog already asks during it whether anything
  // is there. The wait is long enough for the hold to complete.
  const auto hold = [&](std::size_t objects) {
    count = objects;
    touches.PointerDown.Publish({});
    Wait(1.2f);
    touches.PointerUp.Publish({});
  };

  hold(0);
  // A single thing is taken without a question.
  hold(1);
  EXPECT_THAT(taken, ElementsAre("crate"));
  hold(2);
  ASSERT_TRUE(IsOpen<ObjectChoiceDialog>());
  EXPECT_THAT(Entries<ObjectChoiceEntry>(), ElementsAre("crate", "lamp"));
  // Escape closes the dialog without choosing, so "none" must not appear in the final list.
  Press(Key::Escape);
  Wait(0.5f);
  hold(2);
  scene->FindAllInChildren<ObjectChoiceEntry>()[1]->Get<Button>().Click();
  EXPECT_THAT(taken, ElementsAre("crate", "lamp"));
}

TEST_F(EditorWindowsTest, ControlsAreShownWhileNothingIsInHand) {
  Open("ModeTabsWindow");
  // Open and closed alternate, so each state must really move the window for its check to pass.
  for (const auto& [state, isOpen] :
       {std::pair(EditorState::Painting, true), std::pair(EditorState::Placing, false),
        std::pair(EditorState::Arranging, true), std::pair(EditorState::Inactive, false)}) {
    editor.State.Set(state);
    Wait(0.5f);
    EXPECT_EQ(IsOpen<ModeTabsWindow>(), isOpen);
  }
}

}  // namespace
}  // namespace ui
