// Scales its object by the shape of the screen, interpolating between sizes chosen for some shapes.
//
//   "AspectScaler": {"breakpoints": [{"aspect": 1.5, "scale": 0.8}, {"aspect": 2, "scale": 1}]}
#pragma once

#include <vector>

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace ui {

struct AspectBreakpoint {
  float aspect = 1;  // width / height
  float scale = 1;

  static auto Fields() {
    return engine::FieldList(engine::Field("aspect", &AspectBreakpoint::aspect),
                             engine::Field("scale", &AspectBreakpoint::scale));
  }
};

class AspectScaler final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("breakpoints", &AspectScaler::_breakpoints)); }

  float Evaluate(float aspect) const;

  void Awake() override;
  void OnEnable() override { Apply(); }
  void Update() override { Apply(); }

 private:
  void Apply();

  std::vector<AspectBreakpoint> _breakpoints;  // by aspect, once awake
  float _aspect = 0;                           // for which it is scaled now
};

}  // namespace ui
