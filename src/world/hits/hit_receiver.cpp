/*
 * Turns hits into damage through streams. A hit has to pass the block, the first matching reaction
 * and a cooldown for its kind; ReactionFired then runs at once or from a timer. The subscriptions
 * made in Initialize lower Count, from which IsDepleted follows, and block more hits until Shelter
 * has passed. A kill request skips those checks and fires the whole Count.
 */
#include "world/hits/hit_receiver.h"

#include <algorithm>

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/streams/timer.h"

namespace world {

REGISTER_ASSET(ReactionList);
REGISTER_COMPONENT(ReactionListSource);

void HitReceiverModel::Initialize() {
  if (Reactions.Value().empty()) {
    std::vector<HitReaction> all;
    for (const auto& [kind, name] : NamesOf(HitKind())) all.push_back({kind});
    Reactions.Set(std::move(all));
  }
  LifeRequests.Subscribe(*this, [this] { Count.Set(Count.Value() + 1); });
  Hits.Subscribe(*this, [this](const HitRecord& hit) { HandleHit(hit); });
  KillRequests.Subscribe(*this, [this] { FireCount(); });
  ResetRequests.Subscribe(*this, [this] { Reset(); });

  // Count goes down first, since the block depends on the new IsDepleted: 2 - 1 leaves 1 and
  // blocks, while 1 - 1 leaves 0 and does not.
  ReactionFired.Subscribe(*this, [this](int value) {
    Count.Set(Count.Value() - value);
    IsBlocked.Set(!IsDepleted.Value());
  });
  ReactionFired.Where([this] { return !IsDepleted.Value(); }).Throttle(Shelter).Subscribe(*this, [this] {
    IsBlocked.Set(false);
  });
}

void HitReceiverModel::HandleHit(const HitRecord& hit) {
  if (IsBlocked.Value()) return;
  const auto& reactions = Reactions.Value();
  const auto reaction = std::ranges::find_if(reactions, [&](const HitReaction& r) { return r.Matches(hit); });
  if (reaction == reactions.end() || reaction->Kind == HitKind::None) return;
  // Asked last, because passing it records the time; a hit without a reaction must not start a
  // cooldown.
  if (!CooldownPassed(hit.Kind)) return;
  if (hit.Source) hit.Source();
  if (hit.Value != 0) ScheduleReaction(hit.Value, reaction->Delay);
}

bool HitReceiverModel::CooldownPassed(HitKind kind) {
  const double now = engine::Clock::GameTime();
  const auto [last, isFirst] = _lastHitTime.try_emplace(kind, now);
  if (!isFirst && static_cast<float>(now - last->second) < Cooldown) return false;
  last->second = now;
  return true;
}

void HitReceiverModel::ScheduleReaction(int value, float delay) {
  if (delay > 0) {
    engine::Timer(delay).Subscribe(_pending, [this, value] { ReactionFired.Execute(value); });
  } else {
    ReactionFired.Execute(value);
  }
}

void HitReceiverModel::FireCount() {
  // A delayed reaction would otherwise lower Count again after the kill.
  _pending.Clear();
  const int all = Count.Value();  // a copy, since the reaction changes it
  ReactionFired.Execute(all);
}

void HitReceiverModel::Reset() {
  Count.Set(1);
  IsBlocked.Set(false);
  _pending.Clear();
}

void ReactionListSource::Start() {
  auto& object = _target ? *_target : GetObject();
  foundation::ZerrelExtensions::FromSingle<HitReceiverModel>(object)->Reactions.Set(_reactions->Reactions);
}

}  // namespace world
