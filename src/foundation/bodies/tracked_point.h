// Points that others follow: a platform publishes its velocity, and every body that stands on it moves along.
//
//   point->Bind(_velocity, _isAtRest);           // the platform's TrackedPoint
//   selection->SelectCommand.Execute(point);     // for the body that has just stepped on it
//   selection->CurrentPosition().Subscribe(...)  // follows whichever point is selected
#pragma once

#include <vector>

#include "engine/streams/command.h"
#include "foundation/models/zerrel_composite.h"

namespace foundation {

class TrackedPoint : public ZerrelCompositeOf<TrackedPoint> {
 public:
  // At (0, 0), and active.
  static const std::shared_ptr<TrackedPoint>& Empty();

  void Bind(const engine::ReadOnlyProperty<engine::Vec2>& position, const engine::ReadOnlyProperty<bool>& isActive) {
    _position = position;
    _isActive = isActive;
  }
  const engine::ReadOnlyProperty<engine::Vec2>& Position() const { return _position; }
  const engine::ReadOnlyProperty<bool>& IsActive() const { return _isActive; }

  engine::Command<float> FloatCommand;  // from followers, such as a push

 private:
  engine::ReadOnlyProperty<engine::Vec2> _position = engine::ConstantProperty<engine::Vec2>({});
  engine::ReadOnlyProperty<bool> _isActive = engine::ConstantProperty<bool>(true);
};

class TrackedPointSelection : public ZerrelCompositeOf<TrackedPointSelection> {
 public:
  using Point = std::shared_ptr<TrackedPoint>;

  TrackedPointSelection();
  ~TrackedPointSelection() override { End(); }

  engine::Command<Point> SelectCommand;
  engine::Command<Point> DeselectCommand;
  engine::Property<Point> Current{TrackedPoint::Empty()};  // the latest one that is still selected

  const engine::Stream<engine::Vec2>& CurrentPosition() const { return _position; }
  const engine::ReadOnlyProperty<bool>& CurrentIsActive() const { return _isActive; }
  engine::Command<float>& GetCurrentCommand() const { return Current.Value()->FloatCommand; }

 private:
  std::vector<Point> _selected;
  engine::Stream<engine::Vec2> _position =
      Current.Select([](const Point& point) { return point->Position(); }).SwitchLatest();
  engine::Held<bool> _isActive{*this,
                               Current.Select([](const Point& point) { return point->IsActive(); }).SwitchLatest()};
};

// Asks a body to change its velocity.
class PointCommandModel : public ZerrelCompositeOf<PointCommandModel> {
 public:
  engine::Command<engine::Vec2> Command;
};

}  // namespace foundation
