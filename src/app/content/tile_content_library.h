// The look of a level and the objects that can stand in it. The colors are always known; the rest is loaded with the
// level.
//
//   co_await look.LoadAsync();
//   _front->SetSprite(look.PickFirst(BlockKind::Earth, variant));
//   if (const auto definition = look.FindThird(record.DefinitionId)) ...
#pragma once

#include <map>

#include "app/content/loadable_content.h"
#include "app/content/world_object_definition.h"
#include "app/pools/pool_runner.h"
#include "engine/audio/audio_clip.h"
#include "foundation/cells/cell_block_state.h"

namespace app {

// Drawn over the borders of blocks, towards the air and each other, to hide that the ground is made of squares.
class GroundEdgeSet : public engine::Asset {
 public:
  using Sprites = std::vector<engine::Ref<engine::Sprite>>;

  static auto Fields() {
    using engine::Field;
    using G = GroundEdgeSet;
    return engine::FieldList(Field("tops", &G::Tops), Field("sides", &G::Sides), Field("undersides", &G::Undersides),
                             Field("corners", &G::Corners), Field("joints", &G::Joints));
  }

  Sprites Tops, Undersides;
  Sprites Sides, Corners;  // for ground on the left; mirrored for the other side
  Sprites Joints;          // drawn across the border of two blocks
};

// The pictures and effects of one kind of block.
class TileContentSet : public engine::Asset {
 public:
  using Sprites = GroundEdgeSet::Sprites;

  static auto Fields() {
    using engine::Field;
    using T = TileContentSet;
    return engine::FieldList(Field("firstPool", &T::FirstPool), Field("secondPool", &T::SecondPool),
                             Field("thirdPool", &T::ThirdPool), Field("first", &T::FirstVariants),
                             Field("second", &T::SecondVariants), Field("third", &T::ThirdVariants),
                             Field("edges", &T::Edges));
  }

  engine::Ref<PoolSettings> FirstPool;   // the effect that eats the block away
  engine::Ref<PoolSettings> SecondPool;  // debris when it bursts
  engine::Ref<PoolSettings> ThirdPool;   // debris when it is dug
  Sprites FirstVariants;                 // the block
  Sprites SecondVariants;                // growth on top, visible if nothing is above
  Sprites ThirdVariants;                 // drawn in front of it; may be empty
  engine::Ref<GroundEdgeSet> Edges;
};

struct KindSetEntry {
  foundation::BlockKind Kind = foundation::BlockKind::None;
  std::string Key;  // the address of its TileContentSet

  static auto Fields() {
    return engine::FieldList(engine::Field("kind", &KindSetEntry::Kind, engine::SavedAs<engine::ByName>),
                             engine::Field("key", &KindSetEntry::Key));
  }
};

// The side on which the rock lies, seen from the open.
enum class EdgeSide : int { Left = 1, Right = 2, Below = 4, Above = 8 };
constexpr auto NamesOf(EdgeSide) {
  return std::to_array<engine::EnumName<EdgeSide>>(
      {{EdgeSide::Left, "left"}, {EdgeSide::Right, "right"}, {EdgeSide::Below, "below"}, {EdgeSide::Above, "above"}});
}

// A decoration that grows out of the dark rock around a level, such as a root.
struct EdgeDecoration {
  EdgeSide Side = EdgeSide::Above;
  engine::Ref<engine::GameObject> Prefab;  // hangs down; rotated for the other sides
  float RotationSpread = 0;                // in degrees, either way

  static auto Fields() {
    using engine::Field;
    using E = EdgeDecoration;
    return engine::FieldList(Field("side", &E::Side, engine::SavedAs<engine::ByName>), Field("prefab", &E::Prefab),
                             Field("spread", &E::RotationSpread));
  }
};

class EdgeDecorationSet final : public engine::Asset {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("decorations", &EdgeDecorationSet::Decorations)); }

  std::vector<EdgeDecoration> Decorations;
};

// An object that is the same in all levels but looks different in each.
struct BatchEntry {
  engine::Ref<WorldObjectDefinition> Target;
  std::string Key;  // the address of the definition with its prefab for this look

  static auto Fields() {
    return engine::FieldList(engine::Field("target", &BatchEntry::Target), engine::Field("key", &BatchEntry::Key));
  }
};

class TileContentLibrary : public LoadableContent {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TileContentLibrary;
    return engine::FieldList(
        foundation::KeyedAsset::Fields(), Field("background", &T::Background), Field("edgeColor", &T::EdgeColor),
        Field("edgeDecorations", &T::ExtraKey), Field("air", &T::AirKeys), Field("depth", &T::DepthKeys),
        Field("blocks", &T::KindSets), Field("backdrops", &T::RandomKeys), Field("collectables", &T::FirstKey),
        Field("decoration", &T::SecondKey), Field("places", &T::ThirdKey), Field("mechanics", &T::BatchEntries));
  }

  engine::Color Background = engine::Color::FromHex(0x14182b);
  engine::Color EdgeColor;                      // of the rock around the level
  std::string ExtraKey;                         // the address of its EdgeDecorationSet
  std::vector<std::string> AirKeys, DepthKeys;  // addresses or labels of clips, for the sounds of these names

  std::vector<KindSetEntry> KindSets;   // at least earth and stone: other kinds fall back on them
  std::vector<std::string> RandomKeys;  // backdrops; each load picks one at random
  // Addresses or labels of definitions.
  std::vector<std::string> FirstKey;     // collectibles
  std::vector<std::string> SecondKey;    // decoration
  std::vector<std::string> ThirdKey;     // places where something happens
  std::vector<BatchEntry> BatchEntries;  // mechanics

  // --- After loading

  const TileContentSet& GetSet(foundation::BlockKind kind) const;
  // One of the kind's variants; any index is valid. Throws if there are none; PickThird returns an absent one instead.
  engine::Ref<engine::Sprite> PickFirst(foundation::BlockKind kind, int index) const;
  engine::Ref<engine::Sprite> PickSecond(foundation::BlockKind kind, int index) const;
  engine::Ref<engine::Sprite> PickThird(foundation::BlockKind kind, int index) const;
  // Null if the kind has no such pool or, with an error in the log, if the pool has no such class.
  template <class T>
  T* SpawnFirst(foundation::BlockKind kind) const {
    return SpawnFrom<T>(GetSet(kind).FirstPool);
  }
  template <class T>
  T* SpawnSecond(foundation::BlockKind kind) const {
    return SpawnFrom<T>(GetSet(kind).SecondPool);
  }
  template <class T>
  T* SpawnThird(foundation::BlockKind kind) const {
    return SpawnFrom<T>(GetSet(kind).ThirdPool);
  }
  const engine::Ref<engine::Sprite>& GetBackdrop() const { return _backdrop; }
  const engine::Ref<EdgeDecorationSet>& GetEdgeDecorations() const { return _extra; }  // may be absent
  using Clips = std::vector<engine::Ref<engine::AudioClip>>;
  const Clips& GetAir() const { return _air; }
  const Clips& GetDepth() const { return _depth; }

  // Absent if there is none with that key.
  engine::Ref<WorldObjectDefinition> FindFirst(std::string_view key) const { return _first.Find(key); }
  engine::Ref<WorldObjectDefinition> FindSecond(std::string_view key) const { return _second.Find(key); }
  engine::Ref<WorldObjectDefinition> FindThird(std::string_view key) const { return _third.Find(key); }
  engine::Ref<WorldObjectDefinition> FindEntry(std::string_view key) const;  // the part that all levels share
  engine::Ref<WorldObjectDefinition> FindBatch(const WorldObjectDefinition& entry) const;  // its version in this look
  std::vector<const ObjectRegistry*> GetAllRegistries() const { return {&_second, &_third, &_batch, &_first}; }

 private:
  engine::Task<> LoadParts(engine::Owner& content) override;
  void ForgetParts() override;
  template <class T>
  static T* SpawnFrom(const engine::Ref<PoolSettings>& pool) {
    return pool ? pool->GetRunner().template Spawn<T>() : nullptr;
  }

  std::map<foundation::BlockKind, engine::Ref<TileContentSet>> _sets;
  engine::Ref<engine::Sprite> _backdrop;
  engine::Ref<EdgeDecorationSet> _extra;
  Clips _air, _depth;
  ObjectRegistry _first, _second, _third, _batch;
};

// All looks that a level can have; the first one is the default.
class LevelLookCatalog : public foundation::KeyedSingleton<LevelLookCatalog, TileContentLibrary> {
 public:
  using KeyedSingleton::KeyedSingleton;
};

}  // namespace app
