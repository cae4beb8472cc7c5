#include "engine/base/random.h"

#include <atomic>
#include <random>

namespace engine {
namespace {

// SplitMix64: its state changes by one atomic addition, so that worker threads can use it too.
std::atomic<std::uint64_t> state = std::random_device()();

std::uint32_t Next() {
  std::uint64_t z = state += 0x9e3779b97f4a7c15;
  z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9;
  z = (z ^ z >> 27) * 0x94d049bb133111eb;
  return static_cast<std::uint32_t>((z ^ z >> 31) >> 32);
}

}  // namespace

void Random::Seed(std::uint64_t seed) { state = seed; }

int Random::Range(int from, int below) {
  constexpr std::int64_t End = std::int64_t{1} << 31;
  const auto distance = static_cast<std::int64_t>(below) - from;
  return static_cast<int>(from + distance * (Next() >> 1) / End);
}

float Random::Range(float from, float to) {
  constexpr double MaxNumber = UINT32_MAX;
  return static_cast<float>(from + (static_cast<double>(to) - from) * (Next() / MaxNumber));
}

}  // namespace engine
