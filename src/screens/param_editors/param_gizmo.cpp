#include "screens/param_editors/param_gizmo.h"

#include <cmath>

#include "engine/streams/combine.h"

namespace ui {

using namespace engine;

void ParamGizmo::Init(foundation::ParamDefinition& param, world::WorldEntity& object, CameraRig& cameras,
                      const Stream<bool>& isShown) {
  _object = object;
  _cameras = &cameras;
  object.Destroyed().Subscribe(*this, [this] {
    GetObject().Destroy();
    Clear();  // the parameter is gone before the end of the frame
  });
  GetObject().SetActive(true);  // waking resets rectangles to their place in the file
  if (!Setup(param)) return GetObject().SetActive(false);
  CombineLatest(isShown, param.Flag).Subscribe(*this, [this](bool isNowShown, bool isLocked) {
    _isShown = isNowShown;
    _isLocked = isLocked;
    Refresh();
  });
}

Vec2 ParamGizmo::Snap(Vec2 point, float step) {
  if (step <= 0) return point;
  return Vec2(std::nearbyint(point.x / step), std::nearbyint(point.y / step)) * step;
}

}  // namespace ui
