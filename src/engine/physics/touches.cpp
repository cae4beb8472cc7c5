/*
 * Counts the places in which each pair of colliders touches and turns the changes into enter and
 * exit messages. Begin() and End() only adjust the counts and note the pair in _changed; Settle()
 * compares the outcome with what handlers have been told and fills _queue, which Deliver() works
 * off. Leave() ends a collider's touches directly, whatever their counts. Map, lists and queue
 * share one Touch, so its flags also decide about messages that are already waiting.
 */
#include "engine/physics/touches.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"

namespace engine {

Touches::Side::Side(Collider& c) : collider(c), object(c.GetObject()) {
  if (c._carrier && &c._carrier->GetObject() != &c.GetObject()) carrier = c._carrier->GetObject();
}

std::uint64_t Touches::KeyOf(const Collider& a, const Collider& b) {
  // Numbers 3 and 7 give 7 * 2^32 + 3 in either order.
  const std::uint64_t low = Min(a._number, b._number), high = Max(a._number, b._number);
  return high << 32 | low;
}

bool Touches::Has(const Collider& a, const Collider& b) {
  const auto& few = a._touching.size() < b._touching.size() ? a._touching : b._touching;
  return std::ranges::find(few, KeyOf(a, b)) != few.end();
}

void Touches::Begin(Collider& a, Collider& b, const std::vector<ContactPoint>& points) {
  const auto key = KeyOf(a, b);
  auto& touch = _touches[key];
  if (!touch) {
    touch = std::make_shared<Touch>(
        Touch{key, ++_lastId, Side(a), Side(b), {}, a._isBuiltAsTrigger || b._isBuiltAsTrigger});
    a._touching.push_back(key);
    b._touching.push_back(key);
  }
  ++touch->places;
  if (!touch->isKnown) {
    // A later place may come as (b, a); its normals are then turned to keep pointing towards the
    // first.
    const float side = touch->first.collider.Get() == &a ? 1.f : -1.f;
    for (const auto& point : points) touch->points.push_back({point.position, point.normal * side});
  }
  NoteChange(touch);
}

void Touches::End(Collider& a, Collider& b) {
  const auto found = _touches.find(KeyOf(a, b));
  if (found == _touches.end()) return;  // one of them has left
  --found->second->places;
  NoteChange(found->second);
}

void Touches::NoteChange(const std::shared_ptr<Touch>& touch) {
  if (!std::exchange(touch->hasChanged, true)) _changed.push_back(touch);
}

void Touches::Leave(Collider& collider) {
  // Iterates over a copy, since Erase() removes the key from this very list.
  for (const auto key : std::vector(collider._touching)) {
    const auto touch = _touches.at(key);
    touch->hasLeft = true;
    // Without a delivered enter there is no exit; an enter still in the queue is dropped because
    // of hasLeft.
    if (touch->isKnown) _queue.push_back({touch, false});
    Erase(*touch);
  }
}

void Touches::Erase(const Touch& touch) {
  for (const auto* side : {&touch.first, &touch.second}) {
    if (auto* collider = side->collider.Get()) std::erase(collider->_touching, touch.key);
  }
  // Destroys the Touch unless the caller holds a share of it, as both callers do.
  _touches.erase(touch.key);
}

void Touches::Settle() {
  for (auto& touch : std::exchange(_changed, {})) {
    touch->hasChanged = false;
    if (touch->hasLeft) continue;
    // Touches that begin and end within one step are reported too.
    if (!touch->isKnown) _queue.push_back({touch, true});
    // A known touch that went from 1 place to 0 and back to 1 queues nothing.
    if (touch->places == 0) _queue.push_back({touch, false});
  }
}

void Touches::Deliver() {
  if (std::exchange(_isDelivering, true)) return;
  // Handlers can append through Leave(), which may move the queue's storage: hence the index and
  // the copied message.
  for (std::size_t i = 0; i < _queue.size(); ++i) Deliver(Message(_queue[i]));
  _queue.clear();
  _isDelivering = false;
}

void Touches::Deliver(const Message& message) {
  auto& touch = *message.touch;
  if (message.isEnter) {
    // An earlier handler may have switched one of them off: a shot that has hit hits nothing else.
    if (touch.hasLeft) return;
    touch.isKnown = true;
  } else {
    if (!std::exchange(touch.hasLeft, true)) Erase(touch);
    // Settle() and Leave() may both have queued an exit for this touch; only the first one finds
    // it known.
    if (!std::exchange(touch.isKnown, false)) return;
  }
  Tell(touch, touch.first, touch.second, message.isEnter);
  Tell(touch, touch.second, touch.first, message.isEnter);
  if (message.isEnter) touch.points.clear();
}

void Touches::Tell(const Touch& touch, const Side& own, const Side& other, bool isEnter) {
  if (!own.collider || !other.collider) return;
  Contact contact{*own.collider, *other.collider, touch.id, {}};
  if (isEnter) {
    contact.points = touch.points;
    if (&own == &touch.second) {
      for (auto& point : contact.points) point.normal = -point.normal;
    }
  }
  for (const auto& receiver : {own.object, own.carrier}) {
    if (!receiver) continue;
    const auto& components = receiver->Components();  // grows when a handler adds one
    for (std::size_t i = 0; i < components.size(); ++i) {
      auto& component = *components[i];
      const Running running;
      try {
        if (touch.isTrigger) {
          isEnter ? component.OnTriggerEnter(contact.other) : component.OnTriggerExit(contact.other);
        } else {
          isEnter ? component.OnContactEnter(contact) : component.OnContactExit(contact);
        }
      } catch (...) {
        // If this escaped, _isDelivering would stay true and later calls would deliver nothing.
        Log::Exception(std::current_exception(),
                       fmt::format("touch of {} on \"{}\"", TypeName(typeid(component)), component.Name()));
      }
    }
  }
}

}  // namespace engine
