// How a level ended. After a victory, stars light up for the coins, everything else that was found appears around the
// character, and a video doubles the coins. After a defeat, the player can try again.
#pragma once

#include <optional>

#include "app/texts/localized_text.h"
#include "engine/animation/skeleton.h"
#include "gameplay/level/level_result.h"
#include "screens/map/reward_grid.h"
#include "screens/play/rect_layout.h"
#include "screens/play/retry_button.h"
#include "ui/framework/view.h"

namespace app {
class AudioService;
}
namespace flow {
class HapticRequests;
}

namespace ui {

class ResultWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using R = ResultWindow;
    return engine::FieldList(
        UiViewBase::Fields(), Field("title", &R::_title), Field("successObjects", &R::_successObjects),
        Field("failureObjects", &R::_failureObjects), Field("continueButton", &R::_continueButton),
        Field("leaveButton", &R::_leaveButton), Field("retryButton", &R::_retryButton),
        Field("bonusButton", &R::_bonusButton), Field("counter", &R::_collectedCounter), Field("coins", &R::_coinsText),
        Field("rewards", &R::_rewardList), Field("rewardLayout", &R::_rewardLayout), Field("glow", &R::_glow),
        Field("character", &R::_character), Field("successSequences", &R::_successSequences),
        Field("failureSequences", &R::_failureSequences), Field("firstAnimationDelay", &R::_firstAnimationDelay),
        Field("figure", &R::_figure), Field("successCharacterX", &R::_successCharacterX),
        Field("failureCharacterX", &R::_failureCharacterX), Field("failureTitleOffsetY", &R::_failureTitleOffsetY),
        Field("sounds", &R::_sounds));
  }

  void Construct(gameplay::LevelResultHolder& results, flow::ResultWindowModel& model, flow::HapticRequests& haptics);

 private:
  using AnimationSequence = std::vector<std::string>;  // the last one loops

  void BindButtons(flow::ResultWindowModel& model);
  void GoOn(flow::ResultWindowModel& model);
  void Arrange(bool isWon);
  void ShowResult(const gameplay::LevelResult& result, const flow::ResultWindowModel& model);
  void ShowCoins(const foundation::AmountPair& coins);
  void ShowStars(bool areCounted);
  void ShowRewards(const board::ObjectStateRegistry& registry);
  void StartGlow();
  void SpinRewards(float count);
  void Celebrate();
  void ShowDoubled(flow::ResultWindowModel& model);

  engine::Ref<app::LocalizedText> _title;
  std::vector<engine::Ref<engine::GameObject>> _successObjects, _failureObjects;
  engine::Ref<engine::Button> _continueButton, _leaveButton, _bonusButton;
  engine::Ref<RetryButton> _retryButton;
  engine::Ref<StarCounterView> _collectedCounter;
  engine::Ref<engine::Label> _coinsText;
  engine::Ref<RewardGridView> _rewardList;
  engine::Ref<RectLayout> _rewardLayout;  // may be absent, as may the glow
  engine::Ref<engine::Transform> _glow;
  engine::Ref<engine::Skeleton> _character;
  std::vector<AnimationSequence> _successSequences, _failureSequences;
  float _firstAnimationDelay = 0;              // in seconds
  engine::Ref<engine::RectTransform> _figure;  // the character and its shadow
  float _successCharacterX = 0, _failureCharacterX = 0, _failureTitleOffsetY = 0;
  engine::Ref<app::AudioService> _sounds;  // of the character

  std::optional<engine::Vec2> _titlePlace;  // as the window is designed

  gameplay::LevelResult _result;
  foundation::AmountPair _coins;
  engine::Scope _show{*this};   // of this result
  engine::Scope _bonus{*this};  // while a video is pending
};

}  // namespace ui
