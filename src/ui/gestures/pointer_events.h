// The input from fingers and the mouse. TouchInputEvents reports it in screen pixels, for controls; ObjectPointerEvents
// in world coordinates, for objects there. The container provides both.
//
//   pointer.Tapped.Subscribe(*this, [this](const PointerSample& tap) { Poke(GridCoords::IsoToCell(tap.position)); });
//
// Touches that begin on a control are not reported, and none are while the player is typing.
#pragma once

#include "engine/streams/subject.h"
#include "foundation/models/zerrel_composite.h"

namespace ui {

enum class PointerPhase { Began, Moved, Ended };  // or held still

struct PointerSample {
  int pointerId = 0;  // 0 and 1 are the first two fingers; the mouse is 0
  PointerPhase phase = PointerPhase::Ended;
  engine::Vec2 position;
  float pressure = 1;
};

// A press becomes a drag when it moves by a hundredth of the screen's width. From then on there is a record each frame.
struct DragRecord {
  static constexpr int Centroid = 12;  // the middle between two fingers, or the only one

  int pointerId = 0;
  PointerPhase phase = PointerPhase::Ended;
  engine::Vec2 from, to;  // since the last record; equal at both ends of the drag
  float pressure = 1;
};

struct PinchTouches {
  engine::Vec2 first, second;

  float Distance() const { return engine::Distance(first, second); }
};

class TouchInputEvents final : public foundation::ZerrelCompositeOf<TouchInputEvents> {
 public:
  engine::Subject<PinchTouches> PinchBegan, PinchMoved;
  engine::Subject<engine::Unit> PinchEnded;
  engine::Subject<float> Scrolled;      // in notches, up positive
  engine::Subject<DragRecord> Dragged;  // each of the first two fingers
  engine::Subject<DragRecord> CentroidDragged;
  engine::Subject<PointerSample> DoubleTapped;  // in place of the second tap
  engine::Subject<PointerSample> Tapped;
  engine::Subject<PointerSample> PointerDown, PointerUp;  // up comes before the tap or the end of the drag
};

class ObjectPointerEvents final : public foundation::ZerrelCompositeOf<ObjectPointerEvents> {
 public:
  engine::Subject<DragRecord> Dragged;  // of the centroid
  engine::Subject<PointerSample> Tapped;
  engine::Subject<PointerSample> PointerDown, PointerUp;  // a press also ends when it becomes a drag
};

}  // namespace ui
