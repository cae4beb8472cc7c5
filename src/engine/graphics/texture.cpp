/*
 * Turns PNG and JPEG files into RGBA pixels and back, and keeps those pixels for reading, writing
 * and drawing. Load reads a whole file and hands it to Decode, where Unpack checks the size in the
 * file's header before the image library decodes anything. If either step fails, the texture
 * becomes the placeholder, so the caller of Load still gets something to draw. Rows are flipped on
 * the way in and out, because SDL surfaces have the top row first. Changes to the pixels raise
 * _version, which tells a user of PixelsToDraw that its copy is old.
 */
#include "engine/graphics/texture.h"

#include <SDL.h>
#include <SDL_image.h>
#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <iterator>
#include <optional>
#include <set>

#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace engine {
namespace {

// Stricter than MaxASide alone: 8192 x 4096 pixels are exactly the limit and pass, 8192 x 8192 are
// refused.
constexpr std::int64_t MaxPixelsDecoded = 32 << 20;  // 128 MB; a file of a few kilobytes can ask for more

using Bytes = std::span<const std::uint8_t>;
using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

struct PictureHead {
  const char* type;
  std::int64_t width, height;
};

// The bytes 0x01 0x2c give 1 * 256 + 44 = 300. Four bytes of 0xff give 4294967295 and not -1,
// since the result has 64 bits, so an upper limit is enough to catch them.
std::int64_t BigEndian(Bytes bytes) {
  std::int64_t value = 0;
  for (const auto byte : bytes) value = value << 8 | byte;
  return value;
}

std::optional<PictureHead> ReadPngHead(Bytes file) {
  constexpr std::uint8_t Signature[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
  // 24 bytes cover the signature (8), the length and type of the first chunk (4 each), and the
  // width and height (4 each). The length is tested first because std::equal reads eight bytes
  // without knowing where the file ends.
  if (file.size() < 24 || !std::equal(std::begin(Signature), std::end(Signature), file.begin())) return std::nullopt;
  return PictureHead{"PNG", BigEndian(file.subspan(16, 4)), BigEndian(file.subspan(20, 4))};
}

// The size is in the frame header, after any number of other segments.
std::optional<PictureHead> ReadJpegHead(Bytes file) {
  if (file.size() < 4 || file[0] != 0xff || file[1] != 0xd8) return std::nullopt;
  std::size_t at = 2;
  // The width of a frame ends 9 bytes after the start of its segment, so the reads below stay
  // inside the file.
  while (at + 9 <= file.size() && file[at] == 0xff) {
    const int marker = file[at + 1];
    // Extra 0xff bytes may stand before a marker; they are skipped one by one.
    if (marker == 0xff) {
      ++at;
      continue;
    }
    // c4, c8 and cc lie in the range of the frame markers but do not start a frame.
    const bool isFrame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
    // Two bytes of length and one of precision follow the marker, then the height, and only then
    // the width.
    if (isFrame) return PictureHead{"JPG", BigEndian(file.subspan(at + 7, 2)), BigEndian(file.subspan(at + 5, 2))};
    // The length includes its own two bytes but not the marker: with a length of 16, the segment
    // at 2 is followed by one at 20. Even a length of 0 moves ahead by 2, so the loop ends.
    at += 2 + static_cast<std::size_t>(BigEndian(file.subspan(at + 2, 2)));
  }
  return std::nullopt;
}

Surface Unpack(Bytes file) {
  auto head = ReadPngHead(file);
  if (!head) head = ReadJpegHead(file);
  const bool isSizeSound = head && head->width > 0 && head->height > 0 && head->width <= Texture::MaxASide &&
                           head->height <= Texture::MaxASide && head->width * head->height <= MaxPixelsDecoded;
  if (!isSizeSound) return {nullptr, SDL_FreeSurface};
  // The stream reads from the caller's bytes without copying them. The 1 in the next call makes
  // the library close the stream, also when loading fails.
  SDL_RWops* source = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
  const Surface raw(IMG_LoadTyped_RW(source, 1, head->type), SDL_FreeSurface);
  if (!raw) return {nullptr, SDL_FreeSurface};
  // RGBA32 has the bytes in the order r, g, b, a on every platform, like Pixel, so Decode can copy
  // whole rows. A failed conversion gives null and counts as a failed decode.
  return {SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface};
}

void ReportOnce(const std::string& name, const char* what) {
  static std::set<std::string> reported;
  // insert tells whether the name is new, so a second problem with the same path is not logged,
  // even if it is a different one.
  if (reported.insert(name).second) Log::Error("picture \"{}\": {}", name, what);
}

std::uint8_t ToByte(float channel) { return static_cast<std::uint8_t>(RoundToInt(Clamp01(channel) * 255)); }

REGISTER_ASSET_FILE(Texture, ".png .jpg", &Texture::Load);

}  // namespace

Pixel Pixel::From(const Color& c) { return {ToByte(c.r), ToByte(c.g), ToByte(c.b), ToByte(c.a)}; }

Texture::Texture(int width, int height, Pixel fill) {
  // Resize does not check its arguments, so this has to come before it.
  if (width < 1 || height < 1 || width > MaxASide || height > MaxASide) {
    throw OutOfRangeError(fmt::format("a texture of {} x {} pixels", width, height));
  }
  Resize(width, height);
  std::ranges::fill(_pixels, fill);
}

std::shared_ptr<Texture> Texture::Load(const std::filesystem::path& path) {
  // The constructor refuses empty sizes, so the texture starts with one pixel, which Decode or the
  // placeholder replaces.
  auto texture = std::make_shared<Texture>(1, 1);
  texture->SetName(path.stem().string());
  std::ifstream file(path, std::ios::binary);
  if (!file) {
    texture->BecomePlaceholder();
    ReportOnce(path.string(), "no such file");
    return texture;
  }
  const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
  if (!texture->Decode(bytes)) ReportOnce(path.string(), "not a PNG or JPEG picture, or too large");
  return texture;
}

bool Texture::Decode(Bytes file) {
  const Surface picture = Unpack(file);
  if (!picture) {
    BecomePlaceholder();
    return false;
  }
  Resize(picture->w, picture->h);
  for (int y = 0; y < _height; ++y) {
    // Rows of a surface can be padded, so they are found by pitch and not by width. With a height
    // of 3, row 0 of the surface becomes row 2 here.
    const auto* row = static_cast<const std::uint8_t*>(picture->pixels) + y * picture->pitch;
    std::memcpy(&_pixels[static_cast<std::size_t>(_height - 1 - y) * _width], row, _width * sizeof(Pixel));
  }
  return true;
}

void Texture::SavePng(const std::filesystem::path& file) const {
  RequireReadable();
  const Surface picture(SDL_CreateRGBSurfaceWithFormat(0, _width, _height, 32, SDL_PIXELFORMAT_RGBA32),
                        SDL_FreeSurface);
  // If the surface could not be created, the loop is skipped and the check below throws for both
  // kinds of failure.
  for (int y = 0; picture && y < _height; ++y) {
    auto* row = static_cast<std::uint8_t*>(picture->pixels) + y * picture->pitch;
    std::memcpy(row, &_pixels[static_cast<std::size_t>(_height - 1 - y) * _width], _width * sizeof(Pixel));
  }
  if (!picture || IMG_SavePNG(picture.get(), file.c_str()) != 0) {
    throw IoError(fmt::format("picture \"{}\" cannot be written: {}", file.string(), SDL_GetError()));
  }
}

Color Texture::Get(int x, int y) const {
  RequireReadable();
  const auto column = static_cast<std::size_t>(Clamp(x, 0, _width - 1));
  return _pixels[static_cast<std::size_t>(Clamp(y, 0, _height - 1)) * _width + column].ToColor();
}

// Writing does not need a readable texture. Each call raises the version, while SetPixels raises
// it once for the whole picture.
void Texture::Set(int x, int y, const Color& color) {
  const auto column = static_cast<std::size_t>(Clamp(x, 0, _width - 1));
  _pixels[static_cast<std::size_t>(Clamp(y, 0, _height - 1)) * _width + column] = Pixel::From(color);
  ++_version;
}

Color Texture::Sample(Vec2 uv) const {
  // Pixel centers lie at halves. With a width of 4, u = 0.5 gives 1.5, an equal blend of columns 1
  // and 2; u = 0 gives -0.5, where Get clamps column -1 to 0, so the edge keeps its color.
  const Vec2 place = uv * Size() - Vec2{0.5f, 0.5f};
  const int x = FloorToInt(place.x), y = FloorToInt(place.y);
  const float right = place.x - std::floor(place.x), up = place.y - std::floor(place.y);
  return Lerp(Lerp(Get(x, y), Get(x + 1, y), right), Lerp(Get(x, y + 1), Get(x + 1, y + 1), right), up);
}

std::span<const Pixel> Texture::Pixels() const {
  RequireReadable();
  return _pixels;
}

std::vector<Color> Texture::Colors() const {
  RequireReadable();
  std::vector<Color> colors(_pixels.size());
  std::ranges::transform(_pixels, colors.begin(), &Pixel::ToColor);
  return colors;
}

void Texture::SetPixels(std::span<const Pixel> pixels) {
  // Checked before copying, so a wrong count leaves the texture and its version unchanged.
  if (pixels.size() != _pixels.size()) {
    throw ArgumentError(fmt::format("{} pixels for a texture of {} x {}", pixels.size(), _width, _height));
  }
  std::ranges::copy(pixels, _pixels.begin());
  ++_version;
}

void Texture::SetColors(std::span<const Color> colors) {
  std::vector<Pixel> pixels(colors.size());
  std::ranges::transform(colors, pixels.begin(), &Pixel::From);
  SetPixels(pixels);
}

void Texture::Resize(int width, int height) {
  _width = width;
  _height = height;
  // Clears everything to transparent, even if the size stays the same, and may move the pixels,
  // which invalidates spans from Pixels and PixelsToDraw.
  _pixels.assign(static_cast<std::size_t>(width) * height, {});
  ++_version;
}

// A pink checkerboard, which cannot be mistaken for the right picture.
void Texture::BecomePlaceholder() {
  constexpr int Side = 32, Square = 8;
  Resize(Side, Side);
  for (int y = 0; y < Side; ++y) {
    for (int x = 0; x < Side; ++x) {
      // Gives 4 x 4 squares: (0, 0) is light, (8, 0) has the sum 1 and is dark, (8, 8) has the sum
      // 2 and is light again.
      const bool isLight = (x / Square + y / Square) % 2 == 0;
      _pixels[static_cast<std::size_t>(y) * Side + x] = Pixel::From(Color::FromHex(isLight ? 0xd94f70 : 0x14182b));
    }
  }
}

void Texture::RequireReadable() const {
  if (!_isReadable) throw InvalidOperationError(fmt::format("texture \"{}\" is not readable", _name));
}

}  // namespace engine
