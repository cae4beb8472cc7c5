// Brings the player into the game: shows a progress bar while the content loads, then continues where the player is, in
// the first levels or on the first map.
#pragma once

#include <string>
#include <vector>

#include "app/saved/area_loader.h"
#include "engine/ui/rect_transform.h"
#include "flow/steps/flow_step.h"

namespace foundation {
class ThreeValueModel;
}

namespace flow {

class AreaContext;
class LevelProgression;

class LoadingStep final : public FlowStep {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("downloadKeys", &LoadingStep::_downloadKeys),
                             engine::Field("progressFrame", &LoadingStep::_progressFrame),
                             engine::Field("progressFill", &LoadingStep::_progressFill));
  }

  void Construct(foundation::ThreeValueModel& app, LevelProgression& levels, AreaContext& areas,
                 engine::Named<app::AreaLoader, "Production"> maps);

 private:
  engine::Task<> LoadAsync();
  engine::Task<> PrepareAsync();
  engine::Task<bool> DownloadAsync();
  void ShowProgress(float progress);

  std::vector<std::string> _downloadKeys;  // addresses and labels
  engine::Ref<engine::RectTransform> _progressFrame, _progressFill;

  engine::Property<float> _progress;  // from 0 to 1
  foundation::ThreeValueModel* _app = nullptr;
  LevelProgression* _levels = nullptr;
  AreaContext* _areas = nullptr;
  app::AreaLoader* _maps = nullptr;
};

}  // namespace flow
