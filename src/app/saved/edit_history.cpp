#include "app/saved/edit_history.h"

#include <utility>

#include "engine/base/files.h"
#include "engine/base/log.h"

namespace app {

using engine::Files;

static std::string PathOf(const std::string& name) {
  const std::string folder = Files::DataFolder() + "/drafts";
  Files::CreateFolder(folder);
  return folder + "/" + Files::SafeName(name) + ".draft";
}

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
  _steps.clear();
  CanStepBack.Set(false);
}

void EditHistory::Keep(std::optional<std::string> draft) {
  if (_name.empty()) return;
  _gone = draft ? "" : _name;
  engine::Run(_disk.Do(
      [path = PathOf(_name), draft = std::move(draft)] { draft ? Files::Write(path, *draft) : Files::Delete(path); }));
}

}  // namespace app
