// The list of all samples: starts one, shows beside it how the client library is doing, and stops it again. Escape
// stops a sample or, when none runs, the program; Enter starts the selected one.
#pragma once

#include <string>
#include <vector>

#include "engine/immediate/gui.h"

namespace net {

struct SampleInfo {
  using Component = void (*)(engine::GameObject&);  // adds the sample's screen to an object

  bool IsRunning() const { return static_cast<bool>(Instance); }
  void CreateInstance();
  void DestroyInstance();

  Component Type = nullptr;  // none for a heading
  std::string DisplayName;
  std::string Description = {};
  bool IsLabel = false;  // a heading
  engine::Ref<engine::GameObject> Instance = {};
};

class SampleSelector final : public engine::GuiScreen {
 public:
  static inline SampleInfo* SelectedSample = nullptr;

  void Start() override;
  void Update() override;
  void OnDestroy() override { SelectedSample = nullptr; }
  void DrawGui() override;

 private:
  void DrawStatistics();
  void DrawFooter();
  void DrawSample(SampleInfo& sample);
  void DrawSampleDetails(SampleInfo& sample);

  std::vector<SampleInfo> _samples;
  engine::Vec2 _scrollPosition;
};

}  // namespace net
