// Combines all claims to one cell of the map into the state that its tile shows.
//
//   if (cell.SetPrimary(level, CellState::Blocked)) tile.Show(cell.GetState());
//
// Each of the changes below returns whether the state has changed.
#pragma once

#include <map>
#include <optional>
#include <utility>

#include "engine/objects/object.h"

namespace foundation {

enum class CellState : int {
  Hidden = 0,
  Marked = 1,  // beside an open cell, can be opened next
  Near = 2,    // beside an object that is not done
  Open = 3,
  Blocked = 4,  // by an object that is not done
  Done = 5,     // by an object that is done
  Sealed = 6,   // by an object that stays closed when its neighbours are done
};

class CellStateStack {
 public:
  CellState GetState() const;

  bool Open();  // permanently
  bool Mark();
  bool SetPrimary(const engine::Object& occupant, CellState state);  // there is only one; a new one replaces it
  bool SetSecondary(const engine::Object& occupant, CellState state);
  // Returns whether the object had claimed the cell, not whether the state has changed.
  bool Remove(const engine::Object& occupant);

  static constexpr bool IsBlocking(CellState state) { return state == CellState::Blocked || state == CellState::Done; }

 private:
  template <class Change>
  bool ChangesState(Change change);

  bool _isOpen = false;
  CellState _level = CellState::Hidden;  // the lower bound
  std::map<engine::ObjectId, CellState> _secondary;
  std::optional<std::pair<engine::ObjectId, CellState>> _primary;
};

}  // namespace foundation
