// The program's log. Any thread may write; handlers run on the writing thread and may log themselves.
//
//   Log::Warning("sound \"{}\": no such clip", name);
//
// Tests can capture what was written:
//
//   LogCapture log;
//   Load("broken.json");
//   EXPECT_THAT(log.Texts(), ElementsAre("broken.json: ..."));
#pragma once

#include <fmt/format.h>

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class LogLevel { Message, Warning, Error, Exception };

struct LogLine {
  LogLevel level;
  std::string text;
};

class Log {
 public:
  using Handler = std::function<void(const LogLine&)>;

  template <class... A>
  static void Message(fmt::format_string<A...> format, A&&... args) {
    Write(LogLevel::Message, fmt::format(format, std::forward<A>(args)...));
  }
  template <class... A>
  static void Warning(fmt::format_string<A...> format, A&&... args) {
    Write(LogLevel::Warning, fmt::format(format, std::forward<A>(args)...));
  }
  template <class... A>
  static void Error(fmt::format_string<A...> format, A&&... args) {
    Write(LogLevel::Error, fmt::format(format, std::forward<A>(args)...));
  }

  // An unhandled error, with what was being done: "update of Door \"gate\"". A CancelledError is not logged, as
  // cancellation is no error.
  static void Exception(const std::exception_ptr& error, std::string_view during = {});

  static void Write(LogLevel level, std::string text);

  // Besides standard error. The handler is removed with the token; another thread may still be inside it.
  static std::shared_ptr<void> AddHandler(Handler handler);
};

// Collects all lines written while it lives, instead of printing them.
class LogCapture {
 public:
  LogCapture();
  ~LogCapture();
  LogCapture(const LogCapture&) = delete;

  std::vector<LogLine> Lines() const;
  std::vector<std::string> Texts() const;
  int Count(LogLevel level) const;
  void Clear();

 private:
  struct Written;
  std::shared_ptr<Written> _written;
  std::shared_ptr<void> _handler;
};

}  // namespace engine
