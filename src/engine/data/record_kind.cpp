/*
 * Keeps one list of record kinds for the whole program and searches it by name or by type, within
 * one base.
 */
#include "engine/data/record_kind.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "engine/base/type_name.h"

namespace engine {

namespace {

std::vector<RecordKind>& Kinds() {
  // Created on first use, because registrations run while globals are initialized, in no fixed
  // order between files.
  static auto& all = *new std::vector<RecordKind>();
  return all;
}

}  // namespace

bool RecordKind::Add(const RecordKind& kind) {
  if (Find(*kind.base, kind.name)) {
    throw InvalidOperationError(fmt::format("two kinds of {} are called \"{}\"", TypeName(*kind.base), kind.name));
  }
  // Growing may move the entries, so results of Find and Of do not outlast a later Add.
  Kinds().push_back(kind);
  return true;
}

const RecordKind* RecordKind::Find(const std::type_info& base, std::string_view name) {
  for (const RecordKind& kind : Kinds()) {
    if (*kind.base == base && kind.name == name) return &kind;
  }
  return nullptr;
}

const RecordKind& RecordKind::Of(const std::type_info& base, const std::type_info& type) {
  for (const RecordKind& kind : Kinds()) {
    // Only the exact type matches, not one derived from it.
    if (*kind.base == base && *kind.record->type == type) return kind;
  }
  throw KeyMissingError(fmt::format("{} is not registered as a kind of {}", TypeName(type), TypeName(base)));
}

}  // namespace engine
