/*
 * Fills and opens the window at the end of a level and runs its buttons. A finished LevelResult
 * goes through ShowResult, which prepares everything while the window is still to open; once it
 * has opened, Celebrate counts the stars and starts the character's animations. Both share the
 * stored _result and _coins. Delayed work hangs on two scopes, _show for the current result and
 * _bonus for the doubling, and ShowResult clears both, so nothing from an earlier result fires
 * into a new one. Leaving goes through GoOn, whether a button or the end of the doubling asks for
 * it.
 */
#include "screens/play/result_window.h"

#include "app/sound/audio_service.h"
#include "app/texts/amount_text.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/random.h"
#include "engine/streams/combine.h"
#include "engine/streams/timer.h"
#include "engine/tween/transform_tweens.h"
#include "flow/requests/haptic_requests.h"
#include "flow/requests/result_window_model.h"
#include "gameplay/animation_event_relay.h"
#include "services/ads_manager.h"

namespace ui {

using namespace engine;
using app::Localization;
using foundation::AmountKind;
using foundation::AmountPair;
using gameplay::LevelOutcome;
using gameplay::LevelResult;

REGISTER_COMPONENT(ResultWindow);

// The subscriptions keep model and haptics by reference, so both must outlive this window.
void ResultWindow::Construct(gameplay::LevelResultHolder& results, flow::ResultWindowModel& model,
                             flow::HapticRequests& haptics) {
  _character->Events().Subscribe(
      *this, [this](const std::string& call) { _sounds->Events.PlayId.Publish(gameplay::SoundForEvent(call)); });
  results.Result.Changes().Subscribe(*this, [&](const LevelResult& result) {
    if (!result.HasEnded()) return;
    const bool isWon = result.Kind == LevelOutcome::Won;
    haptics.Requested.Publish(isWon ? app::HapticType::Success : app::HapticType::Error);
    // Must come before the timer below: ShowResult clears _show, and would cancel a timer already
    // waiting there.
    ShowResult(result, model);
    constexpr float TimeToSeeTheHit = 0.6f;
    Timer(RealSeconds(isWon ? 0 : TimeToSeeTheHit)).Subscribe(_show, [this, isWon] {
      State().OpenCommand.Execute();
      PlaySound(isWon ? app::WindowSound::Won : app::WindowSound::Lost);
    });
  });
  State().OnOpened.Subscribe(*this, [this] { Celebrate(); });
  BindButtons(model);
}

void ResultWindow::BindButtons(flow::ResultWindowModel& model) {
  Merge(_continueButton->Clicked(), _leaveButton->Clicked()).Subscribe(*this, [&] { GoOn(model); });
  _retryButton->Bind(State(), model);
  // Without a video, the button would do nothing.
  services::AdsManager::Instance().Readiness().Subscribe(
      *this, [this](bool isReady) { _bonusButton->SetInteractable(isReady); });
  // Clearing _bonus drops the subscription of an earlier press, so one change of BonusAvailability
  // doubles the coins once. The new subscription is made before BonusCommand runs, so that even an
  // immediate change is noticed. Availability turning false is the sign that the bonus was used.
  _bonusButton->Clicked().Subscribe(*this, [&] {
    if (State().State.Value() != WindowState::Opened) return;
    _bonus.Clear();
    model.BonusAvailability.Changes().Subscribe(_bonus, [&](bool isStillOpen) {
      if (!isStillOpen) ShowDoubled(model);
    });
    model.BonusCommand.Execute();
  });
}

void ResultWindow::GoOn(flow::ResultWindowModel& model) {
  // Ignores presses while the window is not fully open. This also covers the timer of ShowDoubled,
  // which may fire after the player has already pressed a button and the window is closing.
  if (State().State.Value() != WindowState::Opened) return;
  State().CloseCommand.Execute();
  model.ContinueCommand.Execute();
}

// --- What it shows

void ResultWindow::ShowResult(const LevelResult& result, const flow::ResultWindowModel& model) {
  const bool isWon = result.Kind == LevelOutcome::Won;
  // Stored first, because ShowStars below and Celebrate later read _result instead of a parameter.
  _result = result;
  _bonus.Clear();
  _show.Clear();
  for (const auto& object : _successObjects) object->SetActive(isWon);
  for (const auto& object : _failureObjects) object->SetActive(!isWon);
  _title->SetText(Localization::Get(isWon ? "level.won" : "level.lost"));
  Arrange(isWon);
  if (isWon) {
    _character->Play("rest", true);
    const auto coins = result.Summary.RewardsByKind.find(AmountKind::Coins);
    // A victory without coins has no entry in the map; the amount of 0 then hides both the coin
    // text and the bonus button.
    ShowCoins(coins == result.Summary.RewardsByKind.end() ? AmountPair{AmountKind::Coins, 0} : coins->second);
    ShowStars(false);
    ShowRewards(*result.Registry);
  } else {
    _character->Play("bonk", true);  // the helmet has slipped over the eyes
    _leaveButton->GetObject().SetActive(model.CanLeave.Value());
  }
  // Needs the _coins that ShowCoins has just set. After a defeat they may be left from an earlier
  // result, but isWon is false then and they do not count.
  _bonusButton->GetObject().SetActive(isWon && model.BonusAvailability.Value() && _coins.Amount > 0);
}

void ResultWindow::Arrange(bool isWon) {
  auto& title = _title->Get<RectTransform>();
  // Remembers the designed position once. Adding the offset to the current position instead would
  // move the title further with each defeat: by -40, then -80 for an offset of -40.
  if (!_titlePlace) _titlePlace = title.Position();
  title.SetPosition(*_titlePlace + Vec2(0, isWon ? 0 : _failureTitleOffsetY));
  _figure->SetPosition({isWon ? _successCharacterX : _failureCharacterX, _figure->Position().y});
}

void ResultWindow::ShowCoins(const AmountPair& coins) {
  _coins = coins;
  _coinsText->GetObject().SetActive(coins.Amount > 0);
  _coinsText->SetText("+ " + app::AmountText::Format(coins));
}

// Stars light up once the window is open.
void ResultWindow::ShowStars(bool areCounted) {
  // Adds up reward amounts, not objects: with records worth 5 and 10 of which only the first has a
  // flag, the counter shows 5 of 15. With areCounted false it starts at 0 of 15, so that Celebrate
  // can raise it later.
  int collected = 0, all = 0;
  for (const auto& [id, record] : _result.Registry->GetRecords()) {
    if (!record.PaysCoins()) continue;
    all += record.Content->Reward.Amount;
    if (record.HasAnyFlag()) collected += record.Content->Reward.Amount;
  }
  _collectedCounter->SetValue(areCounted ? collected : 0, all);
  _collectedCounter->GetObject().SetActive(all > 0);  // no coins, no stars for them
}

void ResultWindow::ShowRewards(const board::ObjectStateRegistry& registry) {
  std::vector<board::ObjectStateRecord> rewards;
  for (const auto& [id, record] : registry.GetRecords()) {
    if (!record.PaysCoins()) rewards.push_back(record);
  }
  _rewardList->GetObject().SetActive(!rewards.empty());
  _rewardList->Fill(rewards);
  if (_glow) StartGlow();
  if (_rewardLayout) SpinRewards(static_cast<float>(rewards.size()));
}

void ResultWindow::StartGlow() {
  // Ends the endless tweens of an earlier result and returns to the base pose, since otherwise
  // they would run on beside the new ones. A linear turn by 360 degrees repeats without a visible
  // seam.
  KillTweens(*_glow);
  _glow->SetLocalRotation(0);
  _glow->SetLocalScale({1, 1});
  RotateTo(*_glow, 360, 20).SetEase(Ease::Linear).SetLoops(-1).SetRealTime();
  ScaleTo(*_glow, 1.2f, 5).SetLoops(-1, LoopStyle::Yoyo).SetRealTime();
}

void ResultWindow::SpinRewards(float count) {
  KillTweens(*_rewardLayout);
  // Evenly on both sides of the character's head.
  const float end = 90 - 180 * (count - 1) / Max(count, 1.f);
  _rewardLayout->StartAngle = end;
  if (count < 2) return;
  // Starts one full turn earlier, so the items spin once and stop exactly at the angle computed
  // above.
  _rewardLayout->StartAngle = end - 360;
  TweenTo<float>(
      *_rewardLayout, [this] { return _rewardLayout->StartAngle; },
      [this](float angle) { _rewardLayout->StartAngle = angle; }, end, 1.5f)
      .SetEase(Ease::OutExpo)
      .SetDelay(0.2f)
      .SetRealTime();
}

void ResultWindow::Celebrate() {
  const bool isWon = _result.Kind == LevelOutcome::Won;
  if (isWon) ShowStars(true);
  const auto& sequences = isWon ? _successSequences : _failureSequences;
  const auto& sequence = sequences[static_cast<std::size_t>(Random::Range(0, static_cast<int>(sequences.size())))];
  if (sequence.empty()) return;
  // The lambda refers to an element of a member vector, not to a local copy, so the sequences must
  // not change while the timer waits.
  Timer(RealSeconds(_firstAnimationDelay)).Subscribe(_show, [this, &sequence] {
    _character->Clear();
    for (const auto& animation : sequence) _character->Enqueue(animation, animation == sequence.back());
  });
}

// Shows it for a moment, then goes on.
void ResultWindow::ShowDoubled(flow::ResultWindowModel& model) {
  _bonusButton->GetObject().SetActive(false);
  ShowCoins(_coins * 2);
  NewSequence(*_coinsText)
      .Append(ScaleTo(_coinsText->GetTransform(), 1.4f, 0.15f).SetEase(Ease::OutSine))
      .Append(ScaleTo(_coinsText->GetTransform(), 1, 0.25f).SetEase(Ease::InSine))
      .SetRealTime();
  // The text grows and shrinks in 0.15 + 0.25 = 0.4 seconds, so the doubled amount rests for
  // another 0.3 before the window closes.
  Timer(RealSeconds(0.7f)).Subscribe(_bonus, [&] { GoOn(model); });
}

}  // namespace ui
