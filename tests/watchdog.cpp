// Linked into every test program: a test that waits for what never comes ends its program and says so.
#include <gtest/gtest.h>

#include <unistd.h>

#include <csignal>
#include <string>

namespace {

std::string message;

class Watchdog : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo& test) override {
    message = std::string(test.test_suite_name()) + "." + test.name() + " has no end\n";
    std::signal(SIGALRM, [](int) {
      [[maybe_unused]] const auto written = write(STDERR_FILENO, message.data(), message.size());
      _exit(1);
    });
    alarm(60);
  }
  void OnTestEnd(const testing::TestInfo&) override { alarm(0); }
};

[[maybe_unused]] const bool isWatching = [] {
  testing::UnitTest::GetInstance()->listeners().Append(new Watchdog);
  return true;
}();

}  // namespace
