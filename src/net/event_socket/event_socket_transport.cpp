/*
 * Queues outgoing packets and hands them in batches to the concrete transport whenever it is not
 * sending. Incoming text and attachments are joined into whole packets before they reach the
 * connection. After Close, the transport sends what is left on its own, driven by frame updates,
 * and no longer reports to the connection.
 */
#include "net/event_socket/event_socket_transport.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/clock.h"
#include "net/http/http_library_manager.h"

namespace net {
namespace {

constexpr std::size_t MaxBatch = 500'000;  // bytes; many servers reject requests of a million, and end the connection
constexpr double MaxGoodbye = 20;          // seconds until a server that does not confirm the last events is abandoned

bool IsGoodbye(const SocketPacket& packet) { return packet.SocketType == SocketPacketType::Disconnect; }

std::size_t MaxSizeOf(const SocketPacket& packet) {
  std::size_t size = 100 + packet.Payload.size();
  for (const Bytes& attachment : packet.Attachments) size += 20 + attachment.size();
  return size;
}

}  // namespace

// Sending

void EventSocketTransport::SendQueued() {
  while (!_queue.empty() && !IsSending()) {
    const bool isGoodbye = IsGoodbye(_queue.front());
    // Disconnect packets and others do not share a batch. Where the queue changes between them,
    // the rest stays queued until ConfirmDelivery agrees in this or a later call.
    if (isGoodbye != _hasSaidGoodbye && !ConfirmDelivery()) return;
    _hasSaidGoodbye = isGoodbye;
    SendAll(TakeBatch());
  }
}

// The queue must not be empty. Its first packet is taken whatever its size. Sizes of 300'000,
// 150'000 and 100'000 give a batch of two, because the third would make 550'000.
std::vector<SocketPacket> EventSocketTransport::TakeBatch() {
  std::size_t size = MaxSizeOf(_queue.front());
  const auto end = std::find_if(_queue.begin() + 1, _queue.end(), [&](const SocketPacket& packet) {
    size += MaxSizeOf(packet);
    return size > MaxBatch || IsGoodbye(packet) != _hasSaidGoodbye;
  });
  std::vector<SocketPacket> batch(std::make_move_iterator(_queue.begin()), std::make_move_iterator(end));
  _queue.erase(_queue.begin(), end);
  return batch;
}

void EventSocketTransport::TakeOver(EventSocketTransport& previous) {
  for (SocketPacket& packet : previous.TakeQueue()) Queue(std::move(packet));
  _partialPacket.swap(previous._partialPacket);
}

void EventSocketTransport::Close() {
  if (_isClosed) return;
  SendQueued();
  _isClosed = true;
  if (!IsSending() && _queue.empty()) return;
  _closedAt = engine::Clock::SteadySeconds();
  // Keeps the transport alive after its owner lets go, until OnFrameUpdate releases it.
  _self = shared_from_this();
  HttpLibraryManager::GetFrameUpdateRegistry().Subscribe(_self);
}

void EventSocketTransport::OnFrameUpdate(engine::TimeSpan) {
  SendQueued();
  const bool isLate = engine::Clock::SteadySeconds() - _closedAt > MaxGoodbye;
  // This may destroy the object, so nothing may follow. Being late gives up queued packets, but
  // not a batch that is still being sent.
  if (!IsSending() && (_queue.empty() || isLate)) _self = nullptr;
}

// Receiving

void EventSocketTransport::Log(std::string_view what, const SocketPacket& packet) {
  const auto logger = HttpLibraryManager::GetLogger();
  if (logger->IsVerbose()) logger->Verbose("EventSocketTransport", fmt::format("{} {}", what, packet.Loggable()));
}

void EventSocketTransport::ReceiveText(std::string_view text) {
  SocketPacket packet = SocketPacket::Parse(text);
  if (packet.AttachmentCount == 0) return Receive(packet);
  _partialPacket = std::move(packet);
}

void EventSocketTransport::ReceiveAttachment(ByteView data) {
  if (!_partialPacket || data.empty()) return;
  _partialPacket->Attachments.emplace_back(data.begin() + 1, data.end());
  if (std::ssize(_partialPacket->Attachments) < _partialPacket->AttachmentCount) return;
  // The exchange clears _partialPacket before any handler runs, so later attachments cannot be
  // added to a finished packet.
  Receive(*std::exchange(_partialPacket, std::nullopt));
}

void EventSocketTransport::Receive(const SocketPacket& packet) {
  Log("received", packet);
  _connection.OnPacket(*this, packet);
}

}  // namespace net
