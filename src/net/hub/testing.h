// For tests of event streams, sockets and hubs.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "net/http/testing.h"
#include "net/testing/test_web_socket.h"

namespace net {

class HubTest : public HttpTest {
 protected:
  static int ActiveConnections() {
    return HttpLibraryManager::GetStatistics(StatisticsQuery::Connections).ActiveConnections;
  }
};

// Ends a connection at a chosen moment, and records any events that still arrive afterwards.
//
//   Ending at{"connected", [&] { client.reset(); }};
//   client->OnConnected = [&](auto&) { at("connected"); };
//   client->OnMessage = [&](auto&&...) { at("message"); };
struct Ending {
  void operator()(const std::string& now) {
    if (isDone) late.push_back(now);
    if (isDone || now != moment) return;
    isDone = true;
    end();
  }

  std::string moment;
  std::function<void()> end;
  bool isDone = false;
  std::vector<std::string> late = {};
};

}  // namespace net
