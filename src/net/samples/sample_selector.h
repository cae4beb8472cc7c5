// The list of all samples: starts and stops them, and shows the client library's statistics beside the running one.
// Escape stops the sample or, if none is running, the program; Enter starts the selected one.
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

  Component Type = nullptr;  // null for a heading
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
