/*
 * Drops messages whose tag is set to a higher level than theirs, and passes the rest to the
 * engine's log with the tag in brackets. The file log is a handler of the engine's log, so it gets
 * what passed this filter as well as lines logged to the engine directly.
 */
#include "app/tagged_log.h"

#include <fstream>
#include <mutex>

#include "app/app_settings.h"
#include "engine/base/dictionary_extensions.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace app {

using namespace engine;

namespace {

constexpr std::string_view DefaultTag = "game";

// Replaces an empty tag for display only; GetLevel looks up the tag as it was passed.
std::string InBrackets(std::string_view tag) { return fmt::format("[{}]", tag.empty() ? DefaultTag : tag); }

// A higher level logs less: a tag at level 3 shows warnings (3), errors (4) and exceptions (5),
// but not Info (2) or Log (0). Level 6 silences it.
void Print(LogLevel level, int highest, std::string_view tag, std::string_view message) {
  if (TaggedLog::GetLevel(tag) <= highest) {
    engine::Log::Write(level, fmt::format("{} {}", InBrackets(tag), message));
  }
}

class FileLog {
 public:
  // Truncates the file, so it holds only what was logged since this object was made.
  explicit FileLog(std::string path) : _path(std::move(path)), _file(_path, std::ios::trunc) {}

  void Write(const LogLine& line) {
    if (TryWrite(line)) return;
    // This line is passed to the file as well, which ignores it.
    engine::Log::Error("{}: the log can no longer be written", _path);
  }

 private:
  // Returns false just once, for the write that fails; later lines are dropped and reported as
  // written. Write logs the error after the lock here is released, because that error comes back
  // to this method and would otherwise lock the same mutex twice.
  bool TryWrite(const LogLine& line) {
    const std::lock_guard lock(_mutex);
    if (_hasFailed) return true;
    // Flushing each line shows a failure at once and leaves little to lose in a crash.
    _hasFailed = !(_file << line.text << '\n' << std::flush);
    return !_hasFailed;
  }

  // Must stay above _file, which is opened with it: members are initialized in the order of
  // declaration.
  const std::string _path;
  std::mutex _mutex;  // any thread may log
  std::ofstream _file;
  bool _hasFailed = false;
};

}  // namespace

int TaggedLog::GetLevel(std::string_view tag) {
  const LogSettings& settings = AppSettings::GetLogSettings();
  return engine::DictionaryExtensions::GetValueOrDefault(settings.Levels, std::string(tag), settings.DefaultLevel);
}

void TaggedLog::Log(std::string_view tag, std::string_view message) { Print(LogLevel::Message, 0, tag, message); }
void TaggedLog::Info(std::string_view tag, std::string_view message) { Print(LogLevel::Message, 2, tag, message); }
void TaggedLog::Warning(std::string_view tag, std::string_view message) { Print(LogLevel::Warning, 3, tag, message); }
void TaggedLog::Error(std::string_view tag, std::string_view message) { Print(LogLevel::Error, 4, tag, message); }

void TaggedLog::Exception(std::string_view tag, std::string_view message, const std::exception_ptr& error) {
  if (!message.empty()) Print(LogLevel::Exception, 5, tag, message);
  if (error && GetLevel(tag) <= 5) engine::Log::Exception(error, InBrackets(tag));
}

std::shared_ptr<void> TaggedLog::InstallFileLog() {
  const auto file = std::make_shared<FileLog>(Files::DataFolder() + "/game.log");
  // The handler shares ownership of the file, which thus stays open as long as the handler exists.
  return engine::Log::AddHandler([file](const LogLine& line) { file->Write(line); });
}

}  // namespace app
