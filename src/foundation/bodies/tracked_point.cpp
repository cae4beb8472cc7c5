#include "foundation/bodies/tracked_point.h"

namespace foundation {

const std::shared_ptr<TrackedPoint>& TrackedPoint::Empty() {
  static const auto empty = std::make_shared<TrackedPoint>();
  return empty;
}

TrackedPointSelection::TrackedPointSelection() {
  SelectCommand.Subscribe(*this, [this](const Point& point) { Current.Set(point); });
  DeselectCommand.Subscribe(*this, [this](const Point& point) {
    if (point == Current.Value()) Current.Set(TrackedPoint::Empty());
  });
}

}  // namespace foundation
