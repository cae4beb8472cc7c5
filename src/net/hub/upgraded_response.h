// A response that keeps its connection and continues reading on a thread of its own: an event stream or a web socket.
// The library's update delivers the data received, then reports the end, and then the connection closes.
//
// The thread holds the response and its stream. Aborting the request shuts the socket down, which wakes the thread.
#pragma once

#include <atomic>

#include "net/http/response_reader.h"

namespace net {

class UpgradedResponse : public ResponseReader, public UpgradedProtocol {
 public:
  UpgradedResponse(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache);

  void StartReader();  // call in the request's OnUpgraded; otherwise the request is aborted

  void HandleEvents() final;
  bool IsClosed() const final { return _isClosed; }

 protected:
  virtual void ReadLoop(Stream& input) = 0;  // on the reader thread; exceptions become the request's error

  // Call on the reader thread before queueing data for the update. Blocks while too much is queued.
  void WaitForRoom(std::size_t size);

  // Called during the update.
  virtual void Deliver() = 0;  // passes on the data received
  virtual void Tick() {}       // while reading continues
  virtual void OnGoodEnd() {}  // after the last delivery, unless there was an error
  void End(RequestState state, const std::exception_ptr& error);

 private:
  void Read(Stream& input);

  std::atomic<std::size_t> _waitingBytes = 0;  // approximate size of the data queued for the update
  bool _isReading = false;                     // or has finished
  std::atomic<bool> _hasReadingEnded = false;
  RequestState _finalState = RequestState::Processing;  // unchanged if there was no error
  std::exception_ptr _error;
  std::atomic<bool> _isClosed = false;
};

}  // namespace net
