// How the character moves: content/config/MotionSettings.json. Speeds are in cells a second, times in seconds.
#pragma once

#include "engine/assets/asset.h"
#include "engine/data/curve.h"
#include "engine/objects/layers.h"

namespace gameplay {

// Files store a layer by its name.
struct LayerName {
  static std::string Write(int layer) { return engine::LayerMask::Names::Write({1u << layer}).at(0); }
  static void Read(const std::string& name, int& layer) { layer = engine::Layers::Find(name); }
};

// The timing of a repeated action that starts with a pause, such as digging from cell to cell.
class ActionTiming final : public engine::Asset {
 public:
  float Rate = 0.85f;   // times a second
  float Pause = 0.25f;  // before the first time

  float Duration() const { return 1 / Rate; }
  float TotalDuration() const { return Pause + Duration(); }  // of the first time

  static auto Fields() {
    return engine::FieldList(engine::Field("rate", &ActionTiming::Rate), engine::Field("pause", &ActionTiming::Pause));
  }
};

class MotionSettings final : public engine::Asset {
 public:
  float Mass = 2.5f;
  float Gravity = 1;  // relative to everything else
  float WalkSpeed = 1.5f;
  float CoyoteTime = 0.1f;      // after walking off an edge, in which it can still jump
  float JumpHoldLimit = 0.2f;   // after a jump, in which the player can set its direction
  float JumpTurnWindow = 0.2f;  // after that, in which letting go does not slow it down
  float JumpSpeed = 4.8f;       // upwards
  engine::Curve JumpCurve = engine::Curve::Linear(0, 1, 1, 1);  // times the walk speed, by the seconds since the jump
  float HopSideSpeed = 2, HopSpeed = 4;                         // sideways and upwards
  engine::Ref<ActionTiming> Digging;                            // the pause is how long the first block resists
  float FallStartSpeed = -0.05f;
  float LandingSpeed = -0.02f;
  int MoveLayer = 0;
  int DownLayer = 0;              // once it is beaten
  engine::LayerMask ProbeLayers;  // what it can stand on; not itself

  static auto Fields() {
    using engine::Field;
    using M = MotionSettings;
    return engine::FieldList(
        Field("mass", &M::Mass), Field("gravity", &M::Gravity), Field("walkSpeed", &M::WalkSpeed),
        Field("coyoteTime", &M::CoyoteTime), Field("jumpHoldLimit", &M::JumpHoldLimit),
        Field("jumpTurnWindow", &M::JumpTurnWindow), Field("jumpSpeed", &M::JumpSpeed),
        Field("jumpCurve", &M::JumpCurve), Field("hopSideSpeed", &M::HopSideSpeed), Field("hopSpeed", &M::HopSpeed),
        Field("digging", &M::Digging), Field("fallStartSpeed", &M::FallStartSpeed),
        Field("landingSpeed", &M::LandingSpeed), Field("moveLayer", &M::MoveLayer, engine::SavedAs<LayerName>),
        Field("downLayer", &M::DownLayer, engine::SavedAs<LayerName>), Field("probeLayers", &M::ProbeLayers));
  }
};

}  // namespace gameplay
