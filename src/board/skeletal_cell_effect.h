// Plays one animation on a cell, such as sparks, and returns to its pool.
#pragma once

#include "app/pools/pooled_object.h"
#include "engine/animation/skeleton.h"

namespace board {

class SkeletalCellEffect final : public app::PooledObject {
 public:
  static auto Fields() {
    using engine::Field;
    using S = SkeletalCellEffect;
    return engine::FieldList(Field("skeleton", &S::_skeleton), Field("animation", &S::_animationName));
  }

  void Awake() override;
  void Play(engine::Vec2Int cell);  // throws a KeyMissingError if the skeleton lacks the animation

 private:
  engine::Ref<engine::Skeleton> _skeleton;
  std::string _animationName;
};

}  // namespace board
