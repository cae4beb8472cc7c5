// What every scene of the game binds for itself. content/scenes/parts/base.json has all of these, with the objects they
// name; scenes include it as a prefab.
#pragma once

#include <string>
#include <vector>

#include "engine/context/contexts.h"
#include "engine/graphics/camera.h"
#include "ui/framework/window_manager.h"

namespace game {

// Base for scenes with a level or a map; each of them derives its own. Belongs on the same object as the view:
//
//   {"prefab": "level_parts/view", "SceneInstallerB": {}}
class SceneInstallerBase : public engine::Installer {
 public:
  void Install(engine::Container& container) override;
};

// The flow of the scene, and the signals between its step and its screens.
class FlowInstaller final : public engine::Installer {
 public:
  void Install(engine::Container& container) override;
};

// Also passes the cameras to the program's CameraRig.
class CameraInstaller final : public engine::Installer {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("world", &CameraInstaller::_world),
                             engine::Field("ui", &CameraInstaller::_ui),
                             engine::Field("interface", &CameraInstaller::_interface));
  }

  void Install(engine::Container& container) override;

 private:
  engine::Ref<engine::Camera> _world, _ui;        // the second may be absent: windows then cover the screen
  engine::Ref<engine::RectTransform> _interface;  // the area of all controls
};

class UiInstaller final : public engine::Installer {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("manager", &UiInstaller::_manager),
                             engine::Field("windows", &UiInstaller::_windows));
  }

  void Install(engine::Container& container) override;

 private:
  engine::Ref<ui::WindowManager> _manager;
  std::vector<std::string> _windows;  // those that open by themselves, by the names of their classes
};

// Names the scene's shutters. An empty name means none of that kind.
class ShutterInstaller final : public engine::Installer {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("crossScene", &ShutterInstaller::_crossScene),
                             engine::Field("inScene", &ShutterInstaller::_inScene),
                             engine::Field("startsClosed", &ShutterInstaller::_startsClosed));
  }

  void Install(engine::Container& container) override;

 private:
  std::string _crossScene;     // covers the change to the next scene
  std::string _inScene;        // covers changes inside this one
  bool _startsClosed = false;  // the first one, so that the scene is not seen before the change
};

}  // namespace game
