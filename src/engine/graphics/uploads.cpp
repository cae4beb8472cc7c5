/*
 * Finds the SDL texture for whatever is about to be drawn, creating or refreshing it on the way. A
 * sprite gets a slot in a shared page and is copied there at three sizes; a mesh texture or a text
 * gets an SDL texture of its own. Version numbers tell whether a source has changed since its last
 * upload. BeginFrame has to run before a frame's first lookup: it advances the frame count by
 * which texts age, and destroys what was replaced during the frame before.
 */
#include "engine/graphics/uploads.h"

#include <SDL.h>

#include <algorithm>

#include "engine/base/log.h"

namespace engine {
namespace {

constexpr int PageSide = 2048, FirstPageSide = 1024;
// Sprites are aligned to this and have as much space around them, so that no pixel mixes two sprites, even at a quarter
// of the size.
constexpr int Margin = 4;
constexpr std::uint64_t FramesKept = 256;

// 13 becomes 16, while 16 stays. Multiples of 4 can be halved twice without a remainder, which the
// smaller levels of a page rely on.
int RoundUp(int value) { return (value + Margin - 1) / Margin * Margin; }

// Gives transparent pixels the color of their neighbours: smooth scaling would turn black ones into a dark rim.
void SpreadColors(std::vector<Pixel>& pixels, int width, int height) {
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      Pixel& pixel = pixels[static_cast<std::size_t>(y) * width + x];
      // Filled pixels keep an alpha of 0 and thus weigh nothing for those visited later. So
      // working in place spreads colors by one pixel, not across the whole picture.
      if (pixel.a != 0) continue;
      int r = 0, g = 0, b = 0, weight = 0;
      for (int v = Max(y - 1, 0); v <= Min(y + 1, height - 1); ++v) {
        for (int u = Max(x - 1, 0); u <= Min(x + 1, width - 1); ++u) {
          const Pixel& near = pixels[static_cast<std::size_t>(v) * width + u];
          r += near.r * near.a, g += near.g * near.a, b += near.b * near.a, weight += near.a;
        }
      }
      // No visible neighbour: there is no color to take, and the division below would be by zero.
      if (weight == 0) continue;
      const auto share = [&](int sum) { return static_cast<std::uint8_t>(sum / weight); };
      pixel = {share(r), share(g), share(b), 0};
    }
  }
}

// Averages blocks of 2 x 2 pixels, with colors weighted by alpha. One opaque red pixel among three
// clear ones gives full red with alpha (255 + 2) / 4 = 64, not a dark red. Width and height must
// be even.
void Halve(const std::vector<Pixel>& from, int width, int height, std::vector<Pixel>& to) {
  to.resize(static_cast<std::size_t>(width / 2) * (height / 2));
  auto target = to.begin();
  for (int y = 0; y < height; y += 2) {
    for (int x = 0; x < width; x += 2) {
      int r = 0, g = 0, b = 0, a = 0;
      for (const int step : {0, 1, width, width + 1}) {
        const Pixel& p = from[static_cast<std::size_t>(y) * width + x + step];
        r += p.r * p.a, g += p.g * p.a, b += p.b * p.a, a += p.a;
      }
      const auto share = [&](int sum) { return static_cast<std::uint8_t>(a ? sum / a : 0); };
      *target++ = {share(r), share(g), share(b), static_cast<std::uint8_t>((a + 2) / 4)};
    }
  }
}

}  // namespace

Uploads::Packed Uploads::Find(const Sprite& sprite, int level) {
  auto found = _sprites.find(sprite.Id());
  if (found == _sprites.end()) {
    const auto& area = sprite.Area();
    // An area of 30 x 10 takes a slot of 32 + 8 = 40 by 12 + 8 = 20.
    Slot slot = Reserve(RoundUp(CeilToInt(area.width)) + 2 * Margin, RoundUp(CeilToInt(area.height)) + 2 * Margin);
    // A reused slot still has the version of its former sprite, which might equal that of this
    // texture and leave the old picture in place. This relies on textures not having version 0.
    slot.version = 0;
    found = _sprites.emplace(sprite.Id(), slot).first;
  }
  Slot& slot = found->second;
  // A changed texture is copied into the same slot, since the slot's size depends on the sprite's
  // area alone.
  if (slot.version != sprite.GetTexture().Version()) Fill(sprite, slot);
  const Page& page = _pages[slot.page];
  return {page.levels[level],
          {static_cast<float>(page.width), static_cast<float>(page.height)},
          {static_cast<float>(slot.x + Margin), static_cast<float>(slot.y + Margin)},
          slot.reachesEdge};
}

Uploads::Whole Uploads::Find(const Texture& texture) {
  auto& mesh = _textures[texture.Id()];
  // A new entry has no SDL texture yet. Neither has one whose upload failed, so that is tried
  // again at the next lookup.
  if (!mesh.picture.texture || mesh.version != texture.Version()) {
    if (mesh.picture.texture) _outdated.push_back(mesh.picture.texture);
    mesh = {Upload(texture), texture.Version()};
  }
  return mesh.picture;
}

Uploads::Whole Uploads::Find(const Font& font, std::string_view text, int size, int outline) {
  // The view finds a known text without copying it into a string.
  auto found = _texts.find(TextKeyView{font.Id(), size, outline, text});
  if (found == _texts.end()) {
    TextKey key{font.Id(), size, outline, std::string(text)};
    const auto picture = font.Render(key.text, size, outline);
    // A text without a picture is stored too, so that it is not rendered again at each lookup.
    found = _texts.emplace(std::move(key), Text{picture ? Upload(*picture) : Whole(), _frame}).first;
  }
  found->second.lastUse = _frame;
  return found->second.picture;
}

void Uploads::BeginFrame() {
  for (auto* texture : _outdated) SDL_DestroyTexture(texture);
  _outdated.clear();
  if (++_frame % 16 == 0) ForgetDead();  // often: resizing a window makes new panels for each size
  // 256 is a multiple of 16, so this happens in frames that have just forgotten the dead as well.
  if (_frame % FramesKept == 0) ForgetUnused();
}

void Uploads::ForgetDead() {
  std::erase_if(_sprites, [&](const auto& entry) {
    if (Object::IsAlive(entry.first)) return false;
    const Slot& slot = entry.second;
    _free.push_back(slot);
    // Once its last sprite is gone, a page is packed afresh from the top. Its free slots must go
    // as well, or they would overlap the new shelves. The page and its SDL textures stay.
    if (--_pages[slot.page].spriteCount == 0) {
      _pages[slot.page].shelves.clear();
      std::erase_if(_free, [&](const Slot& other) { return other.page == slot.page; });
    }
    return true;
  });
  std::erase_if(_textures, [](const auto& entry) {
    if (Object::IsAlive(entry.first)) return false;
    if (entry.second.picture.texture) SDL_DestroyTexture(entry.second.picture.texture);
    return true;
  });
}

void Uploads::ForgetUnused() {
  std::erase_if(_texts, [&](const auto& entry) {
    // A text last used in frame 10 survives the check in frame 256, as 10 + 256 = 266 is greater,
    // and goes in frame 512.
    if (entry.second.lastUse + FramesKept > _frame) return false;
    if (entry.second.picture.texture) SDL_DestroyTexture(entry.second.picture.texture);
    return true;
  });
}

// Tries the slots of destroyed sprites first, then the shelves of existing pages, and adds a page
// last. The sizes must already include the margins.
Uploads::Slot Uploads::Reserve(int width, int height) {
  Slot slot{};
  if (TryReuse(width, height, slot)) return slot;
  for (std::size_t page = 0; page < _pages.size(); ++page) {
    if (TryReserve(page, width, height, slot)) return slot;
  }
  // If the first sprite needs 1200 x 300, its page becomes 1200 x 1024: only the side that is too
  // short grows. The new page is empty and large enough, so the reservation in it succeeds.
  const int side = _pages.empty() ? FirstPageSide : PageSide;
  const bool isLarge = width > side || height > side;
  TryReserve(AddPage(isLarge ? width : side, isLarge ? height : side), width, height, slot);
  return slot;
}

// Takes the smallest slot that is large enough, unless most of it would be wasted.
bool Uploads::TryReuse(int width, int height, Slot& slot) {
  auto best = _free.end();
  for (auto place = _free.begin(); place != _free.end(); ++place) {
    // For a request of 40 x 20 = 800, a slot of 1600 pixels is still accepted, but a larger one is
    // not.
    if (place->width < width || place->height < height || place->width * place->height > 2 * width * height) continue;
    if (best == _free.end() || place->width * place->height < best->width * best->height) best = place;
  }
  if (best == _free.end()) return false;
  // The slot keeps its full size, even if the new sprite is smaller, so that the space is not lost
  // when it is freed again.
  slot = *best;
  _free.erase(best);
  ++_pages[slot.page].spriteCount;
  return true;
}

// Sprites are packed in rows; each goes where it wastes the least height.
bool Uploads::TryReserve(std::size_t index, int width, int height, Slot& slot) {
  Page& page = _pages[index];
  if (width > page.width || height > page.height) return false;
  Shelf* best = nullptr;
  for (auto& shelf : page.shelves) {
    if (shelf.height < height || shelf.x + width > page.width) continue;
    if (!best || shelf.height < best->height) best = &shelf;
  }
  // Shelves are stacked without gaps, so the last one ends where free space begins.
  const int top = page.shelves.empty() ? 0 : page.shelves.back().y + page.shelves.back().height;
  const bool hasRoomBelow = top + height <= page.height;
  // For a height of 20, a shelf higher than 30 is passed over while a new one fits below, and used
  // when none does. Growing the vector may move the shelves, but best is set to the new one at the
  // same time.
  if (hasRoomBelow && (!best || best->height > height * 3 / 2)) best = &page.shelves.emplace_back(top, height, 0);
  if (!best) return false;
  slot.page = index;
  slot.x = best->x, slot.y = best->y, slot.width = width, slot.height = height;
  best->x += width;
  ++page.spriteCount;
  return true;
}

// A page of 2048 gets textures with sides of 2048, 1024 and 512. Those that cannot be created stay
// null; the page is kept and Fill skips them.
std::size_t Uploads::AddPage(int width, int height) {
  Page page{.width = width, .height = height, .shelves = {}};
  for (int level = 0; level < Levels; ++level) page.levels[level] = Create(width >> level, height >> level);
  _pages.push_back(std::move(page));
  return _pages.size() - 1;
}

// Copies the sprite's part of its texture into the slot at full, half and quarter size, and notes
// whether it is visible at its edge. The slot takes the texture's version, which keeps Find from
// copying again until the next change.
void Uploads::Fill(const Sprite& sprite, Slot& slot) {
  const Texture& texture = sprite.GetTexture();
  const auto& area = sprite.Area();
  const int left = FloorToInt(area.x), bottom = FloorToInt(area.y);
  const int width = CeilToInt(area.width), height = CeilToInt(area.height);
  const auto pixels = texture.PixelsToDraw();
  slot.version = texture.Version();
  slot.reachesEdge = false;
  // Covers the whole slot, margins included, so nothing of a former sprite remains.
  _buffer.assign(static_cast<std::size_t>(slot.width) * slot.height, {});
  // A texture may have shrunk since the sprite was cut.
  for (int y = 0; y < Min(height, texture.Height() - bottom); ++y) {
    for (int x = 0; x < Min(width, texture.Width() - left); ++x) {
      const Pixel& pixel = pixels[static_cast<std::size_t>(bottom + y) * texture.Width() + left + x];
      // Textures begin with their bottom row, SDL with the top one. With a height of 10, row 0
      // goes to row 13 of the slot and row 9 to row 4, just below the margin.
      _buffer[static_cast<std::size_t>(Margin + height - 1 - y) * slot.width + Margin + x] = pixel;
      const bool isAtEdge = x == 0 || y == 0 || x == width - 1 || y == height - 1;
      if (isAtEdge && pixel.a > 127) slot.reachesEdge = true;
    }
  }
  int levelWidth = slot.width, levelHeight = slot.height;
  for (int level = 0; level < Levels; ++level) {
    // Needed at each level, because Halve makes blocks without visible pixels black again.
    SpreadColors(_buffer, levelWidth, levelHeight);
    // The shifts are exact: positions are sums of slot sizes, which are multiples of 4.
    const SDL_Rect target{slot.x >> level, slot.y >> level, levelWidth, levelHeight};
    SDL_Texture* page = _pages[slot.page].levels[level];
    if (page) SDL_UpdateTexture(page, &target, _buffer.data(), levelWidth * static_cast<int>(sizeof(Pixel)));
    if (level + 1 == Levels) break;
    Halve(_buffer, levelWidth, levelHeight, _smaller);
    // Swapping lets both vectors keep their memory for later calls.
    std::swap(_buffer, _smaller);
    levelWidth /= 2, levelHeight /= 2;
  }
}

// Returns null after logging the failure, so callers have to check.
SDL_Texture* Uploads::Create(int width, int height) {
  SDL_Texture* texture = SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
  if (texture) {
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
  } else {
    Log::Error("a picture of {} x {} pixels cannot be drawn: {}", width, height, SDL_GetError());
  }
  return texture;
}

Uploads::Whole Uploads::Upload(const Texture& texture) {
  SDL_Texture* uploaded = Create(texture.Width(), texture.Height());
  if (!uploaded) return {};
  if (texture.HasSharpPixels()) SDL_SetTextureScaleMode(uploaded, SDL_ScaleModeNearest);
  const auto pixels = texture.PixelsToDraw();
  const auto width = static_cast<std::size_t>(texture.Width());
  _buffer.resize(pixels.size());
  // Turns the picture upside down for SDL: the first row read is written last.
  for (std::size_t from = 0, to = pixels.size(); from < pixels.size(); from += width) {
    to -= width;
    std::copy_n(pixels.begin() + static_cast<std::ptrdiff_t>(from), width,
                _buffer.begin() + static_cast<std::ptrdiff_t>(to));
  }
  SDL_UpdateTexture(uploaded, nullptr, _buffer.data(), texture.Width() * static_cast<int>(sizeof(Pixel)));
  return {uploaded, texture.Size()};
}

}  // namespace engine
