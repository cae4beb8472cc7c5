// What somebody builds in an editor, step by step: to go back, and as a draft on the disk, so that it outlives whatever
// ends the program.
//
//   if (const auto level = history.FindDraft("level", &CellArea::Parse)) Open(level);   // of last time
//   history.Begin("level", text);                                                       // of what is open now
//   history.Add(text);                                                                  // after each step
//   if (const auto before = history.StepBack()) Open(CellArea::Parse(*before));
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/streams/property.h"

namespace app {

class EditHistory {
 public:
  // What was neither saved nor given up; null when there is none, or a damaged one. What begins next goes on with it.
  template <class T>
  std::shared_ptr<T> FindDraft(const std::string& name, std::shared_ptr<T> (*parse)(std::string_view)) {
    std::shared_ptr<T> draft;
    _isDraft = ReadDraft(name, [&](const std::string& text) { draft = parse(text); });
    return draft;
  }

  // Who comes back to the same, as from a test play, can still take back what he did before.
  void Begin(const std::string& name, std::string state);
  void Add(std::string state);              // the same as before is no step
  std::optional<std::string> StepBack();    // what is to be shown then
  void MarkSaved(const std::string& name);  // what follows belongs to the draft of this name
  void GiveUp();                            // nobody wants to see it again
  bool HasChanged() const { return !_steps.empty() && _steps.back() != _saved; }  // since it was saved

  engine::Property<bool> CanStepBack;

 private:
  static bool ReadDraft(const std::string& name, const std::function<void(const std::string&)>& take);
  void KeepLast() { Keep(HasChanged() ? std::optional(_steps.back()) : std::nullopt); }
  void Keep(std::optional<std::string> draft);  // absent: there is none any more

  std::string _name;
  std::vector<std::string> _steps;
  std::optional<std::string> _saved;  // absent while a draft of last time is gone on with
  bool _isDraft = false;              // what begins next
};

}  // namespace app
