// State that the steps of a scene share: whether the scene is ready to be shown, and the request for the next one.
//
//   model.StepsReady.Set(true);
//   model.RaiseSignal(SceneId::Map);
//
// Each scene creates its own; ThreeValueModel::Reference (three_value_model.h) keeps it until the next scene has one.
#pragma once

#include "engine/base/enum_names.h"
#include "engine/streams/combine.h"
#include "engine/streams/command.h"

namespace foundation {

// The scenes that can be requested. Their names are those of the scene files.
enum class SceneId {
  Loading = 0,
  Map = 3,
  Level = 4,
  LevelEditor = 5,
  MapEditor = 6,
  Tutorial = 7,
  Menu = 50,
  Transition = 1000,  // between two others
};
constexpr auto NamesOf(SceneId) {
  return std::to_array<engine::EnumName<SceneId>>({{SceneId::Loading, "loading"},
                                                   {SceneId::Map, "map"},
                                                   {SceneId::Level, "level"},
                                                   {SceneId::LevelEditor, "level_editor"},
                                                   {SceneId::MapEditor, "map_editor"},
                                                   {SceneId::Tutorial, "tutorial"},
                                                   {SceneId::Menu, "menu"},
                                                   {SceneId::Transition, "transition"}});
}

using FlowSignal = SceneId;  // a milestone of the flow requests the next scene

class FlowModel {
 public:
  engine::Command<> ResetRequests;  // the scene is being left
  engine::Command<FlowSignal> Signals;
  engine::Property<bool> ExternalReady{false};  // the scene's windows are in place
  engine::Property<bool> StepsReady{false};

  const engine::ReadOnlyProperty<bool>& IsReady() const { return _isReady; }

  // Always returns true.
  bool RaiseSignal(FlowSignal signal) { return Signals.Execute(signal); }

 private:
  engine::Owner _owner;
  engine::Held<bool> _isReady{
      _owner, engine::CombineLatest(ExternalReady, StepsReady).Select([](bool a, bool b) { return a && b; })};
};

}  // namespace foundation
