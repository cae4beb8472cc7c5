#include "engine/graphics/draw_list.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/graphics/camera.h"
#include "engine/objects/transform.h"

namespace engine {

DrawList& DrawList::Get() {
  static DrawList list;
  return list;
}

void DrawList::Add(Renderer& renderer) {
  renderer._place = _renderers.size();
  _renderers.push_back(&renderer);
}

void DrawList::Remove(Renderer& renderer) {
  _renderers.back()->_place = renderer._place;
  _renderers[renderer._place] = _renderers.back();
  _renderers.pop_back();
}

void DrawList::Draw(const Camera& camera, Painter& painter) {
  Collect(camera);
  std::ranges::sort(_entries, [this](const Entry& a, const Entry& b) { return IsBehind(a, b); });
  const Affine toScreen = camera.ToScreen();
  for (const auto& entry : _entries) {
    painter.SetMap(toScreen);
    try {
      entry.renderer->Draw(painter);
    } catch (...) {
      Log::Exception(std::current_exception(), fmt::format("drawing \"{}\"", entry.renderer->Name()));
      painter.DropClips();
    }
    painter.SetBlend(Blend::Normal);
  }
  painter.SetMap({});
}

void DrawList::Collect(const Camera& camera) {
  _entries.clear();
  _keys.clear();
  const Rect view = camera.View();
  for (auto* renderer : _renderers) {
    if (!camera.CullingMask().Has(renderer->GetObject().Layer()) || !view.Overlaps(renderer->Bounds())) continue;
    const auto first = static_cast<std::uint32_t>(_keys.size());
    if (!_groups.empty()) {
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
  if (a.z != b.z) return a.z > b.z;
  return a.age < b.age;
}

bool DrawList::IsBehind(const Entry& a, const Entry& b) const {
  const Key* keyOfA = &_keys[a.firstKey];
  const Key* keyOfB = &_keys[b.firstKey];
  // The same age is the same group: what lies in it decides.
  for (auto i = Min(a.keyCount, b.keyCount); i > 1 && keyOfA->age == keyOfB->age; --i) ++keyOfA, ++keyOfB;
  return IsBehind(*keyOfA, *keyOfB);
}

}  // namespace engine
