/*
 * Hooks container set-up into scene loading. WithContainers wraps a source's build step so that
 * StartScene runs as soon as the scene's objects are built: installers bind, the scene's container
 * starts, then the components are injected. The scene's container points to the program's, so it
 * is reset first.
 */
#include "engine/context/contexts.h"

#include "engine/base/errors.h"
#include "engine/context/inject.h"
#include "engine/objects/stage.h"
#include "engine/streams/subject.h"

namespace engine {

Contexts::Contexts() {
  Stage::ObjectsGone().Subscribe(_life, [this] {
    _scene.reset();
    _program.reset();
  });
}

void Contexts::StartProgram(const std::function<void(Container&)>& install) {
  if (_program) throw InvalidOperationError("the program's container has already started");
  _program.emplace();
  install(*_program);
  _program->Start();
}

Container& Contexts::Program() {
  if (!_program) throw InvalidOperationError("the program's container has not started");
  return *_program;
}

Container& Contexts::OfScene() { return _scene ? *_scene : Program(); }

Scenes::Source Contexts::WithContainers(Scenes::Source source) {
  const auto build = std::move(source.build);
  source.build = [build](Scene& scene) {
    build(scene);
    Get().StartScene(scene);
  };
  return source;
}

void Contexts::StartScene(Scene& scene) {
  // A scene can load without StartProgram and then gets an empty program container. StartProgram
  // therefore has to come before the first load, as it throws afterwards.
  if (!_program) _program.emplace();
  _scene.emplace(&*_program);
  const auto eachRoot = [&](auto visit) {
    for (std::size_t i = 0; i < scene.Roots().size(); ++i) visit(scene.Roots()[i]->GetObject());
  };
  try {
    eachRoot([&](GameObject& root) {
      for (auto* installer : root.FindAllInChildren<Installer>()) installer->Install(*_scene);
    });
    _scene->Start();
    eachRoot([&](GameObject& root) { Inject(root, *_scene); });
  } catch (...) {
    // Components must not wake without their dependencies.
    eachRoot([](GameObject& root) {
      root.SetActive(false);
      root.Destroy();
    });
    throw;
  }
}

REGISTER_SYSTEM(Contexts, Containers);

}  // namespace engine
