#include "engine/base/saved_state.h"

#include <algorithm>
#include <set>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace engine {
namespace {

std::vector<SavedState::Part*>& Parts() {
  static auto& parts = *new std::vector<SavedState::Part*>;  // there until the very end of the program
  return parts;
}

SavedState::Part* FindChanged() {
  const auto found = std::ranges::find_if(Parts(), &SavedState::Part::HasChanged);
  return found == Parts().end() ? nullptr : *found;
}

std::set<std::string> damaged;  // paths of files that nothing may replace before they are set aside
bool isFailing = false;

std::string PathOf(const std::string& name) { return Files::DataFolder() + "/" + name; }

}  // namespace

SavedState::Part::Part(double quietSeconds, std::function<void(Contents&)> write)
    : _quietSeconds(quietSeconds), _write(std::move(write)) {
  Parts().push_back(this);
}

SavedState::Part::~Part() {
  if (_hasChanged) Save();
  std::erase(Parts(), this);
}

void SavedState::Part::Touch() {
  _hasChanged = true;
  _dueAt = Clock::RealTime() + _quietSeconds;
}

// One that cannot be put into words must not keep the others from being saved.
void SavedState::Collect(Part& part, Contents& files) {
  Contents own;
  try {
    part._write(own);
    own.merge(files);  // what was written first is older
    files = std::move(own);
  } catch (...) {
    Log::Exception(std::current_exception(), "saving");
  }
  part._hasChanged = false;
}

bool SavedState::Save() {
  Contents files;
  std::vector<Part*> written;
  // One after the other, for writing one may change another: energy has grown, and a reminder with it.
  while (Part* part = FindChanged()) {
    written.push_back(part);
    Collect(*part, files);
  }
  if (files.empty()) return true;
  try {
    for (const auto& [name, content] : files) {
      const std::string path = PathOf(name);
      if (!damaged.contains(path)) continue;
      Files::SetAside(path);
      damaged.erase(path);
    }
    Files::WriteTogether(files);
    isFailing = false;
  } catch (...) {
    Log::Error("cannot save: {}", Describe(std::current_exception()));
    constexpr double NextTry = 10;
    for (Part* part : written) {
      part->_hasChanged = true;
      part->_dueAt = Clock::RealTime() + NextTry;
    }
    isFailing = true;
  }
  return !isFailing;
}

void SavedState::SaveWhatIsDue() {
  const double now = Clock::RealTime();
  if (std::ranges::any_of(Parts(), [now](const Part* part) { return part->_hasChanged && part->_dueAt <= now; }))
    Save();
}

bool SavedState::IsFailing() { return isFailing; }

bool SavedState::Load(const std::string& name, const std::function<void(const std::string& content)>& read) {
  const std::string path = PathOf(name);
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
  Files::FinishWriting();
  damaged.erase(path);
  Files::Delete(path + ".before");
  Files::Delete(path);
}

}  // namespace engine
