/*
 * Opens itself when a result arrives that has ended, and serves as the pause window if it is
 * opened before that. Each opening fills it again from the current result. The buttons to leave,
 * try again and go on close the window first and then execute a command of the shared model, while
 * balance and price update the labels and buttons whenever one of them changes.
 */
#include "game/level_window.h"

#include "app/amount_text.h"
#include "app/localization.h"
#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "engine/ui/layout.h"

namespace game {

using namespace engine;
using app::Localization;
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
    // True only while the level is still in play, so users of the model see a pause but not the
    // window that follows the end.
    _model->IsOpen.Set(!result.HasEnded());
    Show(result);
  });
  State().OnClosing.Subscribe(*this, [this] { _model->IsOpen.Set(false); });
  BindButtons();
}

void LevelWindow::BindButtons() {
  // The command is captured by reference and so has to outlive the subscription; both that are
  // passed below belong to the model. If the window refuses to close, the command is not executed.
  const auto bind = [this](Button& button, Command<>& command) {
    button.Clicked().Subscribe(*this, [this, &command] {
      if (State().CloseCommand.Execute()) command.Execute();
    });
  };
  bind(*_leaveButton, _model->ContinueCommand);
  bind(*_againButton, _model->PayCommand);
  _onButton->Clicked().Subscribe(*this, [this] {
    if (!State().CloseCommand.Execute()) return;
    // Decided at the click, not when the window is bound: a win continues, a defeat pays for
    // another try, and otherwise closing is all that happens.
    const LevelOutcome outcome = _results->Result.Value().Kind;
    if (outcome == LevelOutcome::Won) _model->ContinueCommand.Execute();
    if (outcome == LevelOutcome::Lost) _model->PayCommand.Execute();
  });
  _bonusButton->Clicked().Subscribe(*this, [this] { _model->BonusCommand.Execute(); });
  CombineLatest(_model->Balance, _model->Price)
      .Subscribe(*this, [this](const AmountPair& has, const AmountPair& price) {
        // An exact balance is enough: 5 pays a price of 5.
        _canPay = has.Amount >= price.Amount;
        ShowPrice();
      });
  _model->BonusAvailability.Subscribe(*this,
                                      [this](bool canDouble) { _bonusButton->GetObject().SetActive(canDouble); });
}

void LevelWindow::Show(const LevelResult& result) {
  const bool isWon = result.Kind == LevelOutcome::Won;
  const bool isLost = result.Kind == LevelOutcome::Lost;
  const bool isFree = _model->Price.Value().Amount == 0;  // then there is no map to go back to either

  _title->SetText(isWon ? Localization::Get("level.won") : isLost ? Localization::Get("level.lost") : LevelName());
  _coins->GetObject().SetActive(isWon);
  if (isWon) ShowCoins(*result.Registry);
  std::string treasure;
  for (const auto& [kind, amount] : result.Summary.RewardsByKind) treasure += app::AmountText::Format(amount) + "   ";
  _treasure->GetObject().SetActive(!treasure.empty());
  _treasure->SetText(treasure);

  // After a defeat there is no separate button to try again, because the go-on button takes that
  // role in ShowPrice.
  _leaveButton->GetObject().SetActive(!isWon && !isFree);
  _againButton->GetObject().SetActive(!result.HasEnded());
  ShowPrice();
  // Comes last, since the texts and the visibility set above can change the layout.
  ArrangeNow(Get<RectTransform>());
}

std::string LevelWindow::LevelName() const {
  const auto& area = _results->Area.Value();
  std::string name;
  // Uses the name in the record if the short label has no translation. Without an area, the name
  // stays empty.
  return area && !Localization::TryGet(area->GetShortLabel(), name) ? area->Record.Name : name;
}

// After a defeat, to try again is what matters.
void LevelWindow::ShowPrice() {
  const AmountPair& price = _model->Price.Value();
  const std::string again =
      Localization::Get("level.again") + (price.Amount > 0 ? "   " + app::AmountText::Format(price) : "");
  const bool isLost = _results->Result.Value().Kind == LevelOutcome::Lost;
  _againLabel->SetText(again);
  _againButton->SetInteractable(_canPay);
  _onLabel->SetText(isLost ? again : Localization::Get("level.goOn"));
  // Only after a defeat does this button cost something, so a low balance disables it only then.
  _onButton->SetInteractable(_canPay || !isLost);
}

void LevelWindow::ShowCoins(const board::ObjectStateRegistry& registry) {
  // Rewards of 5, 10 and 20, of which the first two have a flag, show as 15 of 35.
  int collected = 0, all = 0;
  for (const auto& [id, record] : registry.GetRecords()) {
    if (!record.PaysCoins()) continue;
    all += record.Content->Reward.Amount;
    if (record.HasAnyFlag()) collected += record.Content->Reward.Amount;
  }
  _coins->SetValue(collected, all);
}

}  // namespace game
