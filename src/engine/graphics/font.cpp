/*
 * Opens typefaces with SDL_ttf, finds a font for characters that another lacks, and turns text
 * into white textures that can be tinted. Each font keeps a short list of open sizes, the most
 * recently used first, and both measuring and rendering fetch their size from it. The shared fonts
 * are created on first use, and the Latin ones fall back to the Asian ones.
 */
#include "engine/graphics/font.h"

#include <SDL.h>
#include <SDL_ttf.h>
#include <fmt/format.h>
#include <utf8.h>

#include <algorithm>
#include <cstring>

#include "engine/assets/asset_type.h"
#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace engine {
namespace {

constexpr const char* Latin = "OpenSans-Semibold.ttf";
constexpr const char* BoldLatin = "OpenSans-ExtraBold.ttf";
constexpr const char* Chinese = "wqy-microhei.ttc";

// Falls back to another typeface, which is better than no text.
Font& Open(const char* file, const char* otherwise, bool isThickened = false) {
  // Never deleted, so the reference stays valid. If the second file fails too, its error goes to
  // the caller.
  const std::filesystem::path folder(ENGINE_FONT_FOLDER);
  try {
    return *new Font(folder / file, isThickened);
  } catch (const IoError& e) {
    Log::Error("{}", e.what());
    return *new Font(folder / otherwise, isThickened);
  }
}

Font& Open(const char* file, const char* otherwise, Font& fallback) {
  Font& font = Open(file, otherwise);
  font.AddFallback(&fallback);
  return font;
}

bool IsControl(char32_t character) { return character < 0x20 || character == 0x7f; }

REGISTER_ASSET_FILE(Font, ".ttf .ttc", [](const std::string& file) {
  auto font = std::make_shared<Font>(file);
  font->AddFallback(font->Name().ends_with("Bold") ? Font::AsianBold() : Font::Asian());
  return font;
});

}  // namespace

// These four fonts live until the program ends, like the font library itself.
Font& Font::Asian() {
  static Font& font = Open(Chinese, Latin);
  return font;
}
Font& Font::AsianBold() {
  static Font& font = Open(Chinese, BoldLatin, true);
  return font;
}
Font& Font::Default() {
  // Asian() runs first and creates the fallback if it does not exist yet.
  static Font& font = Open(Latin, Chinese, Asian());
  return font;
}
Font& Font::Bold() {
  static Font& font = Open(BoldLatin, Chinese, AsianBold());
  return font;
}

Font::Font(const std::filesystem::path& file, bool isThickened)
    : _name(file.stem().string() + (isThickened ? "-bold" : "")), _file(file.string()), _isThickened(isThickened) {
  // Runs once, with the first font; if it fails, every later construction throws as well.
  static const int state = TTF_Init();
  if (state != 0) throw IoError(fmt::format("no fonts: {}", TTF_GetError()));
  // Reports an unreadable file right away and leaves one open size, which Has relies on.
  At(16);
}

Font::~Font() {
  for (const auto& sized : _sizes) TTF_CloseFont(sized.font);
}

// Use the result at once: after enough requests for other sizes, the same TTF_Font is given a new
// size.
TTF_Font* Font::At(int size, int outline) const {
  const auto found = std::ranges::find_if(_sizes, [&](auto& s) { return s.size == size && s.outline == outline; });
  if (found != _sizes.end()) {
    // Moves the match to the front and keeps the order of the others: (a, b, c) with c found
    // becomes (c, a, b).
    std::rotate(_sizes.begin(), found, found + 1);
    return _sizes.front().font;
  }
  // Each size is an open file, and resizing a window needs hundreds: the least recently used one is replaced.
  constexpr std::size_t MaxSizes = 12;
  TTF_Font* font = nullptr;
  if (_sizes.size() < MaxSizes) {
    font = TTF_OpenFont(_file.c_str(), size);
    if (!font) throw IoError(fmt::format("font \"{}\": {}", _file, TTF_GetError()));
    TTF_SetFontHinting(font, TTF_HINTING_LIGHT);
    if (_isThickened) TTF_SetFontStyle(font, TTF_STYLE_BOLD);
  } else {
    font = _sizes.back().font;
    if (TTF_SetFontSize(font, size) != 0) {
      throw IoError(fmt::format("font \"{}\" has no size {}: {}", _file, size, TTF_GetError()));
    }
    // Removed only after resizing has worked; until then the list still owns the font, and the
    // destructor closes it.
    _sizes.pop_back();
  }
  // Needed for reused fonts too, which may still have another outline.
  TTF_SetFontOutline(font, outline);
  _sizes.insert(_sizes.begin(), {size, outline, font});
  return font;
}

// Which characters a typeface has does not depend on the size, so any open one will do.
bool Font::Has(char32_t character) const { return TTF_GlyphIsProvided32(_sizes.front().font, character) != 0; }

bool Font::HasAll(std::string_view text) const {
  // utf8::next throws on malformed text, so it is repaired first. Empty text counts as complete.
  const std::string sound = RepairUtf8(text);
  for (auto at = sound.begin(); at != sound.end();) {
    const char32_t character = utf8::next(at, sound.end());
    if (!IsControl(character) && !Has(character)) return false;
  }
  return true;
}

const Font& Font::For(char32_t character) const {
  if (Has(character)) return *this;
  // Asks the fallbacks in the order they were added, but not their own fallbacks. If none has the
  // character, the font itself is the answer.
  for (const auto& fallback : _fallbacks) {
    if (fallback && fallback->Has(character)) return *fallback;
  }
  return *this;
}

float Font::Ascent(int size) const { return static_cast<float>(TTF_FontAscent(At(size))); }
float Font::LineHeight(int size) const { return static_cast<float>(TTF_FontLineSkip(At(size))); }

float Font::Width(const std::string& text, int size) const {
  int width = 0;
  TTF_SizeUTF8(At(size), text.c_str(), &width, nullptr);
  return static_cast<float>(width);
}

std::unique_ptr<Texture> Font::Render(const std::string& text, int size, int outline) const {
  SDL_Surface* picture = TTF_RenderUTF8_Blended(At(size, outline), text.c_str(), {255, 255, 255, 255});
  // Happens for text without any width, for instance.
  if (!picture) return nullptr;
  // Larger pictures lose what lies beyond the limit on the right and at the bottom.
  const int width = Min(picture->w, Texture::MaxASide), height = Min(picture->h, Texture::MaxASide);
  auto texture = std::make_unique<Texture>(width, height);
  std::vector<Pixel> pixels(static_cast<std::size_t>(width) * height);
  for (int y = 0; y < height; ++y) {
    // The pitch counts bytes and may include padding, so the row is found before the cast to
    // pixels.
    const auto* row = reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(picture->pixels) +
                                                             static_cast<std::ptrdiff_t>(y) * picture->pitch);
    // SDL stores the top row first and the texture the bottom row: of three rows, row 0 goes to
    // row 2.
    auto* target = &pixels[static_cast<std::size_t>(height - 1 - y) * width];
    // The highest byte is the alpha; the shape of the text is in it alone.
    for (int x = 0; x < width; ++x) target[x] = {255, 255, 255, static_cast<std::uint8_t>(row[x] >> 24)};
  }
  SDL_FreeSurface(picture);
  texture->SetPixels(pixels);
  return texture;
}

}  // namespace engine
