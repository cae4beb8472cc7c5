// Shows a level before the player enters it: the objects found and those left to find, the player's boosts, and the
// price.
#pragma once

#include "app/texts/localized_text.h"
#include "engine/tween/tween.h"
#include "engine/ui/controls.h"
#include "screens/map/board_object_signals.h"
#include "screens/map/boost_cards.h"
#include "screens/map/reward_grid.h"
#include "ui/framework/view.h"

namespace ui {

class AreaPreviewWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using A = AreaPreviewWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("overlay", &A::_overlay), Field("title", &A::_title),
                             Field("playButton", &A::_primaryButton), Field("freeButton", &A::_secondaryButton),
                             Field("price", &A::_rewardText), Field("objects", &A::_objectList),
                             Field("counter", &A::_objectCounter), Field("boosts", &A::_boostPanel));
  }

  void Construct(BoardObjectSignals& model, app::Wallet& wallet);

  // Puts what was collected in the middle, and what is left to find at both ends.
  static std::vector<board::ObjectStateRecord> Arrange(std::vector<board::ObjectStateRecord> records);

 private:
  void Show(const AreaOpenRequest& request);
  void ShowObjects(const board::ObjectStateRegistry& states);
  void ShowBoosts();
  void FadeOverlay(float alpha, float delay);

  engine::Ref<engine::CanvasGroup> _overlay;  // light around the panel; fades when the player enters
  engine::Ref<app::LocalizedText> _title;
  engine::Ref<engine::Button> _primaryButton, _secondaryButton;
  engine::Ref<engine::Label> _rewardText;
  engine::Ref<RewardGridView> _objectList;
  engine::Ref<StarCounterView> _objectCounter;
  engine::Ref<BoostPanel> _boostPanel;

  app::Wallet* _wallet = nullptr;
  BoardObjectSignals::Area _current;
  bool _hasBoosts = false;
  engine::Ref<engine::Tween> _overlayTween;
};

}  // namespace ui
