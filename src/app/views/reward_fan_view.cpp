/*
 * Spreads icons on an arc, 60 degrees apart, and lets them go after a while. RewardFanView keeps
 * its icons in a list that only grows: Show() switches them all off and then gives one to each
 * reward. The icons scale themselves in and out, and a timer held by _showing calls Hide().
 */
#include "app/views/reward_fan_view.h"

#include <cmath>
#include <numbers>

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/streams/timer.h"
#include "engine/ui/graphic.h"
#include "foundation/amounts/amount_kind_catalog.h"
#include "foundation/views/tween_visibility.h"

namespace app {

REGISTER_COMPONENT(AmountIcon);
REGISTER_COMPONENT(RewardFanView);

void AmountIcon::Show(const foundation::AmountPair& amount, engine::Vec2 place, int index) {
  _image->SetSprite(foundation::AmountKindCatalog::Instance()->GetSprite(amount.Kind));
  _text->SetText(std::to_string(amount.Amount));
  GetTransform().SetLocalPosition(place);
  foundation::TweenVisibility::ScaleShow(GetObject(), nullptr, index, 0.3f, 0.1f);
}

void AmountIcon::Hide() {
  foundation::TweenVisibility::ScaleHide(*this, [this] { GetObject().SetActive(false); });
}

void RewardFanView::Show(const std::vector<foundation::AmountPair>& rewards, engine::Vec3 place) {
  GetObject().SetActive(true);
  GetTransform().SetPosition(place);
  if (_icons.empty()) _icons.push_back(_icon);
  while (_icons.size() < rewards.size()) _icons.push_back(engine::Instantiate(*_icon, _icon->GetTransform().Parent()));
  for (const auto& icon : _icons) icon->GetObject().SetActive(false);

  constexpr float Step = 60 * std::numbers::pi_v<float> / 180;
  // Centres the fan: three rewards stand at -60, 0 and 60 degrees, a single one at 0.
  const float first = -Step * static_cast<float>(rewards.size() - 1) / 2;
  for (std::size_t i = 0; i < rewards.size(); ++i) {
    const float angle = first + Step * static_cast<float>(i);  // clockwise from straight up
    _icons[i]->Show(rewards[i], engine::Vec2(std::sin(angle), std::cos(angle)) * _radius, static_cast<int>(i));
  }
  if (_sounds) _sounds->Events.PlayId.Publish(SoundId::Taken);
  // Stops the timer of an earlier Show(), which would hide the new rewards too soon.
  _showing.Clear();
  engine::Timer(_seconds).Subscribe(_showing, [this] { Hide(); });
}

void RewardFanView::Hide() {
  _showing.Clear();
  for (const auto& icon : _icons) {
    if (icon->GetObject().IsActive()) icon->Hide();
  }
}

}  // namespace app
