#include "ui/diagnostics/frame_rate_graph.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(FrameRateGraph);

void FrameRateGraph::Update() {
  constexpr float Rounding = 0.0001f;  // 60 sixtieths make a second
  _countdown -= Clock::RealDelta();
  ++_frameCount;
  if (_countdown > Rounding) return;
  Report(_frameCount);
  _frameCount = 0;
  _countdown = 1;
}

void FrameRateGraph::Report(int frames) {
  _text->SetText(fmt::format("{} frames a second", frames));
  std::ranges::rotate(_history, _history.begin() + 1);
  _history.back() = static_cast<float>(frames);

  // The target frame rate, or the highest one reached if that is more, is at three quarters of the height.
  const float most = Max(*std::ranges::max_element(_history), static_cast<float>(Clock::TargetFrameRate()));
  std::vector<Vec2> points;
  for (const float count : _history) {
    points.push_back(
        {static_cast<float>(points.size()) / static_cast<float>(_history.size() - 1), count / most * 0.75f});
  }
  _graph->SetPoints(std::move(points));
}

}  // namespace ui
