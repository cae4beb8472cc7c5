/*
 * Keeps the selected points in order of selection, so that deselecting the latest one returns
 * Current to the one before, or to the shared empty point if none is left.
 */
#include "foundation/bodies/tracked_point.h"

namespace foundation {

const std::shared_ptr<TrackedPoint>& TrackedPoint::Empty() {
  static const auto empty = std::make_shared<TrackedPoint>();
  return empty;
}

TrackedPointSelection::TrackedPointSelection() {
  SelectCommand.Subscribe(*this, [this](const Point& point) {
    _selected.push_back(point);
    Current.Set(point);
  });
  DeselectCommand.Subscribe(*this, [this](const Point& point) {
    // Removes every entry of the point, even if it was selected twice.
    std::erase(_selected, point);
    Current.Set(_selected.empty() ? TrackedPoint::Empty() : _selected.back());
  });
}

}  // namespace foundation
