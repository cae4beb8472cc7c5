// Opens a TCP connection and gives it as a stream. Looking up the name has a time limit, and so has connecting. The
// addresses of a name are tried in order; where one does not answer at once, the next is tried beside it.
//
//   TcpSocketClient client;
//   client.SetConnectTimeout(engine::TimeSpan::FromSeconds(5));
//   client.Connect("server.test", 80);
//   client.GetStream()->Write(request);
//
// One thread connects. Any thread may call Abort: whoever is connecting, reading or writing then fails at once with a
// CancelledError. The socket itself closes when client and stream are disposed or gone and nobody reads or writes any
// more.
#pragma once

#include <atomic>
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
  struct Traffic {
    std::uint64_t Acknowledged;  // of the bytes written, how many have reached the server's machine
    std::uint64_t Received;      // its hanging up counts as one more
  };

  TcpSocketClient() = default;
  TcpSocketClient(const TcpSocketClient&) = delete;

  void Connect(const std::string& host, int port);
  void ConnectAddresses(std::span<const IpAddress> addresses, int port);

  std::shared_ptr<NetworkStream> GetStream();  // the same one each time
  bool Connected() const;                      // was connected, and not disposed since
  bool IsConnected() const;                    // asks the socket: false once the server has closed
  bool IsIdle() const;                         // and true only while nothing waits to be read
  Traffic GetTraffic() const;
  std::int64_t Peek(ByteSpan target) const;  // what has arrived, and stays there; 0 or less: nothing
  int Descriptor() const;                    // to wait for; -1 when there is none
  void Abort();                              // for good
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
  int ReceiveBufferSize() const;  // once connected, what the system made of it
  int SendBufferSize() const;

 private:
  std::vector<IpAddress> Resolve(const std::string& host);
  SocketHandlePtr ConnectEndpoint(const IpAddress& address, int port);  // begins to
  void Accept(const SocketHandlePtr& connected);
  void CheckIsUsable() const;           // with the lock held
  std::optional<bool> HasData() const;  // to be read; nothing when the server has closed
  template <class T>
  void SetOption(int level, int name, const T& value);
  int BufferSize(int name) const;

  engine::TimeSpan _connectTimeout = engine::TimeSpan(2 * engine::TimeSpan::TicksPerSecond);
  std::map<std::pair<int, int>, std::string> _options;  // by level and name; each new socket gets them

  mutable std::mutex _lock;  // guards what follows
  std::shared_ptr<NameLookup> _lookup;
  std::vector<SocketHandlePtr> _attempts;  // to connect
  SocketHandlePtr _socket;
  std::shared_ptr<NetworkStream> _stream;
  bool _isConnected = false;
  std::atomic<bool> _isAborted = false;  // or disposed
  bool _isDisposed = false;
};

}  // namespace net
