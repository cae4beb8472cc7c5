/*
 * Parses the same event stream in large pieces, byte by byte and in steps of three, and requires
 * identical events each time. Each event becomes a line of text, so that whole runs can be
 * compared as strings.
 */
#include <string>

#include "net/fuzz/fuzz.h"
#include "net/hub/event_stream_parser.h"

using namespace net;

namespace {

std::string Read(std::string_view text, std::size_t step) {
  std::string all;
  EventStreamParser parser([&](const ServerSentEvent& event) {
    const std::string id = event.Id.value_or("-");
    Check(id.find_first_of(std::string_view("\r\n\0", 3)) == id.npos);  // it is sent back in a header
    all += id + "|" + event.Event + "|" + event.Data + "|" + std::to_string(event.RetryTime.Ticks()) + "\n";
  });
  for (; !text.empty(); text.remove_prefix(std::min(step, text.size()))) parser.Feed(AsBytes(text.substr(0, step)));
  return all;
}

}  // namespace

void Fuzz(std::string_view input) {
  const std::string whole = Read(input, 100'000);
  Check(Read(input, 1) == whole);
  Check(Read(input, 3) == whole);
}
