/*
 * Tests the steps of the map, level, editor and title scenes, each made by a container whose
 * signals, loaders and dialogs belong to the fixture. A test executes the commands that a screen
 * would send and answers the questions that a player would see. Scenes asked for and areas shown
 * are collected in lists, which Asked and Shown empty as they are read. Since many reactions wait
 * for a frame or longer, the stage has to be stepped before they can be checked.
 */
#include <gmock/gmock.h>

#include "app/content/content_loader.h"
#include "app/saved/edit_history.h"
#include "app/saved/progress_data_store.h"
#include "app/saved/progress_service.h"
#include "app/saved/recharge_definition.h"
#include "app/saved/save_settings.h"
#include "app/saved/wallet.h"
#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/assets/content.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/data/json.h"
#include "engine/input/input.h"
#include "engine/objects/stage.h"
#include "flow/area_context.h"
#include "flow/areas_for_test.h"
#include "flow/requests/prompt_queue.h"
#include "flow/screen_signals.h"
#include "flow/steps/area_entry_step.h"
#include "flow/steps/area_setup_step.h"
#include "flow/steps/area_switch_step.h"
#include "flow/steps/cutscene_step.h"
#include "flow/steps/level_steps.h"

namespace flow {
namespace {

using namespace engine;
using app::AreaLoader;
using foundation::FlowModel;
using foundation::SceneId;
using testing::ElementsAre;
using testing::IsEmpty;

// A scene with one step, and a container that has all signals.
struct StepsTest : testing::Test {
  // What is bound with From is a member that the tests can drive and inspect; the container makes
  // the others itself, and tests reach them through Get.
  StepsTest() {
    container.Bind<FlowModel>().From(flow);
    container.Bind<ui::WindowModel>().From(windows);
    container.Bind<AreaContext>().From(areas);
    container.Bind<AreaLoader>().Named("Local").From(own);
    container.Bind<AreaLoader>().Named("Production").From(maps);
    // The production loader also serves the tutorial levels, so "cave" is found under both names.
    container.Bind<AreaLoader>().Named("Tutorial").From(maps);
    container.Bind<AreaSetupSignals>().From(map);
    container.Bind<AreaScreenSignals>().From(screen);
    container.Bind<AreaSelection>().From(menu);
    container.Bind<CutsceneSignals>().From(title);
    container.Bind<app::DialogService>().From(dialogs);
    container.Bind<app::MessageService>().From(messages);
    container.Bind<PromptQueue>();
    container.Bind<AreaListCommands>().From(list);
    container.Bind<StatusHolder>();
    container.Bind<AreaListView>();
    container.Bind<app::EditHistory>();
    container.Bind<app::ProgressDataStore>();
    container.Bind<app::LevelStateHolder>();
    container.Bind<app::Wallet>().From(wallet);
    flow.Signals.Subscribe(test, [this](SceneId scene) { asked.push_back(scene); });
    // An empty area is recorded as "none", so that showing nothing can be told from not showing.
    screen.ShowArea.Subscribe(test, [this](const auto& area) { shown.push_back(area ? area->GetId() : "none"); });
    maps.listed = {"cave"};
    // Leaves readiness to the steps alone; the test of the title's opening takes this back.
    windows.IsReady.Set(true);
  }
  template <class Step>
  Step& Begin() {
    return container.MakeComponent<Step>();
  }
  std::vector<SceneId> Asked() { return std::exchange(asked, {}); }
  std::vector<std::string> Shown() { return std::exchange(shown, {}); }
  bool IsReady() { return flow.IsReady().Value(); }

  const app::RechargeCatalog boosts{{}};
  app::Wallet wallet;
  LogCapture log;
  Stage stage;
  Owner test;
  std::vector<SceneId> asked;
  std::vector<std::string> shown;
  FlowModel flow;
  ui::WindowModel windows;
  TestAreas own{"Local"}, maps{"Production"};
  // Members are initialised in the order of declaration: this one needs maps, and areas below
  // needs own.
  std::shared_ptr<app::CellArea> cave = maps.Add("cave");
  AreaContext areas{Named<AreaLoader, "Local">(own)};
  AreaSetupSignals map;
  AreaScreenSignals screen;
  AreaSelection menu;
  CutsceneSignals title;
  AreaListCommands list;
  app::DialogService dialogs;
  app::MessageService messages;
  // Declared last and so destroyed first, while the members that it was given still exist.
  Container container;
};

TEST_F(StepsTest, OpensAMapOnceEverythingIsReadyAndLeadsToItsLevels) {
  areas.Loader = &maps;
  areas.CurrentArea = maps.map;
  std::vector<AreaContext*> opened;
  // Takes the part of the map's content, which answers Opened with Ready.
  map.Opened.Subscribe(test, [&](AreaContext* context) {
    opened.push_back(context);
    map.Ready.Publish();
  });
  Begin<AreaEntryStep>();
  EXPECT_THAT(opened, IsEmpty());
  // The map is opened within these frames, not during construction. Ready is published right away,
  // yet the step needs further frames before it reports ready.
  stage.Steps(3);
  EXPECT_THAT(opened, ElementsAre(&areas));
  EXPECT_FALSE(IsReady());
  stage.Steps(4);
  EXPECT_TRUE(IsReady());

  // An earlier pending level shows that an unknown id changes nothing: the map is asked for again,
  // and "before" stays pending until "cave" is found.
  areas.PendingArea = maps.Add("before");
  map.Enter.Execute("gone");
  EXPECT_THAT(Asked(), ElementsAre(SceneId::Map)) << "where the player can continue";
  EXPECT_EQ(areas.PendingArea->GetId(), "before");
  map.Enter.Execute("cave");
  EXPECT_THAT(Asked(), ElementsAre(SceneId::Level));
  EXPECT_EQ(areas.PendingArea, cave);
  map.Reload.Execute();
  map.Return.Execute();
  EXPECT_THAT(Asked(), ElementsAre(SceneId::Map, SceneId::Menu));
}

// Part of the content that the map scene loads.
struct Board : Component {
  // The step can become ready only if Opened reaches this component, so it must have been loaded
  // and given the signals by then.
  void Construct(AreaSetupSignals& signals) {
    signals.Opened.Subscribe(*this, [&signals] { signals.Ready.Publish(); });
  }
};
REGISTER_COMPONENT(Board);

TEST_F(StepsTest, PassesAMapToTheContentLoadedForIt) {
  const TemporaryFolder folder;
  Files::Write(folder.Path() + "/map.json", R"({"name": "map", "AreaEntryStep": {"content": "board"}})");
  Files::Write(folder.Path() + "/board.json", R"({"name": "board", "Board": {}})");
  areas.CurrentArea = maps.map;
  Content::SetFolder(folder.Path());
  // The prefab holds only the step and the name of its content; the board has to be fetched and
  // constructed within the frames that follow.
  MakeFromPrefab<AreaEntryStep>(container, *Assets::Find<GameObject>("map"));
  stage.Steps(8);
  // The folder setting is static and must not outlast the local folder.
  Content::SetFolder({});
  EXPECT_TRUE(IsReady());
}

TEST_F(StepsTest, TheMapEditorSavesToTheLoaderOfTheMap) {
  areas.CurrentArea = own.map;
  Begin<AreaSetupStep>();
  const auto built = std::make_shared<app::AreaEntry>();
  map.Save.Execute(built);
  // The loader receives the very object that was saved, so comparing pointers is enough.
  EXPECT_EQ(own.map, built);
  // A save that the loader refuses must leave one error in the log.
  own.canSave = false;
  map.Save.Execute(built);
  EXPECT_EQ(log.Count(LogLevel::Error), 1);

  // The base clears what UntilReset owns on this request, so Return must lead nowhere afterwards.
  flow.ResetRequests.Execute();
  map.Return.Execute();
  EXPECT_THAT(Asked(), IsEmpty()) << "the scene is being left";
}

TEST_F(StepsTest, ALevelIsReadyWithItsScreenAndReturnsToTheMap) {
  areas.PendingArea = cave;
  // Not the map on purpose: Restart has to follow Code, whatever scene it holds.
  areas.Code = SceneId::LevelEditor;
  Begin<SignalRelayStep>();
  // ShowPendingAsync waits for one frame first.
  EXPECT_THAT(Shown(), IsEmpty());
  stage.Step();
  EXPECT_THAT(Shown(), ElementsAre("cave"));
  // Going back to false matters too: the step follows its screen in both directions.
  for (const bool isReady : {true, false, true}) {
    screen.IsReady.Set(isReady);
    EXPECT_EQ(IsReady(), isReady);
  }
  // Published areas are passed on at once, without the frame that the pending one waits for.
  areas.AreaStream.Publish(maps.Add("next"));
  EXPECT_THAT(Shown(), ElementsAre("next"));
  screen.Restart.Execute();
  EXPECT_THAT(Asked(), ElementsAre(SceneId::LevelEditor));
}

TEST_F(StepsTest, TheLevelEditorShowsAndTestsLevels) {
  Begin<AreaSwitchStep>();
  stage.Step();
  EXPECT_EQ(menu.Mode.Value(), EditorMode::Menu);

  // Opens the list and answers it with an action on the cave, as a choice in the list would
  // arrive.
  const auto choose = [&](AreaAction action) {
    menu.ListTutorialCommand.Execute();
    EXPECT_EQ(menu.Mode.Value(), EditorMode::List);
    list.Actions.Execute({action, cave->Record});
  };
  choose(AreaAction::New);
  EXPECT_EQ(menu.Mode.Value(), EditorMode::Menu);
  choose(AreaAction::Edit);
  EXPECT_EQ(menu.Mode.Value(), EditorMode::None);
  EXPECT_THAT(Shown(), ElementsAre("cave"));
  EXPECT_THAT(Asked(), IsEmpty());
  choose(AreaAction::Play);
  EXPECT_THAT(Asked(), ElementsAre(SceneId::Level));
  // SignalRelayStep raises Code on Restart, so the test play ends in the editor again.
  EXPECT_EQ(areas.Code, SceneId::LevelEditor);
  EXPECT_TRUE(areas.PendingArea->IgnoresSavedProgress);

  Begin<AreaSwitchStep>();  // back from the test play
  stage.Steps(2);
  EXPECT_THAT(Shown(), testing::Contains("cave"));
  // The editor has taken the level over, so it is no longer pending.
  EXPECT_EQ(areas.PendingArea, nullptr);
}

TEST_F(StepsTest, ChangesMadeWhileALevelIsSavedOutliveItsTestPlay) {
  own.look.Key = "cellar";
  const app::LevelLookCatalog looks({own.look});
  std::shared_ptr<app::CellArea> opened;
  screen.ShowArea.Subscribe(test, [&](const auto& area) { opened = area; });
  auto& history = container.Get<app::EditHistory>();
  const auto level = own.Add("grotto");
  level->Record.Size = {1, 1};
  // Kind 1 marks the state at the time of saving; the later change turns it into 2, which tells
  // the two apart.
  level->Cells->Seeds = {{.Kind = 1}};
  for (const NameChoice choice : {NameChoice::Save, NameChoice::SaveCopy}) {
    auto& step = Begin<AreaSwitchStep>();
    stage.Step();
    // The history starts from the level as it is when saving begins. The change is added after
    // Copy but before the name is chosen, so it falls into the time of the save.
    history.Begin("level", ToJson(*level));
    screen.Copy.Execute(level);
    // Parsing makes a separate object, so the change isn't made to the level being saved.
    const auto changed = app::CellArea::Parse(history.LastStep());
    changed->Cells->Seeds[0].Kind = 2;
    history.Add(ToJson(*changed));
    container.Get<StatusHolder>().Submit(choice);
    // Read back instead of assumed, because a copy may be played under another id than the
    // original.
    const std::string played = areas.PendingArea->GetId();
    // Only the step goes away; the history belongs to the container and carries the change over to
    // the next one.
    step.GetObject().Destroy();

    Begin<AreaSwitchStep>();
    stage.Steps(2);
    EXPECT_EQ(opened->GetId(), played);
    // The saved state had kind 1, so 2 can only come from the change made during the save.
    EXPECT_EQ(opened->Cells->Seeds[0].Kind, 2);
    history.GiveUp();
  }
}

TEST_F(StepsTest, ARemixOfTheGamesMapBelongsToThePlayer) {
  areas.Loader = &maps;
  areas.CurrentArea = maps.map;
  const auto remix = std::make_shared<app::AreaEntry>();
  // The remix leads to a level of the game, which the player's own loader doesn't have yet.
  remix->Content.Objects = {{.Params = {{"level", "cave"}}}};
  remix->Record.Id = "map of the game";
  const auto before = own.map;
  const app::SaveSettings phrases;
  app::ContentLoader config;
  config.Key = "start";
  const app::MapCatalog configs({config});
  const auto& progress = container.Get<app::LevelStateHolder>().Current();
  container.Get<app::LevelStateHolder>().Start(config, "Local");
  // This cell marks the progress on the player's previous map, so that the checks can tell whether
  // it was kept or dropped.
  progress.Value()->AddCell({9, 9});
  // A draft of the previous map, which only a confirmed save may discard.
  app::EditHistory::Keep("map of Local", ToJson(app::AreaEntry{app::AreaEntryRecord(config), {}}));
  const auto findDraft = [] { return app::EditHistory().FindDraft("map of Local", &app::AreaEntry::Parse); };
  auto& step = Begin<AreaSetupStep>();

  const auto answer = [&](int choice) {
    // Subscribed before the command, since the question may come at once, and limited to one, so
    // that an answer can't serve a later question.
    dialogs.Requests.Take(1).Subscribe(test, [choice](const auto& question) { question.Publish(choice); });
    map.Save.Execute(remix);
    stage.Step();
  };
  // Even with no saved map there is something to lose, namely the draft, so declining must stop
  // the save.
  own.map = nullptr;
  answer(app::PromptRequest::Declined);
  EXPECT_EQ(own.map, nullptr) << "the draft would be lost";
  own.map = before;
  // Declining has to keep all three: the saved map, its progress and its draft.
  answer(app::PromptRequest::Declined);
  EXPECT_EQ(own.map, before);
  EXPECT_TRUE(progress.Value()->OpenedCells.Contains({9, 9}));
  EXPECT_TRUE(findDraft());
  answer(app::PromptRequest::Confirmed);
  EXPECT_EQ(own.map, remix);
  EXPECT_FALSE(progress.Value()->OpenedCells.Contains({9, 9})) << "that was another map";
  EXPECT_FALSE(findDraft());
  ASSERT_EQ(own.areas.size(), 1u) << "the level it leads to is included";
  // The level was stored under a new id, and the remix must now lead to that id.
  const std::string copy = own.areas.begin()->first;
  EXPECT_NE(copy, "cave") << "treasure found in one would be missing in the other";
  EXPECT_TRUE(remix->LeadsTo(copy));
  EXPECT_NE(maps.map, remix);

  // There is no second question, and no second copy.
  const auto next = std::make_shared<app::AreaEntry>();
  // This map still carries the ids of the game, so the step has to give it the ids that it chose
  // at the first save.
  next->Content.Objects = {{.Params = {{"level", "cave"}}}};
  next->Record.Id = "map of the game";
  // Nobody answers dialogs at this point, so a second question would keep the map from being
  // saved.
  map.Save.Execute(next);
  EXPECT_EQ(own.map, next);
  EXPECT_NE(next->GetId(), "map of the game");
  EXPECT_EQ(next->GetId(), remix->GetId());
  EXPECT_TRUE(next->LeadsTo(copy));
  EXPECT_EQ(own.areas.size(), 1u);

  // Nor after a restart of the program.
  step.GetObject().Destroy();
  stage.Step();
  // The new step has no memory of the first save and has to find the earlier copy among the listed
  // levels.
  own.listed = {copy};
  // Treasure already taken from the copy; starting over with a new map must make it available
  // again.
  wallet.MarkCollected(copy, "coin 1", "coin");
  Begin<AreaSetupStep>();
  next->Content.Objects = {{.Params = {{"level", "cave"}}}};
  answer(app::PromptRequest::Confirmed);
  EXPECT_TRUE(next->LeadsTo(copy) || remix->LeadsTo(copy));
  EXPECT_EQ(own.areas.size(), 1u);
  EXPECT_FALSE(wallet.IsCollected(copy, "coin 1")) << "the new map begins with full levels";
}

TEST_F(StepsTest, ACopyOfAFriendsMapBeginsWithTheProgressOnIt) {
  const app::SaveSettings phrases;
  app::ContentLoader config;
  config.Key = "start";
  const app::MapCatalog configs({config});
  auto& progress = container.Get<app::LevelStateHolder>();
  // Progress is kept under the name of the map's origin: this cell is opened on the friend's map,
  // before the player has a copy.
  progress.Start(config, "Shared 1");
  progress.Current().Value()->AddCell({9, 9});
  progress.Restore(config);
  own.map = nullptr;
  const auto copy = std::make_shared<app::AreaEntry>(app::AreaEntry{app::AreaEntryRecord(config), {}, true});
  // Names the origin, which links the copy to the progress made there.
  copy->Record.From = "Shared 1";
  areas.CurrentArea = copy;
  Begin<AreaSetupStep>();
  stage.Step();
  // The first save must bring (9, 9) over from the friend's map. The loop then opens (8, 8) on the
  // copy, and the second save must not replace that with the friend's progress again.
  for (const Vec2Int opened : {Vec2Int(9, 9), Vec2Int(8, 8)}) {  // what is opened later remains open, too
    map.Save.Execute(copy);
    progress.Start(config, "Local");
    EXPECT_TRUE(progress.Current().Value()->OpenedCells.Contains(opened));
    progress.Current().Value()->AddCell({8, 8});
    progress.Restore(config);
  }
}

TEST_F(StepsTest, TheTitleOpensOnceItIsSeen) {
  windows.IsReady.Set(false);
  Begin<CutsceneStep>();
  // Two seconds are longer than the whole opening, which ends between 1.4 and 1.6 seconds after
  // the windows are ready, so time alone must not start it.
  stage.Step(2);
  EXPECT_FALSE(title.Played.Value()) << "nobody can see it yet";
  windows.IsReady.Set(true);
  stage.Step(1.4f);
  EXPECT_FALSE(title.Played.Value());
  stage.Step(0.2f);
  EXPECT_TRUE(title.Played.Value());
}

TEST_F(StepsTest, ATouchOrKeyEndsTheOpening) {
  using Kind = InputEvent::Kind;
  for (const Kind kind : {Kind::TouchDown, Kind::MouseDown, Kind::KeyDown}) {
    // The rounds share these signals, so the result of the last one has to be taken back.
    title.Played.Set(false);
    Begin<CutsceneStep>();
    stage.Step(0.1f);
    EXPECT_FALSE(title.Played.Value());
    // Only 0.2 seconds pass in a round, far less than the opening takes, so the input must be what
    // ends it.
    Input::Get().Post({kind, 1, {}, 1, {}});
    stage.Step(0.1f);
    EXPECT_TRUE(title.Played.Value());
  }
}

TEST_F(StepsTest, TheTitleLeadsToMapsAndEditors) {
  const std::tuple<Command<>&, AreaLoader*, SceneId> ways[] = {
      {title.LoadRequest, &own, SceneId::Map},
      {title.SecondLoadRequest, &maps, SceneId::Map},
      {title.ReloadRequest, &own, SceneId::MapEditor},
      {title.SecondReloadRequest, &maps, SceneId::MapEditor},
  };
  for (const auto& [command, loader, scene] : ways) {
    auto& step = Begin<CutsceneStep>();
    command.Execute();
    // The step is already leaving for the first destination, so this command must be ignored.
    title.FinishRequest.Execute();
    EXPECT_THAT(Asked(), ElementsAre(scene)) << "one way at a time";
    // Both map commands lead to the same scene and differ only in the loader, which tells that
    // scene whose map it has.
    EXPECT_EQ(areas.Loader, loader);
    // A step that is leaving accepts no other destination, so each way needs a new one.
    step.GetObject().Destroy();
    stage.Step();
  }
  Begin<CutsceneStep>();
  // On a fresh step the same command does lead on, so above it was refused and not merely without
  // effect.
  title.FinishRequest.Execute();
  EXPECT_THAT(Asked(), ElementsAre(SceneId::LevelEditor));
}

TEST_F(StepsTest, PlayersChooseBetweenTheirOwnMapAndThoseOfOthers) {
  using Map = std::shared_ptr<app::AreaEntry>;
  constexpr int Yes = app::PromptRequest::Confirmed, No = app::PromptRequest::Declined;
  const Map none, mine = own.map, old = std::make_shared<app::AreaEntry>(), latest = std::make_shared<app::AreaEntry>();
  // Used up in order, one for each question. A question too many fails in the subscriber, and an
  // answer left over fails at the end of the round.
  std::vector<int> answers;
  dialogs.Requests.Subscribe(test, [&](const auto& question) {
    ASSERT_FALSE(answers.empty());
    const int answer = answers.front();
    answers.erase(answers.begin());
    question.Publish(answer);
  });
  // Each case holds the own map, those of others, the command, the answers and the map expected.
  // With an own map and two others, the first Yes turns to the others and the second takes the
  // latest, while No there takes the old one. With no own map and a single other, playing needs no
  // question, but editing asks whether to build on it, and No opens the editor with no map.
  const std::tuple<Map, AreaLoader::Entries, Command<>&, std::vector<int>, Map> cases[] = {
      {mine, {}, title.LoadRequest, {}, mine},
      {mine, {old, latest}, title.LoadRequest, {No}, mine},
      {mine, {old, latest}, title.LoadRequest, {Yes, Yes}, latest},
      {mine, {old, latest}, title.LoadRequest, {Yes, No}, old},
      {none, {latest}, title.LoadRequest, {}, latest},
      {none, {old, latest}, title.LoadRequest, {No}, old},
      {mine, {latest}, title.ReloadRequest, {}, mine},
      {none, {old, latest}, title.ReloadRequest, {Yes, Yes}, latest},
      {none, {latest}, title.ReloadRequest, {No}, none},
  };
  for (const auto& [map, others, command, choices, opened] : cases) {
    auto& step = Begin<CutsceneStep>();
    // Changed after the step was made, as the maps are looked up when a command arrives.
    own.map = map;
    own.shared = others;
    answers = choices;
    command.Execute();
    stage.Step();
    EXPECT_EQ(Asked().size(), 1u);
    EXPECT_EQ(areas.CurrentArea, opened);
    EXPECT_THAT(answers, IsEmpty());
    step.GetObject().Destroy();
    stage.Step();
  }
  Begin<CutsceneStep>();
  own.map = mine;
  // Closing the question is not the same as No, which would have opened the own map: the player
  // stays on the title.
  answers = {app::PromptRequest::Dismissed};
  title.LoadRequest.Execute();
  stage.Step();
  EXPECT_THAT(Asked(), IsEmpty()) << "neither was chosen";
}

TEST_F(StepsTest, AMapThatCannotBeLoadedFailsOnlyItsRequest) {
  std::vector<std::string> said;
  messages.Show.Subscribe(test, [&](const std::string& text) { said.push_back(text); });
  Begin<CutsceneStep>();
  // The own loader fails and the other one has no map. Each request ends in a message, and the
  // first failure must not keep the second from being tried.
  own.isBroken = true;
  title.LoadRequest.Execute();
  maps.map = nullptr;
  title.SecondLoadRequest.Execute();
  EXPECT_THAT(Asked(), IsEmpty());
  EXPECT_EQ(said.size(), 2u);
  areas.IsMapBroken = true;  // between the title and the map, or while a level was played
  Begin<CutsceneStep>();
  stage.Step();
  EXPECT_EQ(said.size(), 3u);

  // To edit, players may start with a new map.
  for (const int answer : {app::PromptRequest::Declined, app::PromptRequest::Confirmed}) {
    // The own map still can't be loaded, so the editor asks first: declining stays on the title,
    // confirming leaves for the editor without a current map.
    dialogs.Requests.Take(1).Subscribe(test, [answer](const auto& question) { question.Publish(answer); });
    title.ReloadRequest.Execute();
    stage.Step();
    EXPECT_EQ(Asked().size(), answer == app::PromptRequest::Confirmed ? 1u : 0u);
  }
  EXPECT_EQ(areas.CurrentArea, nullptr);
}

TEST_F(StepsTest, APlayerWithoutAMapGoesStraightToTheEditor) {
  own.map = nullptr;
  Begin<CutsceneStep>();
  title.ReloadRequest.Execute();
  // Nobody answers dialogs here and no frame passes, so a question on the way would leave this
  // list empty.
  EXPECT_THAT(Asked(), ElementsAre(SceneId::MapEditor));
}

}  // namespace
}  // namespace flow
