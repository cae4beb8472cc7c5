/*
 * Checks the compressing and decompressing streams by round trips, against output of zlib itself,
 * and with gzip data that is split, cut or damaged. Most tests build compressed bytes with Packed
 * or PackedByZlib, cut them with InPieces, and read them back through Unpacked. Unpacked reads
 * first and disposes afterwards, so an error found by either step reaches the test. Tests that
 * exchange messages keep one memory stream and must rewind it before reading and empty it before
 * the next piece.
 */
#include "net/io/codec_streams.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include "net/io/pooled_memory_stream.h"
#include "net/io/testing.h"

namespace net {
namespace {

using namespace std::string_literals;
using namespace std::string_view_literals;

constexpr auto Compress = CodecDirection::Compress;
constexpr auto Decompress = CodecDirection::Decompress;

// Text that compresses moderately well, longer than all buffers involved.
std::string SomeText(int words = 30000) {
  // A fixed generator makes the same text in each run. Its product wraps at 32 bits, and the shift
  // keeps the upper 12, giving numbers from 0 to 4095: the first state is 1103527590, so the text
  // begins with 1052.
  std::string text;
  std::uint32_t random = 1;
  for (int i = 0; i < words; ++i) text += std::to_string((random = random * 1103515245 + 12345) >> 20) + ' ';
  return text;
}

template <class CodecStream>
std::string Packed(std::string_view plain, CodecOptions options = {}) {
  PooledMemoryStream packed;
  // Without this, Dispose would also dispose the memory stream whose content is copied below.
  options.leaveOpen = true;
  CodecStream stream(packed, Compress, options);
  // Several writes per text exercise the state kept between them. An empty text makes no write at
  // all, so Dispose alone decides what comes out.
  for (; !plain.empty(); plain.remove_prefix(std::min<std::size_t>(plain.size(), 5000))) {
    stream.Write(AsBytes(plain.substr(0, 5000)));
  }
  stream.Dispose();
  return std::string(AsText(packed.Content()));
}

// Compressed by zlib itself, using its encoding of the window bits.
std::string PackedByZlib(std::string_view plain, int windowBits) {
  z_stream zlib = {};
  deflateInit2(&zlib, 6, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY);
  // The bound depends on the settings, so it is asked for after deflateInit2. With that much room
  // a single call with Z_FINISH completes the data.
  std::string packed(deflateBound(&zlib, plain.size()), '\0');
  zlib.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(plain.data()));
  zlib.avail_in = static_cast<unsigned>(plain.size());
  zlib.next_out = reinterpret_cast<Bytef*>(packed.data());
  zlib.avail_out = static_cast<unsigned>(packed.size());
  deflate(&zlib, Z_FINISH);
  packed.resize(zlib.total_out);
  deflateEnd(&zlib);
  return packed;
}

std::deque<std::string> InPieces(std::string_view text, std::size_t size) {
  std::deque<std::string> pieces;
  // The last piece may be shorter, and min keeps remove_prefix within the text. Empty text gives
  // no pieces.
  for (; !text.empty(); text.remove_prefix(std::min(size, text.size()))) pieces.emplace_back(text.substr(0, size));
  return pieces;
}

template <class CodecStream>
std::string Unpacked(Stream& packed, std::size_t step = 1000, const CodecOptions& options = {}) {
  CodecStream stream(packed, Decompress, options);
  std::string plain = ReadAll(stream, step);
  // Disposing is part of the check, as it throws for data that was cut short. Unless leaveOpen is
  // set, it also disposes the source.
  stream.Dispose();
  return plain;
}

TEST(CodecStreams, ReadWhatTheyWroteInPiecesOfAnySize) {
  const std::string text = SomeText();
  const std::string gzip = Packed<GzipCodecStream>(text), raw = Packed<DeflateCodecStream>(text);
  EXPECT_LT(gzip.size(), text.size() / 2);
  for (const std::size_t size : {1, 7, 100000}) {
    // Reading three bytes more than a piece holds keeps the two sizes from matching, for example
    // 10 against 7.
    PieceStream gzipPieces(InPieces(gzip, size)), rawPieces(InPieces(raw, size));
    EXPECT_EQ(Unpacked<GzipCodecStream>(gzipPieces, size + 3), text);
    EXPECT_EQ(Unpacked<DeflateCodecStream>(rawPieces, size + 3), text);
    EXPECT_TRUE(gzipPieces.IsDisposed);
  }
}

TEST(CodecStreams, ReadTheOutputOfOtherPrograms) {
  const std::string text = SomeText(1000);
  // For zlib, 15 + 16 means a gzip wrapper, 15 the zlib wrapper and -15 raw data, each with a 32
  // KB window.
  PieceStream gzip({PackedByZlib(text, 15 + 16)}), wrapped({PackedByZlib(text, 15)}), raw({PackedByZlib(text, -15)});
  EXPECT_EQ(Unpacked<GzipCodecStream>(gzip), text);
  EXPECT_EQ(Unpacked<DeflateCodecStream>(wrapped, 1000, {.acceptWrapper = true}), text);
  // The option permits the wrapper but does not demand it, so raw data must still be recognized.
  EXPECT_EQ(Unpacked<DeflateCodecStream>(raw, 1000, {.acceptWrapper = true}), text);
}

TEST(CodecStreams, EachMessageIsCompleteAndUsesTheEarlierOnes) {
  PooledMemoryStream packed, received;
  const CodecOptions options = {.leaveOpen = true, .windowBits = 10, .flush = CodecFlush::SyncFlush};
  DeflateCodecStream writer(packed, Compress, options), reader(received, Decompress, options);
  std::int64_t firstLength = 0;
  for (int i = 0; i < 3; ++i) {
    // Only the packed bytes are dropped. The writer keeps its window, so the second message can
    // refer back to the first and takes less than half the space.
    packed.SetLength(0);
    writer.Write(AsBytes("the same message again"));
    EXPECT_TRUE(AsText(packed.Content()).ends_with("\0\0\xff\xff"sv));
    if (i == 0) firstLength = packed.Length();
    if (i == 1) EXPECT_LT(packed.Length(), firstLength / 2);

    received.Write(packed.Content());
    // Writing left the position at the end, where the reader would find nothing.
    received.Seek(0);
    EXPECT_EQ(ReadAll(reader), "the same message again");
    reader.SetLength(0);
  }
  writer.Dispose();
  reader.Dispose();
  EXPECT_TRUE(packed.CanWrite());
}

TEST(CodecStreams, MakeAllThatWasWrittenReadableOnRequest) {
  PooledMemoryStream packed;
  DeflateCodecStream writer(packed, Compress);
  writer.Write(AsBytes("one, "));
  // Without a flush the compressor holds back such a short text.
  EXPECT_EQ(packed.Length(), 0);
  writer.SetFlushKind(CodecFlush::SyncFlush);
  writer.Write(AsBytes("two"));
  packed.Seek(0);
  // The writer has not been disposed, so the data lacks a final block. Raw data that ends at a
  // sync flush must still be read and disposed without an error.
  EXPECT_EQ(Unpacked<DeflateCodecStream>(packed), "one, two");
}

// The head, the data and the trailing eight bytes may each be split across pieces.
TEST(GzipCodecStream, AcceptsItsDataInPieces) {
  const std::string text = SomeText(300), gzip = Packed<GzipCodecStream>(text);
  for (const std::size_t size : {1, 5, 300}) {
    PooledMemoryStream received;
    GzipCodecStream stream(received, Decompress, {.leaveOpen = true});
    std::string plain;
    for (const auto& piece : InPieces(gzip, size)) {
      received.Write(AsBytes(piece));
      received.Seek(0);
      // A piece may hold only part of the head or tail and so yield no text. The reader must take
      // 0 as a pause and go on with the next piece.
      plain += ReadAll(stream);
      stream.SetLength(0);
    }
    EXPECT_EQ(plain, text);
    EXPECT_NO_THROW(stream.Dispose());
  }
}

TEST(GzipCodecStream, ReadsAHeaderWithEachOptionalField) {
  // The flags 1e announce a header checksum, extra data, a name and a comment. The time is stored
  // low byte first, 0x075bcd15 or 123456789, and the extra length is 0x9c40, or 40000. The s
  // suffix keeps the zero bytes in the strings.
  const std::string plain = Packed<GzipCodecStream>("x");
  const std::string head = "\x1f\x8b\x08\x1e\x15\xcd\x5b\x07\0\xff"s + "\x40\x9c" + std::string(40000, 'e') +
                           "dir/caf\xe9.txt\0comment\0"s + "cc";
  // Packed sets no optional fields, so its head is ten bytes long and can be replaced by the one
  // above.
  PieceStream packed(InPieces(head + plain.substr(10), 999));
  GzipCodecStream stream(packed, Decompress);
  EXPECT_EQ(ReadAll(stream), "x");
  EXPECT_EQ(stream.HeaderName(), "caf\u00e9.txt");
  EXPECT_EQ(stream.HeaderComment(), "comment");
  EXPECT_EQ(stream.HeaderTime(), engine::DateTime::FromUnixSeconds(123456789));
  // The single x takes 3 + 8 + 7 bits for block start, letter and end mark, which fill three
  // bytes. The eight bytes of the tail are not counted.
  EXPECT_EQ(stream.Position(), static_cast<std::int64_t>(head.size() + 3));
  stream.Dispose();
}

TEST(GzipCodecStream, WritesTheGivenTime) {
  PooledMemoryStream packed;
  GzipCodecStream stream(packed, Compress, {.leaveOpen = true});
  stream.SetHeaderTime(engine::DateTime::FromUnixSeconds(123456789));
  stream.Write(AsBytes("x"));
  EXPECT_EQ(AsText(packed.Content()).substr(4, 4), "\x15\xcd\x5b\x07");
}

TEST(GzipCodecStream, ReadsAllMembers) {
  const std::string one = Packed<GzipCodecStream>("one "), two = Packed<GzipCodecStream>("two");
  std::string many;
  // Members without any text must not make a read return 0, because that would look like the end
  // before the last member is reached.
  for (int i = 0; i < 100'000; ++i) many += Packed<GzipCodecStream>("");
  // The damaged cases cut the second member in its length, its data and its head, or change the
  // length of the first.
  const struct {
    std::string data, plain;  // empty if the data is damaged
  } cases[] = {
      {one + two, "one two"},
      {many + two, "two"},
      {one + two + "\r\n" + one, "one two"},  // anything that is not a member is padding, and so is everything after it
      {one + two.substr(0, two.size() - 1), ""},
      {one + two.substr(0, 12), ""},
      {one + two.substr(0, 5), ""},
      {one.substr(0, one.size() - 1) + "x" + two, ""},
  };
  for (const auto& [data, plain] : cases) {
    for (const std::size_t size : {1, 1000}) {
      PieceStream packed(InPieces(data, size));
      std::string result;
      try {
        // The assignment happens only if nothing was thrown, so damaged data leaves the result
        // empty, even if some text was read before.
        result = Unpacked<GzipCodecStream>(packed, 3);
      } catch (const DeflateCodecError&) {
      }
      EXPECT_EQ(result, plain);
    }
  }
}

TEST(GzipCodecStream, ReportsDamagedData) {
  const std::string text = SomeText(100), good = Packed<GzipCodecStream>(text);
  // The text wrong123 replaces checksum and length, four bytes each. In the broken block, the bits
  // of ff select a block type that deflate does not define.
  const struct {
    const char* what;
    std::string data;
  } damaged[] = {
      {"checksum", good.substr(0, good.size() - 8) + "wrong123"},
      {"length", good.substr(0, good.size() - 1) + "x"},
      {"last 8 bytes", good.substr(0, good.size() - 3)},
      {"cut", good.substr(0, good.size() / 2)},
      {"head", good.substr(0, 9)},
      {"other format", "<html></html>"},
      {"broken block", good.substr(0, 10) + "\xff\xff\xff\xff"},
  };
  for (const auto& [what, data] : damaged) {
    PieceStream packed({data});
    EXPECT_THROW(Unpacked<GzipCodecStream>(packed), DeflateCodecError) << what;
  }
}

TEST(GzipCodecStream, AcceptsAnEmptyBody) {
  // A bare head of ten bytes counts as empty, while the nine bytes in the test above are an error.
  PieceStream nothing, packedNothing({Packed<GzipCodecStream>("")}),
      onlyHead({Packed<GzipCodecStream>("x").substr(0, 10)});
  for (auto* packed : {&nothing, &packedNothing, &onlyHead}) EXPECT_EQ(Unpacked<GzipCodecStream>(*packed), "");
}

// A reader that knows the length stops there and never reaches the end of the data.
TEST(GzipCodecStream, VerifiesABodyThatWasReadToItsLastByte) {
  for (const bool isComplete : {true, false}) {
    PieceStream packed({Packed<GzipCodecStream>("four")});
    GzipCodecStream stream(packed, Decompress);
    std::uint8_t buffer[4];
    // The read gets all four letters or one fewer. It does not ask for more, so the tail is left
    // for Dispose to verify.
    ASSERT_EQ(stream.Read(ByteSpan(buffer).first(isComplete ? 4 : 3)), isComplete ? 4 : 3);
    if (isComplete) {
      EXPECT_NO_THROW(stream.Dispose());
    } else {
      EXPECT_THROW(stream.Dispose(), DeflateCodecError);
    }
    // The inner stream must be disposed even if verification threw, and a second Dispose must not
    // throw again.
    EXPECT_TRUE(packed.IsDisposed);
    EXPECT_NO_THROW(stream.Dispose());
  }
}

TEST(CodecStreams, WorkInOneDirection) {
  PooledMemoryStream inner;
  DeflateCodecStream written(inner, Compress, {.leaveOpen = true}), read(inner, Decompress, {.leaveOpen = true});
  std::uint8_t byte;
  written.Write(AsBytes("x"));
  EXPECT_THROW(written.Read({&byte, 1}), DeflateCodecError);
  // The compressor still holds the x, so the shared stream is empty and the read returns 0.
  EXPECT_EQ(read.Read({&byte, 1}), 0);
  EXPECT_THROW(read.Write(AsBytes("x")), DeflateCodecError);
  read.Dispose();
  EXPECT_THROW(read.Read({&byte, 1}), engine::ObjectDisposedError);
}

}  // namespace
}  // namespace net
