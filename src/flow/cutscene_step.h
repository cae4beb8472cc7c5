// The title: plays its opening once the scene can be seen, and leads to maps and editors.
#pragma once

#include <string>

#include "app/saved/area_loader.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/audio/audio_source.h"
#include "flow/flow_step.h"

namespace flow {

class AreaContext;
class CutsceneSignals;

class CutsceneStep final : public FlowStep {
 public:
  static auto Fields() {
    return engine::FieldList(
        engine::Field("director", &CutsceneStep::_director), engine::Field("opening", &CutsceneStep::_opening),
        engine::Field("skeleton", &CutsceneStep::_skeleton), engine::Field("soundEvent", &CutsceneStep::_soundEvent),
        engine::Field("eventSound", &CutsceneStep::_eventSound));
  }

  void Construct(CutsceneSignals& signals, AreaContext& areas, engine::Named<app::AreaLoader, "Local"> ownMaps,
                 engine::Named<app::AreaLoader, "Production"> maps);

 private:
  void Play();
  // With the start map of a loader.
  engine::Task<> GoAsync(app::AreaLoader* loader, foundation::SceneId scene);

  engine::Ref<engine::Animator> _director;
  std::string _opening = "opening";  // the state that it plays
  engine::Ref<engine::Skeleton> _skeleton;
  std::string _soundEvent = "sound";
  engine::Ref<engine::AudioSource> _eventSound;

  CutsceneSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  engine::Scope _ways{*this};  // the first that somebody takes ends the others
};

}  // namespace flow
