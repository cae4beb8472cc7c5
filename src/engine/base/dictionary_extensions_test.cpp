/*
 * Checks that lookups use the fallback only for a missing key, and which of them add to the map.
 */
#include "engine/base/dictionary_extensions.h"

#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <string>
#include <unordered_map>

namespace engine {
namespace {

using Maps = DictionaryExtensions;

TEST(DictionaryExtensions, FallBackOnlyForMissingKeys) {
  std::map<std::string, int> stock{{"key", 0}};
  const auto never = []() -> int { throw std::logic_error("was not needed"); };
  // The stored 0 must count as found, though it equals a default int.
  EXPECT_EQ(Maps::GetValueOrDefault(stock, "key", never), 0);
  EXPECT_EQ(Maps::GetValueOrDefault(stock, "lamp", 7), 7);
  EXPECT_EQ(Maps::GetValueOrDefault(stock, "lamp", [] { return 8; }), 8);
  EXPECT_EQ(stock.size(), 1u);

  EXPECT_EQ(Maps::GetOrAdd(stock, "key", never), 0);
  // GetOrAdd returns a reference into the map: 3 is added, then raised to 4 in place.
  ++Maps::GetOrAdd(stock, "lamp", 3);
  EXPECT_EQ(stock["lamp"], 4);

  std::unordered_map<int, std::shared_ptr<int>> owned;
  EXPECT_EQ(Maps::GetValueOrNull(owned, 1), nullptr);
  EXPECT_TRUE(owned.empty());
}

}  // namespace
}  // namespace engine
