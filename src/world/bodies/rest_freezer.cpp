/*
 * Contact events keep a set of the contacts that support the body, and Update freezes the body
 * once that set has been non-empty for a moment and the body is level and calm. Emptying the set
 * releases it again.
 */
#include "world/bodies/rest_freezer.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/physics/collider.h"
#include "world/placing/cell_block_model.h"

namespace world {

REGISTER_COMPONENT(RestFreezer);

void RestFreezer::Awake() {
  if (!_body) _body = Get<engine::Rigidbody>();
  for (auto* const collider : GetObject().FindAllInChildren<engine::Collider>()) {
    if (!collider->IsTrigger()) _ownColliders.push_back(collider);
  }
  // Read before the first freeze, because SetFrozen(false) puts exactly these back.
  _savedConstraints = _body->Constraints();
}

void RestFreezer::OnContactEnter(const engine::Contact& contact) {
  if (!_supportLayers.Has(contact.other.GetObject().Layer())) return;
  if (!foundation::ZerrelExtensions::ForComponentGameObject<CellBlockModel>(contact.other)) return;
  if (!IsRestingOn(contact.points)) return;
  // Only the first support starts the clock and plays the sound; a second block joining it does
  // not restart the wait.
  if (_supports.empty()) {
    _restStartTime = engine::Clock::GameTime();
    if (_sounds) _sounds->Events.PlayId.Publish(app::SoundId::Landing);
  }
  _supports.insert(contact.id);
}

void RestFreezer::OnContactExit(const engine::Contact& contact) {
  // Contacts that were not counted erase nothing, so losing a wall at the side does not release
  // the body.
  if (_supports.erase(contact.id) > 0 && _supports.empty()) SetFrozen(false);
}

// Only contacts from below count, not those from the side or while a part hangs beside the block.
bool RestFreezer::IsRestingOn(const std::vector<engine::ContactPoint>& points) const {
  return std::ranges::any_of(points, [this](const engine::ContactPoint& point) {
    // For a contact at height 1, no solid collider of the body may reach below 0.9.
    return Angle(point.normal, {0, 1}) <= 5 && std::ranges::all_of(_ownColliders, [&](const auto& own) {
             return !own || own->Bounds().y >= point.position.y - 0.1f;
           });
  });
}

void RestFreezer::Update() {
  constexpr double Settling = 0.1;
  if (_isFrozen || _supports.empty() || engine::Clock::GameTime() < _restStartTime + Settling) return;
  constexpr float MaxLean = 3, MaxTurn = 5;  // degrees, and degrees a second
  // The lean is measured from the nearest quarter turn: 88 degrees gives -2 and may freeze, 44.9
  // stays 44.9 and may not.
  const bool leans = std::abs(std::remainder(_body->GetTransform().Rotation(), 90.f)) > MaxLean;
  if (leans || std::abs(_body->AngularVelocity()) > MaxTurn) return;  // standing on a corner, or tipping over an edge
  SetFrozen(true);
}

void RestFreezer::SetFrozen(bool isFrozen) {
  _body->SetConstraints(isFrozen ? engine::Freeze::All : _savedConstraints);
  _isFrozen = isFrozen;
}

}  // namespace world
