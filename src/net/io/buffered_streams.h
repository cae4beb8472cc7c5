// Buffers that turn many small reads or writes into a few large ones on the inner stream. Neither closes it.
#pragma once

#include <memory>

#include "net/io/buffer_pool.h"
#include "net/io/stream.h"

namespace net {

// Read fills the whole target unless the inner stream ends or fails first.
class BufferedReadStream : public Stream {
 public:
  static constexpr std::int64_t ReadBufferSize = 8192;

  explicit BufferedReadStream(std::shared_ptr<Stream> inner);

  bool CanRead() const override { return true; }
  std::int64_t Read(ByteSpan target) override;
  std::int64_t ReadSome(ByteSpan target) override;  // reads large targets directly, bypassing the buffer
  int ReadByte() override;                          // -1 also if the inner stream fails
  bool HasBufferedBytes() const { return _available > 0; }
  void Dispose() override;

 private:
  std::size_t TakeBuffered(ByteSpan target);
  bool Fill();

  std::shared_ptr<Stream> _inner;
  PooledBuffer _buffer;
  std::size_t _position = 0;
  std::size_t _available = 0;
};

// Data reaches the inner stream when the buffer is full and on Flush. Dispose discards the rest.
class BufferedWriteStream : public Stream {
 public:
  BufferedWriteStream(Stream& inner, std::int64_t bufferSize);

  bool CanWrite() const override { return true; }
  void Write(ByteView data) override;
  void Flush() override;
  std::int64_t Position() const override { return static_cast<std::int64_t>(_position); }  // bytes buffered
  std::int64_t Length() const override { return static_cast<std::int64_t>(_buffer.Capacity()); }
  void Dispose() override;

 private:
  Stream& _inner;
  PooledBuffer _buffer;
  std::size_t _position = 0;
};

}  // namespace net
