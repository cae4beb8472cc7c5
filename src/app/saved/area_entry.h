// A map: its identity, and the objects that are placed on it.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "app/saved/placed_object_record.h"
#include "engine/base/date_time.h"
#include "engine/objects/object.h"

namespace app {

class ContentLoader;

// Files refer to the configuration of a map by its key.
struct MapConfigKey {
  static std::string Write(const engine::Ref<ContentLoader>& config);
  static void Read(const std::string& key, engine::Ref<ContentLoader>& config);  // null if unknown
};

struct AreaEntryRecord {
  AreaEntryRecord() = default;
  explicit AreaEntryRecord(engine::Ref<ContentLoader> config);  // a new map with an id of its own

  std::string Id;  // a GUID
  engine::DateTime CreatedAt;
  engine::Ref<ContentLoader> Config;
  std::string From;  // for a copy of another player's map: the profile whose progress it begins with
  std::map<std::string, std::string> Versions;  // of the levels that were shared with it: see DeriveId

  const std::string& GetConfigName() const;
  void EnsureUniqueId();  // replaces an id that stands for "none"

  static auto Fields() {
    return engine::FieldList(
        engine::Field("id", &AreaEntryRecord::Id), engine::Field("created", &AreaEntryRecord::CreatedAt),
        engine::Field("config", &AreaEntryRecord::Config, engine::SavedAs<MapConfigKey>),
        engine::Field("from", &AreaEntryRecord::From), engine::Field("versions", &AreaEntryRecord::Versions));
  }
};

struct AreaContent {
  std::vector<PlacedObjectRecord> Objects;

  // In cells: one beyond the farthest object, and at least 10 x 10.
  engine::Vec2Int ComputeSize() const;

  static auto Fields() { return engine::FieldList(engine::Field("objects", &AreaContent::Objects)); }
};

struct AreaEntry {
  AreaEntryRecord Record;
  AreaContent Content;
  bool IsShared = false;  // by another player; not saved

  const std::string& GetId() const { return Record.Id; }
  const engine::Ref<ContentLoader>& GetConfig() const { return Record.Config; }
  const std::string& GetConfigName() const { return Record.GetConfigName(); }
  std::string GetShortId() const { return Record.Id.substr(0, 8); }
  std::string GetNumberText() const;   // "8" for the configuration "map_07"
  std::string GetDisplayName() const;  // "8 (3f2a91c0)"
  // Of its file and its progress, for those who receive it.
  std::string GetSharedKey() const { return "Shared " + Record.Id; }
  void EnsureUniqueId() { Record.EnsureUniqueId(); }
  bool LeadsTo(const std::string& level) const;  // by its id
  // Replaces ids of levels, or of the map itself, by others.
  void Redirect(const std::map<std::string, std::string>& ids);

  // Reads a file from an untrusted source; throws a FormatError if it is not a valid map.
  static std::shared_ptr<AreaEntry> Parse(std::string_view json);

  static auto Fields() {
    return engine::FieldList(engine::Field("st", &AreaEntry::Record), engine::Field("w", &AreaEntry::Content));
  }
};

}  // namespace app
