/*
 * Keeps the table of sorting layers, shared by the whole program, and holds renderers and groups
 * in the draw list while they are enabled. A layer is an index into parallel lists of names and
 * ranks; Define adds names and changes ranks but removes nothing, so existing layers stay valid.
 * Renderers that tell their bounds also listen to their transform.
 */
#include "engine/graphics/renderer.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/graphics/draw_list.h"

namespace engine {
namespace {

struct LayerNames {
  std::vector<std::string> names{"Default"};  // by id
  std::vector<int> ranks{0};
};

LayerNames& KnownLayers() {
  static LayerNames layers;
  return layers;
}

int FindOrAdd(const std::string& name) {
  auto& [names, ranks] = KnownLayers();
  const auto found = std::ranges::find(names, name);
  if (found == names.end()) {
    names.push_back(name);
    // Both lists must grow together, since an id indexes both.
    ranks.push_back(0);
    return static_cast<int>(names.size()) - 1;
  }
  return static_cast<int>(found - names.begin());
}

REGISTER_COMPONENT(SortingGroup);

}  // namespace

void SortingLayer::Define(std::vector<std::string> names) {
  const auto standard = std::ranges::find(names, "Default");
  // {"Ground", "Default", "Front"} gives the ranks -1, 0 and 1. Layers from an earlier call that
  // are missing now keep their old rank.
  const auto zero = standard == names.end() ? 0 : static_cast<int>(standard - names.begin());
  for (int i = 0; i < static_cast<int>(names.size()); ++i) {
    const int id = FindOrAdd(names[static_cast<std::size_t>(i)]);
    // If "Default" is not listed, it lies behind all others.
    KnownLayers().ranks[static_cast<std::size_t>(id)] = standard == names.end() ? i + 1 : i - zero;
  }
}

SortingLayer::SortingLayer(std::string_view name) {
  const auto& names = KnownLayers().names;
  const auto found = std::ranges::find(names, name);
  if (found == names.end()) {
    Log::Error("no sorting layer \"{}\"", name);
  } else {
    _id = static_cast<int>(found - names.begin());
  }
}

const std::string& SortingLayer::Name() const { return KnownLayers().names[static_cast<std::size_t>(_id)]; }
int SortingLayer::Rank() const { return KnownLayers().ranks[static_cast<std::size_t>(_id)]; }

void SortingGroup::OnEnable() { DrawList::Get().Add(*this); }
void SortingGroup::OnDisable() { DrawList::Get().Remove(*this); }

void Renderer::OnEnable() {
  DrawList::Get().Add(*this);
  if (_tellsBounds == TellsBounds::Yes) GetTransform().Tell(*this);
}

void Renderer::OnDisable() {
  GetTransform().TellNoMore(*this);
  DrawList::Get().Remove(*this);
}

void Renderer::OnMoved() {
  // Without a patch the renderer is not in the draw list, and there is nothing to update.
  if (_patch) DrawList::Get().NoteMoved(*this);
}

const MaterialValues& Renderer::ValuesWith(std::string_view name) const {
  // If the material lacks the name too, its values are still the ones returned.
  return !_values.Has(name) && _material ? *_material : _values;
}

}  // namespace engine
