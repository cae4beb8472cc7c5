// Turns touches, the mouse and its wheel into gestures, and publishes them as events. There is one for the whole
// program.
//
//   a tap: down and up within 0.3 s, hardly moved; two of them within 0.4 s are a double tap
//   a drag: moved by a hundredth of the screen's width
//   a pinch: two fingers
//
// A press that begins on a control belongs to that control until it ends. Controls on a layer other than the default
// one let touches through to the world.
#pragma once

#include "engine/objects/component.h"
#include "ui/gestures/pointer_events.h"

namespace ui {

class TouchInput final : public engine::Component {
 public:
  TouchInputEvents& Events();

  // The player is typing, or all controls are locked: there are no gestures then.
  static bool IsUiSelectionActive();
  // On a control that blocks touches, including the dark layer behind a window.
  static bool IsOnControl(engine::Vec2 position);

  void Start() override;

 private:
  struct PointerTrack {
    int id;
    PointerSample sample = {};
    bool isFollowed = false;  // pressed, and not on a control
    bool isUpdated = false;   // in this frame
    bool isDragging = false;
    engine::Vec2 pressPosition = {}, dragPosition = {}, firstTapPosition = {};
    double pressTime = 0, lastTapTime = 0;
    int tapCount = 0;
  };

  void Poll();
  void ReadScroll();
  void ReadTouches();
  void ReadMouse();
  void Take(PointerTrack& track, const PointerSample& sample);
  PointerSample CombineTracks() const;

  void Process(PointerTrack& track);
  void OnPressed(PointerTrack& track);
  void OnHeld(PointerTrack& track);
  void OnReleased(PointerTrack& track);
  void CountTap(PointerTrack& track);
  static bool HasLeft(const PointerTrack& track);  // the place where it was pressed
  void UpdatePinch();
  void EndPinch();
  void EndAll();

  void PublishDrag(const PointerTrack& track, PointerPhase phase, engine::Vec2 from, engine::Vec2 to);

  PointerTrack _primary{0}, _secondary{1}, _centroid{DragRecord::Centroid};
  bool _isTwoFingerHold = false;
  bool _isPinching = false;
  std::shared_ptr<TouchInputEvents> _events;
};

}  // namespace ui
