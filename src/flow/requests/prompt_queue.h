// Asks the player one thing at a time.
//
//   if (co_await prompts.Enqueue(request) == PromptRequest::Confirmed) ...
#pragma once

#include "app/requests.h"
#include "flow/turn_queue.h"

namespace flow {

class PromptQueue : public engine::Owner {
 public:
  explicit PromptQueue(app::DialogService& dialogs) : _dialogs(dialogs) {}
  ~PromptQueue() { End(); }

  engine::Task<int> Enqueue(app::PromptRequest request);  // the answer: one of the codes of PromptRequest

 private:
  app::DialogService& _dialogs;
  TurnQueue _turns;
};

}  // namespace flow
