// Makes the Button of the same object open the game's website, or hides it if there is none.
#pragma once

#include "engine/objects/component.h"

namespace app {

class LinkButton final : public engine::Component {
 public:
  void Start() override;
};

}  // namespace app
