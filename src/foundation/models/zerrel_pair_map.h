// Requests that another part of the program answers: a window asks for a choice, a dialog shows it.
//
//   ZerrelPairMap<Prompt, int> prompts;
//   const int answer = co_await prompts.Add({"Leave?"});                           // the caller
//
//   prompts.Subscribe(*this, [this](ZerrelPairItem<Prompt, int> item) { ... });    // the dialog answers, now or later
//   item.Publish(2);
//   item.Complete();
//
// Items are handles to the request. Answers without a subscriber are kept for the next one.
#pragma once

#include <deque>

#include "engine/streams/cancellation.h"
#include "engine/streams/subject.h"

namespace foundation {

template <class Request, class Answer>
class ZerrelPairItem : public engine::Stream<Answer> {
 public:
  ZerrelPairItem() = default;  // refers to no request
  explicit ZerrelPairItem(Request request) : engine::Stream<Answer>(engine::AnyStream(new Core(std::move(request)))) {}

  const Request& GetRequest() const { return GetCore().request; }
  // A subscriber has unsubscribed; there may be none left.
  bool IsCancelled() const { return GetCore().cancellation.IsCancelled(); }

  void Publish(const Answer& answer = Answer()) const { GetCore().PublishOrKeep(answer); }
  void Complete() const { GetCore().Finish(); }
  void Fail(const std::exception_ptr& error) const { GetCore().Finish(error); }

 private:
  struct Core final : engine::Source {
    explicit Core(Request r) : request(std::move(r)) {}

    void PublishOrKeep(const Answer& answer) {
      if (HasSubscribers()) {
        Publish(&answer);
      } else {
        waiting.push_back(answer);
      }
    }
    void Connect(engine::Slot& slot) override {
      slot.WhenEnded([c = cancellation] { c.Cancel(); });
      while (!HasSubscribers() && !waiting.empty() && !slot.HasEnded()) {
        const Answer answer = std::move(waiting.front());
        waiting.pop_front();
        slot.OnNext(&answer);
      }
      if (!slot.HasEnded()) Source::Connect(slot);
    }

    Request request;
    engine::Cancellation cancellation;
    std::deque<Answer> waiting;
  };

  Core& GetCore() const { return static_cast<Core&>(*this->GetFeed()); }
};

template <class Request, class Answer>
class ZerrelPairMap : public engine::Subject<ZerrelPairItem<Request, Answer>> {
 public:
  // Subscribers get the item before this returns.
  ZerrelPairItem<Request, Answer> Add(Request request = Request()) {
    const ZerrelPairItem<Request, Answer> item(std::move(request));
    this->Publish(item);
    return item;
  }
};

}  // namespace foundation
