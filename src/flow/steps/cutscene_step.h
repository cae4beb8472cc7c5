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
                 engine::Named<app::AreaLoader, "Production"> maps, app::MessageService& messages,
                 PromptQueue& prompts);

 private:
  void Play();
  void EndOpening();
  // Leaves for `scene` with the loader's start map.
  engine::Task<> GoAsync(app::AreaLoader* loader, foundation::SceneId scene);
  // Players may also have maps from others, to play them, or to build on them if they have none of their own.
  // False if they choose none.
  engine::Task<bool> ChooseMapAsync(foundation::SceneId scene);
  engine::Task<bool> LoadMapAsync(app::AreaLoader* loader);
  // The answers are keys of texts.
  engine::Task<int> AskAsync(std::string question, std::string confirm, std::string decline);

  engine::Ref<engine::Animator> _director;
  std::string _opening = "opening";  // the state that it plays
  engine::Ref<engine::Skeleton> _skeleton;
  std::string _soundEvent = "sound";
  engine::Ref<engine::AudioSource> _eventSound;

  CutsceneSignals* _signals = nullptr;
  AreaContext* _areas = nullptr;
  app::MessageService* _messages = nullptr;
  PromptQueue* _prompts = nullptr;
  engine::Scope _untilOpened{*this};
  bool _isLeaving = false;  // one destination at a time
};

}  // namespace flow
