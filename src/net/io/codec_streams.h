// Streams that compress what is written to them and decompress what is read from them.
//
//   GzipCodecStream body(received, CodecDirection::Decompress);
//   while (const auto count = body.Read(buffer)) Use(buffer.First(count));
//   body.Dispose();   // throws if the body was damaged or cut short
//
// A reader can be fed piece by piece: write compressed bytes into the inner memory stream, rewind it, read until 0,
// then SetLength(0) and go on with the next piece. The inner stream must outlive these.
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
  bool leaveOpen = false;  // else Dispose disposes the inner stream too
  int windowBits = 15;
  CodecFlush flush = CodecFlush::NoFlush;  // SyncFlush: each write can be read at once, and ends with 00 00 FF FF
  bool acceptWrapper = false;              // when reading, also take data in the zlib wrapper
};

// What both streams share; data as RFC 1951 describes it, without a wrapper.
class DeflateCodecStream : public Stream {
 public:
  static constexpr std::int64_t WorkBufferSize = 16384;

  DeflateCodecStream(Stream& inner, CodecDirection direction, const CodecOptions& options = {});

  bool CanRead() const override;
  bool CanWrite() const override;
  std::int64_t Read(ByteSpan target) override;
  void Write(ByteView data) override;
  void Flush() override;                         // the inner stream alone
  std::int64_t Position() const override;        // in the compressed data
  void SetLength(std::int64_t length) override;  // of the inner stream
  void Dispose() override;

 protected:
  // A format around the data adds itself here.
  virtual bool ReadHead() { return true; }   // false: the rest is not there yet
  virtual bool ReadTail() { return false; }  // as much as there is; true when other data follows, with its own head
  virtual void CheckTail() {}
  virtual void WriteHead() {}
  virtual void WriteTail() {}
  virtual void OnPlainBytes(ByteView) {}

  int NextInputByte();  // after what was decompressed; -1 when the inner stream has none now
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
  const CodecOptions _options;
  State _state = State::NotStarted;
  DeflateCodec _codec;
  PooledBuffer _workBuffer;
  bool _isCodecStarted = false;
  bool _isInputEnded = false;
  bool _isDataEnded = false;
};

// Gzip (RFC 1952): head, data, checksum and length. When reading, several of these may follow each other, as servers
// send that join compressed files; what comes behind them is ignored.
class GzipCodecStream : public DeflateCodecStream {
 public:
  GzipCodecStream(Stream& inner, CodecDirection direction, const CodecOptions& options = {});

  // Known after the first read, or set before the first write, which else takes the present time. A name keeps its last
  // path component alone.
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

  // While the head is read.
  Part _part = Part::Fixed;
  std::string _partBytes;
  std::size_t _extraLeft = 0;
  std::uint8_t _flags = 0;

  std::uint32_t _checksum = 0;     // of the plain bytes
  std::uint32_t _plainLength = 0;  // its low 32 bits
  std::string _tail;
  bool _isFirst = true;      // of those that follow each other
  bool _hasPadding = false;  // the last one is over
};

}  // namespace net
