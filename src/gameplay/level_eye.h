// Where a level's camera looks: a little ahead of the character, at the height of the ground it last stood on, so that
// neither a jump nor a brief turn moves the picture. It shakes when something explodes nearby and when the character is
// beaten.
//
//   {"name": "keeper", "CharacterFollower": {}},
//   {"name": "eye", "LevelEye": {"followed": "#keeper"}}
#pragma once

#include "gameplay/character_context.h"
#include "world/message_hub.h"

namespace gameplay {

class LevelEye final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("followed", &LevelEye::_followed), Field("lead", &LevelEye::_lead),
                             Field("leadTime", &LevelEye::_leadTime), Field("leadSpeed", &LevelEye::_leadSpeed),
                             Field("turn", &LevelEye::_turn), Field("band", &LevelEye::_band),
                             Field("heightTime", &LevelEye::_heightTime), Field("fallTime", &LevelEye::_fallTime));
  }

  void Construct(CharacterContext& character, world::MessageHub* hub);  // `hub` is null where nothing can explode

  void FixedUpdate() override;
  void Update() override;

 private:
  engine::Vec2 Seen() const;  // where the character is shown, between two physics steps
  void LookAhead(float way);
  void LookLevel(float height);
  engine::Vec2 Tremble();

  engine::Ref<engine::Transform> _followed;
  float _lead = 1.5f, _leadTime = 0.4f;  // cells, seconds
  float _leadSpeed = 2.2f;               // cells a second, on top of the character's own speed
  float _turn = 0.8f;                    // cells the character goes back before the view turns as well
  float _band = 1.6f;                    // cells above the ground that do not move the picture
  float _heightTime = 0.3f, _fallTime = 0.12f;

  CharacterContext* _character = nullptr;
  engine::Vec2 _before;  // in the last physics step
  double _stepTime = 0;
  engine::Vec2 _seen;
  float _side = 1, _way = 0;  // the side to which the view leads, and how far the character has gone in one direction
  float _ahead = 0, _aheadSpeed = 0;
  float _start = 0;  // of a jump or fall
  float _ground = 0, _height = 0, _heightSpeed = 0;
  float _tremor = 0;  // 1 right next to a blast
};

}  // namespace gameplay
