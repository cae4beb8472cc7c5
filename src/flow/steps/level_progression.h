// Leads new players through the first levels, one after another, and then to their first map. Their progress is kept in
// PlayerFlags.
//
//   if (levels.TryStart()) return;   // it shows the next level
//   levels.Advance();                // this one is done
#pragma once

#include "app/saved/area_loader.h"
#include "engine/container/resolver.h"

namespace app {
class PlayerFlags;
}
namespace foundation {
class ThreeValueModel;
}

namespace flow {

class AreaContext;
class WindowStack;

class LevelProgression : public engine::Owner {
 public:
  LevelProgression(foundation::ThreeValueModel& app, app::PlayerFlags& player, AreaContext& areas, WindowStack& windows,
                   engine::Named<app::AreaLoader, "Tutorial"> levels,
                   engine::Named<app::AreaLoader, "Production"> maps);
  ~LevelProgression() { End(); }

  bool TryStart();  // false when all are done
  void Advance();
  void KeepWin();  // this level need not be won again if the program ends now
  void Reset();    // back to the first one

  // Replaces or restarts the level of the current scene, behind the shutter.
  engine::Task<> ReplaceLevelAsync(std::shared_ptr<app::CellArea> level);

 private:
  engine::Task<> ShowLevelAsync(int index);
  engine::Task<> FinishAsync();

  foundation::ThreeValueModel& _app;
  app::PlayerFlags& _player;
  AreaContext& _areas;
  WindowStack& _windows;
  app::AreaLoader& _levels;
  app::AreaLoader& _maps;
  engine::Scope _following{*this};
};

}  // namespace flow
