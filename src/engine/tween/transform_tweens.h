// Shortcuts for the most common tweens. Their target is the transform.
#pragma once

#include "engine/objects/transform.h"
#include "engine/tween/tween.h"

namespace engine {

Tween& MoveTo(Transform& transform, Vec3 position, float seconds);
Tween& MoveYTo(Transform& transform, float y, float seconds);
Tween& LocalMoveTo(Transform& transform, Vec3 position, float seconds);

Tween& ScaleTo(Transform& transform, Vec2 scale, float seconds);
Tween& ScaleTo(Transform& transform, float scale, float seconds);
Tween& ScaleXTo(Transform& transform, float scale, float seconds);
Tween& ScaleYTo(Transform& transform, float scale, float seconds);

// Local; may pass 360.
Tween& RotateTo(Transform& transform, float degrees, float seconds);

// Swings in random directions, `vibrato` times per second and with decreasing strength, and ends where it began.
Tween& ShakePosition(Transform& transform, float seconds, float strength, float vibrato = 10);
Tween& ShakeRotation(Transform& transform, float seconds, float degrees, float vibrato = 10);

}  // namespace engine
