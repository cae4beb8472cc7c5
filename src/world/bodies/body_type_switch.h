// Turns a body that has fallen onto a block of ground, and lies still there, into a part of that block: nothing moves
// it any more, and it is destroyed with the block.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/data/fields.h"
#include "engine/physics/contact.h"
#include "engine/physics/rigidbody.h"

namespace world {

class CellBlockModel;

class BodyTypeSwitch final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("body", &BodyTypeSwitch::_body),
                             engine::Field("supports", &BodyTypeSwitch::_supportLayers));
  }

  void Awake() override;
  void FixedUpdate() override;
  void OnContactEnter(const engine::Contact& contact) override;
  void OnContactExit(const engine::Contact& contact) override;

 private:
  struct SupportContact {
    std::shared_ptr<CellBlockModel> block;
    std::uint64_t id;
    double lastMoved;
  };
  void SwitchOn(CellBlockModel& block);

  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
  engine::LayerMask _supportLayers;
  std::vector<SupportContact> _contacts;
  bool _isSwitched = false;
};

}  // namespace world
