// Pauses the level, and makes room for what the player has while the pause lasts. The window of the pause
// (AreaOfferDialog) opens by itself.
#pragma once

#include "engine/objects/component.h"

namespace flow {
class ResultWindowModel;
}

namespace ui {

class PauseButton final : public engine::Component {
 public:
  void Construct(flow::ResultWindowModel& pause);
};

}  // namespace ui
