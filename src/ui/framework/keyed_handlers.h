// One place that several owners want to fill, such as what the pointer at the screen's edge leads to: who came first
// has it, unless somebody steps in front. The next one follows when he goes.
//
//   KeyedHandlerHandle marker{*this, host.Markers};          // leaves the list with its owner
//   marker.Add(exit);
//   host.Markers.Current().Subscribe(*this, [this](Ref<Transform> target) { ... });   // absent when nobody wants it
#pragma once

#include <utility>

#include "engine/objects/transform.h"
#include "engine/streams/observable_list.h"
#include "engine/streams/property.h"
#include "foundation/models/zerrel_pair_map.h"

namespace ui {

class KeyedHandlerHandle;

class KeyedHandlerList {
 public:
  using Value = engine::Ref<engine::Transform>;

  const engine::ReadOnlyProperty<Value>& Current() const { return _current; }

 private:
  friend class KeyedHandlerHandle;

  void Add(const KeyedHandlerHandle& key, Value value, bool isAtFront) {
    _pairs.insert(isAtFront ? _pairs.begin() : _pairs.end(), {&key, value});
    Update();
  }
  void Remove(const KeyedHandlerHandle& key) {
    std::erase_if(_pairs, [&](const auto& pair) { return pair.first == &key; });
    Update();
  }
  void Update() { _current.Set(_pairs.empty() ? nullptr : _pairs.front().second); }

  std::vector<std::pair<const KeyedHandlerHandle*, Value>> _pairs;
  engine::Property<Value> _current;
};

// One owner's place in a list. The list must live longer.
class KeyedHandlerHandle {
 public:
  KeyedHandlerHandle(engine::Owner& owner, KeyedHandlerList& list) : _list(list), _life(owner) {
    _life.WhenEnded([this] { Remove(); });
  }

  void Add(KeyedHandlerList::Value value, bool isAtFront = false) {
    if (!_life.HasEnded()) _list.Add(*this, value, isAtFront);
  }
  bool Contains(KeyedHandlerList::Value value) const {
    return std::ranges::count(_list._pairs, std::pair(this, value)) > 0;
  }
  void Remove() { _list.Remove(*this); }  // all that it has added

 private:
  KeyedHandlerList& _list;
  engine::Scope _life;
};

// What mechanics of a level ask of the screen.
struct KeyedHandlerHost {
  foundation::ZerrelPairMap<engine::Unit, engine::Unit> Effects;  // answered when the effect has passed
  engine::Subject<std::pair<int, bool>> LoopingEffects;           // the code of one, on or off
  KeyedHandlerList Markers;
};

}  // namespace ui
