/*
 * Queues prompts, so that the next one appears after the current one is answered.
 */
#include "flow/requests/prompt_queue.h"

#include "engine/base/log.h"
#include "engine/streams/waits.h"

namespace flow {

using app::PromptRequest;

engine::Task<int> PromptQueue::Enqueue(PromptRequest request) {
  // Keeping the turn until the coroutine ends holds back the next caller.
  const Turn turn = co_await _turns.TakeAsync();
  if (!_dialogs.Requests.HasSubscribers()) {
    engine::Log::Error("this scene has no window to ask \"{}\"", request.Text);
    co_return PromptRequest::Declined;
  }
  const int answer = co_await _dialogs.Ask(request).Take(1);
  co_return answer;
}

}  // namespace flow
