// The title: plays its opening once the scene is visible, and leads to maps and editors. Any input fast-forwards the
// rest of the opening.
#pragma once

#include <string>

#include "app/saved/area_loader.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/audio/audio_source.h"
#include "flow/steps/flow_step.h"

namespace app {
class MessageService;
}

namespace flow {

class AreaContext;
class CutsceneSignals;
class PromptQueue;

class CutsceneStep final : public FlowStep {
 public:
  static auto Fields() {
    return engine::FieldList(
        engine::Field("director", &CutsceneStep::_director), engine::Field("opening", &CutsceneStep::_opening),
        engine::Field("skeleton", &CutsceneStep::_skeleton), engine::Field("soundEvent", &CutsceneStep::_soundEvent),
        engine::Field("eventSound", &CutsceneStep::_eventSound));
  }

  void Construct(CutsceneSignals& signals, AreaContext& areas, engine::Named<app::AreaLoader, "Local"> ownMaps,
                 engine::Named<app::AreaLoader, "Shared"> sharedMaps, engine::Named<app::AreaLoader, "Production"> maps,
                 app::MessageService& messages, PromptQueue& prompts);

 private:
  void Play();
  void EndOpening();
  // Leaves for `scene` with the loader's start map.
  engine::Task<> GoAsync(app::AreaLoader* loader, foundation::SceneId scene);
  // Players with a map of their own may also have one from another player. Null if they choose neither.
  engine::Task<app::AreaLoader*> ChooseMapAsync();
  engine::Task<bool> LoadMapAsync(app::AreaLoader* loader);
  engine::Task<bool> AskForNewMapAsync();

  engine::Ref<engine::Animator> _director;
  std::string _opening = "opening";  // the state that it plays
  engine::Ref<engine::Skeleton> _skeleton;
  std::string _soundEvent = "sound";
  engine::Ref<engine::AudioSource> _eventSound;

  CutsceneSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  app::AreaLoader* _ownMaps = nullptr;
  app::AreaLoader* _sharedMaps = nullptr;
  app::MessageService* _messages = nullptr;
  PromptQueue* _prompts = nullptr;
  engine::Scope _untilOpened{*this};
  bool _isLeaving = false;  // one destination at a time
};

}  // namespace flow
