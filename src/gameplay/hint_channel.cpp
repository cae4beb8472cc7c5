/*
 * Keeps hints in the order they came and publishes the last one's code whenever one is added or
 * removed.
 */
#include "gameplay/hint_channel.h"

#include "engine/streams/timer.h"

namespace gameplay {

void HintChannel::Add(engine::Owner& owner, int code) {
  owner.WhenEnded([this, gone = _gone, id = Insert(code)] {
    if (!gone.IsCancelled()) Remove(id);
  });
}

void HintChannel::ShowFor(int code) {
  engine::Timer(Duration).Subscribe(_moments, [this, id = Insert(code)] { Remove(id); });
}

int HintChannel::Insert(int code) {
  _entries.push_back({++_lastId, code});
  _codes.Publish(code);
  return _lastId;
}

void HintChannel::Remove(int id) {
  // By id, not by code: two hints may share a code, and one that ends must not take the other
  // along.
  std::erase_if(_entries, [id](const Entry& entry) { return entry.id == id; });
  _codes.Publish(_entries.empty() ? 0 : _entries.back().code);
}

}  // namespace gameplay
