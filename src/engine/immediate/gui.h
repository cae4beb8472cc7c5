// Screens that declare their content anew in every frame, so that no objects have to be kept in sync with the data.
//
//   class Counter : public GuiScreen {
//     void DrawGui() override {
//       Gui::Area({0, 0, 300, 100}, [this] {
//         Gui::Label(fmt::format("pressed {} times", _count));
//         if (Gui::Button("Press")) ++_count;
//       });
//     }
//     int _count = 0;
//   };
//
// For tools and samples; the game's own windows use engine/ui. Coordinates are pixels from the upper left corner.
// Everything also works without a display: GuiRecord lists the controls, presses buttons and types.
#pragma once

#include <functional>
#include <limits>
#include <span>
#include <string>
#include <string_view>

#include "engine/graphics/texture.h"
#include "engine/objects/component.h"

namespace engine {

class GuiScreen : public Component {
 public:
  // Called once per frame, after the late updates. Screens are drawn in the order in which they were enabled.
  virtual void DrawGui() = 0;

  // Overrides must call these.
  void OnEnable() override;
  void OnDisable() override;
};

enum class GuiAlign { Left, Centre, Right };

struct GuiOptions {
  float minWidth = 0, maxWidth = std::numeric_limits<float>::infinity();
  float minHeight = 0, maxHeight = std::numeric_limits<float>::infinity();
  GuiAlign align = GuiAlign::Left;         // of a label's text
  Color color = Color::FromHex(0xfff4dc);  // of a label's text
  bool isMain = false;                     // highlights a button
};

// All of this throws an InvalidOperationError outside of DrawGui.
class Gui {
 public:
  using Content = std::function<void()>;

  static void Box(const Rect& area);                           // the background of an area
  static void Area(const Rect& area, const Content& content);  // holds all other controls, one below another
  static void Row(const Content& content);
  static void Column(const Content& content);
  // Scrolls vertically; text wraps. `position` follows the user; setting it scrolls there, at most to the end.
  static void ScrollView(Vec2& position, const GuiOptions& options, const Content& content);

  static void Space(float pixels);
  static void FlexibleSpace();  // takes all space that is left

  static void Label(std::string_view text, const GuiOptions& options = {});
  static bool Button(const std::string& caption, const GuiOptions& options = {});  // true once for each press
  static void TextField(std::string& text, const GuiOptions& options = {});
  static void PasswordField(std::string& text, const GuiOptions& options = {});
  static float Slider(float value, float low, float high, const GuiOptions& options = {});
  static int Choice(int selected, std::span<const std::string> captions);  // returns the current selection
  static void Picture(const Texture& picture, const GuiOptions& options = {});
  static void PictureGrid(std::span<const Ref<Texture>> pictures, int columns);

  static bool HasChanged();  // the user has changed a text, a slider or a choice of this screen in this pass
};

}  // namespace engine
