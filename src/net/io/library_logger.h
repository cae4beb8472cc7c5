// The client library's log. Each line names the division that writes it; the level decides which lines are written.
// Build expensive messages only if IsVerbose(). Never log secrets.
//
//   HttpLibraryManager::GetLogger()->Warning("CookieJar", "cannot save");
#pragma once

#include <atomic>
#include <exception>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace net {

enum class LogLevel { All, Information, Warning, Error, Exception, None };

class LibraryLogger {
 public:
  virtual ~LibraryLogger() = default;

  virtual LogLevel Level() const = 0;
  virtual void SetLevel(LogLevel level) = 0;

  virtual void Verbose(std::string_view division, std::string_view message) = 0;
  virtual void Information(std::string_view division, std::string_view message) = 0;
  virtual void Warning(std::string_view division, std::string_view message) = 0;
  virtual void Error(std::string_view division, std::string_view message) = 0;
  virtual void Exception(std::string_view division, std::string_view message, const std::exception_ptr& error) = 0;

  bool IsVerbose() const { return Level() == LogLevel::All; }
};

// Writes to the program's log. Never throws: an invalid format only suppresses the lines that use it.
class HttpLibraryLogger : public LibraryLogger {
 public:
  // {0} is the time, {1} the division and {2} the message. For exceptions, {3} is the error with its causes.
  struct Formats {
    std::string verbose = "[{0}] {1}: {2}";
    std::string information = "[{0}] {1}: {2}";
    std::string warning = "[{0}] {1}: {2}";
    std::string error = "[{0}] {1}: {2}";
    std::string exception = "[{0}] {1}: {2}\n{3}";
  };

  HttpLibraryLogger();  // warnings and above in development builds, errors and above in release builds

  LogLevel Level() const override { return _level; }
  void SetLevel(LogLevel level) override { _level = level; }
  void SetFormats(Formats formats);
  static std::string GetTimeStamp();  // ticks of the local time

  void Verbose(std::string_view division, std::string_view message) override;
  void Information(std::string_view division, std::string_view message) override;
  void Warning(std::string_view division, std::string_view message) override;
  void Error(std::string_view division, std::string_view message) override;
  void Exception(std::string_view division, std::string_view message, const std::exception_ptr& error) override;

 private:
  std::string FormatOf(std::string Formats::* kind) const;

  std::atomic<LogLevel> _level;
  mutable std::mutex _lock;
  Formats _formats;
};

}  // namespace net
