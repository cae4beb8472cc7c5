// Everything that can be drawn, and the order in which a camera draws it.
#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/graphics/renderer.h"

namespace engine {

class Camera;

// Renderers that are close together. A camera checks them one by one only if it sees part of their area.
struct Patch {
  bool IsSeenIn(const Rect& view) const;

  std::vector<Renderer*> renderers;
  Vec2 low, high;  // corners of the area
};

class DrawList {
 public:
  static DrawList& Get();

  void Add(Renderer& renderer);
  void Remove(Renderer& renderer);
  void NoteMoved(Renderer& renderer);
  void Add(SortingGroup& group) { _groups.emplace(&group.GetTransform(), &group); }
  void Remove(SortingGroup& group) { _groups.erase(&group.GetTransform()); }

  void Draw(const Camera& camera, Painter& painter);

 private:
  struct Key {
    int layer, order;
    float z;
    std::uint32_t age;
  };
  struct Entry {
    Renderer* renderer;
    std::uint32_t firstKey, keyCount;  // those of the groups around it, outermost first, then its own
  };

  static Key KeyOf(const Sorted& sorted);
  static bool IsBehind(const Key& a, const Key& b);
  static void Put(Renderer& renderer, Patch& patch);
  void PlaceMoved();
  void Collect(const Camera& camera);
  void Collect(const Camera& camera, const Rect& view, const Patch& patch);
  bool IsBehind(const Entry& a, const Entry& b) const;

  std::unordered_map<Vec2Int, Patch> _patches;
  Patch _anywhere;  // renderers that do not report changes of their bounds
  Patch _moved;     // since the last frame
  std::unordered_map<const Transform*, SortingGroup*> _groups;
  std::vector<Entry> _entries;
  std::vector<Key> _keys;
};

}  // namespace engine
