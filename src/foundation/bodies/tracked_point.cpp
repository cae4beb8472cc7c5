#include "foundation/bodies/tracked_point.h"

#include <vector>

namespace foundation {

const std::shared_ptr<TrackedPoint>& TrackedPoint::Empty() {
  static const auto empty = std::make_shared<TrackedPoint>();
  return empty;
}

TrackedPointSelection::TrackedPointSelection() {
  const auto all = std::make_shared<std::vector<Point>>();  // the last one counts
  SelectCommand.Subscribe(*this, [this, all](const Point& point) {
    all->push_back(point);
    Current.Set(point);
  });
  DeselectCommand.Subscribe(*this, [this, all](const Point& point) {
    std::erase(*all, point);
    Current.Set(all->empty() ? TrackedPoint::Empty() : all->back());
  });
}

}  // namespace foundation
