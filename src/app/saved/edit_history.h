// The steps taken in an editor: to undo them, and to keep a draft on disk that outlives the program, however it ends.
//
//   if (const auto level = history.FindDraft("level", &CellArea::Parse)) Open(level);   // from the last run
//   history.Begin("level", text);                                                       // what is open now
//   history.Add(text);                                                                  // after each step
//   if (const auto before = history.StepBack()) Open(CellArea::Parse(*before));
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/streams/property.h"

namespace app {

class EditHistory {
 public:
  // The draft that was neither saved nor discarded; null if there is none or it is damaged. The next Begin continues
  // it.
  template <class T>
  std::shared_ptr<T> FindDraft(const std::string& name, std::shared_ptr<T> (*parse)(std::string_view)) {
    std::shared_ptr<T> draft;
    _isDraft = ReadDraft(name, [&](const std::string& text) { draft = parse(text); });
    return draft;
  }

  // If the state is still the same, as after a test play, the earlier steps can still be undone.
  void Begin(const std::string& name, std::string state);
  void Add(std::string state);            // does nothing if the state is the same
  std::optional<std::string> StepBack();  // the state to show, if there is a step to undo
  std::string LastStep() const { return _steps.empty() ? "" : _steps.back(); }
  using Ids = std::map<std::string, std::string>;  // new ones by old ones: GUIDs, as they may be anywhere in a draft
  // Later changes go to the draft of this name, with these ids. `step` was the last one when saving began; there may be
  // newer ones.
  void MarkSaved(const std::string& name, std::string step, Ids ids = {});
  void GiveUp();                                                                  // discards the draft and all steps
  static void Keep(const std::string& name, std::optional<std::string> draft);    // absent: discards the draft
  bool HasChanged() const { return !_steps.empty() && _steps.back() != _saved; }  // since it was saved

  engine::Property<bool> CanStepBack;

 private:
  static bool ReadDraft(const std::string& name, const std::function<void(const std::string&)>& take);
  void KeepLast();

  std::string _name;
  Ids _ids;  // for the draft; the steps have the old ones
  std::vector<std::string> _steps;
  std::optional<std::string> _saved;  // absent while a draft of the last run is being continued
  bool _isDraft = false;              // FindDraft has found one, which the next Begin continues
};

}  // namespace app
