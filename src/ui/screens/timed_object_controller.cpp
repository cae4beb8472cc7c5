/*
 * Carries out what can be done with timed board objects: start one for its price, finish or
 * shorten its timer, and collect its rewards when the time is up. Activating an object either
 * collects it or publishes a panel request with its record and content; commands arrive through
 * the same signals. Each change to a timer is merged into the progress service as a new record.
 * After a paid skip or an ad the request is published again with the record read back from there.
 */
#include "ui/screens/timed_object_controller.h"

#include "app/requests.h"
#include "app/texts/duration_text.h"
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
                                      app::ProgressService& progress, app::ShopRequest& shop) {
  _signals = &signals;
  _areas = &areas;
  _wallet = &wallet;
  _progress = &progress;
  _shop = &shop;
  signals.ObjectActivated.Subscribe(*this, [this](const Ref<BoardObjectBase>& object) {
    // The signal also reports other kinds of board objects; the cast gives null for them and they
    // are ignored.
    if (auto* timed = dynamic_cast<TimedBoardObject*>(object.Get())) Use(*timed);
  });
  signals.StartTimedCommand.Subscribe(*this, [this](const TimedContent& content) { StartTimedByPaying(content); });
  signals.FinishTimedCommand.Subscribe(*this, [this](const TimedContent& content) { FinishTimed(content); });
  signals.SkipTimerCommand.Subscribe(*this, [this](const TimedPanelRequest& request) { SkipTimerByPaying(request); });
  signals.WatchAdCommand.Subscribe(*this, [this](const TimedPanelRequest& request) { WatchAdForTimer(request); });
}

void TimedObjectController::Use(TimedBoardObject& object) {
  const TimedRecord record = _progress->GetTimed(object.GetTimedKey());
  const TimedContent* content = _areas->CurrentArea->GetConfig()->FindByKey(object.GetTimedKey());
  // A record that is neither done nor of a kind up to Running falls through both branches, and the
  // activation does nothing.
  if (record.IsTimerDone()) {
    // Without content for its key in the current area there are no rewards to give, so the record
    // stays as it is.
    if (content) Collect(object, *content);
  } else if (record.Kind <= TimedRecord::Running) {
    // Set before the request goes out, so that whoever handles the request already finds the
    // present value. The content in the request may be null.
    _signals->AdReady.Set(AdsManager::Instance().IsReady());
    _signals->TimedPanelRequested.Publish({object, record, content});
  }
}

void TimedObjectController::Collect(const TimedBoardObject& object, const TimedContent& content) {
  _wallet->AddAll(content.Rewards, true);
  // The effects are optional; the rewards are in the wallet by now either way.
  if (_effects) _effects->Show(content.Rewards, object.GetTransform().Position());
  _progress->MergeTimed(TimedRecord::Complete(content.Key, content.Duration));
}

void TimedObjectController::StartTimedByPaying(const TimedContent& content) {
  // The price is booked as a negative amount, and the timer starts only if the wallet accepts it.
  if (_wallet->AddAmount(-content.Price)) _progress->MergeTimed(TimedRecord::Start(content.Key, content.Duration));
}

void TimedObjectController::FinishTimed(const TimedContent& content) {
  // Only a running record takes an earlier start.
  _progress->MergeTimed(TimedRecord::Start(content.Key, content.Duration));
  // Only the record changes here. The rewards are handed out by Collect() when the object is
  // activated again.
  _progress->MergeTimed(TimedRecord::StartElapsed(content.Key, content.Duration));
}

void TimedObjectController::SkipTimerByPaying(const TimedPanelRequest& request) {
  const TimedRecord record = _progress->GetTimed(request.Record.Id);  // the window may still show an older one
  const int seconds = app::TimeUtil::ToWholeSeconds(record.GetRemaining());
  // The timer may have run out while the panel was open; then nothing is charged.
  if (seconds == 0) return;
  const AmountPair price =
      foundation::AmountConverter::Instance()->Convert({AmountKind::Seconds, seconds}, AmountKind::Gems);
  // If the gems do not suffice, the shop opens and the timer keeps running unchanged.
  if (!_wallet->AddAmount(-price)) {
    _shop->Open.Execute();
    return;
  }
  _progress->MergeTimed(TimedRecord::StartElapsed(record.Id, record.Seconds));
  ShowAgain(request);
}

void TimedObjectController::WatchAdForTimer(const TimedPanelRequest& request) {
  // Half an hour: a timer with 45 minutes left goes down to 15.
  constexpr int SecondsOff = 1800;
  AdsManager& ads = AdsManager::Instance();
  if (!ads.IsReady()) return;
  // The reward arrives after this method has returned, so the callback holds its own copy of the
  // request. If the ad fails, the timer and the panel stay as they are.
  ads.ShowRewarded(
      *this,
      [this, request](const AdReward&) {
        _progress->MergeTimed(request.Record.SkipAhead(SecondsOff));
        ShowAgain(request);
        services::ActionEvent("timer").Send();
      },
      [](const std::string&) {});
}

void TimedObjectController::ShowAgain(TimedPanelRequest request) {
  // Taken by value, the request can get the record that the progress service kept after merging,
  // while its other parts stay the same.
  request.Record = _progress->GetTimed(request.Record.Id);
  _signals->TimedPanelRequested.Publish(request);
}

}  // namespace ui
