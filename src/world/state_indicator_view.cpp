/*
 * Turns streams of state into which markers are active. BindModel goes through Bind, which clears
 * the shared binding, so its own subscription must come after that call. Category 1 shows the held
 * marker, category 2 counts as free.
 */
#include "world/state_indicator_view.h"

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "world/mechanic_state.h"

namespace world {

REGISTER_COMPONENT(StateIndicatorView);

void StateIndicatorView::BindModel(const MechanicState& state) {
  Bind(state.IsTriggered, state.Category.Select([](int category) { return category > 1; }));
  state.Category.Subscribe(_binding, [this](int category) {
    if (_lowCountMarker) _lowCountMarker->SetActive(category < 2);
  });
}

void StateIndicatorView::Bind(const engine::Stream<bool>& isSpent, const engine::Stream<bool>& isFree) {
  _binding.Clear();
  engine::CombineLatest(isSpent, isFree).Subscribe(_binding, [this](bool spent, bool free) { Show(spent, free); });
}

void StateIndicatorView::Show(bool isSpent, bool isFree) {
  if (_stateMarker) _stateMarker->SetActive(isFree && !isSpent);
  if (!_burst) return;
  // The burst plays on activation, so it is switched off first to start anew.
  _burst->SetActive(false);
  if (!isFree || !isSpent) return;
  if (_stateMarker) _burst->GetTransform().SetPosition(_stateMarker->GetTransform().Position());
  _burst->SetActive(true);
}

}  // namespace world
