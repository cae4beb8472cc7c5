// A motion moves parts of an object along keys over time and calls out at moments that matter: a shutter whose halves
// close and then say so. Animators and skeletons play them.
//
//   { "length": 0.4,
//     "tracks": [ { "part": "left", "property": "x", "times": [0, 0.4], "values": [-9, 0] } ],
//     "calls":  [ { "time": 0.4, "call": "FirstHalfClosed" } ] }
//
// A part is the path of a child ("body/head"), empty for the object itself. Properties: x, y, rotation, scale, scaleX,
// scaleY, alpha, active; of a control also anchorY, its height as a share of its parent's. Between two keys the value
// eases in and out.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/data/fields.h"
#include "engine/objects/game_object.h"

namespace engine {

struct MotionTrack {
  std::string part, property;
  std::vector<float> times, values;

  static auto Fields() {
    return FieldList(Field("part", &MotionTrack::part), Field("property", &MotionTrack::property),
                     Field("times", &MotionTrack::times), Field("values", &MotionTrack::values));
  }
  float At(float time) const;
};

struct MotionCall {
  float time = 0;
  std::string call;

  static auto Fields() { return FieldList(Field("time", &MotionCall::time), Field("call", &MotionCall::call)); }
};

struct Motion {
  float length = 0;
  bool loops = false;
  std::vector<MotionTrack> tracks;
  std::vector<MotionCall> calls;

  static auto Fields() {
    return FieldList(Field("length", &Motion::length), Field("loops", &Motion::loops), Field("tracks", &Motion::tracks),
                     Field("calls", &Motion::calls));
  }
};

// Components hear what the motions of their own object call.
class HearsMotion {
 public:
  virtual ~HearsMotion() = default;
  virtual void OnMotionCall(const std::string& call) = 0;
};

// Plays one motion at a time on an object.
class MotionPlayer {
 public:
  // A missing part or unknown property is logged and left out. The player stops when `source` goes, the asset that the
  // motion stands in; without one the motion must live as long as it plays. Within `blend` seconds the parts go over
  // from where they are.
  void Start(const Motion& motion, const Ref<Asset>& source, GameObject& root, float time = 0, float blend = 0);
  void Stop() { _motion = nullptr; }
  bool IsPlaying() const { return Playing(); }
  const Motion* Playing() const { return _source.Id() == 0 || _source ? _motion : nullptr; }

  // Shows the next moment, then hands every call that was passed to `call`, which may start another motion or destroy
  // anything. True when the motion came to its end; a looping one does so in every round.
  bool Advance(float seconds, const std::function<void(const std::string&)>& call);

  float Progress() const;  // in lengths: 1.5 is the middle of the second round

 private:
  struct Driven {
    const MotionTrack* track;
    std::function<void(float)> set;
    std::optional<float> before;  // where it was; switches have no way between
  };

  bool Show();  // false when that has started another motion here

  const Motion* _motion = nullptr;
  Ref<Asset> _source;
  std::vector<Driven> _driven;
  std::uint32_t _starts = 0;
  double _time = 0;  // over all rounds; a float would stumble after some hours
  float _blend = 0, _blended = 0;
  bool _isFresh = false;  // calls at time 0 are still due
};

}  // namespace engine
