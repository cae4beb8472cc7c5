// Single messages to a server, such as a question for the time. The first two functions wait: call them on a worker.
//
//   const auto reply = co_await OnWorker([=] { return ExchangeUdp(address, 123, request, 3); });
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/device/services.h"

namespace engine {

// The IPv4 addresses of a host, as texts. Throws IoError.
std::vector<std::string> ResolveHost(const std::string& host);

// Sends `request` and returns the first message that comes back from there, of at most `most` bytes. Throws
// TimeoutError, or SocketError.
std::string ExchangeUdp(const std::string& address, int port, std::string_view request, double timeoutSeconds,
                        std::size_t most = 2048);

// Asks a time server, "216.239.35.0" or with a port behind a colon, to see whether the network can be reached: for an
// ICMP echo many systems want a right that players do not have. Where there is no way, it is never done.
std::unique_ptr<Ping> PingTimeServer(const std::string& address);

}  // namespace engine
