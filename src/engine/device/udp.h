// Single messages to a server, such as a request for the time. The first two functions block: call them on a worker.
//
//   const auto reply = co_await OnWorker([=] { return ExchangeUdp(address, 123, request, 3); });
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/device/services.h"

namespace engine {

// The IPv4 addresses of a host, as text. Throws IoError.
std::vector<std::string> ResolveHost(const std::string& host);

// Sends `request` and returns the server's first reply, cut off at `most` bytes. Throws TimeoutError or SocketError.
std::string ExchangeUdp(const std::string& address, int port, std::string_view request, double timeoutSeconds,
                        std::size_t most = 2048);

// Asks a time server, given as "216.239.35.0" or with a port after a colon, to see whether the network is reachable: on
// many systems an ICMP echo needs privileges that players lack. Without a network, the ping never completes.
std::unique_ptr<Ping> PingTimeServer(const std::string& address);

}  // namespace engine
