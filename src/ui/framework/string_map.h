// Texts by name, as content for code to look up: which text belongs to which state.
//
//   "StringMapHolder": {"texts": {"painting": "editor.tapToPaint", "arranging": "editor.hold"}}
#pragma once

#include <map>
#include <string>

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace ui {

using StringMap = std::map<std::string, std::string>;

class StringMapHolder final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("texts", &StringMapHolder::Texts)); }

  StringMap Texts;
};

}  // namespace ui
