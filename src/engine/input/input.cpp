/*
 * Turns SDL's events and posted ones into the state that a game sees during one frame. ReadWindow
 * translates what SDL reports and appends it to the queue that Post also fills; ReadInput then
 * starts the frame and hands the queue to Take in order. Take applies an event or refuses it, if
 * it would hide a change already reported in this frame. A refused event stays at the front and
 * everything behind it waits as well, which keeps the order. Touches and their fingers live in two
 * parallel vectors, so both must change together.
 */
#include "engine/input/input.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

#include "engine/graphics/screen.h"
#include "engine/objects/stage.h"

namespace engine {

using Kind = InputEvent::Kind;

REGISTER_SYSTEM(Input, Basics);

// With another alphabet, such as the Russian one, a key still counts as its Latin letter.
static SDL_Keycode KeyOf(const SDL_Keysym& key) {
  // A Russian letter at the place of E has the code 0x443, above 127, and becomes 'a' + 4 = 'e'.
  // Latin labels are kept, wherever they are. The subtraction relies on SDL numbering the
  // scancodes A to Z without gaps.
  const bool isLetter = key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z;
  return isLetter && key.sym > 127 ? 'a' + (key.scancode - SDL_SCANCODE_A) : key.sym;
}

// Forgets the releases of the last frame, so that an entry that is not held was released in the
// current one. Set and IsUp rely on that.
void Input::Switches::BeginFrame() {
  std::erase_if(_states, [](const auto& entry) { return !entry.second.isHeld; });
  for (auto& [which, state] : _states) state.isNew = false;
}

bool Input::Switches::Set(std::int64_t which, bool isHeld) {
  const auto found = _states.find(which);
  if (found == _states.end()) {
    // A release of something that is not held is swallowed: a hidden window posts releases for all
    // three buttons, pressed or not.
    if (isHeld) _states[which] = {true, true};
    return true;
  }
  if (found->second.isHeld == isHeld) return true;  // repeated by the keyboard
  // A new entry has already changed in this frame, and a press of one that is not held follows
  // this frame's release, so both must wait. What passes is the release of something held since an
  // earlier frame.
  if (found->second.isNew || isHeld) return false;
  found->second = {false, true};
  return true;
}

// Counts releases as well as presses, unlike IsAnyDown.
bool Input::Switches::HaveChanged() const {
  return std::ranges::any_of(_states, [](const auto& entry) { return entry.second.isNew; });
}

bool Input::Switches::IsAnyDown() const {
  return std::ranges::any_of(_states, [](const auto& entry) { return entry.second.isHeld && entry.second.isNew; });
}

bool Input::IsAnythingPressed() const {
  return _buttons.IsAnyDown() || _keys.IsAnyDown() ||
         std::ranges::find(_touches, TouchPhase::Began, &Touch::phase) != _touches.end();
}

void Input::ReadInput() {
  // The window comes first, so that its events can still be taken in this frame.
  ReadWindow();
  _buttons.BeginFrame();
  _keys.BeginFrame();
  _scroll = {};
  _text.clear();
  // Ended touches were visible for a whole frame and go now. Running backwards keeps the remaining
  // indices valid after an erase.
  for (std::size_t i = _touches.size(); i-- > 0;) {
    auto& touch = _touches[i];
    if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled) {
      _touches.erase(_touches.begin() + static_cast<std::ptrdiff_t>(i));
      _fingers.erase(_fingers.begin() + static_cast<std::ptrdiff_t>(i));
    } else {
      touch.phase = TouchPhase::Stationary;
    }
  }
  // No touch is in Began any more, so TakeTouch applies these moves and does not append to the
  // vector being walked. They precede the queue, because the release of the same finger may be
  // waiting there.
  for (const auto& move : _firstMoves) TakeTouch(move);
  _firstMoves.clear();
  while (!_events.empty() && Take(_events.front())) _events.pop_front();
}

bool Input::Take(const InputEvent& event) {
  switch (event.kind) {
    case Kind::TouchDown:
    case Kind::TouchMove:
    case Kind::TouchUp:
    case Kind::TouchCancel:
      return TakeTouch(event);
    case Kind::MouseMove:
      // The position must stay where the button changed for the whole frame, so a later move
      // waits.
      if (_buttons.HaveChanged()) return false;
      _mouse = event.position;
      return true;
    case Kind::MouseDown:
    case Kind::MouseUp:
      // A refused event must not move the mouse yet, so the position is set after this check.
      if (!_buttons.Set(event.source, event.kind == Kind::MouseDown)) return false;
      _mouse = event.position;
      return true;
    case Kind::Scroll:
      _scroll += event.position;
      return true;
    case Kind::KeyDown:
    case Kind::KeyUp:
      return _keys.Set(event.source, event.kind == Kind::KeyDown);
    case Kind::Text:
      _text += event.text;
      return true;
  }
  return true;
}

bool Input::TakeTouch(const InputEvent& event) {
  const auto place = std::ranges::find(_fingers, event.source) - _fingers.begin();
  const bool isKnown = place < std::ssize(_fingers);
  if (event.kind == Kind::TouchDown) {
    if (isKnown) {  // the window missed the end of the last touch: report that first
      TouchPhase& last = _touches[static_cast<std::size_t>(place)].phase;
      // A touch that began in this frame stays as it is: the next frame makes it Stationary and
      // cancels it, and the new one begins in the frame after that.
      if (last == TouchPhase::Stationary || last == TouchPhase::Moved) last = TouchPhase::Cancelled;
      return false;
    }
    // The id is chosen before the touch is added; touches that ended in this frame still occupy
    // theirs.
    _touches.push_back({FreeTouchId(), TouchPhase::Began, event.position, event.pressure});
    _fingers.push_back(event.source);
    return true;
  }
  // Consumed without effect, since refusing the event would block the queue for good.
  if (!isKnown) return true;

  auto& touch = _touches[static_cast<std::size_t>(place)];
  if (event.kind == Kind::TouchMove) {
    // Only this move is set aside while the queue goes on, so that other fingers are not held up.
    if (touch.phase == TouchPhase::Began) {
      _firstMoves.push_back(event);
      return true;
    }
    touch.position = event.position;
    touch.pressure = event.pressure;
    if (touch.phase == TouchPhase::Stationary) touch.phase = TouchPhase::Moved;
    return true;
  }
  // Began must be visible for a whole frame, so the end waits.
  if (touch.phase == TouchPhase::Began) return false;
  touch.phase = event.kind == Kind::TouchUp ? TouchPhase::Ended : TouchPhase::Cancelled;
  touch.position = event.position;
  return true;
}

int Input::FreeTouchId() const {
  int id = 0;
  while (std::ranges::find(_touches, id, &Touch::id) != _touches.end()) ++id;
  return id;
}

void Input::ReadWindow() {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  // Taking the wish resets it, so text input stops unless ListenToText is called again. SDL is
  // told only when its state differs.
  const bool isTextWanted = std::exchange(_isTextWanted, false);
  if (isTextWanted != (SDL_IsTextInputActive() == SDL_TRUE)) isTextWanted ? SDL_StartTextInput() : SDL_StopTextInput();
  const auto place = [](int x, int y) { return Screen::FromWindow({static_cast<float>(x), static_cast<float>(y)}); };
  const auto finger = [](const SDL_TouchFingerEvent& f) {
    // SDL gives fractions from the upper left corner: y = 0.25 on a screen 800 pixels high becomes
    // 0.75 * 800 = 600 from the bottom.
    const Vec2 size = Vec2(Screen::Size());
    return Vec2{f.x * size.x, (1 - f.y) * size.y};
  };
  const auto button = [](Uint8 b) { return b == SDL_BUTTON_LEFT ? 0 : b == SDL_BUTTON_RIGHT ? 1 : 2; };

  SDL_Event e;
  while (SDL_PollEvent(&e)) {
    switch (e.type) {
      case SDL_QUIT:
        Stage::RequestQuit();
        break;
      case SDL_WINDOWEVENT:
        // Releases are not reported while the window is hidden.
        if (e.window.event != SDL_WINDOWEVENT_MINIMIZED && e.window.event != SDL_WINDOWEVENT_HIDDEN) break;
        // These queue behind presses read in the same poll, so a press just before the window went
        // away is still reported first.
        for (const int held : {0, 1, 2}) Post({Kind::MouseUp, held, _mouse, 1, {}});
        for (std::size_t i = 0; i < _fingers.size(); ++i) {
          Post({Kind::TouchCancel, _fingers[i], _touches[i].position, 1, {}});
        }
        break;
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP: {
        const auto kind = e.type == SDL_FINGERDOWN ? Kind::TouchDown
                          : e.type == SDL_FINGERUP ? Kind::TouchUp
                                                   : Kind::TouchMove;
        Post({kind, e.tfinger.fingerId, finger(e.tfinger), e.tfinger.pressure, {}});
        break;
      }
      case SDL_MOUSEMOTION:
        // SDL also turns touches into mouse events with this id; without the check a finger would
        // count twice.
        if (e.motion.which != SDL_TOUCH_MOUSEID) Post({Kind::MouseMove, 0, place(e.motion.x, e.motion.y), 1, {}});
        break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        if (e.button.which == SDL_TOUCH_MOUSEID) break;
        Post({e.type == SDL_MOUSEBUTTONDOWN ? Kind::MouseDown : Kind::MouseUp,
              button(e.button.button),
              place(e.button.x, e.button.y),
              1,
              {}});
        break;
      case SDL_MOUSEWHEEL:
        Post({Kind::Scroll, 0, {e.wheel.preciseX, e.wheel.preciseY}, 1, {}});
        break;
      case SDL_KEYDOWN:
        // Repeats are dropped here, or one that follows a change of layout would overwrite the
        // recorded key and press a second one.
        if (!e.key.repeat) Post({Kind::KeyDown, _pressed[e.key.keysym.scancode] = KeyOf(e.key.keysym), {}, 1, {}});
        break;
      case SDL_KEYUP:
        // A release whose press was never read finds 0 here, and Set ignores it like any release
        // of a key that is not held.
        Post({Kind::KeyUp, _pressed[e.key.keysym.scancode], {}, 1, {}});
        break;
      case SDL_TEXTINPUT:
        Post({Kind::Text, 0, {}, 1, e.text.text});
        break;
      default:
        break;
    }
  }
}

}  // namespace engine
