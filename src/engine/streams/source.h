// The untyped core of streams: subscribers, publishers and the operators between them. Values travel as `const void*`;
// only the two ends know their type (stream.h). This header is needed only to write new operators.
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

  // The last notification: the slot ends, then receives it. Later ones are ignored.
  void Complete();
  void Fail(const std::exception_ptr& error);

  // `life`, which feeds this slot, ends with it.
  void Own(Life& life);
  template <class F>
  void WhenEnded(F action) {
    Own(*new EndAction<F>(std::move(action)));
  }

  // Increases with each subscription to any source; 0 before the first.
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

// What a stream refers to: something that can connect a subscriber.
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

// An untyped stream. It is a handle, as cheap to copy as a pointer; an empty one never emits. Stream<T> gives its
// operators their types.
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

  void Subscribe(Owner& owner, Slot* slot) const;  // takes ownership of the slot
  void Connect(Slot& slot) const;

  // Sets `target`, the feed of a property, to each of this stream's values. `isHeld`: also forwards the end.
  void WriteTo(const AnyStream& target, void (*set)(Feed&, const void*), bool isHeld, Owner& owner) const;

  AnyStream Through(Step* model) const;  // takes ownership of the model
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

  // Reaches the slots that are subscribed at the start and have not ended by their turn, in order of subscription.
  void Publish(const void* value);
  void PublishGuarded(const void* value, std::string_view what);  // the same, but logs exceptions
  // The same, but stops as soon as a newer value is published, so that no subscriber is left with the old one.
  void PublishLatest(const void* value);
  // Completes or, given an error, fails: now for all subscribers, and at once for later ones. If subscribers throw, the
  // others are still notified, and the first exception is rethrown.
  void Finish(const std::exception_ptr& error = nullptr);
  void Drop();                    // drops its subscribers without notifying them
  void Drop(std::uint32_t slot);  // the same for the one with this number, if any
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

// A slot that feeds another one and ends with it.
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
  // Where a step passes its value on. An exception thrown before that is the step's own failure and ends the stream;
  // one thrown afterwards comes from a subscriber and goes to the publisher.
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

// A stream that makes each subscription by calling `connect(slot)`.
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
