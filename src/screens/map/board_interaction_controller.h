// Carries out what the player does on the map: builds the map when its scene is entered, charges for cells and opens
// them, enters levels, and pays the rewards of flags. Anything that needs a window goes through BoardObjectSignals.
// TimedObjectController handles chests.
#pragma once

#include <memory>
#include <vector>

#include "app/content/tile_content_library.h"
#include "app/saved/progress_service.h"
#include "app/views/reward_fan_view.h"
#include "board/board_signals.h"
#include "engine/container/resolver.h"
#include "engine/streams/task.h"
#include "screens/map/board_object_signals.h"

namespace app {
class MessageService;
}
namespace flow {
class AreaContext;
class AreaSetupSignals;
}  // namespace flow
namespace services {
class ShortfallOffer;
}

namespace ui {

class BoardInteractionController final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("effects", &BoardInteractionController::_effects)); }

  void Construct(board::BoardSignals& board, BoardObjectSignals& signals, flow::AreaSetupSignals& map,
                 flow::AreaContext& areas, app::Wallet& wallet, app::LevelStateHolder& levels,
                 app::ProgressService& progress, const foundation::AmountDefaults& prices,
                 services::ShortfallOffer& payment, app::MessageService& messages,
                 engine::Named<app::AreaLoader, "Tutorial"> firstLevels);
  void OnDestroy() override;

 private:
  using Area = BoardObjectSignals::Area;

  void BindEntry();
  void BindBoard();
  void BindCommands();
  engine::Task<> EnterMapAsync();
  void LeaveMap();
  engine::Task<> PrepareDoorsAsync();  // so that they show at once what is behind them
  struct StarCount {
    int All = 0, Reached = 0;
    int Overlooked = 0;  // in levels that were won
  };
  engine::Task<StarCount> CountStarsAsync(app::AreaLoader& levels, std::vector<std::string> ids, bool isOfMap);
  void SettleStars(int inLevels);
  void OpenCell(engine::Vec2Int cell);
  void EnterArea(const Area& area);

  // --- What the things do when the player touches them.
  static engine::Ref<board::BoardObjectBase> FindBoardObject(const board::TileModel& tile);
  void UseBoardObject(board::BoardObjectBase& object);
  engine::Task<> OpenAreaAsync(engine::Ref<board::StatBoardObject> object);
  engine::Task<> CompleteAreaAsync(Area area);
  void PayFlagObject(board::FlagBoardObject& flag);

  // What can be found in a level. Its look stays loaded as long as the map.
  engine::Task<> LoadLookAsync(engine::Ref<app::TileContentLibrary> look);
  engine::Task<std::shared_ptr<board::ObjectStateRegistry>> FindObjectsAsync(Area area);

  engine::Ref<app::RewardFanView> _effects;

  board::BoardSignals* _board = nullptr;
  BoardObjectSignals* _signals = nullptr;
  flow::AreaSetupSignals* _map = nullptr;
  flow::AreaContext* _areas = nullptr;
  app::Wallet* _wallet = nullptr;
  app::LevelStateHolder* _levels = nullptr;
  app::ProgressService* _progress = nullptr;
  const foundation::AmountDefaults* _prices = nullptr;
  services::ShortfallOffer* _payment = nullptr;
  app::MessageService* _messages = nullptr;
  app::AreaLoader* _firstLevels = nullptr;

  engine::Ref<app::ContentLoader> _areaConfig;  // of the map
  std::vector<engine::Ref<app::TileContentLibrary>> _looks;
  bool _isLeaving = false;  // for a level that has been paid for
};

}  // namespace ui
