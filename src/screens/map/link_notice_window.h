// Shows players the terms once, with a link to the full text. The game is paused until they agree.
#pragma once

#include <memory>
#include <string>

#include "app/texts/localized_text.h"
#include "engine/ui/controls.h"
#include "ui/framework/view.h"

namespace app {
class PlayerSettings;
}
namespace flow {
class TimeScaleRequest;
class TimeScaleStack;
}  // namespace flow

namespace ui {

class LinkNoticeWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using L = LinkNoticeWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("textKey", &L::_textKey), Field("text", &L::_noticeText),
                             Field("linkButton", &L::_linkButton), Field("confirmButton", &L::_confirmButton));
  }

  void Construct(app::PlayerSettings& settings, flow::TimeScaleStack& time);

 private:
  std::string _textKey;
  engine::Ref<app::LocalizedText> _noticeText;
  engine::Ref<engine::Button> _linkButton, _confirmButton;
  std::shared_ptr<flow::TimeScaleRequest> _pause;
};

}  // namespace ui
