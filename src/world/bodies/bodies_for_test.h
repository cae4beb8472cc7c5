// Real bodies, created from the JSON of prefabs and simulated step by step.
#pragma once

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/assets/object_file.h"
#include "engine/objects/stage.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "foundation/models/zerrel_composite.h"

namespace world {

struct BodiesTest : testing::Test {
  static engine::GameObject& Make(const std::string& json) {
    return engine::ReadObject(engine::ParseJson(json), "test.json");
  }
  template <class Model>
  static std::shared_ptr<Model> ModelOf(engine::GameObject& object) {
    return foundation::ZerrelExtensions::FromSingle<Model>(object);
  }
  static engine::Vec2 PlaceOf(const engine::GameObject& object) { return object.GetTransform().Position().XY(); }

  void Run(float seconds = engine::Stage::FixedStep) {
    stage.Steps(engine::RoundToInt(seconds / engine::Stage::FixedStep), engine::Stage::FixedStep);
  }

  engine::Owner listener;  // destroyed after all objects
  engine::Stage stage;
};

}  // namespace world
