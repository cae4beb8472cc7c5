// A game in which the player pays, earns and wins, killed before each change on disk: the balances must be consistent
// at the next start.
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>

#include "app/saved/progress_data_store.h"
#include "board/object_state_registry.h"
#include "engine/assets/assets.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/context/contexts.h"
#include "engine/input/program.h"
#include "game/game.h"
#include "gameplay/character_context.h"
#include "services/game_run_for_test.h"
#include "services/offer_service.h"

namespace game {
namespace {

namespace fs = std::filesystem;
using app::StatRecord;
using engine::Contexts;
using engine::InputScript;
using foundation::AmountKind;
using services::GameRun;
using services::OfferPrice;
using services::OfferService;

// One action a line. `buy` and `win` exist only once the test has registered them.
constexpr const char* Play = R"(
cell 2 3
wait 1.5
cell 2 4
buy amounts
wait 2.5
buy money
cell 3 1            # a flag
wait 2.5
cell 2 5            # a door
click pay
reach 2
win
click on
wait 3               # back on the map
wait 2.5
)";

// Buys the first offer that is paid in the wanted way and needs no video. If there is none, it
// returns false, and the script tries again later.
bool Buy(const std::string& paidWith) {
  auto& offers = Contexts::Get().Program().Get<OfferService>();
  for (const auto& offer : offers.GetModel().Offers.Values()) {
    const OfferPrice price = offer.Definition->PaidWith;
    // For `buy amounts` the second test skips offers for money (true != false) and lets the others
    // pass (false != false). For `buy money` it is the other way round.
    if (price == OfferPrice::Video || (price == OfferPrice::Money) != (paidWith == "money")) continue;
    offers.Buy.Execute(offer);
    // The question whether the purchase is paid comes up only after Execute, so the answer has to
    // follow it. It is given directly, without a click on the panel.
    if (price == OfferPrice::Money) engine::Outside::Get().questions.Answer("paid");
    return true;
  }
  return false;
}

// Takes everything in the level at once and then sends the character's signal, in place of playing
// to the end.
bool Win(const std::string&) {
  auto& level = Contexts::Get().OfScene();
  auto& registry = level.Get<board::LevelObjectStates>().Registry;
  std::vector<std::string> things;
  // The ids are copied first, so that marking things cannot disturb a loop over the records.
  for (const auto& [id, record] : registry.GetRecords()) things.push_back(id);
  for (const auto& id : things) registry.MarkCollectedNow(id);
  level.Get<gameplay::CharacterContext>().SignalCommand.Execute();
  return true;
}

// The data folder as it is on disk.
using Disk = std::map<std::string, std::string>;

// Maps the path of each file, relative to the folder, to its content. Two moments can thus be
// compared with ==, and Write can put one into another folder. Empty folders are left out.
Disk Read(const fs::path& folder) {
  Disk disk;
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (entry.is_regular_file()) disk[fs::relative(entry, folder)] = engine::Files::Read(entry.path());
  }
  return disk;
}

void Write(const Disk& disk, const fs::path& folder) {
  for (const auto& [name, content] : disk) {
    // Files may lie in subfolders, which a fresh temporary folder does not have.
    fs::create_directories((folder / name).parent_path());
    std::ofstream(folder / name) << content;
  }
}

// The player's balances, less what the starting amounts, the open cells, flags and levels, and the sold offers account
// for.
struct Surplus {
  // Must stay the first field: the default comparison goes by the order of declaration, so in a
  // set the states without a win come before those with one.
  bool hasWon;
  // Has no entries of 0 when it comes from NextStart.
  std::map<AmountKind, int> amounts;
  auto operator<=>(const Surplus&) const = default;
};

// GoogleTest finds this function by its name and uses it in the messages of failed expectations.
void PrintTo(const Surplus& surplus, std::ostream* out) {
  *out << (surplus.hasWon ? "won" : "not won");
  for (const auto& [kind, amount] : surplus.amounts) *out << ", " << amount << " of kind " << static_cast<int>(kind);
}

// The test sets these balances before the play, and NextStart subtracts the same ones. Stars are
// listed although they are 0, since only kinds in this table are read from the wallet.
const std::map<AmountKind, int> Beginning{
    {AmountKind::Energy, 40}, {AmountKind::Coins, 500}, {AmountKind::Gems, 50}, {AmountKind::Stars, 0}};

// Starts the game on the data now on disk and does its accounts: what was spent is added again,
// what was earned is taken off. With 30 of 40 energy left and one cell opened for 10, -10 + 10
// gives 0. The caller must reload the preferences first, or the run sees those of the previous
// folder.
Surplus NextStart() {
  GameRun run;
  Surplus surplus{.hasWon = false, .amounts = {}};
  const auto add = [&](const foundation::AmountPair& pair) { surplus.amounts[pair.Kind] += pair.Amount; };
  const auto owned = run.Get<app::Wallet>().GetSnapshot();
  for (const auto& [kind, amount] : Beginning) add({kind, owned.Get(kind) - amount});

  for (const auto& offer : run.Get<OfferService>().GetModel().Offers.Values()) {
    // Only an offer with no purchases left counts as sold, and it counts once.
    if (offer.PurchasesLeft > 0) continue;
    add(offer.Definition->GetPrice());
    add(-offer.Reward);
  }
  const auto& prices = *engine::Assets::Find<foundation::AmountDefaults>("config/AmountDefaults");
  const app::ProgressData& map = run.Get<app::ProgressDataStore>().Get("Production", "map_00");
  // The cells open from the start cost nothing, so only the further ones are charged for.
  const auto cells = map.OpenedCells.size() - app::ProgressData::StartCells().size();
  for (std::size_t i = 0; i < cells; ++i) add(prices.OpenCell);
  // A flag that is set has brought 5 stars, so these are taken off again.
  for (const auto& flag : map.Flags) add({AmountKind::Stars, flag.IsSet ? -5 : 0});
  for (const auto& level : map.Stats) {
    if (level.LastAt > engine::DateTime()) add(prices.StartArea);  // otherwise only its door is visible
    surplus.hasWon |= level.Status == StatRecord::Completed;
  }
  // A win may still be pending while no level is marked as completed. It counts all the same.
  surplus.hasWon |= map.PendingStat.has_value();
  // Without this, a balanced account such as {Coins: 0} would differ from Surplus{}, whose map is
  // empty.
  std::erase_if(surplus.amounts, [](const auto& amount) { return amount.second == 0; });
  return surplus;
}

// tests/saved_game is a player's data from 1 January 2027. Nothing there may ever be changed.
TEST(SavedGame, KeepsAllProgressFromAnEarlierVersion) {
  const engine::LogCapture log;
  const engine::TemporaryFolder folder;
  // The run may write to its data, so it gets a copy and the saved game stays as it is.
  fs::copy("tests/saved_game", folder.Path(), fs::copy_options::recursive);
  // Has to come after the copying and before the run, which would otherwise use preferences read
  // earlier.
  engine::Preferences::Reload();
  GameRun run;
  for (const auto& [kind, amount] :
       {std::pair(AmountKind::Energy, 32), {AmountKind::Coins, 230}, {AmountKind::Gems, 5}, {AmountKind::Stars, 7}}) {
    EXPECT_EQ(run.Amount(kind), amount) << static_cast<int>(kind);
  }
  EXPECT_EQ(run.Get<app::Wallet>().GetBoost(0).Value().Charges, 3);
  EXPECT_EQ(run.Get<app::Wallet>().GetCollected("f3a96b15-6a1e-4a0e-9a55-3d1b6a4c0103").size(), 32u);
  const app::ProgressData& map = run.Get<app::ProgressDataStore>().Get("Production", "map_00");
  EXPECT_EQ(std::ranges::count_if(map.Stats, &StatRecord::IsCompleted), 2);
  EXPECT_EQ(log.Count(engine::LogLevel::Exception), 0);
  engine::Preferences::Reload();
}

// Plays the script once and keeps a copy of the data folder for each change. Then it starts the
// game from every copy, as if the program had been killed at that moment.
TEST(SavedGame, StaysConsistentWheneverTheProgramIsKilled) {
  InputScript::AddAction("buy", &Buy);
  InputScript::AddAction("win", &Win);
  const engine::LogCapture log;
  const engine::TemporaryFolder folder;
  engine::Preferences::Reload();
  {
    // This run ends with the block, so the balances are set before the program below starts.
    GameRun run;
    for (const auto& [kind, amount] : Beginning) run.SetAmount(kind, amount);
    engine::Preferences::Set("levels finished", 1);
    engine::Preferences::Set("settings.switch", 1);
  }
  // The temporary stream closes at the end of the statement, so the script is complete before the
  // program reads it.
  std::ofstream(folder.Path() + "/play.txt") << Play;

  std::vector<Disk> moments;
  {
    engine::ProgramOptions options;
    options.isHeadless = true;
    options.input = folder.Path() + "/play.txt";
    engine::Program program(options, "test");
    Start("");
    const engine::FileWatch watch([&] {
      Disk disk = Read(folder.Path());
      // A moment equal to the one before would only repeat the same start.
      if (moments.empty() || disk != moments.back()) moments.push_back(std::move(disk));
    });
    program.Run();
  }
  // Guards against a play that got stuck early and left little to check.
  EXPECT_GT(moments.size(), 30u);
  // The watch sees the folder before each change, so the state after the last one has to be added
  // here.
  moments.push_back(Read(folder.Path()));

  std::set<Surplus> found;
  for (const Disk& disk : moments) {
    const engine::TemporaryFolder copy;
    Write(disk, copy.Path());
    engine::Preferences::Reload();
    found.insert(NextStart());
  }
  // Exactly two outcomes are allowed: all accounts balanced without a win, or a win with one fixed
  // surplus. A payment saved without what it bought, or a reward saved only in part, would add a
  // third element.
  EXPECT_THAT(found, testing::ElementsAre(Surplus{}, testing::Field(&Surplus::hasWon, true)));
  // The last element is the one with the win, as the set is sorted.
  EXPECT_GT(found.rbegin()->amounts.at(AmountKind::Coins), 0) << "the treasures of the level";
}

}  // namespace
}  // namespace game
