/*
 * Gives the optional operations of Stream a default that throws, so a derived class overrides just
 * what it supports.
 */
#include "net/io/stream.h"

#include "engine/base/errors.h"

namespace net {
namespace {

[[noreturn]] void Refuse(const char* what) {
  throw engine::NotImplementedError(std::string("this stream cannot ") + what);
}

}  // namespace

std::int64_t Stream::Read(ByteSpan) { Refuse("be read"); }

int Stream::ReadByte() {
  std::uint8_t value;
  // Bytes come back as 0 to 255, so -1 cannot be confused with data, not even with 0xFF.
  return Read({&value, 1}) > 0 ? value : -1;
}

std::int64_t Stream::Peek(ByteSpan) { Refuse("look ahead"); }
void Stream::Write(ByteView) { Refuse("be written"); }
std::int64_t Stream::Seek(std::int64_t, SeekOrigin) { Refuse("seek"); }
std::int64_t Stream::Position() const { Refuse("tell its position"); }
std::int64_t Stream::Length() const { Refuse("tell its length"); }
void Stream::SetLength(std::int64_t) { Refuse("change its length"); }

}  // namespace net
