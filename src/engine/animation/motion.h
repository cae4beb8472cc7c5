// A motion animates the parts of an object with keys, and makes calls at set times: a shutter closes its halves, then
// reports it. Animators and skeletons play motions.
//
//   { "length": 0.4,
//     "tracks": [ { "part": "left", "property": "x", "times": [0, 0.4], "values": [-9, 0] } ],
//     "calls":  [ { "time": 0.4, "call": "FirstHalfClosed" } ] }
//
// A part is the path of a child ("body/head"), or empty for the object itself. Properties: x, y, rotation, scale,
// scaleX, scaleY, alpha, active; controls also have anchorY, their vertical position as a fraction of the parent's
// height. Values ease in and out between keys.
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

// Implemented by components that receive the calls of motions playing on their object.
class HearsMotion {
 public:
  virtual ~HearsMotion() = default;
  virtual void OnMotionCall(const std::string& call) = 0;
};

// Plays one motion at a time on an object.
class MotionPlayer {
 public:
  // Missing parts and unknown properties are logged and skipped. `source` is the asset that contains the motion; the
  // player stops when it is destroyed. Without a source, the motion must outlive its playback. The parts blend from
  // their current pose over `blend` seconds.
  void Start(const Motion& motion, const Ref<Asset>& source, GameObject& root, float time = 0, float blend = 0);
  void Stop() { _motion = nullptr; }
  bool IsPlaying() const { return Playing(); }
  const Motion* Playing() const { return _source.Id() == 0 || _source ? _motion : nullptr; }

  // Advances the motion, then passes each call that has come due to `call`, which may start another motion or destroy
  // anything. True when the motion has ended; for a looping one, at the end of each round.
  bool Advance(float seconds, const std::function<void(const std::string&)>& call);

  float Progress() const;  // in lengths: 1.5 is halfway through the second round

 private:
  struct Driven {
    const MotionTrack* track;
    std::function<void(float)> set;
    std::optional<float> before;  // the value to blend from; none for switches
  };

  bool Show();  // false if this has started another motion on this player

  const Motion* _motion = nullptr;
  Ref<Asset> _source;
  std::vector<Driven> _driven;
  std::uint32_t _starts = 0;
  double _time = 0;  // over all rounds; a float would lose precision after some hours
  float _blend = 0, _blended = 0;
  bool _isFresh = false;  // calls at time 0 are still due
};

}  // namespace engine
