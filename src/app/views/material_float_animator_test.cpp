/*
 * Checks one value of an animator that is read from JSON.
 */
#include "app/views/material_float_animator.h"

#include <gtest/gtest.h>

#include "engine/data/json.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/objects/stage.h"

namespace app {
namespace {

using namespace engine;

TEST(MaterialFloatAnimator, MovesAValueAlongItsCurve) {
  Stage stage;
  GameObject& glow = GameObject::Create("glow");
  const auto& values = glow.Add<SpriteRenderer>().Values();
  FromJson(R"({"value": "phase", "speed": 2, "amplitude": 10,
               "curve": {"keys": [{"time": 0, "value": 0, "slopeOut": 1}, {"time": 1, "value": 1, "slopeIn": 1}]}})",
           glow.Add<MaterialFloatAnimator>());
  // This step lets Start() record time 0. After 0.25 s, speed 2 leads to 0.5 on the straight
  // curve, and amplitude 10 makes it 5.
  stage.Step(0);
  stage.Step(0.25f);
  EXPECT_FLOAT_EQ(values.GetFloat("phase"), 5);
}

}  // namespace
}  // namespace app
