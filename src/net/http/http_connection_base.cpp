#include "net/http/http_connection_base.h"

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "net/http/http_library_manager.h"
#include "net/http/request_work.h"
#include "net/http/response_reader.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

engine::TimeSpan Since(double steadySeconds) {
  return engine::TimeSpan::FromSeconds(engine::Clock::SteadySeconds() - steadySeconds);
}

void ReportProgress(const auto& event, HttpRequest& request, std::int64_t done, std::int64_t total) {
  event.ForEach([&](const auto& callback) {
    Guard("HttpConnection", [&] { callback(request, done, total); }, "a progress callback failed");
  });
}

}  // namespace

HttpConnectionBase::HttpConnectionBase(std::string serverAddress)
    : _serverAddress(std::move(serverAddress)), _lastProcessTime(engine::Clock::UptimeSeconds()) {}

engine::TimeSpan HttpConnectionBase::TimeSinceAbort() const { return Since(_abortTime); }
engine::TimeSpan HttpConnectionBase::IdleTime() const {
  return engine::TimeSpan::FromSeconds(engine::Clock::UptimeSeconds() - _lastProcessTime);
}

bool HttpConnectionBase::WaitsForNews() const { return _currentRequest && _currentRequest->Work().WaitsForNews(); }

bool HttpConnectionBase::IsRemovable() const {
  return IsFree() && (_isUsedUp || IdleTime() > HttpLibraryManager::MaxConnectionIdleTime);
}

bool HttpConnectionBase::Process(const HttpRequestPtr& request) {
  if (_state == ConnectionState::Processing || _hasWorker) {
    throw engine::InvalidOperationError("the connection is already processing a request");
  }
  _currentRequest = request;
  _hasWorker = true;
  _state = ConnectionState::Processing;
  if (!request->IsRedirected) request->Work().Begin();
  request->Work().HasWorker = true;
  if (SendAtOnce(request)) {
    _unread = request;
    return true;
  }
  if (ThreadPool::TryRun([self = shared_from_this(), request] { self->RunWorker(request); })) return true;
  request->Work().HasWorker = _hasWorker = false;
  _state = ConnectionState::Free;
  _currentRequest.reset();
  return false;
}

void HttpConnectionBase::ReadAnswer() {
  const HttpRequestPtr request = std::exchange(_unread, nullptr);
  const bool isWanted = _state == ConnectionState::Processing;
  if (!isWanted || HasAnswer(request)) return Work(request);
  ThreadPool::Run([self = shared_from_this(), request] { self->RunWorker(request); });
}

void HttpConnectionBase::Abort(ConnectionState newState) {
  _state = newState;
  _abortTime = engine::Clock::SteadySeconds();
  const ResponseReaderPtr response = _currentRequest ? _currentRequest->Work().Response() : nullptr;
  if (response) response->StopStreaming();
  ShutDown();
}

void HttpConnectionBase::CheckIsWanted() const {
  if (_state != ConnectionState::Processing) throw engine::CancelledError("the request was cancelled");
}

void HttpConnectionBase::Publish(const HttpRequestPtr& request, const ResponseReaderPtr& response) {
  const std::lock_guard guard(HttpLibraryManager::Locker());
  CheckIsWanted();
  request->Work().SetResponse(response);
}

void HttpConnectionBase::RunWorker(const HttpRequestPtr& request) {
  Work(request);
  HttpLibraryManager::WakeUp();
}

void HttpConnectionBase::Work(const HttpRequestPtr& request) {
  Outcome outcome;
  try {
    outcome = WorkerMain(request);
  } catch (...) {
    outcome.error = std::current_exception();
    CloseNow();
  }
  Settle(request, outcome);
}

void HttpConnectionBase::Settle(const HttpRequestPtr& request, const Outcome& outcome) {
  const std::lock_guard guard(HttpLibraryManager::Locker());
  _hasWorker = false;
  request->Work().HasWorker = false;
  _lastProcessTime = engine::Clock::UptimeSeconds();
  if (_state != ConnectionState::Processing) Dispose();  // its socket was shut down
  if (_currentRequest == request) return SettleServed(*request, outcome);
  RecycleNow();  // the request ended without us
}

// The request reaches its final state in the next update, along with its callback.
void HttpConnectionBase::SettleServed(HttpRequest& request, const Outcome& outcome) {
  const auto end = [&](RequestState finalState, ResponseReaderPtr response, ConnectionState newState) {
    request.Work().SetResponse(std::move(response));
    _finalState = finalState;
    _state = newState;
  };
  const ResponseReaderPtr begun = request.Work().Response();  // a streamed one, whose last fragments are still wanted
  if (_state == ConnectionState::TimedOut) return end(RequestState::TimedOut, begun, ConnectionState::Closed);
  if (_state != ConnectionState::Processing) return end(RequestState::Aborted, nullptr, ConnectionState::Closed);
  if (outcome.error) {
    request.Exception = outcome.error;
    return end(outcome.errorState, begun, ConnectionState::Closed);
  }
  if (outcome.redirectTarget) {
    request.Work().RedirectTo(*outcome.redirectTarget);
    return end(RequestState::Processing, nullptr, ConnectionState::Redirected);
  }
  if (outcome.response->IsUpgraded) {
    return end(RequestState::Processing, outcome.response, ConnectionState::Upgraded);
  }
  end(RequestState::Finished, outcome.response, IsOpen() ? ConnectionState::WaitForRecycle : ConnectionState::Closed);
}

void HttpConnectionBase::HandleProgressCallback() {
  const HttpRequestPtr request = _currentRequest;
  if (!request) return;
  if (request->Work().DownloadProgressChanged.exchange(false)) {
    ReportProgress(request->OnDownloadProgress, *request, request->Downloaded, request->DownloadLength);
  }
  if (request->Work().UploadProgressChanged.exchange(false)) {
    ReportProgress(request->OnUploadProgress, *request, request->Uploaded, request->UploadLength);
  }
}

void HttpConnectionBase::HandleCallback() {
  HandleProgressCallback();
  const HttpRequestPtr request = _currentRequest;
  if (!request) return;
  if (_state != ConnectionState::Upgraded) return request->Work().CallCallback();
  request->Work().CallOnUpgraded();
  if (_state == ConnectionState::Upgraded) _state = ConnectionState::WaitForProtocolShutdown;
}

void HttpConnectionBase::CloseNow() {
  ShutDown();
  Dispose();
}

void HttpConnectionBase::Recycle() {
  if (!_hasWorker) return RecycleNow();
  _currentRequest.reset();
}

void HttpConnectionBase::RecycleNow() {
  _isUsedUp = _state == ConnectionState::TimedOut || _state == ConnectionState::Closed;
  _state = ConnectionState::Free;
  if (_currentRequest) _currentRequest->Work().Dispose();
  _currentRequest.reset();
}

}  // namespace net
