#include "engine/base/saved_state.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <set>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace engine {
namespace {

// Never destroyed, like the variables below: they are needed until the program exits.
std::vector<SavedState::Part*>& Parts() {
  static auto& parts = *new std::vector<SavedState::Part*>;
  return parts;
}

SavedState::Part* FindChanged() {
  const auto found = std::ranges::find_if(Parts(), &SavedState::Part::HasChanged);
  return found == Parts().end() ? nullptr : *found;
}

// Paths of damaged files, to be set aside before they are replaced.
std::set<std::string>& damaged = *new std::set<std::string>;
bool isFailing = false;
bool isInBackground = false;

// The save that is being written.
struct OnItsWay {
  std::vector<SavedState::Part*> parts;
  std::future<void> done;
};
OnItsWay& onItsWay = *new OnItsWay;

std::string PathOf(const std::string& name) { return Files::DataFolder() + "/" + name; }

}  // namespace

SavedState::Part::Part(double quietSeconds, std::function<void(Contents&)> write)
    : _quietSeconds(quietSeconds), _write(std::move(write)) {
  Parts().push_back(this);
}

SavedState::Part::~Part() {
  Finish();
  if (_hasChanged) Save();
  std::erase(Parts(), this);
}

void SavedState::Part::Touch() {
  _hasChanged = true;
  _dueAt = Clock::RealTime() + _quietSeconds;
}

// A part that fails must not keep the others from being saved.
void SavedState::Collect(Part& part, Contents& files) {
  Contents own;
  try {
    part._write(own);
    own.merge(files);  // `own` is newer, and takes precedence
    files = std::move(own);
  } catch (...) {
    Log::Exception(std::current_exception(), "saving");
  }
  part._hasChanged = false;
}

// Collects the changes and writes them: at once if the caller waits for that, otherwise on a thread.
void SavedState::Begin(bool isAwaited) {
  Contents files;
  std::vector<Part*> written;
  // One at a time, since writing one part may change another.
  while (Part* part = FindChanged()) {
    written.push_back(part);
    Collect(*part, files);
  }
  if (files.empty()) return;
  const auto write = [files = std::move(files)] {
    for (const auto& [name, content] : files) {
      const std::string path = PathOf(name);
      if (!damaged.contains(path)) continue;
      Files::SetAside(path);
      damaged.erase(path);
    }
    Files::WriteTogether(files);
  };
  onItsWay = {std::move(written), std::async(isAwaited ? std::launch::deferred : std::launch::async, write)};
}

// False if the last save failed.
bool SavedState::Finish() {
  if (!onItsWay.done.valid()) return true;
  try {
    onItsWay.done.get();
    isFailing = false;
  } catch (...) {
    Log::Error("cannot save: {}", Describe(std::current_exception()));
    constexpr double NextTry = 10;
    for (Part* part : onItsWay.parts) {
      part->_hasChanged = true;
      part->_dueAt = Clock::RealTime() + NextTry;
    }
    isFailing = true;
  }
  return !isFailing;
}

bool SavedState::Save() {
  Finish();
  Begin(true);
  return Finish();
}

void SavedState::SaveWhatIsDue() {
  if (onItsWay.done.valid() && onItsWay.done.wait_for(std::chrono::seconds(0)) == std::future_status::timeout) return;
  Finish();
  const double now = Clock::RealTime();
  if (std::ranges::none_of(Parts(), [now](const Part* part) { return part->_hasChanged && part->_dueAt <= now; }))
    return;
  Begin(!isInBackground);
  if (!isInBackground) Finish();
}

void SavedState::WriteInBackground(bool isOn) { isInBackground = isOn; }

bool SavedState::IsFailing() { return isFailing; }

bool SavedState::Load(const std::string& name, const std::function<void(const std::string& content)>& read) {
  const std::string path = PathOf(name);
  Finish();
  try {
    Files::FinishWriting();
  } catch (...) {
    Log::Exception(std::current_exception(), "finishing the last save");
  }
  for (const std::string& file : {path, path + ".before"}) {
    if (!Files::Exists(file)) continue;
    try {
      const std::string content = Files::Read(file);
      if (content.empty()) throw FormatError("the file is empty");
      read(content);
      return true;
    } catch (...) {
      Log::Exception(std::current_exception(), "loading " + name);
      Log::Error("cannot load {}: {}", file, Describe(std::current_exception()));
      if (file == path) damaged.insert(path);
    }
  }
  return false;
}

void SavedState::Delete(const std::string& name) {
  const std::string path = PathOf(name);
  Finish();
  Files::FinishWriting();
  damaged.erase(path);
  Files::Delete(path + ".before");
  Files::Delete(path);
}

}  // namespace engine
