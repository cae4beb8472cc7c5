// Base of the steps that lead the player through the game. Each scene has one, independent of the others: it says when
// its scene is ready to be shown, and which scene comes next.
//
//   class LoadingStep final : public FlowStep {
//    public:
//     void Construct(Named<AreaLoader, "Local"> maps) { Run(LoadAsync(&*maps)); }   // runs after the base's
//   };
//   Model().StepsReady.Set(true);
//   Model().RaiseSignal(SceneId::Map);
#pragma once

#include "engine/container/resolver.h"
#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/streams/task.h"
#include "foundation/models/flow_model.h"
#include "ui/framework/window_model.h"

namespace flow {

class FlowStep : public engine::Component {
 public:
  using ConstructFirst = engine::Classes<FlowStep>;
  void Construct(foundation::FlowModel& model, ui::WindowModel& windows);

 protected:
  foundation::FlowModel& Model() const { return *_model; }
  engine::Owner& UntilReset() { return _untilReset; }  // ends when the player leaves the scene

 private:
  foundation::FlowModel* _model = nullptr;
  engine::Scope _untilReset{*this};
};

}  // namespace flow
