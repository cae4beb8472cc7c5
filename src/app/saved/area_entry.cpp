/*
 * Gives new maps their identity, computes their size and names, and reads them from JSON. A map
 * refers to its configuration by a key in files and by a reference in memory, and to levels by ids
 * among the parameters of its objects. Parse() lets only maps with a known configuration through,
 * on which the naming methods rely.
 */
#include "app/saved/area_entry.h"

#include <algorithm>

#include "app/content/content_loader.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/crypto/crypto.h"
#include "engine/data/json.h"
#include "foundation/cells/grid_coords.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {

std::string MapConfigKey::Write(const engine::Ref<ContentLoader>& config) { return config ? config->Key : ""; }
void MapConfigKey::Read(const std::string& key, engine::Ref<ContentLoader>& config) {
  config = MapCatalog::FindByKey(key);
}

AreaEntryRecord::AreaEntryRecord(engine::Ref<ContentLoader> config)
    : Id(engine::NewGuid()), CreatedAt(foundation::TimeShortcut::Now()), Config(config) {}

const std::string& AreaEntryRecord::GetConfigName() const { return Config->Name(); }

void AreaEntryRecord::EnsureUniqueId() {
  if (!Id.empty() && !Id.starts_with("00000000")) return;
  engine::Log::Error("a map has the id \"{}\", which means none: it gets a new one", Id);
  Id = engine::NewGuid();
}

engine::Vec2Int AreaContent::ComputeSize() const {
  engine::Vec2 size(10, 10);
  engine::Vec2Int cells;  // a position between two cells may round to the farther one
  for (const PlacedObjectRecord& object : Objects) {
    const auto [x, y] = object.Position;
    // Position 9 still fits into the minimum of 10, while 10 extends the size to 11.
    if (size.x <= x) size.x = x + 1;
    if (size.y <= y) size.y = y + 1;
    const engine::Vec2Int cell = foundation::GridCoords::ToCell(object.Position);
    cells = {std::max(cells.x, cell.x + 1), std::max(cells.y, cell.y + 1)};
  }
  return {std::max(engine::RoundToInt(size.x), cells.x), std::max(engine::RoundToInt(size.y), cells.y)};
}

std::string AreaEntry::GetNumberText() const {
  const std::string& name = GetConfigName();
  // For "map_07" these are "07", which gives "8"; "map_99" gives "100". A shorter name is taken
  // whole and then rejected for its length.
  const std::string digits = name.substr(name.size() - std::min<std::size_t>(name.size(), 2));
  if (digits.size() < 2 || digits.find_first_not_of("0123456789") != digits.npos) {
    throw engine::FormatError("map configuration \"" + name + "\": its name does not end in two digits");
  }
  return std::to_string(std::stoi(digits) + 1);
}

std::string AreaEntry::GetDisplayName() const { return GetNumberText() + " (" + GetShortId() + ")"; }

bool AreaEntry::LeadsTo(const std::string& level) const {
  return std::ranges::any_of(Content.Objects, [&](const PlacedObjectRecord& object) {
    // The name of the parameter does not matter, and one without a value matches no level.
    return std::ranges::any_of(object.Params, [&](const auto& param) { return param.second == level; });
  });
}

void AreaEntry::Redirect(const std::map<std::string, std::string>& ids) {
  const auto replace = [&](std::string& id) {
    // Each id is looked up once, in its old form: with a to b and b to c, an a becomes b, not c.
    const auto other = ids.find(id);
    if (other != ids.end()) id = other->second;
  };
  replace(Record.Id);
  for (PlacedObjectRecord& object : Content.Objects) {
    for (auto& [key, value] : object.Params) {
      if (value) replace(*value);
    }
  }
}

std::shared_ptr<AreaEntry> AreaEntry::Parse(std::string_view json) {
  auto entry = std::make_shared<AreaEntry>();
  engine::FromJson(json, *entry);
  // GetConfigName() uses the configuration without checking it, so a map without one must not get
  // past this point.
  if (!entry->GetConfig()) throw engine::FormatError("the configuration of the map is missing or unknown");
  CheckId(entry->GetId());
  CheckPlaces(entry->Content.Objects);
  return entry;
}

}  // namespace app
