// Short messages that rise from the middle of the screen and fade. If there are many, they follow one another at short
// intervals.
//
//   messages.Show.Execute(Localization::Get("notice.storeFull"));   // a MessageService
#pragma once

#include <queue>
#include <string>

#include "app/pools/pool_settings.h"
#include "app/requests.h"
#include "engine/ui/graphic.h"
#include "ui/framework/view.h"

namespace ui {

class MessageFeedView final : public UiViewBase {
 public:
  static auto Fields() {
    return engine::FieldList(UiViewBase::Fields(), engine::Field("pools", &MessageFeedView::_pools));
  }

  void Construct(app::MessageService& messages);

 private:
  void ShowNext();

  engine::Ref<app::PoolSettings> _pools;  // with a FloatingMessageLabel
  std::queue<std::string> _pending;
};

// Belongs on the same object as the CanvasGroup that fades it.
class FloatingMessageLabel final : public app::PooledObject {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("label", &FloatingMessageLabel::_label)); }

  void Play(const std::string& text);
  void OnDisable() override;

 private:
  engine::Ref<engine::Label> _label;
};

}  // namespace ui
