// The sprites that represent each kind of amount, on their own and inside texts.
//
//   icon.SetSprite(AmountKindCatalog::Instance()->GetSprite(AmountKind::Gems));
//   label.SetText("5 " + AmountKindCatalog::Instance()->GetSpriteTag(AmountKind::Gems));  // "5 <sprite=2>"
#pragma once

#include <map>
#include <optional>

#include "foundation/amounts/amounts.h"
#include "foundation/catalogs/single_asset.h"

namespace engine {
class Sprite;
}

namespace foundation {

struct AmountKindEntry {
  AmountKind Kind = AmountKind::None;
  engine::Ref<engine::Sprite> Sprite;
  int SpriteIndex = -1;  // in texts, as in "<sprite=2>"

  static auto Fields() {
    return engine::FieldList(engine::Field("kind", &AmountKindEntry::Kind),
                             engine::Field("sprite", &AmountKindEntry::Sprite),
                             engine::Field("spriteIndex", &AmountKindEntry::SpriteIndex));
  }
  std::string GetSpriteTag() const;
};

class AmountKindCatalog final : public SingleAsset<AmountKindCatalog> {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("entries", &AmountKindCatalog::Entries)); }

  // Called once at the start, so that texts can show the sprites.
  static void ShowInTexts();

  // Null, absent or empty if the kind has no entry.
  const AmountKindEntry* FindEntry(AmountKind kind) const;
  engine::Ref<engine::Sprite> GetSprite(AmountKind kind) const;
  std::string GetSpriteTag(AmountKind kind) const;

  std::vector<AmountKindEntry> Entries;

 private:
  mutable std::optional<std::map<AmountKind, AmountKindEntry, std::less<>>> _index;  // built on first use
};

}  // namespace foundation
