// The configuration of a map. The rewards of its flags and its timed content are always known; its look and the objects
// that can stand on it are loaded with the map.
#pragma once

#include "app/content/loadable_content.h"
#include "app/content/tile_sprites.h"
#include "app/content/world_object_definition.h"

namespace app {

class TileContentLibrary;

// A timed object on a map, such as a chest, which opens once.
struct TimedContent {
  std::string Key;
  int Duration = 0;  // in seconds
  foundation::AmountPair Price;
  std::vector<foundation::AmountPair> Rewards;

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("key", &TimedContent::Key), Field("duration", &TimedContent::Duration),
                             Field("price", &TimedContent::Price), Field("rewards", &TimedContent::Rewards));
  }
};

struct ContentGroup {
  std::string Name;
  std::vector<std::string> Keys;  // addresses or labels of its definitions

  static auto Fields() {
    return engine::FieldList(engine::Field("name", &ContentGroup::Name), engine::Field("keys", &ContentGroup::Keys));
  }
};

class ContentLoader : public LoadableContent {
 public:
  static auto Fields() {
    using engine::Field;
    using C = ContentLoader;
    return engine::FieldList(foundation::KeyedAsset::Fields(),
                             Field("flagReward", &C::FlagReward, engine::SavedAs<engine::ByName>),
                             Field("items", &C::Items), Field("theme", &C::PrimaryKey), Field("groups", &C::Groups),
                             Field("levelLooks", &C::MainKeys));
  }

  foundation::AmountKind FlagReward = foundation::AmountKind::None;  // paid and counted by the map's flags
  std::vector<TimedContent> Items;
  std::string PrimaryKey;  // the address of its MapTheme
  std::vector<ContentGroup> Groups;
  std::vector<std::string> MainKeys;  // addresses or labels of the looks that levels of this map can have

  const TimedContent* FindByKey(std::string_view key) const;  // null if there is none

  // Absent and empty until the map is loaded.
  const engine::Ref<MapTheme>& GetTheme() const { return _theme; }
  const std::vector<ObjectRegistry>& GetGroups() const { return _groups; }
  const foundation::ContentRegistry<TileContentLibrary>& GetMainRegistry() const { return _main; }
  engine::Ref<WorldObjectDefinition> FindInGroups(std::string_view key) const;

 private:
  engine::Task<> LoadParts(engine::Owner& content) override;
  void ForgetParts() override;

  engine::Ref<MapTheme> _theme;
  std::vector<ObjectRegistry> _groups;
  foundation::ContentRegistry<TileContentLibrary> _main;
};

// All maps of the game. Players start on the first one; nothing leads to the others yet.
class MapCatalog : public foundation::KeyedSingleton<MapCatalog, ContentLoader> {
 public:
  using KeyedSingleton::KeyedSingleton;
};

}  // namespace app
