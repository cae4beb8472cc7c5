// Opens a TCP connection and exposes it as a stream. Both the name lookup and connecting have time limits. A host's
// addresses are tried in order; if one does not answer quickly, the next is tried in parallel.
//
//   TcpSocketClient client;
//   client.SetConnectTimeout(engine::TimeSpan::FromSeconds(5));
//   client.Connect("server.test", 80);
//   client.GetStream()->Write(request);
//
// Only one thread may connect. Any thread may call Abort, which makes pending and later operations fail with a
// CancelledError. The socket is closed once the client and its stream are disposed or destroyed and no read or write is
// in progress.
#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/date_time.h"
#include "net/io/name_lookup.h"
#include "net/io/stream.h"

namespace net {

class SocketHandle;
using SocketHandlePtr = std::shared_ptr<SocketHandle>;

// One thread may read while another writes.
class NetworkStream : public Stream {
 public:
  explicit NetworkStream(SocketHandlePtr socket) : _socket(std::move(socket)) {}

  bool CanRead() const override { return true; }
  bool CanWrite() const override { return true; }
  std::int64_t Read(ByteSpan target) override;
  std::int64_t Peek(ByteSpan target) override;
  void Write(ByteView data) override;
  void Abort();
  void Dispose() override;

  std::function<void()> OnStall;  // called every 200 ms while a write has to wait; may throw to end it

 private:
  SocketHandlePtr Socket() const;  // throws ObjectDisposedError after Dispose

  mutable std::mutex _lock;
  SocketHandlePtr _socket;
};

class TcpSocketClient {
 public:
  struct Traffic {
    std::uint64_t Acknowledged;  // bytes written that have reached the server's machine
    std::uint64_t Received;      // a hang-up counts as one more byte
  };

  TcpSocketClient() = default;
  TcpSocketClient(const TcpSocketClient&) = delete;

  void Connect(const std::string& host, int port);
  void ConnectAddresses(std::span<const IpAddress> addresses, int port);

  std::shared_ptr<NetworkStream> GetStream();  // always the same one
  bool Connected() const;                      // has connected and has not been disposed since
  bool IsConnected() const;                    // queries the socket: false once the server has closed it
  bool IsIdle() const;                         // connected, with nothing to read
  Traffic GetTraffic() const;
  int Descriptor() const;  // for polling; -1 if there is none
  void Abort();            // permanently
  void Dispose();

  engine::TimeSpan ConnectTimeout() const { return _connectTimeout; }
  void SetConnectTimeout(engine::TimeSpan timeout) { _connectTimeout = timeout; }  // 0 or less: no limit

  // Socket options, before or after connecting.
  void SetNoDelay(bool isOn);
  void SetLinger(std::optional<int> seconds);        // nullopt: closing does not wait
  void SetReceiveTimeout(engine::TimeSpan timeout);  // after which a read fails with a TimeoutError
  void SetSendTimeout(engine::TimeSpan timeout);
  void SetReceiveBufferSize(int bytes);
  void SetSendBufferSize(int bytes);
  int ReceiveBufferSize() const;  // once connected, the size chosen by the system
  int SendBufferSize() const;

 private:
  std::vector<IpAddress> Resolve(const std::string& host);
  SocketHandlePtr ConnectEndpoint(const IpAddress& address, int port);  // starts connecting
  void Accept(const SocketHandlePtr& connected);
  void CheckIsUsable() const;           // requires the lock
  std::optional<bool> HasData() const;  // to read; nullopt if the server has closed
  template <class T>
  void SetOption(int level, int name, const T& value);
  int BufferSize(int name) const;

  engine::TimeSpan _connectTimeout = engine::TimeSpan(2 * engine::TimeSpan::TicksPerSecond);
  std::map<std::pair<int, int>, std::string> _options;  // by level and name; applied to each new socket

  mutable std::mutex _lock;  // guards the members below
  std::shared_ptr<NameLookup> _lookup;
  std::vector<SocketHandlePtr> _attempts;  // connections in progress
  SocketHandlePtr _socket;
  std::shared_ptr<NetworkStream> _stream;
  bool _isConnected = false;
  std::atomic<bool> _isAborted = false;  // or disposed
  bool _isDisposed = false;
};

}  // namespace net
