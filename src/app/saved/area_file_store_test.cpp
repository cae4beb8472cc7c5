/*
 * Runs AreaFileStore on real files in a temporary folder, and BuiltInAreaCatalog on a content
 * folder made in the same place. Each test gets its own fixture with one store, the configurations
 * that levels and maps refer to, and a log that records what is reported. Tests either go through
 * the store or write files beside it, which is how shared, damaged and old files arrive. Store
 * calls are tasks, so Result drives the workers and the main thread by turns until a value is
 * there. Many tests compare the whole log, so an unexpected line fails them too.
 */
#include "app/saved/area_file_store.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "app/content/content_loader.h"
#include "app/content/tile_content_library.h"
#include "app/saved/built_in_area_catalog.h"
#include "app/saved/edit_history.h"
#include "engine/assets/content.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/crypto/crypto.h"
#include "engine/data/json.h"
#include "engine/objects/stage.h"
#include "engine/streams/loop.h"

namespace app {
namespace {

using engine::Files;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The order of the members matters: the folder comes before the store, whose constructor creates
// its folders, and is destroyed after it. The tiles and the map come before the catalogs that are
// built from them.
struct AreaTest : testing::Test {
  AreaTest() {
    ice.Key = "ice";
    sand.Key = "sand";
    map.Key = "start";
    map.SetName("map_07");
  }
  // The content folder is a global setting. One test points it into its temporary folder, which is
  // gone afterwards, so it is set back here for the tests that follow.
  ~AreaTest() override { engine::Content::SetFolder("content"); }

  // Runs the workers and the main thread until the task is done.
  template <class T>
  T Result(engine::Task<T> task) {
    // The coroutine writes into this local variable by reference, so the function must not return
    // before the task is done. If the task throws, nothing is assigned and the default stays:
    // null, false or an empty list.
    T result{};
    engine::Run(Keep(owner, task, result));
    // One round may not be enough: a task can go back and forth between a worker and the main
    // thread several times.
    while (!task.IsDone()) {
      engine::Loop::WaitForWorkers();
      stage.Step();
    }
    return result;
  }
  template <class T>
  static engine::Task<> Keep(engine::Owner&, engine::Task<T> task, T& result) {
    result = co_await task;
  }

  // The size of 2 by 3 needs six seeds, one for each cell. Tests that damage a file search its
  // JSON for the values given here, such as the seed {2, 200} or the position 1.5, so a change
  // here can break them.
  std::shared_ptr<CellArea> MakeArea(const std::string& id, const std::string& name = "Cave") {
    auto area = std::make_shared<CellArea>();
    area->Record = AreaRecord(id, {2, 3}, sand, name);
    area->Cells->Seeds = {{1, 5}, {0, 1}, {2, 200}, {}, {}, {}};
    area->Cells->Items = {
        {.Version = 1, .Id = "o", .DefinitionId = "lamp", .Position = {1.5f, 2}, .Params = {{"a", "b"}}}};
    return area;
  }
  // The JSON of a level with `count` equal things, all in one place.
  std::string Crowded(int count, engine::Vec2 place) {
    const auto area = MakeArea("bad");
    area->Cells->Items.assign(static_cast<std::size_t>(count), {.Id = "o", .Position = place});
    return engine::ToJson(*area);
  }
  // The id goes into the path as it is, without the escaping of the store, so it must be a plain
  // file name.
  std::string LevelFile(const std::string& id) { return folder.Path() + "/levels/" + id + ".level"; }

  engine::TemporaryFolder folder;
  engine::Stage stage;
  engine::Owner owner;
  TileContentLibrary ice, sand;
  LevelLookCatalog looks{{ice, sand}};
  ContentLoader map;
  MapCatalog maps{{map}};
  AreaFileStore store;
  engine::LogCapture log;
};

TEST_F(AreaTest, SavesLevelsInFiles) {
  const auto area = MakeArea("one");
  area->IgnoresSavedProgress = true;
  EXPECT_TRUE(Result(store.SaveArea(area)));
  // The list is sorted by time, so the two saves need different times for their order to be
  // certain.
  engine::Clock::Advance(engine::TimeSpan::FromSeconds(1));
  EXPECT_TRUE(Result(store.SaveArea(MakeArea("two"))));

  // A second store has nothing in memory, so the level must come from the file. The temporary
  // store lives until the end of the statement, and so outlasts the task.
  const auto loaded = Result(AreaFileStore().LoadArea("one", true));
  ASSERT_TRUE(loaded);
  EXPECT_EQ(engine::ToJson(*loaded), engine::ToJson(*area));
  EXPECT_EQ(loaded->GetConfig(), &sand);
  // This flag is not part of the JSON, which is why the texts above are equal although it differs.
  EXPECT_FALSE(loaded->IgnoresSavedProgress);

  const auto list = Result(store.ListAreas());
  ASSERT_EQ(list.size(), 2u);
  EXPECT_EQ(list[0].GetLabel(), "Cave (two)") << "the newest comes first";
  EXPECT_EQ(list[0].State, &store);

  EXPECT_TRUE(Result(store.DeleteArea("one")));
  // Deleting a level that is already gone counts as success.
  EXPECT_TRUE(Result(store.DeleteArea("one")));
  EXPECT_EQ(Result(store.ListAreas()).size(), 1u);
  EXPECT_EQ(Result(store.LoadArea("one", false)), nullptr);
  EXPECT_THAT(log.Texts(), IsEmpty());
  EXPECT_EQ(Result(store.LoadArea("one", true)), nullptr);
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("no level \"one\"")));
}

TEST_F(AreaTest, TheLastOfSeveralSavesWins) {
  for (int i = 0; i < 20; ++i) {
    const auto area = MakeArea("one", std::to_string(i));
    // The saves are only started, not awaited, so many can be under way at once. The load that
    // follows must still come after all of them.
    engine::Run(store.SaveArea(area));
  }
  EXPECT_EQ(Result(store.LoadArea("one", true))->Record.Name, "19");
}

TEST_F(AreaTest, FilesCannotLeaveTheirFolderWhateverTheirName) {
  for (const std::string id : {"../escaped", "/tmp/escaped", "..", ""}) {
    EXPECT_TRUE(Result(store.SaveArea(MakeArea(id)))) << id;
    EXPECT_TRUE(Result(store.LoadArea(id, true))) << id;
  }
  EXPECT_THAT(Files::FilesIn(folder.Path()), IsEmpty());
  // Each of the four ids gives a level and its .info file, so 4 * 2 = 8. The count also shows that
  // no two ids share a name, and it would notice a file that went to /tmp, which the check above
  // cannot see.
  EXPECT_EQ(Files::FilesIn(folder.Path() + "/levels").size(), 8u);
}

TEST_F(AreaTest, RejectsInvalidFilesWithOneLine) {
  const std::string good = engine::ToJson(*MakeArea("bad"));
  // Replaces the first place where `part` occurs. If the format changes and `part` is no longer
  // found, replace throws, so a case cannot pass with an undamaged file.
  const auto with = [&](const std::string& part, const std::string& other) {
    std::string text = good;
    return text.replace(text.find(part), part.size(), other);
  };
  // The number of seeds fits the size here, so that only the size itself can be the reason for the
  // refusal.
  const auto large = MakeArea("bad");
  large->Record.Size = {101, 1};
  large->Cells->Seeds.resize(101);
  // An empty `problem` matches any text: only the single line is required then. Some cases aim at
  // one check: 1000000 * 1000000 overflows 32 bits, and -2 * -3 is 6, just the number of seeds, so
  // comparing the product alone would accept it. The text of spaces is one byte longer than 4 MiB.
  const struct {
    std::string content, problem;
  } cases[] = {
      {"", ""},
      {"null", ""},
      {"[1]", "expected"},
      {good.substr(0, 50), ""},
      {std::string(200, '['), ""},
      {std::string((4 << 20) + 1, ' '), "too large"},
      {with(R"("x":2,"y":3)", R"("x":1000000,"y":1000000)"), "has 6"},
      {with(R"("x":2,"y":3)", R"("x":-2,"y":-3)"), "has 6"},
      {with(R"("t":2)", R"("t":-2)"), "kind -2"},
      {with(R"("v":200)", R"("v":300)"), ""},
      {with(R"("x":1.5)", R"("x":1e30)"), "outside"},
      {with(R"("s":0.0)", R"("s":1e9)"), "too large"},
      {with(R"("a":"b")", R"("a":")" + std::string(250'001, 'b') + '"'), "too long"},
      {Crowded(100, {1, 1}), "too many things are"},
      {Crowded(1001, {0, 0.2f}), "1001 things"},
      {engine::ToJson(*large), "too many"},
  };
  for (const auto& [content, problem] : cases) {
    Files::Write(LevelFile("bad"), content);
    // Exactly one line is expected for each case, so those of the case before must go.
    log.Clear();
    EXPECT_EQ(Result(store.LoadArea("bad", true)), nullptr) << content.substr(0, 300);
    EXPECT_THAT(log.Texts(), ElementsAre(AllOf(HasSubstr("loading the level \"bad\""), HasSubstr(problem))));
    // A refused file stays as it was, so the player can still rescue it.
    EXPECT_EQ(Files::Read(LevelFile("bad")), content);
  }
}

TEST_F(AreaTest, ImportsSharedLevels) {
  const auto cave = MakeArea("one", std::string(500'000, '\n'));
  for (int times = 0; times < 2; ++times) {  // a level that arrives twice is stored once
    Files::Write(LevelFile("Cave (one)"), engine::ToJson(*cave));
    const auto list = Result(store.ListAreas());
    ASSERT_EQ(list.size(), 1u);
    // The half million line breaks become spaces, and the name is cut to 39 of them and an
    // ellipsis, 40 characters in all.
    EXPECT_EQ(list[0].Name, std::string(39, ' ') + "…") << "otherwise lists would show nothing else";
  }
  EXPECT_NE(Result(store.LoadArea("one", true)), nullptr);

  // Another player has changed it twice, and sends both versions with a map, also twice.
  cave->Cells->Items.push_back(cave->Cells->Items[0]);
  // The text is taken while the level has two things. It is emptied only afterwards, so the older
  // version has two, the newer none, and the one already imported has one.
  const std::string older = LevelFile("the version before"), olderText = engine::ToJson(*cave);
  cave->Cells->Items.clear();
  auto sent =
      std::make_shared<AreaEntry>(AreaEntry{AreaEntryRecord(map), {{{.Id = "door", .Params = {{"level", "one"}}}}}});
  for (int times = 0; times < 2; ++times) {
    Files::Write(older, olderText);
    // Makes this file clearly older than the two below, whatever the resolution of file times.
    std::filesystem::last_write_time(older, std::filesystem::last_write_time(older) - std::chrono::hours(1));
    for (const char* const name : {"Cave", "Cave (1)"}) Files::Write(LevelFile(name), engine::ToJson(*cave));
    Files::Write(folder.Path() + "/levels/8 (1).map", engine::ToJson(*sent));
    // The three are the level imported first, the older version and the newer one. The second copy
    // of the newer one adds nothing, nor does the whole second round.
    EXPECT_EQ(Result(store.ListAreas()).size(), 3u);
    // Otherwise a late deletion could remove the file that the next round writes under the same
    // name.
    engine::Loop::WaitForWorkers();  // until the file is deleted
  }
  // The versions that came later have not replaced the level that was here under this id.
  EXPECT_EQ(Result(store.LoadArea("one", true))->Cells->Items.size(), 1u);
  const auto played = Result(store.ListSharedEntries("start")).back();
  const auto level = Result(store.LoadArea(*played->Content.Objects[0].Params["level"], true));
  EXPECT_TRUE(level && level->Cells->Items.empty()) << "its door leads to the level that came with it";
  EXPECT_THAT(log.Texts(), IsEmpty());
}

TEST_F(AreaTest, MapsThatArriveTogetherLeadToTheirOwnLevels) {
  for (const std::string friendsName : {"Ann", "Bob"}) {  // Bob has built on Ann's map, and changed her level
    const auto cave = MakeArea("one", friendsName);
    // The cells must differ, since the version below is derived from them and not from the name.
    // With equal cells, both maps would name the same version.
    if (friendsName == "Bob") cave->Cells->Items.clear();
    AreaEntry sent{AreaEntryRecord(map), {{{.Id = "door", .Params = {{"level", "one"}}}}}};
    // Both maps lead to a level "one". This entry tells which of the two levels each of them
    // means, so it must be derived from the cells in their final state.
    sent.Record.Versions["one"] = DeriveId("one", engine::ToJson(*cave->Cells));
    sent.Record.From = friendsName;
    Files::Write(LevelFile("Cave " + friendsName), engine::ToJson(*cave));
    Files::Write(folder.Path() + "/levels/" + friendsName + ".map", engine::ToJson(sent));
  }
  const auto maps = Result(store.ListSharedEntries("start"));
  ASSERT_EQ(maps.size(), 2u);
  for (const auto& received : maps) {
    const auto level = Result(store.LoadArea(*received->Content.Objects[0].Params["level"], true));
    // The name of the level was set to that of the sender, so it shows whether the door leads to
    // the right one.
    EXPECT_EQ(level->Record.Name, received->Record.From);
  }
}

TEST_F(AreaTest, MapsReplaceAllIdsAtOnce) {
  AreaEntry moved{{}, {{{.Params = {{"level", "a"}}}, {.Params = {{"level", "b"}}}}}};
  // Replacing one id after the other would turn a into b and then b into c, and both doors would
  // lead to c.
  moved.Redirect({{"a", "b"}, {"b", "c"}});
  EXPECT_EQ(moved.Content.Objects[0].Params["level"], "b");
  EXPECT_EQ(moved.Content.Objects[1].Params["level"], "c");
}

TEST_F(AreaTest, OneInvalidFileHidesNoLevel) {
  // Three levels are saved, and three must be listed below: "bad" with a broken .info file, "one"
  // untouched, and "two" with a folder in the place of its .info file. The two files added further
  // down must neither count nor stop the list.
  for (const char* const id : {"bad", "one", "two"}) Result(store.SaveArea(MakeArea(id)));
  Files::Write(folder.Path() + "/levels/bad.info", "{");
  Files::Delete(folder.Path() + "/levels/two.info");
  Files::CreateFolder(folder.Path() + "/levels/two.info");
  // If each slash is written as %2F, as in the exported names, 99 of them take 297 characters,
  // more than the 255 that common file systems allow.
  Files::Write(LevelFile("shared"), engine::ToJson(*MakeArea(std::string(99, '/'))));  // no file can have this name
  // Reading this file never reaches an end, so the store must give up by itself.
  std::filesystem::create_symlink("/dev/zero", LevelFile("endless"));
  EXPECT_EQ(Result(store.ListAreas()).size(), 3u);
  EXPECT_THAT(log.Texts(), testing::Contains(HasSubstr("\"bad\"")));
}

TEST_F(AreaTest, ADamagedMapIsSetAsideBeforeItIsReplaced) {
  const std::string path = folder.Path() + "/maps/start.map";
  const auto entry = std::make_shared<AreaEntry>(AreaEntry{AreaEntryRecord(map), {}});
  // The first text is broken JSON. The second is valid JSON, but not a valid map.
  for (const char* const damaged : {"{\"st\"", "{}"}) {
    Files::Write(path, damaged);
    log.Clear();
    Result(store.LoadEntry("start"));
    EXPECT_EQ(log.Count(engine::LogLevel::Exception), 1) << "it throws, because this does not mean that there is none";
    {
      // Writes fail while this object lives. The block ends it, so that the saves below succeed.
      const engine::FileFault fullDisk("write");
      EXPECT_FALSE(Result(store.SaveEntry(entry)));
    }
    // A save that fails must leave the damaged map where it was.
    EXPECT_EQ(Files::Read(path), damaged);
    EXPECT_TRUE(Result(store.SaveEntry(entry)));
    // The second save replaces a good map, which must not be set aside. If it were, the good map
    // would take the name .damaged2 in the first round, and the check after the loop would fail.
    EXPECT_TRUE(Result(store.SaveEntry(entry)));
    EXPECT_TRUE(Result(store.LoadEntry("start")));
  }
  EXPECT_EQ(Files::Read(path + ".damaged"), "{\"st\"");
  EXPECT_EQ(Files::Read(path + ".damaged2"), "{}");

  Files::Write(LevelFile("one"), "{");
  EXPECT_FALSE(Result(store.LoadArea("one", true)));
  EXPECT_TRUE(Result(store.SaveArea(MakeArea("one"))));
  EXPECT_EQ(Files::Read(LevelFile("one") + ".damaged"), "{") << "nor is a damaged level lost";
}

TEST_F(AreaTest, KeepsMapsOfOtherPlayersBesideOnesOwn) {
  const AreaEntry one{AreaEntryRecord(map), {}}, two{AreaEntryRecord(map), {}};
  // Has the same record as `one`, and so the same id: it is a later version of that map, with one
  // object more.
  const AreaEntry next{one.Record, {{{.Id = "flag"}}}};
  const auto age = [](const std::string& path, int hours) {
    std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) - std::chrono::hours(hours));
  };
  Files::Write(folder.Path() + "/levels/8 (1).map", engine::ToJson(one));
  Files::Write(folder.Path() + "/levels/8 (1) (2).map", engine::ToJson(next));  // the player keeps both files
  age(folder.Path() + "/levels/8 (1).map", 1);
  auto maps = Result(store.ListSharedEntries("start"));
  ASSERT_EQ(maps.size(), 1u);
  EXPECT_EQ(maps[0]->Content.Objects.size(), 1u) << "the newest version counts";

  // The stored map is now an hour old, and the file that arrives next is nine hours old. By file
  // time alone the new one would come first, but the time of its arrival counts, so it comes last.
  age(folder.Path() + "/maps/" + one.GetSharedKey() + ".map", 1);
  Files::Write(folder.Path() + "/levels/8 (2).map", engine::ToJson(two));
  age(folder.Path() + "/levels/8 (2).map", 9);
  EXPECT_FALSE(Result(store.LoadEntry("start"))) << "none of them is the player's own";
  // Saving a received map as the player's own does not take it from the list of those received.
  Result(store.SaveEntry(maps[0]));
  maps = Result(store.ListSharedEntries("start"));
  ASSERT_EQ(maps.size(), 2u);
  EXPECT_EQ(maps[0]->GetId(), one.GetId());
  EXPECT_EQ(maps[1]->GetId(), two.GetId()) << "it has arrived last, however old the file is";
}

// Files as the program left them on 1 January 2027. They must never be changed.
TEST_F(AreaTest, OpensLevelsAndMapsOfOlderVersions) {
  std::filesystem::copy("tests/saved_game", folder.Path(),
                        std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
  // The old files refer to their configurations by these keys, so the fixture's objects take them
  // before anything is loaded.
  sand.Key = "cellar";
  map.Key = "map_00";
  const auto levels = Result(store.ListAreas());
  ASSERT_EQ(levels.size(), 1u);
  EXPECT_EQ(levels[0].Name, "Old cave");
  const auto cave = Result(store.LoadArea(levels[0].Id, true));
  ASSERT_TRUE(cave);
  EXPECT_EQ(cave->GetConfig(), &sand);
  EXPECT_EQ(cave->Cells->Items.size(), 4u);
  EXPECT_EQ(Result(store.LoadEntry("map_00"))->Content.Objects.size(), 1u);
  EXPECT_EQ(EditHistory().FindDraft("level", &CellArea::Parse)->GetSize(), engine::Vec2Int(10, 10));
  EXPECT_THAT(log.Texts(), IsEmpty());

  // Older editors allowed more things in one place.
  Files::Write(LevelFile("bad"), Crowded(30, {1, 1}));
  // Thirty things in one place still load, while the test of invalid files has a hundred refused.
  EXPECT_TRUE(Result(store.LoadArea("bad", true)));
}

TEST_F(AreaTest, AFailedWriteIsReported) {
  Result(store.SaveArea(MakeArea("one", "old")));
  // Only writes fail, so the level can still be read below. It must be the old one: a failed save
  // may not leave a cut or empty file.
  const engine::FileFault fault("write");
  EXPECT_FALSE(Result(store.SaveArea(MakeArea("one", "new"))));
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("saving the level \"one\"")));
  EXPECT_EQ(Result(store.LoadArea("one", true))->Record.Name, "old");
}

TEST_F(AreaTest, SavesMapsUnderTheKeyOfTheirConfiguration) {
  const auto entry = std::make_shared<AreaEntry>(AreaEntry{AreaEntryRecord(map), {{{.Id = "o", .Position = {3, 4}}}}});
  EXPECT_TRUE(Result(store.SaveEntry(entry)));
  const auto loaded = Result(store.LoadEntry("start"));
  ASSERT_TRUE(loaded);
  EXPECT_EQ(engine::ToJson(*loaded), engine::ToJson(*entry));
  EXPECT_EQ(loaded->GetDisplayName(), "8 (" + entry->GetId().substr(0, 8) + ")");

  entry->Record.Id = "00000000-0000-0000-0000-000000000000";
  EXPECT_TRUE(Result(store.SaveEntry(entry)));
  // The store reports this id, gives the entry a new one and still saves it. The new id is set in
  // the caller's object, so that it agrees with the file.
  EXPECT_EQ(log.Count(engine::LogLevel::Error), 1);
  EXPECT_EQ(Result(store.LoadEntry("start"))->GetId(), entry->GetId());
  EXPECT_FALSE(entry->GetId().starts_with("00000000"));

  log.Clear();
  EXPECT_FALSE(Result(store.SaveEntry(std::make_shared<AreaEntry>())));
  EXPECT_EQ(Result(store.LoadEntry("nowhere")), nullptr);
  EXPECT_THAT(log.Texts(), testing::Contains(HasSubstr("no map \"nowhere\"")));
}

TEST_F(AreaTest, ExportsLevelsUnderTheirNames) {
  Result(store.SaveArea(MakeArea("one", "../Cave")));
  engine::Run(store.ExportAll(folder.Path()));
  // Result cannot hold a task without a value, so a fixed number of rounds stands in for waiting
  // until it is done.
  for (int i = 0; i < 8; ++i) {
    engine::Loop::WaitForWorkers();
    stage.Step();
  }
  // The first dot and the slash are escaped, so the name of a level cannot lead out of the folder
  // chosen for the export.
  EXPECT_THAT(Files::FilesIn(folder.Path()), ElementsAre("%2E.%2FCave (one).level"));
}

TEST_F(AreaTest, BuiltInLevelsAreCopiesAndCannotBeChanged) {
  Files::CreateFolder(folder.Path() + "/areas/first");
  // The ids "z" and "a" run against the order of the file names, so the list shows that the file
  // names decide.
  Files::Write(folder.Path() + "/areas/first/1 lake.level", engine::ToJson(*MakeArea("z", "Lake")));
  Files::Write(folder.Path() + "/areas/first/2 cave.level", engine::ToJson(*MakeArea("a")));
  Files::Write(folder.Path() + "/areas/first/3 bad.level", "{}");
  Files::Write(folder.Path() + "/areas/first/start.map", engine::ToJson(AreaEntry{AreaEntryRecord(map), {}}));
  engine::Content::SetFolder(folder.Path());

  BuiltInAreaCatalog catalog;
  catalog.SetName("Tutorial");
  catalog.Folder = "areas/first";
  const auto list = Result(catalog.ListAreas());
  EXPECT_EQ(log.Count(engine::LogLevel::Exception), 1);
  ASSERT_EQ(list.size(), 2u);
  EXPECT_EQ(list[0].Name, "Lake");
  const auto area = Result(catalog.LoadArea("a", true));
  EXPECT_EQ(area->GetState(), &catalog);
  area->IgnoresSavedProgress = true;
  // The things are reached through the shared pointer Cells. Copying the level alone would empty
  // the original as well.
  area->Cells->Items.clear();
  EXPECT_FALSE(Result(catalog.LoadArea("a", true))->IgnoresSavedProgress);
  EXPECT_EQ(Result(catalog.LoadArea("a", true))->Cells->Items.size(), 1u);
  EXPECT_TRUE(Result(catalog.LoadEntry("start")));

  log.Clear();
  EXPECT_EQ(Result(catalog.LoadArea("b", false)), nullptr);
  EXPECT_THAT(log.Texts(), IsEmpty());
  EXPECT_EQ(Result(catalog.LoadEntry("b")), nullptr);
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("no map \"b\"")));
  // The exception comes from the call itself, before Result has a task to run. Thrown inside a
  // task, it would not get here.
  EXPECT_THROW(Result(catalog.SaveArea(area)), engine::NotSupportedError);
}

TEST_F(AreaTest, ALevelCanBeCopiedUnderANewIdentity) {
  const auto area = MakeArea("one");
  area->SetState(&store);
  const auto copy = area->Create(engine::NewGuid(), "Copy");
  EXPECT_EQ(copy->Record.Name, "Copy");
  EXPECT_EQ(copy->GetSize(), area->GetSize());
  EXPECT_EQ(copy->GetState(), &store);
  // Compares the pointers: the copy has its own record but shares the cells, so a change to the
  // cells shows in both.
  EXPECT_EQ(copy->Cells, area->Cells);

  AreaRecord record("id", {5, 5}, nullptr);
  record.SetState(&store);
  // Without a configuration, the record takes the first one of the catalog.
  EXPECT_EQ(record.Config, &ice);
  EXPECT_EQ(&AreaRecord::GetDefault(), &AreaRecord::GetDefault());
  EXPECT_EQ(AreaRecord::GetDefault().GetShortLabel(), "area_00000000");
}

TEST_F(AreaTest, MapsAreAsLargeAsTheirObjectsNeed) {
  // Each side is the highest cell plus one, but at least 10. Positions are rounded to the nearest
  // cell: 15.2 is on cell 15 and gives 16, while 9.6 is on cell 10 and gives 11.
  const struct {
    std::vector<engine::Vec2> places;
    engine::Vec2Int size;
  } cases[] = {{{}, {10, 10}},
               {{{3, 12}, {15.2f, 4}}, {16, 13}},
               {{{10, 0}}, {11, 10}},
               {{{15.5f, 0}}, {17, 10}},  // which is on cell 16
               {{{9.6f, 14.5f}}, {11, 16}}};
  for (const auto& [places, size] : cases) {
    AreaContent content;
    for (const auto& place : places) content.Objects.push_back({.Position = place});
    EXPECT_EQ(content.ComputeSize(), size);
  }
}

}  // namespace
}  // namespace app
