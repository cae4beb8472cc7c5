// A response that keeps its connection and goes on reading, on a thread of its own: an event stream or a web socket.
// What arrives is handed over in the library's update. The end is reported after the last of it, and then the
// connection closes.
//
// The thread holds the response and its stream; aborting the request shuts the socket down, which wakes it.
#pragma once

#include <atomic>

#include "net/http/response_reader.h"

namespace net {

class UpgradedResponse : public ResponseReader, public UpgradedProtocol {
 public:
  UpgradedResponse(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache);

  void StartReader();  // in the request's OnUpgraded; a connection that nobody reads is given up

  void HandleEvents() final;
  bool IsClosed() const final { return _isClosed; }

 protected:
  virtual void ReadLoop(Stream& input) = 0;  // on its thread, up to the end; what it throws becomes the request's error

  // On its thread, before it keeps something for the update: a busy program gets no more than it can bear.
  void WaitForRoom(std::size_t size);

  // In the update.
  virtual void Deliver() = 0;  // what has arrived
  virtual void Tick() {}       // while it goes on
  virtual void OnGoodEnd() {}  // after the last delivery, unless there was an error
  void End(RequestState state, const std::exception_ptr& error);

 private:
  void Read(Stream& input);

  std::atomic<std::size_t> _waitingBytes = 0;  // for the update, about
  bool _isReading = false;                     // or has been
  std::atomic<bool> _hasReadingEnded = false;
  RequestState _finalState = RequestState::Processing;  // stands for a good end
  std::exception_ptr _error;
  std::atomic<bool> _isClosed = false;
};

}  // namespace net
