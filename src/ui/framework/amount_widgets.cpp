/*
 * Keeps labels in step with the wallet: one amount, and the time until the next energy. The
 * counter has one subscription for its text and another for a short pulse on changes. The
 * countdown works out the time left anew at each tick, so it gathers no error.
 */
#include "ui/framework/amount_widgets.h"

#include <fmt/format.h>

#include "app/texts/duration_text.h"
#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "engine/tween/transform_tweens.h"
#include "foundation/ticks/time_shortcut.h"

namespace ui {

using namespace engine;
using foundation::AmountKind;
using foundation::AmountTriple;

REGISTER_COMPONENT(AmountCounterText);
REGISTER_COMPONENT(RechargeCountdown);

void AmountCounterText::Construct(app::Wallet& wallet) {
  wallet.Get(_kind).Changes().Subscribe(*this, [this] {  // shows which of the amounts has changed
    Transform& number = _label->GetTransform();
    // Ends a pulse that still runs, so that two quick changes don't leave two tweens working on
    // the same scale.
    KillTweens(number);
    number.SetLocalScale({1.3f, 1.3f});
    ScaleTo(number, 1, 0.3f).SetEase(Ease::OutQuad).SetRealTime();
  });
  wallet.Get(_kind).Subscribe(*this, [this](const AmountTriple& now) {
    _label->SetText(_showsMaximum ? fmt::format("{}/{}", now.Amount, now.Capacity) : std::to_string(now.Amount));
  });
}

void RechargeCountdown::Construct(app::Wallet& wallet) {
  wallet.Get(AmountKind::Energy).Subscribe(*this, [this](const AmountTriple& energy) {
    _label->GetObject().SetActive(energy.Amount < energy.Capacity);
  });
  const auto show = [this, &wallet] {
    // Rounded up: a minute starts at 1:00, and at 0:00 the energy is there.
    const TimeSpan left = wallet.NextEnergy().Value() - foundation::TimeShortcut::Now() + TimeSpan::FromSeconds(0.99);
    // With 59.5 s left, the sum is 60.49 and 60 is shown. Once the time has passed, max holds the
    // text at 0.
    _label->SetText(app::DurationText::Format(std::max(0, app::TimeUtil::ToWholeSeconds(left))));
  };
  wallet.NextEnergy().Subscribe(*this, show);
  Interval(RealSeconds(1)).Subscribe(*this, show);
}

}  // namespace ui
