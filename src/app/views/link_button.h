// Beside a Button: opens the game's website. Without one nobody sees the button.
#pragma once

#include "engine/objects/component.h"

namespace app {

class LinkButton final : public engine::Component {
 public:
  void Start() override;
};

}  // namespace app
