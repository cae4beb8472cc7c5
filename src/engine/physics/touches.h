// Tracks which colliders touch, and sends the messages. Physics reports every begin and end while it steps; afterwards
// each pair that has really changed is reported once. Handlers may change and destroy anything.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/objects/object.h"
#include "engine/physics/contact.h"

namespace engine {

class GameObject;

class Touches {
 public:
  // A pair may touch in several places at once. The normals of `points` are towards `a`.
  void Begin(Collider& a, Collider& b, const std::vector<ContactPoint>& points = {});
  void End(Collider& a, Collider& b);
  static bool Has(const Collider& a, const Collider& b);

  void Leave(Collider& collider);  // no longer simulated: its touches end now

  void Settle();   // after a step: queues what has changed
  void Deliver();  // inside a handler, this is left to the outer call

  static std::uint64_t KeyOf(const Collider& a, const Collider& b);  // the same for (b, a)

 private:
  struct Side {
    explicit Side(Collider& collider);
    Ref<Collider> collider;
    Ref<GameObject> object, carrier;  // the carrier is absent when it is the same object
  };
  struct Touch {
    std::uint64_t key, id;
    Side first, second;
    std::vector<ContactPoint> points;  // normals towards the first
    bool isTrigger;
    int places = 0;
    bool hasChanged = false;
    bool isKnown = false;  // its enter was sent, its exit not yet
    bool hasLeft = false;
  };
  struct Message {
    std::shared_ptr<Touch> touch;
    bool isEnter;
  };

  void NoteChange(const std::shared_ptr<Touch>& touch);
  void Erase(const Touch& touch);
  void Deliver(const Message& message);
  static void Tell(const Touch& touch, const Side& own, const Side& other, bool isEnter);

  std::unordered_map<std::uint64_t, std::shared_ptr<Touch>> _touches;
  std::vector<std::shared_ptr<Touch>> _changed;
  std::vector<Message> _queue;
  std::uint64_t _lastId = 0;
  bool _isDelivering = false;
};

}  // namespace engine
