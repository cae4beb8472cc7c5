// Moves all tweens, oldest first.
#pragma once

#include <vector>

#include "engine/objects/system.h"
#include "engine/tween/tween.h"

namespace engine {

class TweenSystem : public System {
 public:
  ~TweenSystem() override;
  void Animate() override;
  void Add(Tween& tween) { _tweens.push_back(tween); }
  void KillAll(const Owner& target);

 private:
  // In order of creation, as the Tween constructor adds them. Refs to ended tweens stay, empty,
  // until Animate erases them.
  std::vector<Ref<Tween>> _tweens;
};

}  // namespace engine
