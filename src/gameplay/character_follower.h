// Keeps its object at the character's position, for cameras and anything else that follows it.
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
