// Checks that costs do not grow with the size of a level or crowd. Each line compares a large case with a small one
// from the same run, so the speed of the machine does not matter; the program fails if a ratio exceeds its limit.
//
//   cmake --build build/release --target growth_bench && build/release/bench/growth_bench
#include <fmt/format.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>

#include "board/level_for_test.h"
#include "board/tile_world_view.h"
#include "engine/assets/instantiate.h"
#include "engine/context/inject.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"

namespace {

using namespace engine;

bool isAllWithin = true;

void Report(const char* what, double ratio, double limit) {
  isAllWithin &= ratio <= limit;
  fmt::print("{:62} {:6.2f} times, {} {}\n", what, ratio, ratio <= limit ? "within" : "BEYOND", limit);
}

// In seconds: the fastest of several runs, the one least disturbed by other programs.
template <class F>
double Quickest(int runs, F run) {
  using Clock = std::chrono::steady_clock;
  double least = 1e9;
  for (int i = 0; i < runs; ++i) {
    const auto start = Clock::now();
    run();
    least = std::min(least, std::chrono::duration<double>(Clock::now() - start).count());
  }
  return least;
}

struct Costs {
  double build, clear, frame;
};

// For a level of earth with a cave in the middle.
Costs MeasureLevel(int side) {
  const board::LevelContentForTest content;
  Stage stage;
  const Screen screen(Screen::Kind::Memory, {160, 90});  // small, because drawing is not what is measured
  auto& look = content.LoadLook(stage);
  Container container;
  ui::ObjectPointerEvents pointer;
  foundation::RectModel bounds;
  ui::CameraRig cameras;
  container.Bind<ui::ObjectPointerEvents>().From(pointer);
  container.Bind<foundation::RectModel>().From(bounds);
  container.Bind<ui::CameraRig>().From(cameras);
  container.Bind<world::EntitySpawner>();
  auto& view = MakeFromPrefab<board::TileWorldView>(container, *Assets::Find<GameObject>("level_parts/view"));
  auto& camera = GameObject::Create("camera").Add<Camera>();
  camera.SetOrthographicSize(4);
  camera.GetTransform().SetPosition(Vec2(Vec2Int{side, side}) / 2);

  auto area = std::make_shared<app::CellArea>();
  area->Record = app::AreaRecord("level", {side, side}, look);
  for (int i = 0; i < side * side; ++i) {
    const int fromMiddle = std::max(std::abs(i % side - side / 2), std::abs(i / side - side / 2));
    area->Cells->Seeds.push_back({.Kind = fromMiddle < 4 ? 0 : 1, .Variant = static_cast<std::uint8_t>(i)});
  }
  Costs costs;
  const auto build = [&] {
    view.Show(area, board::ObjectStateRegistry::Empty());
    stage.Steps(3);
  };
  const auto clear = [&] {
    view.Clear();
    stage.Step();
  };
  costs.build = Quickest(1, build);
  costs.frame = Quickest(200, [&] { stage.Step(Stage::FixedStep); });
  costs.clear = Quickest(1, clear);
  look.Clear();
  return costs;
}

void CompareLevels() {
  const Costs small = MeasureLevel(40), large = MeasureLevel(200);
  constexpr double Cells = 25;  // times as many
  Report("a frame in which nothing moves, 200 x 200 cells to 40 x 40", large.frame / small.frame, 2);
  Report("building a level, for each cell", large.build / small.build / Cells, 1.5);
  Report("clearing it, for each cell", large.clear / small.clear / Cells, 1.5);
}

// Seconds per copy, with `count` copies at once of an object with a picture and a child with another.
double MeasureCopies(int count) {
  Stage stage;
  GameObject& pattern = GameObject::Create("lamp");
  pattern.Add<SpriteRenderer>();
  GameObject::Create("light", &pattern.GetTransform()).Add<SpriteRenderer>();
  std::vector<GameObject*> copies;
  const auto round = [&] {
    copies.clear();
    for (int i = 0; i < count; ++i) copies.push_back(&Instantiate(pattern));
    stage.Step(0.01f, false);
    for (auto* copy : copies) copy->Destroy();
    stage.Step(0.01f, false);
  };
  return Quickest(std::max(100'000 / count, 20), round) / count;
}

// How much memory grows as a window goes through more sizes: letters and corners are rendered for each. The driver's
// share fluctuates, so only the maximum over many frames is meaningful.
double MeasureResizing() {
  Stage stage;
  Screen screen(Screen::Kind::Offscreen, {640, 360});
  auto& canvas = GameObject::Create("canvas").Add<Canvas>();
  for (int i = 0; i < 8; ++i) {
    auto& button = AddRect(canvas, "button").SetAnchor({0.5f, 0.5f}).SetSize({300, 60 + 4.f * static_cast<float>(i)});
    button.GetObject().Add<Panel>().SetLook(10 + 2 * static_cast<float>(i), 4, 8);
    AddRect(button, "text").GetObject().Add<Label>().SetText("Play");
  }
  const auto drag = [&](int sizes) {
    double most = 0;
    for (int i = 0; i < sizes; ++i) {
      Screen::SetSize({640 + i % 500, 360 + i * 7 % 300});
      stage.Step();
      if (i % 100 != 0) continue;
      const auto used = mallinfo2();
      most = std::max(most, static_cast<double>(used.uordblks + used.hblkhd));
    }
    return most;
  };
  const double before = drag(4500);  // the driver caches something for each size: by now it has seen them all
  return drag(6000) / before;
}

}  // namespace

int main() {
  Report("memory of a window that was dragged 10,500 times to 4,500", MeasureResizing(), 1.1);
  Report("copying and destroying a thing, 10,000 of them to 100", MeasureCopies(10'000) / MeasureCopies(100), 1.5);
  CompareLevels();
  return isAllWithin ? 0 : 1;
}
