/*
 * Connects the signals of the map editor with the area context: it opens the current map a frame
 * after construction, saves on request and reports the result as a message.
 */
#include "flow/area_setup_step.h"

#include "app/requests.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/screen_signals.h"

namespace flow {

using namespace engine;
using foundation::SceneId;

REGISTER_COMPONENT(AreaSetupStep);

void AreaSetupStep::Construct(AreaSetupSignals& signals, AreaContext& areas, app::MessageService& messages) {
  _signals = &signals;
  _areas = &areas;
  _messages = &messages;
  signals.Return.Subscribe(UntilReset(), [this] { Model().RaiseSignal(SceneId::Menu); });
  signals.Save.Subscribe(UntilReset(), [this](const std::shared_ptr<app::AreaEntry>& map) { Run(SaveAsync(map)); });
  // Only the first Ready counts, and the step reports itself ready four frames later.
  signals.Ready.Take(1).Delay(Frames(4)).Subscribe(UntilReset(), [this] { Model().StepsReady.Set(true); });
  Run(OpenAsync());
}

Task<> AreaSetupStep::OpenAsync() {
  co_await Frames(1);  // everything in the scene has what it asked for
  // Has to precede Opened, whose receivers get the context and can then rely on a current map.
  _areas->EnsureCurrentArea();
  _signals->Opened.Execute(_areas);
}

// Takes the pointer by value, so the map stays alive during the wait and its id can still be
// logged.
Task<> AreaSetupStep::SaveAsync(std::shared_ptr<app::AreaEntry> map) {
  const bool isSaved = co_await _areas->Loader->SaveEntry(map);
  if (!isSaved) Log::Error("the map {} could not be saved", map->GetId());
  _messages->Show.Execute(app::Localization::Get(isSaved ? "editor.saved" : "editor.notSaved"));
}

}  // namespace flow
