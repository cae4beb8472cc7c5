/*
 * Sends each log line to standard error and then to the registered handlers, on the thread that
 * wrote it. The handler list is shared by all threads and guarded by a lock, while the nesting
 * depth is kept per thread. A capture is itself a handler that also silences the printing while it
 * lives.
 */
#include "engine/base/log.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>

#include "engine/base/errors.h"

namespace engine {
namespace {

struct Handlers {
  std::mutex lock;
  std::vector<std::shared_ptr<Log::Handler>> list;
};

// Never destroyed: worker threads may log while the program ends.
Handlers& TheHandlers() {
  static auto* handlers = new Handlers;
  return *handlers;
}

// A count rather than a flag, so that captures can overlap: printing resumes when the last one
// ends.
std::atomic<int> silenced = 0;

// A handler may log, but must not recurse endlessly.
constexpr int DeepestNesting = 4;
thread_local int nesting = 0;

// Restores the depth even if a handler throws something that the loop in Write does not catch.
struct Nested {
  Nested() { ++nesting; }
  ~Nested() { --nesting; }
};

void Print(const LogLine& line) {
  static constexpr const char* Marks[] = {"", "warning: ", "error: ", "exception: "};
  std::fprintf(stderr, "%s%s\n", Marks[static_cast<int>(line.level)], line.text.c_str());
}

}  // namespace

// Bytes of UTF-8 sequences pass unchanged: where char is signed they are negative, which the first
// comparison excludes. Line breaks are kept.
void Log::Write(LogLevel level, std::string text) {
  // The text may contain data from servers or other players, which must not control the terminal.
  std::ranges::replace_if(text, [](char c) { return c >= 0 && c < ' ' && c != '\n'; }, ' ');
  const LogLine line{level, std::move(text)};
  if (silenced == 0) Print(line);
  // Checked after printing, so the line that reaches the limit still appears on standard error;
  // only the handlers miss it.
  if (nesting >= DeepestNesting) return;

  const Nested nested;
  std::vector<std::shared_ptr<Handler>> handlers;
  {
    // Handlers are called from a copy, without the lock. They may log, or add and remove handlers,
    // which would deadlock on this mutex. The shared pointers keep a handler alive if its token
    // goes meanwhile.
    const std::lock_guard guard(TheHandlers().lock);
    handlers = TheHandlers().list;
  }
  for (const auto& handler : handlers) {
    try {
      (*handler)(line);
    } catch (const std::exception& e) {
      // Printed directly, since Write would pass the message to the same failing handler.
      Print({LogLevel::Error, fmt::format("a log handler failed: {}", e.what())});
    }
  }
}

void Log::Exception(const std::exception_ptr& error, std::string_view during) {
  try {
    if (error) std::rethrow_exception(error);
  } catch (const CancelledError&) {
    return;
  } catch (...) {
  }
  Write(LogLevel::Exception, during.empty() ? Describe(error) : fmt::format("{}: {}", during, Describe(error)));
}

std::shared_ptr<void> Log::AddHandler(Handler handler) {
  auto entry = std::make_shared<Handler>(std::move(handler));
  const std::lock_guard guard(TheHandlers().lock);
  TheHandlers().list.push_back(entry);
  // The token's deleter does not free anything by hand: it removes the entry from the list, and
  // its captured pointer keeps the entry alive until then.
  return {entry.get(), [entry](void*) {
            const std::lock_guard guard(TheHandlers().lock);
            std::erase(TheHandlers().list, entry);
          }};
}

// Shared with the handler, which may still be running on another thread when the capture is gone.
struct LogCapture::Written {
  std::mutex lock;
  std::vector<LogLine> lines;
};

LogCapture::LogCapture() : _written(std::make_shared<Written>()) {
  _handler = Log::AddHandler([written = _written](const LogLine& line) {
    const std::lock_guard guard(written->lock);
    written->lines.push_back(line);
  });
  // Last, so that a line written meanwhile is printed, captured or both, but not lost. The
  // destructor goes the opposite way: printing resumes before the handler is removed.
  ++silenced;
}

LogCapture::~LogCapture() { --silenced; }

std::vector<LogLine> LogCapture::Lines() const {
  const std::lock_guard guard(_written->lock);
  return _written->lines;
}

std::vector<std::string> LogCapture::Texts() const {
  std::vector<std::string> texts;
  for (auto& line : Lines()) texts.push_back(line.text);
  return texts;
}

int LogCapture::Count(LogLevel level) const {
  const auto lines = Lines();
  return static_cast<int>(std::ranges::count(lines, level, &LogLine::level));
}

void LogCapture::Clear() {
  const std::lock_guard guard(_written->lock);
  _written->lines.clear();
}

}  // namespace engine
