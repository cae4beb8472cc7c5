// What a camera sees. Renderers are drawn by sorting layer, then order, then z (smaller on top), then age. A sorting
// group is drawn as one, with all renderers below it; groups may be nested.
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
  SortingLayer(std::string_view name);  // an undefined name is logged and gives "Default"
  SortingLayer(const char* name) : SortingLayer(std::string_view(name)) {}
  static void Define(std::vector<std::string> names);  // from back to front

  const std::string& Name() const;
  int Rank() const;  // negative behind "Default"
  bool operator==(const SortingLayer&) const = default;

  struct ByName {
    static std::string Write(const SortingLayer& layer) { return layer.Name(); }
    static void Read(const std::string& name, SortingLayer& layer) { layer = SortingLayer(name); }
  };
  using SavedForm = ByName;

 private:
  int _id = 0;  // ids stay the same when layers are redefined
};

// Anything with a place in the drawing order: renderers and groups of them.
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
  // This renderer's own values, which override the material's.
  MaterialValues& Values() { return _values; }
  const MaterialValues& Values() const { return _values; }

  // --- For cameras.
  virtual Rect Bounds() const = 0;          // in the world; what lies outside a camera's view is not drawn
  virtual void Draw(Painter& painter) = 0;  // its map is set to world units before each call

  // Overrides must call these.
  void OnEnable() override;
  void OnDisable() override;

 protected:
  // A renderer that reports every change of its bounds, except by moving, is asked for them only after changes, so that
  // thousands of static ones cost nothing. Others are asked in each frame.
  enum class TellsBounds { No, Yes };
  explicit Renderer(TellsBounds tellsBounds = TellsBounds::No) : _tellsBounds(tellsBounds) {}
  void BoundsChanged() { OnMoved(); }

  // The renderer's own values or, if they lack this one, the material's.
  const MaterialValues& ValuesWith(std::string_view name) const;

 private:
  friend class DrawList;
  void OnMoved() final;

  Ref<Material> _material;
  MaterialValues _values;
  const TellsBounds _tellsBounds;
  Patch* _patch = nullptr;  // in the draw list, while enabled
  std::size_t _place = 0;   // index in the patch
};

}  // namespace engine
