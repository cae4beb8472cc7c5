// A place that several owners compete for, such as the target of the pointer at the screen's edge. The first one has
// it, unless another is added in front. When it leaves, the next one follows.
//
//   KeyedHandlerHandle marker{*this, host.Markers};          // leaves the list with its owner
//   marker.Add(exit);
//   host.Markers.Current().Subscribe(*this, [this](Ref<Transform> target) { ... });   // null when the list is empty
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

// One owner's place in a list, which must outlive it.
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
  void Remove() { _list.Remove(*this); }  // everything it has added

 private:
  KeyedHandlerList& _list;
  engine::Scope _life;
};

// What a level's mechanics request from the screen.
struct KeyedHandlerHost {
  foundation::ZerrelPairMap<engine::Unit, engine::Unit> Effects;  // answered once the shutter is closed
  engine::Subject<std::pair<int, bool>> LoopingEffects;           // its code, and whether it is on
  KeyedHandlerList Markers;
};

}  // namespace ui
