// Runs the client library inside a program with a frame loop: callbacks run in the update step, and pending requests
// end with the program.
//
//   net::RunInFrames(Device::Get().isPaused);
//   std::make_shared<HttpRequest>(Uri("https://a.test/"), [](HttpRequest&, const HttpResponsePtr&) { ... })->Send();
#pragma once

#include "engine/streams/stream.h"

namespace net {

// Call this before the first request, which then adds a component to the scene that stays until the program ends.
void RunInFrames(const engine::Stream<bool>& isPaused);

}  // namespace net
