// Serves one request at a time: a worker thread does the work; the library's update calls the request's callbacks and
// frees the connection again.
//
// Two threads share a connection, under these rules:
// - State, request and recycling change only under HttpLibraryManager::Locker.
// - Abort sets the state and shuts the socket down, which wakes the worker. Only the worker closes and releases it.
// - The worker's result counts only if the connection is still serving that request: a request that timed out ends
//   without waiting for the worker.
// - A connection becomes free only once its worker has ended.
//
// Switching to a worker and back takes longer than fetching a short page. The thread that sends a request may therefore
// write it directly, and the thread that waits for results may read the response, provided that neither would block.
// They do this in place of a worker, holding the lock.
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
  Upgraded,    // the response now speaks another protocol
  WaitForProtocolShutdown,
  WaitForRecycle,  // done; the socket stays open
  Free,
  AbortRequested,
  TimedOut,
  Closed  // done; the socket is closed
};

class HttpConnectionBase : public std::enable_shared_from_this<HttpConnectionBase> {
 public:
  explicit HttpConnectionBase(std::string serverAddress);
  virtual ~HttpConnectionBase() = default;
  HttpConnectionBase(const HttpConnectionBase&) = delete;

  const std::string& ServerAddress() const { return _serverAddress; }  // the key under which connections are pooled
  ConnectionState State() const { return _state; }
  const HttpRequestPtr& CurrentRequest() const { return _currentRequest; }
  bool IsFree() const { return _state == ConnectionState::Initial || _state == ConnectionState::Free; }
  bool IsActive() const { return _state >= ConnectionState::Processing && _state <= ConnectionState::WaitForRecycle; }
  bool HasWorker() const { return _hasWorker; }
  bool WaitsForNews() const;
  RequestState FinalState() const { return _finalState; }  // of the request, once the worker has ended
  virtual bool IsRemovable() const;                        // free, and idle for too long

  // False if no thread is available. Throws InvalidOperationError while another request is being processed.
  bool Process(const HttpRequestPtr& request);
  bool HasUnreadAnswer() const { return _unread != nullptr; }  // the request was sent without a worker
  void ReadAnswer();                         // on this thread if it has arrived completely, otherwise on a worker
  virtual int Socket() const { return -1; }  // to wait on for that response
  virtual void Abort(ConnectionState newState);
  engine::TimeSpan TimeSinceAbort() const;

  void HandleProgressCallback();
  void HandleCallback();
  void CloseNow();           // without notifying the server; safe while another thread is writing
  void Recycle();            // releases the request; free now, or once the worker has ended
  virtual void Dispose() {}  // closes the socket; call on the worker, or if there is none

 protected:
  struct Outcome {
    ResponseReaderPtr response = {};
    std::optional<Uri> redirectTarget = {};
    std::exception_ptr error = {};
    RequestState errorState = RequestState::Error;
  };

  virtual Outcome WorkerMain(const HttpRequestPtr& request) = 0;
  virtual bool SendAtOnce(const HttpRequestPtr&) { return false; }  // true: WorkerMain finds the request sent
  virtual bool HasAnswer(const HttpRequestPtr&) { return false; }   // true: WorkerMain will not block
  virtual void ShutDown() {}                     // from any thread: makes the worker's blocking calls fail
  virtual bool IsOpen() const { return false; }  // able to serve another request
  engine::TimeSpan IdleTime() const;

  // For the worker.
  void CheckIsWanted() const;  // throws once the request was aborted
  void Publish(const HttpRequestPtr& request, const ResponseReaderPtr& response);  // while still reading the response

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

  bool _isUsedUp = false;  // removed by the next update

  double _abortTime = 0;    // steady seconds
  double _lastProcessTime;  // uptime, because servers close idle connections even while this device sleeps
};

}  // namespace net
