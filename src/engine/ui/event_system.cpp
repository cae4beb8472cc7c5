/*
 * Turns the current touches and mouse state into calls on the handler interfaces. For each
 * pointer, Follow stores the new position and topmost object and settles hovering and dragging;
 * Press then records which components own the gesture, and Release ends it and clears them. Follow
 * has to come first, since the other two read what it stored. The owners stay in _pointers between
 * calls, which is how a drag or release reaches the control that was pressed after the pointer has
 * left it.
 */
#include "engine/ui/event_system.h"

#include "engine/base/log.h"
#include "engine/graphics/screen.h"

namespace engine {

REGISTER_SYSTEM(EventSystem, Events);

namespace {

constexpr float DragThreshold = 0.008f;  // of the screen's height

// The component that handles an event of kind H: on the object or its nearest parent with one.
template <class H>
Ref<Component> HandlerAt(const Ref<GameObject>& object) {
  // The handler interfaces do not derive from Component, so a dynamic cast is needed to get from
  // one to the component that can be held in a Ref.
  auto* handler = object ? object->FindInParents<H>() : nullptr;
  return handler ? dynamic_cast<Component*>(handler) : nullptr;
}

// Logs exceptions from the handler, so that the remaining events are still sent.
template <class H, class F>
void Send(const Ref<Component>& to, F call) {
  if (!to) return;
  const Running running;
  try {
    call(dynamic_cast<H&>(*to));
  } catch (...) {
    Log::Exception(std::current_exception(), "a pointer event of \"" + (to ? to->Name() : "") + "\"");
  }
}

}  // namespace

void EventSystem::ReadInput() {
  if (!_isEnabled) return;
  const auto& input = Input::Get();
  for (auto& touch : input.Touches()) {
    // A new touch gets a fresh entry here. Its first delta is measured from the default position,
    // but sends no drag because the pointer is not down yet.
    auto& pointer = _pointers[touch.id];
    pointer.event.pointer = touch.id;
    Follow(pointer, touch.position);
    if (touch.phase == TouchPhase::Began) Press(pointer);
    if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled) {
      Release(pointer, touch.phase == TouchPhase::Cancelled);
      // A lifted finger is over nothing, so hovering ends here. This comes before the erase, after
      // which `pointer` would dangle.
      Send<TakesHover>(pointer.hovered, [&](TakesHover& h) { h.OnPointerExit(pointer.event); });
      _pointers.erase(touch.id);
    }
  }

  auto& mouse = _pointers[PointerEvent::Mouse];
  mouse.event.pointer = PointerEvent::Mouse;
  Follow(mouse, input.MousePosition());
  // Press before release, so that a click that starts and ends within one call still counts.
  if (input.IsMouseDown(0)) Press(mouse);
  if (input.IsMouseUp(0)) Release(mouse, false);
  if (const Vec2 notches = input.Scroll(); notches.SquaredLength() > 0) {
    Send<TakesScroll>(HandlerAt<TakesScroll>(mouse.event.object),
                      [&](TakesScroll& h) { h.OnScroll(mouse.event, notches); });
  }
}

void EventSystem::Follow(Pointer& pointer, Vec2 position) {
  auto& event = pointer.event;
  event.delta = position - event.position;
  event.position = position;
  const auto hits = HitsAt(position);
  event.object = hits.empty() ? nullptr : hits.front().object;

  const auto hovered = HandlerAt<TakesHover>(event.object);
  if (!(hovered == pointer.hovered)) {
    Send<TakesHover>(std::exchange(pointer.hovered, hovered), [&](TakesHover& h) { h.OnPointerExit(event); });
    Send<TakesHover>(hovered, [&](TakesHover& h) { h.OnPointerEnter(event); });
  }

  if (!pointer.isDown || !pointer.dragged || event.delta.SquaredLength() == 0) return;
  if (!pointer.isDragging) {
    // Measured from the press, not from the last position, so slow movement adds up. On a screen
    // 1000 pixels high, a drag begins 8 pixels from the start.
    if (Distance(event.start, position) < DragThreshold * static_cast<float>(Screen::Size().y)) return;
    pointer.isDragging = true;
    // A component that takes both clicks and drags keeps its click. Otherwise the pressed one gets
    // OnPointerUp now, and the null left in its place stops Release from sending another.
    if (!(pointer.clicked == pointer.dragged)) {  // dragging a list cancels the press of a button in it
      Send<TakesPress>(std::exchange(pointer.pressed, nullptr), [&](TakesPress& h) { h.OnPointerUp(event); });
      pointer.clicked = nullptr;
    }
    Send<TakesDrag>(pointer.dragged, [&](TakesDrag& h) { h.OnBeginDrag(event); });
  }
  Send<TakesDrag>(pointer.dragged, [&](TakesDrag& h) { h.OnDrag(event); });
}

void EventSystem::Press(Pointer& pointer) {
  auto& event = pointer.event;
  event.start = event.position;
  pointer.isDown = true;
  pointer.isDragging = false;
  pointer.pressed = HandlerAt<TakesPress>(event.object);
  pointer.clicked = HandlerAt<TakesClick>(event.object);
  pointer.dragged = HandlerAt<TakesDrag>(event.object);
  // Cleared before OnPointerDown is sent, so that a handler can call Select and keep its choice.
  _selected = nullptr;
  Send<TakesPress>(pointer.pressed, [&](TakesPress& h) { h.OnPointerDown(event); });
}

void EventSystem::Release(Pointer& pointer, bool isCancelled) {
  // A release without a recorded press does nothing.
  if (!std::exchange(pointer.isDown, false)) return;
  auto& event = pointer.event;
  Send<TakesPress>(std::exchange(pointer.pressed, nullptr), [&](TakesPress& h) { h.OnPointerUp(event); });
  const auto clicked = std::exchange(pointer.clicked, nullptr);
  // The handler is looked up again at the release point: moving off a button and letting go
  // elsewhere is no click, while returning to it first is.
  if (!isCancelled && clicked && clicked == HandlerAt<TakesClick>(event.object)) {
    Send<TakesClick>(clicked, [&](TakesClick& h) { h.OnClick(event); });
  }
  const auto dragged = std::exchange(pointer.dragged, nullptr);
  if (std::exchange(pointer.isDragging, false)) {
    Send<TakesDrag>(dragged, [&](TakesDrag& h) { h.OnEndDrag(event); });
  }
}

}  // namespace engine
