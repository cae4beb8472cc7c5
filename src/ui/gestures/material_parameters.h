// Gives the renderer on the same object two colors, six numbers and a seed of its own, so that copies of one effect
// differ. Changes reach the renderer in the next frame.
#pragma once

#include <tuple>
#include <vector>

#include "engine/graphics/renderer.h"

namespace ui {

class MaterialParameters final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("colorA", &MaterialParameters::ColorA),
                             engine::Field("colorB", &MaterialParameters::ColorB),
                             engine::Field("numbers", &MaterialParameters::Numbers));
  }

  engine::Color ColorA;
  engine::Color ColorB{0, 0.46f, 1, 0};
  std::vector<float> Numbers{0.5f, 15, 0.5f, 1, 1, 1};  // "number1" and so on in the material

  void Awake() override;
  void Update() override { Refresh(); }

  void Refresh();

 private:
  std::tuple<engine::Color, engine::Color, std::vector<float>> _applied;
};

}  // namespace ui
