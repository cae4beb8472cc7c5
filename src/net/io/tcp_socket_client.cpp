#include "net/io/tcp_socket_client.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <linux/tcp.h>
#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <system_error>
#include <utility>

#include "engine/base/errors.h"
#include "net/io/settings.h"
#include "net/io/sync.h"
#include "net/io/thread_pool.h"

namespace net {

// Whoever uses the descriptor holds a share, so it can be shut down at any moment but is closed only when nobody uses
// it any more: its number may then belong to another socket.
class SocketHandle {
 public:
  explicit SocketHandle(bool isV6) : _descriptor(socket(isV6 ? AF_INET6 : AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    if (_descriptor < 0) Fail("no socket");
  }
  ~SocketHandle() { close(_descriptor); }
  SocketHandle(const SocketHandle&) = delete;

  int Descriptor() const { return _descriptor; }

  void Abort() {
    _isAborted = true;
    shutdown(_descriptor, SHUT_RDWR);
  }

  // An aborted read would otherwise look like the end of the data.
  void CheckIsNotAborted() const {
    if (_isAborted) throw engine::CancelledError("the connection was aborted");
  }

  [[noreturn]] static void Fail(std::string_view what, int code = errno) {
    if (code == EAGAIN || code == ETIMEDOUT) throw engine::TimeoutError(fmt::format("{}: time-out", what));
    throw engine::SocketError(fmt::format("{}: {}", what, std::generic_category().message(code)), code);
  }

 private:
  const int _descriptor;
  std::atomic<bool> _isAborted = false;
};

namespace {

union SocketAddress {
  sockaddr any;
  sockaddr_in v4;
  sockaddr_in6 v6;
};

SocketAddress ToSocketAddress(const IpAddress& address, int port) {
  SocketAddress result = {};
  if (address.isV6) {
    result.v6.sin6_family = AF_INET6;
    result.v6.sin6_port = htons(static_cast<std::uint16_t>(port));
    std::memcpy(&result.v6.sin6_addr, address.bytes.data(), 16);
  } else {
    result.v4.sin_family = AF_INET;
    result.v4.sin_port = htons(static_cast<std::uint16_t>(port));
    std::memcpy(&result.v4.sin_addr, address.bytes.data(), 4);
  }
  return result;
}

std::vector<IpAddress> LookUp(const std::string& host) {
  addrinfo hints = {};
  hints.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (const int code = getaddrinfo(host.c_str(), nullptr, &hints, &found); code != 0) {
    throw engine::SocketError(fmt::format("host \"{}\": {}", host, gai_strerror(code)), code);
  }
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);

  std::vector<IpAddress> addresses;
  for (; found; found = found->ai_next) {
    IpAddress address;
    if (found->ai_family == AF_INET6) {
      address.isV6 = true;
      std::memcpy(address.bytes.data(), &reinterpret_cast<sockaddr_in6*>(found->ai_addr)->sin6_addr, 16);
    } else if (found->ai_family == AF_INET) {
      std::memcpy(address.bytes.data(), &reinterpret_cast<sockaddr_in*>(found->ai_addr)->sin_addr, 4);
    } else {
      continue;
    }
    addresses.push_back(address);
  }
  return addresses;
}

// False when the time ran out. A limit of 0 or less means none.
bool WaitUntilWritable(int descriptor, engine::TimeSpan limit) {
  using std::chrono::steady_clock;
  const auto start = steady_clock::now();
  while (true) {
    int milliseconds = -1;
    if (limit > engine::TimeSpan()) {
      const std::chrono::duration<double, std::milli> passed = steady_clock::now() - start;
      milliseconds = static_cast<int>(std::clamp(limit.TotalMilliseconds() - passed.count(), 0.0, 1e9));
    }
    pollfd waiting = {descriptor, POLLOUT, 0};
    const int result = poll(&waiting, 1, milliseconds);
    if (result >= 0) return result > 0;
    if (errno != EINTR) SocketHandle::Fail("waiting for a connection");
  }
}

}  // namespace

std::optional<IpAddress> IpAddress::TryParse(std::string_view text) {
  if (text.starts_with('[') && text.ends_with(']')) text = text.substr(1, text.size() - 2);
  const std::string terminated(text);
  if (terminated.find('\0') != std::string::npos) return {};
  IpAddress address;
  address.isV6 = text.find(':') != std::string_view::npos;
  if (inet_pton(address.isV6 ? AF_INET6 : AF_INET, terminated.c_str(), address.bytes.data()) != 1) return {};
  return address;
}

std::string IpAddress::ToString() const {
  char text[INET6_ADDRSTRLEN];
  return inet_ntop(isV6 ? AF_INET6 : AF_INET, bytes.data(), text, sizeof text);
}

SocketHandlePtr NetworkStream::Socket() const {
  const std::lock_guard guard(_lock);
  if (!_socket) throw engine::ObjectDisposedError("the connection is closed");
  return _socket;
}

std::int64_t NetworkStream::Read(ByteSpan target) {
  const auto socket = Socket();
  while (true) {
    const auto count = recv(socket->Descriptor(), target.data(), target.size(), 0);
    const int code = errno;
    socket->CheckIsNotAborted();
    if (count >= 0) return count;
    if (code != EINTR) SocketHandle::Fail("reading from the connection", code);
  }
}

void NetworkStream::Write(ByteView data) {
  const auto socket = Socket();
  while (!data.empty()) {
    const auto count = send(socket->Descriptor(), data.data(), data.size(), MSG_NOSIGNAL);
    const int code = errno;
    socket->CheckIsNotAborted();
    if (count >= 0) {
      data = data.subspan(static_cast<std::size_t>(count));
    } else if (code != EINTR) {
      SocketHandle::Fail("writing to the connection", code);
    }
  }
}

std::int64_t NetworkStream::Available() const {
  int count = 0;
  if (ioctl(Socket()->Descriptor(), FIONREAD, &count) != 0) SocketHandle::Fail("asking the connection for data");
  return count;
}

void NetworkStream::Abort() {
  const std::lock_guard guard(_lock);
  if (_socket) _socket->Abort();
}

void NetworkStream::Dispose() {
  const std::lock_guard guard(_lock);
  if (_socket) _socket->Abort();
  _socket.reset();
}

struct TcpSocketClient::Lookup {
  WaitableEvent isDone;
  std::vector<IpAddress> addresses;
  std::exception_ptr error;
};

void TcpSocketClient::CheckIsUsable() const {
  if (_isDisposed) throw engine::ObjectDisposedError("the socket client is closed");
  if (_isAborted) throw engine::CancelledError("the connection was aborted");
}

void TcpSocketClient::Connect(const std::string& host, int port) { ConnectAddresses(Resolve(host), port); }

// The system gives no way to end a look-up, so it runs elsewhere and may finish when nobody waits any more.
std::vector<IpAddress> TcpSocketClient::Resolve(const std::string& host) {
  if (const auto address = IpAddress::TryParse(host)) return {*address};

  const auto lookup = std::make_shared<Lookup>();
  {
    const std::lock_guard guard(_lock);
    CheckIsUsable();
    _lookup = lookup;
  }
  ThreadPool::Run([lookup, host] {
    try {
      lookup->addresses = LookUp(host);
    } catch (const std::exception&) {
      lookup->error = std::current_exception();
    }
    lookup->isDone.Set();
  });
  const bool hasLimit = _connectTimeout > engine::TimeSpan();
  const bool isInTime = lookup->isDone.Wait(hasLimit ? _connectTimeout : engine::TimeSpan::Max());

  const std::lock_guard guard(_lock);
  _lookup.reset();
  CheckIsUsable();
  if (!isInTime) throw engine::TimeoutError(fmt::format("host \"{}\": its address was not found in time", host));
  if (lookup->error) std::rethrow_exception(lookup->error);
  return lookup->addresses;
}

void TcpSocketClient::ConnectAddresses(std::span<const IpAddress> addresses, int port) {
  for (std::size_t i = 0; i < addresses.size(); ++i) {
    try {
      ConnectEndpoint(addresses[i], port);
      HttpSettings::GetLogger()->Information("TcpSocketClient",
                                             fmt::format("connected to {}, port {}", addresses[i].ToString(), port));
      return;
    } catch (const engine::Error&) {
      const std::lock_guard guard(_lock);
      _socket.reset();
      if (_isAborted || _isDisposed || i + 1 == addresses.size()) throw;
    }
  }
}

void TcpSocketClient::ConnectEndpoint(const IpAddress& address, int port) {
  const auto target = fmt::format("connecting to {}, port {}", address.ToString(), port);
  if (address.IsAny()) SocketHandle::Fail(target, EADDRNOTAVAIL);
  if (port < 0 || port > 65535) throw engine::OutOfRangeError(target + ": no such port");

  const auto socket = std::make_shared<SocketHandle>(address.isV6);
  const int descriptor = socket->Descriptor();
  {
    const std::lock_guard guard(_lock);
    CheckIsUsable();
    _socket = socket;
    _stream.reset();
    _isConnected = false;
  }
  for (const auto& [key, value] : _options) {
    if (setsockopt(descriptor, key.first, key.second, value.data(), static_cast<socklen_t>(value.size())) != 0) {
      SocketHandle::Fail(target);
    }
  }

  const int flags = fcntl(descriptor, F_GETFL);
  fcntl(descriptor, F_SETFL, flags | O_NONBLOCK);
  const auto endpoint = ToSocketAddress(address, port);
  if (connect(descriptor, &endpoint.any, address.isV6 ? sizeof endpoint.v6 : sizeof endpoint.v4) != 0) {
    if (errno != EINPROGRESS) SocketHandle::Fail(target);
    socket->CheckIsNotAborted();  // an abort before this moment found nothing to shut down
    const bool isInTime = WaitUntilWritable(descriptor, _connectTimeout);
    socket->CheckIsNotAborted();
    if (!isInTime) SocketHandle::Fail(target, ETIMEDOUT);
    int code = 0;
    socklen_t size = sizeof code;
    getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &code, &size);
    if (code != 0) SocketHandle::Fail(target, code);
  }
  fcntl(descriptor, F_SETFL, flags);
  const int isOn = 1;
  if (setsockopt(descriptor, SOL_SOCKET, SO_KEEPALIVE, &isOn, sizeof isOn) != 0) SocketHandle::Fail(target);

  const std::lock_guard guard(_lock);
  CheckIsUsable();
  _isConnected = true;
}

std::shared_ptr<NetworkStream> TcpSocketClient::GetStream() {
  const std::lock_guard guard(_lock);
  CheckIsUsable();
  if (!_isConnected) throw engine::InvalidOperationError("the socket client is not connected");
  if (!_stream) _stream = std::make_shared<NetworkStream>(_socket);
  return _stream;
}

bool TcpSocketClient::Connected() const {
  const std::lock_guard guard(_lock);
  return _isConnected;
}

std::optional<bool> TcpSocketClient::HasData() const {
  std::uint8_t next;
  const auto count = Peek({&next, 1});
  if (count == 0 || (count < 0 && errno != EAGAIN)) return std::nullopt;
  return count > 0;
}

bool TcpSocketClient::IsConnected() const { return HasData().has_value(); }
bool TcpSocketClient::IsIdle() const { return HasData() == false; }

TcpSocketClient::Traffic TcpSocketClient::GetTraffic() const {
  const std::lock_guard guard(_lock);
  CheckIsUsable();
  tcp_info state = {};
  socklen_t size = sizeof state;
  if (!_socket || getsockopt(_socket->Descriptor(), IPPROTO_TCP, TCP_INFO, &state, &size) != 0) {
    SocketHandle::Fail("asking the connection");
  }
  return {state.tcpi_bytes_acked, state.tcpi_bytes_received};
}

std::int64_t TcpSocketClient::Peek(ByteSpan target) const {
  const std::lock_guard guard(_lock);
  if (!_isConnected || _isAborted) {
    errno = ENOTCONN;
    return -1;
  }
  return recv(_socket->Descriptor(), target.data(), target.size(), MSG_PEEK | MSG_DONTWAIT);
}

int TcpSocketClient::Descriptor() const {
  const std::lock_guard guard(_lock);
  return _socket ? _socket->Descriptor() : -1;
}

void TcpSocketClient::Abort() {
  const std::lock_guard guard(_lock);
  _isAborted = true;
  if (_lookup) _lookup->isDone.Set();
  if (_socket) _socket->Abort();
}

void TcpSocketClient::Dispose() {
  const std::lock_guard guard(_lock);
  if (std::exchange(_isDisposed, true)) return;
  _isConnected = false;
  if (_lookup) _lookup->isDone.Set();
  if (_socket) _socket->Abort();
  if (_stream) _stream->Dispose();
  _stream.reset();
  _socket.reset();
}

template <class T>
void TcpSocketClient::SetOption(int level, int name, const T& value) {
  _options[{level, name}] = std::string(reinterpret_cast<const char*>(&value), sizeof value);
  const std::lock_guard guard(_lock);
  if (!_isConnected) return;
  if (setsockopt(_socket->Descriptor(), level, name, &value, sizeof value) != 0) {
    SocketHandle::Fail("changing the connection");
  }
}

void TcpSocketClient::SetNoDelay(bool isOn) { SetOption(IPPROTO_TCP, TCP_NODELAY, int(isOn)); }

void TcpSocketClient::SetLinger(std::optional<int> seconds) {
  SetOption(SOL_SOCKET, SO_LINGER, linger{seconds.has_value(), seconds.value_or(0)});
}

namespace {

timeval ToTimeval(engine::TimeSpan span) {
  const auto microseconds = std::max<std::int64_t>(0, span.Ticks() / 10);
  return {microseconds / 1'000'000, microseconds % 1'000'000};
}

}  // namespace

void TcpSocketClient::SetReceiveTimeout(engine::TimeSpan timeout) {
  SetOption(SOL_SOCKET, SO_RCVTIMEO, ToTimeval(timeout));
}
void TcpSocketClient::SetSendTimeout(engine::TimeSpan timeout) {
  SetOption(SOL_SOCKET, SO_SNDTIMEO, ToTimeval(timeout));
}

void TcpSocketClient::SetReceiveBufferSize(int bytes) { SetOption(SOL_SOCKET, SO_RCVBUF, bytes); }
void TcpSocketClient::SetSendBufferSize(int bytes) { SetOption(SOL_SOCKET, SO_SNDBUF, bytes); }
int TcpSocketClient::ReceiveBufferSize() const { return BufferSize(SO_RCVBUF); }
int TcpSocketClient::SendBufferSize() const { return BufferSize(SO_SNDBUF); }

int TcpSocketClient::BufferSize(int name) const {
  int bytes = 0;
  const std::lock_guard guard(_lock);
  if (_isConnected) {
    socklen_t size = sizeof bytes;
    if (getsockopt(_socket->Descriptor(), SOL_SOCKET, name, &bytes, &size) != 0) {
      SocketHandle::Fail("asking the connection");
    }
  } else if (const auto found = _options.find({SOL_SOCKET, name}); found != _options.end()) {
    std::memcpy(&bytes, found->second.data(), sizeof bytes);
  }
  return bytes;
}

}  // namespace net
