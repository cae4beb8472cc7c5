#include "net/io/codec_streams.h"

#include <fmt/format.h>
#include <zlib.h>

#include <algorithm>
#include <utility>

#include "engine/base/clock.h"
#include "engine/base/unicode.h"

namespace net {
namespace {

constexpr std::uint8_t HasHeadChecksum = 0x02;
constexpr std::uint8_t HasExtra = 0x04;
constexpr std::uint8_t HasName = 0x08;
constexpr std::uint8_t HasComment = 0x10;
constexpr std::size_t TailLength = 8;

// Gzip heads use Latin-1, whose characters are the first 256 of Unicode.
std::string FromLatin1(std::string_view text) {
  const auto bytes = AsBytes(text);
  return engine::ToUtf8(std::u16string(bytes.begin(), bytes.end()));
}

std::string ToLatin1(std::string_view text) {
  std::string result;
  for (const char16_t c : engine::ToUtf16(text)) result += c < 256 ? static_cast<char>(c) : '?';
  return result;
}

std::string LastPathComponent(std::string_view path) {
  return std::string(path.substr(path.find_last_of("/\\") + 1));  // all of it if there is no separator
}

void AppendUInt32(std::string& bytes, std::uint32_t value) {
  for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(value >> shift);
}

std::uint32_t UInt32At(std::string_view bytes, std::size_t position) {
  std::uint32_t value = 0;
  for (int i = 3; i >= 0; --i)
    value = value << 8 | static_cast<unsigned char>(bytes[position + static_cast<std::size_t>(i)]);
  return value;
}

}  // namespace

DeflateCodecStream::DeflateCodecStream(Stream& inner, CodecDirection direction, const CodecOptions& options)
    : _inner(&inner), _direction(direction), _options(options) {}

bool DeflateCodecStream::CanRead() const { return _inner && _inner->CanRead(); }
bool DeflateCodecStream::CanWrite() const { return _inner && _inner->CanWrite(); }

Stream& DeflateCodecStream::Inner() const {
  if (!_inner) throw engine::ObjectDisposedError("the compression stream is closed");
  return *_inner;
}

void DeflateCodecStream::StartCodec(bool hasWrapper) {
  if (_direction == CodecDirection::Compress) {
    _codec.StartDeflate(_options.level, _options.windowBits, hasWrapper);
  } else {
    _codec.StartInflate(_options.windowBits, hasWrapper);
  }
  _isCodecStarted = true;
}

CodecResult DeflateCodecStream::Run(CodecFlush flush) {
  const auto result = _direction == CodecDirection::Compress ? _codec.Deflate(flush) : _codec.Inflate();
  if (result == CodecResult::NeedDictionary) throw DeflateCodecError("decompressing: the data needs a dictionary");
  _isDataEnded = result == CodecResult::StreamEnd;
  return result;
}

bool DeflateCodecStream::FillInput() {
  if (_isInputEnded) return false;
  if (_workBuffer.IsEmpty()) {
    _workBuffer = BufferPool::Get(WorkBufferSize);
    _workBuffer.SetSize(_workBuffer.Capacity());
  }
  const auto count = Inner().Read(_workBuffer);
  _isInputEnded = count <= 0;
  if (!_isInputEnded) _codec.Input = _workBuffer.First(static_cast<std::size_t>(count));
  return !_isInputEnded;
}

int DeflateCodecStream::NextInputByte() {
  if (_codec.Input.empty() && !FillInput()) return -1;
  const int next = _codec.Input.front();
  _codec.Input = _codec.Input.subspan(1);
  return next;
}

// False if there is not enough input to start.
bool DeflateCodecStream::BeginReading() {
  if (_state == State::Writing) throw DeflateCodecError("a compression stream that was written cannot be read");
  if (_state == State::NotStarted && !Inner().CanRead()) throw DeflateCodecError("the inner stream cannot be read");
  _state = State::Reading;
  if (_isCodecStarted) return true;
  if (!ReadHead()) return false;
  if (_codec.Input.empty() && !FillInput() && _direction == CodecDirection::Decompress) return false;
  // No compressor starts raw data with these four bits, and the wrapper always does.
  StartCodec(_options.acceptWrapper && !_codec.Input.empty() && (_codec.Input.front() & 15) == 8);
  return true;
}

std::int64_t DeflateCodecStream::Read(ByteSpan target) {
  Inner();
  while (BeginReading() && !target.empty()) {
    if (const std::int64_t count = ReadPlain(target)) return count;
    if (!_isDataEnded || !ReadTail()) return 0;
    _codec.StopInflate();
    _codec.InputTotal = _codec.OutputTotal = 0;
    _isCodecStarted = _isDataEnded = false;
  }
  return 0;
}

std::int64_t DeflateCodecStream::ReadPlain(ByteSpan target) {
  _codec.Output = target;
  while (!_codec.Output.empty() && !_isDataEnded) {
    if (_codec.Input.empty()) FillInput();
    const auto room = _codec.Output.size();
    Run(_isInputEnded && _codec.Input.empty() ? CodecFlush::FinishFlush : _options.flush);
    if (_isInputEnded && _codec.Output.size() == room) break;
  }
  const auto count = target.size() - _codec.Output.size();
  OnPlainBytes(target.first(count));
  return static_cast<std::int64_t>(count);
}

void DeflateCodecStream::Write(ByteView data) {
  Inner();
  if (_state == State::Reading) throw DeflateCodecError("a compression stream that was read cannot be written");
  if (_state == State::NotStarted) {
    WriteHead();
    StartCodec(false);
    _state = State::Writing;
  }
  if (data.empty()) return;
  OnPlainBytes(data);
  _codec.Input = data;
  WriteOut(_options.flush);
}

void DeflateCodecStream::WriteOut(CodecFlush flush) {
  if (_workBuffer.IsEmpty()) {
    _workBuffer = BufferPool::Get(WorkBufferSize);
    _workBuffer.SetSize(_workBuffer.Capacity());
  }
  do {
    _codec.Output = _workBuffer;
    Run(flush);
    const auto count = _workBuffer.Size() - _codec.Output.size();
    if (count > 0) Inner().Write(_workBuffer.First(count));
  } while (!_isDataEnded && (!_codec.Input.empty() || _codec.Output.empty()));
}

void DeflateCodecStream::Flush() { Inner().Flush(); }

std::int64_t DeflateCodecStream::Position() const {
  if (_state == State::NotStarted) return 0;
  return _state == State::Writing ? _codec.OutputTotal : _codec.InputTotal;
}

void DeflateCodecStream::SetLength(std::int64_t length) {
  Inner().SetLength(length);
  _isInputEnded = false;
}

void DeflateCodecStream::Finish() {
  if (_state == State::Reading) CheckTail();
  if (_state != State::Writing) return;
  _codec.Input = {};
  WriteOut(CodecFlush::FinishFlush);
  WriteTail();
  Inner().Flush();
}

void DeflateCodecStream::Dispose() {
  if (!_inner) return;
  std::exception_ptr failure;
  try {
    Finish();
  } catch (...) {
    failure = std::current_exception();
  }
  if (_isCodecStarted) _direction == CodecDirection::Compress ? _codec.StopDeflate() : _codec.StopInflate();
  _workBuffer.Release();
  Stream* inner = std::exchange(_inner, nullptr);
  if (!_options.leaveOpen) inner->Dispose();
  if (failure) std::rethrow_exception(failure);
}

GzipCodecStream::GzipCodecStream(Stream& inner, CodecDirection direction, const CodecOptions& options)
    : DeflateCodecStream(inner, direction, options) {}

void GzipCodecStream::SetHeaderName(std::optional<std::string> name) {
  if (name) {
    name = LastPathComponent(*name);
    if (name->empty()) throw engine::ArgumentError("a file name is missing");
  }
  _name = std::move(name);
}

std::int64_t GzipCodecStream::Position() const { return DeflateCodecStream::Position() + _headLength; }

void GzipCodecStream::OnPlainBytes(ByteView bytes) {
  if (bytes.empty()) return;
  _checksum = static_cast<std::uint32_t>(crc32_z(_checksum, bytes.data(), bytes.size()));
  _plainLength += static_cast<std::uint32_t>(bytes.size());
}

bool GzipCodecStream::ReadHead() {
  if (Direction() == CodecDirection::Compress) throw DeflateCodecError("a compressing gzip stream cannot be read");
  while (_part != Part::Done) {
    const int next = NextInputByte();
    if (next < 0) return false;
    TakeHeadByte(static_cast<std::uint8_t>(next));
  }
  return true;
}

void GzipCodecStream::TakeHeadByte(std::uint8_t value) {
  ++_headLength;
  switch (_part) {
    case Part::Fixed:
      _partBytes += static_cast<char>(value);
      TakeFixedPart();
      break;
    case Part::ExtraLength:
      _partBytes += static_cast<char>(value);
      if (_partBytes.size() < 2) break;
      _extraLeft = static_cast<unsigned char>(_partBytes[0]) + 256u * value;
      StartNextPart();
      break;
    case Part::Extra:
      if (--_extraLeft == 0) StartNextPart();
      break;
    case Part::Name:
    case Part::Comment:
      if (value != 0) {
        _partBytes += static_cast<char>(value);
        break;
      }
      if (_part == Part::Name) _name = LastPathComponent(FromLatin1(_partBytes));
      if (_part == Part::Comment) _comment = FromLatin1(_partBytes);
      StartNextPart();
      break;
    case Part::Checksum:
      _partBytes += static_cast<char>(value);
      if (_partBytes.size() == 2) StartNextPart();
      break;
    case Part::Done:
      break;
  }
}

void GzipCodecStream::TakeFixedPart() {
  constexpr std::string_view Start = "\x1f\x8b\x08";
  if (!_partBytes.starts_with(Start.substr(0, _partBytes.size()))) {
    throw DeflateCodecError("the data is not in gzip format");
  }
  if (_partBytes.size() < 10) return;
  _flags = static_cast<std::uint8_t>(_partBytes[3]);
  const std::uint32_t time = UInt32At(_partBytes, 4);
  _time = time == 0 ? std::nullopt : std::optional(engine::DateTime::FromUnixSeconds(static_cast<std::int32_t>(time)));
  StartNextPart();
}

void GzipCodecStream::StartNextPart() {
  _partBytes.clear();
  const auto isPresent = [this] {
    switch (_part) {
      case Part::ExtraLength:
        return (_flags & HasExtra) != 0;
      case Part::Extra:
        return _extraLeft > 0;
      case Part::Name:
        return (_flags & HasName) != 0;
      case Part::Comment:
        return (_flags & HasComment) != 0;
      case Part::Checksum:
        return (_flags & HasHeadChecksum) != 0;
      default:
        return true;
    }
  };
  do _part = static_cast<Part>(static_cast<int>(_part) + 1);
  while (!isPresent());
}

bool GzipCodecStream::ReadTail() {
  for (int next; _tail.size() < TailLength; _tail += static_cast<char>(next)) {
    if ((next = NextInputByte()) < 0) return false;
  }
  const int next = _hasPadding ? -1 : NextInputByte();
  if (next < 0) return false;
  _hasPadding = next != 0x1f;
  if (_hasPadding) return false;

  CheckMember();
  _isFirst = false;
  _headLength = GzipCodecStream::Position() + static_cast<std::int64_t>(TailLength);
  _tail.clear();
  _checksum = _plainLength = 0;
  _part = Part::Fixed;
  TakeHeadByte(0x1f);
  return true;
}

void GzipCodecStream::CheckTail() {
  std::uint8_t more;
  if (Read({&more, 1}) > 0) throw DeflateCodecError("the gzip data was not read to its end");
  if (_headLength > 0 && _part != Part::Done) throw DeflateCodecError("the gzip data ends within its head");
  // For an empty body, servers send only a head, or nothing.
  if (_isFirst && PlainLength() == 0) return;
  if (!IsDataEnded()) throw DeflateCodecError("the gzip data was cut short");
  CheckMember();
}

void GzipCodecStream::CheckMember() const {
  if (_tail.size() < TailLength) {
    throw DeflateCodecError(fmt::format("the gzip data ends too early: it has {} of its last 8 bytes", _tail.size()));
  }
  if (const auto expected = UInt32At(_tail, 0); expected != _checksum) {
    throw DeflateCodecError(
        fmt::format("the gzip data has the checksum {:08x} instead of {:08x}", _checksum, expected));
  }
  if (const auto expected = UInt32At(_tail, 4); expected != _plainLength) {
    throw DeflateCodecError(fmt::format("the gzip data has {} bytes instead of {}", _plainLength, expected));
  }
}

void GzipCodecStream::WriteHead() {
  if (Direction() == CodecDirection::Decompress) {
    throw engine::InvalidOperationError("a decompressing gzip stream cannot be written");
  }
  std::string head = "\x1f\x8b\x08";
  head += static_cast<char>((_name ? HasName : 0) | (_comment ? HasComment : 0));
  if (!_time) _time = engine::Clock::UtcNow();
  AppendUInt32(head, static_cast<std::uint32_t>(static_cast<std::int64_t>(_time->UnixSeconds())));
  head += '\0';    // no information about the compressor
  head += '\xff';  // nor about the system
  for (const auto& text : {_name, _comment}) {
    if (text) head += ToLatin1(*text) + '\0';
  }
  Inner().Write(AsBytes(head));
  _headLength = static_cast<std::int64_t>(head.size());
}

void GzipCodecStream::WriteTail() {
  std::string tail;
  AppendUInt32(tail, _checksum);
  AppendUInt32(tail, _plainLength);
  Inner().Write(AsBytes(tail));
}

}  // namespace net
