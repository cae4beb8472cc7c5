/*
 * Tests that prompts wait for each other, and that the turns behind them pass on properly. The
 * prompt tests collect the dialog items and answer them by hand, which makes the moment of each
 * answer explicit; the last test uses a TurnQueue directly.
 */
#include "flow/requests/prompt_queue.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/streams/waits.h"

namespace flow {
namespace {

using namespace engine;
using app::PromptRequest;
using testing::ElementsAre;

struct PromptQueueTest : testing::Test {
  using Item = foundation::ZerrelPairItem<PromptRequest, int>;

  // Without this call the dialogs have no subscriber, which is the case that Enqueue declines.
  void OpenDialogs() {
    dialogs.Requests.Subscribe(test, [this](const Item& item) { shown.push_back(item); });
  }
  std::vector<std::string> Shown() {
    std::vector<std::string> texts;
    for (const Item& item : shown) texts.push_back(item.GetRequest().Text);
    return texts;
  }
  // The text is passed by value because the coroutine may wait for its turn long after the
  // caller's string is gone.
  static Task<> AskAsync(Owner&, PromptQueue* prompts, std::string text, std::vector<int>* answers) {
    const int answer = co_await prompts->Enqueue(PromptRequest::CreateOneChoice(text, "Yes"));
    answers->push_back(answer);
  }
  void Ask(Owner& who, const std::string& text) { engine::Run(AskAsync(who, &prompts, text, &answers)); }

  Owner test;
  app::DialogService dialogs;
  PromptQueue prompts{dialogs};
  std::vector<Item> shown;
  std::vector<int> answers;
};

TEST_F(PromptQueueTest, AsksOneThingAtATime) {
  OpenDialogs();
  for (const auto* text : {"Leave?", "Delete?"}) Ask(test, text);
  EXPECT_THAT(Shown(), ElementsAre("Leave?"));
  // Answering the first question ends its turn, and the second one appears within this same call.
  shown[0].Publish(PromptRequest::Confirmed);
  EXPECT_THAT(Shown(), ElementsAre("Leave?", "Delete?"));
  shown[1].Publish(PromptRequest::Declined);
  EXPECT_THAT(answers, ElementsAre(PromptRequest::Confirmed, PromptRequest::Declined));
}

TEST_F(PromptQueueTest, DeclinesIfNoWindowCanAsk) {
  LogCapture log;
  Ask(test, "Leave?");
  EXPECT_THAT(answers, ElementsAre(PromptRequest::Declined));
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

// Records whether it got a turn and keeps it, so the test decides when the turn is over.
struct Taker final : Owner {
  ~Taker() { End(); }
  Task<> TakeAsync(TurnQueue* queue) {
    turn = co_await queue->TakeAsync();
    hadTurn = true;
  }
  Turn turn;
  bool hadTurn = false;
};

TEST(TurnQueue, AWaiterThatEndsDoesNotBlockTheOthers) {
  TurnQueue queue;
  Taker first, second, third;
  for (auto* taker : {&first, &second, &third}) engine::Run(taker->TakeAsync(&queue));
  EXPECT_TRUE(first.hadTurn);
  // The second one stops waiting while the first still holds the turn. When that turn is fired
  // below, it must go past the second to the third.
  second.End();
  EXPECT_FALSE(third.hadTurn) << "the first one still has its turn";
  first.turn->Fire();
  EXPECT_FALSE(second.hadTurn);
  EXPECT_TRUE(third.hadTurn);
}

}  // namespace
}  // namespace flow
