// A flag that says "nobody waits for this any more", for work that outlives whoever asked for it. Copies share it.
#pragma once

#include <memory>

namespace engine {

class Cancellation {
 public:
  void Cancel() const { *_isCancelled = true; }
  bool IsCancelled() const { return *_isCancelled; }

 private:
  std::shared_ptr<bool> _isCancelled = std::make_shared<bool>(false);
};

}  // namespace engine
