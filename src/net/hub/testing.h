// For tests of event streams, sockets and hubs.
#pragma once

#include "net/http/testing.h"
#include "net/testing/test_web_socket.h"

namespace net {

class HubTest : public HttpTest {
 protected:
  static int ActiveConnections() {
    return HttpLibraryManager::GetStatistics(StatisticsQuery::Connections).ActiveConnections;
  }
};

}  // namespace net
