#include "net/io/buffered_streams.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>

#include "engine/base/errors.h"
#include "net/io/settings.h"

namespace net {

BufferedReadStream::BufferedReadStream(std::shared_ptr<Stream> inner)
    : _inner(std::move(inner)), _buffer(BufferPool::Get(ReadBufferSize)) {}

std::size_t BufferedReadStream::TakeBuffered(ByteSpan target) {
  const auto count = std::min(target.size(), _available);
  if (count == 0) return 0;
  std::memcpy(target.data(), _buffer.Data() + _position, count);
  _position += count;
  _available -= count;
  return count;
}

bool BufferedReadStream::Fill() {
  if (_buffer.IsEmpty()) throw engine::ObjectDisposedError("the buffered stream is closed");
  _position = 0;
  _available = static_cast<std::size_t>(std::max<std::int64_t>(0, _inner->Read(_buffer)));
  return _available > 0;
}

std::int64_t BufferedReadStream::Read(ByteSpan target) {
  std::size_t total = TakeBuffered(target);
  while (total < target.size()) {
    try {
      if (!Fill()) break;
    } catch (...) {
      if (total == 0) throw;
      break;  // what was read before the failure still counts; the next read fails again
    }
    total += TakeBuffered(target.subspan(total));
  }
  return static_cast<std::int64_t>(total);
}

std::int64_t BufferedReadStream::ReadSome(ByteSpan target) {
  if (_available == 0 && target.size() >= _buffer.Size()) return _inner->Read(target);
  if (_available == 0) Fill();
  return static_cast<std::int64_t>(TakeBuffered(target));
}

int BufferedReadStream::ReadByte() {
  try {
    if (_available == 0 && !Fill()) return -1;
  } catch (const std::exception&) {
    return -1;
  }
  --_available;
  return _buffer[_position++];
}

void BufferedReadStream::Dispose() {
  _available = 0;
  _buffer.Release();
}

BufferedWriteStream::BufferedWriteStream(Stream& inner, std::int64_t bufferSize)
    : _inner(inner), _buffer(BufferPool::Get(bufferSize)) {
  if (_buffer.IsEmpty()) throw engine::OutOfRangeError("a buffered stream needs a buffer");
  _buffer.SetSize(_buffer.Capacity());
}

void BufferedWriteStream::Write(ByteView data) {
  if (_buffer.IsEmpty()) throw engine::ObjectDisposedError("the buffered stream is closed");
  while (!data.empty()) {
    const auto count = std::min(data.size(), _buffer.Size() - _position);
    std::memcpy(_buffer.Data() + _position, data.data(), count);
    _position += count;
    data = data.subspan(count);
    if (_position == _buffer.Size()) Flush();
  }
}

void BufferedWriteStream::Flush() {
  if (_position == 0) return;
  const auto logger = HttpSettings::GetLogger();
  if (logger->IsVerbose()) logger->Information("BufferedWriteStream", fmt::format("flushing {} bytes", _position));
  _inner.Write(_buffer.First(_position));
  _position = 0;
}

void BufferedWriteStream::Dispose() {
  _position = 0;
  _buffer.Release();
}

}  // namespace net
