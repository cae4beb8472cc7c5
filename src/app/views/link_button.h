// Beside a Button: opens the game's website.
#pragma once

#include "engine/objects/component.h"

namespace app {

class LinkButton final : public engine::Component {
 public:
  void Start() override;
};

}  // namespace app
