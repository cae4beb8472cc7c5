// Small parts of windows and play screens that show what the player has. Adding them to a prefab is enough.
#pragma once

#include "app/saved/progress_service.h"
#include "app/saved/wallet.h"
#include "engine/base/enum_names.h"
#include "engine/ui/graphic.h"

namespace ui {

// An amount, alone or with its maximum, such as "3/5".
class AmountCounterText final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("kind", &AmountCounterText::_kind, engine::SavedAs<engine::ByName>),
                             Field("showMaximum", &AmountCounterText::_showsMaximum),
                             Field("label", &AmountCounterText::_label));
  }

  void Construct(app::Wallet& wallet);

 private:
  foundation::AmountKind _kind = foundation::AmountKind::Coins;
  bool _showsMaximum = false;
  engine::Ref<engine::Label> _label;
};

// The time until the next energy; hidden while the player's energy is full.
class RechargeCountdown final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("label", &RechargeCountdown::_label)); }

  void Construct(app::Wallet& wallet);

 private:
  engine::Ref<engine::Label> _label;
};

}  // namespace ui
