// Marks an object that creatures notice. It stands on the object that has the colliders:
//
//   _mark = ZerrelExtensions::FromComponent<NoticeableTarget>(*this);
#pragma once

#include "foundation/models/zerrel_composite.h"

namespace world {

class NoticeableTarget final : public foundation::ZerrelCompositeOf<NoticeableTarget> {};

}  // namespace world
