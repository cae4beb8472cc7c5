/*
 * Keeps renderers in patches by the place of their bounds, so that a camera can skip whole areas.
 * New and moved renderers wait in a list of their own until the next drawing puts them into
 * patches. Drawing then collects what the camera sees, gives each entry a chain of sorting keys,
 * sorts the entries and paints them from back to front.
 */
#include "engine/graphics/draw_list.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/camera.h"
#include "engine/objects/transform.h"

namespace engine {

bool Patch::IsSeenIn(const Rect& view) const {
  return low.x < view.High().x && low.y < view.High().y && view.x < high.x && view.y < high.y;
}

DrawList& DrawList::Get() {
  static DrawList list;
  return list;
}

void DrawList::Add(Renderer& renderer) {
  Put(renderer, renderer._tellsBounds == Renderer::TellsBounds::Yes ? _moved : _anywhere);
}

void DrawList::Put(Renderer& renderer, Patch& patch) {
  renderer._patch = &patch;
  renderer._place = patch.renderers.size();
  patch.renderers.push_back(&renderer);
}

// Takes constant time: the last renderer moves into the gap, so the order within a patch means
// nothing. The renderer must be in a patch.
void DrawList::Remove(Renderer& renderer) {
  auto& others = std::exchange(renderer._patch, nullptr)->renderers;
  others.back()->_place = renderer._place;
  others[renderer._place] = others.back();
  others.pop_back();
}

void DrawList::NoteMoved(Renderer& renderer) {
  if (renderer._patch == &_moved || renderer._patch == &_anywhere) return;
  Remove(renderer);
  Put(renderer, _moved);
}

void DrawList::PlaceMoved() {
  constexpr float Side = 8;  // units, about half of what a camera sees
  while (!_moved.renderers.empty()) {
    auto& renderer = *_moved.renderers.back();
    const Rect bounds = renderer.Bounds();
    const Vec2 middle = bounds.Centre() / Side, low = bounds.Low(), high = bounds.High();
    // A centre at (20, -3) gives (2.5, -0.375) and so patch (2, -1). References into an
    // unordered_map survive rehashing, so renderers can keep pointers to their patches.
    auto& patch = _patches[{FloorToInt(middle.x), FloorToInt(middle.y)}];
    // The area grows with every renderer, even one far larger than a patch. Coordinates that are NaN do not count.
    const bool isFirst = patch.renderers.empty();
    // The first renderer replaces the area left by earlier ones; removing a renderer does not
    // shrink it.
    patch.low = isFirst ? low : Vec2{std::fmin(low.x, patch.low.x), std::fmin(low.y, patch.low.y)};
    patch.high = isFirst ? high : Vec2{std::fmax(high.x, patch.high.x), std::fmax(high.y, patch.high.y)};
    Remove(renderer);
    Put(renderer, patch);
  }
}

void DrawList::Draw(const Camera& camera, Painter& painter) {
  Collect(camera);
  std::ranges::sort(_entries, [this](const Entry& a, const Entry& b) { return IsBehind(a, b); });
  const Affine toScreen = camera.ToScreen();
  for (const auto& entry : _entries) {
    // Set anew for each entry, because a renderer may replace the map while drawing.
    painter.SetMap(toScreen);
    try {
      entry.renderer->Draw(painter);
    } catch (...) {
      entry.renderer->ReportOnce("drawing");
      // Clips pushed before the exception would otherwise cut off the renderers that follow.
      painter.DropClips();
    }
    painter.SetBlend(Blend::Normal);
  }
  painter.SetMap({});
}

void DrawList::Collect(const Camera& camera) {
  _entries.clear();
  _keys.clear();
  PlaceMoved();
  const Rect view = camera.View();
  Collect(camera, view, _anywhere);
  for (auto place = _patches.begin(); place != _patches.end();) {
    const auto& patch = place->second;
    if (patch.IsSeenIn(view)) Collect(camera, view, patch);
    // Only empty patches are erased, so no renderer is left pointing to one.
    place = patch.renderers.empty() ? _patches.erase(place) : std::next(place);
  }
}

void DrawList::Collect(const Camera& camera, const Rect& view, const Patch& patch) {
  for (auto* renderer : patch.renderers) {
    if (!camera.CullingMask().Has(renderer->GetObject().Layer()) || !view.Overlaps(renderer->Bounds())) continue;
    const auto first = static_cast<std::uint32_t>(_keys.size());
    if (!_groups.empty()) {
      // Starts at the renderer's own object, so a group on it counts too. The walk finds the
      // innermost group first, hence the reversal.
      for (const auto* place = &renderer->GetTransform(); place; place = place->Parent()) {
        const auto group = _groups.find(place);
        if (group != _groups.end()) _keys.push_back(KeyOf(*group->second));
      }
      std::reverse(_keys.begin() + first, _keys.end());
    }
    _keys.push_back(KeyOf(*renderer));
    _entries.push_back({renderer, first, static_cast<std::uint32_t>(_keys.size()) - first});
  }
}

DrawList::Key DrawList::KeyOf(const Sorted& sorted) {
  const float z = sorted.GetTransform().Position().z;
  return {sorted._layer.Rank(), sorted._order, std::isnan(z) ? 0 : z, sorted._age};  // a NaN cannot be sorted
}

bool DrawList::IsBehind(const Key& a, const Key& b) {
  if (a.layer != b.layer) return a.layer < b.layer;
  if (a.order != b.order) return a.order < b.order;
  // The greater z is farther away and is drawn first; among equals the younger comes out on top.
  if (a.z != b.z) return a.z > b.z;
  return a.age < b.age;
}

bool DrawList::IsBehind(const Entry& a, const Entry& b) const {
  const Key* keyOfA = &_keys[a.firstKey];
  const Key* keyOfB = &_keys[b.firstKey];
  // The same age means the same group: its contents decide.
  for (auto i = Min(a.keyCount, b.keyCount); i > 1 && keyOfA->age == keyOfB->age; --i) ++keyOfA, ++keyOfB;
  return IsBehind(*keyOfA, *keyOfB);
}

}  // namespace engine
