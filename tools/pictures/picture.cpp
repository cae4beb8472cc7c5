/*
 * Each Picture enters itself in one shared list when it is constructed, and All() hands that list
 * out. Save goes through the names from Files(), runs the draw function once per name with a seed
 * and variant number of its own, then writes a PNG, plus a .cut file where the cut differs from
 * the usual one.
 */
#include "picture.h"

#include <fmt/format.h>

#include <filesystem>
#include <mutex>

#include "engine/base/files.h"
#include "engine/data/json.h"

namespace pictures {

using namespace engine;

// A static inside a function is created on first use, so global pictures can register in whatever
// order their source files are initialised.
static std::vector<const Picture*>& Register() {
  static std::vector<const Picture*> all;
  return all;
}

// The list keeps the bare address of the object, so a picture must outlive its use through All().
// A copy is not registered.
Picture::Picture(std::string address, Vec2Int size, Draw draw, More more)
    : _address(std::move(address)), _size(size), _draw(draw), _more(more) {
  Register().push_back(this);
}

const std::vector<const Picture*>& Picture::All() { return Register(); }

std::vector<std::string> Picture::Files() const {
  if (_more.variants == 1) return {_address};
  std::vector<std::string> files;
  for (int i = 1; i <= _more.variants; ++i) files.push_back(fmt::format("{}_{}", _address, i));
  return files;
}

static std::uint32_t SeedOf(const std::string& name) {
  std::uint32_t seed = 2166136261u;
  for (const char c : name) seed = (seed ^ static_cast<std::uint8_t>(c)) * 16777619u;
  return seed;
}

// Pixels in the file for each drawn pixel, in each direction. Windows enlarge these pictures, which must stay sharp on
// large screens.
static int DensityOf(const std::string& address) {
  if (address.starts_with("character/")) return 3;
  for (const char* large : {"amounts/", "boosts/", "icons/gift"}) {
    if (address.starts_with(large)) return 2;
  }
  return 1;
}

void Picture::Save(const std::string& folder) const {
  const int density = DensityOf(_address);
  int variant = 0;
  for (const std::string& file : Files()) {
    const std::string path = folder + "/" + file;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    Brush brush(_size.x, _size.y, SeedOf(file), ++variant, density);
    brush.SetWrapping(_more.wraps);
    _draw(brush);
    {
      static std::mutex oneAtATime;  // textures are engine objects, which are not thread-safe
      const std::scoped_lock lock(oneAtATime);
      Texture picture(_size.x * density, _size.y * density);
      brush.Finish(picture);
      picture.SavePng(path + ".png");
    }

    const Sprite::Cut usual{.pixelsPerUnit = Cell};
    Sprite::Cut cut = _more.cut;
    // Scaling both keeps the size in the world: 48 pixels at 96 per unit are half a unit, as are
    // 144 at 288.
    cut.pixelsPerUnit *= static_cast<float>(density);
    const bool isUsual =
        Same(cut.pivot, usual.pivot) && cut.pixelsPerUnit == usual.pixelsPerUnit && cut.borders == usual.borders;
    // A .cut file left from earlier settings would otherwise stay beside the new picture.
    if (isUsual) {
      Files::Delete(path + ".cut");
    } else {
      Files::Write(path + ".cut", ToJson(cut));
    }
  }
}

}  // namespace pictures
