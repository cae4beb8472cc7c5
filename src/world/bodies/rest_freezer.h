// Freezes a loose body shortly after it has come to rest on a block of ground, so that it neither trembles nor slides,
// and releases it when the last block below it has gone.
#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "app/sound/audio_service.h"
#include "engine/physics/contact.h"
#include "engine/physics/rigidbody.h"

namespace world {

class RestFreezer final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using R = RestFreezer;
    return engine::FieldList(Field("body", &R::_body), Field("supports", &R::_supportLayers),
                             Field("sounds", &R::_sounds));
  }

  void Awake() override;
  void Update() override;
  void OnContactEnter(const engine::Contact& contact) override;
  void OnContactExit(const engine::Contact& contact) override;

 private:
  bool IsRestingOn(const std::vector<engine::ContactPoint>& points) const;
  void SetFrozen(bool isFrozen);

  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
  engine::LayerMask _supportLayers;      // of the blocks that count
  engine::Ref<app::AudioService> _sounds;

  std::vector<engine::Ref<engine::Collider>> _ownColliders;  // the solid ones
  int _savedConstraints = 0;
  std::set<std::uint64_t> _supports;  // contacts from below
  double _restStartTime = 0;          // when the first of them began
  bool _isFrozen = false;
};

}  // namespace world
