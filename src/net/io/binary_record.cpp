#include "net/io/binary_record.h"

#include <algorithm>

#include "engine/base/errors.h"
#include "net/io/http_extensions.h"

namespace net {

void BinaryWriter::WriteNumber(std::uint64_t value, int bytes) {
  std::uint8_t encoded[8];
  for (int i = 0; i < bytes; ++i) encoded[i] = static_cast<std::uint8_t>(value >> (8 * i));
  _stream.Write({encoded, static_cast<std::size_t>(bytes)});
}

void BinaryWriter::WriteText(std::string_view text) {
  std::size_t length = text.size();
  for (; length >= 0x80; length >>= 7) WriteNumber((length & 0x7f) | 0x80, 1);
  WriteNumber(length, 1);
  _stream.Write(AsBytes(text));
}

void BinaryWriter::WriteDateTime(engine::DateTime time) {
  const auto kind = static_cast<std::uint64_t>(time.Kind());
  WriteNumber(static_cast<std::uint64_t>(time.Ticks()) | kind << 62, 8);
}

std::uint64_t BinaryReader::ReadNumber(int bytes) {
  std::uint8_t encoded[8];
  HttpExtensions::ReadBuffer(_stream, {encoded, static_cast<std::size_t>(bytes)});
  std::uint64_t value = 0;
  for (int i = 0; i < bytes; ++i) value |= static_cast<std::uint64_t>(encoded[i]) << (8 * i);
  return value;
}

std::string BinaryReader::ReadText() {
  std::uint64_t length = 0;
  for (int shift = 0;; shift += 7) {
    if (shift == 35) throw engine::FormatError("the length of a text takes more than five bytes");
    const auto group = ReadNumber(1);
    length |= (group & 0x7f) << shift;
    if (group < 0x80) break;
  }

  // The length may be corrupt, so allocate only for the bytes that really arrive.
  std::string text;
  while (text.size() < length) {
    const auto start = text.size();
    text.resize(start + std::min<std::uint64_t>(length - start, 65536));
    HttpExtensions::ReadBuffer(_stream, {reinterpret_cast<std::uint8_t*>(text.data()) + start, text.size() - start});
  }
  return text;
}

engine::DateTime BinaryReader::ReadDateTime() {
  const auto value = ReadNumber(8);
  const auto ticks = static_cast<std::int64_t>(value & (UINT64_MAX >> 2));
  const auto kind = static_cast<int>(value >> 62);
  if (ticks > engine::DateTime::Max().Ticks() || kind > static_cast<int>(engine::DateKind::Local)) {
    throw engine::FormatError("not a date");
  }
  return engine::DateTime(ticks, static_cast<engine::DateKind>(kind));
}

}  // namespace net
