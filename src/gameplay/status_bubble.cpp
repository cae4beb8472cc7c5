#include "gameplay/status_bubble.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/tween/transform_tweens.h"

namespace gameplay {

using engine::Ease;

REGISTER_COMPONENT(StatusBubble);

void StatusBubble::Awake() { GetTransform().SetLocalScale({}); }

void StatusBubble::Wire(HintChannel& hints, const engine::Stream<engine::Unit>& placed) {
  hints.Duration = engine::Max(0.1f, _duration);
  hints.Codes().Subscribe(*this, [this](int code) { SetHint(code); });
  placed.Subscribe(*this, [this] {
    SetVisible(false);
    engine::Kill(_tween);
    GetTransform().SetLocalScale({});
  });
}

void StatusBubble::SetHint(int code) {
  const auto found = std::ranges::find(_icons, code, &Icon::Code);
  const bool hasPicture = code != 0 && found != _icons.end() && found->Picture;
  if (hasPicture) _icon->SetSprite(found->Picture);
  SetVisible(hasPicture);
}

void StatusBubble::SetVisible(bool isVisible) {
  if (std::exchange(_isVisible, isVisible) == isVisible) return;
  engine::Kill(_tween);
  _tween =
      engine::ScaleTo(GetTransform(), isVisible ? 1.f : 0.f, 0.5f).SetEase(isVisible ? Ease::OutBack : Ease::InBack);
}

}  // namespace gameplay
