// A level: its identity (AreaRecord), its blocks and objects (AreaCells), and both together in play (CellArea).
//
//   std::shared_ptr<CellArea> area = co_await loader.LoadArea(id, true);
//   Show(area->GetLabel());                                       // "Cave (3f2a91c0)"
//   auto copy = area->Create(engine::NewGuid(), "Another cave");  // not saved yet
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/saved/placed_object_record.h"
#include "engine/base/date_time.h"
#include "engine/objects/object.h"

namespace app {

class AreaLoader;
class TileContentLibrary;

// Files refer to the look of a level by its key.
struct LevelConfigKey {
  static std::string Write(const engine::Ref<TileContentLibrary>& config);
  static void Read(const std::string& key, engine::Ref<TileContentLibrary>& config);  // null if unknown
};

// The same copy always gets the same id: friends who receive it again keep their progress.
std::string DeriveId(const std::string& id, const std::string& cells);  // for a changed level
std::string IdOfOwnCopy(const std::string& id);  // for the player's copy of one of the game's levels or maps

struct AreaRecord {
  AreaRecord() = default;
  AreaRecord(std::string id, engine::Vec2Int size, engine::Ref<TileContentLibrary> config, std::string name = {});

  AreaLoader* State = nullptr;  // where it is stored; null if nowhere yet
  int EditorMark = 0;           // 1 for levels from the editor
  std::string Id;               // a GUID
  engine::Vec2Int Size;         // in cells
  std::string Name;
  engine::DateTime CreatedAt;
  int Counter = 0;
  engine::Ref<TileContentLibrary> Config;  // its look

  // Reads a file from an untrusted source.
  static AreaRecord Parse(std::string_view json);
  void Check();  // throws a FormatError if the id is too long, and shortens a name that would fill the lists

  std::string GetName() const;        // in the player's language, for the game's own levels
  std::string GetShortLabel() const;  // from its id
  std::string GetLabel() const;       // from its name and the beginning of its id

  void SetState(AreaLoader* state);  // also sets the first look if it has none
  AreaRecord WithSize(engine::Vec2Int size) const;
  static const AreaRecord& GetDefault();  // with one cell, in the first look

  static auto Fields() {
    using engine::Field;
    using R = AreaRecord;
    return engine::FieldList(Field("state", &R::State, engine::NotSaved), Field("mark", &R::EditorMark),
                             Field("id", &R::Id), Field("size", &R::Size), Field("name", &R::Name),
                             Field("created", &R::CreatedAt), Field("counter", &R::Counter),
                             Field("config", &R::Config, engine::SavedAs<LevelConfigKey>));
  }
};

// The block on a cell. Its look is one of the variants of its kind.
struct CellBlockRecord {
  int Kind = 0;  // 0: nothing
  std::uint8_t Variant = 0;

  static CellBlockRecord Create();  // nothing, with a random variant

  static auto Fields() {
    return engine::FieldList(engine::Field("t", &CellBlockRecord::Kind), engine::Field("v", &CellBlockRecord::Variant));
  }
  bool operator==(const CellBlockRecord&) const = default;
};

struct AreaCells {
  std::vector<CellBlockRecord> Seeds;                           // one per cell, row by row
  std::optional<std::vector<PlacedObjectRecord>> BoardItems{};  // placed by the board itself, before the others
  std::vector<PlacedObjectRecord> Items;

  static auto Fields() {
    return engine::FieldList(engine::Field("t", &AreaCells::Seeds), engine::Field("s", &AreaCells::BoardItems),
                             engine::Field("o", &AreaCells::Items));
  }
};

class CellArea {
 public:
  bool IsPending = false;             // in a test play, after which editing resumes
  bool IgnoresSavedProgress = false;  // for a test play
  AreaRecord Record;
  std::shared_ptr<AreaCells> Cells = std::make_shared<AreaCells>();

  AreaLoader* GetState() const { return Record.State; }
  const std::string& GetId() const { return Record.Id; }
  engine::Vec2Int GetSize() const { return Record.Size; }
  const engine::Ref<TileContentLibrary>& GetConfig() const { return Record.Config; }
  std::string GetShortLabel() const { return Record.GetShortLabel(); }
  std::string GetLabel() const { return Record.GetLabel(); }
  std::string GetTitle() const;  // the name of its look, and its label

  void SetState(AreaLoader* state) { Record.SetState(state); }
  // Reads a file from an untrusted source; throws a FormatError if it is not a valid level.
  static std::shared_ptr<CellArea> Parse(std::string_view json);

  // The same level with a new identity. Both share their cells.
  std::shared_ptr<CellArea> Create(std::string newId, std::string newName) const;

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("pending", &CellArea::IsPending, engine::NotSaved),
                             Field("test", &CellArea::IgnoresSavedProgress, engine::NotSaved),
                             Field("st", &CellArea::Record), Field("w", &CellArea::Cells));
  }
};

}  // namespace app
