/*
 * Turns contacts and use by hand into messages on a channel. The plate signals on with its first
 * load and off when the last one leaves. The others share a base that passes each use of the zone
 * to Interact: the lever sends a pulse without a state, while the clockwork signals on when wound
 * and off when it has run down. Their progress passes through SetProgress, which informs the
 * animator and the subscribers.
 */
#include "gameplay/mechanics/switches.h"

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "foundation/bodies/contact_relay.h"
#include "foundation/views/tween_visibility.h"
#include "world/mechanics/param_ranges.h"

namespace gameplay {

using app::SoundId;
using engine::Collider;
using foundation::TweenVisibility;

REGISTER_COMPONENT(SignalButton);
REGISTER_COMPONENT(ChannelLever);
REGISTER_COMPONENT(TimedSwitch);

// --- The plate

void SignalButton::OnInitialized() {
  DeclareChannel();
  Model().IsActive.Subscribe(*this, [this](bool isActive) { Get<engine::Rigidbody>().SetSimulated(isActive); });
  auto& plate = Get<foundation::ContactRelay>();
  // Staying, not Entered: a character that is led onto the plate weighs on it only once it is free.
  plate.Staying.Subscribe(*this, [this](Collider* other) {
    const bool isHeavy = !other->IsTrigger() && other->Body() && other->Body()->Type() == engine::BodyType::Dynamic;
    // Staying reports the same collider repeatedly, so only a new insertion counts, and only the
    // first load switches on.
    if (isHeavy && _load.insert(other).second && _load.size() == 1) SwitchOn();
  });
  plate.Exited.Subscribe(*this, [this](Collider* other) {
    // Colliders that never counted as heavy are not in the set, so their leaving cannot switch the
    // plate off.
    if (_load.erase(other) != 0 && _load.empty()) SwitchOff();
  });
}

void SignalButton::SwitchOn() {
  Signal(true);
  Play(SoundId::SwitchOn);
  if (GetAnimator()) GetAnimator()->SetBool(PressedParameter, true);
}

void SignalButton::SwitchOff() {
  Signal(false);
  Play(SoundId::SwitchOff);
  if (GetAnimator()) GetAnimator()->SetBool(PressedParameter, false);
}

// --- Those used by hand

void ChannelProgressMechanic::OnInitialized() {
  // Virtual, so that a subclass can add parameters to the channel before the zone is connected.
  DeclareParams();
  _zone->Enabled.Follow(*this, Model().IsActive);
  _zone->Command.Subscribe(*this, [this] {
    Play(SoundId::Press);
    Interact();
  });
}

void ChannelProgressMechanic::SetProgress(float progress) {
  // The new value is stored before anyone is told, so a subscriber that calls Progress() already
  // gets it.
  const float before = std::exchange(_progress, progress);
  if (GetAnimator()) GetAnimator()->SetFloat(ProgressParameter, progress);
  ProgressChanged.Publish({before, progress});
}

void ChannelLever::Interact() {
  engine::Log::Message("{}: switches channel {}", Name(), Channel());
  GetMessageHub().Publish(foundation::ChannelPulse(*this, Channel()));
  SetProgress(Progress() == 0 ? 1 : 0);
}

// --- The clockwork

void TimedSwitch::OnInitialized() {
  ChannelProgressMechanic::OnInitialized();
  ProgressChanged.Subscribe(*this, [this](float from, float to) { ShowProgress(from, to); });
  _labelRoot->SetLocalScale({});
  // Going from 0 to 0 neither pops nor hides the label; it only sets the text to 0.
  SetProgress(0);
}

void TimedSwitch::DeclareParams() {
  ChannelProgressMechanic::DeclareParams();
  auto& duration = AddParamDefinition<foundation::FloatParamDefinition>(
      "duration", foundation::ParamFormat::FloatToInvariant(_duration), world::FloatRange(1, 10));
  duration.Value.Subscribe(*this, [this](float seconds) { _duration = seconds; });
}

void TimedSwitch::Interact() {
  constexpr float WindingTime = 0.25f;
  // The time shrinks with what is left to wind: a full winding takes 0.25 seconds, one from 0.6
  // only 0.1.
  RunTo(1, (1 - Progress()) * WindingTime).OnComplete([this] { OnFilled(); });
}

void TimedSwitch::OnFilled() {
  Signal(true);
  // Linear, so that the label counts the seconds evenly. Progress is 1 after winding, which makes
  // this the full duration.
  RunTo(0, Progress() * _duration).SetEase(engine::Ease::Linear).OnComplete([this] { Signal(false); });
}

engine::Tween& TimedSwitch::RunTo(float progress, float seconds) {
  // Only one tween may drive the progress; winding and running down would otherwise pull against
  // each other.
  engine::Kill(_tween);
  auto& tween = engine::TweenTo<float>(
      *this, [this] { return Progress(); }, [this](float now) { SetProgress(now); }, progress, seconds);
  _tween = tween;
  return tween;
}

void TimedSwitch::ShowProgress(float from, float to) {
  if (!_labelRoot || !_label) return;
  // Only leaving or reaching 0 pops or hides the label, so winding again halfway does not animate
  // it.
  if (from <= 0 && to > 0) TweenVisibility::Pop(*_labelRoot);
  if (from > 0 && to <= 0) TweenVisibility::ScaleHide(*_labelRoot);
  // Rounded up, so 0 appears only at the end: 3 seconds at progress 0.5 leave 1.5, shown as 2.
  _label->SetText(std::to_string(engine::CeilToInt(_duration * to)));
}

}  // namespace gameplay
