// Sets the drawing order of an object's parts by the name of a layer (foundation/cells/sorting_order_rules.h), so that
// prefabs contain no numbers that must match those of others.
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
  engine::Ref<engine::Sorted> Object;  // a renderer, or a group of them; skipped if it is missing
  int Step = 0;                        // how much later the next one is drawn

  static auto Fields() {
    return engine::FieldList(engine::Field("object", &SortingOrderTarget::Object),
                             engine::Field("step", &SortingOrderTarget::Step));
  }
};

// The layers from which a group chooses.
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
  std::optional<Layer> InLayer;           // without one, its targets keep their orders
  LayerFilter Filter = LayerFilter::Any;  // the first layer that it admits replaces an unknown one
  int ManualOffset = 0;
  std::vector<SortingOrderTarget> Targets;  // from back to front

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
      // On the map, parts that are raised within their object are drawn further back.
      const float height = hasHeights ? target.Object->GetTransform().LocalPosition().y : 0;
      target.Object->SetSortingOrder(order - engine::RoundToInt(height * 100));
      order += target.Step;
    }
  }
};

// For levels.
class LayerOrderGroups final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("groups", &LayerOrderGroups::_groups)); }

  void Awake() override;

 private:
  std::vector<SortingOrderGroup<foundation::OrderLayer, foundation::OrderLayerFilter>> _groups;
};

// Also for levels: a single group, on each part of an object. A part also refreshes those that belong to it.
class SortingOrderComponent final : public engine::Component,
                                    public SortingOrderGroup<foundation::OrderLayer, foundation::OrderLayerFilter> {
 public:
  static auto Fields() {
    return engine::FieldList(SortingOrderGroup::Fields(), engine::Field("parts", &SortingOrderComponent::_children));
  }

  void Awake() override { Refresh(); }
  void Refresh(bool isRecursive = false) const;
  void SetBaseOrder(int order);  // added to that of the layer

 private:
  std::vector<engine::Ref<SortingOrderComponent>> _children;
  int _baseOrder = 0;
};

struct CellOrderGroup : SortingOrderGroup<foundation::CellOrderLayer, foundation::CellOrderLayerFilter> {
  bool HasHeights = true;  // the order follows parts that move up and down

  static auto Fields() {
    return engine::FieldList(SortingOrderGroup::Fields(), engine::Field("heights", &CellOrderGroup::HasHeights));
  }
};

// For the map.
class CellOrderGroups final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("groups", &CellOrderGroups::_groups)); }

  void SetBaseOrder(int order);

  void Awake() override { Apply(); }
  void LateUpdate() override { Apply(); }

 private:
  void Apply() const;

  std::vector<CellOrderGroup> _groups;
  int _baseOrder = 0;
};

}  // namespace world
