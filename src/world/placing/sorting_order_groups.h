// Gives the parts of an object their drawing order by the name of a layer (foundation/cells/sorting_order_rules.h), so
// that prefabs hold no numbers that must fit those of others.
//
//   "SortingOrderComponent": {"layer": "MechanicBack", "targets": [{"object": "#rope"}]}
//   "CellOrderGroups": {"groups": [{"layer": "ObjectBody", "targets": [{"object": "#base", "step": 1}, ...]}]}
//
//   groups->SetBaseOrder(SortingOrderRules::FromPosition(cell));  // on the map, the cell of the object counts too
#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "engine/base/log.h"
#include "engine/graphics/renderer.h"
#include "foundation/cells/sorting_order_rules.h"

namespace world {

struct SortingOrderTarget {
  engine::Ref<engine::Sorted> Object;  // a renderer, or a group of them; one that is missing is skipped
  int Step = 0;                        // how much later the next one is drawn

  static auto Fields() {
    return engine::FieldList(engine::Field("object", &SortingOrderTarget::Object),
                             engine::Field("step", &SortingOrderTarget::Step));
  }
};

// The layers among which a group chooses.
inline const auto& LayersOf(foundation::OrderLayerFilter filter) {
  return foundation::SortingOrderRules::GetOrderLayers(filter);
}
inline const auto& LayersOf(foundation::CellOrderLayerFilter filter) {
  return foundation::SortingOrderRules::GetCellOrderLayers(filter);
}

template <class Layer>
constexpr Layer UnknownLayer = Layer{std::numeric_limits<int>::min()};

struct LayerByName {
  template <class Layer>
  static std::string Write(const std::optional<Layer>& layer) {
    return layer ? engine::ToText(*layer) : std::string();
  }
  template <class Layer>
  static void Read(const std::string& name, std::optional<Layer>& layer) {
    layer.reset();
    if (name.empty() || engine::TryParse(name, layer.emplace())) return;
    layer = UnknownLayer<Layer>;
    engine::Log::Error("no drawing layer \"{}\"", name);
  }
};

template <class Layer, class LayerFilter>
struct SortingOrderGroup {
  std::optional<Layer> InLayer;           // without one its targets keep their orders
  LayerFilter Filter = LayerFilter::Any;  // the first layer that it admits stands in for an unknown one
  int ManualOffset = 0;
  std::vector<SortingOrderTarget> Targets;  // from the rearmost on

  static auto Fields() {
    using engine::Field;
    using G = SortingOrderGroup;
    return engine::FieldList(Field("layer", &G::InLayer, engine::SavedAs<LayerByName>),
                             Field("filter", &G::Filter, engine::SavedAs<engine::ByName>),
                             Field("offset", &G::ManualOffset), Field("targets", &G::Targets));
  }

  void Apply(int baseOrder = 0, bool hasHeights = false) const {
    if (!InLayer) return;
    const Layer layer = *InLayer == UnknownLayer<Layer> ? LayersOf(Filter).front() : *InLayer;
    int order = static_cast<int>(layer) + ManualOffset + baseOrder;
    for (const SortingOrderTarget& target : Targets) {
      if (!target.Object) continue;
      // What is raised within its object belongs further back on the map.
      const float height = hasHeights ? target.Object->GetTransform().LocalPosition().y : 0;
      target.Object->SetSortingOrder(order - engine::RoundToInt(height * 100));
      order += target.Step;
    }
  }
};

// In a level.
class LayerOrderGroups final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("groups", &LayerOrderGroups::_groups)); }

  void Awake() override;

 private:
  std::vector<SortingOrderGroup<foundation::OrderLayer, foundation::OrderLayerFilter>> _groups;
};

// In a level, too: one group by itself, on each part of a thing. A part takes along those that belong to it.
class SortingOrderComponent final : public engine::Component,
                                    public SortingOrderGroup<foundation::OrderLayer, foundation::OrderLayerFilter> {
 public:
  static auto Fields() {
    return engine::FieldList(SortingOrderGroup::Fields(), engine::Field("parts", &SortingOrderComponent::_children));
  }

  void Awake() override { Refresh(); }
  void Refresh(bool isRecursive = false) const;
  void SetBaseOrder(int order);  // above that of the layer

 private:
  std::vector<engine::Ref<SortingOrderComponent>> _children;
  int _baseOrder = 0;
};

// On the map. The order follows parts that move up and down.
class CellOrderGroups final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("groups", &CellOrderGroups::_groups),
                             engine::Field("heights", &CellOrderGroups::_hasHeights));
  }

  void SetBaseOrder(int order);

  void Awake() override { Apply(); }
  void LateUpdate() override { Apply(); }

 private:
  void Apply() const;

  std::vector<SortingOrderGroup<foundation::CellOrderLayer, foundation::CellOrderLayerFilter>> _groups;
  bool _hasHeights = true;
  int _baseOrder = 0;
};

}  // namespace world
