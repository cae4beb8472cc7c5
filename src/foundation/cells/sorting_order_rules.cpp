/*
 * Lists the drawing layers that a filter admits and gives each kind of block its offset. Layers
 * are picked by comparing enum names as text, so renaming a layer or a filter changes the result.
 * Each list is built on first use and then kept.
 */
#include "foundation/cells/sorting_order_rules.h"

#include <algorithm>
#include <map>

namespace foundation {

namespace {

template <class Layer, class Filter>
std::vector<Layer> Admitted(Filter filter) {
  const std::string part = engine::ToText(filter);
  std::vector<Layer> layers;
  for (const auto& [layer, name] : NamesOf(Layer())) {
    if (filter == Filter::Any || name.find(part) != name.npos) layers.push_back(layer);
  }
  // As unsigned numbers the negative layers become huge and go last, with -200 still before -100.
  std::ranges::sort(layers, {}, [](Layer layer) { return static_cast<unsigned>(layer); });
  return layers;
}

template <class Layer, class Filter>
const std::vector<Layer>& Remembered(Filter filter) {
  static std::map<Filter, std::vector<Layer>> known;
  // Later insertions do not move the entries of a std::map, so references handed out stay valid.
  const auto [found, isNew] = known.try_emplace(filter);
  if (isNew) found->second = Admitted<Layer>(filter);
  return found->second;
}

}  // namespace

int SortingOrderRules::GetLayerOffset(BlockKind kind) {
  switch (kind) {
    case BlockKind::None:
      return 0;
    case BlockKind::Earth:
      return 2;
    case BlockKind::Stone:
      return 4;
    case BlockKind::Ore:
      return 6;
    case BlockKind::Bedrock:
    case BlockKind::Masonry:
      return 8;
  }
  // Reached only by a value outside the enum.
  return 0;
}

const std::vector<OrderLayer>& SortingOrderRules::GetOrderLayers(OrderLayerFilter filter) {
  return Remembered<OrderLayer>(filter);
}

const std::vector<CellOrderLayer>& SortingOrderRules::GetCellOrderLayers(CellOrderLayerFilter filter) {
  return Remembered<CellOrderLayer>(filter);
}

}  // namespace foundation
