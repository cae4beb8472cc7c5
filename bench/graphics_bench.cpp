// Frames of 2,000 sprites. Without a graphics card, the "seen" ones mainly measure the software renderer; "unseen" is
// the cost of sprites in headless runs.
#include <benchmark/benchmark.h>

#include "engine/graphics/camera.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/graphics/text_layout.h"
#include "engine/objects/stage.h"
#include "engine/objects/transform.h"

namespace engine {
namespace {

// Builds a crowd of sprites and times its frames drawn and undrawn, and separately the layout of
// one line of marked-up text. Crowd owns the stage, the screen and the pictures; its constructor
// fills the scene and runs a first step, so that one-off work stays outside the timed loops. After
// that a benchmark only calls Step, preceded by Move in the unseen case.
constexpr int Sprites = 2000, Pictures = 10;

class Crowd {
 public:
  explicit Crowd(Screen::Kind kind) : _screen(kind) {
    GameObject::Create("camera").Add<Camera>().SetOrthographicSize(7.5f);  // 48 pixels a unit
    for (int i = 0; i < Pictures; ++i) {
      const auto shade = static_cast<std::uint8_t>(i * 20);
      auto texture = std::make_shared<Texture>(48, 48, Pixel{shade, 128, 200, 255});
      _pictures.push_back(std::make_unique<Sprite>(texture, Sprite::Cut{.pixelsPerUnit = 48}));
    }
    for (int i = 0; i < Sprites; ++i) {
      auto& renderer = GameObject::Create("sprite").Add<SpriteRenderer>();
      renderer.SetSprite(*_pictures[static_cast<std::size_t>(i % Pictures)]);
      // Columns run from -13 to 12 and rows from -7 to 7, so 390 places are filled about five
      // times over: sprite 390 lands on sprite 0 at (-13, -7).
      renderer.GetTransform().SetPosition(Vec2(Vec2Int{i % 26 - 13, i / 26 % 15 - 7}));
      _transforms.push_back(&renderer.GetTransform());
    }
    _stage.Step();
  }

  void Move() {
    // Each position is written back unchanged: the setter runs 2,000 times a frame while the scene
    // looks the same.
    for (auto* transform : _transforms) transform->SetLocalPosition(transform->LocalPosition());
  }
  void Step(bool isSeen) { _stage.Step(1 / 60.f, isSeen); }

 private:
  Stage _stage;
  Screen _screen;
  // Renderers are given a reference to a sprite, so each sprite has its own allocation and keeps
  // its address as the list grows.
  std::vector<std::unique_ptr<Sprite>> _pictures;
  std::vector<Transform*> _transforms;
};

void SeenFrame(benchmark::State& state, Screen::Kind kind) {
  Crowd crowd(kind);
  for (auto _ : state) crowd.Step(true);
}
BENCHMARK_CAPTURE(SeenFrame, memory, Screen::Kind::Memory)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SeenFrame, offscreen, Screen::Kind::Offscreen)->Unit(benchmark::kMillisecond);

void UnseenFrame(benchmark::State& state) {
  Crowd crowd(Screen::Kind::Memory);
  for (auto _ : state) {
    crowd.Move();
    crowd.Step(false);
  }
}
BENCHMARK(UnseenFrame)->Unit(benchmark::kMicrosecond);

void LayOutText(benchmark::State& state) {
  for (auto _ : state) {
    TextLayout layout("The lamp costs <color=#ffd27a>20</color> and lights four cells around it.", {.size = 24},
                      {300, 0});
    benchmark::DoNotOptimize(layout);
  }
}
BENCHMARK(LayOutText)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
