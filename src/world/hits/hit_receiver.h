// The effect of hits on an object. The attacker describes the hit; the object's reactions decide whether it counts, and
// how soon. Each hit that counts reduces the damage that the object can still take.
//
//   if (auto receiver = ZerrelExtensions::ForwardGameObject<HitReceiverModel>(other)) {
//     receiver->Hits.Execute({HitKind::Blast});
//   }
//   receiver->IsDepleted.Subscribe(*this, [this](bool isDepleted) { ... });
#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/enum_names.h"
#include "engine/data/fields.h"
#include "engine/streams/command.h"
#include "engine/streams/subject.h"
#include "foundation/models/zerrel_composite.h"

namespace world {

enum class HitKind : int {
  None = 0,
  Impact = 1,
  Stomp = 2,
  Blast = 4,
  Touch = 8,  // by a creature; does not set off kegs
  Projectile = 16
};
constexpr auto NamesOf(HitKind) {
  return std::to_array<engine::EnumName<HitKind>>({{HitKind::None, "none"},
                                                   {HitKind::Impact, "impact"},
                                                   {HitKind::Stomp, "stomp"},
                                                   {HitKind::Blast, "blast"},
                                                   {HitKind::Touch, "touch"},
                                                   {HitKind::Projectile, "projectile"}});
}

struct HitRecord {
  HitKind Kind = HitKind::None;
  float Amount = 0;  // how hard, such as the height of a fall
  int Value = 1;     // the damage; 0 is a nudge that only the attacker notices

  std::function<void()> Source = nullptr;  // called if the hit counts
};

struct HitReaction {
  HitKind Kind = HitKind::None;
  float Delay = 0;      // in seconds
  float MinAmount = 0;  // weaker hits do nothing

  bool Matches(const HitRecord& hit) const { return hit.Kind == Kind && hit.Amount >= MinAmount; }

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("kind", &HitReaction::Kind, engine::SavedAs<engine::ByName>),
                             Field("delay", &HitReaction::Delay), Field("minAmount", &HitReaction::MinAmount));
  }
};

class HitReceiverModel final : public foundation::ZerrelCompositeOf<HitReceiverModel> {
 public:
  static constexpr float Cooldown = 0.3f;  // between hits of one kind that count
  static constexpr float Shelter = 3.5f;   // after a reaction that it has survived

  engine::Subject<engine::Unit> KillRequests;
  engine::Subject<engine::Unit> LifeRequests;  // one more life
  engine::Subject<engine::Unit> ResetRequests;
  engine::Command<HitRecord> Hits;

  engine::Property<std::vector<HitReaction>> Reactions;  // the first match for a hit counts; initially one per kind
  engine::Property<int> Count{1};                        // the damage that it can still take
  engine::Property<bool> IsBlocked;                      // hits do nothing
  engine::Held<bool> IsDepleted{*this, Count.Select([](int count) { return count <= 0; })};
  engine::Command<int> ReactionFired;  // with the damage

  void Initialize() override;

  void Reset();

 private:
  void HandleHit(const HitRecord& hit);
  bool CooldownPassed(HitKind kind);
  void ScheduleReaction(int value, float delay);
  void FireCount();  // all at once

  std::map<HitKind, double> _lastHitTime;
  engine::Scope _pending{*this};  // reactions that are still to come
};

class ReactionList final : public engine::Asset {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("reactions", &ReactionList::Reactions)); }

  std::vector<HitReaction> Reactions;
};

// Sets the hit reactions of the target, by default its own object.
class ReactionListSource final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("target", &ReactionListSource::_target),
                             engine::Field("reactions", &ReactionListSource::_reactions));
  }

  void Start() override;

 private:
  engine::Ref<engine::GameObject> _target;
  engine::Ref<ReactionList> _reactions;
};

}  // namespace world
