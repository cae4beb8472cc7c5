// The untyped middle of every stream: who subscribes, who publishes, and what stands between. Values travel as
// `const void*`; only the two ends know their type (stream.h). Game code never needs this header by name; whoever
// writes a new operator does.
#pragma once

#include <cstdint>
#include <exception>
#include <string_view>

#include "engine/streams/owner.h"

namespace engine {

struct Place {  // in a source's ring of subscribers
  Place* before = this;
  Place* after = this;
};

// One subscriber.
class Slot : public Life, public Place {
 public:
  virtual void OnNext(const void* value) = 0;

  // The last notice: the slot ends, then hears it. Later ones are ignored.
  void Complete();
  void Fail(const std::exception_ptr& error);

  // What feeds this slot ends with it.
  void Own(Life& life);
  template <class F>
  void WhenEnded(F action) {
    Own(*new EndAction<F>(std::move(action)));
  }

  // Counts up with each subscription to any source; 0 before it has one.
  std::uint32_t Number() const { return _number; }

 protected:
  virtual void OnCompleted() {}
  virtual void OnError(const std::exception_ptr& error) { std::rethrow_exception(error); }
  void OnEnd() override;

  Link _feeders;

 private:
  friend class Source;

  std::uint32_t _number = 0;
};

// What a stream stands for: something that can connect a subscriber.
class Feed {
 public:
  virtual void Connect(Slot& slot) = 0;

 protected:
  virtual ~Feed() = default;

 private:
  friend class AnyStream;
  int _holders = 0;
};

class Step;
struct Duration;
class HeldBack;

// A stream whose type is known elsewhere. It is a handle, as cheap to copy as a pointer; one made from nothing never
// emits. Stream<T> gives its operators their types.
class AnyStream {
 public:
  AnyStream() = default;
  explicit AnyStream(Feed* feed) : _feed(feed) { Hold(); }
  AnyStream(const AnyStream& other) : _feed(other._feed) { Hold(); }
  AnyStream(AnyStream&& other) noexcept : _feed(std::exchange(other._feed, nullptr)) {}
  AnyStream& operator=(AnyStream other) noexcept {
    std::swap(_feed, other._feed);
    return *this;
  }
  ~AnyStream() {
    if (_feed && --_feed->_holders == 0) delete _feed;
  }

  void Subscribe(Owner& owner, Slot* slot) const;  // takes the slot over
  void Connect(Slot& slot) const;

  // Sets `target`, the feed of a property, to each of this stream's values. `isHeld`: passes the end on, too.
  void WriteTo(const AnyStream& target, void (*set)(Feed&, const void*), bool isHeld, Owner& owner) const;

  AnyStream Through(Step* model) const;  // takes the model over
  AnyStream WithoutReplay() const;       // of a source's own stream only
  AnyStream Guarded() const;
  AnyStream Take(int count) const;
  AnyStream Skip(int count) const;
  AnyStream TakeUntil(const AnyStream& end) const;
  AnyStream Retry() const;
  AnyStream SwitchLatest() const;  // of a stream of AnyStream
  AnyStream Throttle(Duration quiet, HeldBack* (*makeStore)()) const;
  AnyStream Sample(Duration period, HeldBack* (*makeStore)()) const;
  AnyStream Delay(Duration delay, HeldBack* (*makeStore)()) const;

  Feed* GetFeed() const { return _feed; }

 private:
  void Hold() const {
    if (_feed) ++_feed->_holders;
  }

  Feed* _feed = nullptr;
};

// A feed that publishes by itself: the core of subjects and properties.
class Source : public Feed {
 public:
  ~Source() override { Drop(); }

  void Connect(Slot& slot) override;
  void ConnectWithoutReplay(Slot& slot);

  // Reaches, in the order of subscription, those who are there when it starts and have not ended when their turn comes.
  void Publish(const void* value);
  void PublishGuarded(const void* value, std::string_view what);  // the same; what they throw is logged
  // The same, but stops as soon as a newer value has gone out, so that nobody ends on the old one.
  void PublishLatest(const void* value);
  // Completes or, with an error, fails: now for all who are there, at once for all who come later. If subscribers
  // throw, everybody still hears it, and the first error leaves the call.
  void Finish(const std::exception_ptr& error = nullptr);
  void Drop();                    // forgets its subscribers without a word
  void Drop(std::uint32_t slot);  // the same for the one with this number, if it is there
  void Dispose();                 // the same, and any later use throws

  bool IsOpen() const { return _state == State::Open; }
  bool HasSubscribers() const { return _slots.after != &_slots; }

 protected:
  virtual void Replay(Slot&) {}  // what a new subscriber gets first

 private:
  enum class State : std::uint8_t { Open, Completed, Failed, Disposed };

  void ThrowIfDisposed() const;
  void Join(Slot& slot);
  template <class F>
  void ForEachNow(F call);

  Place _slots;
  std::uint32_t _round = 0;
  State _state = State::Open;
  std::exception_ptr _error;
};

// A slot that serves another one and ends with it.
class Relay : public Slot {
 public:
  void Serve(Slot& target) {
    _target = &target;
    target.Own(*this);
  }
  void OnNext(const void* value) override {
    if (!_target->HasEnded()) _target->OnNext(value);
  }

 protected:
  void OnCompleted() override { _target->Complete(); }
  void OnError(const std::exception_ptr& error) override { _target->Fail(error); }

  Slot* _target = nullptr;
};

// An operator with one source. The stream keeps a model; each subscription gets a fresh copy with its own state.
class Step : public Relay {
 public:
  // Where a step's function hands its value on. What is thrown before that is the function's own failure and ends the
  // stream; what is thrown behind it belongs to a subscriber and goes to the publisher.
  class Output {
   public:
    explicit Output(Slot& target) : _target(target) {}
    void Next(const void* value) {
      _hasPassed = true;
      if (!_target.HasEnded()) _target.OnNext(value);
    }

   private:
    friend class Step;
    Slot& _target;
    bool _hasPassed = false;
  };

  virtual Step* Fresh() const = 0;
  void OnNext(const void* value) final;

 protected:
  virtual void Handle(const void* value, Output& output) = 0;
};

// A stream whose every subscription is made by `connect(slot)`.
template <class F>
AnyStream MakeStream(F connect) {
  struct Made final : Feed {
    explicit Made(F f) : connect(std::move(f)) {}
    void Connect(Slot& slot) override { connect(slot); }
    F connect;
  };
  return AnyStream(new Made(std::move(connect)));
}

}  // namespace engine
