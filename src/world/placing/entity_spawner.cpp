/*
 * Turns saved records into live objects. Spawn asks the library's collections one after another,
 * and the first that knows the DefinitionId decides how the object is made; SpawnInGroups asks a
 * map's content instead. Both end in Place, decoration directly and the rest through Create, which
 * insists on a WorldEntity in the prefab. Unusable content raises an exception, while a collected
 * pickup or an unknown key is an ordinary result.
 */
#include "world/placing/entity_spawner.h"

#include "engine/context/inject.h"

namespace world {

using app::PlacedObjectRecord;
using app::WorldObjectDefinition;
using engine::Ref;
using engine::Transform;

SpawnResult EntitySpawner::Spawn(const PlacedObjectRecord& record, const SpawnRequest& request) const {
  const auto& library = request.Library;
  const std::string& key = record.DefinitionId;
  const auto make = [&](WorldObjectDefinition& definition, WorldObjectDefinition& look) {
    return SpawnResult{SpawnStatus::Spawned, Create(definition, record, look, request.Parent)};
  };

  // Goes past Create, whose check would reject a prefab without a WorldEntity.
  if (const auto decoration = library.FindSecond(key)) {
    return {SpawnStatus::Spawned, Place(*decoration, record, *decoration, request.Parent)};
  }
  if (const auto place = library.FindThird(key)) return make(*place, *place);
  if (const auto mechanic = library.FindEntry(key)) {
    // The mechanic remains the definition; the look that this library has for it contributes the
    // prefab.
    const auto look = library.FindBatch(*mechanic);
    if (!look) throw engine::KeyMissingError("\"" + key + "\" has no look in \"" + library.Key + "\"");
    return make(*mechanic, *look);
  }
  if (const auto pickup = library.FindFirst(key)) {
    // The order matters: calling an empty std::function throws, so IsCollected is tested before it
    // is called. Without it, the pickup is made.
    const bool isGone = !pickup->SpawnsAlways && request.IsCollected && request.IsCollected(record.Id);
    return isGone ? SpawnResult{SpawnStatus::Collected} : make(*pickup, *pickup);
  }
  return {SpawnStatus::NotFound};
}

Ref<WorldEntity> EntitySpawner::SpawnInGroups(const PlacedObjectRecord& record, const app::ContentLoader& map,
                                              Transform* parent) const {
  const auto definition = map.FindInGroups(record.DefinitionId);
  if (!definition) return nullptr;
  return Create(*definition, record, *definition, parent);
}

WorldEntity& EntitySpawner::Create(WorldObjectDefinition& definition, const PlacedObjectRecord& record,
                                   WorldObjectDefinition& look, Transform* parent) const {
  // A look without any prefab passes this check and is reported by Place.
  if (look.Prefab && !look.Prefab->Find<WorldEntity>()) {
    throw engine::KeyMissingError("object \"" + look.Key + "\": its prefab has no component for it");
  }
  return Place(definition, record, look, parent);
}

WorldEntity& EntitySpawner::Place(WorldObjectDefinition& definition, const PlacedObjectRecord& record,
                                  WorldObjectDefinition& look, Transform* parent) const {
  if (!look.Prefab) throw engine::MissingReferenceError("object \"" + look.Key + "\": no prefab");
  engine::GameObject& object = engine::MakeObject(*look.Prefab, parent, _container);
  auto* const own = object.Find<WorldEntity>();
  // Only decoration gets here without a WorldEntity, because Create has already refused other such
  // prefabs.
  WorldEntity& entity = own ? *own : object.Add<WorldEntity>();
  try {
    entity.Initialize(definition, record, look, parent);
  } catch (...) {
    // The object already exists when Initialize fails, so it is removed before the caller sees the
    // exception.
    object.Destroy();
    throw;
  }
  return entity;
}

}  // namespace world
