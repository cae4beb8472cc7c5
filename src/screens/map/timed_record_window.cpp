/*
 * Drives a window with two faces, one for a thing that can be started and one for a timer that
 * runs. A request from the model is either turned down, which closes the window, or stored by
 * SetRecord, which picks the face. Both faces keep their subscriptions in _autoClose, which is
 * emptied on closing and before another record is shown. The buttons execute commands of the model
 * with the stored _record, and the timer's poll closes the window at the end.
 */
#include "screens/map/timed_record_window.h"

#include <algorithm>

#include "app/debug_switches.h"
#include "app/saved/progress_service.h"
#include "app/texts/amount_text.h"
#include "app/texts/duration_text.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/assets/copies.h"
#include "engine/streams/combine.h"
#include "engine/streams/timer.h"
#include "foundation/amounts/amount_converter.h"
#include "foundation/amounts/amount_kind_catalog.h"

namespace ui {

using namespace engine;
using app::TimedRecord;
using foundation::AmountKind;

REGISTER_COMPONENT(RewardIconsView);
REGISTER_COMPONENT(TimerBarView);
REGISTER_COMPONENT(TimedRecordWindow);

void RewardIconsView::Show(const app::TimedContent& content, bool canAfford) {
  _priceText->SetText(app::AmountText::FormatPrice(content.Price, canAfford));
  _durationText->SetText(app::Localization::Format("timed.takes", app::DurationText::Format(content.Duration)));
  // Must come before the loop, which relies on one icon per reward.
  ShowCopies(_iconTemplate, _icons, content.Rewards.size());
  for (std::size_t i = 0; i < content.Rewards.size(); ++i) {
    _icons[i]->SetSprite(foundation::AmountKindCatalog::Instance()->GetSprite(content.Rewards[i].Kind));
  }
}

void TimerBarView::Show(const TimedRecord& record) {
  // Measured before the first resize below overwrites the width that stands for the whole time.
  if (_fullWidth <= 0) _fullWidth = _bar->Size().x;
  const int seconds = app::TimeUtil::ToWholeSeconds(record.GetRemaining());
  // With 150 of 600 seconds remaining, left is 0.25 and the bar takes 75% of its full width. A
  // record without a length counts as over, which also avoids a division by zero.
  const float left = record.Seconds > 0 ? Clamp01(static_cast<float>(seconds) / static_cast<float>(record.Seconds)) : 0;
  _bar->SetSize({Max((1 - left) * _fullWidth, _bar->Size().y), _bar->Size().y});  // round from the start
  _timeText->SetText(record.IsTimerDone() ? app::Localization::Get("timed.done") : app::DurationText::Format(seconds));
  app::AmountText::SetText(*_finishPriceText, foundation::AmountConverter::Instance()->Convert(
                                                  {AmountKind::Seconds, seconds}, AmountKind::Gems));
}

void TimedRecordWindow::Construct(BoardObjectSignals& model, app::Wallet& wallet, app::ProgressService& progress) {
  _wallet = &wallet;
  _progress = &progress;
  model.TimedPanelRequested.Subscribe(*this, [this](const TimedPanelRequest& request) {
    const TimedRecord& record = request.Record;
    // The comparison relies on the order of the kinds: those after Running have nothing to show
    // here.
    if (!request.Definition || record.Kind > TimedRecord::Running || record.IsTimerDone()) {
      State().CloseCommand.Execute();
      return;
    }
    // Filled before it opens, so that the former record does not appear.
    SetRecord(request);
    State().OpenCommand.Execute();
  });

  State().OnClosing.Subscribe(*this, [this] { _autoClose.Clear(); });
  // Presses count only in the state Opened, so a window in any other state cannot start or finish
  // anything.
  const auto isOpen = State().State.Select([](WindowState state) { return state == WindowState::Opened; });
  CombineLatest(isOpen, _canAfford).Subscribe(*this, [this](bool isIt, bool canAfford) {
    _startButton->SetInteractable(isIt && canAfford);
    _freeButton->SetInteractable(isIt);
  });
  // The definition cannot be null here, since SetRecord is reached only with one.
  _startButton->Clicked().Subscribe(*this, [this, &model] {
    model.StartTimedCommand.Execute(*_record.Definition);
    State().CloseCommand.Execute();
  });
  _freeButton->Clicked().Subscribe(*this, [this, &model] {
    model.FinishTimedCommand.Execute(*_record.Definition);
    State().CloseCommand.Execute();
  });
  // Unlike the two buttons above, these leave the window open; the poll in SetRecord closes it
  // once the timer is done.
  _finishButton->Clicked().Subscribe(*this, [this, &model] { model.WatchAdCommand.Execute(_record); });
  _secondFinishButton->Clicked().Subscribe(*this, [this, &model] { model.SkipTimerCommand.Execute(_record); });
  model.AdReady.Subscribe(*this, [this](bool isReady) { _finishButton->GetObject().SetActive(isReady); });
  app::DebugSwitches::HasGifts().Subscribe(*this,
                                           [this](bool hasGifts) { _freeButton->GetObject().SetActive(hasGifts); });
}

void TimedRecordWindow::SetRecord(const TimedPanelRequest& request) {
  _record = request;
  const bool isRunning = request.Record.Kind == TimedRecord::Running;
  _contentsView->GetObject().SetActive(!isRunning);
  _timerView->GetObject().SetActive(isRunning);
  // Without this, the poll or price subscription of the former record would go on writing into the
  // views.
  _autoClose.Clear();
  if (!isRunning) return ShowPrice();
  _timerView->Show(request.Record);
  // Polls instead of waiting for the end: the device may sleep, and a corrected clock changes the record, too.
  Interval(RealSeconds(1)).Subscribe(_autoClose, [this] {
    // Read anew by its id, because _record is a copy from the time of the request.
    const TimedRecord record = _progress->GetTimed(_record.Record.Id);
    _timerView->Show(record);
    if (record.IsTimerDone()) State().CloseCommand.Execute();
  });
}

// Energy may grow until there is enough.
void TimedRecordWindow::ShowPrice() {
  const app::TimedContent& content = *_record.Definition;
  // Although content is a reference, the capture copies the whole object, so the callback does not
  // depend on _record.
  _wallet->Get(content.Price.Kind).Subscribe(_autoClose, [this, content] {
    _canAfford.Set(_wallet->CanAfford(content.Price));
    _contentsView->Show(content, _canAfford.Value());
  });
}

}  // namespace ui
