// Keeps its object where the character is: for cameras and whatever else goes along.
#pragma once

#include "gameplay/character_context.h"

namespace gameplay {

class CharacterFollower final : public engine::Component {
 public:
  void Construct(CharacterContext& context) {
    context.Position.Subscribe(*this, [this](engine::Vec2 position) { GetTransform().SetPosition(position); });
  }
};

}  // namespace gameplay
