// Streams that compress what is written to them and decompress what is read from them.
//
//   GzipCodecStream body(received, CodecDirection::Decompress);
//   while (const auto count = body.Read(buffer)) Use(buffer.First(count));
//   body.Dispose();   // throws if the body was damaged or cut short
//
// Data can be decompressed piece by piece: write compressed bytes into the inner memory stream, rewind it and read
// until 0, then call SetLength(0) and continue with the next piece. The inner stream must outlive the codec stream.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/base/date_time.h"
#include "net/io/buffer_pool.h"
#include "net/io/deflate_codec.h"
#include "net/io/stream.h"

namespace net {

enum class CodecDirection { Compress, Decompress };

struct CodecOptions {
  int level = 6;
  bool leaveOpen = false;  // otherwise Dispose also disposes the inner stream
  int windowBits = 15;
  CodecFlush flush = CodecFlush::NoFlush;  // SyncFlush: each write is readable immediately and ends with 00 00 FF FF
  bool acceptWrapper = false;              // when reading, also accept data in the zlib wrapper
};

// Raw deflate data (RFC 1951), without a wrapper. Also the base of GzipCodecStream.
class DeflateCodecStream : public Stream {
 public:
  static constexpr std::int64_t WorkBufferSize = 16384;

  DeflateCodecStream(Stream& inner, CodecDirection direction, const CodecOptions& options = {});

  bool CanRead() const override;
  bool CanWrite() const override;
  std::int64_t Read(ByteSpan target) override;
  void Write(ByteView data) override;
  void Flush() override;                         // only the inner stream
  std::int64_t Position() const override;        // in the compressed data
  void SetLength(std::int64_t length) override;  // of the inner stream
  void Dispose() override;

  void SetFlushKind(CodecFlush flush) { _options.flush = flush; }  // of later writes

 protected:
  // Hooks for formats that wrap the data.
  virtual bool ReadHead() { return true; }   // false: incomplete so far
  virtual bool ReadTail() { return false; }  // reads what is available; true if another member with a head follows
  virtual void CheckTail() {}
  virtual void WriteHead() {}
  virtual void WriteTail() {}
  virtual void OnPlainBytes(ByteView) {}

  int NextInputByte();  // following the compressed data; -1 if the inner stream has none at the moment
  Stream& Inner() const;
  CodecDirection Direction() const { return _direction; }
  bool IsDataEnded() const { return _isDataEnded; }
  std::int64_t PlainLength() const { return _codec.OutputTotal; }

 private:
  enum class State { NotStarted, Writing, Reading };

  bool FillInput();
  bool BeginReading();
  std::int64_t ReadPlain(ByteSpan target);
  void StartCodec(bool hasWrapper);
  CodecResult Run(CodecFlush flush);
  void WriteOut(CodecFlush flush);
  void Finish();

  Stream* _inner;  // null after Dispose
  const CodecDirection _direction;
  CodecOptions _options;
  State _state = State::NotStarted;
  DeflateCodec _codec;
  PooledBuffer _workBuffer;
  bool _isCodecStarted = false;
  bool _isInputEnded = false;
  bool _isDataEnded = false;
};

// Gzip (RFC 1952): head, data, checksum and length. Reads several members in a row, as sent by servers that concatenate
// compressed files, and ignores anything after the last one.
class GzipCodecStream : public DeflateCodecStream {
 public:
  GzipCodecStream(Stream& inner, CodecDirection direction, const CodecOptions& options = {});

  // Available after the first read, or set before the first write; the time defaults to the current time. Only the last
  // path component of a name is kept.
  std::optional<engine::DateTime> HeaderTime() const { return _time; }
  const std::optional<std::string>& HeaderName() const { return _name; }
  const std::optional<std::string>& HeaderComment() const { return _comment; }
  void SetHeaderTime(std::optional<engine::DateTime> time) { _time = time; }
  void SetHeaderName(std::optional<std::string> name);
  void SetHeaderComment(std::optional<std::string> comment) { _comment = std::move(comment); }

  std::int64_t Position() const override;

 private:
  bool ReadHead() override;
  bool ReadTail() override;
  void CheckTail() override;
  void WriteHead() override;
  void WriteTail() override;
  void OnPlainBytes(ByteView bytes) override;

  enum class Part { Fixed, ExtraLength, Extra, Name, Comment, Checksum, Done };

  void TakeHeadByte(std::uint8_t value);
  void TakeFixedPart();
  void StartNextPart();
  void CheckMember() const;

  std::optional<engine::DateTime> _time;
  std::optional<std::string> _name;
  std::optional<std::string> _comment;
  std::int64_t _headLength = 0;

  // While reading the head.
  Part _part = Part::Fixed;
  std::string _partBytes;
  std::size_t _extraLeft = 0;
  std::uint8_t _flags = 0;

  std::uint32_t _checksum = 0;     // of the plain bytes
  std::uint32_t _plainLength = 0;  // its low 32 bits
  std::string _tail;
  bool _isFirst = true;      // the first member
  bool _hasPadding = false;  // the last member has ended
};

}  // namespace net
