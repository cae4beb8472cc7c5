// A flag that says "nobody waits for this any more", for work that outlives whoever asked for it. Copies share it.
#pragma once

#include <memory>

#include "engine/streams/owner.h"

namespace engine {

class Cancellation {
 public:
  Cancellation() = default;
  // Comes when `owner` is cleared or ends.
  explicit Cancellation(Owner& owner) {
    owner.WhenEnded([flag = *this] { flag.Cancel(); });
  }

  void Cancel() const { *_isCancelled = true; }
  bool IsCancelled() const { return *_isCancelled; }

 private:
  std::shared_ptr<bool> _isCancelled = std::make_shared<bool>(false);
};

}  // namespace engine
