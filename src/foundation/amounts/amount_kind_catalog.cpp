/*
 * Finds entries in two ways: by kind, through an index built at the first lookup, and by sprite
 * number, through a plain search that serves the text layout.
 */
#include "foundation/amounts/amount_kind_catalog.h"

#include "engine/assets/asset_type.h"
#include "engine/graphics/text_layout.h"
#include "foundation/catalogs/keyed_catalog.h"

namespace foundation {

REGISTER_ASSET(AmountKindCatalog);

std::string AmountKindEntry::GetSpriteTag() const { return "<sprite=" + std::to_string(SpriteIndex) + ">"; }

void AmountKindCatalog::ShowInTexts() {
  // Captures nothing and asks for the instance at each call, so it isn't tied to the catalog that
  // exists when it is set.
  engine::TextLayout::SetSpriteSource([](std::string_view name) -> engine::Ref<engine::Sprite> {
    int index = -1;
    if (!engine::TryParse(name, index)) return nullptr;
    for (const AmountKindEntry& entry : Instance()->Entries) {
      if (entry.SpriteIndex == index) return entry.Sprite;
    }
    return nullptr;
  });
}

const AmountKindEntry* AmountKindCatalog::FindEntry(AmountKind kind) const {
  // The index holds copies of the entries: later changes to Entries don't show up in it, and the
  // returned pointer leads into the index.
  if (!_index) _index = IndexBy(Entries, &AmountKindEntry::Kind);
  const auto found = _index->find(kind);
  return found == _index->end() ? nullptr : &found->second;
}

engine::Ref<engine::Sprite> AmountKindCatalog::GetSprite(AmountKind kind) const {
  const AmountKindEntry* const entry = FindEntry(kind);
  return entry ? entry->Sprite : nullptr;
}

std::string AmountKindCatalog::GetSpriteTag(AmountKind kind) const {
  const AmountKindEntry* const entry = FindEntry(kind);
  return entry ? entry->GetSpriteTag() : "";
}

}  // namespace foundation
