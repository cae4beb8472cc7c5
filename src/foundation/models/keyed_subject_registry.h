// A registry of values by key, with a stream that announces each new one.
//
//   KeyedSubjectRegistry<std::string, Shutter*> shutters;
//   shutters.Subject.Subscribe(*this, [](Shutter* added) { added->Close(); });
//   shutters.Add("iron", &shutter);
//
// Dispose removes the values but keeps the subscribers.
#pragma once

#include <map>

#include "engine/streams/subject.h"

namespace foundation {

template <class Key, class Value>
class KeyedSubjectRegistry {
 public:
  std::map<Key, Value> Entries;
  engine::Subject<Value> Subject;

  // Replaces an entry with the same key.
  void Add(const Key& key, const Value& value) {
    Entries.insert_or_assign(key, value);
    Subject.Publish(value);
  }
  void Dispose() { Entries.clear(); }
};

}  // namespace foundation
