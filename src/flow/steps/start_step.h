// The first scene only shows its picture and asks for the next one.
#pragma once

#include "flow/steps/flow_step.h"

namespace flow {

class StartStep final : public FlowStep {
 public:
  void Start() override;
};

}  // namespace flow
