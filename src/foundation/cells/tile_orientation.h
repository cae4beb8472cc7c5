// The orientation of an object on its cell: mirroring, rotation and scale, and which of its variants it shows.
//
//   const TileOrientation turned{.QuarterTurns = 1};
//   turned.TransformPoint(Vec2{1, 0});  // (0, -1): turns go clockwise
//
// An Angle other than 0 overrides the quarter turns, except in Apply.
#pragma once

#include "engine/base/vec.h"
#include "engine/data/fields.h"

namespace engine {
class Transform;
}

namespace foundation {

struct TileOrientation {
  bool FlipX = false;
  bool FlipY = false;
  int QuarterTurns = 0;  // clockwise
  int Angle = 0;         // in degrees, counter-clockwise
  float Scale = 1;
  int Variant = 0;

  static auto Fields() {
    return engine::FieldList(
        engine::Field("flipX", &TileOrientation::FlipX), engine::Field("flipY", &TileOrientation::FlipY),
        engine::Field("quarterTurns", &TileOrientation::QuarterTurns), engine::Field("angle", &TileOrientation::Angle),
        engine::Field("scale", &TileOrientation::Scale), engine::Field("variant", &TileOrientation::Variant));
  }

  TileOrientation WithFlipX(bool flipX) const;
  TileOrientation WithFlipY(bool flipY) const;
  TileOrientation WithVariant(int variant) const;

  engine::Vec2 Signs() const { return {FlipX ? -1.f : 1.f, FlipY ? -1.f : 1.f}; }
  engine::Vec3 GetScale() const { return {Scale * Signs().x, Scale * Signs().y, Scale}; }
  float GetRotation() const { return static_cast<float>(Angle != 0 ? Angle : QuarterTurns * -90); }  // in degrees
  engine::Vec2 TransformPoint(engine::Vec2 point) const;  // scaled, then rotated
  engine::Vec3 TransformPoint(engine::Vec3 point) const;
  void Apply(engine::Transform& transform) const;  // flips and quarter turns only

  // Ignores the quarter turns.
  bool operator==(const TileOrientation& other) const;
  // For stored values: compares everything.
  friend bool Same(const TileOrientation& a, const TileOrientation& b) {
    return a == b && a.QuarterTurns == b.QuarterTurns;
  }
};

// The two halves of an orientation, for objects that are rotated about one point and scaled about another.
struct OrientationMath {
  static engine::Vec3 RotateVector(const TileOrientation& orientation, engine::Vec3 vector);
  static engine::Vec2 RotatePoint(const TileOrientation& orientation, engine::Vec2 point);
  static engine::Vec3 ScaleVector(const TileOrientation& orientation, engine::Vec3 vector);
  static engine::Vec2 ScalePoint(const TileOrientation& orientation, engine::Vec2 point);
};

}  // namespace foundation
