// Compresses or decompresses deflate data (RFC 1951) from one range of bytes to another, optionally in the zlib wrapper
// (RFC 1950). Most code uses the streams in codec_streams.h instead.
//
//   DeflateCodec codec;
//   codec.StartInflate(15, false);
//   codec.Input = received;
//   codec.Output = buffer;
//   codec.Inflate();   // both ranges now begin where it stopped
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/errors.h"
#include "net/io/bytes.h"

namespace net {

class DeflateCodecError : public engine::Error {
 public:
  using Error::Error;
};

enum class CodecFlush { NoFlush, PartialFlush, SyncFlush, FullFlush, FinishFlush };
enum class CodecStrategy { DefaultStrategy, FilteredStrategy, HuffmanOnlyStrategy };

enum class CodecResult {
  Progress = 0,  // or nothing to do
  StreamEnd = 1,
  NeedDictionary = 2,
  StreamError = -2,
  NoProgress = -5  // the wrapper's next byte is missing
};

// An object works in one direction only, and is unusable after a DeflateCodecError.
class DeflateCodec {
 public:
  DeflateCodec();
  ~DeflateCodec();

  void StartDeflate(int level, int windowBits, bool zlibWrapper);  // level 0 to 9, window 9 to 15 bits
  void StartInflate(int windowBits, bool zlibWrapper);             // window 8 to 15 bits
  CodecResult Deflate(CodecFlush flush);
  CodecResult Inflate();
  void StopDeflate();
  void StopInflate();

  ByteView Input;
  ByteSpan Output;
  std::int64_t InputTotal = 0;
  std::int64_t OutputTotal = 0;
  CodecStrategy Strategy = CodecStrategy::DefaultStrategy;  // for the next StartDeflate

 private:
  class Engine;

  void Start(std::unique_ptr<Engine> engine, int code);
  Engine& Running(bool isCompressor) const;
  void TakeInput(std::size_t count);
  void TakeOutput(std::size_t count);
  bool Put(std::vector<std::uint8_t>& bytes);
  bool Collect(std::vector<std::uint8_t>& bytes, std::size_t count);

  int _windowBits = 0;
  std::unique_ptr<Engine> _engine;
};

}  // namespace net
