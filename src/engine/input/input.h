// The player's input, read once per frame: touches, the mouse, keys, typed text. Positions are pixels from the lower
// left corner of the screen.
//
//   const Input& input = Input::Get();
//   if (input.IsKeyDown(Key::Escape)) Close();
//   for (const Touch& touch : input.Touches()) ...
//
// A press and a release between two frames are reported in two frames, so that neither is lost. A move after a press
// waits for the next frame, too: a drag begins where the finger went down. Tests and scripts post the same events as
// the window (see input_script.h).
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/vec.h"
#include "engine/objects/system.h"

namespace engine {

// Letters, digits and punctuation are their characters, in lower case: Key('w').
enum class Key : std::int32_t {
  None = 0,
  Backspace = 8,
  Tab = 9,
  Enter = 13,
  Escape = 27,
  Space = 32,
  Delete = 127,
  F11 = 0x40000044,
  Right = 0x4000004f,
  Left = 0x40000050,
  Down = 0x40000051,
  Up = 0x40000052,
  LeftControl = 0x400000e0,
  LeftAlt = 0x400000e2,
  RightControl = 0x400000e4,
  RightAlt = 0x400000e6
};

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
  int id = 0;  // the lowest free number from 0 when it began
  TouchPhase phase = TouchPhase::Began;
  Vec2 position;
  float pressure = 1;
};

struct InputEvent {
  enum class Kind {
    TouchDown,
    TouchMove,
    TouchUp,
    TouchCancel,
    MouseMove,
    MouseDown,
    MouseUp,
    Scroll,
    KeyDown,
    KeyUp,
    Text
  };
  Kind kind;
  std::int64_t source = 0;  // the finger, the mouse button (0 left, 1 right, 2 middle) or the key
  Vec2 position;            // or the distance scrolled
  float pressure = 1;
  std::string text;
};

class Input final : public System {
 public:
  static Input& Get() { return GetSystem<Input>(); }

  const std::vector<Touch>& Touches() const { return _touches; }

  Vec2 MousePosition() const { return _mouse; }
  bool IsMouseHeld(int button) const { return _buttons.IsHeld(button); }
  bool IsMouseDown(int button) const { return _buttons.IsDown(button); }  // pressed in this frame
  bool IsMouseUp(int button) const { return _buttons.IsUp(button); }      // released in this frame
  Vec2 Scroll() const { return _scroll; }                                 // in notches, up and right positive

  bool IsKeyHeld(Key key) const { return _keys.IsHeld(static_cast<std::int64_t>(key)); }
  bool IsKeyDown(Key key) const { return _keys.IsDown(static_cast<std::int64_t>(key)); }
  bool IsKeyUp(Key key) const { return _keys.IsUp(static_cast<std::int64_t>(key)); }
  bool IsAnythingPressed() const;  // a finger, button or key, in this frame

  // Typed text, in UTF-8. Call ListenToText in each frame that needs it. At other times text input is off, because
  // input methods for Chinese or Japanese would intercept the keys that control the game.
  const std::string& TypedText() const { return _text; }
  void ListenToText() { _isTextWanted = true; }

  void Post(InputEvent event) { _events.push_back(std::move(event)); }

  void ReadInput() override;

 private:
  class Switches {  // held, and changed in this frame
   public:
    bool IsHeld(std::int64_t which) const { return _states.contains(which) && _states.at(which).isHeld; }
    bool IsDown(std::int64_t which) const { return IsHeld(which) && _states.at(which).isNew; }
    bool IsUp(std::int64_t which) const { return _states.contains(which) && !_states.at(which).isHeld; }
    bool HaveChanged() const;  // any, in this frame
    bool IsAnyDown() const;
    void BeginFrame();
    bool Set(std::int64_t which, bool isHeld);  // false: has already changed in this frame

   private:
    struct State {
      bool isHeld = false, isNew = false;
    };
    std::unordered_map<std::int64_t, State> _states;
  };

  void ReadWindow();
  bool Take(const InputEvent& event);  // false: must wait for the next frame
  bool TakeTouch(const InputEvent& event);
  int FreeTouchId() const;

  std::deque<InputEvent> _events;
  std::vector<InputEvent> _firstMoves;  // of touches that began in this frame; taken in the next
  std::vector<Touch> _touches;
  std::vector<std::int64_t> _fingers;  // of the touches, in the same order
  Switches _buttons, _keys;
  std::unordered_map<int, std::int64_t> _pressed;  // keys by their place: the layout may change before the release
  Vec2 _mouse, _scroll;
  std::string _text;
  bool _isTextWanted = false;
};

}  // namespace engine
