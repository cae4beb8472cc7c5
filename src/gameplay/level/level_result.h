// How a level ended. Windows show it, and each new attempt starts with an empty one.
//
//   results.Result.Subscribe(*this, [this](const LevelResult& result) {
//     if (result.HasEnded()) Show(result);
//   });
#pragma once

#include <memory>

#include "board/object_state_registry.h"

namespace gameplay {

enum class LevelOutcome : int { None = 0, Lost = 2, Won = 3 };

struct LevelResult {
  LevelOutcome Kind = LevelOutcome::None;
  int StarsSaved = 0;  // 0 to 3, for the coins of earlier attempts
  int Stars = 0;       // including those of this one
  board::LevelSummary Summary{};
  const board::ObjectStateRegistry* Registry = &board::ObjectStateRegistry::Empty();  // of everything in the level

  bool HasEnded() const { return Kind != LevelOutcome::None; }
};
// Never equal, so that subscribers are notified of each attempt.
constexpr bool Same(const LevelResult&, const LevelResult&) { return false; }

struct LevelResultHolder {
  engine::Property<std::shared_ptr<app::CellArea>> Area;
  engine::Property<LevelResult> Result;

  void SetArea(std::shared_ptr<app::CellArea> area) {
    Area.Set(std::move(area));
    Result.Set({});
  }
};

}  // namespace gameplay
