/*
 * Drives a list, a map and a handler list through edits and checks what their handlers receive. In
 * the first two tests the handlers append short codes to one string, so a single comparison covers
 * the values and also the order across streams: + is added, - removed, > replaced and # the count.
 * The owner is declared after the container, so the subscriptions end before the container is
 * destroyed.
 */
#include <gmock/gmock.h>

#include <string>

#include "engine/base/errors.h"
#include "engine/streams/handler_list.h"
#include "engine/streams/observable_list.h"
#include "engine/streams/observable_map.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(ObservableList, PublishesItsChanges) {
  ObservableList<std::string> list({"a"});
  Owner owner;
  std::string told;
  list.Added().Subscribe(owner, [&](int i, const std::string& s) { told += "+" + std::to_string(i) + s; });
  list.Removed().Subscribe(owner, [&](int i, const std::string& s) { told += "-" + std::to_string(i) + s; });
  list.Replaced().Subscribe(owner, [&](int, const std::string& a, const std::string& b) { told += a + ">" + b; });
  list.CountChanged().Subscribe(owner, [&](int count) { told += "#" + std::to_string(count) + " "; });
  list.Cleared().Subscribe(owner, [&] { told += "0"; });
  list.Add("b");
  list.Add("a");
  EXPECT_TRUE(list.Remove("a"));
  EXPECT_FALSE(list.Remove("x"));
  list.Replace(0, "c");
  EXPECT_THAT(list.Values(), ElementsAre("c", "a"));
  list.Clear();
  list.Clear();
  // Remove takes the "a" at 0, not the one at 2, so "b" moves to 0 and is what Replace swaps for
  // "c". The second Clear adds a 0 without a count.
  EXPECT_EQ(told, "+1b#2 +2a#3 -0a#2 b>c0#0 0");
  EXPECT_THROW(list.RemoveAt(0), OutOfRangeError);
}

TEST(ObservableMap, KeepsTheOrderOfInsertionAndPublishesItsChanges) {
  ObservableMap<std::string, int> map;
  Owner owner;
  std::string told;
  map.Added().Subscribe(owner, [&](const std::string& key, int n) { told += "+" + key + std::to_string(n); });
  map.Removed().Subscribe(owner, [&](const std::string& key, int n) { told += "-" + key + std::to_string(n); });
  map.Replaced().Subscribe(owner, [&](const std::string& key, int old, int now) {
    told += key + std::to_string(old) + ">" + std::to_string(now);
  });
  map.CountChanged().Subscribe(owner, [&](int count) { told += "#" + std::to_string(count) + " "; });
  for (const char* key : {"z", "b", "m"}) map.Add(key, 1);
  map.Set("m", 2);
  EXPECT_TRUE(map.Remove("z"));
  // Removing "z" moved "m" from place 2 to 1. A stale place would lie past the last entry here.
  map.Set("m", 3);
  map.Set("a", 4);
  EXPECT_THAT(std::vector(map.begin(), map.end()), ElementsAre(Pair("b", 1), Pair("m", 3), Pair("a", 4)));
  EXPECT_EQ(told, "+z1#1 +b1#2 +m1#3 m1>2-z1#2 m2>3+a4#3 ");
  EXPECT_THROW(map["z"], KeyMissingError);
  EXPECT_THROW(map.Add("b", 1), ArgumentError);
}

TEST(HandlerList, CallsHandlersInOrderWhileTheyComeAndGo) {
  HandlerList<int(const std::string&)> list;
  Owner owner;
  std::string heard;
  EXPECT_EQ(list.Call("x"), 0);
  HandlerToken third = 0;
  list.Add(owner, [&](const std::string& text) {
    heard += "1" + text;
    // Takes out a handler that is still to come in this call, then adds one at the end. Call "a"
    // reaches neither, so its last result is 2; call "b" reaches the added one and gets 4.
    list.Remove(third);
    list.Add(owner, [&](const std::string&) { return 4; });
    return 1;
  });
  list.Add(owner, [&](const std::string& text) { return heard += "2" + text, 2; });
  third = list.Add(owner, [&](const std::string& text) { return heard += "3" + text, 3; });
  EXPECT_EQ(list.Call("a"), 2) << "the last result";
  EXPECT_EQ(list.Call("b"), 4);
  EXPECT_EQ(heard, "1a2a1b2b");
  owner.Clear();
  EXPECT_TRUE(list.IsEmpty());
}

}  // namespace
}  // namespace engine
