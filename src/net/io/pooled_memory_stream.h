// A growing stream in memory, backed by an array from the buffer pool.
//
//   PooledMemoryStream body;
//   HttpExtensions::WriteLine(body, "hello");
//   Send(body.Content());
#pragma once

#include <string_view>

#include "net/io/buffer_pool.h"
#include "net/io/stream.h"

namespace net {

class PooledMemoryStream : public Stream {
 public:
  explicit PooledMemoryStream(std::int64_t capacity = 0);

  bool CanRead() const override { return !_isClosed; }
  bool CanWrite() const override { return !_isClosed; }
  bool CanSeek() const override { return !_isClosed; }

  std::int64_t Read(ByteSpan target) override;
  int ReadByte() override;
  void Write(ByteView data) override;

  std::int64_t Seek(std::int64_t offset, SeekOrigin origin = SeekOrigin::Begin) override;
  std::int64_t Position() const override;
  std::int64_t Length() const override;
  void SetLength(std::int64_t length) override;
  std::int64_t Capacity() const;
  void SetCapacity(std::int64_t capacity);

  ByteView Content() const { return {_buffer.Data(), _length}; }  // valid until the next change
  PooledBuffer ToArray(bool allowLarger = false) const;           // a copy
  void Dispose() override;

 private:
  void CheckDisposed() const;
  void Reserve(std::size_t length);

  PooledBuffer _buffer;
  std::size_t _length = 0;
  std::size_t _position = 0;  // may be beyond the length
  bool _isClosed = false;
};

}  // namespace net
