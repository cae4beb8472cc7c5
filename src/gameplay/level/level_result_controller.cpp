/*
 * Takes a level from loading to its result. ShowAsync resets the object states, loads the look,
 * fills the registry and hands both area and registry to the view. The character's signals then
 * lead to Finish, which computes the stars and rewards from the registry, saves them unless the
 * area ignores progress, and publishes the result. The coins of that result stay in _coins, for
 * OfferDoubleReward to pay once more after a video.
 */
#include "gameplay/level/level_result_controller.h"

#include <algorithm>

#include "app/content/tile_content_library.h"
#include "app/saved/area_loader.h"
#include "app/saved/progress_service.h"
#include "engine/base/log.h"
#include "flow/screen_signals.h"
#include "services/ads_manager.h"
#include "services/analytics.h"

namespace gameplay {

using board::ObjectStateRecord;
using engine::Log;
using foundation::AmountKind;
using foundation::AmountPair;
using services::AdsManager;

namespace {

// Objects collected in a lost attempt are there again in the next one.
bool IsKept(const ObjectStateRecord& record, LevelOutcome outcome) {
  return record.WasCollected || (record.IsCollectedNow && outcome == LevelOutcome::Won);
}

// Levels built by players give rewards only on maps built by players.
bool IsOfPlayer(const app::CellArea& area) { return area.GetState() && area.GetState()->CanSave(); }

}  // namespace

LevelResultController::LevelResultController(flow::AreaScreenSignals& screen, board::TileWorldSignals& view,
                                             board::LevelObjectStates& states, LevelResultHolder& results,
                                             CharacterContext& character, app::Wallet& wallet,
                                             app::ProgressService& progress)
    : _screen(screen), _view(view), _states(states), _results(results), _wallet(wallet), _progress(progress) {
  screen.ShowArea.Subscribe(*this, [this](const Area& area) {
    _loading.Clear();
    Run(ShowAsync(_loading, area));
  });
  character.SignalCommand.Subscribe(*this, [this] { Finish(LevelOutcome::Won); });
  // A restart within this time prevents the defeat.
  character.Halted.Throttle(0.2f).Where([](bool isHalted) { return isHalted; }).Subscribe(*this, [this] {
    Finish(LevelOutcome::Lost);
  });
  WhenEnded([this] {
    for (const auto& look : _looks) look->Clear();
  });
}

// --- The beginning

engine::Task<> LevelResultController::ShowAsync(engine::Scope& /*loading*/, Area area) {
  _screen.IsReady.Set(false);
  try {
    if (!area) throw engine::MissingReferenceError("no level was chosen");
    // Comes before the registry is filled, so that listeners such as ChargeSpawner stop what is
    // left of the last attempt first.
    _states.Reset.Publish();
    const auto look = area->GetConfig();
    if (!look) throw engine::MissingReferenceError(area->GetLabel() + " has no look");
    // Remembered before the load, so a look whose load fails is still cleared at the end. Each
    // look is listed once, even if its level is shown again.
    if (std::ranges::find(_looks, look) == _looks.end()) _looks.push_back(look);
    co_await look->LoadAsync();
    if (area->IgnoresSavedProgress) {
      _states.Registry.AddPlaced(*area);
    } else {
      _states.Registry.AddFromProgress(_wallet, *area);
    }
    _view.Load.Execute({area, &_states.Registry});
  } catch (const std::exception& error) {
    Log::Error("the level cannot be shown: {}", error.what());
    _screen.IsReady.Set(true);
    // The screen is marked ready even after a failure, before the restart is requested.
    _screen.Restart.Execute();
  }
}

// --- The end

void LevelResultController::Finish(LevelOutcome kind) {
  const Area area = _results.Area.Value();
  // An attempt has one outcome. The first one stands until an empty result replaces it, so a win
  // signalled after a defeat changes nothing.
  if (!area || _results.Result.Value().HasEnded()) return;
  // Has to come before Save, because it compares this attempt with the stars already saved.
  const LevelResult result = ComputeResult(kind);
  if (!area->IgnoresSavedProgress) Save(*area, result);

  const auto coins = result.Summary.RewardsByKind.find(AmountKind::Coins);
  _coins = coins == result.Summary.RewardsByKind.end() ? AmountPair{AmountKind::Coins, 0} : coins->second;
  // Set before the result is published, so whoever reacts to the result finds the offer already
  // decided.
  _offerOpen.Set(_coins.Amount > 0 && AdsManager::Instance().IsReady());
  _results.Result.Set(result);

  if (kind == LevelOutcome::Won) {
    services::LevelEventB(area->GetId()).Send();
  } else {
    services::LevelEventA(area->GetId()).Send();
  }
}

LevelResult LevelResultController::ComputeResult(LevelOutcome kind) const {
  int all = 0, saved = 0, total = 0;
  for (const auto& [id, record] : _states.Registry.GetRecords()) {
    if (!record.PaysCoins()) continue;
    const int amount = record.Content->Reward.Amount;
    all += amount;
    if (record.WasCollected) saved += amount;
    // After a defeat IsKept leaves just what was collected earlier, so total equals saved and no
    // star is gained.
    if (IsKept(record, kind)) total += amount;
  }
  // A third of the coins for each star; rounding must not cost one.
  const auto stars = [all](int coins) {
    // With 10 of 30 coins this gives about 1.0003, so one star; a product slightly below 1 would
    // be cut to 0. A level without coins gives 0 instead of dividing by zero.
    return all == 0 ? 0 : static_cast<int>(static_cast<float>(coins) / static_cast<float>(all) * 3.001f);
  };
  // The level may have had fewer coins when it was won: the stars earned then are kept.
  const int before = _results.Area.Value()->IgnoresSavedProgress ? 0 : SavedStat().Value;
  const bool isPaid = kind == LevelOutcome::Won && !_results.Area.Value()->IgnoresSavedProgress;
  // A defeat or an area that ignores progress gets an empty summary, so there are no coins to
  // grant or to double.
  auto summary = isPaid ? board::ObjectCollectionTracker::BuildSummary(_states.Registry) : board::LevelSummary();
  if (IsOfPlayer(*_results.Area.Value())) {
    std::erase_if(summary.RewardsByKind, [this](const auto& reward) { return reward.first != _wallet.CurrentKind; });
  }
  return {.Kind = kind,
          .StarsSaved = std::max(before, stars(saved)),
          .Stars = std::max(before, stars(total)),
          .Summary = std::move(summary),
          .Registry = &_states.Registry};
}

app::StatRecord LevelResultController::SavedStat() const { return _progress.GetStat(_results.Area.Value()->GetId()); }

void LevelResultController::Save(const app::CellArea& area, const LevelResult& result) {
  const int status = result.Kind == LevelOutcome::Won ? app::StatRecord::Completed : app::StatRecord::Started;
  // Objects that pay coins are left out of this check, since the stars already account for them.
  // Once the saved option is set, later attempts keep it.
  const auto isKept = [&](const auto& entry) { return entry.second.PaysCoins() || IsKept(entry.second, result.Kind); };
  const bool hasAllElse = SavedStat().Option || std::ranges::all_of(_states.Registry.GetRecords(), isKept);
  _progress.SetPendingStat(app::StatRecord::CreateNow(area.GetId(), status, result.Stars, hasAllElse));

  app::Reward reward;
  for (const auto& [kind, amount] : result.Summary.RewardsByKind) reward.Amounts.push_back(amount);
  for (const auto& [id, content] : result.Summary.CollectedObjects) reward.Collected.emplace_back(id, content->Key);
  // Both functions take the same arguments, so the pointer to a member picks one of them. The last
  // argument is the number of new stars: 1 saved and 3 now gives 2, and a defeat gives 0.
  const auto grant = IsOfPlayer(area) ? &app::Wallet::GrantOwn : &app::Wallet::Grant;
  (_wallet.*grant)(area.GetId(), reward, result.Stars - result.StarsSaved);
}

// --- The bonus

// The reward is paid even if the player leaves the level before the video ends.
void LevelResultController::OfferDoubleReward() {
  // The video may end after this controller does, so its callback never uses this. It holds the
  // coins by value and the wallet by reference, which must therefore live longer, and reports back
  // through the shared subject, whose subscription belongs to the controller.
  const auto isDoubled = std::make_shared<engine::Subject<engine::Unit>>();
  isDoubled->Subscribe(*this, [this] {
    _offerOpen.Set(false);
    // If the level paid 30 coins, the video adds another 30 and this becomes 60.
    _coins = _coins * 2;  // what another video would bring
  });
  AdsManager::Instance().ShowRewarded(
      _wallet,
      [&wallet = _wallet, coins = _coins, isDoubled](const engine::AdReward&) {
        wallet.AddAmount(coins, true);
        Log::Message("doubled: {}", ToText(coins));
        isDoubled->Publish();
        services::ActionEvent("double reward").Send();
      },
      [](const std::string& reason) { Log::Message("the coins were not doubled: {}", reason); });
}

}  // namespace gameplay
