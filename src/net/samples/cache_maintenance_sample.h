// Cleans up the cache: deletes responses that are too old, then the oldest ones until the rest is small enough.
#pragma once

#include "net/samples/gui_helper.h"

namespace net {

class CacheMaintenanceSample final : public SampleScreen {
 private:
  void DrawContent() override;

  int _ageUnit = 3;  // see the captions
  int _ageValue = 10;
  int _maxCacheSize = 5 * 1024 * 1024;
};

}  // namespace net
