// A run of bytes that can be read, written, or both: a socket, a file, memory, or a layer over another stream.
//
// A read may give fewer bytes than were asked for; 0 or less means that there are no more. What a stream cannot do
// throws NotImplementedError. Layers keep a reference to their inner stream, which must outlive them.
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
  virtual std::int64_t ReadSome(ByteSpan target) { return Read(target); }  // never waits for more than is there
  virtual int ReadByte();                                                  // -1 at the end
  virtual void Write(ByteView data);
  void WriteByte(std::uint8_t value) { Write({&value, 1}); }
  virtual void Flush() {}

  virtual std::int64_t Seek(std::int64_t offset, SeekOrigin origin = SeekOrigin::Begin);  // gives the new position
  virtual std::int64_t Position() const;
  virtual std::int64_t Length() const;
  virtual void SetLength(std::int64_t length);

  // Finishes what is under way and lets go of what the stream holds; may throw. A stream that is destroyed without it
  // lets go quietly and finishes nothing.
  virtual void Dispose() {}
};

}  // namespace net
