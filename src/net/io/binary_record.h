// Binary records: little-endian integers, and strings prefixed with their length in groups of seven bits.
//
//   BinaryWriter writer(file);
//   writer.WriteInt32(1);
//   writer.WriteText(name);
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/base/date_time.h"
#include "net/io/stream.h"

namespace net {

class BinaryWriter {
 public:
  explicit BinaryWriter(Stream& stream) : _stream(stream) {}

  void WriteBool(bool value) { WriteNumber(value, 1); }
  void WriteInt32(std::int32_t value) { WriteNumber(static_cast<std::uint32_t>(value), 4); }
  void WriteInt64(std::int64_t value) { WriteNumber(static_cast<std::uint64_t>(value), 8); }
  void WriteUInt64(std::uint64_t value) { WriteNumber(value, 8); }
  void WriteText(std::string_view text);
  void WriteDateTime(engine::DateTime time);  // the ticks, with the kind in the two highest bits

 private:
  void WriteNumber(std::uint64_t value, int bytes);

  Stream& _stream;
};

// Throws IoError if the stream ends too early, and FormatError for an invalid value.
class BinaryReader {
 public:
  explicit BinaryReader(Stream& stream) : _stream(stream) {}

  bool ReadBool() { return ReadNumber(1) != 0; }
  std::int32_t ReadInt32() { return static_cast<std::int32_t>(ReadNumber(4)); }
  std::int64_t ReadInt64() { return static_cast<std::int64_t>(ReadNumber(8)); }
  std::uint64_t ReadUInt64() { return ReadNumber(8); }
  std::string ReadText();
  engine::DateTime ReadDateTime();

 private:
  std::uint64_t ReadNumber(int bytes);

  Stream& _stream;
};

}  // namespace net
