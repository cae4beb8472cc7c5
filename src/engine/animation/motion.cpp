/*
 * Turns the keyed tracks of a motion into changes on game objects and keeps the clock that drives
 * them. Start binds each track to a setter for one property of one part and shows the first pose
 * at once; Advance then moves the clock, shows the new pose and makes the calls that have come
 * due. Setters and calls can run code that starts another motion on the same player, so _starts is
 * compared before and after them to notice that.
 */
#include "engine/animation/motion.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/objects/fadable.h"
#include "engine/ui/rect_transform.h"

namespace engine {
namespace {

// Walks down one name at a time: "body/head" is cut at position 4 to look for "body", then goes on
// from 5 with "head". An empty path gives the root, the first child of a name wins, and a name
// without a child gives null.
GameObject* FindPart(GameObject& root, const std::string& path) {
  auto* part = &root;
  for (std::size_t begin = 0; part && begin < path.size();) {
    const auto end = std::min(path.find('/', begin), path.size());
    const auto name = path.substr(begin, end - begin);
    GameObject* found = nullptr;
    for (int i = 0; i < part->ChildCount() && !found; ++i) {
      if (part->Child(i).Name() == name) found = &part->Child(i);
    }
    part = found;
    begin = end + 1;
  }
  return part;
}

// Null for a property that the part does not have.
std::function<void(float)> Setter(GameObject& part, const std::string& property) {
  // A setter may outlive its part, so it holds a Ref and does nothing once the part is destroyed.
  const Ref<GameObject> object = part;
  const auto place = [object](auto set) {
    return [object, set](float value) {
      if (object) set(object->GetTransform(), value);
    };
  };
  if (property == "x" || property == "y") {
    return place([isX = property == "x"](Transform& t, float value) {
      const auto p = t.LocalPosition();
      t.SetLocalPosition(isX ? Vec3(value, p.y, p.z) : Vec3(p.x, value, p.z));
    });
  }
  if (property == "anchorY" && part.Find<RectTransform>()) {
    return place([](Transform& t, float value) {
      auto& rect = t.Get<RectTransform>();
      rect.SetAnchors({rect.AnchorMin().x, value}, {rect.AnchorMax().x, value});
    });
  }
  if (property == "rotation") return place([](Transform& t, float value) { t.SetLocalRotation(value); });
  if (property == "scale") return place([](Transform& t, float value) { t.SetLocalScale({value, value}); });
  if (property == "scaleX") return place([](Transform& t, float v) { t.SetLocalScale({v, t.LocalScale().y}); });
  if (property == "scaleY") return place([](Transform& t, float v) { t.SetLocalScale({t.LocalScale().x, v}); });
  // Values between keys are eased fractions, so a switch from 0 to 1 flips halfway between the two
  // keys.
  if (property == "active") return place([](Transform& t, float value) { t.GetObject().SetActive(value >= 0.5f); });
  if (property == "alpha" && part.Find<Fadable>()) {
    return [fadable = Ref<Fadable>(part.Find<Fadable>())](float value) {
      if (fadable) fadable->SetAlpha(value);
    };
  }
  return nullptr;
}

// No value for properties that cannot be interpolated.
std::optional<float> Present(const GameObject& part, const std::string& property) {
  const auto& transform = part.GetTransform();
  if (property == "x") return transform.LocalPosition().x;
  if (property == "y") return transform.LocalPosition().y;
  // Start asks only after Setter has found the component, so Get has one to return.
  if (property == "anchorY") return part.Get<RectTransform>().AnchorMin().y;
  if (property == "rotation") return transform.LocalRotation();
  if (property == "scale" || property == "scaleX") return transform.LocalScale().x;
  if (property == "scaleY") return transform.LocalScale().y;
  if (property == "alpha") return part.Get<Fadable>().Alpha();
  return std::nullopt;
}

}  // namespace

// Finds the first key later than time and eases towards it from the one before; outside the keys
// the first or last value holds. With times 0 and 0.4, values -9 and 0 and time 0.1, t is 0.25,
// eased to 0.15625, which gives about -7.59. Surplus times or values are ignored, and the times
// must ascend for the binary search.
float MotionTrack::At(float time) const {
  const auto count = std::min(times.size(), values.size());
  if (count == 0) return 0;
  const auto end = times.begin() + static_cast<std::ptrdiff_t>(count);
  const auto next = static_cast<std::size_t>(std::upper_bound(times.begin(), end, time) - times.begin());
  if (next == 0 || next == count) return values[next == 0 ? 0 : count - 1];
  const float t = InverseLerp(times[next - 1], times[next], time);
  return Lerp(values[next - 1], values[next], t * t * (3 - 2 * t));
}

void MotionPlayer::Start(const Motion& motion, const Ref<Asset>& source, GameObject& root, float time, float blend) {
  ++_starts;
  _motion = &motion;
  _source = source;
  _time = time;
  _blend = blend;
  _blended = 0;
  _isFresh = true;
  _driven.clear();
  for (auto& track : motion.tracks) {
    auto* part = FindPart(root, track.part);
    auto set = part ? Setter(*part, track.property) : nullptr;
    if (set) {
      _driven.push_back({&track, std::move(set), blend > 0 ? Present(*part, track.property) : std::nullopt});
    } else {
      Log::Warning("a motion of \"{}\" moves \"{}\" of \"{}\", which does not exist", root.Name(), track.property,
                   track.part);
    }
  }
  Show();
}

float MotionPlayer::Progress() const {
  const auto* motion = Playing();
  return motion && motion->length > 0 ? static_cast<float>(_time / motion->length) : 1;
}

bool MotionPlayer::Show() {
  const double length = _motion->length;
  const auto time = static_cast<float>(_motion->loops && length > 0 ? std::fmod(_time, length) : Min(_time, length));
  const float share = _blended < _blend ? _blended / _blend : 1;
  // Activating an object may start another motion on this player: the running setters must outlast that.
  const auto start = _starts;
  auto driven = std::exchange(_driven, {});
  for (auto& [track, set, before] : driven) {
    set(before ? Lerp(*before, track->At(time), share) : track->At(time));
    // The new Start has filled _driven itself, so the old list is dropped rather than put back.
    if (start != _starts) return false;
  }
  _driven = std::move(driven);
  return true;
}

bool MotionPlayer::Advance(float seconds, const std::function<void(const std::string&)>& call) {
  if (!Playing()) return false;
  const double length = _motion->length;
  const double before = _time;
  // A motion that does not loop holds its last pose and reports its end once; _isFresh lets one
  // started at its very end still make its calls.
  const bool wasOver = !_motion->loops && before >= length && !_isFresh;
  _time += seconds;
  _blended += seconds;
  if (!Show() || wasOver) return false;

  // Collect the calls first: any of them may start another motion on this player.
  std::vector<std::string> due;
  const auto firstRound = _motion->loops && length > 0 ? static_cast<std::int64_t>(before / length) : 0;
  const auto lastRound = _motion->loops && length > 0 ? static_cast<std::int64_t>(_time / length) : 0;
  // Looks at each round that the step touches. With length 0.4, a step from 0.3 to 1 covers rounds
  // 0 to 2, and a call at 0.1 falls at 0.1, 0.5 and 0.9, of which the last two are due. A call
  // exactly at the start of the step counts only when fresh, since the step before has already
  // made it.
  for (auto round = firstRound; round <= lastRound; ++round) {
    for (auto& moment : _motion->calls) {
      const double at = moment.time + static_cast<double>(round) * length;
      if ((before < at || (_isFresh && before == at)) && at <= _time) due.push_back(moment.call);
    }
  }
  _isFresh = false;
  const bool hasEnded = _motion->loops ? lastRound > firstRound : _time >= length;
  const auto start = _starts;
  for (auto& name : due) call(name);
  // If a call has started another motion, the end of the old one is not reported.
  return hasEnded && start == _starts;
}

}  // namespace engine
