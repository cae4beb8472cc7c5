/*
 * Builds sprites from a texture and a cut. The constructor refuses a cut that leaves the texture,
 * so UvArea can divide without checks. Load is registered for picture files and adds the cut file
 * beside the picture, if there is one.
 */
#include "engine/graphics/sprite.h"

#include <fmt/format.h>

#include <fstream>
#include <iterator>

#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"
#include "engine/data/json.h"

namespace engine {
namespace {

REGISTER_ASSET_FILE(Sprite, ".png .jpg", &Sprite::Load);

}  // namespace

Sprite::Sprite(std::shared_ptr<Texture> texture) : Sprite(std::move(texture), Cut()) {}

Sprite::Sprite(std::shared_ptr<Texture> texture, const Cut& cut) : _texture(std::move(texture)), _cut(cut) {
  if (!_texture) throw ArgumentAbsentError("a sprite needs a texture");
  _name = _texture->Name();
  const Vec2 size = _texture->Size();
  auto& area = _cut.area;
  // Only if both are 0 is the whole texture meant; a single 0 is refused below.
  if (area.width == 0 && area.height == 0) area = {0, 0, size.x, size.y};
  // Written as a negated condition so that NaN, which fails every comparison, is refused too.
  if (!(area.x >= 0 && area.y >= 0 && area.width > 0 && area.height > 0 && area.High().x <= size.x &&
        area.High().y <= size.y)) {
    throw ArgumentError(fmt::format("sprite \"{}\": ({}, {}), {} x {}, is outside of its texture of {} x {}", _name,
                                    area.x, area.y, area.width, area.height, size.x, size.y));
  }
  if (!(_cut.pixelsPerUnit > 0)) {
    throw ArgumentError(fmt::format("sprite \"{}\": {} pixels per unit", _name, _cut.pixelsPerUnit));
  }
}

std::shared_ptr<Sprite> Sprite::Load(const std::filesystem::path& picture) {
  Cut cut{.pixelsPerUnit = 96};
  // "hero.png" and "hero.jpg" would both use "hero.cut".
  const auto cutFile = std::filesystem::path(picture).replace_extension(".cut");
  if (std::ifstream file(cutFile); file) FromJson(std::string(std::istreambuf_iterator<char>(file), {}), cut);
  return std::make_shared<Sprite>(Texture::Load(picture), cut);
}

Sprite& Sprite::White() {
  // 4 pixels at 4 per unit make a square of one unit.
  static Sprite white(std::make_shared<Texture>(4, 4, Pixel{255, 255, 255, 255}), {.pixelsPerUnit = 4});
  return white;
}

Rect Sprite::UvArea() const {
  const Vec2 size = _texture->Size();
  // An area of (32, 0), 32 x 64, in a texture of 128 x 64 gives (0.25, 0), 0.25 x 1.
  return {_cut.area.x / size.x, _cut.area.y / size.y, _cut.area.width / size.x, _cut.area.height / size.y};
}

}  // namespace engine
