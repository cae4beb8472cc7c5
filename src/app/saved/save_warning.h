// Warns the player while nothing can be saved, such as on a full disk, and repeats the warning as long as that lasts.
// Progress made in the meantime is not lost: it is saved as soon as there is room.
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
