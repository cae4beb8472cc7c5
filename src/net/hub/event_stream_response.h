// The response to a ServerSentEventSource: reads events from the body for as long as the server sends them. A response
// that is not an event stream is treated as an ordinary one.
#pragma once

#include <mutex>
#include <vector>

#include "net/hub/event_stream_parser.h"
#include "net/hub/upgraded_response.h"

namespace net {

class EventStreamResponse : public UpgradedResponse {
 public:
  using UpgradedResponse::UpgradedResponse;

  bool Receive(std::int64_t forcedLength, bool readPayload) override;

  std::function<void(const ServerSentEvent&)> OnEvent;

 protected:
  void ReadLoop(Stream& input) override;
  void Deliver() override;

 private:
  bool ReadPart(Stream& input, std::int64_t length, EventStreamParser& parser);

  std::mutex _lock;
  std::vector<ServerSentEvent> _readyEvents;
};

}  // namespace net
