#include "game/game.h"

#include "engine/assets/assets.h"
#include "engine/context/contexts.h"

namespace game {

using namespace engine;

void Start(const std::string& scene) {
  Contexts::Get().StartProgram([](Container&) {});
  Scenes::SetSource(Contexts::WithContainers(Assets::SceneFiles()));
  Scenes::Load(scene.empty() ? "start" : scene);
}

}  // namespace game
