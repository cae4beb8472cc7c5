// What somebody builds in an editor, step by step: to go back, and as a draft on the disk, so that it outlives whatever
// ends the program.
//
//   if (const auto draft = history.FindDraft("level")) Open(*draft);   // neither saved nor given up last time
//   history.Begin("level", text);                                      // of what is open now
//   history.Add(text);                                                 // after each step
//   if (const auto before = history.StepBack()) Open(*before);
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/saved/ordered_work.h"
#include "engine/streams/property.h"

namespace app {

class EditHistory {
 public:
  std::optional<std::string> FindDraft(const std::string& name);

  void Begin(const std::string& name, std::string state);
  void Add(std::string state);              // the same as before is no step
  std::optional<std::string> StepBack();    // what is to be shown then
  void MarkSaved(const std::string& name);  // what follows belongs to the draft of this name
  void GiveUp();                            // nobody wants to see it again
  bool HasChanged() const { return !_steps.empty() && _steps.back() != _saved; }  // since it was saved

  engine::Property<bool> CanStepBack;

 private:
  void Keep(std::optional<std::string> draft);  // absent: there is none any more

  std::string _name;
  std::vector<std::string> _steps;
  std::optional<std::string> _saved;  // absent while a draft of last time is gone on with
  bool _isDraft = false;              // what begins next
  std::string _gone;                  // the draft that nobody wants: its file may still be there for a moment
  OrderedWork _disk;
};

}  // namespace app
