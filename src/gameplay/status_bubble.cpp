/*
 * Turns hint codes into a picture that pops up and shrinks away. Codes from the channel choose the
 * picture, while requested codes without one are turned into a tap command for the controls.
 */
#include "gameplay/status_bubble.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/tween/transform_tweens.h"

namespace gameplay {

using engine::Ease;

REGISTER_COMPONENT(StatusBubble);

void StatusBubble::Awake() { GetTransform().SetLocalScale({}); }

void StatusBubble::Wire(HintChannel& hints, const engine::Stream<int>& source, foundation::ReactiveStateModel& controls,
                        const engine::Stream<engine::Unit>& placed) {
  hints.Duration = engine::Max(0.1f, _duration);
  hints.Codes().Subscribe(*this, [this](int code) { SetHint(code); });
  // SetVisible starts a shrinking tween, which must be killed before the scale is set or it would
  // go on writing to it.
  placed.Subscribe(*this, [this] {
    SetVisible(false);
    engine::Kill(_tween);
    GetTransform().SetLocalScale({});
  });
  source.Where([this](int code) { return IsUnshown(code); }).Subscribe(*this, [&controls] {
    controls.Command.Set(std::make_shared<foundation::TapCommand>());
  });
}

engine::Ref<engine::Sprite> StatusBubble::FindPicture(int code) const {
  const auto found = std::ranges::find(_icons, code, &Icon::Code);
  return found == _icons.end() ? nullptr : found->Picture;
}

// Code 0 means no hint, so it never counts as a tap.
bool StatusBubble::IsUnshown(int code) const { return code != 0 && !FindPicture(code); }

bool StatusBubble::ContainsPoint(engine::Vec2 point) const {
  return _isTappable && Get<engine::SpriteRenderer>().Bounds().Contains(point);
}

void StatusBubble::SetHint(int code) {
  const auto picture = code == 0 ? nullptr : FindPicture(code);
  // Without a new picture the old one stays, so that it can be seen shrinking.
  if (picture) _icon->SetSprite(picture);
  SetVisible(static_cast<bool>(picture));
}

void StatusBubble::SetVisible(bool isVisible) {
  // Returns early if nothing changes, so a repeated hint does not restart the tween.
  if (std::exchange(_isVisible, isVisible) == isVisible) return;
  engine::Kill(_tween);
  _tween =
      engine::ScaleTo(GetTransform(), isVisible ? 1.f : 0.f, 0.5f).SetEase(isVisible ? Ease::OutBack : Ease::InBack);
}

}  // namespace gameplay
