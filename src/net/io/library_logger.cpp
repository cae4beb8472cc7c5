/*
 * Filters log lines by level, formats them and hands them to the engine's log. Each logging method
 * first compares the level, so a suppressed line costs neither a lock nor any formatting. It then
 * fetches its format with FormatOf and passes it to Write, which adds the time stamp as argument
 * 0. The level is atomic, while the formats are guarded by the mutex because they are strings that
 * SetFormats can replace at any time.
 */
#include "net/io/library_logger.h"

#include <fmt/format.h>

#include <utility>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace net {
namespace {

#ifdef NDEBUG
constexpr LogLevel DefaultLevel = LogLevel::Error;
#else
constexpr LogLevel DefaultLevel = LogLevel::Warning;
#endif

// A failure to write a log line must not reach the code that logs it.
template <class... A>
void Write(engine::LogLevel level, const std::string& format, const A&... arguments) {
  // The formats are set at run time, so fmt can only reject a bad one by throwing here. The
  // message is an argument and not part of the format, so braces in it stay plain text.
  try {
    engine::Log::Write(level, fmt::format(fmt::runtime(format), HttpLibraryLogger::GetTimeStamp(), arguments...));
  } catch (const std::exception&) {
  }
}

// The error and its causes, one per line, numbered from the outermost.
std::string DescribeChain(std::exception_ptr error) {
  if (!error) return "no error";
  std::string text;
  for (int number = 1; error; ++number) {
    if (number > 1) text += '\n';
    try {
      // The pointer is cleared before the rethrow, so the loop ends unless the handler for
      // engine::Error sets it to the next cause. An Error "no index" caused by "disk full" gives
      // "1: no index" and "2: disk full".
      std::rethrow_exception(std::exchange(error, nullptr));
    } catch (const engine::Error& e) {
      text += fmt::format("{}: {}", number, e.what());
      error = e.Inner();
    } catch (const std::exception& e) {
      text += fmt::format("{}: {}", number, e.what());
    } catch (...) {
      text += fmt::format("{}: unknown", number);
    }
  }
  return text;
}

}  // namespace

HttpLibraryLogger::HttpLibraryLogger() : _level(DefaultLevel) {}

void HttpLibraryLogger::SetFormats(Formats formats) {
  const std::lock_guard guard(_lock);
  _formats = std::move(formats);
}

// Returns a copy, so the lock is not held while the line is formatted and written.
std::string HttpLibraryLogger::FormatOf(std::string Formats::* kind) const {
  const std::lock_guard guard(_lock);
  return _formats.*kind;
}

std::string HttpLibraryLogger::GetTimeStamp() { return std::to_string(engine::Clock::Now().Ticks()); }

void HttpLibraryLogger::Verbose(std::string_view division, std::string_view message) {
  if (_level > LogLevel::All) return;
  Write(engine::LogLevel::Message, FormatOf(&Formats::verbose), division, message);
}

void HttpLibraryLogger::Information(std::string_view division, std::string_view message) {
  // Relies on the order of LogLevel: at Warning (2), Information (1) is dropped and Error (3) is
  // written.
  if (_level > LogLevel::Information) return;
  Write(engine::LogLevel::Message, FormatOf(&Formats::information), division, message);
}

void HttpLibraryLogger::Warning(std::string_view division, std::string_view message) {
  if (_level > LogLevel::Warning) return;
  Write(engine::LogLevel::Warning, FormatOf(&Formats::warning), division, message);
}

void HttpLibraryLogger::Error(std::string_view division, std::string_view message) {
  if (_level > LogLevel::Error) return;
  Write(engine::LogLevel::Error, FormatOf(&Formats::error), division, message);
}

void HttpLibraryLogger::Exception(std::string_view division, std::string_view message,
                                  const std::exception_ptr& error) {
  // Only None ranks above Exception, so these lines appear at every other level.
  if (_level > LogLevel::Exception) return;
  Write(engine::LogLevel::Error, FormatOf(&Formats::exception), division, message, DescribeChain(error));
}

}  // namespace net
