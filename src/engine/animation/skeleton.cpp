/*
 * Plays named animations from the skeleton's data through a MotionPlayer, with a queue for what
 * comes next. OnEnable enters the skeleton in the animation system's list. Advance moves the
 * player, publishes its calls as events, and at an end takes the next in the queue, starts a new
 * round or stops, before it publishes the completion.
 */
#include "engine/animation/skeleton.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/animation/animation_system.h"
#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/base/errors.h"

namespace engine {

REGISTER_ASSET(SkeletonData);
REGISTER_COMPONENT(Skeleton);

const Motion& Skeleton::GetMotion(const std::string& animation) const {
  const auto found = _data->animations.find(animation);
  if (found != _data->animations.end()) return found->second;
  throw KeyMissingError(
      fmt::format("\"{}\": skeleton \"{}\" has no animation \"{}\"", Name(), _data->Name(), animation));
}

void Skeleton::Play(const std::string& animation, bool loops) {
  _player.Start(GetMotion(animation), _data, GetObject());
  _playing = animation;
  _loops = loops;
  _queue.clear();
}

void Skeleton::Enqueue(const std::string& animation, bool loops) {
  if (_playing.empty()) return Play(animation, loops);
  // Called only for its exception, so that an unknown name fails here and not when its turn comes.
  GetMotion(animation);
  _queue.push_back({animation, loops});
}

void Skeleton::Clear() {
  _player.Stop();
  _playing.clear();
  _queue.clear();
}

void Skeleton::SetSkin(const std::string& skin) {
  _skin = skin;
  if (!_data) return;
  for (auto& name : _data->skins) {
    for (int i = 0; i < GetObject().ChildCount(); ++i) {
      if (auto& child = GetObject().Child(i); child.Name() == name) child.SetActive(name == skin);
    }
  }
}

void Skeleton::SetFlipped(bool isFlipped) {
  _isFlipped = isFlipped;
  const auto scale = GetTransform().LocalScale();
  GetTransform().SetLocalScale({isFlipped ? -std::abs(scale.x) : std::abs(scale.x), scale.y});
}

void Skeleton::SetToSetupPose() {
  if (!_data || _data->animations.empty()) return;
  // A temporary player sets the pose in Start and is gone, so whatever _player is playing goes on.
  MotionPlayer().Start(_data->animations.contains(_first) ? GetMotion(_first) : _data->animations.begin()->second,
                       _data, GetObject());
}

void Skeleton::OnEnable() {
  GetSystem<AnimationSystem>().skeletons.push_back(*this);
  if (!_skin.empty()) SetSkin(_skin);
  if (_playing.empty() && _data && !_first.empty()) Play(_first, _firstLoops);
}

void Skeleton::OnDisable() { std::erase(GetSystem<AnimationSystem>().skeletons, Ref(*this)); }

void Skeleton::Advance(float seconds) {
  if (_playing.empty()) return;
  const Ref<Skeleton> self = *this;
  const std::string played = _playing;
  const bool hasEnded = _player.Advance(seconds * _speed, [&](const std::string& call) {
    if (self) _events.Publish(call);
  });
  // A handler may have destroyed the skeleton, or cleared or changed what it plays.
  if (!hasEnded || !self || _playing != played) return;

  if (!_queue.empty()) {
    // Play clears the queue, so the next entry and the rest are copied first.
    const auto rest = std::vector(_queue.begin() + 1, _queue.end());
    const auto next = _queue.front();
    Play(next.animation, next.loops);
    _queue = rest;
  } else if (!_loops) {
    _playing.clear();
  } else if (!_player.Playing()->loops) {
    // The motion does not loop by itself, so each round is a new start from 0.
    _player.Start(*_player.Playing(), _data, GetObject());
  }
  _completed.Publish(played);
}

}  // namespace engine
