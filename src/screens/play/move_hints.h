// Shows a new player how to walk, jump, use things and dig: each when it matters, until they have done it once.
#pragma once

#include "app/saved/player_flags.h"
#include "engine/ui/canvas.h"
#include "gameplay/character_context.h"

namespace ui {

class MoveHints final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using M = MoveHints;
    return engine::FieldList(Field("walk", &M::_walk), Field("jump", &M::_jump), Field("use", &M::_use),
                             Field("dig", &M::_dig), Field("digAhead", &M::_digAhead));
  }

  void Construct(foundation::ReactiveStateModel& controls, gameplay::CharacterContext& character,
                 app::PlayerFlags& player);
  void Update() override;

 private:
  enum Move { Walk = 1, Jump = 2, Use = 4, Dig = 8, DigAhead = 16, None = 0 };
  using Picture = engine::Ref<engine::CanvasGroup>;

  void Learn(Move move);
  void FollowMoves(const gameplay::CharacterBody& body);
  Move FindMissing(const gameplay::CharacterBody& body);
  void Show(Move move);
  void Fade(const Picture& picture, bool isShown);

  Picture _walk, _jump, _use, _dig, _digAhead;
  foundation::ReactiveStateModel* _controls = nullptr;
  gameplay::CharacterContext* _character = nullptr;
  int _known = 0;  // Moves
  Move _shown = None;
  float _shownFor = 0;   // since it mattered last
  float _stuckFor = 0;   // how long it has pushed against a step
  float _restedFor = 0;  // how long the player has done nothing
  float _lastX = 0;
  bool _hasThoughtOfDigging = false;
  engine::Scope _thoughts{*this};
};

}  // namespace ui
