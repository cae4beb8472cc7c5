/*
 * Checks that the parser finds the same events however the bytes are divided, and that it refuses
 * endless input. Parse writes each event as one string with bars between the fields, so that a
 * case needs only a text and the expected strings.
 */
#include "net/hub/event_stream_parser.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/base/errors.h"

namespace net {
namespace {

using testing::ElementsAre;

// "id|name|data|milliseconds" of each event, fed `step` bytes at a time.
std::vector<std::string> Parse(std::string_view text, std::size_t step) {
  std::vector<std::string> events;
  EventStreamParser parser([&](const ServerSentEvent& event) {
    // The dash marks an event whose id was not set.
    events.push_back(fmt::format("{}|{}|{}|{}", event.Id.value_or("-"), event.Event, event.Data,
                                 event.RetryTime.TotalMilliseconds()));
  });
  // The last block may be shorter than the step, and remove_prefix must not go beyond the end of
  // the text.
  for (; !text.empty(); text.remove_prefix(std::min(step, text.size()))) parser.Feed(AsBytes(text.substr(0, step)));
  return events;
}

TEST(EventStreamParserTest, ReadsEventsHoweverTheirBytesArrive) {
  const std::string longLine(5000, 'x');
  const struct {
    std::string text;
    std::vector<std::string> events;
  } cases[] = {
      {"data:a\n\ndata: b\n\ndata:  c\n\n", {"-||a|0", "-||b|0", "-|| c|0"}},
      {"data: a\ndata: b\n\n\n\n", {"-||a\nb|0"}},
      {"data: a\r\ndata: b\rdata: c\n\r\n", {"-||a\nb\nc|0"}},
      {"id: 7\nevent: move\nretry: 3000\n\n", {"7|move||3000"}},
      {"id: 7\nid: 8\nretry: soon\nretry: 99999999999\n\n", {"8|||0"}},
      {"id: a" + std::string(1, '\0') + "b\n\n", {"-|||0"}},
      {"data\ndata: a\n\n", {"-||\na|0"}},
      {"data: a\ndata:\ndata: \ndata: b\n\ndata:\ndata:\n\n", {"-||a\n\n\nb|0", "-||\n|0"}},
      {"id:\nevent: \n\n: a comment\n\n", {}},
      {"Data: a\nother: b\n\n", {"-|||0"}},
      {"data: " + longLine + "\n\n", {"-||" + longLine + "|0"}},
      {"\uFEFFdata: a\n\n", {"-||a|0"}},
      {"data: a\xFF\n\n", {"-||a\uFFFD|0"}},
      {"data: never finished\n", {}},
  };
  for (const auto& [text, events] : cases) {
    // Single bytes separate each CR from its LF and cut through multi-byte characters, while the
    // largest step passes even the long line, 5008 bytes with its prefix and line ends, in one
    // piece.
    for (const std::size_t step : {1, 2, 7, 100'000}) EXPECT_EQ(Parse(text, step), events) << text << step;
  }
}

TEST(EventStreamParserTest, RejectsEndlessEvents) {
  const std::string block(16 << 20, 'x');
  // This line never ends, so the limit has to apply to the buffered line. Nine blocks of 16 MiB
  // make 144 MiB, which is expected to exceed MaxMessage.
  const auto feedLine = [&] {
    EventStreamParser parser([](const ServerSentEvent&) {});
    for (int i = 0; i < 9; ++i) parser.Feed(AsBytes(block));
  };
  // Here each line ends and the line buffer is cleared, so it is the joined data of the event that
  // grows too long.
  const auto feedEvent = [&] {
    EventStreamParser parser([](const ServerSentEvent&) {});
    for (int i = 0; i < 9; ++i) parser.Feed(AsBytes("data: " + block + "\n"));
  };
  EXPECT_THROW(feedLine(), engine::IoError);
  EXPECT_THROW(feedEvent(), engine::IoError);
}

}  // namespace
}  // namespace net
