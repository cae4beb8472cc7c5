// The character's looks: turns what it does into animator parameters, and shows what it carries, which way it faces and
// how long it can still fly. Its parts are in content/character/view.json; content/character/acts.json says which
// parameter leads to which motion.
#pragma once

#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/ui/graphic.h"
#include "gameplay/character_context.h"
#include "gameplay/particles.h"
#include "gameplay/status_bubble.h"

namespace gameplay {

class CharacterAnimatorView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using V = CharacterAnimatorView;
    return engine::FieldList(Field("figure", &V::_figure), Field("turning", &V::_turning),
                             Field("flight", &V::_flyParticles), Field("bubble", &V::_statusBubble),
                             Field("label", &V::_label), Field("labelRoot", &V::_labelRoot),
                             Field("flipDelay", &V::_flipDelay));
  }

  void Wire(CharacterContext& context, foundation::ReactiveStateModel& controls);

 private:
  void BindMotion(const CharacterBody& body, const world::BodyStateModel& movement);
  void BindPushing(const CharacterBody& body, const world::BodyStateModel& movement);
  void BindFlight(const CharacterBody& body);
  void BindShelter(const world::HitReceiverModel& status);
  void OnEvent(const CharacterEvent& event);
  void HandleEvent(const CharacterEvent& event);
  void SetFacing(bool isRight);
  void SetSkinFlags(bool isGuarded, bool canFly);
  void ShowSkin();
  void ShowRemaining(const CharacterBody& body);
  // The fainter of these two applies: whether the character is there at all, and how it blinks after a blow.
  struct Opacity {
    float Alpha = 1;
    engine::Ref<engine::Tween> Fade{};
  };
  void FadeTo(Opacity& opacity, float alpha);

  engine::Ref<engine::Animator> _figure;    // on the skeleton's object
  engine::Ref<engine::Transform> _turning;  // above the figure
  engine::Ref<Particles> _flyParticles;
  engine::Ref<StatusBubble> _statusBubble;
  engine::Ref<engine::Label> _label;
  engine::Ref<engine::Transform> _labelRoot;
  float _flipDelay = 0.1f;  // seconds to turn round

  bool _isFacingRight = true;
  bool _isGuarded = false, _canFly = false;
  engine::Scope _pendingSkin{*this};
  std::size_t _lastEvent = std::variant_npos;
  double _lastEventTime = 0;
  engine::Property<bool> _isBlocked;  // by a wall ahead, for a while
  Opacity _presence, _shelter;
  engine::Ref<engine::Tween> _turn;
};

}  // namespace gameplay
