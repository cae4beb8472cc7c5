// Tells the player when nothing can be saved, as on a full disk, and again as long as that lasts. What is played
// meanwhile is not lost: it is saved as soon as there is room.
#pragma once

#include "engine/streams/owner.h"

namespace app {

class MessageService;

class SaveWarning final : public engine::Owner {
 public:
  explicit SaveWarning(MessageService& messages);
  ~SaveWarning() { End(); }

 private:
  engine::Scope _repeating{*this};
};

}  // namespace app
