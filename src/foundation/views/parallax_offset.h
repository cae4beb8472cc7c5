// Moves an object by a fraction of the camera's movement, so that it seems to be nearer or farther away.
//
//   offset.Bind(rig.View().Select([](const CameraView& view) { return view.position; }));
//
// If something else moves the object, later offsets count from its new position.
#pragma once

#include <map>
#include <optional>

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/streams/stream.h"

namespace foundation {

class ParallaxOffset : public engine::Component {
 public:
  enum class Axis { Both, X, Y };
  using Points = engine::Stream<engine::Vec3>;

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(
        Field("factors", &ParallaxOffset::_factors), Field("layerKey", &ParallaxOffset::_layerKey),
        Field("axisMode", &ParallaxOffset::_axis), Field("multiplier", &ParallaxOffset::_multiplier),
        Field("useScale", &ParallaxOffset::_usesScale), Field("reapplyOnDemand", &ParallaxOffset::_reappliesOnDemand));
  }

  void Init(const Points& viewPoints, int layerKey, Axis axis, float multiplier);
  void Bind(const Points& viewPoints);
  // Also moves the object to the centre of each of `places`.
  void BindWithRect(const engine::Stream<engine::Rect>& places, const Points& viewPoints);

  void SetTarget(engine::Vec3 viewPoint);  // throws KeyMissingError for a layer without a factor
  void Reapply();                          // for the last view point, if this component allows it

 private:
  void Listen(const Points& viewPoints);
  void RefreshBase();
  void TakePlaceAsBase();
  float FindScaleFactor() const;

  std::map<int, float> _factors{{0, 0.6f}, {2, -0.15f}, {6, 0.025f}, {10, -0.015f}};  // by layer
  int _layerKey = 0;
  Axis _axis = Axis::Both;
  float _multiplier = 1;
  bool _usesScale = false;  // small objects move less
  bool _reappliesOnDemand = false;

  engine::Vec3 _base, _localBase;  // position without an offset
  engine::Vec3 _last, _localLast;  // position with the last offset
  float _scaleFactor = 1;
  std::optional<engine::Vec3> _target;
  bool _isInitialised = false;
  engine::Scope _places{*this}, _viewPoints{*this};
};

}  // namespace foundation
