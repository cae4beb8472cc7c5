// The visitors that are touching an object. One with several colliders arrives with the first of them and leaves with
// the last.
//
//   if (_touching.Add(receiver, other.Id())) Hurt(*receiver);    // OnTriggerEnter
//   if (auto gone = _touching.Remove(other.Id())) ...            // OnTriggerExit
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

namespace world {

template <class Model>
class TouchList {
 public:
  using Visitor = std::shared_ptr<Model>;

  // Returns whether the visitor is new. `touch` identifies the contact until it ends.
  bool Add(const Visitor& visitor, std::uint64_t touch) {
    const auto present = std::ranges::find(_present, visitor, &Present::visitor);
    if (present == _present.end()) {
      _present.push_back({visitor, {touch}});
      return true;
    }
    present->touches.push_back(touch);
    return false;
  }

  // The visitor that has left with this contact, or null.
  Visitor Remove(std::uint64_t touch) {
    for (auto present = _present.begin(); present != _present.end(); ++present) {
      const auto found = std::ranges::find(present->touches, touch);
      if (found == present->touches.end()) continue;
      present->touches.erase(found);
      if (!present->touches.empty()) return nullptr;
      const Visitor gone = present->visitor;
      _present.erase(present);
      return gone;
    }
    return nullptr;
  }

  bool IsEmpty() const { return _present.empty(); }
  std::vector<Visitor> All() const {
    std::vector<Visitor> all;
    for (const Present& present : _present) all.push_back(present.visitor);
    return all;
  }

 private:
  struct Present {
    Visitor visitor;
    std::vector<std::uint64_t> touches;
  };

  std::vector<Present> _present;  // in the order in which they arrived
};

}  // namespace world
