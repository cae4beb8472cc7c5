// Tells work that outlives its caller that its result is no longer needed. Copies share the flag.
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
