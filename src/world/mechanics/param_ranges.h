// How editors show numbers that have limits.
#pragma once

#include "foundation/params/param_set.h"

namespace world {

inline foundation::ParamSet IntRange(int low, int high) {
  using namespace foundation;
  ParamSet spec{ParamKind::IntRange};
  ParamWriter::SetInt(spec, ParamKeys::LowerBound, low);
  ParamWriter::SetInt(spec, ParamKeys::UpperBound, high);
  return spec;
}

inline foundation::ParamSet FloatRange(float low, float high) {
  using namespace foundation;
  ParamSet spec{ParamKind::FloatRange};
  ParamWriter::SetFloat(spec, ParamKeys::LowerBound, low);
  ParamWriter::SetFloat(spec, ParamKeys::UpperBound, high);
  ParamWriter::SetFloat(spec, ParamKeys::Step, 0.1f);
  return spec;
}

}  // namespace world
