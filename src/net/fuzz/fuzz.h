// Each fuzzer is a .cpp file that includes this header and defines Fuzz, which calls Check to abort if an input
// violates an invariant.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <string_view>

void Fuzz(std::string_view input);

inline void Check(bool isKept) {
  if (!isKept) std::abort();
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  Fuzz({reinterpret_cast<const char*>(data), size});
  return 0;
}
