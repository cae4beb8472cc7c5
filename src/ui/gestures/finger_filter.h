// Follows one finger at a time, from a touch that `accepts` approves until that touch ends. Others are ignored.
//
//   touches.Dragged.Where(IndexedRef([this](const DragRecord& drag) { return IsOnMe(drag.to); }))
//       .Subscribe(*this, [this](const DragRecord& drag) { Steer(drag); });
#pragma once

#include <functional>
#include <optional>

#include "ui/gestures/pointer_events.h"

namespace ui {

template <class Record>
class FingerFilter {
 public:
  explicit FingerFilter(std::function<bool(const Record&)> accepts) : _accepts(std::move(accepts)) {}

  bool operator()(const Record& record) {
    if (!_followed && record.phase == PointerPhase::Began && _accepts(record)) _followed = record.pointerId;
    if (_followed != record.pointerId) return false;
    if (record.phase == PointerPhase::Ended) _followed.reset();
    return true;
  }

 private:
  std::function<bool(const Record&)> _accepts;
  std::optional<int> _followed;
};

using IndexedRef = FingerFilter<DragRecord>;
using IndexedRefAlt = FingerFilter<PointerSample>;

}  // namespace ui
