// All samples, under their headings.
#pragma once

#include <vector>

#include "net/samples/sample_selector.h"

namespace net {

std::vector<SampleInfo> ListSamples();

}  // namespace net
