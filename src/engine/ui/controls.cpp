/*
 * Turns pointer events, typed text and script commands into changes of values, and shows those
 * values through graphics and rectangles. Setters bring a value into its range, refresh the look
 * and publish only if the value really changed; the silent variants leave out the publishing.
 * Handlers of player input ask IsInteractable first, which combines the control's own lock with
 * the groups around it. The script actions at the end use the same hit search as the pointer, so a
 * script only clicks what a player could reach.
 */
#include "engine/ui/controls.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <regex>

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/base/clock.h"
#include "engine/base/unicode.h"
#include "engine/data/property_type.h"
#include "engine/input/input_script.h"
#include "engine/objects/scenes.h"
#include "engine/ui/layout.h"

namespace engine {

REGISTER_COMPONENT(Button);
REGISTER_COMPONENT(Toggle);
REGISTER_COMPONENT(Slider);
REGISTER_COMPONENT(InputField);
REGISTER_COMPONENT(Dropdown);
REGISTER_COMPONENT(ScrollArea);

// --- Control

bool Control::IsInteractable() const {
  return _isInteractable && IsRunning() && CanvasGroup::IsInteractable(GetObject());
}

void Control::LateUpdate() {
  // Acts only when the lock changes; otherwise the alpha would be reduced again on each call.
  // Locks by a group do not change the look here.
  if (_looksLocked == !_isInteractable) return;
  _looksLocked = !_isInteractable;
  auto* graphic = Find<Graphic>();
  if (!graphic) return;
  // Saved before it is reduced, so that unlocking can restore it: 0.8 becomes 0.36 and then 0.8
  // again.
  if (_looksLocked) _fullAlpha = graphic->Alpha();
  graphic->SetAlpha(_looksLocked ? _fullAlpha * 0.45f : _fullAlpha);
}

// --- Button

void Button::Click() {
  if (IsInteractable()) _clicked.Publish();
}

// In pixels of the screen. IsOnTop and ClickByName share it, so a script touches the very point
// that was tested.
static Vec2 MiddleOf(const Button& button) { return RectToScreen(button.GetRect(), button.GetRect().Area().Centre()); }

bool Button::IsOnTop() const {
  const auto hits = HitsAt(MiddleOf(*this));
  // The topmost graphic may be a label inside the button, so the nearest object that takes clicks
  // is compared. Something clickable lying on the button's middle makes this false.
  return !hits.empty() && hits.front().object->FindInParents<TakesClick>() == this;
}

void Button::OnPointerDown(const PointerEvent&) {
  if (auto* panel = Find<Panel>(); panel && IsInteractable()) panel->SetPressed(true);
}

void Button::OnPointerUp(const PointerEvent&) {
  // Not tied to IsInteractable, unlike the press: a button that is locked while held down must
  // still come up.
  if (auto* panel = Find<Panel>()) panel->SetPressed(false);
}

// Only for the mouse: fingers hide what they touch.
void Button::OnPointerEnter(const PointerEvent& event) {
  LightUp(event.pointer == PointerEvent::Mouse && IsInteractable());
}

void Button::LightUp(bool isLit) {
  if (auto* panel = Find<Panel>()) panel->SetLit(isLit);
}

// --- Toggle

void Toggle::Awake() {
  // The mark follows the property, not the click, so it also changes when code sets the value.
  _isOn.Subscribe(*this, [this](bool isOn) {
    if (_mark) _mark->SetActive(isOn);
  });
}

void Toggle::OnClick(const PointerEvent&) {
  if (IsInteractable()) _isOn.Set(!_isOn.Value());
}

// --- Slider

float Slider::Fitting(float value) const { return Clamp(_isWhole ? Round(value) : value, _min, _max); }

void Slider::SetValueSilently(float value) {
  // Rounded first, then clamped: in a whole range from 0 to 10, 7.6 becomes 8, and 12.3 becomes 12
  // and then 10.
  _value = Fitting(value);
  Show();
}

void Slider::SetValue(float value) {
  const float before = _value;
  SetValueSilently(value);
  // Compares fitted values, so dragging on beyond the end, or within the same whole step,
  // publishes nothing more.
  if (!Same(before, _value)) _changed.Publish(_value);
}

void Slider::SetRange(float min, float max, bool isWhole) {
  _min = min;
  _max = max;
  _isWhole = isWhole;
  // Fits the old value into the new range. A value of 8 becomes 5 in a range from 0 to 5, and that
  // is published.
  SetValue(_value);
}

void Slider::Take(const PointerEvent& event) {
  if (!IsInteractable()) return;
  const Rect area = GetRect().Area();
  // The width is the divisor below.
  if (area.width <= 0) return;
  // With an area from -100 to 100, a touch at 50 is a share of 0.75, which gives 7.5 in a range
  // from 0 to 10. SetValue clamps touches beyond the ends.
  SetValue(engine::Lerp(_min, _max, (ScreenToRect(GetRect(), event.position).x - area.x) / area.width));
}

void Slider::Show() {
  const float share = InverseLerp(_min, _max, _value);
  // The fill stretches from the left edge to the share, and the handle sits at the share, halfway
  // up.
  if (_fill) _fill->SetAnchors({0, 0}, {share, 1});
  if (_handle) _handle->SetAnchor({share, 0.5f});
}

// --- InputField

static void RemoveLast(std::u16string& letters) {
  // Characters beyond 16 bits, such as emoji, take two units in UTF-16. Both must go together, or
  // half a character would remain.
  const auto isSecondHalf = [](char16_t unit) { return unit >= 0xdc00 && unit < 0xe000; };
  if (letters.size() > 1 && isSecondHalf(letters.back())) letters.pop_back();
  if (!letters.empty()) letters.pop_back();
}

bool InputField::IsSelected() const { return EventSystem::Get().Selected() == &GetObject(); }

void InputField::OnClick(const PointerEvent&) {
  if (IsInteractable()) EventSystem::Get().Select(GetObject());
}

void InputField::Update() {
  if (IsSelected()) {
    auto& input = Input::Get();
    input.ListenToText();
    // The limit counts UTF-16 units. With a limit of 5 and four letters present, a typed emoji
    // makes 6 units and is removed whole, which leaves the four letters.
    auto letters = ToUtf16(_text.Value() + input.TypedText());
    while (letters.size() > static_cast<std::size_t>(_maxLength)) RemoveLast(letters);
    if (IsErasing()) RemoveLast(letters);
    const auto text = ToUtf8(letters);
    // Stored before the submission below, so subscribers to it find the property up to date.
    _text.Set(text);
    if (input.IsKeyDown(Key::Enter)) {
      EventSystem::Get().Select(nullptr);
      _submitted.Publish(text);
    }
  }
  // Runs while the field is not selected, too: the caret blinks with time, and the hint depends on
  // the selection.
  Show();
}

// True when Backspace is pressed, then repeatedly while it is held.
bool InputField::IsErasing() {
  constexpr double Pause = 0.4, Pace = 0.04;
  const bool isNew = Input::Get().IsKeyDown(Key::Backspace);
  // With the key held from time 0, letters go at 0, then from 0.4 on every 0.04 seconds, at most
  // one per call.
  if (!isNew && (!Input::Get().IsKeyHeld(Key::Backspace) || Clock::RealTime() < _erasesNext)) return false;
  _erasesNext = Clock::RealTime() + (isNew ? Pause : Pace);
  return true;
}

void InputField::Show() const {
  if (!_label) return;
  const auto& text = _text.Value();
  std::string shown = text;
  if (_isSecret) {
    shown.clear();
    // One dot per UTF-16 unit, so an emoji shows as two.
    for (auto i = Utf16Length(text); i > 0; --i) shown += "•";
  }
  // Visible in the first half of each second. A space replaces it otherwise, which keeps the
  // number of characters equal.
  const bool showsCaret = IsSelected() && Clock::RealTime() - std::floor(Clock::RealTime()) < 0.5;
  const bool showsHint = text.empty() && !IsSelected();
  _label->SetText(showsHint ? _hint : shown + (showsCaret ? "|" : " "));
  _label->SetAlpha(showsHint ? 0.5f : 1);
}

// --- Dropdown

void Dropdown::SetOptions(std::vector<std::string> options) {
  _options = std::move(options);
  // Silent even if the choice has to move: with the last of five options chosen, a new list of
  // three gives index 2.
  SetChoiceSilently(_choice);
}

void Dropdown::SetChoiceSilently(int index) {
  // Without options the choice is 0, an index that does not exist; Show tests for the empty list
  // because of it.
  _choice = Clamp(index, 0, Max(0, static_cast<int>(_options.size()) - 1));
  Show();
}

void Dropdown::SetChoice(int index) {
  const int before = _choice;
  SetChoiceSilently(index);
  if (_choice != before) _changed.Publish(_choice);
}

void Dropdown::SetLabel(Ref<Label> label) {
  _label = label;
  Show();
}

void Dropdown::Show() {
  if (_label) _label->SetText(_options.empty() ? "" : _options[static_cast<std::size_t>(_choice)]);
}

void Dropdown::OnClick(const PointerEvent&) {
  if (_list) {
    // Tested before the lock, so an open list can be closed even when the dropdown has been locked
    // meanwhile.
    Close();
  } else if (IsInteractable()) {
    Open();
  }
}

// Builds two objects below the dropdown: an invisible shield and, one order above it, the list.
// Both have canvases with their own order, so they escape the clips around the dropdown. The
// nearest click handler above the shield is the dropdown itself, whose OnClick closes an open
// list.
void Dropdown::Open() {
  constexpr float Row = 52;
  constexpr int TopOrder = 30000;
  constexpr float FarAround = 20000;
  constexpr float MaxRows = 6;  // more are scrolled
  const auto count = static_cast<float>(_options.size());
  // A touch outside the list only closes it, and does not reach the controls there.
  auto& around = AddRect(*this, "around");
  around.SetSize(Vec2(1, 1) * FarAround);
  auto& shield = around.GetObject().Add<Canvas>();
  shield.SetOwnOrder(true);
  shield.SetSortingOrder(TopOrder - 1);
  around.GetObject().Add<Image>().SetAlpha(0);
  _around = around.GetObject();

  auto& list = AddRect(*this, "options");
  // Hangs from the dropdown's lower edge. Ten options give a list 312 units high with 520 units of
  // rows, so 208 units remain to be scrolled.
  list.SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 1}).SetSize({0, Row * Min(count, MaxRows)});
  auto& canvas = list.GetObject().Add<Canvas>();
  canvas.SetOwnOrder(true);
  canvas.SetSortingOrder(TopOrder);
  auto& panel = list.GetObject().Add<Panel>();
  panel.SetColor(Color::FromHex(0x1f2a44));
  panel.SetLook(12, 0, 12);
  auto& rows = AddRect(list, "rows");
  rows.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({0, Row * count});
  list.GetObject().Add<ScrollArea>().SetContent(rows);
  for (int i = 0; i < static_cast<int>(_options.size()); ++i) {
    auto& row = AddRect(rows, "option");
    // Rows are placed downwards from the top: the third one begins at -104.
    row.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({0, Row}).SetPosition({0, -Row * static_cast<float>(i)});
    // A copy of the label has the right font, and shrinks long texts.
    auto& label = _label ? Instantiate(*_label, &row.GetTransform()) : row.GetObject().Add<Label>();
    // A copied label still holds the text of the current choice.
    label.SetText(_options[static_cast<std::size_t>(i)]);
    label.SetTakesHits(true);
    if (_label) row.GetObject().Add<Image>().SetAlpha(0);  // the whole row responds
    label.SetColor(Color::FromHex(i == _choice ? 0xffd27a : 0xfff4dc));
    // The index is captured by value, because the loop variable is gone by the time of a click.
    // Closing first means that subscribers to Changed find the list already closed.
    row.GetObject().Add<Button>().Clicked().Subscribe(*this, [this, i] {
      Close();
      SetChoice(i);
    });
  }
  _list = list.GetObject();
}

void Dropdown::Close() {
  if (_list) _list->Destroy();
  if (_around) _around->Destroy();
  // OnClick takes a set _list as open, so it must be cleared for the next click to open the list
  // again.
  _list = _around = nullptr;
}

// --- ScrollArea

void ScrollArea::Awake() {
  // Without a clip, scrolled content would be drawn and hit outside the area.
  if (!Find<ClipArea>()) GetObject().Add<ClipArea>();
}

float ScrollArea::Hidden() const {
  if (!_content) return 0;
  const Vec2 hidden = _content->FullSize() - Get<RectTransform>().FullSize();
  // Zero if the content fits, which makes Move hold it at its beginning.
  return Max(0.f, _isSideways ? hidden.x : hidden.y);
}

float ScrollArea::Share() const { return Hidden() > 0 ? _offset / Hidden() : 0; }
// Expressed as a move from the present offset, so that the clamping and placing happen in Move
// alone.
void ScrollArea::SetShare(float share) { Move(Clamp01(share) * Hidden() - _offset); }

void ScrollArea::Move(float units) {
  if (!_content) return;
  // A move by 0 is useful, too: if the content shrinks until only 52 units are hidden, an offset
  // of 208 falls to 52.
  _offset = Clamp(_offset + units, 0.f, Hidden());
  // The content is anchored to the side where it begins.
  const Vec2 begin = _isSideways ? Vec2{0, 0.5f} : Vec2{0.5f, 1};
  // A growing offset shifts the content up, or to the left when sideways, and so reveals its later
  // parts.
  const Vec2 place = _isSideways ? Vec2{-_offset, 0} : Vec2{0, _offset};
  // LateUpdate comes here constantly; content already in place is left alone.
  if (_content->Pivot() == begin && _content->Position() == place) return;
  const Vec2 min = _isSideways ? Vec2{0, 0} : Vec2{0, 1}, max = _isSideways ? Vec2{0, 1} : Vec2{1, 1};
  _content->SetAnchors(min, max).SetPivot(begin).SetPosition(place);
}

void ScrollArea::OnDrag(const PointerEvent& event) {
  auto& rect = Get<RectTransform>();
  // Both ends of the movement are converted, so the content keeps up with the finger at any scale.
  const Vec2 way = ScreenToRect(rect, event.position) - ScreenToRect(rect, event.position - event.delta);
  Move(_isSideways ? -way.x : way.y);
}

void ScrollArea::OnScroll(const PointerEvent&, Vec2 notches) { Move((_isSideways ? notches.x : -notches.y) * 60); }

// --- For scripts: `click Play` presses the button of that name, or with that text.

namespace {

// Finds a button that nothing covers: closed windows have buttons, too.
Button* FindButton(const std::string& name) {
  for (auto* button : Scenes::FindAll<Button>()) {
    const auto* label = button->GetObject().FindInChildren<Label>();
    // The cheap tests come first, since IsOnTop searches all canvases. The name or the label's
    // whole text must match exactly.
    if (!button->IsInteractable() || (button->Name() != name && (!label || label->Text() != name))) continue;
    if (button->IsOnTop()) return button;
  }
  return nullptr;
}

// Waits until the button exists and has stopped moving.
bool ClickByName(const std::string& name) {
  auto* button = FindButton(name);
  if (!button) return false;
  const Vec2 middle = MiddleOf(*button);
  static std::pair<ObjectId, Vec2> last;
  const std::pair now(button->Id(), middle);
  // Remembers the button and its place from call to call. The first call thus returns false, and a
  // click follows only when two calls in a row find the same button at the same point.
  if (std::exchange(last, now) != now) return false;
  // Posted as touches instead of calling Click, so the script goes through the input path of a
  // player.
  Input::Get().Post({InputEvent::Kind::TouchDown, -1, middle, 1, {}});
  Input::Get().Post({InputEvent::Kind::TouchUp, -1, middle, 1, {}});
  return true;
}

// Whether nothing covers it.
bool IsSeen(const Label* label) {
  const auto* canvas = label->GetObject().FindInParents<Canvas>();
  if (!label->IsRunning() || !canvas || !canvas->IsRunning()) return false;
  const auto hits = HitsAt(RectToScreen(label->GetRect(), label->GetRect().Area().Centre()));
  // If nothing there takes hits, the label's own canvas stands in and the label counts as seen.
  // Only a canvas of higher order covers it, not graphics on its own canvas.
  const auto* top = hits.empty() ? canvas : hits.front().object->FindInParents<Canvas>();
  return top->SortingOrder() <= canvas->SortingOrder();
}

// Ignores color tags.
bool IsTextSeen(const std::string& text) {
  static const std::regex color("</?color(=#?\\w{1,8})?>");
  return std::ranges::any_of(Scenes::FindAll<Label>(), [&](const Label* label) {
    // Part of the text is enough: "Pay" is found in "<color=#ff0000>Pay now</color>".
    return std::regex_replace(label->Text(), color, "").find(text) != std::string::npos && IsSeen(label);
  });
}

std::string ButtonsAndTexts() {
  std::string buttons, texts;
  for (auto* button : Scenes::FindAll<Button>()) {
    if (button->IsInteractable() && button->IsOnTop()) buttons += fmt::format(" \"{}\"", button->Name());
  }
  for (auto* label : Scenes::FindAll<Label>()) {
    if (!label->Text().empty() && IsSeen(label)) texts += fmt::format(" \"{}\"", label->Text());
  }
  // Each entry brings its own leading space, as does " none"; one button and no text give: buttons
  // "pay"; texts none.
  return fmt::format("buttons{}; texts{}", buttons.empty() ? " none" : buttons, texts.empty() ? " none" : texts);
}

// The comma expression registers the actions while static objects are initialized; the value
// itself only gives it a place to run.
const bool areActionsKnown =
    (InputScript::AddAction("click", &ClickByName), InputScript::AddAction("expect", &IsTextSeen),
     InputScript::AddReport(&ButtonsAndTexts), true);

}  // namespace

}  // namespace engine
