/*
 * Exchanges single IPv4 datagrams with servers and looks up their addresses. ExchangeUdp blocks
 * until a reply or the time limit and turns failures into exceptions. The ping sends its request
 * on construction and looks for the reply whenever IsDone is called, so a network failure shows
 * only as a ping that stays unfinished. Both get their target from ToSocketAddress and own their
 * descriptor through Socket.
 */
#include "engine/device/udp.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstring>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/text.h"

namespace engine {
namespace {

constexpr int TimePort = 123;

// Owns the descriptor; a copy would close it twice. If creation fails the handle is -1, and the
// next call on it reports an error.
struct Socket {
  explicit Socket(int flags = 0) : handle(::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | flags, 0)) {}
  ~Socket() { ::close(handle); }
  Socket(const Socket&) = delete;
  const int handle;
};

sockaddr_in ToSocketAddress(const std::string& address, int port) {
  sockaddr_in server{};
  server.sin_family = AF_INET;
  server.sin_port = htons(static_cast<std::uint16_t>(port));
  // Only dotted IPv4 text is accepted, so a host name has to go through ResolveHost first.
  if (::inet_pton(AF_INET, address.c_str(), &server.sin_addr) != 1) {
    throw FormatError(fmt::format("\"{}\" is not an address", address));
  }
  return server;
}

class TimeServerPing final : public Ping {
 public:
  explicit TimeServerPing(const sockaddr_in& server) {
    std::string question(48, '\0');
    // In binary this is 00 011 011: no leap warning, version 3, mode 3 for a client.
    question[0] = 0x1b;  // version 3, from a client
    // Without a route the constructor just returns: nothing was sent, so no reply can arrive and
    // IsDone stays false.
    if (::connect(_socket.handle, reinterpret_cast<const sockaddr*>(&server), sizeof server) != 0) return;
    static_cast<void>(::send(_socket.handle, question.data(), question.size(), 0));  // a lost request gets no answer
  }

  bool IsDone() const override {
    char answer[48];
    // The socket does not block, so recv fails at once while no reply is there. After the first
    // reply the time is set and recv is no longer called.
    if (_milliseconds == 0 && ::recv(_socket.handle, answer, sizeof answer, 0) > 0) {
      // The time runs until the call that finds the reply, so it depends on how often IsDone is
      // called. A result of 0.4 ms would be cut to 0, which means unfinished, and is therefore
      // raised to 1.
      _milliseconds = std::max(1, static_cast<int>((Clock::SteadySeconds() - _start) * 1000));
    }
    return _milliseconds > 0;
  }
  int Milliseconds() const override { return _milliseconds; }

 private:
  Socket _socket{SOCK_NONBLOCK};
  // Initialized before the constructor's body runs, so the clock starts before the request is
  // sent.
  double _start = Clock::SteadySeconds();
  mutable int _milliseconds = 0;  // 0 until done
};

}  // namespace

std::unique_ptr<Ping> PingTimeServer(const std::string& address) {
  const auto colon = address.find(':');
  int port = TimePort;
  if (colon != address.npos && !TryParse(address.substr(colon + 1), port)) {
    throw FormatError(fmt::format("\"{}\" is not an address", address));
  }
  // Without a colon, `colon` is npos, so substr takes the whole text and the port remains
  // TimePort.
  return std::make_unique<TimeServerPing>(ToSocketAddress(address.substr(0, colon), port));
}

std::vector<std::string> ResolveHost(const std::string& host) {
  addrinfo wanted{};
  wanted.ai_family = AF_INET;
  // Naming one socket type keeps the lookup from listing the same address once for each type.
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
  const sockaddr_in server = ToSocketAddress(address, port);
  const Socket socket;
  const auto check = [&](long result) {
    if (result >= 0) return static_cast<std::size_t>(result);
    // errno is read first, because the formatting below could change it. EAGAIN is how recv
    // reports that the time limit has passed.
    const int error = errno;
    const auto message = fmt::format("{}:{}: {}", address, port, std::strerror(error));
    if (error == EAGAIN) throw TimeoutError(message);
    throw SocketError(message, error);
  };
  // Splits the limit into whole seconds and microseconds: 2.5 becomes 2 and 500000. A limit of 0
  // makes the system wait without end.
  const timeval limit{static_cast<time_t>(timeoutSeconds),
                      static_cast<suseconds_t>(std::fmod(timeoutSeconds, 1) * 1e6)};
  check(::setsockopt(socket.handle, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit));
  // A connected socket receives only from this server.
  check(::connect(socket.handle, reinterpret_cast<const sockaddr*>(&server), sizeof server));
  check(::send(socket.handle, request.data(), request.size(), 0));
  std::string reply(most, '\0');
  // Shrinks the buffer to the bytes received; an empty datagram gives an empty string, and the
  // rest of a longer one is lost.
  reply.resize(check(::recv(socket.handle, reply.data(), reply.size(), 0)));
  return reply;
}

}  // namespace engine
