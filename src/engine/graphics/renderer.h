// What a camera sees. Renderers are drawn by sorting layer, then order, then z (the smaller on top), then age. A
// sorting group counts as one in that order, with all renderers below it; groups may hold groups.
//
//   SortingLayer::Define({"Ground", "Default", "Front"});   // once, at the start; "Default" is always there
//   renderer.SetSortingLayer("Front");
//   renderer.SetSortingOrder(3);
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/data/fields.h"
#include "engine/graphics/material.h"
#include "engine/graphics/painter.h"
#include "engine/objects/component.h"

namespace engine {

class SortingLayer {
 public:
  SortingLayer() = default;             // "Default"
  SortingLayer(std::string_view name);  // one that is not defined is "Default", with a log line
  SortingLayer(const char* name) : SortingLayer(std::string_view(name)) {}
  static void Define(std::vector<std::string> names);  // from the rearmost on

  const std::string& Name() const;
  int Rank() const;  // below 0 behind "Default"
  bool operator==(const SortingLayer&) const = default;

  struct ByName {
    static std::string Write(const SortingLayer& layer) { return layer.Name(); }
    static void Read(const std::string& name, SortingLayer& layer) { layer = SortingLayer(name); }
  };
  using SavedForm = ByName;

 private:
  int _id = 0;  // the names' ids stay when the order is defined anew
};

// What has a place in the drawing order: renderers and groups of them.
class Sorted : public Component {
 public:
  static auto Fields() { return FieldList(Field("sortingLayer", &Sorted::_layer), Field("order", &Sorted::_order)); }

  SortingLayer GetSortingLayer() const { return _layer; }
  void SetSortingLayer(SortingLayer layer) { _layer = layer; }
  int SortingOrder() const { return _order; }
  void SetSortingOrder(int order) { _order = order; }

 private:
  friend class DrawList;

  SortingLayer _layer;
  int _order = 0;
  const std::uint32_t _age = ++_lastAge;
  static inline std::uint32_t _lastAge = 0;
};

class SortingGroup final : public Sorted {
 public:
  void OnEnable() override;
  void OnDisable() override;
};

// Some of the renderers that a camera may see; see DrawList.
struct Patch;

class Renderer : public Sorted, private MoveListener {
 public:
  Ref<Material> GetMaterial() const { return _material; }
  void SetMaterial(Ref<Material> material) { _material = material; }
  // This renderer's own; they go before the material's.
  MaterialValues& Values() { return _values; }
  const MaterialValues& Values() const { return _values; }

  // --- For cameras.
  virtual Rect Bounds() const = 0;          // in the world; what lies outside a camera's view is not drawn
  virtual void Draw(Painter& painter) = 0;  // whose map is set to units of the world, anew for each renderer

  // Those who override these call them.
  void OnEnable() override;
  void OnDisable() override;

 protected:
  // A kind that always says when its bounds change, except by moving, is only then asked for them: thousands that stand
  // still cost nothing. Others are asked in each frame.
  enum class TellsBounds { No, Yes };
  explicit Renderer(TellsBounds tellsBounds = TellsBounds::No) : _tellsBounds(tellsBounds) {}
  void BoundsChanged() { OnMoved(); }

  // Where a value may stand in the renderer's own or in its material.
  const MaterialValues& ValuesWith(std::string_view name) const;

 private:
  friend class DrawList;
  void OnMoved() final;

  Ref<Material> _material;
  MaterialValues _values;
  const TellsBounds _tellsBounds;
  Patch* _patch = nullptr;  // of the draw list, while it is on
  std::size_t _place = 0;   // there
};

}  // namespace engine
