/*
 * Keeps headers in a vector and searches it from the front, which preserves their order. Find,
 * Add, Set and Remove compare names exactly, so "Host" and "host" are separate entries; the
 * methods for any case match both.
 */
#include "net/http/header_table.h"

#include <algorithm>

#include "net/io/http_extensions.h"

namespace net {

const HeaderTable::Values* HeaderTable::Find(std::string_view name) const {
  for (const auto& [key, values] : _entries) {
    if (key == name) return &values;
  }
  return nullptr;
}

HeaderTable::Values& HeaderTable::ValuesOf(std::string_view name) {
  // The cast is valid because this method is not const, so neither is the table.
  if (const Values* values = Find(name)) return const_cast<Values&>(*values);
  return _entries.emplace_back(name, Values()).second;
}

void HeaderTable::Add(std::string_view name, std::string value) { ValuesOf(name).push_back(std::move(value)); }

void HeaderTable::Set(std::string_view name, std::string value) {
  // Reusing the entry keeps the header at its place in the order.
  Values& values = ValuesOf(name);
  values.clear();
  values.push_back(std::move(value));
}

bool HeaderTable::Remove(std::string_view name) {
  return std::erase_if(_entries, [&](const auto& entry) { return entry.first == name; }) != 0;
}

bool HeaderTable::HasInAnyCase(std::string_view name) const {
  return std::ranges::any_of(_entries,
                             [&](const auto& entry) { return HttpExtensions::EqualsIgnoreCase(entry.first, name); });
}

void HeaderTable::RemoveInAnyCase(std::string_view name) {
  std::erase_if(_entries, [&](const auto& entry) { return HttpExtensions::EqualsIgnoreCase(entry.first, name); });
}

}  // namespace net
