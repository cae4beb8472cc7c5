// A typeface, with fallbacks for characters that it lacks.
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
  // Named after the file; throws IoError if it is not a font. A thickened font is made bold from a regular file, and
  // has "-bold" appended to its name.
  explicit Font(const std::filesystem::path& file, bool isThickened = false);
  ~Font() override;

  static Font& Default();    // OpenSans-Semibold
  static Font& Bold();       // OpenSans-ExtraBold
  static Font& Asian();      // fallback of Default
  static Font& AsianBold();  // fallback of Bold: the same letters, thickened

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }

  bool Has(char32_t character) const;        // in this font, without fallbacks
  bool HasAll(std::string_view text) const;  // UTF-8; control characters count as present
  void AddFallback(Ref<Font> font) { _fallbacks.push_back(font); }
  // This font or, if it lacks the character, its first fallback that has it. This one if none has.
  const Font& For(char32_t character) const;

  // In pixels, for letters of a size in pixels.
  float Ascent(int size) const;  // above the baseline
  float LineHeight(int size) const;
  float Width(const std::string& text, int size) const;

  // Draws the text in white; the upper left corner is that of the line. Null if there is nothing to see. An outline
  // grows the letters, and the picture with them, by that many pixels on all sides.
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
  mutable std::vector<Sized> _sizes;  // most recently used first
};

}  // namespace engine
