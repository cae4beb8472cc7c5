/*
 * Fits the camera to the room's least size, then eases it sideways after the followed object and
 * shifts the layers by their shares of the same step.
 */
#include "game/workshop/room_view.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/maths.h"
#include "engine/graphics/camera.h"

namespace game {

using namespace engine;

REGISTER_COMPONENT(RoomView);

void RoomView::LateUpdate() {
  auto& camera = Get<Camera>();
  // The size is half the height: at 4:3 the width decides and gives 5, at 16:9 it is 3.75.
  camera.SetOrthographicSize(Max(_least.y, _least.x / camera.Aspect()) / 2);

  const Vec3 place = GetTransform().Position();
  const float target = _followed ? _followed->Position().x * _lean : 0;
  const float x = SmoothDamp(place.x, target, _speed, 0.8f, Clock::GameDelta());
  GetTransform().SetPosition({x, place.y, place.z});
  for (const Layer& layer : _layers) {
    layer.object->SetPosition(layer.object->Position() + Vec3{(x - place.x) * layer.share, 0, 0});
  }
}

}  // namespace game
