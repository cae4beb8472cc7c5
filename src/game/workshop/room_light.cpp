/*
 * Works out how far each light reaches at this moment and hands all places and reaches to the
 * Darkness on the same object in every late update.
 */
#include "game/workshop/room_light.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/graphics/shape_renderers.h"
#include "engine/objects/scenes.h"

namespace game {

using namespace engine;

REGISTER_COMPONENT(RoomLight);
REGISTER_COMPONENT(RoomDark);

float RoomLight::Reach() const {
  // Two waves that never meet at the same place; every flame has its own time.
  const double time = Clock::GameTime() + static_cast<double>(Id() % 97);
  // Half the sum of two sines stays within -1 and 1, so with a flicker of 0.03 a radius of 3 moves
  // between 2.91 and 3.09 at most.
  const auto wave = static_cast<float>(std::sin(time * 5.1) + std::sin(time * 8.3)) / 2;
  return _radius * std::abs(GetTransform().LossyScale().x) * (1 + _flicker * wave);
}

void RoomDark::LateUpdate() {
  std::vector<Vec4> lights;
  for (const RoomLight* light : Scenes::FindAll<RoomLight>()) {
    const Vec3 place = light->GetTransform().Position();
    lights.push_back({place.x, place.y, 0, light->Reach()});
  }
  auto& values = Get<Darkness>().Values();
  values.SetFloat(Darkness::LightCount, static_cast<float>(lights.size()));
  values.SetVectors(Darkness::Lights, lights);
}

}  // namespace game
