// Each fuzzer is one .cpp file that includes this and defines Fuzz, which stops the program with Check when an input
// breaks a promise.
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
