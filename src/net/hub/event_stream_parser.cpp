/*
 * Turns bytes into server-sent events as they arrive. Feed collects a line, across several calls
 * if need be, and hands it to ParseLine, which passes a field on to TakeField or, at an empty
 * line, gives the collected event to the callback. The incomplete line, the event and the flags
 * survive between calls, so it does not matter where the blocks are cut. An event without a
 * closing empty line is not delivered.
 */
#include "net/hub/event_stream_parser.h"

#include <algorithm>
#include <utility>

#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "net/io/http_extensions.h"
#include "net/json/json_text.h"

namespace net {
namespace {

void Append(std::string& target, std::string_view text) {
  if (target.size() + text.size() > MaxMessage) throw engine::IoError("an event from the server is too long");
  target += text;
}

}  // namespace

void EventStreamParser::Feed(ByteView bytes) {
  std::string_view text = AsText(bytes);
  while (!text.empty()) {
    // A CR ends its line at once, without waiting for the next byte, which may be in a later
    // block. The flag makes that byte be skipped if it turns out to be an LF.
    if (std::exchange(_isAfterReturn, false) && text.front() == '\n') {  // CR LF is a single line end
      text.remove_prefix(1);
      continue;
    }
    const auto isLineEnd = [](char c) { return c == '\n' || c == '\r'; };
    const auto end = static_cast<std::size_t>(std::ranges::find_if(text, isLineEnd) - text.begin());
    Append(_line, text.substr(0, end));
    if (end == text.size()) return;
    ParseLine(_line);
    _line.clear();
    _isAfterReturn = text[end] == '\r';
    text.remove_prefix(end + 1);
  }
}

void EventStreamParser::ParseLine(std::string_view line) {
  if (std::exchange(_isFirstLine, false)) line.remove_prefix(ByteOrderMarkLength(line));
  if (line.empty()) {
    if (_event) _onEvent(std::move(*_event));
    _event.reset();
    _hasData = false;
    return;
  }
  const auto colon = line.find(':');
  if (colon == 0) return;  // a comment
  if (colon == line.npos) return TakeField(line, "");
  std::string_view value = line.substr(colon + 1);
  if (value.starts_with(' ')) value.remove_prefix(1);
  const std::string_view name = line.substr(0, colon);
  if (!value.empty() || name == "data") TakeField(name, value);  // data may contain empty lines
}

void EventStreamParser::TakeField(std::string_view name, std::string_view value) {
  if (!_event) _event.emplace();
  if (name == "id") {
    // The id is sent back in a header, which cannot contain a zero byte.
    if (value.find('\0') == value.npos) _event->Id = engine::RepairUtf8(value);
  } else if (name == "event") {
    _event->Event = engine::RepairUtf8(value);
  } else if (name == "data") {
    // The separator precedes each data line except the first, so "a" and "b" become "a\nb". The
    // flag is needed because an empty first line leaves no trace in Data.
    if (std::exchange(_hasData, true)) Append(_event->Data, "\n");
    Append(_event->Data, engine::RepairUtf8(value));
  } else if (name == "retry") {
    const std::int64_t milliseconds = HttpExtensions::ToInt64(value, 0);
    // A number beyond 32 bits, such as 99999999999, leaves RetryTime unchanged.
    if (std::in_range<std::int32_t>(milliseconds)) {
      _event->RetryTime = engine::TimeSpan::FromMilliseconds(static_cast<double>(milliseconds));
    }
  }
}

}  // namespace net
