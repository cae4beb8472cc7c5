/*
 * Checks the upgrade handshake and then exchanges frames over the connection. Incoming frames pass
 * from ReadLoop through Take, are joined and decoded in TakePart, and wait in _received until
 * Deliver hands them to the callbacks. Outgoing frames enter _sendQueue through Enqueue, which
 * starts WriteLoop on a pool thread if it is not running. _lock guards both queues, and once
 * _closingSince is set, Enqueue refuses further frames. Extensions and callbacks must be in place
 * before reading starts.
 */
#include "net/hub/web_socket_response.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/base/clock.h"
#include "engine/base/encoding.h"
#include "engine/crypto/crypto.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_update_delegator.h"
#include "net/hub/raise.h"
#include "net/io/buffered_streams.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

constexpr const char* Division = "WebSocketResponse";
constexpr std::int64_t WriteBufferSize = 16384;
constexpr std::size_t MaxControlPayload = 125;
constexpr std::uint16_t ProtocolError = 1002;
constexpr double MaxGoodbye = 10;  // seconds until both sides must have closed

using engine::Clock;

// The server must derive this from our key to prove that it supports the protocol.
std::string ExpectedAnswer(const HttpRequest& request) {
  // The key is hashed as the text that was sent, not as the bytes it encodes; a missing key counts
  // as empty text.
  const auto* const key = request.Headers().Find("Sec-WebSocket-Key");
  return engine::ToBase64(
      engine::Hash(engine::HashKind::Sha1, (key ? key->front() : "") + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11"));
}

}  // namespace

// The stream for writing is held weakly; Enqueue takes a shared reference that lasts as long as
// the write job.
WebSocketResponse::WebSocketResponse(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed,
                                     bool isFromCache)
    : UpgradedResponse(request, stream, isStreamed, isFromCache), _output(stream) {}

bool WebSocketResponse::Receive(std::int64_t forcedLength, bool readPayload) {
  if (!ResponseReader::Receive(forcedLength, readPayload)) return false;
  const std::string* answer = GetFirstHeaderValue("sec-websocket-accept");
  // A response without an upgrade passes through as an ordinary one. A missing answer is as bad as
  // a wrong one.
  if (IsUpgraded && (!answer || *answer != ExpectedAnswer(*Request()))) {
    throw engine::IoError("the server did not switch to a web socket");
  }
  return true;
}

// --- Sending

bool WebSocketResponse::CanSend() const {
  const std::lock_guard guard(_lock);
  return !_closingSince && !_output.expired();
}

std::size_t WebSocketResponse::QueuedBytes() const {
  const std::lock_guard guard(_lock);
  return _queuedBytes;
}

bool WebSocketResponse::Send(FrameOpcode opcode, ByteView payload) {
  if (!CanSend()) return false;  // the compressor must not refer to data that never arrives
  Log("sent", opcode, payload.size());
  OutgoingFrame message(opcode, payload);
  // Extensions work on the whole message, so they must run before it is split into fragments.
  for (const auto& extension : Extensions) extension->EncodePayload(message);
  return Enqueue(std::move(message).Split(FragmentLimit));
}

// A second call has no effect, because the first one makes Enqueue refuse all later frames.
void WebSocketResponse::Close(std::uint16_t code, std::string_view message) {
  Enqueue({OutgoingFrame(FrameOpcode::Close, BuildClosePayload(code, message))});
}

// Takes at least one frame. The frames of a message are inserted under one lock, so two messages
// cannot mix, though a ping or pong may slip in between fragments, which the protocol allows.
bool WebSocketResponse::Enqueue(std::vector<OutgoingFrame> frames, Place place) {
  const std::lock_guard guard(_lock);
  std::shared_ptr<Stream> output = _output.lock();
  if (!output || _closingSince) return false;
  // Nothing is accepted from here on, so the close frame stays the last one in the queue.
  if (frames.back().Opcode() == FrameOpcode::Close) _closingSince = Clock::SteadySeconds();
  const auto isPong = [](const auto& list) { return !list.empty() && list.front().Opcode() == FrameOpcode::Pong; };
  if (isPong(frames) && isPong(_sendQueue)) {  // only the latest of several pings needs a response
    // The old pong must leave the count too: with 125 bytes waiting and 125 arriving, the total
    // stays the same.
    _queuedBytes -= _sendQueue.front().Payload.size();
    _sendQueue.pop_front();
  }
  // Must precede the insertion, which moves the payloads away.
  for (const OutgoingFrame& frame : frames) _queuedBytes += frame.Payload.size();
  _sendQueue.insert(place == Place::First ? _sendQueue.begin() : _sendQueue.end(),
                    std::make_move_iterator(frames.begin()), std::make_move_iterator(frames.end()));
  // The flag changes under the same lock with which WriteLoop finds the queue empty, so there is
  // one writer at a time and no frame is left behind without one. The job holds the response and
  // the stream until it ends.
  if (!std::exchange(_isWriting, true)) {
    ThreadPool::Run([self = shared_from_this(), this, output = std::move(output)] { WriteLoop(*output); });
  }
  return true;
}

// Ends when the queue is empty; the next message starts it again.
void WebSocketResponse::WriteLoop(Stream& output) {
  std::unique_lock guard(_lock);
  try {
    BufferedWriteStream buffered(output, WriteBufferSize);
    while (!_sendQueue.empty()) {
      OutgoingFrame frame = std::move(_sendQueue.front());
      _sendQueue.pop_front();
      // Flushing waits until no frame is left, so that small frames can share a write. Frames
      // queued in the meantime are picked up by the next round.
      const bool isLast = _sendQueue.empty();
      // Writing can block for as long as the server does not read; Send, Deliver and the reader
      // need the lock meanwhile.
      guard.unlock();
      frame.WriteTo(buffered);
      if (isLast) buffered.Flush();
      guard.lock();
      // Subtracted after writing, so QueuedBytes includes the frame in progress.
      _queuedBytes -= frame.Payload.size();
      // Each written frame restarts the closing timeout, so a long queue may take longer than
      // MaxGoodbye in total.
      if (_closingSince) _closingSince = Clock::SteadySeconds();
    }
  } catch (const std::exception& error) {
    HttpLibraryManager::GetLogger()->Information(Division, error.what());
    // The lock is free if writing failed, but still held if the buffer could not be created.
    if (!guard) guard.lock();
    _sendQueue.clear();
    _queuedBytes = 0;
    // The reader still receives the data already sent by the server, and then notices the failure itself.
    if (!_closingSince) _closingSince = Clock::SteadySeconds();
  }
  _isWriting = false;
  _hasWritten.notify_all();
}

// Omits the content of messages, which may be private.
void WebSocketResponse::Log(std::string_view what, FrameOpcode opcode, std::size_t size) const {
  const auto logger = HttpLibraryManager::GetLogger();
  const HttpRequestPtr request = Request();
  if (!request || !logger->IsVerbose()) return;
  logger->Verbose(Division, fmt::format("{}: {} {} bytes{}", request->GetUri().Loggable(), what, size,
                                        opcode == FrameOpcode::Text ? " of text" : ""));
}

void WebSocketResponse::WaitForWriter() {
  // Wakes up every second, because the passing of the time limit notifies nobody.
  std::unique_lock guard(_lock);
  while (_isWriting && !IsClosingTooLong()) _hasWritten.wait_for(guard, std::chrono::seconds(1));
}

// Requires the lock. The server may not be reading, or the system may have no thread for the writer.
bool WebSocketResponse::IsClosingTooLong() const {
  return _closingSince && Clock::SteadySeconds() - *_closingSince > MaxGoodbye;
}

// --- Reading

void WebSocketResponse::ReadLoop(Stream& input) {
  // Handed to the frame reader, so that a long frame can count as a sign of life before it is
  // complete.
  const auto onProgress = [this] { _lastReceived = Clock::SteadySeconds(); };
  try {
    while (Take(IncomingFrame::Read(input, onProgress))) {
    }
  } catch (const WebSocketProtocolError& error) {
    // The server learns the reason before the exception ends the connection, hence the wait for
    // the writer.
    Close(error.Code(), error.what());
    WaitForWriter();
    throw;
  }
  WaitForWriter();
}

// False after the server's close frame.
bool WebSocketResponse::Take(IncomingFrame frame) {
  _lastReceived = Clock::SteadySeconds();
  // The offending frame is dropped, but reading goes on until the server's close frame arrives.
  if (const std::string_view offence = FindOffence(frame); !offence.empty()) {
    Close(ProtocolError, offence);
    return true;  // the server responds to that
  }
  switch (frame.Opcode()) {
    case FrameOpcode::Continuation:
    case FrameOpcode::Text:
    case FrameOpcode::Binary:
      TakePart(std::move(frame));
      return true;
    case FrameOpcode::Ping:
      // Skips the queue, because a server that receives no response for too long hangs up.
      Enqueue({OutgoingFrame(FrameOpcode::Pong, frame.Payload)}, Place::First);
      return true;
    case FrameOpcode::Pong:
      TakePong(frame.Payload);
      return true;
    case FrameOpcode::Close:
      _goodbye = std::move(frame.Payload);
      // If we closed first, Enqueue refuses this, so the server does not receive a second close
      // frame.
      Enqueue({OutgoingFrame(FrameOpcode::Close, {})});
      return false;
  }
  // Frames with an unknown opcode are ignored.
  return true;
}

std::string_view WebSocketResponse::FindOffence(const IncomingFrame& frame) const {
  if (frame.IsMasked) return "a server must not mask its frames";
  if ((frame.HeaderByte & ExtensionBits) && Extensions.empty()) return "no extension was agreed on";
  // Control frames are judged before the check of continuations, since they may arrive between the
  // fragments of a message.
  if (frame.IsControl()) {
    const bool isFit = frame.IsFinal() && frame.Payload.size() <= MaxControlPayload;
    return isFit ? "" : "a control frame must be short and in one piece";
  }
  const bool isContinuation = frame.Opcode() == FrameOpcode::Continuation;
  // A continuation needs an unfinished message, and any other data frame needs none. With a
  // FragmentCallback nothing is assembled, so _unfinished would say nothing about the order.
  if (!FragmentCallback && isContinuation != _unfinished.has_value()) {
    return isContinuation ? "there is no message to continue" : "the previous message has not ended";
  }
  return "";
}

void WebSocketResponse::TakePart(IncomingFrame frame) {
  if (FragmentCallback) {
    // Only a message in a single frame can be decoded here; the pieces of a split one are passed
    // on raw.
    if (frame.IsFinal() && frame.Opcode() != FrameOpcode::Continuation) Decode(frame);
    return AddReceived(std::move(frame));
  }
  const bool isFinal = frame.IsFinal();
  if (_unfinished) {
    _unfinished->Append(frame);
  } else {
    _unfinished = std::move(frame);
  }
  if (!isFinal) return;
  // The joined message still has the header of its first fragment, such as Text without the final
  // bit. Deliver would take it for a fragment without this.
  _unfinished->HeaderByte |= FinalBit;
  Decode(*_unfinished);
  AddReceived(std::move(*_unfinished));
  // Moving the frame out leaves the optional filled, and FindOffence would then reject the next
  // message.
  _unfinished.reset();
}

void WebSocketResponse::Decode(IncomingFrame& message) const {
  for (const auto& extension : Extensions) extension->DecodePayload(message);
  if (message.Opcode() != FrameOpcode::Text) return;
  message.Text = engine::RepairUtf8(AsText(message.Payload));
  // Clearing the payload makes the sum of both sizes count the message once.
  message.Payload = {};
}

void WebSocketResponse::AddReceived(IncomingFrame frame) {
  // Waits without the lock, which Deliver needs to empty the list.
  WaitForRoom(frame.Payload.size() + frame.Text.size());
  {
    const std::lock_guard guard(_lock);
    _received.push_back(std::move(frame));
  }
  HttpLibraryManager::WakeUp();
}

// --- Called by the update

void WebSocketResponse::Deliver() {
  std::vector<IncomingFrame> received;
  {
    const std::lock_guard guard(_lock);
    // The callbacks run without the lock, so they can call Send or Close.
    received.swap(_received);
  }
  for (const IncomingFrame& frame : received) {
    Log("received", frame.Opcode(), frame.Payload.size() + frame.Text.size());
    if (!frame.IsFinal() || frame.Opcode() == FrameOpcode::Continuation) {
      Raise(Division, FragmentCallback, frame);
    } else if (frame.Opcode() == FrameOpcode::Text) {
      Raise(Division, TextCallback, frame.Text);
    } else {
      Raise(Division, BinaryCallback, frame.Payload);
    }
  }
}

void WebSocketResponse::OnGoodEnd() {
  std::uint16_t code = 0;
  std::string message;
  if (_goodbye.size() >= 2) {
    // The code comes first, high byte in front: 0x03 0xE8 gives 3 * 256 + 232 = 1000. A shorter
    // payload is reported as code 0 without a message.
    code = static_cast<std::uint16_t>(_goodbye[0] << 8 | _goodbye[1]);
    message = engine::RepairUtf8(AsText(_goodbye).substr(2));
  }
  Raise(Division, ClosedCallback, code, message);
}

void WebSocketResponse::StartHeartbeat(engine::TimeSpan interval, engine::TimeSpan silenceLimit) {
  if (interval < engine::TimeSpan::FromMilliseconds(100)) {
    throw engine::ArgumentError("the interval of pings must be at least 100 ms");
  }
  _pingInterval = interval;
  _silenceLimit = silenceLimit;
  // Both start now, or the first Tick would see a long silence.
  _lastReceived = _lastTick = Clock::SteadySeconds();
  // Time spent paused does not count as silence of the server.
  _pauseHandler = HttpUpdateDelegator::OnApplicationForegroundStateChanged([weak = weak_from_this()](bool isPaused) {
    // The weak reference keeps the handler from prolonging the life of the response.
    const auto self = std::static_pointer_cast<WebSocketResponse>(weak.lock());
    if (self && !isPaused) self->_lastReceived = Clock::SteadySeconds();
  });
  SendPing();
}

void WebSocketResponse::Tick() {
  const double now = Clock::SteadySeconds();
  {
    const std::lock_guard guard(_lock);
    if (IsClosingTooLong()) return Fail("the server did not answer the closing handshake");
  }
  if (_pingInterval == engine::TimeSpan()) return;
  // A program that was busy has sent no pings, so the server had no reason to respond.
  const double busyTime = now - std::exchange(_lastTick, now);
  // With a limit of 5 seconds, a gap of 60 between two ticks restarts the measurement, while a gap
  // of 4 counts as silence.
  if (busyTime > std::max(_silenceLimit.TotalSeconds(), 1.0)) _lastReceived = now;
  if (now - _lastReceived > (_pingInterval + _silenceLimit).TotalSeconds())
    return Fail("the server stopped responding");
  if (now - _lastPing >= _pingInterval.TotalSeconds()) SendPing();
}

// A ping contains the current time, which the server returns.
void WebSocketResponse::SendPing() {
  _lastPing = Clock::SteadySeconds();
  const auto payload = std::bit_cast<std::array<std::uint8_t, sizeof(double)>>(_lastPing);
  // Goes ahead of queued messages, which would otherwise lengthen the measured round trip.
  Enqueue({OutgoingFrame(FrameOpcode::Ping, payload)}, Place::First);
}

void WebSocketResponse::TakePong(ByteView payload) {
  double sent;
  if (payload.size() != sizeof sent) return;
  std::memcpy(&sent, payload.data(), sizeof sent);
  const double milliseconds = (_lastReceived - sent) * 1000;
  // Written as a negation so that NaN is rejected too; the upper bound keeps the cast to int
  // defined.
  if (!(milliseconds >= 0 && milliseconds < INT32_MAX)) return;  // not from one of our pings
  const std::lock_guard guard(_lock);
  _roundTrips.Add(static_cast<int>(milliseconds));
}

int WebSocketResponse::RoundTripAverage() const {
  const std::lock_guard guard(_lock);
  // Wide enough for the sum of several values near the limit of int.
  std::int64_t sum = 0;
  for (std::size_t i = 0; i < _roundTrips.Count(); ++i) sum += _roundTrips[i];
  return _roundTrips.Count() == 0 ? 0 : static_cast<int>(sum / static_cast<std::int64_t>(_roundTrips.Count()));
}

void WebSocketResponse::Fail(const std::string& reason) {
  HttpLibraryManager::GetLogger()->Warning(Division, reason);
  End(RequestState::Error, std::make_exception_ptr(engine::IoError(reason)));
}

}  // namespace net
