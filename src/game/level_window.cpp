#include "game/level_window.h"

#include "app/amount_text.h"
#include "app/localization.h"
#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "engine/ui/layout.h"

namespace game {

using namespace engine;
using app::Localization;
using foundation::AmountKind;
using foundation::AmountPair;
using gameplay::LevelOutcome;
using gameplay::LevelResult;

REGISTER_COMPONENT(LevelWindow);

void LevelWindow::Construct(gameplay::LevelResultHolder& results, flow::ResultWindowModel& model) {
  _results = &results;
  _model = &model;
  results.Result.Changes().Subscribe(*this, [this](const LevelResult& result) {
    if (!result.HasEnded()) return;
    PlaySound(result.Kind == LevelOutcome::Won ? app::WindowSound::Won : app::WindowSound::Lost);
    State().OpenCommand.Execute();
  });
  State().OnOpening.Subscribe(*this, [this] {
    const LevelResult& result = _results->Result.Value();
    _model->IsOpen.Set(!result.HasEnded());
    Show(result);
  });
  State().OnClosing.Subscribe(*this, [this] { _model->IsOpen.Set(false); });
  BindButtons();
}

void LevelWindow::BindButtons() {
  const auto bind = [this](Button& button, Command<>& command) {
    button.Clicked().Subscribe(*this, [this, &command] {
      State().CloseCommand.Execute();
      command.Execute();
    });
  };
  bind(*_leaveButton, _model->ContinueCommand);
  bind(*_againButton, _model->PayCommand);
  _bonusButton->Clicked().Subscribe(*this, [this] { _model->BonusCommand.Execute(); });
  _onButton->Clicked().Subscribe(*this, [this] {
    State().CloseCommand.Execute();
    if (_results->Result.Value().HasEnded()) _model->ContinueCommand.Execute();
  });
  CombineLatest(_model->Balance, _model->Price)
      .Subscribe(*this, [this](const AmountPair& has, const AmountPair& price) {
        _againButton->SetInteractable(has.Amount >= price.Amount);
      });
  _model->BonusAvailability.Subscribe(*this,
                                      [this](bool canDouble) { _bonusButton->GetObject().SetActive(canDouble); });
}

void LevelWindow::Show(const LevelResult& result) {
  const bool isWon = result.Kind == LevelOutcome::Won;
  const bool isLost = result.Kind == LevelOutcome::Lost;
  const bool isFree = _model->Price.Value().Amount == 0;  // then there is no map to go back to either

  _title->SetText(Localization::Get(isWon ? "level.won" : isLost ? "level.lost" : "level.pause"));
  _coins->GetObject().SetActive(isWon);
  if (isWon) ShowCoins(*result.Registry);
  std::string treasure;
  for (const auto& [kind, amount] : result.Summary.RewardsByKind) treasure += app::AmountText::Format(amount) + "   ";
  _treasure->GetObject().SetActive(!treasure.empty());
  _treasure->SetText(treasure);

  _leaveButton->GetObject().SetActive(!isWon && !isFree);
  _againButton->GetObject().SetActive(!isWon);
  _againLabel->SetText(Localization::Get("level.again") +
                       (isFree ? "" : "   " + app::AmountText::Format(_model->Price.Value())));
  _onButton->GetObject().SetActive(!isLost);
  ArrangeNow(Get<RectTransform>());
}

void LevelWindow::ShowCoins(const board::ObjectStateRegistry& registry) {
  int collected = 0, all = 0;
  for (const auto& [id, record] : registry.GetRecords()) {
    if (record.Content->Reward.Kind != AmountKind::Coins) continue;
    all += record.Content->Reward.Amount;
    if (record.HasAnyFlag()) collected += record.Content->Reward.Amount;
  }
  _coins->SetValue(collected, all);
}

}  // namespace game
