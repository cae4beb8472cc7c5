// Passes touches and the mouse to the controls under them. A control takes part by deriving from one of the handlers:
//
//   class Stick : public Graphic, public TakesDrag { void OnDrag(const PointerEvent& e) override { ... } };
//
// An event goes to the topmost graphic under the pointer or, if that does not handle it, to its nearest parent that
// does. A control that gets a press also gets the release, wherever that happens.
#pragma once

#include <map>

#include "engine/input/input.h"
#include "engine/ui/canvas.h"

namespace engine {

struct PointerEvent {
  int pointer = 0;         // the touch's number, or Mouse
  Vec2 position;           // on the screen, in pixels
  Vec2 start;              // where it was pressed
  Vec2 delta;              // since the last event
  Ref<GameObject> object;  // the topmost one under the pointer

  static constexpr int Mouse = -1;
};

class TakesPress {
 public:
  virtual ~TakesPress() = default;
  virtual void OnPointerDown(const PointerEvent& event) = 0;
  virtual void OnPointerUp(const PointerEvent& event) = 0;
};
class TakesClick {  // pressed and released on the same control, unless another one was dragged
 public:
  virtual ~TakesClick() = default;
  virtual void OnClick(const PointerEvent& event) = 0;
};
class TakesHover {
 public:
  virtual ~TakesHover() = default;
  virtual void OnPointerEnter(const PointerEvent&) {}
  virtual void OnPointerExit(const PointerEvent& event) = 0;
};
class TakesDrag {
 public:
  virtual ~TakesDrag() = default;
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent& event) = 0;
  virtual void OnEndDrag(const PointerEvent&) {}
};
class TakesScroll {
 public:
  virtual ~TakesScroll() = default;
  virtual void OnScroll(const PointerEvent& event, Vec2 notches) = 0;
};

class EventSystem final : public System {
 public:
  static EventSystem& Get() { return GetSystem<EventSystem>(); }

  bool IsEnabled() const { return _isEnabled; }
  void SetEnabled(bool isEnabled) { _isEnabled = isEnabled; }

  // The input field that gets typed text, until there is a press elsewhere.
  GameObject* Selected() const { return _selected.Get(); }
  void Select(Ref<GameObject> object) { _selected = object; }

  void ReadInput() override;

 private:
  struct Pointer {
    PointerEvent event;
    bool isDown = false, isDragging = false;
    Ref<Component> pressed, clicked, dragged, hovered;  // the control that handles each
  };

  void Follow(Pointer& pointer, Vec2 position);
  void Press(Pointer& pointer);
  void Release(Pointer& pointer, bool isCancelled);

  bool _isEnabled = true;
  Ref<GameObject> _selected;
  std::map<int, Pointer> _pointers;
};

}  // namespace engine
