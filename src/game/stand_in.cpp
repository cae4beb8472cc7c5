/*
 * Wires a placeholder level screen to the flow signals. A newly shown area puts its name on the
 * label and marks the screen ready a moment later; the button either advances the tutorial or
 * stores a completed result for the pending area and then asks for a restart.
 */
#include "game/stand_in.h"

#include "app/progress_service.h"
#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "flow/area_context.h"
#include "flow/level_progression.h"
#include "flow/screen_signals.h"

namespace game {

using namespace engine;
using foundation::SceneId;

REGISTER_COMPONENT(StandIn);

void StandIn::Construct(flow::AreaScreenSignals& level, flow::LevelProgression& progression, flow::AreaContext& areas,
                        app::ProgressService& progress) {
  level.ShowArea.Subscribe(*this, [this, &level](const std::shared_ptr<app::CellArea>& area) {
    level.IsReady.Set(false);
    _text->SetText(area ? area->Record.Name : "No level was chosen.");
    Timer(0.2f).Subscribe(*this, [&level] { level.IsReady.Set(true); });
  });
  _doneButton->Clicked().Subscribe(*this, [this, &level, &progression, &areas, &progress] {
    if (_scene == SceneId::Tutorial) return progression.Advance();
    if (areas.PendingArea) {
      // Stored before Restart is executed, so that whatever answers that signal can already find
      // the result.
      progress.SetPendingStat(app::StatRecord::CreateCompleted(areas.PendingArea->GetId(), 3, true));
    }
    level.Restart.Execute();
  });
}

}  // namespace game
