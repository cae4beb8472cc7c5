// Lets a heavy block rest in the ground until that gives way. When the block of earth around it has gone, it falls;
// when the cell below is dug out, it trembles for a moment and then breaks through.
//
//   _view->Setup(Model(), definition.Ground, definition.ShakeDuration);
//   _view->SetCells(cells(position), cells(position + below));
#pragma once

#include <memory>

#include "app/sound/audio_service.h"
#include "engine/physics/rigidbody.h"
#include "engine/streams/command.h"
#include "foundation/cells/cell_block_state.h"

namespace world {

class CellBlockModel;
class MechanicState;

class SupportBlockView final : public engine::Component {
 public:
  using Block = std::shared_ptr<CellBlockModel>;

  static auto Fields() {
    using engine::Field;
    using S = SupportBlockView;
    return engine::FieldList(Field("body", &S::_body), Field("countsOnCell", &S::_countsOnCell),
                             Field("jitters", &S::_jitterPosition), Field("turns", &S::_randomRotation),
                             Field("shaken", &S::_shakeTarget), Field("turned", &S::_rotationTarget),
                             Field("sounds", &S::_sounds));
  }

  engine::Subject<engine::Unit> Done;  // it has broken the block around it

  void Awake() override;
  // `ground` has the layers that can hold it.
  void Setup(MechanicState& state, engine::LayerMask ground, float shakeDuration);
  void SetCells(Block cell, Block below);
  bool HasGround() const;  // something other than a block of the level is right below it

 private:
  void Jitter();
  void Bind(MechanicState& state);
  void Shake();
  void BreakCell();

  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
  bool _countsOnCell = false;            // its block cannot be dug away
  bool _jitterPosition = false;
  bool _randomRotation = false;
  engine::Ref<engine::Transform> _shakeTarget;
  engine::Ref<engine::Transform> _rotationTarget;
  engine::Ref<app::AudioService> _sounds;

  engine::LayerMask _groundMask{0};
  float _shakeDuration = 0;  // in seconds
  engine::Property<Block> _cell, _cellBelow;
  engine::Stream<foundation::CellBlockState> _state = StateOf(_cell);
  engine::Command<> _break{
      _state.Select([](const auto& state) { return state.Phase < foundation::BlockPhase::Struck; })};

  static engine::Stream<foundation::CellBlockState> StateOf(const engine::Stream<Block>& cell);
};

}  // namespace world
