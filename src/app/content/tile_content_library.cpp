/*
 * Loads the parts of a level's look and hands out its pictures and object definitions. LoadParts
 * fills the members that the getters read, and ForgetParts empties them again. Pictures go through
 * GetSet, which replaces missing kinds of blocks, and then through Pick, which chooses the
 * variant.
 */
#include "app/content/tile_content_library.h"

#include <algorithm>

#include "engine/assets/asset_type.h"
#include "engine/base/random.h"
#include "engine/objects/game_object.h"

namespace app {

using foundation::BlockKind;

REGISTER_ASSET(TileContentSet);
REGISTER_ASSET(GroundEdgeSet);
REGISTER_ASSET(EdgeDecorationSet);
REGISTER_ASSET(TileContentLibrary);
REGISTER_ASSET(LevelLookCatalog);

namespace {

// The cast makes negative indices valid: with 4 pictures, -1 becomes 4294967295 and picks number
// 3.
engine::Ref<engine::Sprite> Pick(const TileContentSet::Sprites& variants, int index) {
  if (variants.empty()) throw engine::KeyMissingError("a kind of block has no pictures");
  return variants[static_cast<unsigned>(index) % variants.size()];
}

}  // namespace

// Tries the kind itself, then earth for kinds up to Earth in the enum's order or stone for later
// ones, then the lowest kind that was loaded. It throws only for values below None or if no set
// was loaded.
const TileContentSet& TileContentLibrary::GetSet(BlockKind kind) const {
  if (kind < BlockKind::None) {
    throw engine::OutOfRangeError("there are no blocks of kind " + std::to_string(static_cast<int>(kind)));
  }
  auto found = _sets.find(kind);
  if (found == _sets.end()) found = _sets.find(kind <= BlockKind::Earth ? BlockKind::Earth : BlockKind::Stone);
  if (found == _sets.end()) found = _sets.begin();  // better blocks that all look alike than no level
  if (found == _sets.end()) throw engine::KeyMissingError("look \"" + Name() + "\": no blocks at all");
  return *found->second;
}

engine::Ref<engine::Sprite> TileContentLibrary::PickFirst(BlockKind kind, int index) const {
  return Pick(GetSet(kind).FirstVariants, index);
}
engine::Ref<engine::Sprite> TileContentLibrary::PickSecond(BlockKind kind, int index) const {
  return Pick(GetSet(kind).SecondVariants, index);
}
engine::Ref<engine::Sprite> TileContentLibrary::PickThird(BlockKind kind, int index) const {
  const auto& variants = GetSet(kind).ThirdVariants;
  return variants.empty() ? nullptr : Pick(variants, index);
}

// Searches the settings, not the loaded registries, so it also works before a load.
engine::Ref<WorldObjectDefinition> TileContentLibrary::FindEntry(std::string_view key) const {
  const auto found =
      std::ranges::find_if(BatchEntries, [key](const auto& entry) { return entry.Target && entry.Target->Key == key; });
  return found == BatchEntries.end() ? nullptr : found->Target;
}

engine::Ref<WorldObjectDefinition> TileContentLibrary::FindBatch(const WorldObjectDefinition& entry) const {
  return _batch.Find(entry.Key);
}

engine::Task<> TileContentLibrary::LoadParts(engine::Owner& content) {
  for (const KindSetEntry& entry : KindSets) {
    // A set that cannot be loaded gets no entry, which lets GetSet fall back on another.
    if (const auto set = co_await LoadPart<TileContentSet>(content, entry.Key)) _sets[entry.Kind] = set;
  }
  if (!RandomKeys.empty()) {
    const int drawn = engine::Random::Range(0, static_cast<int>(RandomKeys.size()));
    _backdrop = co_await LoadPart<engine::Sprite>(content, RandomKeys[static_cast<std::size_t>(drawn)]);
  }
  if (!ExtraKey.empty()) _extra = co_await LoadPart<EdgeDecorationSet>(content, ExtraKey);
  co_await LoadEach<engine::AudioClip>(content, AirKeys, [this](auto& clip) { _air.emplace_back(clip); });
  co_await LoadEach<engine::AudioClip>(content, DepthKeys, [this](auto& clip) { _depth.emplace_back(clip); });
  co_await LoadInto(content, FirstKey, _first);
  co_await LoadInto(content, SecondKey, _second);
  co_await LoadInto(content, ThirdKey, _third);
  std::vector<engine::Task<engine::Ref<WorldObjectDefinition>>> batch;  // all at once: each load takes a frame
  for (const BatchEntry& entry : BatchEntries) batch.push_back(LoadPart<WorldObjectDefinition>(content, entry.Key));
  for (std::size_t i = 0; i < batch.size(); ++i) {
    const auto definition = co_await batch[i];
    const auto& target = BatchEntries[i].Target;
    // Stored under the key of the shared definition, not its own, because FindBatch searches by
    // that. The tasks are in the order of BatchEntries, so the same index fits both.
    if (definition && definition->Prefab && target) _batch.TryAdd(target->Key, *definition);
  }

  // Fills the pools of the most common block before the digging starts.
  const TileContentSet& earth = GetSet(BlockKind::Earth);
  for (const auto& pool : {earth.ThirdPool, earth.FirstPool, earth.SecondPool}) {
    if (pool) pool->GetRunner();
  }
}

// Also runs before each new load, so that clips appended by a failed one do not appear twice.
void TileContentLibrary::ForgetParts() {
  _sets.clear();
  _extra = nullptr;
  _air.clear();
  _depth.clear();
  _backdrop = nullptr;
  // Pointers, because a braced list of the registries themselves would hold copies.
  for (ObjectRegistry* const registry : {&_first, &_second, &_third, &_batch}) registry->Clear();
}

}  // namespace app
