// The connection of a web socket: one thread reads frames, another writes the queued ones, and the library's update
// delivers messages, pings the server and detects when it has fallen silent.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>

#include "engine/base/date_time.h"
#include "net/hub/circular_buffer.h"
#include "net/hub/upgraded_response.h"
#include "net/hub/web_socket_frame.h"

namespace net {

class WebSocketResponse : public UpgradedResponse {
 public:
  WebSocketResponse(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache);

  bool Receive(std::int64_t forcedLength, bool readPayload) override;

  // Set before StartReader.
  std::size_t FragmentLimit = 32767;  // maximum payload of the frames we send
  std::vector<std::shared_ptr<SocketExtension>> Extensions;
  std::function<void(const std::string&)> TextCallback;
  std::function<void(const Bytes&)> BinaryCallback;
  std::function<void(const IncomingFrame&)> FragmentCallback;  // receives the frames of split messages as they arrive
  std::function<void(std::uint16_t code, const std::string& message)> ClosedCallback;
  void StartHeartbeat(engine::TimeSpan interval, engine::TimeSpan silenceLimit);

  bool Send(FrameOpcode opcode, ByteView payload);  // a whole message; false once the socket can no longer send
  void Close(std::uint16_t code, std::string_view message);  // after all queued messages

  bool CanSend() const;
  int RoundTripAverage() const;  // in milliseconds
  std::size_t QueuedBytes() const;

 protected:
  void ReadLoop(Stream& input) override;
  void Deliver() override;
  void Tick() override;
  void OnGoodEnd() override;

 private:
  enum class Place { First, Last };
  bool Enqueue(std::vector<OutgoingFrame> frames, Place place = Place::Last);
  void WriteLoop(Stream& output);
  void WaitForWriter();
  bool IsClosingTooLong() const;

  bool Take(IncomingFrame frame);
  std::string_view FindOffence(const IncomingFrame& frame) const;
  void TakePart(IncomingFrame frame);
  void TakePong(ByteView payload);
  void Decode(IncomingFrame& message) const;
  void AddReceived(IncomingFrame frame);

  void Log(std::string_view what, FrameOpcode opcode, std::size_t size) const;
  void SendPing();
  void Fail(const std::string& reason);

  mutable std::mutex _lock;       // guards the members below
  std::weak_ptr<Stream> _output;  // expires when the connection closes
  std::deque<OutgoingFrame> _sendQueue;
  std::size_t _queuedBytes = 0;
  bool _isWriting = false;
  std::condition_variable _hasWritten;
  std::optional<double> _closingSince;  // steady seconds of the latest progress, once no more messages are accepted
  std::vector<IncomingFrame> _received;
  CircularBuffer<int> _roundTrips{5};

  // Used only by the reading thread.
  std::optional<IncomingFrame> _unfinished;
  Bytes _goodbye;  // the payload of the server's close frame

  engine::TimeSpan _pingInterval;  // 0: no heartbeat
  engine::TimeSpan _silenceLimit;
  double _lastPing = 0;
  double _lastTick = 0;
  std::atomic<double> _lastReceived = 0;
  std::shared_ptr<void> _pauseHandler;
};

}  // namespace net
