// The log of the services: every line has a tag, and the settings say how much is logged for each tag. Lines without a
// tag come from the game itself.
//
//   TaggedLog::Info("ads", "loaded");             // [ads] loaded
//   TaggedLog::Exception("store", "purchase", std::current_exception());
#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>

namespace app {

class TaggedLog {
 public:
  static int GetLevel(std::string_view tag);                                  // see LogSettings
  static bool IsEnabled(std::string_view tag) { return GetLevel(tag) <= 0; }  // for all messages

  static void Log(std::string_view tag, std::string_view message);  // for debugging
  static void Info(std::string_view tag, std::string_view message);
  static void Warning(std::string_view tag, std::string_view message);
  static void Error(std::string_view tag, std::string_view message);
  // The message and the error are separate entries; either may be absent.
  static void Exception(std::string_view tag, std::string_view message, const std::exception_ptr& error = nullptr);

  static void LogDefault(std::string_view message) { Log({}, message); }
  static void Info(std::string_view message) { Info({}, message); }
  static void Warning(std::string_view message) { Warning({}, message); }
  static void Error(std::string_view message) { Error({}, message); }

  // Also writes the whole log, with all tags, to game.log in the data folder, for as long as the result is kept.
  static std::shared_ptr<void> InstallFileLog();
};

}  // namespace app
