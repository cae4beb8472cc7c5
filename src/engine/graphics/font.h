// A typeface, and those that step in for characters that it lacks.
//
//   Font& latin = Font::Default();   // Latin, Greek, Cyrillic; Chinese, Japanese and Korean through its fallback
//   if (!latin.HasAll(text)) ...
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/material.h"

struct _TTF_Font;

namespace engine {

class Font final : public Object {
 public:
  // Named after the file; throws IoError when it is no font. One that is thickened is bold, though the file is not, and
  // has "-bold" behind its name.
  explicit Font(const std::filesystem::path& file, bool isThickened = false);
  ~Font() override;

  static Font& Default();    // OpenSans-Semibold
  static Font& Bold();       // OpenSans-ExtraBold
  static Font& Asian();      // the fallback of the first
  static Font& AsianBold();  // and of the second: the same letters, thickened

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }

  bool Has(char32_t character) const;        // in this font itself
  bool HasAll(std::string_view text) const;  // UTF-8; controls count as there
  void AddFallback(Ref<Font> font) { _fallbacks.push_back(font); }
  // The first with the character: this one, then its fallbacks. This one when none has it.
  const Font& For(char32_t character) const;

  // In pixels, for letters of a size in pixels.
  float Ascent(int size) const;  // from the base line up
  float LineHeight(int size) const;
  float Width(const std::string& text, int size) const;

  // The text in white, its upper left corner being the line's. Null for a text without a picture. With an outline,
  // letters grown by so many pixels on all sides, and the picture with them.
  std::unique_ptr<Texture> Render(const std::string& text, int size, int outline = 0) const;

 private:
  struct Sized {
    int size, outline;
    _TTF_Font* font;
  };
  _TTF_Font* At(int size, int outline = 0) const;

  std::string _name, _file;
  bool _isThickened;
  Material _material{"text"};
  std::vector<Ref<Font>> _fallbacks;
  mutable std::vector<Sized> _sizes;  // the one used last in front
};

}  // namespace engine
