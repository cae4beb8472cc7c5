// Editor options for numbers with limits.
#pragma once

#include "foundation/params/param_set.h"

namespace world {

// The limits are stored for the editor. Code that reads a number from a level must still clamp it,
// as PathCarrierMechanic::Rebuild does.
inline foundation::ParamSet IntRange(int low, int high) {
  using namespace foundation;
  ParamSet spec{EditorKind::IntRange};
  ParamWriter::SetInt(spec, MinKey, low);
  ParamWriter::SetInt(spec, MaxKey, high);
  return spec;
}

inline foundation::ParamSet FloatRange(float low, float high) {
  using namespace foundation;
  ParamSet spec{EditorKind::FloatRange};
  ParamWriter::SetFloat(spec, MinKey, low);
  ParamWriter::SetFloat(spec, MaxKey, high);
  // Unlike the whole numbers above, these also need a step.
  ParamWriter::SetFloat(spec, StepKey, 0.1f);
  return spec;
}

}  // namespace world
