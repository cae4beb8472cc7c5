// Objects that stand on one cell and rise over others, such as the entrance of a level.
#pragma once

#include "world/placing/world_entity.h"

namespace world {

class UprightDefinition : public app::WorldObjectDefinition {
 public:
  static auto Fields() {
    return engine::FieldList(app::WorldObjectDefinition::Fields(), engine::Field("height", &UprightDefinition::Height));
  }

  int Height = 1;  // in cells
};

class UprightObject : public WorldEntity {
 public:
  void OnBoardCells(const CellLookup& cells) override;

 protected:
  void OnInitialized() override { BindOrientation(); }
  void AddOccupiedCells(Cells& cells) const override;

 private:
  int Height() const { return GetDefinitionAs<UprightDefinition>().Height; }
};

}  // namespace world
