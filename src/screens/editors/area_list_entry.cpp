/*
 * Fills one row of the level list from a record and passes clicks on its buttons to whoever
 * subscribed to the row. Setup stores the record, and each click publishes the one stored at that
 * moment, so Setup has to come before the row is used.
 */
#include "screens/editors/area_list_entry.h"

#include <fmt/format.h>

#include "app/saved/area_loader.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/tween/transform_tweens.h"

namespace ui {

using namespace engine;
using app::AreaRecord;

REGISTER_COMPONENT(AreaListEntry);

// With "Cave" stored and "Höhle" as the translated name, the title is "Cave · Höhle"; if both are
// equal, it appears once.
std::string TitleOf(const AreaRecord& area) {
  const std::string name = area.GetName();
  return name == area.Name ? name : area.Name + " · " + name;
}

std::string FormatSize(Vec2Int size) { return fmt::format("{} × {}", size.x, size.y); }

void AreaListEntry::Awake() {
  _firstButton->Clicked().Subscribe(*this, [this] { FirstAction.Publish(_record); });
  _secondButton->Clicked().Subscribe(*this, [this] { SecondAction.Publish(_record); });
  _thirdButton->Clicked().Subscribe(*this, [this] { ThirdAction.Publish(_record); });
}

void AreaListEntry::Setup(const AreaRecord& record) {
  _record = record;
  _idText->SetText(record.Id.substr(0, 8));
  _nameText->SetText(TitleOf(record));
  _sizeText->SetText(FormatSize(record.Size));
  const DateTime day = record.CreatedAt.ToLocal();
  // A record without a loader, or with one that cannot save, gets no third button.
  _thirdButton->GetObject().SetActive(record.State && record.State->CanSave());
  _dateText->SetText(app::Localization::Format("editor.date", day.Year(), day.Month(), day.Day()));
}

void AreaListEntry::PlayRemove() {
  ScaleTo(GetTransform(), 0, 0.3f).SetEase(Ease::InSine).SetRealTime().OnComplete([this] { GetObject().Destroy(); });
}

}  // namespace ui
