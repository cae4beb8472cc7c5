/*
 * Maps points through an orientation, writes it to a transform and compares it with others. Points
 * are mirrored and scaled first and rotated second, so flips act along the object's own axes. The
 * vector versions leave x and y to the point versions and treat z apart: scaling multiplies it
 * without a sign, and rotation keeps it.
 */
#include "foundation/cells/tile_orientation.h"

#include "engine/objects/transform.h"

namespace foundation {

using engine::Vec2;
using engine::Vec3;

TileOrientation TileOrientation::WithFlipX(bool flipX) const {
  TileOrientation other = *this;
  other.FlipX = flipX;
  return other;
}

TileOrientation TileOrientation::WithFlipY(bool flipY) const {
  TileOrientation other = *this;
  other.FlipY = flipY;
  return other;
}

TileOrientation TileOrientation::WithVariant(int variant) const {
  TileOrientation other = *this;
  other.Variant = variant;
  return other;
}

Vec2 TileOrientation::TransformPoint(Vec2 point) const {
  return OrientationMath::RotatePoint(*this, OrientationMath::ScalePoint(*this, point));
}

Vec3 TileOrientation::TransformPoint(Vec3 point) const {
  return OrientationMath::RotateVector(*this, OrientationMath::ScaleVector(*this, point));
}

void TileOrientation::Apply(engine::Transform& transform) const {
  transform.SetLocalScale(Signs());
  // The turns are not reduced to one circle: 5 of them set -450 degrees.
  transform.SetLocalRotation(static_cast<float>(QuarterTurns * -90));
}

bool TileOrientation::operator==(const TileOrientation& other) const {
  // Same builds on this comparison, so a field left out here is missed there too, unless Same
  // checks it itself.
  return FlipX == other.FlipX && FlipY == other.FlipY && Angle == other.Angle && Scale == other.Scale &&
         Variant == other.Variant;
}

Vec3 OrientationMath::RotateVector(const TileOrientation& orientation, Vec3 vector) {
  return {RotatePoint(orientation, vector.XY()), vector.z};
}

Vec2 OrientationMath::RotatePoint(const TileOrientation& orientation, Vec2 point) {
  return point.Rotated(orientation.GetRotation());
}

Vec3 OrientationMath::ScaleVector(const TileOrientation& orientation, Vec3 vector) {
  return {ScalePoint(orientation, vector.XY()), vector.z * orientation.Scale};
}

Vec2 OrientationMath::ScalePoint(const TileOrientation& orientation, Vec2 point) {
  // With FlipX and a scale of 2, (1, 1) becomes (-2, 2).
  return point * orientation.Signs() * orientation.Scale;
}

}  // namespace foundation
