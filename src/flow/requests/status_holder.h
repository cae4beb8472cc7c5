// Asks the player for a name to save something under.
//
//   edit.Requests.Execute({.IsNew = false, .Text = area.Record.Name});
//   const TextPromptResult answer = co_await edit.Answers.Take(1);
#pragma once

#include <string>

#include "engine/streams/command.h"

namespace flow {

enum class NameChoice { Cancel, Save, SaveCopy };

struct NameRequest {
  bool IsNew = false;  // if so, there is nothing to copy
  std::string Text;
};

struct TextPromptResult {
  NameChoice Choice = NameChoice::Cancel;
  std::string Text;
};

class StatusHolder : public engine::Owner {
 public:
  StatusHolder() {
    Requests.Subscribe(*this, [this](const NameRequest& request) {
      CanCopy.Set(!request.IsNew);
      Text.Set(request.Text);
    });
  }
  ~StatusHolder() { End(); }

  engine::Command<NameRequest> Requests;  // a window shows them
  engine::Command<TextPromptResult> Answers;
  engine::Property<bool> CanCopy;
  engine::Property<std::string> Text;

  void Submit(NameChoice choice) { Answers.Execute({choice, Text.Value()}); }
};

}  // namespace flow
