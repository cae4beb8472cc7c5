/*
 * Feeds the codec's Input range through zlib into its Output range, and shortens both by what was
 * used. zlib handles only raw deflate data; the zlib wrapper's head and Adler-32 tail are made and
 * checked here. A start call creates the Engine, which holds the zlib state, its memory and
 * pending wrapper bytes. The caller then repeats Deflate or Inflate with fresh ranges until
 * StreamEnd, and must stop the codec before starting it again.
 */
#include "net/io/deflate_codec.h"

#include <fmt/format.h>
#include <zlib.h>

#include <algorithm>
#include <utility>
#include <vector>

#include "net/io/buffer_pool.h"

namespace net {
namespace {

constexpr int MemoryLevel = 8;
// Longer ranges are worked off over several calls: 3 GiB of input needs at least three.
constexpr std::size_t MaxRange = 1 << 30;  // zlib's counters have 32 bits

using PooledBuffers = std::vector<PooledBuffer>;

// zlib's windows and tables come from the pool, so a codec for each response or message allocates nothing new.
void* Allocate(void* buffers, unsigned count, unsigned size) {
  // An exception must not pass through zlib's C code, so it becomes a null pointer.
  try {
    auto& all = *static_cast<PooledBuffers*>(buffers);
    // Widening before the multiplication keeps the product from wrapping at 32 bits.
    all.push_back(BufferPool::Get(static_cast<std::int64_t>(count) * size));
    return all.back().Data();
  } catch (const std::exception&) {
    return nullptr;  // reported by zlib
  }
}

void Free(void* buffers, void* data) {
  // zlib hands back only the address, so the buffer is searched for. The list stays short, as a
  // stream makes just a few allocations.
  std::erase_if(*static_cast<PooledBuffers*>(buffers), [&](const auto& buffer) { return buffer.Data() == data; });
}

}  // namespace

// Runs zlib without its wrapper, which is added here if requested.
class DeflateCodec::Engine {
 public:
  Engine(bool isCompressor, bool hasWrapper) : isCompressor(isCompressor), hasWrapper(hasWrapper) {
    stream.zalloc = Allocate;
    stream.zfree = Free;
    // zlib keeps this address and that of the stream, so an Engine must stay where it was created.
    stream.opaque = &memory;
  }
  // Runs before the members are destroyed, so Free can still use the buffer list. After a failed
  // start zlib finds no state and merely returns an error code.
  ~Engine() { isCompressor ? deflateEnd(&stream) : inflateEnd(&stream); }
  Engine(const Engine&) = delete;

  // Runs zlib once on the codec's ranges and advances them.
  template <class Run>
  int Step(DeflateCodec& codec, Run run) {
    // zlib rejects a null output pointer even if there is no room to write, so an empty range
    // points here instead.
    std::uint8_t nothing;
    const ByteView input = codec.Input.first(std::min(codec.Input.size(), MaxRange));
    const ByteSpan output = codec.Output.first(std::min(codec.Output.size(), MaxRange));
    stream.next_in = const_cast<std::uint8_t*>(input.data());
    stream.avail_in = static_cast<unsigned>(input.size());
    stream.next_out = output.empty() ? &nothing : output.data();
    stream.avail_out = static_cast<unsigned>(output.size());
    // Tells the caller's function whether the input was clipped, as finishing then would end the
    // data too early.
    const int code = run(input.size() < codec.Input.size());

    const auto consumed = input.first(input.size() - stream.avail_in);
    const auto produced = output.first(output.size() - stream.avail_out);
    if (hasWrapper) {
      // The checksum covers the uncompressed side: what was consumed when compressing, what was
      // produced when decompressing.
      const ByteView plain = isCompressor ? consumed : ByteView(produced);
      // adler32_z returns a fresh checksum for a null pointer.
      if (!plain.empty()) checksum = static_cast<std::uint32_t>(adler32_z(checksum, plain.data(), plain.size()));
    }
    codec.TakeInput(consumed.size());
    codec.TakeOutput(produced.size());
    return code;
  }

  [[noreturn]] void Fail(const std::string& message) {
    isBroken = true;
    throw DeflateCodecError((isCompressor ? "compressing: " : "decompressing: ") + message);
  }
  [[noreturn]] void Fail(int code) { Fail(stream.msg ? stream.msg : zError(code)); }

  const bool isCompressor;
  const bool hasWrapper;
  bool isBroken = false;
  // The deflate data is complete, though bytes of the wrapper's tail may still be outstanding.
  bool isDataEnded = false;
  PooledBuffers memory;
  z_stream stream = {};
  std::uint32_t checksum = 1;  // Adler-32 of the plain bytes

  // Wrapper bytes: those read so far, or those still to be written.
  std::vector<std::uint8_t> head;
  std::vector<std::uint8_t> tail;
};

DeflateCodec::DeflateCodec() = default;
// Defined here because deleting the Engine needs its full type, which the header only declares.
DeflateCodec::~DeflateCodec() = default;

void DeflateCodec::TakeInput(std::size_t count) {
  // Wrapper bytes pass through here and TakeOutput too, so the totals include them.
  Input = Input.subspan(count);
  InputTotal += static_cast<std::int64_t>(count);
}

void DeflateCodec::TakeOutput(std::size_t count) {
  Output = Output.subspan(count);
  OutputTotal += static_cast<std::int64_t>(count);
}

void DeflateCodec::Start(std::unique_ptr<Engine> engine, int code) {
  // On failure the local engine is released and _engine stays null.
  if (code != Z_OK) engine->Fail(code);
  _engine = std::move(engine);
  InputTotal = OutputTotal = 0;
}

void DeflateCodec::StartDeflate(int level, int windowBits, bool zlibWrapper) {
  if (_engine) throw DeflateCodecError("the codec is already in use");
  if (level < 0 || level > 9) throw engine::OutOfRangeError(fmt::format("there is no compression level {}", level));
  // zlib cannot compress raw data with a window of 8 bits, although StartInflate accepts that
  // size.
  if (windowBits < 9 || windowBits > 15) {
    throw DeflateCodecError(fmt::format("compressing: expected 9 to 15 window bits, not {}", windowBits));
  }
  auto engine = std::make_unique<Engine>(true, zlibWrapper);
  const int code =
      deflateInit2(&engine->stream, level, Z_DEFLATED, -windowBits, MemoryLevel, static_cast<int>(Strategy));
  Start(std::move(engine), code);

  if (zlibWrapper) {
    // Level 6 with 15 window bits gives level bits 2 and head 30848. The remainder by 31 is 3, so
    // 28 is added, making 30876, or 78 9c. The addition is at most 31 and changes only the low
    // five bits, which leaves the dictionary bit clear.
    const int levelBits = std::min(((level - 1) & 255) >> 1, 3);
    const int head = (8 + ((windowBits - 8) << 4)) * 256 + (levelBits << 6);
    const int checked = head + 31 - head % 31;
    _engine->head = {static_cast<std::uint8_t>(checked >> 8), static_cast<std::uint8_t>(checked)};
  }
}

void DeflateCodec::StartInflate(int windowBits, bool zlibWrapper) {
  if (_engine) throw DeflateCodecError("the codec is already in use");
  if (windowBits < 8 || windowBits > 15) {
    throw DeflateCodecError(fmt::format("decompressing: expected 8 to 15 window bits, not {}", windowBits));
  }
  auto engine = std::make_unique<Engine>(false, zlibWrapper);
  const int code = inflateInit2(&engine->stream, -windowBits);
  // Kept to check the window size that the wrapper's head announces.
  _windowBits = windowBits;
  Start(std::move(engine), code);
}

DeflateCodec::Engine& DeflateCodec::Running(bool isCompressor) const {
  if (!_engine || _engine->isCompressor != isCompressor) {
    throw DeflateCodecError(isCompressor ? "no compressor was started" : "no decompressor was started");
  }
  return *_engine;
}

void DeflateCodec::StopDeflate() {
  // Called only for its check: stopping the wrong direction, or twice, throws.
  Running(true);
  _engine.reset();
}

void DeflateCodec::StopInflate() {
  Running(false);
  _engine.reset();
}

// Writes wrapper bytes as far as they fit; true once all are written.
bool DeflateCodec::Put(std::vector<std::uint8_t>& bytes) {
  // What does not fit stays in the vector for the next call.
  const auto count = std::min(bytes.size(), Output.size());
  std::copy_n(bytes.begin(), count, Output.begin());
  bytes.erase(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(count));
  TakeOutput(count);
  return bytes.empty();
}

CodecResult DeflateCodec::Deflate(CodecFlush flush) {
  Engine& engine = Running(true);
  if (Output.empty()) engine.Fail("no room for the result");
  // zlib must not run before the whole head is out, nor without room left for it.
  if (!engine.head.empty() && (!Put(engine.head) || Output.empty())) return CodecResult::Progress;

  if (!engine.isDataEnded) {
    const int code = engine.Step(*this, [&](bool isMoreToCome) {
      // The enumerators have the values of zlib's constants, so their order must not change.
      return deflate(&engine.stream, isMoreToCome ? Z_NO_FLUSH : static_cast<int>(flush));
    });
    // zlib also returns this if there was nothing to do.
    if (code == Z_BUF_ERROR && Input.empty()) return CodecResult::Progress;
    if (code != Z_OK && code != Z_STREAM_END) engine.Fail(code);
    if (code == Z_OK) return CodecResult::Progress;

    engine.isDataEnded = true;
    if (engine.hasWrapper) {
      // The checksum goes out high byte first. For empty data it is 1, written as 00 00 00 01.
      for (int shift = 24; shift >= 0; shift -= 8) {
        engine.tail.push_back(static_cast<std::uint8_t>(engine.checksum >> shift));
      }
    }
  } else if (!Input.empty() || flush != CodecFlush::FinishFlush) {
    // After the end, only further finishing calls without input are allowed, to fetch tail bytes
    // that did not fit.
    engine.Fail("the stream has ended");
  }
  return Put(engine.tail) ? CodecResult::StreamEnd : CodecResult::Progress;
}

// Collects wrapper bytes until there are `count`.
bool DeflateCodec::Collect(std::vector<std::uint8_t>& bytes, std::size_t count) {
  // The inner min avoids wrapping below zero if more is already there: with four head bytes and a
  // count of 2, nothing is taken.
  const auto taken = std::min(count - std::min(count, bytes.size()), Input.size());
  bytes.insert(bytes.end(), Input.begin(), Input.begin() + static_cast<std::ptrdiff_t>(taken));
  TakeInput(taken);
  return bytes.size() >= count;
}

CodecResult DeflateCodec::Inflate() {
  Engine& engine = Running(false);
  if (engine.isBroken) engine.Fail("the data was already found to be damaged");
  const auto consumedBefore = InputTotal;
  // A wrapper part is still incomplete. NoProgress means that this call consumed nothing, so
  // calling again without new input is pointless.
  const auto waiting = [&] { return InputTotal > consumedBefore ? CodecResult::Progress : CodecResult::NoProgress; };

  if (engine.hasWrapper && !engine.isDataEnded) {
    auto& head = engine.head;
    // Six bytes are there only after an earlier call returned NeedDictionary.
    if (head.size() == 6) {
      engine.isBroken = true;
      return CodecResult::StreamError;  // dictionaries are not supported
    }
    // Later calls find both bytes present, consume nothing here and repeat the checks with the
    // same result.
    if (!Collect(head, 2)) return waiting();
    if ((head[0] & 15) != 8) engine.Fail(fmt::format("unknown method {:02x}", head[0]));
    // The upper four bits hold the window size less 8, so 78 means 7 + 8 = 15 bits.
    if ((head[0] >> 4) + 8 > _windowBits) engine.Fail(fmt::format("window too large: {} bits", (head[0] >> 4) + 8));
    if ((head[0] * 256 + head[1]) % 31 != 0) engine.Fail("the checksum of the header is wrong");
    // This bit announces a preset dictionary, whose four-byte identifier follows.
    if (head[1] & 0x20) return Collect(head, 6) ? CodecResult::NeedDictionary : waiting();
  }

  if (!engine.isDataEnded) {
    const int code = engine.Step(*this, [&](bool) { return inflate(&engine.stream, Z_NO_FLUSH); });
    // Z_BUF_ERROR only means that input or room is lacking, so the caller can go on with new
    // ranges.
    if (code == Z_OK || code == Z_BUF_ERROR) return CodecResult::Progress;
    if (code != Z_STREAM_END) engine.Fail(code);
    // Input after the final block is left in the range, for the tail below or for the caller.
    engine.isDataEnded = true;
  }

  if (engine.hasWrapper) {
    auto& tail = engine.tail;
    // The four bytes may arrive over several calls. Once they are there, further calls compare
    // them again and return StreamEnd without consuming anything.
    if (!Collect(tail, 4)) return waiting();
    std::uint32_t expected = 0;
    for (const auto byte : tail) expected = expected << 8 | byte;
    if (expected != engine.checksum) engine.Fail("the checksum is wrong");
  }
  return CodecResult::StreamEnd;
}

}  // namespace net
