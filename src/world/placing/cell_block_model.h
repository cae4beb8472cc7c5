// The shared state of the block of ground on one cell: the block itself shows it, the character digs it, blasts break
// it, and objects that stand there watch it disappear.
//
//   const auto block = cells(position);
//   if (!block->Strike.Execute({Direction::Down, 0.2f, 0.5f})) ...  // it cannot be dug
//   block->IsPastStanding.Subscribe(*this, [this](bool isGoing) { ... });
#pragma once

#include "app/saved/cell_area.h"
#include "engine/streams/combine.h"
#include "engine/streams/command.h"
#include "engine/streams/subject.h"
#include "foundation/cells/cell_block_state.h"
#include "foundation/cells/direction.h"
#include "foundation/models/zerrel_composite.h"

namespace world {

struct StrikeArguments {
  foundation::Direction Direction = foundation::Direction::Down;  // never up
  float FirstDuration = 0;                                        // seconds until the block gives way
  float TotalDuration = 0;
};

class CellBlockModel final : public foundation::ZerrelCompositeOf<CellBlockModel> {
 public:
  // What the block should show from now on.
  struct Setup {
    engine::Ref<app::TileContentLibrary> Config{};  // has its pictures and effects
    foundation::BlockKind Kind = foundation::BlockKind::None;
    std::uint8_t Variant = 0;
    std::shared_ptr<CellBlockModel> Above{};
    engine::Vec2Int Cell{};
  };

  // For positions without a block of their own: nothing, and ground that cannot be broken.
  static const std::shared_ptr<CellBlockModel>& Cleared();
  static const std::shared_ptr<CellBlockModel>& Bedrock();

  engine::Subject<Setup> Setups;
  engine::Subject<engine::Unit> ReleaseSignal;  // the level is being cleared
  engine::Subject<engine::Unit> Changed;        // something stands here now: the block makes room

  engine::Property<foundation::CellBlockState> State;
  engine::Property<int> PendingHits;
  engine::Property<bool> IsBusy;  // while a strike plays
  engine::Property<bool> IsKept;  // an object on it must not lose its ground

  engine::Command<StrikeArguments> Strike{
      engine::CombineLatest(State, PendingHits, IsKept).Select([](const auto& state, int busyCount, bool isKept) {
        return !isKept && foundation::CellBlockRules::CanStrike(state, busyCount);
      })};
  engine::Command<> Finish{IsBusy};
  engine::Command<> Act{engine::CombineLatest(State, IsKept).Select([](const auto& state, bool isKept) {
    return !isKept && foundation::CellBlockRules::CanAct(state);
  })};

  engine::Held<bool> IsPastStanding{*this, State.Select(&foundation::CellBlockRules::IsPastStanding)};
  // Whether the growth on the block is visible: the block above it has gone.
  engine::Held<bool> IsShown{
      *this,
      engine::CombineLatest(
          State, Setups.Select([](const Setup& setup) { return engine::Stream<bool>(setup.Above->IsPastStanding); })
                     .SwitchLatest())
          .Select(&foundation::CellBlockRules::IsShownAnd),
      false};

  void NotifyChanged() { Changed.Publish(); }
  engine::Vec2Int GetCell() const { return State.Value().Cell; }
  app::CellBlockRecord ToRecord() const;  // for saving
};

}  // namespace world
