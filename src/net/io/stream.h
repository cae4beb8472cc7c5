// A sequence of bytes that can be read, written, or both: a socket, a file, memory, or a layer over another stream.
//
// A read may return fewer bytes than requested; 0 or less means the end of the stream. Unsupported operations throw
// NotImplementedError. Layers keep a reference to their inner stream, which must outlive them.
#pragma once

#include <cstdint>

#include "net/io/bytes.h"

namespace net {

enum class SeekOrigin { Begin, Current, End };

class Stream {
 public:
  Stream() = default;
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;
  virtual ~Stream() = default;

  virtual bool CanRead() const { return false; }
  virtual bool CanWrite() const { return false; }
  virtual bool CanSeek() const { return false; }

  virtual std::int64_t Read(ByteSpan target);
  virtual std::int64_t ReadSome(ByteSpan target) { return Read(target); }  // only waits if nothing is available
  virtual int ReadByte();                                                  // -1 at the end
  virtual std::int64_t Peek(ByteSpan target);  // does not wait or consume; 0 or less if nothing has arrived
  virtual void Write(ByteView data);
  void WriteByte(std::uint8_t value) { Write({&value, 1}); }
  virtual void Flush() {}

  virtual std::int64_t Seek(std::int64_t offset, SeekOrigin origin = SeekOrigin::Begin);  // returns the new position
  virtual std::int64_t Position() const;
  virtual std::int64_t Length() const;
  virtual void SetLength(std::int64_t length);

  // Finishes pending work and releases the stream's resources; may throw. Destroying a stream without calling this
  // releases them silently and finishes nothing.
  virtual void Dispose() {}
};

}  // namespace net
