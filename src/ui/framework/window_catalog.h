// Where windows that are not part of a scene are loaded from: content/config/WindowCatalog.json.
#pragma once

#include <map>
#include <string>

#include "foundation/catalogs/single_asset.h"

namespace ui {

class WindowCatalog final : public foundation::SingleAsset<WindowCatalog> {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("windows", &WindowCatalog::Windows)); }

  const std::string* Find(const std::string& view) const {  // the address of its prefab, or null
    const auto found = Windows.find(view);
    return found == Windows.end() ? nullptr : &found->second;
  }

  std::map<std::string, std::string> Windows;  // by the names of their classes
};

}  // namespace ui
