// Marks an object that creatures notice. It belongs on the object that has the colliders:
//
//   _mark = ZerrelExtensions::FromComponent<NoticeableTarget>(*this);
#pragma once

#include <vector>

#include "engine/base/vec.h"
#include "foundation/models/zerrel_composite.h"

namespace world {

class NoticeableTarget final : public foundation::ZerrelCompositeOf<NoticeableTarget> {
 public:
  NoticeableTarget() { _all.push_back(this); }
  ~NoticeableTarget() override { std::erase(_all, this); }

  // Whether there is a target in the area. If not, hundreds of creatures need not look around.
  static bool IsAnyWithin(const engine::Rect& area);

 private:
  static inline std::vector<NoticeableTarget*> _all;
};

}  // namespace world
