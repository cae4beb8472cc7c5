// Things by name, and a stream beside them that tells of each.
//
//   KeyedSubjectRegistry<std::string, Shutter*> shutters;
//   shutters.Subject.Subscribe(*this, [](Shutter* added) { added->Close(); });
//   shutters.Add("iron", &shutter);
//
// Disposing of it forgets the things; who listens goes on to do so.
#pragma once

#include <map>

#include "engine/streams/subject.h"

namespace foundation {

template <class Key, class Value>
class KeyedSubjectRegistry {
 public:
  std::map<Key, Value> Entries;
  engine::Subject<Value> Subject;

  // In place of one that has the same key.
  void Add(const Key& key, const Value& value) {
    Entries.insert_or_assign(key, value);
    Subject.Publish(value);
  }
  void Dispose() { Entries.clear(); }
};

}  // namespace foundation
