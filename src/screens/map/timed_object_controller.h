// Lets the player start timed things on the map, such as chests, speed them up, and take what they hold. Belongs on the
// same object as the BoardInteractionController.
#pragma once

#include "app/saved/progress_service.h"
#include "app/views/reward_fan_view.h"
#include "screens/map/board_object_signals.h"

namespace app {
class MessageService;
class ShopRequest;
}  // namespace app
namespace flow {
class AreaContext;
}

namespace ui {

class TimedObjectController final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("effects", &TimedObjectController::_effects)); }

  void Construct(BoardObjectSignals& signals, flow::AreaContext& areas, app::Wallet& wallet,
                 app::ProgressService& progress, app::ShopRequest& shop, app::MessageService& messages);

  static constexpr int StarsInOwnChest = 5;

 private:
  const app::TimedContent* FindContent(const std::string& key);  // null when the map has no such thing
  void Use(board::TimedBoardObject& object);
  void Collect(const board::TimedBoardObject& object, const app::TimedContent& content);
  void StartTimedByPaying(const app::TimedContent& content);
  void FinishTimed(const app::TimedContent& content);
  void SkipTimerByPaying(const TimedPanelRequest& request);
  void WatchAdForTimer(const TimedPanelRequest& request);
  void ShowAgain(TimedPanelRequest request);

  engine::Ref<app::RewardFanView> _effects;

  BoardObjectSignals* _signals = nullptr;
  flow::AreaContext* _areas = nullptr;
  app::Wallet* _wallet = nullptr;
  app::ProgressService* _progress = nullptr;
  app::ShopRequest* _shop = nullptr;
  app::MessageService* _messages = nullptr;
  app::TimedContent _ownContent;  // of the chest that was used last, on a map of the player's own
};

}  // namespace ui
