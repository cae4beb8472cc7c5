// Shows the state of an object in the ground: a marker while the ground still holds it, another one once it is free,
// and a burst when it is depleted.
//
//   _indicator->BindModel(Model());
//   _indicator->Bind(receiver->IsDepleted);
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/streams/property.h"

namespace world {

class MechanicState;

class StateIndicatorView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using S = StateIndicatorView;
    return engine::FieldList(Field("held", &S::_lowCountMarker), Field("free", &S::_stateMarker),
                             Field("burst", &S::_burst));
  }

  // A later call to either replaces an earlier one.
  void BindModel(const MechanicState& state);
  void Bind(const engine::Stream<bool>& isSpent, const engine::Stream<bool>& isFree = engine::Return(true));

 private:
  void Show(bool isSpent, bool isFree);

  engine::Ref<engine::GameObject> _lowCountMarker;
  engine::Ref<engine::GameObject> _stateMarker;
  engine::Ref<engine::GameObject> _burst;  // plays whenever it is activated
  engine::Scope _binding{*this};
};

}  // namespace world
