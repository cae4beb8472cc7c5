// Counts the allocations of a step. Replaces the program's `new`: include it in only one file of a benchmark.
#pragma once

#include <benchmark/benchmark.h>

#include <cstdint>
#include <cstdlib>
#include <new>

static std::int64_t allocations = 0;

void* operator new(std::size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

// Runs `step` repeatedly and reports its allocations.
template <class F>
void Measure(benchmark::State& state, F step) {
  step();  // allocates what it keeps for later
  const std::int64_t before = allocations;
  for (auto _ : state) step();
  state.counters["allocations"] =
      benchmark::Counter(static_cast<double>(allocations - before), benchmark::Counter::kAvgIterations);
}
