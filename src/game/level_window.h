// Tells the player how a level has ended, and what to do now. During play it is the pause: it can be opened at any
// time, and the game stands still.
#pragma once

#include "app/localized_text.h"
#include "engine/ui/controls.h"
#include "flow/result_window_model.h"
#include "gameplay/level/level_result.h"
#include "ui/framework/view.h"
#include "ui/screens/reward_grid.h"

namespace game {

class LevelWindow final : public ui::UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using L = LevelWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("title", &L::_title), Field("coins", &L::_coins),
                             Field("treasure", &L::_treasure), Field("bonusButton", &L::_bonusButton),
                             Field("leaveButton", &L::_leaveButton), Field("againButton", &L::_againButton),
                             Field("againLabel", &L::_againLabel), Field("onButton", &L::_onButton),
                             Field("onLabel", &L::_onLabel));
  }

  void Construct(gameplay::LevelResultHolder& results, flow::ResultWindowModel& model);

 private:
  void BindButtons();
  void Show(const gameplay::LevelResult& result);
  std::string LevelName() const;
  void ShowPrice();
  void ShowCoins(const board::ObjectStateRegistry& registry);

  engine::Ref<app::LocalizedText> _title, _againLabel, _onLabel;
  engine::Ref<engine::Label> _treasure;
  engine::Ref<ui::StarCounterView> _coins;
  engine::Ref<engine::Button> _bonusButton, _leaveButton, _againButton, _onButton;
  gameplay::LevelResultHolder* _results = nullptr;
  flow::ResultWindowModel* _model = nullptr;
  bool _canPay = true;
};

}  // namespace game
