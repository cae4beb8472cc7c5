// A picture in memory: RGBA, the bottom row first. It reaches the screen by itself when something draws it, and again
// when it has changed.
//
//   Texture picture(100, 150);
//   if (!picture.Decode(response.Body())) ...   // PNG and JPEG; takes the picture's size
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/vec.h"
#include "engine/objects/object.h"

namespace engine {

struct Pixel {
  std::uint8_t r = 0, g = 0, b = 0, a = 0;

  static Pixel From(const Color& color);  // each channel clamped to 0..1, NaN gives 0
  constexpr Color ToColor() const { return Color::FromBytes(r, g, b, a); }
  constexpr bool operator==(const Pixel&) const = default;
};

class Texture final : public Object {
 public:
  static constexpr int MaxASide = 8192;

  Texture(int width, int height, Pixel fill = {});  // throws OutOfRangeError for sizes outside 1..MaxASide

  // A file that is missing or no picture gives the placeholder, and one log line for each name.
  static std::shared_ptr<Texture> Load(const std::filesystem::path& file);
  // False, and the placeholder, when the bytes are no PNG or JPEG picture or one that is too large. Sizes are checked
  // before anything is unpacked.
  bool Decode(std::span<const std::uint8_t> file);
  void SavePng(const std::filesystem::path& file) const;  // throws IoError

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }
  int Width() const { return _width; }
  int Height() const { return _height; }
  Vec2 Size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }

  // Reading the pixels of one that is not readable throws InvalidOperationError; drawing it works.
  void SetReadable(bool isReadable) { _isReadable = isReadable; }

  // Drawn larger, its pixels stay squares in place of running into each other. Not for sprites.
  bool HasSharpPixels() const { return _hasSharpPixels; }
  void SetSharpPixels(bool areSharp) {
    _hasSharpPixels = areSharp;
    ++_version;
  }

  // Places outside are brought to the nearest pixel.
  Color Get(int x, int y) const;
  void Set(int x, int y, const Color& color);
  Color Sample(Vec2 uv) const;  // between pixels; (0, 0) is the lower left corner, (1, 1) the upper right one

  std::span<const Pixel> Pixels() const;
  std::vector<Color> Colors() const;
  void SetPixels(std::span<const Pixel> pixels);  // as many as there are, or ArgumentError
  void SetColors(std::span<const Color> colors);

  std::uint32_t Version() const { return _version; }  // grows with every change
  std::span<const Pixel> PixelsToDraw() const { return _pixels; }

 private:
  void Resize(int width, int height);
  void BecomePlaceholder();
  void RequireReadable() const;

  std::string _name;
  int _width = 0, _height = 0;
  bool _isReadable = true;
  bool _hasSharpPixels = false;
  std::uint32_t _version = 1;
  std::vector<Pixel> _pixels;
};

}  // namespace engine
