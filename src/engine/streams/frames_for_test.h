// Frames stepped by hand, for the tests of this folder.
#pragma once

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/streams/loop.h"
#include "engine/streams/subject.h"

namespace engine {

class FramesTest : public testing::Test {
 protected:
  FramesTest() { Clock::Freeze(); }
  ~FramesTest() override { Loop::Reset(); }

  static void Step(double seconds = 0.1) {
    Clock::BeginFrame(seconds);
    Loop::RunWorkerResults();
    Loop::Updated().Publish();
    Loop::RunTimers();
    Loop::RunEndOfFrame();
  }
};

}  // namespace engine
