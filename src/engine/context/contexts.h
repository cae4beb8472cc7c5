// The containers of the running program: one for the program itself and, inside it, one for the active scene, which is
// destroyed with the scene.
//
//   Contexts& contexts = Contexts::Get();
//   contexts.StartProgram([](Container& container) { container.Bind<Wallet>().NonLazy(); });
//   Scenes::SetSource(Contexts::WithContainers(Assets::SceneFiles()));
//   Scenes::Load("start");
//
// A scene declares what it needs: every Installer among its components binds services before any are created. Then come
// the non-lazy services, then Construct of all components, and only then do they wake.
#pragma once

#include <functional>
#include <optional>

#include "engine/container/container.h"
#include "engine/objects/scenes.h"
#include "engine/objects/system.h"

namespace engine {

// A component that binds services for its scene; its Fields name cameras, prefabs and other objects to bind.
class Installer : public Component {
 public:
  virtual void Install(Container& container) = 0;
};

class Contexts final : public System {
 public:
  Contexts();
  static Contexts& Get() { return GetSystem<Contexts>(); }

  void StartProgram(const std::function<void(Container&)>& install);

  Container& Program();
  Container& OfScene();  // of the active scene, or the program's if it has none

  static Scenes::Source WithContainers(Scenes::Source source);

  void OnSceneUnloaded() override { _scene.reset(); }

 private:
  void StartScene(Scene& scene);

  std::optional<Container> _program, _scene;
  Owner _life;
};

}  // namespace engine
