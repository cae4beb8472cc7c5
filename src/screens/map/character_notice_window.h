// The character greets the player, a moment after the scene becomes visible. A touch sends it away again.
#pragma once

#include "engine/animation/skeleton.h"
#include "ui/framework/view.h"

namespace foundation {
class ThreeValueModel;
}

namespace ui {

class CharacterNoticeWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(UiViewBase::Fields(), Field("character", &CharacterNoticeWindow::_character));
  }

  void Construct(foundation::ThreeValueModel& app);

 private:
  engine::Ref<engine::Skeleton> _character;
};

}  // namespace ui
