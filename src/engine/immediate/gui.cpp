/*
 * Draws the controls of an immediate interface with Dear ImGui, which supplies input handling,
 * clipping and scrolling, while places come from the layout of the GuiSystem and most faces are
 * drawn here. A typical control asks the layout for a place, puts an ImGui item there, draws
 * itself and notes its kind, text and area with the system. Presses, typed texts and slider values
 * can also come from the system, and then act like the user's own. Controls are told apart by
 * their order among equals, so that order has to be steady from pass to pass. These functions work
 * only within a pass.
 */
#include "engine/immediate/gui.h"

#include <fmt/format.h>
#include <imgui_internal.h>

#include <algorithm>
#include <cmath>

#include "engine/immediate/gui_system.h"

namespace engine {
namespace {

using Kind = GuiControl::Kind;

constexpr std::uint32_t Ink = 0x0b0d17, Night = 0x14182b, Deep = 0x1f2a44, Slate = 0x33425e, Stone = 0x56657f,
                        Mist = 0x8fa1b8, Cream = 0xfff4dc, Lamp = 0xffd27a, Amber = 0xf4a340;
constexpr float ControlHeight = 36, Rounding = 8, Edge = 3, Padding = 12, KnobSize = 22;
constexpr ImGuiWindowFlags Plain = ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove |
                                   ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoSavedSettings |
                                   ImGuiWindowFlags_NoBringToFrontOnFocus | ImGuiWindowFlags_NoNav;

// 0xffd27a becomes 255, 210, 122, fully opaque.
ImU32 ToColor(std::uint32_t rgb) { return IM_COL32(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255, 255); }
ImU32 ToColor(const Color& color) {
  const Pixel p = Pixel::From(color);
  return IM_COL32(p.r, p.g, p.b, p.a);
}
ImVec2 ToImVec(Vec2 v) { return {v.x, v.y}; }

// Runs a function at the end of the scope, even if a screen throws.
template <class F>
struct Finally {
  F run;
  ~Finally() { run(); }
};
template <class F>
Finally(F) -> Finally<F>;

// The minimum is applied last, so it wins over a smaller maximum: a width of 500 with a maximum of
// 400 and a minimum of 450 becomes 450.
Vec2 Fit(Vec2 size, const GuiOptions& options) {
  return {Max(Min(size.x, options.maxWidth), options.minWidth), Max(Min(size.y, options.maxHeight), options.minHeight)};
}

// The place may be wider than what was asked for. It keeps its left edge.
Rect Narrowed(Rect place, const GuiOptions& options) {
  place.width = Min(place.width, options.maxWidth);
  return place;
}

bool IsVisible(const Rect& area) { return ImGui::IsRectVisible(ToImVec(area.Low()), ToImVec(area.High())); }

// A control's id for the underlying library: its kind, its text, and the number of equal ones before it.
class Identity {
 public:
  Identity(GuiSystem& system, Kind kind, const std::string& text) : number(system.CountOf(kind, text)) {
    ImGui::PushID(static_cast<int>(kind));
    ImGui::PushID(text.c_str());
    ImGui::PushID(number);
  }
  ~Identity() {
    for (int i = 0; i < 3; ++i) ImGui::PopID();
  }
  // A copy would pop the three ids a second time.
  Identity(const Identity&) = delete;

  // Also finds the control among the presses of the system: the second button with the same
  // caption has number 1.
  const int number;
};

// A face above a lower edge, onto which it sinks when pressed.
void DrawButton(const std::string& caption, const Rect& area, std::uint32_t face, std::uint32_t text) {
  // The hovered and active states below are those of the last ImGui item, so the control's
  // PressArea has to come right before this.
  auto& list = *ImGui::GetWindowDrawList();
  const float sunk = ImGui::IsItemActive() ? Edge - 1 : 0;
  const ImU32 tone =
      ImGui::IsItemHovered() ? ToColor(Lerp(Color::FromHex(face), Color::FromHex(Cream), 0.12f)) : ToColor(face);
  list.AddRectFilled(ToImVec(area.Low()), ToImVec(area.High()),
                     ToColor(Lerp(Color::FromHex(face), Color::FromHex(Ink), 0.45f)), Rounding);
  list.AddRectFilled({area.x, area.y + sunk}, {area.High().x, area.High().y - Edge + sunk}, tone, Rounding);
  const ImVec2 size = ImGui::CalcTextSize(caption.data(), caption.data() + caption.size());
  // A caption too long for its button starts 4 pixels from the left edge and is clipped at the
  // right: 120 pixels in 100 would otherwise start at -10.
  const ImVec2 at{Round(area.x + Max((area.width - size.x) / 2, 4.f)),
                  Round(area.y + (area.height - Edge - size.y) / 2 + sunk)};
  const ImVec4 clip{area.x, area.y, area.High().x, area.High().y};
  list.AddText(nullptr, 0, at, ToColor(text), caption.data(), caption.data() + caption.size(), 0, &clip);
}

bool PressArea(const Rect& area) {
  ImGui::SetCursorScreenPos(ToImVec(area.Low()));
  // The empty label adds nothing to the id, which comes from the enclosing Identity. ImGui does
  // not accept a size of 0, hence the minimum.
  return ImGui::InvisibleButton("", {Max(area.width, 1.f), Max(area.height, 1.f)});
}

// The track of a slider, filled up to its knob.
void DrawTrack(const Rect& area, float share) {
  auto& list = *ImGui::GetWindowDrawList();
  constexpr float HalfHeight = 5, Inset = 4;
  const float middle = area.Centre().y, length = area.width - 2 * Inset;
  const auto draw = [&](float part, std::uint32_t color) {
    list.AddRectFilled({area.x + Inset, middle - HalfHeight}, {area.x + Inset + length * part, middle + HalfHeight},
                       ToColor(color), HalfHeight);
  };
  draw(1, Slate);
  draw(share, Amber);
}

void DrawPicture(GuiSystem& system, const Texture& picture, const Rect& frame) {
  // Fits the whole picture into the frame, enlarging small ones: 200 x 100 in 94 x 94 is scaled by
  // 0.47 to 94 x 47.
  const float scale = Min(frame.width / picture.Size().x, frame.height / picture.Size().y);
  const Rect area = Rect::Around(frame.Centre(), picture.Size() * scale);
  ImGui::GetWindowDrawList()->AddImage(system.Use(picture), ToImVec(area.Low()), ToImVec(area.High()));
}

}  // namespace

void Gui::Box(const Rect& area) {
  GuiSystem& system = GuiSystem::InPass();
  system.Note({Kind::Box, "", area, true});
  constexpr float Margin = 3;  // so that neighbours stay apart
  // The background list lies behind ImGui's windows, so a box never covers the controls of an
  // area.
  ImGui::GetBackgroundDrawList()->AddRectFilled({area.x + Margin, area.y + Margin},
                                                {area.High().x - Margin, area.High().y - Margin}, ToColor(Night), 12);
}

void Gui::Area(const Rect& area, const Content& content) {
  GuiSystem& system = GuiSystem::InPass();
  // The number keeps areas of one pass from sharing a window.
  const std::string name = fmt::format("area {}", system.CountOf(Kind::Box, "area"));
  ImGui::SetNextWindowPos(ToImVec(area.Low()));
  ImGui::SetNextWindowSize({Max(area.width, 1.f), Max(area.height, 1.f)});
  // ImGui would otherwise enlarge small windows to its own minimum. Begin reads the value, so it
  // can be popped right after.
  ImGui::PushStyleVar(ImGuiStyleVar_WindowMinSize, {1, 1});
  ImGui::Begin(name.c_str(), nullptr, Plain | ImGuiWindowFlags_NoScrollWithMouse);
  ImGui::PopStyleVar();
  constexpr float Margin = 8;
  system.layout.Begin(ImGui::GetID("content"), {area.x + Padding, area.y + Margin, Max(area.width - 2 * Padding, 0.f),
                                                Max(area.height - 2 * Margin, 0.f)});
  // The layout ends before the window it was begun in, also when the content throws; otherwise
  // ImGui's calls would be left unbalanced.
  const Finally end{[&] {
    system.layout.End();
    ImGui::End();
  }};
  content();
}

void Gui::Row(const Content& content) {
  GuiSystem& system = GuiSystem::InPass();
  system.layout.BeginGroup(true);
  // Closes the group even if the content throws, so that later controls do not end up inside it.
  const Finally end{[&] { system.layout.EndGroup(); }};
  content();
}

void Gui::Column(const Content& content) {
  GuiSystem& system = GuiSystem::InPass();
  system.layout.BeginGroup(false);
  const Finally end{[&] { system.layout.EndGroup(); }};
  content();
}

// The position goes both ways: the caller may change it to scroll, and gets back where the view
// is. Sideways scrolling is not supported, so x is reset to 0.
void Gui::ScrollView(Vec2& position, const GuiOptions& options, const Content& content) {
  GuiSystem& system = GuiSystem::InPass();
  const Rect area = system.layout.Place({{options.minWidth, Max(options.minHeight, 40.f)}, true, true});
  const std::string name = fmt::format("scroll {}", system.CountOf(Kind::Box, "scroll"));
  ImGui::SetCursorScreenPos(ToImVec(area.Low()));
  ImGui::PushStyleColor(ImGuiCol_ScrollbarBg, 0);
  ImGui::PushStyleColor(ImGuiCol_ScrollbarGrab, ToColor(Slate));
  ImGui::PushStyleColor(ImGuiCol_ScrollbarGrabHovered, ToColor(Stone));
  ImGui::PushStyleColor(ImGuiCol_ScrollbarGrabActive, ToColor(Mist));
  ImGui::BeginChild(name.c_str(), {Max(area.width, 1.f), Max(area.height, 1.f)}, false,
                    ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoNav);

  constexpr float MaxScroll = 1e8f;  // larger values overflow in the library
  // Holds the position handed back in the last pass, in the storage of the child window. If the
  // caller's value differs, the caller has moved it; if not, the user's scrolling counts.
  float& known = *ImGui::GetStateStorage()->GetFloatRef(ImGui::GetID("known"));
  if (position.y != known) ImGui::SetScrollY(Clamp(position.y, 0.f, MaxScroll));
  // ImGui applies a requested scroll when the window next begins, so in this pass the former
  // position is still read and used.
  known = position.y = ImGui::GetScrollY();
  position.x = 0;

  constexpr float BarWidth = 18;
  // The content starts higher by the scrolled distance: at 40 pixels, the first 40 lie above the
  // visible part. Room for the bar is kept free even when there is none, so the content does not
  // change its width.
  system.layout.Begin(ImGui::GetID("content"),
                      {area.x, area.y - Round(position.y), Max(area.width - BarWidth, 0.f), area.height});
  const Finally end{[&] {
    const Vec2 size = system.layout.End();
    // ImGui derives the scroll range from the items in a window. An invisible one as high as the
    // content, with the same rounded start, gives it the full height.
    ImGui::SetCursorScreenPos({area.x, area.y - Round(position.y)});
    ImGui::Dummy({1, size.y});
    ImGui::EndChild();
    // Must match the four colors pushed above.
    ImGui::PopStyleColor(4);
  }};
  content();
}

void Gui::Space(float pixels) { GuiSystem::InPass().layout.Space(pixels); }
void Gui::FlexibleSpace() { GuiSystem::InPass().layout.FlexibleSpace(); }

void Gui::Label(std::string_view text, const GuiOptions& options) {
  GuiSystem& system = GuiSystem::InPass();
  // At least 1, because ImGui does not wrap at a width of 0.
  const float room = Max(Min(system.layout.Room().x, options.maxWidth), 1.f);
  // An empty view may have a null pointer, which must not reach ImGui.
  const char* const begin = text.data() ? text.data() : "";
  const char* const end = begin + text.size();
  // Request the full width even if there is less room now: the next pass will provide it if possible.
  const float whole = std::ceil(ImGui::CalcTextSize(begin, end).x);
  // Measured a second time, now wrapped, for the height that the text needs in the room there is.
  const ImVec2 size = ImGui::CalcTextSize(begin, end, false, room);
  const Vec2 wanted = Fit({whole, Max(size.y, ImGui::GetFontSize())}, options);
  Rect area = system.layout.Place({wanted});
  // The place can be wider than the room, but the text was wrapped to the latter.
  area.width = Min(area.width, room);
  system.Note({Kind::Label, std::string(text), area, IsVisible(area)});

  // The block is aligned as a whole by its widest line; shorter lines start at the same x.
  const float free = Max(area.width - size.x, 0.f);
  const float x = options.align == GuiAlign::Left ? 0 : options.align == GuiAlign::Right ? free : Round(free / 2);
  // Line by line: a long log has more letters than can be drawn at once, and most are out of sight.
  ImVec2 at{area.x + x, area.y};
  for (const char* line = begin; line < end;) {
    const char* const lineEnd = std::find(line, end, '\n');
    // The height includes wrapping, and is needed for hidden lines too, to find where the next one
    // starts. An empty line still takes the height of the font.
    const float height = Max(ImGui::CalcTextSize(line, lineEnd, false, room).y, ImGui::GetFontSize());
    if (IsVisible({at.x, at.y, area.width + 1, height})) {
      constexpr std::ptrdiff_t MaxLine = 8000;
      // Of a very long line, only the first 8000 bytes are drawn, though its full height is
      // counted.
      ImGui::GetWindowDrawList()->AddText(nullptr, 0, at, ToColor(options.color), line,
                                          std::min(lineEnd, line + MaxLine), room + 1);
    }
    at.y += height;
    line = lineEnd == end ? end : lineEnd + 1;
  }
}

bool Gui::Button(const std::string& caption, const GuiOptions& options) {
  GuiSystem& system = GuiSystem::InPass();
  const float width = ImGui::CalcTextSize(caption.data(), caption.data() + caption.size()).x + 2 * Padding;
  constexpr float Widest = 400;
  Rect area = Narrowed(system.layout.Place({Fit({std::ceil(width), ControlHeight}, options)}), options);
  // A place of 600 pixels starting at 0 becomes 400 starting at 100.
  if (area.width > Widest) area = {Round(area.Centre().x - Widest / 2), area.y, Widest, area.height};
  const Identity id(system, Kind::Button, caption);
  // Called before the presses are looked up, so that the item exists for DrawButton in either
  // case.
  const bool isPressed = PressArea(area);
  DrawButton(caption, area, options.isMain ? Amber : Slate, options.isMain ? Ink : Cream);
  system.Note({Kind::Button, caption, area, IsVisible(area)});
  return system._presses.contains({caption, id.number}) || isPressed;
}

namespace {

void EditText(std::string& text, const GuiOptions& options, ImGuiInputTextFlags flags) {
  GuiSystem& system = GuiSystem::InPass();
  const Vec2 size = Fit({100, ControlHeight}, options);
  const Rect area = Narrowed(system.layout.Place({size, true}), options);
  // Fields are counted under an empty text, as their own changes while typing.
  const int number = system.CountOf(Kind::TextField, "");
  const bool isSecret = flags & ImGuiInputTextFlags_Password;

  constexpr std::size_t MaxTyped = 4096;
  std::string buffer = text;
  // ImGui edits in place and cannot grow the buffer. The added zeros leave room for 4095 more
  // bytes in a pass, plus the terminating one.
  buffer.resize(text.size() + MaxTyped);
  // The string's address identifies the field, so the caller has to keep it in the same place
  // between passes, or the field loses its focus.
  ImGui::PushID(&text);  // not to be confused with a field in the same place on the next screen
  // The padding centres the text vertically, as ImGui makes the field as high as the font plus
  // twice this.
  ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, {10, (area.height - ImGui::GetFontSize()) / 2});
  ImGui::PushStyleVar(ImGuiStyleVar_FrameRounding, Rounding);
  ImGui::PushStyleColor(ImGuiCol_FrameBg, ToColor(Cream));
  ImGui::PushStyleColor(ImGuiCol_Text, ToColor(Ink));
  ImGui::PushStyleColor(ImGuiCol_TextSelectedBg, ToColor(Lamp));
  ImGui::SetCursorScreenPos(ToImVec(area.Low()));
  ImGui::SetNextItemWidth(Max(area.width, 1.f));
  const bool isEdited = ImGui::InputText("", buffer.data(), buffer.size(), flags);
  ImGui::PopStyleColor(3);
  ImGui::PopStyleVar(2);
  ImGui::PopID();

  // Stops at the first zero, which drops the unused rest of the buffer.
  if (isEdited) text = buffer.c_str();
  // Text from the system comes last and replaces what the user typed in the same pass.
  if (const std::string* typed = system.TypedInto(number)) text = *typed;
  if (isEdited || system.TypedInto(number)) system.MarkChanged();
  // A password is noted as one asterisk per byte, so its text does not leave this function that
  // way.
  system.Note({Kind::TextField, isSecret ? std::string(text.size(), '*') : text, area, IsVisible(area)});
}

}  // namespace

void Gui::TextField(std::string& text, const GuiOptions& options) { EditText(text, options, 0); }
void Gui::PasswordField(std::string& text, const GuiOptions& options) {
  EditText(text, options, ImGuiInputTextFlags_Password);
}

// Returns the value as it came until the slider is moved, even if it is out of range: 12 on a
// slider from 0 to 10 shows the knob at 10, but stays 12.
float Gui::Slider(float value, float low, float high, const GuiOptions& options) {
  GuiSystem& system = GuiSystem::InPass();
  constexpr float Height = 26;
  const Rect area = Narrowed(system.layout.Place({Fit({100, Height}, options), true}), options);
  const int number = system.CountOf(Kind::Slider, "");
  system.Note({Kind::Slider, fmt::format("{}", value), area, IsVisible(area)});

  // NaN and infinities cannot be placed on the track, so the knob goes to the low end.
  float shown = std::isfinite(value) ? Clamp(value, low, high) : low;
  ImGui::PushID(number);
  ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, {0, (area.height - ImGui::GetFontSize()) / 2});
  ImGui::PushStyleVar(ImGuiStyleVar_FrameRounding, area.height / 2);
  ImGui::PushStyleVar(ImGuiStyleVar_GrabRounding, area.height / 2);
  ImGui::PushStyleVar(ImGuiStyleVar_GrabMinSize, KnobSize);
  // ImGui's own frame is made invisible, because the track is drawn separately.
  for (const auto color : {ImGuiCol_FrameBg, ImGuiCol_FrameBgHovered, ImGuiCol_FrameBgActive}) {
    ImGui::PushStyleColor(color, 0);
  }
  // Drawn before the slider, so that the knob lies on top.
  DrawTrack(area, InverseLerp(low, high, shown));
  ImGui::PushStyleColor(ImGuiCol_SliderGrab, ToColor(Cream));
  ImGui::PushStyleColor(ImGuiCol_SliderGrabActive, ToColor(Lamp));
  ImGui::SetCursorScreenPos(ToImVec(area.Low()));
  ImGui::SetNextItemWidth(Max(area.width, 1.f));
  // The flag turns off typing a number after a click with Ctrl.
  const bool isMoved = ImGui::SliderFloat("##slider", &shown, low, high, "", ImGuiSliderFlags_NoInput);
  // Three frame colors and two for the knob.
  ImGui::PopStyleColor(5);
  ImGui::PopStyleVar(4);
  ImGui::PopID();

  const auto set = system._values.find(number);
  if (!isMoved && set == system._values.end()) return value;
  system.MarkChanged();
  // The user's movement wins over a value from the system, which is clamped because it has not
  // passed through ImGui.
  return isMoved ? shown : Clamp(set->second, low, high);
}

// Returns the index of the pressed caption, or the given one if none was pressed. A selection
// outside the captions highlights nothing.
int Gui::Choice(int selected, std::span<const std::string> captions) {
  GuiSystem& system = GuiSystem::InPass();
  int chosen = selected;
  Row([&] {
    for (int i = 0; i < std::ssize(captions); ++i) {
      const std::string& caption = captions[static_cast<std::size_t>(i)];
      const float width = ImGui::CalcTextSize(caption.c_str()).x + 2 * Padding;
      const Rect area = system.layout.Place({{std::ceil(width), ControlHeight}});
      const Identity id(system, Kind::Choice, caption);
      // PressArea has to come first: after a press from the system, the short circuit would skip
      // it, and DrawButton would read the state of another item.
      if (PressArea(area) || system._presses.contains({caption, id.number})) chosen = i;
      // Compares with the old selection, so a new choice is highlighted once the caller passes it
      // in.
      const bool isSelected = i == selected;
      DrawButton(caption, area, isSelected ? Lamp : Deep, isSelected ? Ink : Cream);
      system.Note({Kind::Choice, caption, area, IsVisible(area)});
    }
  });
  if (chosen != selected) system.MarkChanged();
  return chosen;
}

void Gui::Picture(const Texture& picture, const GuiOptions& options) {
  GuiSystem& system = GuiSystem::InPass();
  const Vec2 wanted = Fit(picture.Size(), options);
  // The width is limited to the room but the height is not reduced with it. DrawPicture keeps the
  // proportions and centres the picture in what is left.
  const Rect area = system.layout.Place({{Min(wanted.x, system.layout.Room().x), wanted.y}});
  system.Note({Kind::Picture, picture.Name(), area, IsVisible(area)});
  DrawPicture(system, picture, area);
}

// Seven pictures in three columns make rows of 3, 3 and 1. The number of columns must be at least
// 1, as the loop advances by it.
void Gui::PictureGrid(std::span<const Ref<Texture>> pictures, int columns) {
  GuiSystem& system = GuiSystem::InPass();
  constexpr float Height = 110, Border = 8;
  for (std::size_t i = 0; i < pictures.size(); i += static_cast<std::size_t>(columns)) {
    Row([&] {
      for (std::size_t k = i; k < std::min(i + static_cast<std::size_t>(columns), pictures.size()); ++k) {
        const Rect area = system.layout.Place({{Height, Height}, true});
        ImGui::GetWindowDrawList()->AddRectFilled(ToImVec(area.Low()), ToImVec(area.High()), ToColor(Deep), Rounding);
        system.Note({Kind::Picture, pictures[k] ? pictures[k]->Name() : "", area, IsVisible(area)});
        // An absent picture keeps its background and its place, so the others do not move up.
        if (!pictures[k]) continue;
        DrawPicture(system, *pictures[k],
                    {area.x + Border, area.y + Border, area.width - 2 * Border, Height - 2 * Border});
      }
    });
  }
}

// Text fields, sliders and choices set this flag; buttons and scrolling do not.
bool Gui::HasChanged() { return GuiSystem::InPass()._hasChanged; }

}  // namespace engine
