/*
 * Slides a panel in from above once the registry holds something collected now, and out again when
 * it holds nothing of that sort. Each record replaced while badges may appear leads to a new count
 * of its definition across the registry, shown on a badge that is copied from a hidden template on
 * demand. Finds made during the way in are not lost, as the end of Show counts them all. The end
 * of Hide removes the badges.
 */
#include "screens/play/collected_panel.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/streams/combine.h"
#include "engine/tween/transform_tweens.h"
#include "engine/ui/ui_tweens.h"

namespace ui {

using namespace engine;
using board::ObjectStateRecord;

REGISTER_COMPONENT(CollectedBadge);
REGISTER_COMPONENT(CollectedPanel);

// --- One kind of thing

void CollectedBadge::Setup(const app::WorldObjectDefinition& definition) {
  _icon->SetSprite(definition.Icon);
  const int worth = definition.Reward.Amount;
  if (worth > 1) _worthText->SetText("×" + ToText(worth));
  _worthText->GetObject().SetActive(worth > 1);
  GetTransform().SetLocalScale({0.001f, 0.001f});  // its first pop makes it visible
}

void CollectedBadge::SetCount(int count) {
  const int shown = std::exchange(_shownCount, count);
  if (count <= shown) return;
  const auto write = [this, count] { _countText->SetText(ToText(count)); };
  // The first count is written at once, as the badge grows from almost nothing and would show the
  // template's text. Later ones change at the peak of the pop.
  if (shown == 0) write();
  KillTweens(*this);
  NewSequence(*this)
      .Append(ScaleTo(GetTransform(), 1.4f, 0.15f).SetEase(Ease::OutSine))
      .AppendCallback(write)
      .Append(ScaleTo(GetTransform(), 1, 0.15f).SetEase(Ease::InSine));
}

// --- All of them

void CollectedPanel::Construct(board::LevelObjectStates& level) {
  _registry = &level.Registry;
  _badgeTemplate->GetObject().SetActive(false);
  Get<RectTransform>().SetPosition(HiddenPosition());

  const auto& records = _registry->GetRecords();
  records.Replaced().Subscribe(*this,
                               [this](const std::string&, const ObjectStateRecord&, const ObjectStateRecord& now) {
                                 if (_isShown) SetCount(now.Content);
                               });
  // A find replaces a record, while emptying the registry alters their number, so both can change
  // whether the panel is wanted.
  Merge(records.Replaced().AsUnit(), records.CountChanged().AsUnit()).Subscribe(*this, [this] { Refresh(); });
}

void CollectedPanel::Refresh() {
  const bool isWanted = _registry->AnyIsCollectedNow();
  if (isWanted == std::exchange(_isWanted, isWanted)) return;
  auto& rect = Get<RectTransform>();
  KillTweens(rect);  // the end of an upward motion would remove the new badges
  isWanted ? Show() : Hide();
}

void CollectedPanel::Show() {
  MoveTo(Get<RectTransform>(), {}, 0.3f).SetEase(Ease::OutBack).OnComplete([this] {
    _isShown = true;
    // Every record of a kind asks for the same total, so three equal finds call SetCount with 3
    // three times, and just the first call pops the badge.
    for (const auto& [id, record] : _registry->GetRecords()) {
      if (record.IsCollectedNow) SetCount(record.Content);
    }
  });
}

void CollectedPanel::Hide() {
  MoveTo(Get<RectTransform>(), HiddenPosition(), 0.3f).SetEase(Ease::OutSine).OnComplete([this] {
    for (const auto& [key, badge] : _badges) badge->GetObject().Destroy();
    _badges.clear();
    _isShown = false;
  });
}

Vec2 CollectedPanel::HiddenPosition() const { return {0, Get<RectTransform>().FullSize().y * 1.5f}; }

void CollectedPanel::SetCount(const Definition& definition) {
  const auto isSame = [&](const auto& entry) {
    return entry.second.IsCollectedNow && entry.second.Content == definition;
  };
  const auto count = std::ranges::count_if(_registry->GetRecords(), isSame);
  if (count > 0) GetBadge(definition).SetCount(static_cast<int>(count));
}

CollectedBadge& CollectedPanel::GetBadge(const Definition& definition) {
  // operator[] adds an empty entry for a new key, which the block below fills.
  auto& badge = _badges[definition->Key];
  if (!badge) {
    badge = Instantiate(*_badgeTemplate, _badgeTemplate->GetTransform().Parent());
    badge->GetObject().SetActive(true);
    badge->Setup(*definition);
  }
  return *badge;
}

}  // namespace ui
