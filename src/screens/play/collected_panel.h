// What the character has found in this attempt: a badge for each kind of thing, with the number found and, if each is
// worth more than one coin or gem, what it is worth: "3 ×5". The panel comes down from above with the first find.
#pragma once

#include <map>

#include "board/object_state_registry.h"
#include "engine/tween/tween.h"
#include "engine/ui/graphic.h"

namespace ui {

class CollectedBadge final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("count", &CollectedBadge::_countText),
                             engine::Field("worth", &CollectedBadge::_worthText),
                             engine::Field("icon", &CollectedBadge::_icon));
  }

  void Setup(const app::WorldObjectDefinition& definition);
  void SetCount(int count);  // pops when there are more

 private:
  engine::Ref<engine::Label> _countText, _worthText;
  engine::Ref<engine::Image> _icon;
  int _shownCount = 0;
};

class CollectedPanel final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("badge", &CollectedPanel::_badgeTemplate)); }

  void Construct(board::LevelObjectStates& level);

 private:
  using Definition = engine::Ref<app::WorldObjectDefinition>;

  void Refresh();
  void Show();
  void Hide();
  engine::Vec2 HiddenPosition() const;
  void SetCount(const Definition& definition);
  CollectedBadge& GetBadge(const Definition& definition);

  engine::Ref<CollectedBadge> _badgeTemplate;
  const board::ObjectStateRegistry* _registry = nullptr;
  std::map<std::string, engine::Ref<CollectedBadge>> _badges;  // by the keys of their definitions
  bool _isWanted = false;
  bool _isShown = false;  // it has come to rest, and badges can appear
};

}  // namespace ui
