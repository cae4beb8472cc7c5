/*
 * Bind first brings the two limits into order, then switches the object on or off with each view
 * rectangle that arrives.
 */
#include "foundation/views/view_size_gate.h"

#include "engine/assets/component_type.h"

namespace foundation {

using namespace engine;

REGISTER_COMPONENT(ViewSizeGate);

void ViewSizeGate::Bind(const Stream<Rect>& views) {
  KeepSizesInOrder();
  views.Subscribe(*this, [this](const Rect& view) {
    const auto least = static_cast<float>(_minSize), most = static_cast<float>(_maxSize);
    // One side that reaches the limit is enough to keep the object: with a minimum of 10, a view
    // of 8 by 12 still shows it.
    const bool isTooSmall = _hidesBelow && view.width < least && view.height < least;
    const bool isTooLarge = _hidesAbove && view.width > most && view.height > most;
    GetObject().SetActive(!isTooSmall && !isTooLarge);
  });
}

void ViewSizeGate::KeepSizesInOrder() {
  constexpr int MinCells = 5, MaxCells = 40;
  // The minimum gives way first: with both limits in use, 30 and 20 become 20 and 20. A limit that
  // is not in use does not restrict the other.
  _minSize = Clamp(_minSize, MinCells, _hidesAbove ? _maxSize : MaxCells);
  _maxSize = Clamp(_maxSize, _hidesBelow ? _minSize : MinCells, MaxCells);
}

}  // namespace foundation
