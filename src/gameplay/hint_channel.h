// The character's hints, as codes of the pictures that StatusBubble shows over its head. The newest hint is shown; when
// it ends, the previous one returns.
//
//   body->Hints.Add(_whileNear, 100);   // for as long as the scope lives
//   body->Hints.ShowFor(7);             // for a moment
#pragma once

#include <vector>

#include "engine/streams/cancellation.h"
#include "engine/streams/subject.h"

namespace gameplay {

class HintChannel {
 public:
  HintChannel() = default;
  HintChannel(const HintChannel&) = delete;
  ~HintChannel() { _gone.Cancel(); }

  float Duration = 2;  // of ShowFor, in seconds

  const engine::Stream<int>& Codes() const { return _codes; }  // 0: nothing; later changes only

  void Add(engine::Owner& owner, int code);
  void ShowFor(int code);

 private:
  struct Entry {
    int id, code;
  };

  int Insert(int code);
  void Remove(int id);

  std::vector<Entry> _entries;
  int _lastId = 0;
  engine::Subject<int> _codes;
  engine::Cancellation _gone;  // for owners that outlive the channel
  engine::Owner _moments;
};

}  // namespace gameplay
