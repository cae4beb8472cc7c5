/*
 * Captures the engine's log to check which lines the logger writes and what they contain,
 * including chained errors and formats that fmt rejects.
 */
#include "net/io/library_logger.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace net {
namespace {

using engine::LogCapture;
using testing::ElementsAre;
using testing::HasSubstr;

TEST(HttpLibraryLogger, WritesLinesFromItsLevelUp) {
  // All is 0 and None is 5, and each step up silences one more of the five calls: level 2 leaves
  // three lines. The null error must still produce its line.
  for (int level = 0; level <= 5; ++level) {
    LogCapture log;
    HttpLibraryLogger logger;
    logger.SetLevel(static_cast<LogLevel>(level));
    logger.Verbose("d", "m");
    logger.Information("d", "m");
    logger.Warning("d", "m");
    logger.Error("d", "m");
    logger.Exception("d", "m", nullptr);
    EXPECT_EQ(log.Lines().size(), static_cast<std::size_t>(5 - level)) << level;
  }
}

TEST(HttpLibraryLogger, ShowsWhatCausedAnError) {
  LogCapture log;
  const auto inner = std::make_exception_ptr(engine::IoError("disk full"));
  HttpLibraryLogger().Exception("Cache", "cannot save", std::make_exception_ptr(engine::Error("no index", inner)));
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("Cache: cannot save\n1: no index\n2: disk full")));
}

TEST(HttpLibraryLogger, ABrokenFormatSilencesOnlyItsOwnLines) {
  LogCapture log;
  HttpLibraryLogger logger;
  HttpLibraryLogger::Formats formats;
  // The missing closing brace makes fmt throw, which the logger swallows.
  formats.warning = "{0";
  formats.error = "{1}|{2}";
  logger.SetFormats(formats);
  logger.Warning("a", "lost");
  logger.Error("a", "{0} is text from outside");
  EXPECT_THAT(log.Texts(), ElementsAre("a|{0} is text from outside"));
}

}  // namespace
}  // namespace net
