/*
 * Runs a response's read loop on a pool thread and passes its results to the library's update. The
 * two sides share a byte count that slows a reader whose data is not collected, and a flag that
 * publishes the final state and error. StartReader comes first; HandleEvents then repeats until
 * End marks the response closed.
 */
#include "net/hub/upgraded_response.h"

#include <chrono>
#include <thread>

#include "net/http/http_library_manager.h"
#include "net/http/request_work.h"
#include "net/io/buffered_streams.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

constexpr std::size_t MaxWaiting = 64 << 20;  // bytes; a final message may exceed this
constexpr std::size_t MinSize = 100;          // so that empty messages also count

}  // namespace

UpgradedResponse::UpgradedResponse(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed,
                                   bool isFromCache)
    : ResponseReader(request, std::make_shared<BufferedReadStream>(std::move(stream)), isStreamed, isFromCache) {
  IsProtocolStream = true;
}

void UpgradedResponse::StartReader() {
  if (!IsUpgraded || _isReading) return;
  _isReading = true;
  ThreadPool::Run([self = shared_from_this(), this, input = Input()] { Read(*input); });
}

void UpgradedResponse::Read(Stream& input) {
  try {
    ReadLoop(input);
  } catch (...) {
    _finalState = IsStopped() ? RequestState::Aborted : RequestState::Error;
    if (!IsStopped()) _error = std::current_exception();
  }
  // Set after _finalState and _error, which HandleEvents reads without a lock once it has seen
  // this flag.
  _hasReadingEnded = true;
  HttpLibraryManager::WakeUp();
}

void UpgradedResponse::WaitForRoom(std::size_t size) {
  // Tests the count before adding to it: at exactly 64 MiB a message of any size still enters, and
  // the next one waits.
  while (_waitingBytes > MaxWaiting && !IsStopped() && !_isClosed) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  _waitingBytes += size + MinSize;
}

void UpgradedResponse::HandleEvents() {
  if (_isClosed) return;
  if (!_isReading) return End(RequestState::Aborted, nullptr);
  const bool hasEnded = _hasReadingEnded;  // read first, so that Deliver gets everything that came before the end
  // Reset before Deliver; a later reset would erase the count of data queued meanwhile.
  _waitingBytes = 0;
  Deliver();
  if (!hasEnded) return Tick();
  if (_finalState == RequestState::Processing) OnGoodEnd();
  End(_finalState, _error);
}

void UpgradedResponse::End(RequestState state, const std::exception_ptr& error) {
  if (const HttpRequestPtr request = Request(); request && state != RequestState::Processing) {
    request->Exception = error;
    request->Work().SetState(state);
  }
  _isClosed = true;
}

}  // namespace net
