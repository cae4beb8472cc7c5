// Linked into every test program: when a test hangs, names it and ends the program.
#include <gtest/gtest.h>

#include <unistd.h>

#include <csignal>
#include <ctime>
#include <string>

namespace {

constexpr int Limit = 60;  // seconds

std::string message;
std::clock_t atStart, lastSeen;  // processor time of the program

// A test that is computing may take long on a busy machine. One that hangs uses next to no processor time.
void LookAfterIt(int) {
  const std::clock_t now = std::clock();
  const bool isAtWork = now - lastSeen > Limit * CLOCKS_PER_SEC / 20;
  if (isAtWork && now - atStart < Limit * CLOCKS_PER_SEC) {
    lastSeen = now;
    alarm(Limit);
    return;
  }
  [[maybe_unused]] const auto written = write(STDERR_FILENO, message.data(), message.size());
  _exit(1);
}

class Watchdog : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo& test) override {
    message = std::string(test.test_suite_name()) + "." + test.name() + " does not end\n";
    atStart = lastSeen = std::clock();
    std::signal(SIGALRM, &LookAfterIt);
    alarm(Limit);
  }
  void OnTestEnd(const testing::TestInfo&) override { alarm(0); }
};

[[maybe_unused]] const bool isWatching = [] {
  testing::UnitTest::GetInstance()->listeners().Append(new Watchdog);
  return true;
}();

}  // namespace
