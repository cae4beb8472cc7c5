/*
 * Keeps the claims of objects to a cell and works out the visible state from them on each request.
 * The setters change one claim inside ChangesState, which compares the state before and after, so
 * a claim hidden by a stronger one reports no change.
 */
#include "foundation/cells/cell_state_stack.h"

#include <algorithm>

namespace foundation {

CellState CellStateStack::GetState() const {
  CellState secondary = CellState::Hidden;
  for (const auto& [occupant, state] : _secondary) secondary = std::max(secondary, state);

  const CellState primary = _primary ? _primary->second : CellState::Hidden;
  if (IsBlocking(primary)) return primary;
  // Sealed withstands open neighbours, but not a cell that was itself opened.
  if (_isOpen || (secondary == CellState::Open && primary != CellState::Sealed)) return CellState::Open;
  // Near also wins over Sealed, which the maximum below would prefer.
  if (secondary == CellState::Near) return CellState::Near;
  return std::max({_level, secondary, primary});
}

template <class Change>
bool CellStateStack::ChangesState(Change change) {
  const CellState before = GetState();
  change();
  return GetState() != before;
}

bool CellStateStack::Open() {
  return ChangesState([this] { _isOpen = true; });
}

bool CellStateStack::Mark() {
  return ChangesState([this] { _level = CellState::Marked; });
}

bool CellStateStack::SetPrimary(const engine::Object& occupant, CellState state) {
  return ChangesState([&] { _primary = {occupant.Id(), state}; });
}

bool CellStateStack::SetSecondary(const engine::Object& occupant, CellState state) {
  return ChangesState([&] { _secondary[occupant.Id()] = state; });
}

bool CellStateStack::Remove(const engine::Object& occupant) {
  const bool wasPrimary = _primary && _primary->first == occupant.Id();
  if (wasPrimary) _primary.reset();
  // The erase stands first so that it also runs for the primary; behind wasPrimary, || would skip
  // it.
  return _secondary.erase(occupant.Id()) > 0 || wasPrimary;
}

}  // namespace foundation
