// Options of parameters that are lists or records, such as the values that an editor offers.
//
//   SetJson(spec, ValuesKey, std::vector<int>{1, 2, 4});
//   std::vector<int> allowed;
//   if (TryGetJson(spec, ValuesKey, allowed)) ...
//
// Include this in .cpp files only.
#pragma once

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/data/json.h"
#include "foundation/params/param_set.h"

namespace foundation {

template <class T>
void SetJson(ParamSet& set, std::string_view key, const T& value) {
  ParamWriter::SetText(set, key, engine::ToJson(value));
}

// Values that do not parse are logged.
template <class T>
bool TryGetJson(const ParamSet& set, std::string_view key, T& value) {
  ParamText text;
  if (!ParamReader::TryGetString(set, key, text) || !text) return false;
  try {
    engine::FromJson(*text, value);
    return true;
  } catch (const engine::Error& error) {
    engine::Log::Error("parameter option \"{}\": {}", key, error.what());
    return false;
  }
}

}  // namespace foundation
