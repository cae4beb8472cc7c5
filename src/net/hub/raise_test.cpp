#include "net/hub/raise.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"

namespace net {
namespace {

struct Sender {
  Event<std::function<void(Sender&)>> OnNews;
};

TEST(RaiseTest, LetsHandlersChangeEverything) {
  std::string log;
  const auto write = [&](char letter) { return [&log, letter](Sender&) { log += letter; }; };

  // Of the handlers a, b and c, the second does something while the event is raised.
  const struct {
    std::string deed;
    std::function<void(std::unique_ptr<Sender>&)> act;
    std::string called;
    std::string calledNextTime;
  } cases[] = {
      {"throw", [](auto&) { throw engine::Error("broken"); }, "abc", "abc"},
      {"remove itself", [](auto& sender) { sender->OnNews.Remove(1); }, "abc", "ac"},
      {"remove the next", [](auto& sender) { sender->OnNews.Remove(2); }, "ab", "ab"},
      {"add another", [&](auto& sender) { sender->OnNews.Add(write('d')); }, "abc", "abcd"},
      {"replace the first", [&](auto& sender) { sender->OnNews = write('A'); }, "abc", "Abc"},
      {"remove the first", [&](auto& sender) { sender->OnNews = nullptr; }, "abc", "bc"},
      {"remove all", [](auto& sender) { sender->OnNews.Clear(); }, "ab", ""},
      {"destroy the sender", [](auto& sender) { sender = nullptr; }, "ab", ""},
  };
  for (const auto& [deed, act, called, calledNextTime] : cases) {
    auto sender = std::make_unique<Sender>();
    sender->OnNews = write('a');
    sender->OnNews.Add([&](Sender&) {
      log += 'b';
      act(sender);
    });
    sender->OnNews.Add(write('c'));
    for (const std::string& expected : {called, calledNextTime}) {
      log.clear();
      if (sender) Raise("RaiseTest", sender->OnNews, *sender);
      EXPECT_EQ(log, expected) << deed;
    }
  }
}

}  // namespace
}  // namespace net
