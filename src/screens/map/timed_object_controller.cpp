/*
 * Runs the life of timed objects from activation to reward. Activating one either collects it, if
 * its timer is done, or publishes a request for the panel, whose choices come back as the start,
 * finish, skip and video commands subscribed to in Construct. All state lives in the
 * ProgressService records, which are read afresh before a timer is shortened, and each shortening
 * publishes the request again so that the panel can show the new time.
 */
#include "screens/map/timed_object_controller.h"

#include "app/requests.h"
#include "app/texts/duration_text.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "flow/area_context.h"
#include "foundation/amounts/amount_converter.h"
#include "services/ads_manager.h"
#include "services/analytics.h"

namespace ui {

using namespace engine;
using app::TimedContent;
using app::TimedRecord;
using board::BoardObjectBase;
using board::TimedBoardObject;
using foundation::AmountKind;
using foundation::AmountPair;
using services::AdsManager;

REGISTER_COMPONENT(TimedObjectController);

void TimedObjectController::Construct(BoardObjectSignals& signals, flow::AreaContext& areas, app::Wallet& wallet,
                                      app::ProgressService& progress, app::ShopRequest& shop,
                                      app::MessageService& messages) {
  _signals = &signals;
  _areas = &areas;
  _wallet = &wallet;
  _progress = &progress;
  _shop = &shop;
  _messages = &messages;
  signals.AdReady.Follow(*this, AdsManager::Instance().Readiness());
  signals.ObjectActivated.Subscribe(*this, [this](const Ref<BoardObjectBase>& object) {
    // Other kinds of board objects arrive on this signal too and are ignored here.
    if (auto* timed = dynamic_cast<TimedBoardObject*>(object.Get())) Use(*timed);
  });
  signals.StartTimedCommand.Subscribe(*this, [this](const TimedContent& content) { StartTimedByPaying(content); });
  signals.FinishTimedCommand.Subscribe(*this, [this](const TimedContent& content) { FinishTimed(content); });
  signals.SkipTimerCommand.Subscribe(*this, [this](const TimedPanelRequest& request) { SkipTimerByPaying(request); });
  signals.WatchAdCommand.Subscribe(*this, [this](const TimedPanelRequest& request) { WatchAdForTimer(request); });
}

void TimedObjectController::Use(TimedBoardObject& object) {
  const TimedContent* const content = FindContent(object.GetTimedKey());
  if (!content) {
    _messages->Show.Execute(app::Localization::Get("notice.emptyChest"));
    return;
  }
  const TimedRecord record = _progress->GetTimed(content->Key);
  // Tested before the kind, because a record whose time has run out may still be marked as running
  // and must be collected instead of shown in the panel.
  if (record.IsTimerDone()) {
    Collect(object, *content);
  } else if (record.Kind <= TimedRecord::Running) {
    _signals->TimedPanelRequested.Publish({object, record, content});
  }
}

// On the player's own maps, chests hold only the reward that flags give there.
const TimedContent* TimedObjectController::FindContent(const std::string& key) {
  const auto map = _areas->CurrentArea->GetConfig();
  const TimedContent* const content = map->FindByKey(key);
  // Content is returned unchanged if the map has none for the key or the loader can't save; an
  // unknown key therefore stays null on every map.
  if (!content || !_areas->Loader->CanSave()) return content;
  // The map's config must stay as it is, so the reward is replaced in a copy. The returned pointer
  // leads to this member, and the next such call overwrites what it points to.
  _ownContent = *content;
  _ownContent.Rewards = {{map->FlagReward, StarsInOwnChest}};
  return &_ownContent;
}

void TimedObjectController::Collect(const TimedBoardObject& object, const TimedContent& content) {
  if (_areas->Loader->CanSave()) {
    // Relies on FindContent having left exactly one reward, StarsInOwnChest of the flag kind; only
    // its amount is used, and the wallet picks the currency.
    _wallet->PayCurrent(content.Rewards.front().Amount);
  } else {
    _wallet->AddAll(content.Rewards, true);
  }
  if (_effects) _effects->Show(content.Rewards, object.GetTransform().Position());
  // Stored after the reward was given, with the same key and duration the timer was started with.
  _progress->MergeTimed(TimedRecord::Complete(content.Key, content.Duration));
}

void TimedObjectController::StartTimedByPaying(const TimedContent& content) {
  // AddAmount with a negative price is the payment itself; if it fails, no timer starts and
  // nothing else happens.
  if (_wallet->AddAmount(-content.Price)) _progress->MergeTimed(TimedRecord::Start(content.Key, content.Duration));
}

void TimedObjectController::FinishTimed(const TimedContent& content) {
  // A record must be running before its start can be moved back.
  _progress->MergeTimed(TimedRecord::Start(content.Key, content.Duration));
  _progress->MergeTimed(TimedRecord::StartElapsed(content.Key, content.Duration));
}

void TimedObjectController::SkipTimerByPaying(const TimedPanelRequest& request) {
  const TimedRecord record = _progress->GetTimed(request.Record.Id);  // the window may show an outdated one
  const int seconds = app::TimeUtil::ToWholeSeconds(record.GetRemaining());
  // The timer may have run out while the panel was open; then there is nothing to charge for.
  if (seconds == 0) return;
  // The price follows the time left at this moment, not the time the panel was opened with.
  const AmountPair price =
      foundation::AmountConverter::Instance()->Convert({AmountKind::Seconds, seconds}, AmountKind::Gems);
  if (!_wallet->AddAmount(-price)) {
    // The record is untouched, so the player can come back from the shop and try again.
    _shop->Open.Execute();
    return;
  }
  _progress->MergeTimed(TimedRecord::StartElapsed(record.Id, record.Seconds));
  ShowAgain(request);
}

void TimedObjectController::WatchAdForTimer(const TimedPanelRequest& request) {
  constexpr int SecondsOff = 1800;
  AdsManager& ads = AdsManager::Instance();
  if (!ads.IsReady()) return;
  // The video counts even if the player leaves the map before it ends.
  ads.ShowRewarded(
      *_wallet,
      [screen = Ref<TimedObjectController>(*this), progress = _progress, request](const AdReward&) {
        // Time passed during the video, so the record is read again; if it is no longer running,
        // it is left alone.
        const TimedRecord record = progress->GetTimed(request.Record.Id);
        if (record.Kind == TimedRecord::Running) progress->MergeTimed(record.SkipAhead(SecondsOff));
        // The reference is empty if the controller is gone by now. That is why the callback
        // captures the progress service separately: the time is taken off in either case, and only
        // the panel is skipped.
        if (screen) screen->ShowAgain(request);
        services::ActionEvent("timer").Send();
      },
      [](const std::string&) {});
}

// Taken by value because its record is replaced with the current one before publishing; the
// caller's request still holds the old time.
void TimedObjectController::ShowAgain(TimedPanelRequest request) {
  request.Record = _progress->GetTimed(request.Record.Id);
  _signals->TimedPanelRequested.Publish(request);
}

}  // namespace ui
