// Header names with their values, in insertion order.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace net {

class HeaderTable {
 public:
  using Values = std::vector<std::string>;

  // Null if the name is missing. The pointer is valid only until the table changes, since a new
  // entry may move the others.
  const Values* Find(std::string_view name) const;  // case-sensitive
  void Add(std::string_view name, std::string value);
  void Set(std::string_view name, std::string value);
  bool Remove(std::string_view name);
  bool HasInAnyCase(std::string_view name) const;
  void RemoveInAnyCase(std::string_view name);

  bool IsEmpty() const { return _entries.empty(); }
  auto begin() const { return _entries.begin(); }
  auto end() const { return _entries.end(); }

 private:
  // Adds an entry without values if there is none, so callers must fill it.
  Values& ValuesOf(std::string_view name);

  // One entry for each exact spelling of a name.
  std::vector<std::pair<std::string, Values>> _entries;
};

}  // namespace net
