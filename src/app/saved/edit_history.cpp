#include "app/saved/edit_history.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <utility>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/streams/worker.h"

namespace app {

using engine::Files;

static std::string PathOf(const std::string& name) {
  return Files::DataFolder() + "/drafts/" + Files::SafeName(name) + ".draft";
}

// On their way to the disk. Only the newest of each name counts: a slow disk gets those between never.
struct EditHistory::Drafts {
  std::mutex lock;
  std::map<std::string, std::optional<std::string>> newest;  // by path
  bool isWriting = false;

  void WriteAll() {
    while (true) {
      decltype(newest)::node_type next;
      {
        const std::lock_guard guard(lock);
        isWriting = !newest.empty();
        if (!isWriting) return;
        next = newest.extract(newest.begin());
      }
      try {
        Write(next.key(), next.mapped());
      } catch (...) {
        engine::Log::Exception(std::current_exception(), "keeping a draft");
      }
    }
  }
  static void Write(const std::string& path, const std::optional<std::string>& draft) {
    if (!draft) return Files::Delete(path);
    Files::CreateFolder(std::filesystem::path(path).parent_path().string());
    Files::Write(path, *draft);
  }
};

EditHistory::EditHistory() : _unwritten(std::make_shared<Drafts>()) {}

bool EditHistory::ReadDraft(const std::string& name, const std::function<void(const std::string&)>& take) const {
  if (name == _gone) return false;
  try {
    const std::string path = PathOf(name);
    if (!Files::Exists(path)) return false;
    take(Files::Read(path));
    return true;
  } catch (...) {
    engine::Log::Exception(std::current_exception(), "the draft of last time");
    return false;
  }
}

void EditHistory::Begin(const std::string& name, std::string state) {
  _name = name;
  _saved.reset();
  if (!std::exchange(_isDraft, false)) _saved = state;
  _steps = {std::move(state)};
  CanStepBack.Set(false);
}

void EditHistory::Add(std::string state) {
  constexpr std::size_t Longest = 100;
  if (!_steps.empty() && _steps.back() == state) return;
  if (_steps.size() == Longest) _steps.erase(_steps.begin());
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

void EditHistory::MarkSaved(const std::string& name) {
  Keep(std::nullopt);
  _name = name;
  if (!_steps.empty()) _saved = _steps.back();
}

void EditHistory::GiveUp() {
  Keep(std::nullopt);
  _isDraft = false;
  _steps.clear();
  CanStepBack.Set(false);
}

void EditHistory::Keep(std::optional<std::string> draft) {
  if (_name.empty()) return;
  _gone = draft ? "" : _name;
  const std::lock_guard guard(_unwritten->lock);
  _unwritten->newest[PathOf(_name)] = std::move(draft);
  if (!std::exchange(_unwritten->isWriting, true)) {
    engine::Run(engine::OnWorker([drafts = _unwritten] { drafts->WriteAll(); }));
  }
}

}  // namespace app
