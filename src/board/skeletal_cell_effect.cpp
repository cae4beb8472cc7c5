/*
 * Shows a skeleton on a cell for one run of its animation: Awake subscribes once to the
 * completion, which hides the skeleton and returns the object to its pool.
 */
#include "board/skeletal_cell_effect.h"

#include "engine/assets/component_type.h"

namespace board {

REGISTER_COMPONENT(SkeletalCellEffect);

void SkeletalCellEffect::Awake() {
  _skeleton->GetObject().SetActive(false);
  _skeleton->Completed().Subscribe(*this, [this] {
    _skeleton->GetObject().SetActive(false);
    Despawn();
  });
}

void SkeletalCellEffect::Play(engine::Vec2Int cell) {
  GetTransform().SetPosition(engine::Vec2(cell));
  _skeleton->GetObject().SetActive(true);
  _skeleton->Play(_animationName, false);
}

}  // namespace board
