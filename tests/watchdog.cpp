// Linked into every test program: when a test hangs, names it and ends the program.
#include <gtest/gtest.h>

#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <ctime>
#include <string>

namespace {

constexpr int Limit = 60;  // seconds

std::string message;
std::clock_t atStart, lastSeen;  // processor time of the program
long lastBlocks;                 // written to disk

long BlocksWritten() {
  rusage usage;
  return getrusage(RUSAGE_SELF, &usage) == 0 ? usage.ru_oublock : 0;
}

// A test that is computing may take long on a busy machine, and one that saves on a slow disk. One that hangs uses next
// to no processor time and writes nothing.
void LookAfterIt(int) {
  const std::clock_t now = std::clock();
  const long blocks = BlocksWritten();
  const bool isAtWork = now - lastSeen > Limit * CLOCKS_PER_SEC / 20 || blocks > lastBlocks;
  if (isAtWork && now - atStart < Limit * CLOCKS_PER_SEC) {
    lastSeen = now;
    lastBlocks = blocks;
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
    lastBlocks = BlocksWritten();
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
