// The signals between the steps of the flow and the screens of a scene, which do not depend on each other. Each scene
// has its own.
#pragma once

#include <memory>
#include <string>

#include "app/saved/cell_area.h"
#include "engine/streams/command.h"
#include "engine/streams/subject.h"

namespace app {
struct AreaEntry;
}

namespace flow {

class AreaContext;

enum class EditorMode { None, Menu, List, New };

// The menu of the level editor.
class AreaSelection {
 public:
  engine::Property<EditorMode> Mode;
  engine::Command<app::AreaRecord> CreateCommand;
  engine::Command<> ListLocalCommand, ListTutorialCommand, ListProductionCommand, NewCommand, ExitCommand;
  engine::Property<engine::Vec2Int> NewSize{{10, 10}};  // in cells
};

// Scenes that show a level, to play or to edit it.
class AreaScreenSignals {
 public:
  using Area = std::shared_ptr<app::CellArea>;

  engine::Command<Area> ShowArea;
  engine::Property<bool> IsReady;  // the level is built
  engine::Command<> Restart;       // the level is over
  engine::Command<app::AreaRecord> NewArea;
  engine::Command<Area> Reset;
  engine::Command<Area> Copy;  // saves it, and plays what was saved
};

// Scenes that show a map.
class AreaSetupSignals {
 public:
  engine::Command<AreaContext*> Opened;
  engine::Command<> Return;
  engine::Command<std::shared_ptr<app::AreaEntry>> Save;
  engine::Command<std::string> Enter;  // the level with this id
  engine::Command<> Reload;
  engine::Subject<engine::Unit> Ready;  // the map is built
};

// The title. Where there are two signals, the first is for the player's own maps, the second for the game's.
class CutsceneSignals {
 public:
  engine::Property<bool> Played;
  engine::Command<> LoadRequest, SecondLoadRequest;      // play a map
  engine::Command<> FinishRequest;                       // edit levels
  engine::Command<> ReloadRequest, SecondReloadRequest;  // edit a map
};

}  // namespace flow
