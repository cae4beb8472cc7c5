// A connection serves one request after the other: a worker thread does the work, the library's update calls the
// request's callbacks and makes the connection free again.
//
// Two threads meet here, and these rules keep them apart:
// - State, request and recycling change only under HttpLibraryManager::Locker.
// - Abort marks the state and shuts the socket down; that wakes the worker, which alone closes and releases.
// - A connection becomes free only when its worker has ended, even if its request was given up long before.
#pragma once

#include <atomic>
#include <string>

#include "net/http/types.h"

namespace net {

enum class ConnectionState {
  Initial,
  Processing,
  Redirected,  // the request must be sent again
  Upgraded,    // the response speaks another protocol now
  WaitForProtocolShutdown,
  WaitForRecycle,  // done, the socket stays open
  Free,
  AbortRequested,
  TimedOut,
  Closed  // done, the socket is closed
};

class HttpConnectionBase : public std::enable_shared_from_this<HttpConnectionBase> {
 public:
  explicit HttpConnectionBase(std::string serverAddress);
  virtual ~HttpConnectionBase() = default;
  HttpConnectionBase(const HttpConnectionBase&) = delete;

  const std::string& ServerAddress() const { return _serverAddress; }
  ConnectionState State() const { return _state; }
  const HttpRequestPtr& CurrentRequest() const { return _currentRequest; }
  bool IsFree() const { return _state == ConnectionState::Initial || _state == ConnectionState::Free; }
  bool IsActive() const { return _state >= ConnectionState::Processing && _state <= ConnectionState::WaitForRecycle; }

  void Process(const HttpRequestPtr& request);

 protected:
  std::atomic<ConnectionState> _state = ConnectionState::Initial;

 private:
  const std::string _serverAddress;
  HttpRequestPtr _currentRequest;
};

}  // namespace net
