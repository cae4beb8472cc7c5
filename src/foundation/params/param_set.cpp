/*
 * Stores the options of a parameter as a list of key and text pairs that is searched from the
 * front. The typed writers turn their value into text and end in Set, which replaces or appends.
 * The typed readers go through TryGet, which fetches the text and parses it.
 */
#include "foundation/params/param_set.h"

#include <algorithm>

#include "engine/base/text.h"

namespace foundation {

namespace {

// A template so that const and mutable lists both give their own kind of iterator.
template <class Entries>
auto FindKey(Entries& entries, std::string_view key) {
  return std::ranges::find(entries, key, &ParamSet::Entry::first);
}

template <class T>
bool TryGet(const ParamSet& set, std::string_view key, T& value) {
  value = {};
  ParamText text;
  // TryGetString also returns true when the set has options but not this one, so the text needs
  // its own check before it is dereferenced.
  return ParamReader::TryGetString(set, key, text) && text && engine::TryParse(*text, value);
}

}  // namespace

bool ParamSet::Remove(std::string_view key) {
  if (!Entries) return false;
  const auto found = FindKey(*Entries, key);
  if (found == Entries->end()) return false;
  // Removing the last entry leaves an empty list, not an absent one, so TryGetString still returns
  // true for this set.
  Entries->erase(found);
  return true;
}

void ParamWriter::Set(ParamSet& set, ParamSet::Entry entry) {
  if (!set.Entries) set.Entries.emplace();
  // The search reads the key from `entry`, so it must come before the moves below.
  const auto found = FindKey(*set.Entries, entry.first);
  if (found == set.Entries->end()) {
    set.Entries->push_back(std::move(entry));
  } else {
    *found = std::move(entry);
  }
}

void ParamWriter::SetInt(ParamSet& set, std::string_view key, int value) { SetText(set, key, engine::ToText(value)); }

void ParamWriter::SetFloat(ParamSet& set, std::string_view key, float value) {
  SetText(set, key, engine::ToText(value));
}

void ParamWriter::SetBool(ParamSet& set, std::string_view key, bool value) { SetText(set, key, engine::ToText(value)); }

// Replaces earlier values of these three keys and leaves other options as they are.
void ParamWriter::SetDefaultTriple(ParamSet& set) {
  SetFloat(set, MinKey, 0.5f);
  SetFloat(set, MaxKey, 3);
  SetFloat(set, StepKey, 0.25f);
}

bool ParamReader::TryGetString(const ParamSet& set, std::string_view key, ParamText& value) {
  // Cleared first, so that the caller's old text does not pass for a result.
  value.reset();
  if (!set.Entries) return false;
  const auto found = FindKey(*set.Entries, key);
  if (found != set.Entries->end()) value = found->second;
  return true;
}

bool ParamReader::TryGetInt(const ParamSet& set, std::string_view key, int& value) { return TryGet(set, key, value); }

bool ParamReader::TryGetFloat(const ParamSet& set, std::string_view key, float& value) {
  return TryGet(set, key, value);
}

bool ParamReader::TryGetValue(const ParamSet& set, std::string_view key, bool& value) {
  return TryGet(set, key, value);
}

}  // namespace foundation
