// Lets the client library work inside a program with frames: callbacks come in the update step, and what is under way
// ends with the program.
//
//   net::RunInFrames(Device::Get().isPaused);
//   std::make_shared<HttpRequest>(Uri("https://a.test/"), [](HttpRequest&, const HttpResponsePtr&) { ... })->Send();
#pragma once

#include "engine/streams/stream.h"

namespace net {

// From now on the first request puts a component into the scene, which stays until the program ends.
void RunInFrames(const engine::Stream<bool>& isPaused);

}  // namespace net
