/*
 * Polls touches or the mouse once per tick and publishes presses, taps, drags and pinches. Samples
 * go into two tracks, one for each finger, with the mouse using the first. A third track holds
 * their midpoint and passes through the same steps of pressing, holding and releasing, but it
 * publishes only drags. Pinches are handled last, from the two finger tracks.
 */
#include "ui/gestures/touch_input.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/graphics/screen.h"
#include "engine/ui/event_system.h"
#include "foundation/ticks/startup_services.h"

namespace ui {

using namespace engine;

namespace {

constexpr float MaxTap = 0.3f;
constexpr float MaxTapPause = 0.4f;     // between the ends of two taps that are one double tap
constexpr float DoubleTapReach = 2.2f;  // times as far as a tap may move

// How far a finger may move before it counts as moving.
float TapReach() { return 0.01f * static_cast<float>(Screen::Size().x); }

float SecondsSince(double time) { return static_cast<float>(Clock::RealTime() - time); }

PointerPhase PhaseOf(TouchPhase phase) {
  switch (phase) {
    case TouchPhase::Began:
      return PointerPhase::Began;
    case TouchPhase::Moved:
    case TouchPhase::Stationary:
      return PointerPhase::Moved;
    case TouchPhase::Ended:
    case TouchPhase::Cancelled:
      break;
  }
  return PointerPhase::Ended;
}

// A gesture with two fingers lasts until both are lifted.
PointerPhase CombinePhase(PointerPhase a, PointerPhase b) {
  // This relies on the order Began, Moved, Ended in the enum. Ended with Moved gives Moved, so the
  // gesture goes on with one finger, and Began with Moved gives Moved, so a second finger does not
  // start it anew.
  return a == PointerPhase::Ended || b == PointerPhase::Ended ? std::min(a, b) : std::max(a, b);
}

}  // namespace

TouchInputEvents& TouchInput::Events() {
  if (!_events) _events = foundation::ZerrelExtensions::FromComponent<TouchInputEvents>(*this);
  return *_events;
}

bool TouchInput::IsUiSelectionActive() {
  const auto& controls = EventSystem::Get();
  // A disabled event system counts as a selection too, so it also stops the polling.
  return !controls.IsEnabled() || (controls.Selected() && controls.Selected()->IsActive());
}

bool TouchInput::IsOnControl(Vec2 position) {
  // Only hits on layer 0 count as controls; objects on other layers let the touch through.
  return std::ranges::any_of(HitsAt(position), [](const Hit& hit) { return hit.object->Layer() == 0; });
}

void TouchInput::Start() {
  foundation::StartupServices::UpdateTick1().SubscribeGuarded(*this, [this] {
    if (!IsUiSelectionActive()) Poll();
  });
}

void TouchInput::Poll() {
  ReadScroll();
  _primary.isUpdated = _secondary.isUpdated = false;
  if (Input::Get().Touches().empty()) {
    ReadMouse();
  } else {
    ReadTouches();
  }
  // This is also the path of idle frames, in which EndAll finds nothing open and publishes
  // nothing.
  if (!_primary.isUpdated && !_secondary.isUpdated) return EndAll();

  _centroid.sample = CombineTracks();
  // The fingers go before the midpoint, so PointerUp is published before the midpoint's drag ends.
  if (_primary.isUpdated) Process(_primary);
  if (_secondary.isUpdated) Process(_secondary);
  Process(_centroid);
  if (_primary.isUpdated && _secondary.isUpdated) {
    UpdatePinch();
  } else {
    EndPinch();
  }
}

void TouchInput::ReadScroll() {
  const Input& input = Input::Get();
  if (input.Scroll().y != 0 && !IsOnControl(input.MousePosition())) Events().Scrolled.Publish(input.Scroll().y);
}

void TouchInput::ReadTouches() {
  for (const Touch& touch : Input::Get().Touches()) {
    // Further fingers are ignored.
    if (touch.id > _secondary.id) continue;
    Take(touch.id == _primary.id ? _primary : _secondary,
         {touch.id, PhaseOf(touch.phase), touch.position, touch.pressure});
  }
}

void TouchInput::ReadMouse() {
  const Input& input = Input::Get();
  const PointerSample& last = _primary.sample;
  const bool isHeld = input.IsMouseHeld(0) || input.IsMouseHeld(1);
  if (!isHeld && last.phase == PointerPhase::Ended) return;
  // The mouse has no phases of its own, so they follow from the last sample: held after Ended is
  // Began, held after anything else is Moved, and let go is Ended for one frame.
  const auto phase = !isHeld                             ? PointerPhase::Ended
                     : last.phase == PointerPhase::Ended ? PointerPhase::Began
                                                         : PointerPhase::Moved;
  // The last sample may also be from a finger that was lifted unnoticed.
  const bool isMouse = isHeld || input.IsMouseUp(0) || input.IsMouseUp(1);
  Take(_primary, {_primary.id, phase, isMouse ? input.MousePosition() : last.position});
}

void TouchInput::Take(PointerTrack& track, const PointerSample& sample) {
  track.sample = sample;
  // Decided once, when the touch begins. One that began on a control stays unreported even if it
  // slides off, and a followed one is still followed when it crosses a control.
  if (sample.phase == PointerPhase::Began) track.isFollowed = !IsOnControl(sample.position);
  track.isUpdated = track.isFollowed;
}

PointerSample TouchInput::CombineTracks() const {
  const PointerSample &a = _primary.sample, &b = _secondary.sample;
  if (!_secondary.isUpdated) return a;
  if (!_primary.isUpdated) return b;
  // Fingers at (100, 200) and (300, 400) give (200, 300).
  return {a.pointerId, CombinePhase(a.phase, b.phase), (a.position + b.position) / 2, (a.pressure + b.pressure) / 2};
}

void TouchInput::Process(PointerTrack& track) {
  switch (track.sample.phase) {
    case PointerPhase::Began:
      return OnPressed(track);
    case PointerPhase::Moved:
      return OnHeld(track);
    case PointerPhase::Ended:
      if (!track.isDragging) OnHeld(track);  // when frames are slow, a whole swipe may fit between two
      return OnReleased(track);
  }
}

void TouchInput::OnPressed(PointerTrack& track) {
  track.isDragging = false;
  track.pressPosition = track.sample.position;
  track.pressTime = Clock::RealTime();
  if (&track != &_centroid) Events().PointerDown.Publish(track.sample);
}

void TouchInput::OnHeld(PointerTrack& track) {
  const Vec2 position = track.sample.position;
  if (&track == &_centroid) {
    // The midpoint jumps when a second finger comes or goes, which is not a motion.
    const bool isTwoFingerHold = _primary.isUpdated && _secondary.isUpdated;
    // With one finger at x = 100 and a second landing at 300, the midpoint goes from 100 to 200.
    // Both reference points move along, so no drag of 100 is reported and a running drag continues
    // from there.
    if (std::exchange(_isTwoFingerHold, isTwoFingerHold) != isTwoFingerHold) {
      track.pressPosition = track.dragPosition = position;
      return;
    }
  }
  if (!track.isDragging) {
    // A drag does not begin while the finger is over a control, but one under way may cross it.
    if (Distance(track.pressPosition, position) < TapReach() || IsOnControl(position)) return;
    track.isDragging = true;
    // Makes the first Moved record cover the whole way from the press. With a reach of 10 and a
    // move from 0 to 50 in one frame, Began is at 10 and Moved runs from 0 to 50.
    track.dragPosition = track.pressPosition;
    // Where it began to count as moving, however far it went within the frame.
    const Vec2 start = MoveTowards(track.pressPosition, position, TapReach());
    PublishDrag(track, PointerPhase::Began, start, start);
  }
  PublishDrag(track, PointerPhase::Moved, std::exchange(track.dragPosition, position), position);
}

void TouchInput::OnReleased(PointerTrack& track) {
  track.isFollowed = false;
  if (&track != &_centroid) Events().PointerUp.Publish(track.sample);
  // The midpoint is left out of tap counting, or a single tap would be counted twice.
  if (std::exchange(track.isDragging, false)) {
    PublishDrag(track, PointerPhase::Ended, track.sample.position, track.sample.position);
  } else if (&track != &_centroid && !IsOnControl(track.sample.position)) {
    CountTap(track);
  }
}

void TouchInput::CountTap(PointerTrack& track) {
  const Vec2 position = track.sample.position;
  // The pause runs from the end of one tap to the end of the next, so it includes the second
  // press.
  track.tapCount = SecondsSince(track.lastTapTime) > MaxTapPause ? 1 : track.tapCount + 1;
  track.lastTapTime = Clock::RealTime();
  if (Distance(track.pressPosition, position) >= TapReach() || SecondsSince(track.pressTime) > MaxTap) {
    // A press that was too long or moved too far breaks the chain, and the next tap counts as a
    // first one.
    track.tapCount = 0;
    return;
  }
  const bool isSecond = track.tapCount == 2;
  // At a screen width of 1000 pixels, the two taps must be less than 22 pixels apart. A second tap
  // farther away is published as a plain one.
  const bool isNear = Distance(std::exchange(track.firstTapPosition, position), position) < TapReach() * DoubleTapReach;
  // Starts over after a pair, so three quick taps in one place give a tap, a double tap and a tap.
  if (isSecond) track.tapCount = 0;
  (isSecond && isNear ? Events().DoubleTapped : Events().Tapped).Publish(track.sample);
}

bool TouchInput::HasLeft(const PointerTrack& track) {
  return Distance(track.pressPosition, track.sample.position) >= TapReach();
}

// Runs while both fingers are updated. Once either has moved, zeroed press times make CountTap see
// presses far longer than MaxTap. In the frame in which a finger lifts, no PinchMoved is
// published, and the end follows when only one finger is left.
void TouchInput::UpdatePinch() {
  const PinchTouches touches{_primary.sample.position, _secondary.sample.position};
  // In a pinch, neither finger taps, even if one of them rests.
  if (HasLeft(_primary) || HasLeft(_secondary)) _primary.pressTime = _secondary.pressTime = 0;
  if (!std::exchange(_isPinching, true)) {
    Events().PinchBegan.Publish(touches);
  } else if (_primary.sample.phase == PointerPhase::Moved && _secondary.sample.phase == PointerPhase::Moved) {
    Events().PinchMoved.Publish(touches);
  }
}

void TouchInput::EndPinch() {
  if (std::exchange(_isPinching, false)) Events().PinchEnded.Publish();
}

// Also for fingers that were lifted unnoticed.
void TouchInput::EndAll() {
  for (auto* track : {&_primary, &_secondary, &_centroid}) {
    if (!track->isFollowed && !track->isDragging) continue;
    // ReadMouse looks at this phase and takes the next press as Began.
    track->sample.phase = PointerPhase::Ended;
    OnReleased(*track);
  }
  EndPinch();
}

void TouchInput::PublishDrag(const PointerTrack& track, PointerPhase phase, Vec2 from, Vec2 to) {
  // The id comes from the track, since the midpoint's sample carries the id of a finger.
  const DragRecord record{track.id, phase, from, to, track.sample.pressure};
  (&track == &_centroid ? Events().CentroidDragged : Events().Dragged).Publish(record);
}

}  // namespace ui
