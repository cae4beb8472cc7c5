// The state that every mechanism shares with the parts of its object.
#pragma once

#include "engine/streams/property.h"
#include "foundation/models/zerrel_composite.h"

namespace world {

class MechanicState final : public foundation::ZerrelCompositeOf<MechanicState> {
 public:
  engine::Property<bool> IsActive;
  engine::Property<bool> IsTriggered;  // it has taken all the hits it can bear
  engine::Property<int> Category{2};   // of what it stands on: CellBlockRules::TypeToCategory

  // Makes IsTriggered follow a stream such as HitReceiverModel::IsDepleted.
  void BindTriggered(engine::Owner& owner, const engine::Stream<bool>& isDepleted) {
    IsTriggered.Follow(owner, isDepleted);
  }
};

}  // namespace world
