/*
 * Reads levels from JSON, checks them, and makes new levels out of existing ones. Both Parse
 * functions fill their object first and check it afterwards, so a caller gets a checked level or
 * an exception. A level's identity goes through AreaRecord::Check, and its two lists of objects
 * through CheckPlaces. A look with an unknown key stays null after reading until SetState puts the
 * first one in its place.
 */
#include "app/saved/cell_area.h"

#include <fmt/format.h>

#include <algorithm>

#include "app/content/tile_content_library.h"
#include "app/saved/area_loader.h"
#include "app/saved/player_settings.h"
#include "app/texts/localization.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/random.h"
#include "engine/base/unicode.h"
#include "engine/crypto/crypto.h"
#include "engine/data/json.h"

namespace app {

std::string LevelConfigKey::Write(const engine::Ref<TileContentLibrary>& config) { return config ? config->Key : ""; }
void LevelConfigKey::Read(const std::string& key, engine::Ref<TileContentLibrary>& config) {
  config = LevelLookCatalog::FindByKey(key);
}

// The MD5 of the joined texts gives 32 hex digits, which the dashes group like a GUID: 8-4-4-4-12.
// Joining them in another order would give known copies new ids.
std::string DeriveId(const std::string& id, const std::string& cells) {
  std::string text = engine::ToHex(engine::Hash(engine::HashKind::Md5, id + cells));
  // The positions count the dashes already inserted, so they must ascend: 13 is 8 digits, one dash
  // and 4 digits.
  for (const std::size_t at : {8, 13, 18, 23}) text.insert(at, 1, '-');
  return text;
}
std::string IdOfOwnCopy(const std::string& id) { return DeriveId(id, PlayerIdProvider::GetOrCreateId()); }

// The creation time is now, and mark and counter start at 0. WithSize and CellArea::Create come
// through here, so their results do not take over these three.
AreaRecord::AreaRecord(std::string id, engine::Vec2Int size, engine::Ref<TileContentLibrary> config, std::string name)
    : Id(std::move(id)), Size(size), Name(std::move(name)), CreatedAt(engine::Clock::UtcNow()), Config(config) {}

AreaRecord AreaRecord::Parse(std::string_view json) {
  auto record = engine::FromJson<AreaRecord>(json);
  record.Check();
  return record;
}

void AreaRecord::Check() {
  constexpr std::size_t MaxName = 40;  // the editor accepts no more
  CheckId(Id);
  // Where char is signed, the bytes of non-ASCII letters are negative. Without the first test they
  // would turn into spaces.
  std::ranges::replace_if(Name, [](char letter) { return letter >= 0 && letter < ' '; }, ' ');
  auto letters = engine::ToUtf16(Name);
  if (letters.size() <= MaxName) return;
  // Lengths are in UTF-16 units: a name of 41 keeps 39 and gets the ellipsis as its 40th, so a
  // second check leaves it alone.
  letters.resize(MaxName - 1);
  if (letters.back() >= 0xD800 && letters.back() < 0xDC00) letters.pop_back();  // the first half of an emoji
  Name = engine::ToUtf8(letters) + "…";
}

std::string AreaRecord::GetName() const {
  const bool isOfTheGame = State && !State->CanSave();
  return isOfTheGame ? Localization::GetOr(GetShortLabel(), Name) : Name;
}

std::string AreaRecord::GetShortLabel() const { return "area_" + Id.substr(0, 8); }
std::string AreaRecord::GetLabel() const { return Name + " (" + Id.substr(0, 8) + ")"; }

void AreaRecord::SetState(AreaLoader* state) {
  State = state;
  if (!Config) Config = LevelLookCatalog::FirstItem();
}

AreaRecord AreaRecord::WithSize(engine::Vec2Int size) const {
  AreaRecord record(Id, size, Config, Name);
  record.State = State;
  return record;
}

const AreaRecord& AreaRecord::GetDefault() {
  static AreaRecord record("00000000-0000-0000-0000-000000000000", {1, 1}, nullptr);
  // Asks again on later calls as long as the look is null.
  if (!record.Config) record.Config = LevelLookCatalog::FirstItem();
  return record;
}

CellBlockRecord CellBlockRecord::Create() { return {0, static_cast<std::uint8_t>(engine::Random::Range(0, 255))}; }

// Needs a look, so SetState must have run on a level whose file named none that is known.
std::string CellArea::GetTitle() const { return Record.Config->Name() + " " + GetLabel(); }

std::shared_ptr<CellArea> CellArea::Create(std::string newId, std::string newName) const {
  auto area = std::make_shared<CellArea>();
  area->Record = AreaRecord(std::move(newId), GetSize(), GetConfig(), std::move(newName));
  area->Cells = Cells;
  area->SetState(GetState());
  return area;
}

std::shared_ptr<CellArea> CellArea::Parse(std::string_view json) {
  auto area = std::make_shared<CellArea>();
  engine::FromJson(json, *area);
  area->Record.Check();
  const auto [width, height] = area->GetSize();
  // Null cells count as 0 blocks and fail the next test, so they can be dereferenced after it.
  const auto count = area->Cells ? area->Cells->Seeds.size() : 0;
  // In 32 bits, 65536 x 65536 would wrap to 0 and match an empty list.
  const bool isWhole = width > 0 && height > 0 && count == static_cast<std::uint64_t>(width) * height;
  if (!isWhole) throw engine::FormatError(fmt::format("a level of {} x {} cells has {} blocks", width, height, count));
  if (std::max(width, height) > AreaLimits::Side) {
    throw engine::FormatError(fmt::format("{} x {} cells are too many", width, height));
  }
  for (const CellBlockRecord& block : area->Cells->Seeds) {
    if (block.Kind < 0) throw engine::FormatError(fmt::format("there are no blocks of kind {}", block.Kind));
  }
  CheckPlaces(area->Cells->Items);
  CheckPlaces(area->Cells->BoardItems.value_or(std::vector<PlacedObjectRecord>()));
  return area;
}

}  // namespace app
