// A timed thing on the map, such as a chest: first what it costs and holds, then how much time is left, and how to
// shorten it.
#pragma once

#include <vector>

#include "app/texts/localized_text.h"
#include "engine/ui/controls.h"
#include "screens/map/board_object_signals.h"
#include "ui/framework/view.h"

namespace app {
class ProgressService;
}

namespace ui {

class RewardIconsView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("icon", &RewardIconsView::_iconTemplate),
                             Field("price", &RewardIconsView::_priceText),
                             Field("duration", &RewardIconsView::_durationText));
  }

  void Show(const app::TimedContent& content, bool canAfford);

 private:
  engine::Ref<engine::Image> _iconTemplate;
  engine::Ref<engine::Label> _priceText;
  engine::Ref<app::LocalizedText> _durationText;
  std::vector<engine::Ref<engine::Image>> _icons;
};

class TimerBarView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("bar", &TimerBarView::_bar), Field("time", &TimerBarView::_timeText),
                             Field("finishPrice", &TimerBarView::_finishPriceText));
  }

  void Show(const app::TimedRecord& record);

 private:
  engine::Ref<engine::RectTransform> _bar;  // as wide as the share of the time that has passed
  engine::Ref<engine::Label> _timeText, _finishPriceText;
  float _fullWidth = 0;
};

class TimedRecordWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TimedRecordWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("startButton", &T::_startButton),
                             Field("adButton", &T::_finishButton), Field("skipButton", &T::_secondFinishButton),
                             Field("freeButton", &T::_freeButton), Field("contents", &T::_contentsView),
                             Field("timer", &T::_timerView));
  }

  void Construct(BoardObjectSignals& model, app::Wallet& wallet, app::ProgressService& progress);

 private:
  void SetRecord(const TimedPanelRequest& request);
  void ShowPrice();

  engine::Ref<engine::Button> _startButton;
  engine::Ref<engine::Button> _finishButton;        // a video shortens the time
  engine::Ref<engine::Button> _secondFinishButton;  // gems end it
  engine::Ref<engine::Button> _freeButton;          // for testers: finishes at once
  engine::Ref<RewardIconsView> _contentsView;
  engine::Ref<TimerBarView> _timerView;

  app::Wallet* _wallet = nullptr;
  app::ProgressService* _progress = nullptr;
  TimedPanelRequest _record;
  engine::Property<bool> _canAfford;
  engine::Scope _autoClose{*this};
};

}  // namespace ui
