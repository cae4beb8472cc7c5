/*
 * Implements a seekable stream over one pooled array that is replaced by a larger one when it
 * becomes too small. Write and SetLength check the new length, let Reserve enlarge the array and
 * then fill it; Reserve in turn uses SetCapacity to copy the content. The length never exceeds the
 * capacity, but the position may lie beyond the length after a seek. Pooled arrays contain old
 * data, so bytes that become part of the content without being written are set to zero.
 */
#include "net/io/pooled_memory_stream.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/base/errors.h"

namespace net {
namespace {

constexpr std::int64_t MaxLength = INT32_MAX;
constexpr std::size_t MinCapacity = 256;

void CheckLength(std::int64_t value, const char* what) {
  if (value >= 0 && value <= MaxLength) return;
  throw engine::OutOfRangeError(fmt::format("a memory stream cannot have the {} {}", what, value));
}

}  // namespace

PooledMemoryStream::PooledMemoryStream(std::int64_t capacity) : _buffer(BufferPool::Get(capacity)) {}

void PooledMemoryStream::CheckDisposed() const {
  if (_isClosed) throw engine::ObjectDisposedError("the memory stream is closed");
}

std::int64_t PooledMemoryStream::Position() const {
  CheckDisposed();
  return static_cast<std::int64_t>(_position);
}

std::int64_t PooledMemoryStream::Length() const {
  CheckDisposed();
  return static_cast<std::int64_t>(_length);
}

std::int64_t PooledMemoryStream::Capacity() const {
  CheckDisposed();
  return static_cast<std::int64_t>(_buffer.Capacity());
}

void PooledMemoryStream::SetCapacity(std::int64_t capacity) {
  CheckDisposed();
  if (capacity == Capacity()) return;
  // This also rejects negative capacities, since the length is at least 0.
  if (capacity < Length()) {
    throw engine::OutOfRangeError(fmt::format("a memory stream of {} bytes cannot have the capacity {} instead of {}",
                                              _length, capacity, _buffer.Capacity()));
  }
  PooledBuffer larger = BufferPool::Get(capacity);
  if (_length > 0) std::memcpy(larger.Data(), _buffer.Data(), _length);
  _buffer = std::move(larger);
}

// Uses few sizes, all powers of two, so that streams can reuse each other's arrays.
void PooledMemoryStream::Reserve(std::size_t length) {
  if (length <= _buffer.Capacity()) return;
  // Doubling keeps the number of copies low when many small writes follow each other. Ten bytes in
  // an empty array of capacity 0 give 256; 300 bytes at capacity 256 give 512.
  const auto least = std::max({length, MinCapacity, 2 * _buffer.Capacity()});
  SetCapacity(static_cast<std::int64_t>(std::bit_ceil(least)));
}

std::int64_t PooledMemoryStream::Read(ByteSpan target) {
  CheckDisposed();
  // The position may be beyond the length, and the unsigned subtraction below would then wrap
  // around.
  if (_position >= _length || target.empty()) return 0;
  const auto count = std::min(target.size(), _length - _position);
  std::memcpy(target.data(), _buffer.Data() + _position, count);
  _position += count;
  return static_cast<std::int64_t>(count);
}

int PooledMemoryStream::ReadByte() {
  CheckDisposed();
  return _position < _length ? _buffer.Data()[_position++] : -1;
}

void PooledMemoryStream::Write(ByteView data) {
  CheckDisposed();
  if (data.empty()) return;
  // Checked before anything changes, so a write that is too long leaves the stream as it was.
  CheckLength(static_cast<std::int64_t>(_position + data.size()), "length");
  Reserve(_position + data.size());
  // A pooled array contains old data, which must not show in a gap left by a seek.
  if (_position > _length) std::memset(_buffer.Data() + _length, 0, _position - _length);
  // With length 3 and position 5, two new bytes go to 5 and 6 after 3 and 4 were cleared, and the
  // length becomes 7.
  std::memcpy(_buffer.Data() + _position, data.data(), data.size());
  _position += data.size();
  _length = std::max(_length, _position);
}

std::int64_t PooledMemoryStream::Seek(std::int64_t offset, SeekOrigin origin) {
  CheckDisposed();
  // Limiting the offset first keeps the sums below from overflowing. Large negative offsets cannot
  // overflow, because the start is never negative.
  if (offset > MaxLength) throw engine::OutOfRangeError(fmt::format("a memory stream cannot seek by {}", offset));
  const std::int64_t from = origin == SeekOrigin::End ? Length() : origin == SeekOrigin::Current ? Position() : 0;
  if (from + offset < 0) throw engine::IoError(fmt::format("cannot seek to {}, before the start", from + offset));
  CheckLength(from + offset, "position");
  // Only the position moves; the array grows when something is written there.
  _position = static_cast<std::size_t>(from + offset);
  return from + offset;
}

void PooledMemoryStream::SetLength(std::int64_t length) {
  CheckDisposed();
  CheckLength(length, "length");
  const auto size = static_cast<std::size_t>(length);
  if (size > _length) {
    Reserve(size);
    std::memset(_buffer.Data() + _length, 0, size - _length);
  }
  // Shrinking keeps the array, and a position beyond the new end moves back to it: cutting 10
  // bytes to 4 moves position 8 to 4.
  _length = size;
  _position = std::min(_position, size);
}

PooledBuffer PooledMemoryStream::ToArray(bool allowLarger) const {
  PooledBuffer copy = BufferPool::Get(static_cast<std::int64_t>(_length), allowLarger);
  if (_length > 0) std::memcpy(copy.Data(), _buffer.Data(), _length);
  return copy;
}

void PooledMemoryStream::Dispose() {
  _isClosed = true;
  _buffer.Release();
  // Content and ToArray do not check for closing, so the length must be 0 to keep them from
  // reaching into the released array.
  _length = 0;
}

}  // namespace net
