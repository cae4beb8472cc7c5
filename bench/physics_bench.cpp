// The cost of an undrawn frame with 300 moving bodies and 2,000 sprites, compared with the bare Box2D step of the same
// bodies. Budget: one and a half times the step.
#include <benchmark/benchmark.h>
#include <box2d/box2d.h>

#include "engine/graphics/sprite_renderer.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"
#include "engine/objects/transform.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"

namespace engine {
namespace {

// Times a step of bare Box2D and an undrawn engine frame over the same room of boxes. PlaceOf,
// VelocityOf and Walls feed both, and both use the same time step, friction and bounce, so the
// difference is what the engine adds. Each runs Warming steps first and then Steps timed ones, and
// finally reports how many bodies still move, which shows whether the two loads stayed alike.
constexpr int Bodies = 300, Sprites = 2000, Row = 20, Warming = 50, Steps = 300;

// Weightless boxes that bounce in a closed room without losing speed, so that all of them keep moving.
constexpr float Bounce = 1;
// Boxes of size 1 stand 1.2 apart, which leaves gaps of 0.2. Box 25 is the sixth in the second
// row: 5 * 1.2 - 12 = -6 and 1 * 1.2 + 1 = 2.2.
Vec2 PlaceOf(int i) { return {static_cast<float>(i % Row) * 1.2f - 12, static_cast<float>(i / Row) * 1.2f + 1}; }
// The remainders spread speeds over -5 to 5 and -6 to 6, the same on each run; box 1 gets (2, -1).
Vec2 VelocityOf(int i) { return {static_cast<float>(i * 7 % 11) - 5, static_cast<float>(i * 5 % 13) - 6}; }
struct Wall {
  Vec2 at, size;
};
// Walls of thickness 1, centred half a unit outside, leave a room from -15 to 15 across and from 0
// to 30 upwards.
constexpr Wall Walls[] = {
    {{0, -0.5f}, {32, 1}}, {{0, 30.5f}, {32, 1}}, {{-15.5f, 15}, {1, 32}}, {{15.5f, 15}, {1, 32}}};

void BareStep(benchmark::State& state) {
  b2World world({0, 0});
  // Box2D leaves sleeping bodies out of the step, which would make it cheaper.
  world.SetAllowSleeping(false);
  const auto add = [&world](b2BodyType type, Vec2 at, Vec2 size, Vec2 velocity) {
    b2BodyDef def;
    def.type = type;
    def.position.Set(at.x, at.y);
    def.linearVelocity.Set(velocity.x, velocity.y);
    b2PolygonShape box;
    // SetAsBox takes half the width and half the height.
    box.SetAsBox(size.x / 2, size.y / 2);
    b2FixtureDef fixture;
    fixture.shape = &box;
    fixture.density = 1;
    fixture.friction = 0;
    fixture.restitution = Bounce;
    world.CreateBody(&def)->CreateFixture(&fixture);
  };
  for (const auto& wall : Walls) add(b2_staticBody, wall.at, wall.size, {});
  for (int i = 0; i < Bodies; ++i) add(b2_dynamicBody, PlaceOf(i), {1, 1}, VelocityOf(i));
  for (int i = 0; i < Warming; ++i) world.Step(Stage::FixedStep, 8, 3);
  for (auto _ : state) world.Step(Stage::FixedStep, 8, 3);
  int moving = 0;
  for (auto* body = world.GetBodyList(); body; body = body->GetNext())
    moving += body->GetLinearVelocity().Length() > 0.1f;
  state.counters["moving"] = moving;
}
BENCHMARK(BareStep)->Unit(benchmark::kMicrosecond)->Iterations(Steps);

void Frame(benchmark::State& state) {
  Stage stage;
  const auto add = [](Vec2 at, Vec2 size) -> GameObject& {
    auto& object = GameObject::Create("box");
    object.GetTransform().SetPosition(at);
    auto& box = object.Add<BoxCollider>();
    box.SetSize(size);
    box.SetBounce(Bounce);
    box.SetFriction(0);
    return object;
  };
  for (const auto& wall : Walls) add(wall.at, wall.size);
  for (int i = 0; i < Bodies; ++i) {
    auto& object = add(PlaceOf(i), {1, 1});
    auto& body = object.Add<Rigidbody>();
    body.SetGravityScale(0);
    body.SetVelocity(VelocityOf(i));
    object.Add<SpriteRenderer>();
  }
  // The bodies already have a sprite each, so 1,700 more make up the 2,000.
  for (int i = Bodies; i < Sprites; ++i) GameObject::Create("sprite").Add<SpriteRenderer>();
  stage.Steps(Warming, Stage::FixedStep);
  for (auto _ : state) stage.Step(Stage::FixedStep, false);
  int moving = 0;
  for (auto* body : Scenes::FindAll<Rigidbody>()) moving += body->Velocity().Length() > 0.1f;
  state.counters["moving"] = moving;
}
BENCHMARK(Frame)->Unit(benchmark::kMicrosecond)->Iterations(Steps);

}  // namespace
}  // namespace engine
