// Gzip streams compared with plain zlib, on the same text in pieces of the same size. Budget: 1.1 times as long.
#include <benchmark/benchmark.h>
#include <zlib.h>

#include <array>
#include <string>

#include "net/io/codec_streams.h"
#include "net/io/pooled_memory_stream.h"

namespace net {
namespace {

// Packs and unpacks the same generated text with bare zlib and with GzipCodecStream and reports
// the speed of each. Pack serves both as the zlib side of the comparison and to prepare data for
// the two unpacking benchmarks. Piece has the size of the stream's work buffer, so both sides move
// data in equal portions. The constant is zlib's largest window, 15 bits, plus the 16 that selects
// the gzip format.
constexpr int GzipFormat = 15 + 16;
using Piece = std::array<std::uint8_t, DeflateCodecStream::WorkBufferSize>;

// Like a web service's response: repeating structure, varying values.
std::string Text(const benchmark::State& state) {
  std::string result;
  std::uint32_t random = 1;
  // The fixed start gives the same text on each run. Dropping the 12 lowest bits leaves a number
  // below 1,048,576; the first call gives 1103527590 >> 12 = 269415.
  const auto next = [&] { return std::to_string((random = random * 1103515245 + 12345) >> 12); };
  while (result.size() < static_cast<std::size_t>(state.range()))
    result += R"({"id": )" + next() + R"(, "name": "player )" + next() + "\"},\n";
  return result;
}

std::uint8_t* Data(const std::string& text) {
  return reinterpret_cast<std::uint8_t*>(const_cast<char*>(text.data()));  // zlib does not change its input
}

std::string Pack(const std::string& text) {
  z_stream zlib = {};
  deflateInit2(&zlib, 6, Z_DEFLATED, GzipFormat, 8, Z_DEFAULT_STRATEGY);
  zlib.next_in = Data(text);
  zlib.avail_in = static_cast<unsigned>(text.size());
  std::string packed;
  Piece piece;
  int code = Z_OK;
  while (code != Z_STREAM_END) {
    zlib.next_out = piece.data();
    zlib.avail_out = piece.size();
    // All input is already there, so Z_FINISH is passed from the first call. While output is left
    // over, deflate returns Z_OK and the loop goes on; the last piece comes with Z_STREAM_END and
    // may be partly filled.
    code = deflate(&zlib, Z_FINISH);
    packed.append(reinterpret_cast<char*>(piece.data()), piece.size() - zlib.avail_out);
  }
  deflateEnd(&zlib);
  return packed;
}

void CountBytes(benchmark::State& state) { state.SetBytesProcessed(state.iterations() * state.range()); }

void UnpackWithZlib(benchmark::State& state) {
  const std::string packed = Pack(Text(state));
  for (auto _ : state) {
    z_stream zlib = {};
    inflateInit2(&zlib, GzipFormat);
    std::size_t position = 0;
    Piece piece;
    int code = Z_OK;
    while (code != Z_STREAM_END) {
      // New input is handed over only once zlib has used up the last piece, otherwise unread bytes
      // would be skipped. The minimum keeps the last piece inside the data.
      if (zlib.avail_in == 0) {
        zlib.next_in = Data(packed) + position;
        zlib.avail_in = static_cast<unsigned>(std::min(piece.size(), packed.size() - position));
        position += zlib.avail_in;
      }
      zlib.next_out = piece.data();
      zlib.avail_out = piece.size();
      code = inflate(&zlib, Z_NO_FLUSH);
      benchmark::DoNotOptimize(piece);
    }
    inflateEnd(&zlib);
  }
  CountBytes(state);
}

void UnpackWithStream(benchmark::State& state) {
  PooledMemoryStream packed;
  packed.Write(AsBytes(Pack(Text(state))));
  for (auto _ : state) {
    packed.Seek(0);
    // The next round reads packed again, so disposing of the stream must not close it.
    GzipCodecStream stream(packed, CodecDirection::Decompress, {.leaveOpen = true});
    Piece piece;
    while (stream.Read(piece) > 0) benchmark::DoNotOptimize(piece);
    stream.Dispose();
  }
  CountBytes(state);
}

void PackWithZlib(benchmark::State& state) {
  const std::string text = Text(state);
  for (auto _ : state) benchmark::DoNotOptimize(Pack(text));
  CountBytes(state);
}

void PackWithStream(benchmark::State& state) {
  const std::string text = Text(state);
  for (auto _ : state) {
    PooledMemoryStream packed;
    GzipCodecStream stream(packed, CodecDirection::Compress, {.leaveOpen = true});
    stream.Write(AsBytes(text));
    // A gzip trailer holds the checksum and length of the whole text and can only be written at
    // the end, so the content is taken after this.
    stream.Dispose();
    benchmark::DoNotOptimize(packed.Content());
  }
  CountBytes(state);
}

BENCHMARK(UnpackWithZlib)->Arg(1000)->Arg(4'000'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(UnpackWithStream)->Arg(1000)->Arg(4'000'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(PackWithZlib)->Arg(1000)->Arg(4'000'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(PackWithStream)->Arg(1000)->Arg(4'000'000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace net
