// For tests of event streams, sockets and hubs: a library that is pumped until something has happened.
#pragma once

#include <chrono>

#include "net/http/testing.h"
#include "net/testing/test_web_socket.h"

namespace net {

class HubTest : public HttpTest {
 protected:
  // False when it has not happened after twenty seconds.
  template <class Condition>
  static bool UpdateUntil(const Condition& hasHappened) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!hasHappened()) {
      if (std::chrono::steady_clock::now() > end) return false;
      HttpLibraryManager::WaitAndUpdate(engine::TimeSpan::FromMilliseconds(5));
    }
    return true;
  }

  static int ActiveConnections() {
    return HttpLibraryManager::GetStatistics(StatisticsQuery::Connections).ActiveConnections;
  }
};

}  // namespace net
