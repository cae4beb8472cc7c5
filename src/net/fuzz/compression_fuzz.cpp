/*
 * Checks that streamed decompression gives the same result however the data is cut, and that
 * compressed data unpacks to what went in. The first input byte sets a piece size from 1 to 256.
 * The remaining bytes then serve twice for each codec: as packed data, which may be malformed, and
 * as plain data to compress.
 */
#include "net/fuzz/fuzz.h"
#include "net/io/codec_streams.h"
#include "net/io/pooled_memory_stream.h"
#include "net/io/testing.h"

using namespace net;

namespace {

constexpr std::size_t Enough = 1 << 20;  // a few bytes may expand to gigabytes

struct Outcome {
  std::string plain;
  bool isSound = false;
  bool operator==(const Outcome&) const = default;
};

// Feeds the data in pieces, like a streamed response.
template <class CodecStream>
Outcome Unpack(std::string_view packed, std::size_t pieceSize, std::size_t step) {
  Outcome outcome;
  PooledMemoryStream received;
  CodecStream stream(received, CodecDirection::Decompress, {.leaveOpen = true, .acceptWrapper = true});
  try {
    std::vector<std::uint8_t> buffer(step);
    for (; !packed.empty(); packed.remove_prefix(std::min(pieceSize, packed.size()))) {
      received.Write(AsBytes(packed.substr(0, pieceSize)));
      received.Seek(0);
      for (std::int64_t count; (count = stream.Read(buffer)) > 0;) {
        outcome.plain += AsText(ByteView(buffer).first(static_cast<std::size_t>(count)));
        // An oversized result becomes the default Outcome, empty and unsound, so CheckAllWays does
        // not compare its text.
        if (outcome.plain.size() > Enough) return {};
      }
      stream.SetLength(0);
    }
    // Disposing may still report an error, so the data counts as sound only afterwards.
    stream.Dispose();
    outcome.isSound = true;
  } catch (const DeflateCodecError&) {
  }
  return outcome;
}

template <class CodecStream>
void CheckAllWays(std::string_view input, std::size_t pieceSize) {
  const Outcome whole = Unpack<CodecStream>(input, input.size(), 1000);
  const Outcome inPieces = Unpack<CodecStream>(input, pieceSize, 1000);
  Check(whole.isSound == inPieces.isSound);
  // After an error, the amount of text unpacked before it may depend on the split, so only sound
  // results are compared in full.
  if (whole.isSound) Check(whole == inPieces && whole == Unpack<CodecStream>(input, pieceSize, 7));

  PooledMemoryStream packed;
  CodecStream writer(packed, CodecDirection::Compress, {.level = static_cast<int>(pieceSize % 10), .leaveOpen = true});
  for (auto rest = input; !rest.empty(); rest.remove_prefix(std::min(pieceSize, rest.size()))) {
    writer.Write(AsBytes(rest.substr(0, pieceSize)));
  }
  writer.Dispose();
  Check(Unpack<CodecStream>(AsText(packed.Content()), pieceSize, 1000).plain == input);
}

}  // namespace

void Fuzz(std::string_view input) {
  if (input.size() < 2) return;
  const std::size_t pieceSize = 1 + static_cast<unsigned char>(input[0]);
  CheckAllWays<GzipCodecStream>(input.substr(1), pieceSize);
  CheckAllWays<DeflateCodecStream>(input.substr(1), pieceSize);
}
