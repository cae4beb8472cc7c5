// A picture in memory: RGBA, bottom row first. It is uploaded when something draws it, and again after changes.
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

  // A missing or invalid file gives the placeholder, and is logged once.
  static std::shared_ptr<Texture> Load(const std::filesystem::path& file);
  // Returns false and becomes the placeholder if the bytes are not a PNG or JPEG picture, or one that is too large. The
  // size is checked before anything is decoded.
  bool Decode(std::span<const std::uint8_t> file);
  void SavePng(const std::filesystem::path& file) const;  // throws IoError

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }
  int Width() const { return _width; }
  int Height() const { return _height; }
  Vec2 Size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }

  // Reading the pixels throws InvalidOperationError if the texture is not readable; drawing it works.
  void SetReadable(bool isReadable) { _isReadable = isReadable; }

  // When enlarged, pixels stay square instead of being smoothed. Not for sprites.
  bool HasSharpPixels() const { return _hasSharpPixels; }
  void SetSharpPixels(bool areSharp) {
    _hasSharpPixels = areSharp;
    ++_version;
  }

  // Coordinates outside give the nearest pixel.
  Color Get(int x, int y) const;
  void Set(int x, int y, const Color& color);
  Color Sample(Vec2 uv) const;  // interpolated; (0, 0) is the lower left corner, (1, 1) the upper right one

  std::span<const Pixel> Pixels() const;
  std::vector<Color> Colors() const;
  void SetPixels(std::span<const Pixel> pixels);  // throws ArgumentError if the count differs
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
