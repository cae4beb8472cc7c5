// The textures in the renderer's own memory: sprites packed into a few large pages, whole textures for meshes, and
// texts. They are uploaded when first drawn and after changes, and freed some time after their last use or the end of
// their source. Only the painter and the screen include this.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/graphics/font.h"
#include "engine/graphics/sprite.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace engine {

class Uploads {
 public:
  // Pages also exist at half and a quarter of their size: pictures drawn much smaller than they are would flicker.
  static constexpr int Levels = 3;

  struct Packed {
    SDL_Texture* texture = nullptr;  // null when the renderer cannot hold it
    Vec2 pageSize;                   // in pixels at full size, like the corner
    Vec2 corner;                     // the sprite's upper left one
    bool reachesEdge = false;        // has visible pixels at its edge, like a block of a wall
  };
  struct Whole {
    SDL_Texture* texture = nullptr;
    Vec2 size;
  };

  explicit Uploads(SDL_Renderer* renderer) : _renderer(renderer) {}

  Packed Find(const Sprite& sprite, int level);
  Whole Find(const Texture& texture);
  Whole Find(const Font& font, std::string_view text, int size, int outline);  // no texture for spaces

  void BeginFrame();

 private:
  struct Shelf {
    int y, height, x;
  };
  struct Page {
    SDL_Texture* levels[Levels] = {};
    int width, height;
    std::vector<Shelf> shelves;
    int spriteCount = 0;
  };
  struct Slot {
    std::size_t page;
    int x, y, width, height;  // including margins
    std::uint32_t version;
    bool reachesEdge;
  };
  struct TextKey {
    ObjectId font;
    int size, outline;
    std::string text;
  };
  struct TextKeyView {
    ObjectId font;
    int size, outline;
    std::string_view text;
  };
  struct TextHash {
    using is_transparent = void;
    template <class K>
    std::size_t operator()(const K& key) const {
      return std::hash<std::string_view>()(key.text) ^ (key.font * 31 + key.size * 1021 + key.outline);
    }
  };
  struct TextEqual {
    using is_transparent = void;
    template <class A, class B>
    bool operator()(const A& a, const B& b) const {
      return a.font == b.font && a.size == b.size && a.outline == b.outline && a.text == b.text;
    }
  };
  struct Text {
    Whole picture;
    std::uint64_t lastUse;
  };
  struct Mesh {
    Whole picture;
    std::uint32_t version;
  };

  Slot Reserve(int width, int height);
  bool TryReuse(int width, int height, Slot& slot);
  bool TryReserve(std::size_t page, int width, int height, Slot& slot);
  std::size_t AddPage(int width, int height);
  void Fill(const Sprite& sprite, Slot& slot);
  SDL_Texture* Create(int width, int height);
  Whole Upload(const Texture& texture);
  void ForgetDead();    // frees uploads of sprites and textures that were destroyed
  void ForgetUnused();  // frees texts that are no longer shown

  SDL_Renderer* _renderer;
  std::vector<Page> _pages;
  std::unordered_map<ObjectId, Slot> _sprites;
  std::vector<Slot> _free;  // of destroyed sprites, on pages still in use
  std::unordered_map<ObjectId, Mesh> _textures;
  std::unordered_map<TextKey, Text, TextHash, TextEqual> _texts;
  std::vector<SDL_Texture*> _outdated;  // triangles that are not drawn yet may use them
  std::vector<Pixel> _buffer, _smaller;
  std::uint64_t _frame = 0;
};

}  // namespace engine
