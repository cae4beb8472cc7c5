/*
 * Checks web socket frames byte by byte and the compression extension through round trips. Frames
 * are written to or read from in-memory piece streams, whose pieces can end in the middle of a
 * header. Compression tests pair a sending extension with a reading one; both keep history between
 * messages, so whether a test reuses or recreates them is part of what it checks. The cases
 * concentrate on limits: length encodings, truncated input, exact multiples and oversized
 * messages.
 */
#include "net/hub/web_socket_frame.h"

#include <gmock/gmock.h>

#include "net/http/http_request.h"
#include "net/http/response_reader.h"
#include "net/hub/deflate_extension.h"
#include "net/io/testing.h"

namespace net {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::Le;

// Takes the frame by value, because WriteTo masks the payload in place.
std::string Written(OutgoingFrame frame) {
  PieceStream stream;
  frame.WriteTo(stream);
  std::string all;
  for (const std::string& piece : stream.Written) all += piece;
  return all;
}

TEST(WebSocketFrameTest, WritesMaskedFramesInTheirShortestForm) {
  // Heads that contain zero bytes need an explicit length, or the string would end at the first
  // zero. The second byte is 0x80 plus the length or marker: 125 gives 0xFD, while 126 gives 0xFE
  // followed by 00 7E.
  const std::tuple<std::size_t, std::string> cases[] = {
      {0, {"\x82\x80", 2}},
      {125, "\x82\xFD"},
      {126, {"\x82\xFE\x00\x7E", 4}},
      {65535, "\x82\xFE\xFF\xFF"},
      {65536, {"\x82\xFF\x00\x00\x00\x00\x00\x01\x00\x00", 10}},
  };
  for (const auto& [length, head] : cases) {
    const std::string frame = Written(OutgoingFrame(FrameOpcode::Binary, Bytes(length, 'x')));
    // The 4 bytes between head and payload are the masking key.
    ASSERT_EQ(frame.size(), head.size() + 4 + length);
    EXPECT_EQ(frame.substr(0, head.size()), head);
    for (std::size_t i = 0; i < length; ++i) {
      ASSERT_EQ(frame[head.size() + 4 + i] ^ frame[head.size() + i % 4], 'x') << i << " of " << length;
    }
  }
}

TEST(WebSocketFrameTest, SplitsLongMessages) {
  OutgoingFrame message(FrameOpcode::Text, Bytes(100'000));
  message.HeaderByte |= CompressedBit;
  std::vector<std::pair<int, std::size_t>> frames;
  for (const auto& frame : std::move(message).Split(32767)) frames.emplace_back(frame.HeaderByte, frame.Payload.size());
  // Starting from 0xC1, the first frame loses the final bit and becomes 0x41, the middle ones are
  // plain continuations, and the last has only the final bit. Its size is 100,000 - 3 * 32,767 =
  // 1,699.
  EXPECT_THAT(frames,
              ElementsAre(std::pair(0x41, 32767), std::pair(0, 32767), std::pair(0, 32767), std::pair(0x80, 1699)));
  // An exact multiple must not produce an empty frame at the end, while an empty message still
  // needs one frame.
  EXPECT_EQ(OutgoingFrame(FrameOpcode::Text, Bytes(2 * 32767)).Split(32767).size(), 2u);
  EXPECT_EQ(OutgoingFrame(FrameOpcode::Text, {}).Split(32767).size(), 1u);
}

TEST(WebSocketFrameTest, ReadsTheExamplesOfRfc6455AndRejectsHalfFrames) {
  const std::string frames[] = {"\x81\x05Hello", "\x8A\x05Hello",
                                std::string("\x82\x7E\x00\x7F", 4) + std::string(127, 'x'),
                                std::string("\x82\x7E\x01\x00", 4) + std::string(256, 'x')};
  const std::string payloads[] = {"Hello", "Hello", std::string(127, 'x'), std::string(256, 'x')};
  for (std::size_t i = 0; i < std::size(frames); ++i) {
    // Cutting after 3 bytes divides the two-byte length of the longer frames, so the header must
    // be assembled from two reads.
    PieceStream whole({frames[i].substr(0, 3), frames[i].substr(3)});
    EXPECT_EQ(AsText(IncomingFrame::Read(whole).Payload), payloads[i]);
    // Tries every proper prefix, from no bytes at all to a frame that lacks just its last byte.
    for (std::size_t length = 0; length < frames[i].size(); ++length) {
      PieceStream half({frames[i].substr(0, length)});
      EXPECT_THROW(IncomingFrame::Read(half), engine::IoError) << length;
    }
  }
}

TEST(WebSocketFrameTest, AllocatesOnlyForDataThatHasArrived) {
  // Records how much room each read is offered, which reveals the buffer size. The header
  // announces 0x07000000 = 117,440,512 bytes, which is below MaxMessage, so the length check lets
  // it pass.
  struct Watcher : PieceStream {
    using PieceStream::PieceStream;
    std::int64_t Read(ByteSpan target) override {
      Room.push_back(target.size());
      return PieceStream::Read(target);
    }
    std::vector<std::size_t> Room;
  } stream({std::string("\x82\x7F\x00\x00\x00\x00\x07\x00\x00\x00", 10), std::string(100'000, 'x')});
  EXPECT_THROW(IncomingFrame::Read(stream), engine::IoError);
  // For the 100,000 bytes that arrive, the buffer grows to 65,536 and then 131,072 bytes, far less
  // than announced.
  EXPECT_THAT(stream.Room, Each(Le(200'000u)));

  PieceStream endless({"\x82\x7F\x7F" + std::string(7, '\xFF')});
  // The announced length is 0x7FFFFFFFFFFFFFFF. The exact exception type matters: a stream that
  // merely ended would also throw an IoError.
  EXPECT_THROW(IncomingFrame::Read(endless), WebSocketProtocolError);
}

TEST(WebSocketFrameTest, TruncatesACloseReasonBetweenCharacters) {
  EXPECT_EQ(AsText(BuildClosePayload(1000, "bye")),
            "\x03\xE8"
            "bye");
  std::string reason;
  // Each character takes 2 bytes, 124 in total. The limit of 123 falls inside the last one, so 122
  // bytes remain.
  for (int i = 0; i < 62; ++i) reason += "\u00E9";
  EXPECT_EQ(AsText(BuildClosePayload(1000, reason)).substr(2), reason.substr(0, 122));
}

std::string Decoded(DeflateExtension& extension, const std::string& payload) {
  IncomingFrame message;
  // Final, compressed and text: 0x80 + 0x40 + 1.
  message.HeaderByte = 0xC1;
  message.Payload.assign(payload.begin(), payload.end());
  extension.DecodePayload(message);
  return std::string(AsText(message.Payload));
}

TEST(DeflateExtensionTest, ReadsTheExamplesOfRfc7692) {
  // Shared by all the lines below, whose order matters because a message may refer to earlier
  // ones.
  DeflateExtension extension;
  EXPECT_EQ(Decoded(extension, {"\xF2\x48\xCD\xC9\xC9\x07\x00", 7}), "Hello");
  EXPECT_EQ(Decoded(extension, {"\xF2\x00\x11\x00\x00", 5}), "Hello");  // refers to the previous message
  EXPECT_EQ(Decoded(extension, {"\x00\x05\x00\xFA\xFFHello\x00", 11}), "Hello");
  EXPECT_EQ(Decoded(extension, {"\xF2\x48\x05\x00\x00\x00\xFF\xFF\xCA\xC9\xC9\x07\x00", 13}), "Hello");
  EXPECT_EQ(Decoded(extension, {"\xF3\x48\xCD\xC9\xC9\x07\x00\x00", 8}), "Hello");  // ends the compressed data
  // Reading must still work after a message that ended the compressed data.
  EXPECT_EQ(Decoded(extension, {"\xF2\x48\xCD\xC9\xC9\x07\x00", 7}), "Hello");
}

TEST(DeflateExtensionTest, CompressesLongMessagesAndRefersToEarlierOnes) {
  DeflateExtension extension;
  // Has to decode each compressed message in order, or later references would point to text it
  // never saw.
  DeflateExtension reader;
  const auto encode = [&](std::size_t length) {
    std::string text;
    // Every call builds the same digits from the start, so the second text of 5,000 characters
    // repeats the first and shrinks to less than a tenth of its compressed size.
    for (std::size_t i = 0; text.size() < length; ++i) text += std::to_string(i * i);
    OutgoingFrame message(FrameOpcode::Text, AsBytes(text.substr(0, length)));
    extension.EncodePayload(message);
    if (message.HeaderByte & CompressedBit) {
      EXPECT_EQ(Decoded(reader, std::string(AsText(message.Payload))), text.substr(0, length));
    }
    return message;
  };
  // 0x81 lacks the compressed bit: with default settings, 255 bytes are sent as they are.
  EXPECT_EQ(encode(255).HeaderByte, 0x81);
  const OutgoingFrame first = encode(5000);
  EXPECT_EQ(first.HeaderByte, 0xC1);
  EXPECT_LT(encode(5000).Payload.size(), first.Payload.size() / 10);
  encode(1'000'000);
}

TEST(DeflateExtensionTest, RefersToNothingThatTheServerForgets) {
  DeflateExtension extension({.ClientNoContextTakeover = true, .MinCompressLength = 0});
  // The third text equals the first, so a sender that kept its history would refer back to it. The
  // reader is new for each message and could not resolve that. An empty text stays uncompressed
  // even with a minimum length of 0.
  for (const std::string text : {"hello, hello", "", "hello, hello"}) {
    OutgoingFrame message(FrameOpcode::Text, AsBytes(text));
    extension.EncodePayload(message);
    EXPECT_EQ(message.HeaderByte & CompressedBit, text.empty() ? 0 : CompressedBit);
    DeflateExtension reader;
    if (!text.empty()) EXPECT_EQ(Decoded(reader, std::string(AsText(message.Payload))), text);
  }
}

TEST(DeflateExtensionTest, OffersAndAcceptsSettings) {
  const auto offer = [](DeflateExtension extension) {
    HttpRequest request(Uri("ws://a.test"));
    extension.AddOffer(request);
    return request.Headers().Find("Sec-WebSocket-Extensions")->front();
  };
  EXPECT_EQ(offer(DeflateExtension()), "permessage-deflate; client_max_window_bits");
  EXPECT_EQ(offer(DeflateExtension({.ClientNoContextTakeover = true,
                                    .ServerNoContextTakeover = true,
                                    .ClientMaxWindowBits = 9,
                                    .ServerMaxWindowBits = 10})),
            "permessage-deflate; server_no_context_takeover; client_no_context_takeover; server_max_window_bits=10; "
            "client_max_window_bits=9");

  // The reply, whether it is accepted, and whether messages are then compressed.
  const std::tuple<const char*, bool, bool> cases[] = {
      {"permessage-deflate", true, true},
      {"other, Permessage-Deflate; client_max_window_bits=10", true, true},
      {"permessage-deflate; client_max_window_bits=8", true, false},  // not supported by the compressor
      {"permessage-deflate; client_max_window_bits=7", false, false},
      {"permessage-deflate; server_max_window_bits=16", false, false},
      {"other", false, false},
      {nullptr, false, false},
  };
  for (const auto& [reply, isAccepted, isCompressing] : cases) {
    const auto request = std::make_shared<HttpRequest>(Uri("ws://a.test"));
    ResponseReader response(request, nullptr, false, false);
    // A null reply stands for a response without the header.
    if (reply) response.AddHeader("Sec-WebSocket-Extensions", reply);
    DeflateExtension extension;
    EXPECT_EQ(extension.AcceptReply(response), isAccepted) << reply;
    // A refused extension is not used for sending, so compression is checked only after
    // acceptance.
    if (!isAccepted) continue;
    OutgoingFrame message(FrameOpcode::Text, Bytes(1000));
    extension.EncodePayload(message);
    EXPECT_EQ(message.HeaderByte == 0xC1, isCompressing) << reply;
  }
}

TEST(DeflateExtensionTest, RejectsDecompressionBombs) {
  DeflateExtension sender;
  // One byte over the limit, but so repetitive that it compresses to far less. The excess
  // therefore shows only while decompressing, where the reader must stop.
  OutgoingFrame bomb(FrameOpcode::Binary, Bytes(MaxMessage + 1));
  sender.EncodePayload(bomb);
  DeflateExtension extension;
  EXPECT_THROW(Decoded(extension, std::string(AsText(bomb.Payload))), WebSocketProtocolError);
}

}  // namespace
}  // namespace net
