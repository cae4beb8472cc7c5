/*
 * Writes a random seed to the renderer once, then the colors and numbers whenever they differ from
 * those last written.
 */
#include "ui/gestures/material_parameters.h"

#include <fmt/format.h>

#include "engine/assets/component_type.h"
#include "engine/base/random.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(MaterialParameters);

void MaterialParameters::Awake() {
  Get<Renderer>().Values().SetFloat("seed", Random::Range(0.f, 100.f));
  Refresh();
}

void MaterialParameters::Refresh() {
  // The tie compares by reference, so a frame without changes copies no vector and writes nothing.
  if (_applied == std::tie(ColorA, ColorB, Numbers)) return;
  _applied = {ColorA, ColorB, Numbers};
  auto& values = Get<Renderer>().Values();
  values.SetColor("colorA", ColorA);
  values.SetColor("colorB", ColorB);
  for (std::size_t i = 0; i < Numbers.size(); ++i) values.SetFloat(fmt::format("number{}", i + 1), Numbers[i]);
}

}  // namespace ui
