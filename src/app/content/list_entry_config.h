// An entry of a list, such as an object that an editor can place.
#pragma once

#include "engine/graphics/sprite.h"
#include "foundation/catalogs/keyed_catalog.h"

namespace app {

class ListEntryConfig : public foundation::KeyedAsset {
 public:
  static auto Fields() {
    using engine::Field;
    using L = ListEntryConfig;
    return engine::FieldList(foundation::KeyedAsset::Fields(), Field("title", &L::Title), Field("icon", &L::Icon),
                             Field("hidden", &L::IsHidden), Field("label", &L::Label));
  }

  std::string Title;
  engine::Ref<engine::Sprite> Icon;
  bool IsHidden = false;  // known, but not offered
  std::string Label;      // entries with the same label are grouped

  const std::string& GetLabel() const {
    static const std::string other = "Other";
    return Label.empty() ? other : Label;
  }
};

}  // namespace app
