/*
 * Keeps the steps of an editor in memory and the newest unsaved one in a draft file. Changes reach
 * Keep, which puts the draft into a map shared by all histories and starts a worker job unless one
 * is running. The job writes without holding the lock, so an editor need not wait for a draft to
 * be written. Reading looks into the map before the disk. The lock guards this map, not the
 * members of a history.
 */
#include "app/saved/edit_history.h"

#include <filesystem>
#include <mutex>
#include <utility>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/streams/worker.h"

namespace app {

using engine::Files;

namespace {

using Draft = std::optional<std::string>;  // absent: to be deleted

std::string PathOf(const std::string& name) {
  return Files::DataFolder() + "/drafts/" + Files::SafeName(name) + ".draft";
}

// Drafts that are waiting to be written. Only the newest of each name is kept; a slow disk skips the others.
struct Unwritten {
  std::mutex lock;
  std::map<std::string, Draft> drafts;  // by path
  bool isWriting = false;
};
Unwritten& unwritten = *new Unwritten;  // must exist until the very end of the program

// Catches everything: an exception would end WriteAll with isWriting still set, and no later draft
// would be written.
void Write(const std::string& path, const Draft& draft) {
  try {
    if (!draft) return Files::Delete(path);
    Files::CreateFolder(std::filesystem::path(path).parent_path().string());
    Files::Write(path, *draft);
  } catch (...) {
    engine::Log::Exception(std::current_exception(), "saving a draft");
  }
}

void WriteAll() {
  std::unique_lock guard(unwritten.lock);
  while (!unwritten.drafts.empty()) {
    // These are copies, because Keep may replace the entry while the lock is released.
    const auto [path, draft] = *unwritten.drafts.begin();
    guard.unlock();
    Write(path, draft);
    guard.lock();
    const auto written = unwritten.drafts.find(path);
    // The entry stays during the write, so that Read finds it instead of a half-written file. If
    // "b" arrived while "a" was being written, it remains for the next round.
    if (written->second == draft) unwritten.drafts.erase(written);
  }
  unwritten.isWriting = false;
}

Draft Read(const std::string& path) {
  const std::lock_guard guard(unwritten.lock);
  const auto found = unwritten.drafts.find(path);
  // An absent draft found here is a deletion still to be done, so the file does not count even if
  // it exists.
  if (found != unwritten.drafts.end()) return found->second;
  return Files::Exists(path) ? Draft(Files::Read(path)) : std::nullopt;
}

}  // namespace

bool EditHistory::ReadDraft(const std::string& name, const std::function<void(const std::string&)>& take) {
  try {
    const Draft draft = Read(PathOf(name));
    // An exception from the parser ends up in the handler below, so a damaged draft counts as
    // none.
    if (draft) take(*draft);
    return draft.has_value();
  } catch (...) {
    engine::Log::Exception(std::current_exception(), "reading the last draft");
    return false;
  }
}

void EditHistory::Begin(const std::string& name, std::string state) {
  _name = name;
  _ids.clear();
  _saved.reset();
  // Without a saved state HasChanged is true, so a continued draft is kept. The flag holds for one
  // Begin.
  if (!std::exchange(_isDraft, false)) _saved = state;
  if (_steps.empty() || _steps.back() != state) _steps = {std::move(state)};
  CanStepBack.Set(_steps.size() > 1);
}

void EditHistory::Add(std::string state) {
  constexpr std::size_t MaxSteps = 100;
  if (!_steps.empty() && _steps.back() == state) return;
  // With 100 steps, at most 99 can be undone.
  if (_steps.size() == MaxSteps) _steps.erase(_steps.begin());
  _steps.push_back(std::move(state));
  CanStepBack.Set(_steps.size() > 1);
  KeepLast();
}

std::optional<std::string> EditHistory::StepBack() {
  if (_steps.size() < 2) return std::nullopt;
  _steps.pop_back();
  CanStepBack.Set(_steps.size() > 1);
  KeepLast();
  return _steps.back();
}

void EditHistory::MarkSaved(const std::string& name, std::string step, Ids ids) {
  // Must come before the name changes, or the draft under the old name would be found by the next
  // run.
  Keep(_name, std::nullopt);
  _name = name;
  _ids = std::move(ids);
  _saved = std::move(step);
  KeepLast();
}

void EditHistory::KeepLast() {
  if (!HasChanged()) return Keep(_name, std::nullopt);
  std::string draft = _steps.back();
  for (const auto& [id, other] : _ids) {
    // Goes on behind the inserted id: replacing "map" by "my map" would otherwise find the same
    // "map" forever.
    for (std::size_t at = 0; (at = draft.find(id, at)) != draft.npos; at += other.size()) {
      draft.replace(at, id.size(), other);
    }
  }
  Keep(_name, std::move(draft));
}

void EditHistory::GiveUp() {
  // An absent draft also replaces one that is still waiting to be written.
  Keep(_name, std::nullopt);
  _isDraft = false;
  _steps.clear();
  CanStepBack.Set(false);
}

void EditHistory::Keep(const std::string& name, std::optional<std::string> draft) {
  if (name.empty()) return;
  const std::lock_guard guard(unwritten.lock);
  unwritten.drafts[PathOf(name)] = std::move(draft);
  if (!std::exchange(unwritten.isWriting, true)) engine::Run(engine::OnWorker(&WriteAll));
}

}  // namespace app
