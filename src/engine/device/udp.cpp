#include "engine/device/udp.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cmath>
#include <cstring>

#include "engine/base/errors.h"

namespace engine {
namespace {

struct Socket {
  Socket() : handle(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0)) {}
  ~Socket() { ::close(handle); }
  Socket(const Socket&) = delete;
  const int handle;
};

}  // namespace

std::vector<std::string> ResolveHost(const std::string& host) {
  addrinfo wanted{};
  wanted.ai_family = AF_INET;
  wanted.ai_socktype = SOCK_DGRAM;
  addrinfo* found = nullptr;
  if (const int error = ::getaddrinfo(host.c_str(), nullptr, &wanted, &found); error != 0) {
    throw IoError(fmt::format("host \"{}\": {}", host, ::gai_strerror(error)));
  }
  std::vector<std::string> addresses;
  for (const auto* entry = found; entry; entry = entry->ai_next) {
    char text[INET_ADDRSTRLEN];
    ::inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(entry->ai_addr)->sin_addr, text, sizeof text);
    addresses.emplace_back(text);
  }
  ::freeaddrinfo(found);
  return addresses;
}

std::string ExchangeUdp(const std::string& address, int port, std::string_view request, double timeoutSeconds,
                        std::size_t most) {
  sockaddr_in server{};
  server.sin_family = AF_INET;
  server.sin_port = htons(static_cast<std::uint16_t>(port));
  if (::inet_pton(AF_INET, address.c_str(), &server.sin_addr) != 1) {
    throw FormatError(fmt::format("\"{}\" is no address", address));
  }

  const Socket socket;
  const auto check = [&](long result) {
    if (result >= 0) return static_cast<std::size_t>(result);
    const int error = errno;
    const auto message = fmt::format("{}:{}: {}", address, port, std::strerror(error));
    if (error == EAGAIN) throw TimeoutError(message);
    throw SocketError(message, error);
  };
  const timeval limit{static_cast<time_t>(timeoutSeconds),
                      static_cast<suseconds_t>(std::fmod(timeoutSeconds, 1) * 1e6)};
  check(::setsockopt(socket.handle, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit));
  // Connected, it hears nobody but this server.
  check(::connect(socket.handle, reinterpret_cast<const sockaddr*>(&server), sizeof server));
  check(::send(socket.handle, request.data(), request.size(), 0));
  std::string reply(most, '\0');
  reply.resize(check(::recv(socket.handle, reply.data(), reply.size(), 0)));
  return reply;
}

}  // namespace engine
