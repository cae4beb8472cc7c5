// One level in the list of levels, with buttons to edit, to play and to delete it.
#pragma once

#include <string>

#include "app/saved/cell_area.h"
#include "engine/ui/controls.h"

namespace ui {

// Its name, followed by the one in the player's language if there is one.
std::string TitleOf(const app::AreaRecord& area);
std::string FormatSize(engine::Vec2Int size);

class AreaListEntry final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using A = AreaListEntry;
    return engine::FieldList(Field("id", &A::_idText), Field("name", &A::_nameText), Field("size", &A::_sizeText),
                             Field("date", &A::_dateText), Field("first", &A::_firstButton),
                             Field("second", &A::_secondButton), Field("third", &A::_thirdButton));
  }

  void Setup(const app::AreaRecord& record);
  void PlayRemove();  // shrinks and disappears

  const std::string& GetId() const { return _record.Id; }
  engine::Subject<app::AreaRecord> FirstAction, SecondAction, ThirdAction;  // edit, play, delete

  void Awake() override;

 private:
  engine::Ref<engine::Label> _idText, _nameText, _sizeText, _dateText;
  engine::Ref<engine::Button> _firstButton, _secondButton, _thirdButton;
  app::AreaRecord _record;
};

}  // namespace ui
