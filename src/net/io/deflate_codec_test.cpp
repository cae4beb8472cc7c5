/*
 * Checks the deflate codec at its edges: zlib headers and checksums, dictionary requests, calls
 * without input and calls in the wrong state. One helper packs a text through a one-byte output
 * span; the other makes a single unpacking call on a codec whose state carries over to the next.
 * The tests look at the result code after a call as well as at the bytes.
 */
#include "net/io/deflate_codec.h"

#include <gtest/gtest.h>

#include <string>

namespace net {
namespace {

using namespace std::string_literals;

// Runs the codec with one byte of output space at a time, which exposes most boundary errors.
std::string Deflate(std::string_view plain, int level, bool zlibWrapper) {
  DeflateCodec codec;
  codec.StartDeflate(level, 15, zlibWrapper);
  codec.Input = AsBytes(plain);
  std::string packed;
  for (auto result = CodecResult::Progress; result != CodecResult::StreamEnd;) {
    std::uint8_t next;
    codec.Output = {&next, 1};
    result = codec.Deflate(CodecFlush::FinishFlush);
    // The span is empty only if the codec wrote the byte; otherwise `next` holds nothing to
    // append.
    if (codec.Output.empty()) packed += static_cast<char>(next);
  }
  return packed;
}

std::string Inflate(DeflateCodec& codec, std::string_view packed, CodecResult& result) {
  std::uint8_t buffer[100];
  codec.Input = AsBytes(packed);
  codec.Output = buffer;
  result = codec.Inflate();
  // The codec shrinks Output as it writes, so 100 minus what is left is the number of bytes
  // produced.
  return std::string(AsText(ByteView(buffer).first(100 - codec.Output.size())));
}

TEST(DeflateCodec, WritesAndChecksTheWrapper) {
  // Both header bytes, read as one big-endian number, must give a multiple of 31: 0x789c is 30876,
  // or 31 * 996.
  for (const auto& [level, head] : {std::pair(0, "\x78\xda"), {2, "\x78\x01"}, {4, "\x78\x5e"}, {6, "\x78\x9c"}}) {
    const std::string packed = Deflate("hello", level, true);
    EXPECT_EQ(packed.substr(0, 2), head) << level;
    EXPECT_EQ(packed.substr(packed.size() - 4), "\x06\x2c\x02\x15"s);  // Adler-32 of "hello"

    DeflateCodec codec;
    codec.StartInflate(15, true);
    CodecResult result;
    // Without the last checksum byte the text already comes out whole, but the stream must not
    // count as ended.
    EXPECT_EQ(Inflate(codec, packed.substr(0, packed.size() - 1), result), "hello");
    EXPECT_EQ(result, CodecResult::Progress);
    EXPECT_EQ(Inflate(codec, "", result), "");
    EXPECT_EQ(result, CodecResult::NoProgress);
    EXPECT_EQ(Inflate(codec, packed.substr(packed.size() - 1), result), "");
    EXPECT_EQ(result, CodecResult::StreamEnd);
    Inflate(codec, "", result);
    EXPECT_EQ(result, CodecResult::StreamEnd);
  }
}

TEST(DeflateCodec, RejectsInvalidWrappers) {
  const std::string packed = Deflate("hello", 6, true);
  // 0x789d is no multiple of 31. 0x7785 is one (31 * 987), but its low four bits give method 7
  // instead of 8. The third case needs a 15-bit window where 14 are allowed.
  const struct {
    const char* what;
    std::string data;
    int windowBits;
  } cases[] = {{"check", "\x78\x9d", 15},
               {"method", "\x77\x85", 15},
               {"window", packed, 14},
               {"checksum", packed.substr(0, packed.size() - 1) + "x", 15}};
  for (const auto& [what, data, windowBits] : cases) {
    DeflateCodec codec;
    codec.StartInflate(windowBits, true);
    CodecResult result;
    EXPECT_THROW(Inflate(codec, data, result), DeflateCodecError) << what;
    // An error is final: even valid data is refused afterwards.
    EXPECT_THROW(Inflate(codec, packed, result), DeflateCodecError) << what;
  }
}

TEST(DeflateCodec, RequestsADictionaryOnce) {
  DeflateCodec codec;
  codec.StartInflate(15, true);
  CodecResult result;
  // 0x78bb is a multiple of 31 and has bit 0x20 set, which announces a dictionary; its four-byte
  // identifier follows.
  Inflate(codec, "\x78\xbb\1\2\3\4"s, result);
  EXPECT_EQ(result, CodecResult::NeedDictionary);
  Inflate(codec, "", result);
  EXPECT_EQ(result, CodecResult::StreamError);
  EXPECT_THROW(Inflate(codec, "", result), DeflateCodecError);
}

TEST(DeflateCodec, AllowsCallsWithNothingToDo) {
  DeflateCodec packer, unpacker;
  packer.StartDeflate(6, 15, false);
  unpacker.StartInflate(15, false);
  std::uint8_t buffer[100];
  for (const auto flush : {CodecFlush::NoFlush, CodecFlush::NoFlush, CodecFlush::SyncFlush, CodecFlush::SyncFlush}) {
    const auto before = packer.OutputTotal;
    packer.Output = buffer;
    EXPECT_EQ(packer.Deflate(flush), CodecResult::Progress);
    // The total may change only once, from 0 to the size of the first flush. That is why reusing
    // the start of `buffer` for each call loses nothing.
    if (packer.OutputTotal == 0 || before > 0) EXPECT_EQ(packer.OutputTotal, before);
  }
  CodecResult result;
  Inflate(unpacker, AsText(ByteView(buffer).first(static_cast<std::size_t>(packer.OutputTotal))), result);
  EXPECT_EQ(Inflate(unpacker, "", result), "");
  EXPECT_EQ(result, CodecResult::Progress);
  packer.Output = {};
  EXPECT_THROW(packer.Deflate(CodecFlush::NoFlush), DeflateCodecError);
}

TEST(DeflateCodec, RejectsWrongUse) {
  DeflateCodec codec;
  EXPECT_THROW(codec.Inflate(), DeflateCodecError);
  EXPECT_THROW(codec.StartDeflate(6, 8, false), DeflateCodecError);
  EXPECT_THROW(codec.StartInflate(16, false), DeflateCodecError);
  EXPECT_THROW(codec.StartDeflate(10, 15, false), engine::OutOfRangeError);
  // Works only if the failed starts above left the codec unstarted.
  codec.StartInflate(8, false);
  EXPECT_THROW(codec.StartDeflate(6, 15, false), DeflateCodecError);
  EXPECT_THROW(codec.StopDeflate(), DeflateCodecError);
  codec.StopInflate();
  codec.StartDeflate(6, 15, false);
}

}  // namespace
}  // namespace net
