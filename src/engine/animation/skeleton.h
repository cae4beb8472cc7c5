// Plays the named animations of a character or effect one after another, and publishes their events.
//
//   skeleton.Events().Subscribe(*this, [this](const std::string& event) { if (event == "hit") Strike(); });
//   skeleton.Play("dig", false);
//   skeleton.Enqueue("rest", true);
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/animation/motion.h"
#include "engine/assets/asset.h"
#include "engine/objects/component.h"
#include "engine/streams/subject.h"

namespace engine {

class SkeletonData : public Asset {
 public:
  static auto Fields() {
    return FieldList(Field("animations", &SkeletonData::animations), Field("skins", &SkeletonData::skins));
  }

  std::map<std::string, Motion> animations;
  std::vector<std::string> skins;  // each names a child that is shown while the skin is worn
};

class Skeleton final : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("data", &Skeleton::_data), Field("skin", &Skeleton::_skin),
                     Field("animation", &Skeleton::_first), Field("loops", &Skeleton::_firstLoops));
  }

  Ref<SkeletonData> Data() const { return _data; }
  void SetData(Ref<SkeletonData> data) { _data = data; }
  bool Has(const std::string& animation) const { return _data && _data->animations.contains(animation); }
  const Motion& GetMotion(const std::string& animation) const;
  float Length(const std::string& animation) const { return GetMotion(animation).length; }

  // Both throw KeyMissingError for an unknown animation. Play clears the queue.
  void Play(const std::string& animation, bool loops);
  void Enqueue(const std::string& animation, bool loops);  // after the current one, or its current round, has ended
  void Clear();                                            // stops in the current pose
  const std::string& Playing() const { return _playing; }  // empty when nothing is playing
  void SetSpeed(float speed) { _speed = speed; }

  const std::string& Skin() const { return _skin; }
  void SetSkin(const std::string& skin);
  bool IsFlipped() const { return _isFlipped; }
  void SetFlipped(bool isFlipped);  // faces left
  void SetToSetupPose();            // the start of the first animation

  Subject<std::string>& Events() { return _events; }        // the calls of its motions
  Subject<std::string>& Completed() { return _completed; }  // the animation that ended; every round of a looping one

  void OnEnable() override;
  void OnDisable() override;
  void Advance(float seconds);  // for the animation system

 private:
  struct Next {
    std::string animation;
    bool loops;
  };

  Ref<SkeletonData> _data;
  std::string _skin, _first, _playing;
  bool _firstLoops = true, _loops = false, _isFlipped = false;
  float _speed = 1;
  MotionPlayer _player;
  std::vector<Next> _queue;
  Subject<std::string> _events, _completed;
};

}  // namespace engine
