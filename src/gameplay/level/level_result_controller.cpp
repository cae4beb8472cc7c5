#include "gameplay/level/level_result_controller.h"

#include <algorithm>

#include "app/content/tile_content_library.h"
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

// What was taken in a play that was lost is still there in the next one.
bool IsKept(const ObjectStateRecord& record, LevelOutcome outcome) {
  return record.WasCollected || (record.IsCollectedNow && outcome == LevelOutcome::Won);
}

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
  // A new beginning at the last moment saves the player.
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
    _states.Reset.Publish();
    const auto look = area->GetConfig();
    if (!look) throw engine::MissingReferenceError(area->GetLabel() + " has no look");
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
    _screen.Restart.Execute();
  }
}

// --- The end

void LevelResultController::Finish(LevelOutcome kind) {
  const Area area = _results.Area.Value();
  if (!area || _results.Result.Value().HasEnded()) return;
  const LevelResult result = ComputeResult(kind);
  if (!area->IgnoresSavedProgress) Save(*area, result);

  const auto coins = result.Summary.RewardsByKind.find(AmountKind::Coins);
  _coins = coins == result.Summary.RewardsByKind.end() ? AmountPair{AmountKind::Coins, 0} : coins->second;
  _offerOpen.Set(!area->IgnoresSavedProgress && _coins.Amount > 0 && AdsManager::Instance().IsReady());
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
    if (IsKept(record, kind)) total += amount;
  }
  // A third of the coins for each star; rounding must not cost one.
  const auto stars = [all](int coins) {
    return all == 0 ? 0 : static_cast<int>(static_cast<float>(coins) / static_cast<float>(all) * 3.001f);
  };
  return {.Kind = kind,
          .StarsSaved = stars(saved),
          .Stars = stars(total),
          .Summary = kind == LevelOutcome::Won ? board::ObjectCollectionTracker::BuildSummary(_states.Registry)
                                               : board::LevelSummary(),
          .Registry = &_states.Registry};
}

void LevelResultController::Save(const app::CellArea& area, const LevelResult& result) {
  const int status = result.Kind == LevelOutcome::Won ? app::StatRecord::Completed : app::StatRecord::Started;
  const bool hasAllElse = std::ranges::all_of(_states.Registry.GetRecords(), [&](const auto& entry) {
    return entry.second.PaysCoins() || IsKept(entry.second, result.Kind);
  });
  _progress.SetPendingStat(app::StatRecord::CreateNow(area.GetId(), status, result.Stars, hasAllElse));

  app::Reward reward;
  for (const auto& [kind, amount] : result.Summary.RewardsByKind) reward.Amounts.push_back(amount);
  for (const auto& [id, content] : result.Summary.CollectedObjects) reward.Collected.emplace_back(id, content->Key);
  _wallet.Grant(area.GetId(), reward, result.Stars - result.StarsSaved);
}

// --- The bonus

void LevelResultController::OfferDoubleReward() {
  AdsManager::Instance().ShowRewarded(
      *this, [this](const engine::AdReward&) { GrantDoubleReward(); },
      [](const std::string& reason) { Log::Message("the coins are not doubled: {}", reason); });
}

void LevelResultController::GrantDoubleReward() {
  _offerOpen.Set(false);
  _wallet.AddAmount(_coins, true);
  Log::Message("doubled: {}", ToText(_coins));
  _coins = _coins * 2;  // what another video would bring
  services::ActionEvent("double reward").Send();
}

}  // namespace gameplay
