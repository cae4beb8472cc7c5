// Shows the number of frames in the last second, and a graph of the last 50 seconds.
#pragma once

#include <array>

#include "ui/lines/line_renderer.h"

namespace ui {

class FrameRateGraph final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("text", &FrameRateGraph::_text),
                             engine::Field("graph", &FrameRateGraph::_graph));
  }

  void Update() override;

 private:
  void Report(int frames);

  engine::Ref<engine::Label> _text;
  engine::Ref<UiLineRenderer> _graph;  // its points are shares of its rectangle
  int _frameCount = 0;
  float _countdown = 1;
  std::array<float, 50> _history{};  // frames of each second, the latest one last
};

}  // namespace ui
