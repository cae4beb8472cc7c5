/*
 * Turns a host name into a connected, blocking socket. Connect runs Resolve, then
 * ConnectAddresses, which starts attempts with ConnectEndpoint and hands the winner to Accept;
 * GetStream then wraps the same SocketHandle in a NetworkStream. The client's lock is not held
 * while waiting for the lookup or for connections, so Abort and Dispose can step in. For this to
 * work, each lookup or attempt is stored under the lock, together with a check that no abort came
 * first.
 */
#include "net/io/tcp_socket_client.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <linux/tcp.h>
#include <netinet/in.h>
#include <poll.h>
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

namespace net {
namespace {

constexpr std::chrono::milliseconds HeadStart(200);  // for an address, before the next one is tried

}  // namespace

// Every user of the descriptor shares ownership, so it can be shut down at any time but is closed only when no longer
// in use: its number might then be reused for another socket.
class SocketHandle {
 public:
  explicit SocketHandle(bool isV6) : _descriptor(socket(isV6 ? AF_INET6 : AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    if (_descriptor < 0) Fail("no socket");
  }
  ~SocketHandle() { close(_descriptor); }
  SocketHandle(const SocketHandle&) = delete;

  int Descriptor() const { return _descriptor; }

  // Sets the flag before the shutdown, so a thread that the shutdown wakes from recv, send or poll
  // already sees it. The descriptor itself stays open.
  void Abort() {
    _isAborted = true;
    shutdown(_descriptor, SHUT_RDWR);
  }

  // Otherwise an aborted read would look like the end of the data.
  void CheckIsNotAborted() const {
    if (_isAborted) throw engine::CancelledError("the connection was aborted");
  }

  // The default argument takes errno at the call, so nothing that may change it should run between
  // the failed system call and this one. EAGAIN counts as a time-out because a blocking socket
  // reports it when its receive or send time limit has passed.
  [[noreturn]] static void Fail(std::string_view what, int code = errno) {
    if (code == EAGAIN || code == ETIMEDOUT) throw engine::TimeoutError(fmt::format("{}: timed out", what));
    throw engine::SocketError(fmt::format("{}: {}", what, std::generic_category().message(code)), code);
  }

 private:
  const int _descriptor;
  std::atomic<bool> _isAborted = false;
};

namespace {

// Lets either address family be filled in and then passed to connect as a plain sockaddr.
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

}  // namespace

// Returns a share in the handle, so the descriptor stays open for the caller's whole operation
// even if Dispose runs meanwhile. The lock is released before any waiting starts.
SocketHandlePtr NetworkStream::Socket() const {
  const std::lock_guard guard(_lock);
  if (!_socket) throw engine::ObjectDisposedError("the connection is closed");
  return _socket;
}

std::int64_t NetworkStream::Read(ByteSpan target) {
  const auto socket = Socket();
  while (true) {
    const auto count = recv(socket->Descriptor(), target.data(), target.size(), 0);
    // Saved right away, as later calls may overwrite errno.
    const int code = errno;
    socket->CheckIsNotAborted();
    if (count >= 0) return count;
    // A signal handler merely interrupted the call, so it is repeated.
    if (code != EINTR) SocketHandle::Fail("reading from the connection", code);
  }
}

// send may accept only part of the data, so this loops until the rest is empty. An error can
// therefore leave some of the data already sent.
void NetworkStream::Write(ByteView data) {
  const auto socket = Socket();
  while (!data.empty()) {
    // Without MSG_NOSIGNAL, writing to a closed connection would raise SIGPIPE and by default end
    // the process. With OnStall set, send must not block, so that the waiting happens in the poll
    // below; the socket's send time limit then has no effect.
    const int flags = MSG_NOSIGNAL | (OnStall ? MSG_DONTWAIT : 0);
    const auto count = send(socket->Descriptor(), data.data(), data.size(), flags);
    const int code = errno;
    socket->CheckIsNotAborted();
    if (count >= 0) {
      data = data.subspan(static_cast<std::size_t>(count));
    } else if (code == EAGAIN && OnStall) {
      pollfd waited = {socket->Descriptor(), POLLOUT, 0};
      // 0 means that 200 ms passed without room in the send buffer. Any other result leads to
      // another send, which also reports errors.
      if (poll(&waited, 1, 200) == 0) OnStall();
    } else if (code != EINTR) {
      SocketHandle::Fail("writing to the connection", code);
    }
  }
}

std::int64_t NetworkStream::Peek(ByteSpan target) {
  // Gives -1 if nothing has arrived and 0 at the end of the data. The temporary handle lives until
  // recv has returned.
  return recv(Socket()->Descriptor(), target.data(), target.size(), MSG_PEEK | MSG_DONTWAIT);
}

void NetworkStream::Abort() {
  const std::lock_guard guard(_lock);
  // Keeps the handle, so later reads and writes report a cancellation and not a disposed stream.
  if (_socket) _socket->Abort();
}

void NetworkStream::Dispose() {
  const std::lock_guard guard(_lock);
  if (_socket) _socket->Abort();
  // Gives up only this stream's share. The descriptor is closed when the last reader, writer or
  // client lets go of its own.
  _socket.reset();
}

void TcpSocketClient::CheckIsUsable() const {
  // Tested first, because Dispose sets _isAborted too.
  if (_isDisposed) throw engine::ObjectDisposedError("the socket client is closed");
  if (_isAborted) throw engine::CancelledError("the connection was aborted");
}

void TcpSocketClient::Connect(const std::string& host, int port) { ConnectAddresses(Resolve(host), port); }

std::vector<IpAddress> TcpSocketClient::Resolve(const std::string& host) {
  // A literal address needs no lookup.
  if (const auto address = IpAddress::TryParse(host)) return {*address};

  const auto lookup = NameLookup::Start(host);
  {
    const std::lock_guard guard(_lock);
    // Checked in the same locked section that stores the lookup: an abort either came earlier and
    // throws here, or finds _lookup and wakes it.
    CheckIsUsable();
    _lookup = lookup;
  }
  const bool isInTime = lookup->Wait(_connectTimeout, _isAborted);

  const std::lock_guard guard(_lock);
  _lookup.reset();
  // Comes before the time-out check, so a lookup that ended because of an abort is reported as
  // cancelled.
  CheckIsUsable();
  if (!isInTime) throw engine::TimeoutError(fmt::format("host \"{}\": its address was not found in time", host));
  return lookup->Addresses();
}

// Runs overlapping attempts against one common deadline. With three silent addresses, they start
// at 0, 200 and 400 ms; if the first is refused after 50 ms, the second starts right then. The
// first success ends the search.
void TcpSocketClient::ConnectAddresses(std::span<const IpAddress> addresses, int port) {
  using std::chrono::steady_clock;
  struct Attempt {
    SocketHandlePtr socket;
    IpAddress address;
  };
  const bool hasLimit = _connectTimeout > engine::TimeSpan();
  // The cap of 1e8 seconds, about three years, also stands for no limit. In nanoseconds it is
  // 1e17, which still fits 64 bits.
  const auto limit = std::chrono::duration<double>(hasLimit ? std::min(_connectTimeout.TotalSeconds(), 1e8) : 1e8);
  const auto end = steady_clock::now() + std::chrono::duration_cast<steady_clock::duration>(limit);
  const auto describe = [&](const IpAddress& address) {
    return fmt::format("connecting to {}, port {}", address.ToString(), port);
  };

  std::vector<Attempt> attempts;
  std::exception_ptr lastError;
  for (std::size_t next = 0; next < addresses.size() || !attempts.empty();) {
    if (next < addresses.size()) {
      const IpAddress& address = addresses[next++];
      try {
        attempts.push_back({ConnectEndpoint(address, port), address});
      } catch (const engine::IoError&) {
        lastError = std::current_exception();
        // Goes straight to the next address without the head start.
        continue;
      }
    }

    // Wait until an attempt completes or the next one is due.
    const auto now = steady_clock::now();
    const auto wake = next < addresses.size() ? std::min(end, now + HeadStart) : end;
    // Rounds up, because a remaining 0.3 ms cut to 0 would make the loop spin.
    const auto wait = std::chrono::ceil<std::chrono::milliseconds>(wake - now);
    std::vector<pollfd> waited;
    for (const Attempt& attempt : attempts) waited.push_back({attempt.socket->Descriptor(), POLLOUT, 0});
    poll(waited.data(), waited.size(), static_cast<int>(std::clamp<std::int64_t>(wait.count(), 0, 1'000'000'000)));
    // Goes backwards, so that erasing an entry does not shift those still to be visited and
    // waited[i] keeps matching attempts[i].
    for (std::size_t i = attempts.size(); i-- > 0;) {
      if (waited[i].revents == 0) continue;
      // A copy, because erasing destroys the element while its socket and address are still
      // needed.
      const Attempt attempt = attempts[i];
      attempts.erase(attempts.begin() + static_cast<std::ptrdiff_t>(i));
      // An abort shuts the socket down, which also ends the poll. It must not be taken for a
      // failed address.
      attempt.socket->CheckIsNotAborted();
      int code = 0;
      socklen_t size = sizeof code;
      // A finished non-blocking connect leaves its result here: 0 for success, otherwise an errno
      // value.
      getsockopt(attempt.socket->Descriptor(), SOL_SOCKET, SO_ERROR, &code, &size);
      if (code == 0) {
        Accept(attempt.socket);
        HttpSettings::GetLogger()->Information(
            "TcpSocketClient", fmt::format("connected to {}, port {}", attempt.address.ToString(), port));
        return;
      }
      try {
        // Thrown and caught at once to keep it as an exception, while other attempts go on.
        SocketHandle::Fail(describe(attempt.address), code);
      } catch (const engine::Error&) {
        lastError = std::current_exception();
      }
    }
    if (!attempts.empty() && steady_clock::now() >= end) {
      // Names the address that was started last among those still pending.
      SocketHandle::Fail(describe(attempts.back().address), ETIMEDOUT);
    }
  }
  if (lastError) std::rethrow_exception(lastError);
}

SocketHandlePtr TcpSocketClient::ConnectEndpoint(const IpAddress& address, int port) {
  const auto target = fmt::format("connecting to {}, port {}", address.ToString(), port);
  if (address.IsAny()) SocketHandle::Fail(target, EADDRNOTAVAIL);
  // Guards the later cast to 16 bits, which would turn 65616 into port 80.
  if (port < 0 || port > 65535) throw engine::OutOfRangeError(target + ": no such port");

  const auto socket = std::make_shared<SocketHandle>(address.isV6);
  const int descriptor = socket->Descriptor();
  // Set before connecting, because the receive buffer size influences the window scale that TCP
  // negotiates in its handshake.
  for (const auto& [key, value] : _options) {
    if (setsockopt(descriptor, key.first, key.second, value.data(), static_cast<socklen_t>(value.size())) != 0) {
      SocketHandle::Fail(target);
    }
  }
  // Makes connect return at once with EINPROGRESS, so several attempts can run side by side and
  // poll can apply the deadline.
  fcntl(descriptor, F_SETFL, fcntl(descriptor, F_GETFL) | O_NONBLOCK);
  const auto endpoint = ToSocketAddress(address, port);
  const int result = connect(descriptor, &endpoint.any, address.isV6 ? sizeof endpoint.v6 : sizeof endpoint.v4);
  if (result != 0 && errno != EINPROGRESS) SocketHandle::Fail(target);

  const std::lock_guard guard(_lock);  // a concurrent abort either came earlier, or finds the attempt
  CheckIsUsable();
  _attempts.push_back(socket);
  return socket;
}

void TcpSocketClient::Accept(const SocketHandlePtr& connected) {
  const int descriptor = connected->Descriptor();
  // Back to blocking mode, because Read treats EAGAIN as a time-out.
  fcntl(descriptor, F_SETFL, fcntl(descriptor, F_GETFL) & ~O_NONBLOCK);
  const int isOn = 1;
  if (setsockopt(descriptor, SOL_SOCKET, SO_KEEPALIVE, &isOn, sizeof isOn) != 0) {
    SocketHandle::Fail("configuring the connection");
  }
  const std::lock_guard guard(_lock);
  // An abort may have come after the poll reported success.
  CheckIsUsable();
  // Drops the client's shares in the losing attempts. They are closed once the list in
  // ConnectAddresses is gone too.
  _attempts.clear();
  _socket = connected;
  // Makes GetStream create a stream for the new socket.
  _stream.reset();
  _isConnected = true;
}

std::shared_ptr<NetworkStream> TcpSocketClient::GetStream() {
  const std::lock_guard guard(_lock);
  CheckIsUsable();
  if (!_isConnected) throw engine::InvalidOperationError("the socket client is not connected");
  // Created on first use. Client and stream then each own a share of the handle.
  if (!_stream) _stream = std::make_shared<NetworkStream>(_socket);
  return _stream;
}

bool TcpSocketClient::Connected() const {
  const std::lock_guard guard(_lock);
  return _isConnected;
}

// Looks at one byte without consuming it or waiting: a byte gives true, EAGAIN gives false, and an
// orderly close or another error gives nullopt.
std::optional<bool> TcpSocketClient::HasData() const {
  const std::lock_guard guard(_lock);
  if (!_isConnected || _isAborted) return std::nullopt;
  std::uint8_t next;
  const auto count = recv(_socket->Descriptor(), &next, 1, MSG_PEEK | MSG_DONTWAIT);
  if (count == 0 || (count < 0 && errno != EAGAIN)) return std::nullopt;
  return count > 0;
}

bool TcpSocketClient::IsConnected() const { return HasData().has_value(); }
// True only for an optional that holds false. A closed connection gives nullopt, which is not
// equal to false.
bool TcpSocketClient::IsIdle() const { return HasData() == false; }

TcpSocketClient::Traffic TcpSocketClient::GetTraffic() const {
  const std::lock_guard guard(_lock);
  CheckIsUsable();
  // Zeroed because an older kernel may fill in only the first part of the structure.
  tcp_info state = {};
  socklen_t size = sizeof state;
  if (!_socket || getsockopt(_socket->Descriptor(), IPPROTO_TCP, TCP_INFO, &state, &size) != 0) {
    SocketHandle::Fail("querying the connection");
  }
  return {state.tcpi_bytes_acked, state.tcpi_bytes_received};
}

int TcpSocketClient::Descriptor() const {
  const std::lock_guard guard(_lock);
  // A bare number without a share in the handle, so the caller must not use it after Dispose.
  return _socket ? _socket->Descriptor() : -1;
}

// Reaches whichever phase is under way: the lookup, the pending attempts or the finished
// connection. Steps that start later fail in CheckIsUsable.
void TcpSocketClient::Abort() {
  const std::lock_guard guard(_lock);
  _isAborted = true;
  if (_lookup) _lookup->WakeUp();
  for (const SocketHandlePtr& attempt : _attempts) attempt->Abort();
  if (_socket) _socket->Abort();
}

void TcpSocketClient::Dispose() {
  const std::lock_guard guard(_lock);
  if (std::exchange(_isDisposed, true)) return;
  _isConnected = false;
  _isAborted = true;
  if (_lookup) _lookup->WakeUp();
  for (const SocketHandlePtr& attempt : std::exchange(_attempts, {})) attempt->Abort();
  if (_socket) _socket->Abort();
  // Takes the stream's lock while holding the client's. NetworkStream does not take them the other
  // way round, so this cannot deadlock.
  if (_stream) _stream->Dispose();
  _stream.reset();
  _socket.reset();
}

// Stores the raw bytes of the value, so ConnectEndpoint can apply them to later sockets. Setting
// the same option again replaces the earlier value.
template <class T>
void TcpSocketClient::SetOption(int level, int name, const T& value) {
  _options[{level, name}] = std::string(reinterpret_cast<const char*>(&value), sizeof value);
  const std::lock_guard guard(_lock);
  // _isConnected implies that _socket is set: Accept sets both and Dispose clears both, each under
  // the lock.
  if (!_isConnected) return;
  if (setsockopt(_socket->Descriptor(), level, name, &value, sizeof value) != 0) {
    SocketHandle::Fail("configuring the connection");
  }
}

void TcpSocketClient::SetNoDelay(bool isOn) { SetOption(IPPROTO_TCP, TCP_NODELAY, int(isOn)); }

void TcpSocketClient::SetLinger(std::optional<int> seconds) {
  SetOption(SOL_SOCKET, SO_LINGER, linger{seconds.has_value(), seconds.value_or(0)});
}

namespace {

// Ten ticks make a microsecond: 15,000,000 ticks become 1 second and 500,000 microseconds.
// Negative spans become 0, which the system takes as no time limit.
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

// Before connecting, this is the size stored by SetOption, or 0 if none was set. Linux reports
// twice the requested size on a connected socket.
int TcpSocketClient::BufferSize(int name) const {
  int bytes = 0;
  const std::lock_guard guard(_lock);
  if (_isConnected) {
    socklen_t size = sizeof bytes;
    if (getsockopt(_socket->Descriptor(), SOL_SOCKET, name, &bytes, &size) != 0) {
      SocketHandle::Fail("querying the connection");
    }
  } else if (const auto found = _options.find({SOL_SOCKET, name}); found != _options.end()) {
    std::memcpy(&bytes, found->second.data(), sizeof bytes);
  }
  return bytes;
}

}  // namespace net
