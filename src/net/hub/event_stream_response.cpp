/*
 * Reads a response with status 200 and the type text/event-stream as a series of events, and any
 * other as an ordinary response. ReadLoop feeds the body, chunked or not, to a parser, whose
 * events collect in _readyEvents until Deliver passes them to OnEvent. The two share that list
 * under _lock, which is released before handlers run, so that a slow handler does not block the
 * reader on it.
 */
#include "net/hub/event_stream_response.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/base/errors.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

constexpr std::int64_t BlockSize = 8192;

}  // namespace

bool EventStreamResponse::Receive(std::int64_t forcedLength, bool) {
  // The payload is left unread until the headers show what it is, because an event stream may have
  // no end.
  if (!ResponseReader::Receive(forcedLength, false)) return false;
  const std::string* type = GetFirstHeaderValue("content-type");
  IsUpgraded = StatusCode == 200 && type && HttpExtensions::ToLower(*type).starts_with("text/event-stream");
  if (!IsUpgraded) {
    ReadPayload(forcedLength);
    return true;
  }
  IsChunked();  // throws for an encoding that we cannot read
  const std::string* coding = GetFirstHeaderValue("content-encoding");
  if (coding && !HttpExtensions::EqualsIgnoreCase(*coding, "identity")) {
    throw engine::FormatError(fmt::format("the events are encoded as \"{}\", which was not requested", *coding));
  }
  return true;
}

void EventStreamResponse::ReadLoop(Stream& input) {
  EventStreamParser parser([this](ServerSentEvent event) {
    // Comes before the lock is taken, because Deliver needs the lock to empty the list.
    WaitForRoom(event.Data.size() + event.Event.size() + event.Id.value_or("").size());
    const std::lock_guard guard(_lock);
    _readyEvents.push_back(std::move(event));
    HttpLibraryManager::WakeUp();
  });
  if (!IsChunked()) {
    const std::string* length = GetFirstHeaderValue("content-length");
    // Without a length, the body lasts until the connection ends. An early end is therefore no
    // error here, unlike one inside a chunk.
    ReadPart(input, length ? HttpExtensions::ToInt64(*length, INT64_MAX) : INT64_MAX, parser);
    return;
  }
  // Anything after the last chunk is irrelevant, because the connection closes with the stream.
  while (const std::int64_t length = ReadChunkLength(input)) {
    if (!ReadPart(input, length, parser)) throw HttpErrors::ServerClosedStream();
    ReadChunkEnd(input);
  }
}

// False if the stream ends first.
bool EventStreamResponse::ReadPart(Stream& input, std::int64_t length, EventStreamParser& parser) {
  PooledBuffer block = BufferPool::Get(BlockSize);
  while (length > 0) {
    const std::int64_t count = input.ReadSome(block.First(static_cast<std::size_t>(std::min(length, BlockSize))));
    if (count <= 0) return false;
    if (const HttpRequestPtr request = Request()) request->Downloaded += count;  // includes heartbeats without an event
    parser.Feed(block.First(static_cast<std::size_t>(count)));
    length -= count;
  }
  return true;
}

void EventStreamResponse::Deliver() {
  std::vector<ServerSentEvent> events;
  {
    const std::lock_guard guard(_lock);
    // Swapping keeps the lock short. Events that arrive while the handlers run wait for the next
    // call.
    events.swap(_readyEvents);
  }
  for (const ServerSentEvent& event : events) {
    // Tested for each event, because the previous one's handler may have cleared OnEvent.
    if (OnEvent) OnEvent(event);
  }
}

}  // namespace net
