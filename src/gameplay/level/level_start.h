// Starts a level once the view has built it: clears the ground where objects stand, brings the character in through the
// entry, and switches the mechanisms on. On a retry, the character starts in front of the entry. Used where levels are
// played, not in editors.
#pragma once

#include "board/tile_world_view.h"
#include "gameplay/character_context.h"
#include "gameplay/level/level_result.h"

namespace flow {
class AreaScreenSignals;
}

namespace gameplay {

class LevelStart final : public engine::Owner {
 public:
  LevelStart(flow::AreaScreenSignals& screen, board::TileWorldView& view, CharacterContext& character,
             LevelResultHolder& results);
  ~LevelStart() { End(); }

 private:
  void Begin();
  void ForEachObject(const std::function<void(world::WorldEntity&)>& act) const;
  engine::Vec2 FindFreePlace() const;  // for levels without an entry

  flow::AreaScreenSignals& _screen;
  board::TileWorldView& _view;
  CharacterContext& _character;
  bool _isAgain = false;
};

}  // namespace gameplay
