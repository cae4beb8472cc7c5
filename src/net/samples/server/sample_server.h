// A local server for all samples: pictures, a large file, an echo, a chat room, a game, and hubs of both protocols. Any
// number of programs may use it at once.
//
//   SampleServer server;
//   SampleAddresses::UseServer(server.Address());
#pragma once

#include <chrono>

#include "net/samples/server/chat_room.h"
#include "net/samples/server/message_hub.h"
#include "net/samples/server/older_hubs.h"
#include "net/samples/server/shared_game.h"

namespace net {

class SampleServer {
 public:
  static constexpr int LargeFileSize = 8 << 20;

  // The pause slows some responses down, so that a person can watch them.
  explicit SampleServer(std::chrono::milliseconds pause = {});

  std::string Address() const { return _server.Address(); }

 private:
  void Serve(TestConnection& client);
  bool ServeOne(TestConnection& client, const TestRequest& request);  // false: the connection has ended
  bool SendLargeFile(TestConnection& client, const std::string& range) const;

  const std::chrono::milliseconds _pause;
  ChatRoom _chat;
  SharedGame _game;
  OlderHubs _olderHubs;
  MessageHub _hub;
  TestServer _server;  // must be last: its threads use the members above
};

}  // namespace net
