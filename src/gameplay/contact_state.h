// What the character touches. In each physics step a probe casts short lines around it, which hit solid things only.
//
//   const ContactProbe probe(transform, colliders, ground);
//   contacts.Update(probe);
//   if (contacts.Grounded.Value()) ...
#pragma once

#include <array>
#include <vector>

#include "engine/physics/collider.h"
#include "engine/streams/property.h"

namespace gameplay {

class ContactProbe {
 public:
  using Found = engine::Ref<engine::GameObject>;

  // Measures the colliders as they are now.
  ContactProbe(engine::Transform& transform, const std::vector<engine::Ref<engine::Collider>>& colliders,
               engine::LayerMask solid);

  // Ground, below, left, right, up, up left, up right; absent where there is nothing.
  std::array<Found, 7> Probe() const;

 private:
  struct Line {
    engine::Vec2 from, to;  // relative to the character
  };

  Found FirstSolidHit(engine::Vec2 from, engine::Vec2 to) const;

  engine::Transform& _transform;
  engine::LayerMask _solid;
  std::array<Line, 7> _lines;
};

class ContactState {
 public:
  using Object = engine::Property<ContactProbe::Found>;

  Object Ground;  // anything under its feet
  Object Below;   // under its middle, and a little deeper
  Object Left, Right;
  Object Up, UpLeft, UpRight;
  engine::Property<bool> Grounded;

  void Update(const ContactProbe& probe);
};

}  // namespace gameplay
