// Creates the objects of levels and maps from their records.
//
//   const SpawnResult result = spawner.Spawn(record, {.Library = look, .IsCollected = ..., .Parent = &level});
//   if (result.Status == SpawnStatus::NotFound) ...
#pragma once

#include <functional>
#include <string>

#include "app/content/content_loader.h"
#include "app/content/tile_content_library.h"
#include "app/saved/placed_object_record.h"
#include "engine/container/container.h"
#include "world/placing/world_entity.h"

namespace world {

struct SpawnRequest {
  const app::TileContentLibrary& Library;
  std::function<bool(const std::string& id)> IsCollected = nullptr;  // if so, the object is left out
  engine::Transform* Parent = nullptr;
};

enum class SpawnStatus { Spawned = 0, Collected = 1, NotFound = 2 };

struct SpawnResult {
  SpawnStatus Status = SpawnStatus::NotFound;
  engine::Ref<WorldEntity> Entity{};
};

class EntitySpawner {
 public:
  explicit EntitySpawner(engine::Container& container) : _container(container) {}

  // An object of a level. Throws if the content is invalid, and then leaves nothing behind.
  SpawnResult Spawn(const app::PlacedObjectRecord& record, const SpawnRequest& request) const;
  // An object of a map; absent if the map has none of that kind.
  engine::Ref<WorldEntity> SpawnInGroups(const app::PlacedObjectRecord& record, const app::ContentLoader& map,
                                         engine::Transform* parent) const;
  // `look` has the prefab.
  WorldEntity& Create(app::WorldObjectDefinition& definition, const app::PlacedObjectRecord& record,
                      app::WorldObjectDefinition& look, engine::Transform* parent) const;

 private:
  // Decoration needs no component of its own.
  WorldEntity& Place(app::WorldObjectDefinition& definition, const app::PlacedObjectRecord& record,
                     app::WorldObjectDefinition& look, engine::Transform* parent) const;

  engine::Container& _container;
};

}  // namespace world
