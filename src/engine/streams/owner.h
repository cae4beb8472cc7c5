// Nothing outlives its owner. Every subscription, task, timer and tween has an owner; once that ends, the callback
// never runs again. Components and services are owners; a Scope is one that ends earlier.
//
//   class Door : public Owner {
//     void Open() {
//       _steps.Clear();                                        // ends what was started under it
//       key.Used.Subscribe(_steps, [this](int) { Close(); });
//     }
//     Scope _steps{*this};
//   };
//
// If callbacks use the members of a class, call End() before these are destroyed, such as first in its destructor. The
// container and the object model do that for services and components.
//
// With assertions (the presets dev and sanitize), this is checked, and also that owners stay on the main thread.
#pragma once

#include <cassert>
#include <concepts>
#include <utility>

namespace engine {

// A node of a ring; alone at first.
class Link {
 public:
  Link() = default;
  Link(const Link&) = delete;
  Link& operator=(const Link&) = delete;
  ~Link() { Leave(); }

  bool IsAlone() const { return _next == this; }
  Link* Next() const { return _next; }
  Link* Previous() const { return _previous; }
  void Leave() {
    _previous->_next = _next;
    _next->_previous = _previous;
    _previous = _next = this;
  }
  void JoinBefore(Link& place) {
    Leave();
    _previous = place._previous;
    _next = &place;
    _previous->_next = place._previous = this;
  }

 private:
  Link* _previous = this;
  Link* _next = this;
};

class Life;

// Placed on the stack around every callback. Ended lives are freed when the outermost one is destroyed, so that a
// callback may end itself, its source or its owner.
class Running {
 public:
  Running() { ++_depth; }
  ~Running() {
    if (_depth == 1) EmptyBin();
    --_depth;
  }
  Running(const Running&) = delete;

  static void FreeLater(Life& life);

 private:
  static void EmptyBin();

  static inline int _depth = 0;
  static inline Link _bin;
};

// Something that an owner ends: a subscription, a task, a timer, a scope.
class Life : public Link {
 public:
  virtual ~Life() = default;

  bool HasEnded() const { return _hasEnded; }
  void End() {  // *this may be deleted afterwards
    if (std::exchange(_hasEnded, true)) return;
    const Running running;
    Leave();
    OnEnd();
  }

 protected:
  // Cuts all links to others. An object on the heap then passes itself to Running::FreeLater.
  virtual void OnEnd() = 0;

 private:
  bool _hasEnded = false;
};

// Runs an action when it ends.
template <class F>
class EndAction final : public Life {
 public:
  explicit EndAction(F action) : _action(std::move(action)) {}

 private:
  void OnEnd() override {
    Running::FreeLater(*this);
    _action();
  }

  F _action;
};

class Owner {
 public:
  Owner() = default;
  Owner(const Owner&) {}  // a copy owns nothing yet
  Owner& operator=(const Owner&) { return *this; }
  ~Owner() {
    assert((_hasEnded || !_hasMembersAtStake) && "a class with callbacks must call End() first in its destructor");
    End();
  }

  // Ends everything that this owner has, in the order in which it was added. More can be added afterwards.
  void Clear();
  // The same for good: anything added later ends at once.
  void End();
  bool HasEnded() const { return _hasEnded; }

  void Add(Life& life);
  // Runs `action` once, when this owner is cleared or ends.
  template <class F>
  void WhenEnded(F action) {
    Add(*new EndAction<F>(std::move(action)));
  }

 private:
  template <std::derived_from<Owner> T>
  friend Owner& AsOwner(T& owner);

  Link _lives;
  bool _hasEnded = false;
#ifndef NDEBUG
  bool _hasMembersAtStake = false;
#endif
};

// An owner that ends with another one, or earlier.
class Scope final : public Owner, private Life {
 public:
  explicit Scope(Owner& parent) { parent.Add(*this); }
  ~Scope() override { Owner::End(); }

  using Owner::Clear;
  using Owner::End;
  using Owner::HasEnded;

 private:
  void OnEnd() override { Owner::End(); }
};

// Code that runs callbacks for an owner gets it through this function, which notes that they may use members of a
// derived class. Those are destroyed before ~Owner runs.
template <std::derived_from<Owner> T>
Owner& AsOwner(T& owner) {
#ifndef NDEBUG
  if (!std::same_as<T, Owner> && !std::same_as<T, Scope>) static_cast<Owner&>(owner)._hasMembersAtStake = true;
#endif
  return owner;
}

}  // namespace engine
