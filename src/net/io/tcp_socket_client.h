// Opens a TCP connection and gives it as a stream. Looking up the name and each attempt to connect have a time limit;
// the addresses of a name are tried in order.
//
//   TcpSocketClient client;
//   client.SetConnectTimeout(TimeSpan::FromSeconds(5));
//   client.Connect("server.test", 80);
//   client.GetStream()->Write(request);
//
// One thread connects. Any thread may call Abort: whoever is connecting, reading or writing then fails at once with a
// CancelledError. Dispose closes the socket as soon as no read or write is under way.
#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/date_time.h"
#include "net/io/stream.h"

namespace net {

struct IpAddress {
  std::array<std::uint8_t, 16> bytes = {};
  bool isV6 = false;

  static std::optional<IpAddress> TryParse(std::string_view text);
  bool IsAny() const { return bytes == std::array<std::uint8_t, 16>{}; }
  std::string ToString() const;
};

class SocketHandle;
using SocketHandlePtr = std::shared_ptr<SocketHandle>;

// One thread may read while another writes.
class NetworkStream : public Stream {
 public:
  explicit NetworkStream(SocketHandlePtr socket) : _socket(std::move(socket)) {}

  bool CanRead() const override { return true; }
  bool CanWrite() const override { return true; }
  std::int64_t Read(ByteSpan target) override;
  void Write(ByteView data) override;
  std::int64_t Available() const;  // bytes that can be read without waiting
  void Abort();
  void Dispose() override;

 private:
  SocketHandlePtr Socket() const;  // throws ObjectDisposedError after Dispose

  mutable std::mutex _lock;
  SocketHandlePtr _socket;
};

class TcpSocketClient {
 public:
  TcpSocketClient() = default;
  ~TcpSocketClient() { Dispose(); }
  TcpSocketClient(const TcpSocketClient&) = delete;

  void Connect(const std::string& host, int port);
  void ConnectAddresses(std::span<const IpAddress> addresses, int port);

  std::shared_ptr<NetworkStream> GetStream();  // the same one each time
  bool Connected() const;                      // was connected, and not disposed since
  bool IsConnected() const;                    // asks the socket: false once the server has closed
  void Abort();                                // for good
  void Dispose();

  engine::TimeSpan ConnectTimeout() const { return _connectTimeout; }
  void SetConnectTimeout(engine::TimeSpan timeout) { _connectTimeout = timeout; }  // 0 or less: no limit

  // Socket options, before or after connecting.
  void SetNoDelay(bool isOn);
  void SetLinger(std::optional<int> seconds);        // none: closing does not wait
  void SetReceiveTimeout(engine::TimeSpan timeout);  // then a read fails with a TimeoutError
  void SetSendTimeout(engine::TimeSpan timeout);
  void SetReceiveBufferSize(int bytes);
  void SetSendBufferSize(int bytes);
  int ReceiveBufferSize() const;
  int SendBufferSize() const;

 private:
  struct Lookup;
  struct Options {
    std::optional<bool> noDelay;
    std::optional<std::optional<int>> linger;
    std::optional<engine::TimeSpan> receiveTimeout;
    std::optional<engine::TimeSpan> sendTimeout;
    std::optional<int> receiveBufferSize;
    std::optional<int> sendBufferSize;
  };

  std::vector<IpAddress> Resolve(const std::string& host);
  void ConnectEndpoint(const IpAddress& address, int port);
  void CheckIsUsable() const;

  engine::TimeSpan _connectTimeout = engine::TimeSpan(2 * engine::TimeSpan::TicksPerSecond);
  Options _options;

  mutable std::mutex _lock;  // guards what follows
  std::shared_ptr<Lookup> _lookup;
  SocketHandlePtr _socket;
  std::shared_ptr<NetworkStream> _stream;
  bool _isConnected = false;
  bool _isAborted = false;
  bool _isDisposed = false;
};

}  // namespace net
