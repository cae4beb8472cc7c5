// The level editor scene: its menu, the lists of levels, and the way from a level to a test play and back. An unsaved
// draft from last time opens again at once.
#pragma once

#include "flow/requests/area_list_view.h"
#include "flow/steps/flow_step.h"

namespace app {
class EditHistory;
}

namespace flow {

class AreaContext;
class AreaScreenSignals;
class AreaSelection;

class AreaSwitchStep final : public FlowStep {
 public:
  static constexpr const char* Draft = "level";  // in the EditHistory

  void Construct(AreaSelection& menu, AreaListView& lists, AreaScreenSignals& screen, AreaContext& areas,
                 app::EditHistory& history);
  void Start() override;

 private:
  using Area = std::shared_ptr<app::CellArea>;

  void OnSelectionResult(const std::optional<AreaChoice>& choice);
  void Show(const Area& area);
  void SwitchTo(const Area& area);  // plays it as a test
  engine::Task<> BeginAsync();
  engine::Task<Area> FindDraftAsync(Area saved);  // without a draft, returns the saved level

  AreaSelection* _menu = nullptr;
  AreaListView* _lists = nullptr;
  AreaScreenSignals* _screen = nullptr;
  AreaContext* _areas = nullptr;
  app::EditHistory* _history = nullptr;
};

}  // namespace flow
