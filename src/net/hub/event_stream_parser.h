// Splits a stream of bytes into lines and server-sent events, regardless of how it is divided into blocks.
//
//   EventStreamParser parser([](ServerSentEvent event) { Show(event.Data); });
//   parser.Feed(AsBytes("data: hel"));
//   parser.Feed(AsBytes("lo\n\n"));
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "net/hub/server_sent_event_source.h"

namespace net {

class EventStreamParser {
 public:
  explicit EventStreamParser(std::function<void(ServerSentEvent)> onEvent) : _onEvent(std::move(onEvent)) {}

  void Feed(ByteView bytes);  // throws if a line or an event grows too long

 private:
  void ParseLine(std::string_view line);
  void TakeField(std::string_view name, std::string_view value);

  const std::function<void(ServerSentEvent)> _onEvent;
  std::string _line;  // the incomplete line from earlier blocks
  bool _isFirstLine = true;
  bool _isAfterReturn = false;
  std::optional<ServerSentEvent> _event;
  bool _hasData = false;
};

}  // namespace net
