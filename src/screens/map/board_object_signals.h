// Events from the things on the map, and commands for what the player wants to do with them. BoardInteractionController
// publishes the events and carries out the commands; windows do the rest.
#pragma once

#include <memory>
#include <vector>

#include "app/content/content_loader.h"
#include "app/saved/cell_area.h"
#include "board/board_objects.h"
#include "board/object_state_registry.h"
#include "engine/streams/command.h"

namespace ui {

// The player is at the door of a level.
struct AreaOpenRequest {
  engine::Ref<board::StatBoardObject> Source;
  std::shared_ptr<app::CellArea> Cells;
  app::StatRecord Stat;
  std::shared_ptr<const board::ObjectStateRegistry> States;  // what can be found there
  std::vector<foundation::AmountPair> Extras;                // the first is the price of entry
};

struct FlagObjectUse {
  engine::Ref<board::FlagBoardObject> Source;
  app::FlagRecord Record;  // as it was before
};

// A timed thing, such as a chest, is about to be started, or is running.
struct TimedPanelRequest {
  engine::Ref<board::TimedBoardObject> Source;
  app::TimedRecord Record;
  const app::TimedContent* Definition = nullptr;  // from the map's content; null if the map has no such thing
};

class BoardObjectSignals {
 public:
  using Area = std::shared_ptr<app::CellArea>;

  engine::Property<bool> AdReady;             // there is a video that could shorten the time
  engine::Property<int> StarsInLevels{-1};    // of the map; -1 until they are counted
  engine::Property<int> StarsOverlooked{-1};  // of these, in levels that were won
  engine::Subject<engine::Ref<board::BoardObjectBase>> ObjectActivated;
  engine::Subject<AreaOpenRequest> AreaOpened;
  engine::Subject<FlagObjectUse> FlagObjectUsed;
  engine::Subject<TimedPanelRequest> TimedPanelRequested;

  engine::Command<Area> OpenAreaCommand;                  // for its price
  engine::Command<Area> CompleteAreaCommand;              // without playing
  engine::Command<app::TimedContent> StartTimedCommand;   // for its price
  engine::Command<app::TimedContent> FinishTimedCommand;  // at once
  engine::Command<TimedPanelRequest> WatchAdCommand;      // takes half an hour off
  engine::Command<TimedPanelRequest> SkipTimerCommand;    // for gems
};

}  // namespace ui
