/*
 * Checks through a capture what reaches the handlers: the wording of error chains, cleaned text
 * and bounded nesting.
 */
#include "engine/base/log.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Log, NamesEveryErrorOfAChainButNoCancelledWork) {
  LogCapture log;
  Log::Exception(std::make_exception_ptr(Error("a save failed", std::make_exception_ptr(IoError("disk full")))),
                 "quit");
  Log::Exception(std::make_exception_ptr(CancelledError("its owner went")));
  EXPECT_THAT(log.Texts(), ElementsAre("quit: a save failed: disk full"));
  EXPECT_EQ(log.Count(LogLevel::Exception), 1);
}

TEST(Log, RemovesControlCharacters) {
  LogCapture log;
  Log::Message("the server says \x1b[2J");
  // Two spaces: the original one and the replaced escape character.
  EXPECT_THAT(log.Texts(), ElementsAre("the server says  [2J"));
}

TEST(Log, AHandlerCanLogWithoutEndlessRecursion) {
  LogCapture log;
  const auto echo = Log::AddHandler([](const LogLine& line) { Log::Message("{}!", line.text); });
  Log::Message("hey");
  // The echo stops at the nesting limit of 4, after "hey", "hey!", "hey!!" and "hey!!!".
  EXPECT_LT(log.Lines().size(), 10u);
  // The capture was registered first, so it sees each line before the echo answers it.
  EXPECT_EQ(log.Lines()[1].text, "hey!");
}

}  // namespace
}  // namespace engine
