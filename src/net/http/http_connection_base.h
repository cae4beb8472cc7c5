// A connection serves one request after the other: a worker thread does the work, the library's update calls the
// request's callbacks and makes the connection free again.
//
// Two threads meet here, and these rules keep them apart:
// - State, request and recycling change only under HttpLibraryManager::Locker.
// - Abort marks the state and shuts the socket down; that wakes the worker, which alone closes and releases.
// - A worker returns what came of its request. It counts only if the connection still serves that request: one that
//   timed out is answered without waiting for the worker.
// - A connection becomes free only when its worker has ended.
//
// To wake a worker, and be woken by it, takes longer than a short page does. So the thread that sends a request may
// write it at once, and the one that waits for news reads the answer, if that keeps neither waiting. They do it as a
// worker would, with the lock held.
#pragma once

#include <atomic>
#include <optional>
#include <string>

#include "engine/base/date_time.h"
#include "net/http/types.h"
#include "net/io/uri.h"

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

  const std::string& ServerAddress() const { return _serverAddress; }  // connections to one server are pooled under it
  ConnectionState State() const { return _state; }
  const HttpRequestPtr& CurrentRequest() const { return _currentRequest; }
  bool IsFree() const { return _state == ConnectionState::Initial || _state == ConnectionState::Free; }
  bool IsActive() const { return _state >= ConnectionState::Processing && _state <= ConnectionState::WaitForRecycle; }
  bool HasWorker() const { return _hasWorker; }
  bool WaitsForNews() const;
  RequestState FinalState() const { return _finalState; }  // of the request, once the worker has ended
  virtual bool IsRemovable() const;                        // free, and idle for too long

  // False where the system gives no thread for it now. Throws InvalidOperationError while it processes another.
  bool Process(const HttpRequestPtr& request);
  bool HasUnreadAnswer() const { return _unread != nullptr; }  // the request was sent, and no worker has it
  void ReadAnswer();                                           // here if all of it has come, else a worker does
  virtual int Socket() const { return -1; }                    // to wait for that answer
  virtual void Abort(ConnectionState newState);
  engine::TimeSpan TimeSinceAbort() const;

  void HandleProgressCallback();
  void HandleCallback();
  void CloseNow();           // without a word to the server, for whoever may still be writing
  void Recycle();            // lets go of the request; free now, or as soon as the worker has ended
  virtual void Dispose() {}  // closes the socket; for the worker, or when there is none

 protected:
  struct Outcome {
    ResponseReaderPtr response = {};
    std::optional<Uri> redirectTarget = {};
    std::exception_ptr error = {};
    RequestState errorState = RequestState::Error;
  };

  virtual Outcome WorkerMain(const HttpRequestPtr& request) = 0;
  virtual bool SendAtOnce(const HttpRequestPtr&) { return false; }  // true: WorkerMain finds it sent
  virtual bool HasAnswer(const HttpRequestPtr&) { return false; }   // true: WorkerMain will wait for nothing
  virtual void ShutDown() {}                                        // from any thread: what the worker waits for fails
  virtual bool IsOpen() const { return false; }                     // can serve another request
  engine::TimeSpan IdleTime() const;

  // For the worker.
  void CheckIsWanted() const;                                                      // throws once it was aborted
  void Publish(const HttpRequestPtr& request, const ResponseReaderPtr& response);  // while it is still being read

 private:
  void RunWorker(const HttpRequestPtr& request);
  void Work(const HttpRequestPtr& request);
  void Settle(const HttpRequestPtr& request, const Outcome& outcome);
  void SettleServed(HttpRequest& request, const Outcome& outcome);
  void RecycleNow();

  const std::string _serverAddress;
  std::atomic<ConnectionState> _state = ConnectionState::Initial;
  HttpRequestPtr _currentRequest;
  HttpRequestPtr _unread;
  bool _hasWorker = false;
  RequestState _finalState = RequestState::Initial;

  bool _isUsedUp = false;  // the next update removes it

  double _abortTime = 0;    // steady seconds
  double _lastProcessTime;  // uptime: the server does not sleep when this device does
};

}  // namespace net
