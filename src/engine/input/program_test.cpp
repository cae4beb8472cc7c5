/*
 * Checks that a headless run lets background work finish between its frames.
 */
#include "engine/input/program.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/streams/worker.h"

namespace engine {
namespace {

TEST(Programs, HeadlessFramesWaitForBackgroundWork) {
  ProgramOptions options;
  options.isHeadless = true;
  options.frames = 3;
  Program program(options, "test");
  Owner owner;
  int frame = 0, readIn = 0;
  const auto read = [](Owner&, int& now, int& end) -> Task<> {
    co_await OnWorker([] { std::this_thread::sleep_for(std::chrono::milliseconds(50)); });
    end = now;
  };
  engine::Run(read(owner, frame, readIn));
  program.Run([&](float seconds) {
    ++frame;
    return seconds;
  });
  // The job ends while frame 1 waits for it, and the task goes on in frame 2. Without that wait,
  // three quick frames could pass within the 50 ms.
  EXPECT_EQ(readIn, 2);
}

}  // namespace
}  // namespace engine
