// Interactive controls. Graphics define their look; a Panel on the same object sinks while pressed.
//
//   auto& button = AddRect(window, "pay").GetObject().Add<Button>();
//   button.Clicked().Subscribe(*this, [this] { Pay(); });
//   button.Bind(*this, payCommand);   // or: executes the command; locked while it cannot execute
#pragma once

#include <string>
#include <vector>

#include "engine/streams/command.h"
#include "engine/streams/subject.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"

namespace engine {

// The base of all controls. A control can be locked by itself or by a group around it.
class Control : public Component {
 public:
  static auto Fields() { return FieldList(Field("interactable", &Control::_isInteractable)); }

  // Neither locked nor disabled.
  bool IsInteractable() const;
  void SetInteractable(bool isInteractable) { _isInteractable = isInteractable; }
  RectTransform& GetRect() const { return Get<RectTransform>(); }

  void LateUpdate() override;  // a locked control looks paler

 private:
  bool _isInteractable = true;
  bool _looksLocked = false;
  float _fullAlpha = 1;
};

class Button final : public Control, public TakesPress, public TakesClick, public TakesHover {
 public:
  static auto Fields() { return Control::Fields(); }

  const Stream<Unit>& Clicked() const { return _clicked; }
  void Click();          // like a click by the player: does nothing while locked
  bool IsOnTop() const;  // nothing covers its middle

  // Lasts as long as `owner`.
  template <class T>
  void Bind(Owner& owner, Command<T>& command, T value = T()) {
    command.CanExecute().Subscribe(owner, [this](bool canExecute) { SetInteractable(canExecute); });
    _clicked.Subscribe(owner, [&command, value = std::move(value)] { command.Execute(value); });
  }

  void OnPointerDown(const PointerEvent&) override;
  void OnPointerUp(const PointerEvent&) override;
  void OnClick(const PointerEvent&) override { Click(); }
  void OnPointerEnter(const PointerEvent&) override;
  void OnPointerExit(const PointerEvent&) override { LightUp(false); }
  void OnDisable() override { LightUp(false); }

 private:
  void LightUp(bool isLit);

  Subject<Unit> _clicked;
};

class Toggle final : public Control, public TakesClick {
 public:
  static auto Fields() {
    return FieldList(Control::Fields(), Field("isOn", &Toggle::_isOn), Field("mark", &Toggle::_mark));
  }

  Property<bool>& IsOn() { return _isOn; }

  void Awake() override;
  void OnClick(const PointerEvent&) override;

 private:
  Property<bool> _isOn;
  Ref<GameObject> _mark;
};

// A value, shown by a handle or a filled image.
class Slider final : public Control, public TakesPress, public TakesDrag {
 public:
  static auto Fields() {
    return FieldList(Control::Fields(), Field("min", &Slider::_min), Field("max", &Slider::_max),
                     Field("value", &Slider::_value), Field("whole", &Slider::_isWhole), Field("fill", &Slider::_fill),
                     Field("handle", &Slider::_handle));
  }

  float Value() const { return _value; }
  void SetValue(float value);          // clamped; publishes Changed if the value differs
  void SetValueSilently(float value);  // the same without Changed
  void SetRange(float min, float max, bool isWhole = false);
  float Min() const { return _min; }
  float Max() const { return _max; }
  const Stream<float>& Changed() const { return _changed; }

  void Awake() override { Show(); }
  void OnPointerDown(const PointerEvent& event) override { Take(event); }
  void OnPointerUp(const PointerEvent&) override {}
  void OnDrag(const PointerEvent& event) override { Take(event); }

 private:
  float Fitting(float value) const;
  void Take(const PointerEvent& event);
  void Show();

  float _min = 0, _max = 1, _value = 0;
  bool _isWhole = false;
  Ref<RectTransform> _fill, _handle;
  Subject<float> _changed;
};

// A line of text that the player types.
class InputField final : public Control, public TakesClick {
 public:
  static auto Fields() {
    return FieldList(Control::Fields(), Field("label", &InputField::_label), Field("hint", &InputField::_hint),
                     Field("maxLength", &InputField::_maxLength), Field("isSecret", &InputField::_isSecret));
  }

  Property<std::string>& Text() { return _text; }
  void SetLabel(Ref<Label> label, const std::string& hint = {}) { _label = label, _hint = hint; }
  void SetMaxLength(int characters) { _maxLength = characters; }
  bool IsSelected() const;

  void OnClick(const PointerEvent&) override;
  void Update() override;

 private:
  bool IsErasing();
  void Show() const;

  Property<std::string> _text;
  Subject<std::string> _submitted;
  double _erasesNext = 0;  // while the key is held
  Ref<Label> _label;
  std::string _hint;
  int _maxLength = 200;
  bool _isSecret = false;
};

// Shows one of several texts; a click opens the list of all.
class Dropdown final : public Control, public TakesClick {
 public:
  static auto Fields() {
    return FieldList(Control::Fields(), Field("label", &Dropdown::_label), Field("options", &Dropdown::_options));
  }

  const std::vector<std::string>& Options() const { return _options; }
  void SetOptions(std::vector<std::string> options);  // keeps the choice if possible
  int Choice() const { return _choice; }
  void SetChoice(int index);          // clamped
  void SetChoiceSilently(int index);  // without Changed
  const Stream<int>& Changed() const { return _changed; }
  void SetLabel(Ref<Label> label);

  void Awake() override { Show(); }
  void OnClick(const PointerEvent&) override;
  void OnDisable() override { Close(); }

 private:
  void Open();
  void Close();
  void Show();

  Ref<Label> _label;
  std::vector<std::string> _options;
  int _choice = 0;
  Subject<int> _changed;
  Ref<GameObject> _list, _around;
};

// Scrolls content that is larger than the area, by dragging and with the wheel.
class ScrollArea final : public Component, public TakesDrag, public TakesScroll {
 public:
  static auto Fields() {
    return FieldList(Field("content", &ScrollArea::_content), Field("sideways", &ScrollArea::_isSideways));
  }

  void SetContent(Ref<RectTransform> content, bool isSideways = false) { _content = content, _isSideways = isSideways; }
  // From 0, where the content begins, to 1, where it ends.
  float Share() const;
  void SetShare(float share);

  void Awake() override;
  void OnDrag(const PointerEvent& event) override;
  void OnScroll(const PointerEvent& event, Vec2 notches) override;
  void LateUpdate() override { Move(0); }  // the content may have shrunk

 private:
  float Hidden() const;  // by how much the content exceeds the area
  void Move(float units);

  Ref<RectTransform> _content;
  bool _isSideways = false;
  float _offset = 0;
};

}  // namespace engine
