/*
 * Tests the conversions in both directions against literal texts and bodies. Describe and Items
 * flatten what was read into strings, so that a case is a pair of input and expected output.
 * Malformed input is among the cases: a text yields Unknown or 0, while a body ends its list with
 * "error".
 */
#include "net/event_socket/socket_packet.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/errors.h"

namespace net {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;

// All information in a packet's text.
std::string Describe(std::string_view text) {
  const SocketPacket packet = SocketPacket::Parse(text);
  // Types are shown as numbers, with -1 for Unknown: "3" becomes "3 -1 0 / 0 " with an empty
  // payload at the end.
  std::string parts = std::to_string(static_cast<int>(packet.TransportType)) + " " +
                      std::to_string(static_cast<int>(packet.SocketType)) + " " +
                      std::to_string(packet.AttachmentCount) + " " + packet.Namespace + " " +
                      std::to_string(packet.AckId) + " " + packet.Payload;
  return packet.DecodeEventName().empty() ? parts : parts + " = " + packet.DecodeEventName();
}

TEST(SocketPacketTest, ReadsTexts) {
  const std::pair<std::string, std::string> cases[] = {
      {"2probe", "2 -1 0 / 0 probe"},
      {"3", "3 -1 0 / 0 "},
      {"40", "4 0 0 / 0 "},
      {"40/chat", "4 0 0 /chat 0 "},
      {"40/chat,[1]", "4 0 0 /chat 0 [1]"},
      {R"(42/chat,17["say",1])", R"(4 2 0 /chat 17 ["say",1] = say)"},
      {R"(4217["it's"])", R"(4 2 0 / 17 ["it's"] = it's)"},
      {"42['say']", "4 2 0 / 0 ['say'] = say"},
      {R"(42["gr\u00fc\u00dfe \"x\"",1])", R"(4 2 0 / 0 ["gr\u00fc\u00dfe \"x\"",1] = grüße "x")"},
      {R"(42["a\"])", R"(4 2 0 / 0 ["a\"])"},
      {R"(4317["say"])", R"(4 3 0 / 17 ["say"])"},  // not an event, although it starts like one
      {R"(452-["say"])", R"(4 5 2 / 0 ["say"] = say)"},
      {R"(451["say"])", "4 5 0 / 0 "},
      {R"(0{"sid":"1"})", R"(0 -1 0 / 0 {"sid":"1"})"},
      {"4299999999999[]", "4 2 0 / 0 []"},
      {"42[1", "4 2 0 / 0 [1"},
      {"42[\"", "4 2 0 / 0 [\""},
      {"x2", "-1 2 0 / 0 "},
      {"", "-1 -1 0 / 0 "},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(Describe(text), expected) << text;
}

TEST(SocketPacketTest, KeepsArgumentsOutOfTheLog) {
  EXPECT_EQ(SocketPacket::Parse(R"(42/chat,17["say","secret"])").Loggable(), "event \"say\" of /chat, 17");
  EXPECT_EQ(SocketPacket::Parse("2probe").Loggable(), "ping");
  // The 9 is not Unknown but has no name, so the namespace follows an empty kind.
  EXPECT_EQ(SocketPacket::Parse("49").Loggable(), " of /");
}

TEST(SocketPacketTest, WritesTexts) {
  // Fields left out keep their defaults. The transport type is then Message, hence the leading 4.
  const std::pair<SocketPacket, std::string> cases[] = {
      {{.TransportType = TransportPacketType::Upgrade}, "5"},
      {{.SocketType = SocketPacketType::Connect, .Namespace = "/chat"}, "40/chat"},
      {{.SocketType = SocketPacketType::Event, .AckId = 12, .Payload = "[1]"}, "4212[1]"},
      {{.SocketType = SocketPacketType::Event, .AckId = 1, .Namespace = "/a", .Payload = "[1]"}, "42/a,1[1]"},
      {{.SocketType = SocketPacketType::BinaryEvent, .Payload = "[1]", .Attachments = {{1}, {2}}}, "452-[1]"},
  };
  for (const auto& [packet, expected] : cases) EXPECT_EQ(packet.Encode(), expected);
}

std::vector<std::string> Items(const std::string& body) {
  std::vector<std::string> items;
  ByteView rest = AsBytes(body);
  try {
    while (const auto item = TakePayloadItem(rest)) {
      items.push_back((item->IsText ? "text " : "bytes ") + std::string(AsText(item->Data)));
    }
  } catch (const engine::FormatError&) {
    // The items read before the broken one stay in the list.
    items.push_back("error");
  }
  return items;
}

TEST(SocketPacketTest, ReadsAndWritesBodies) {
  // With its type byte, the attachment has 300 bytes, so its length takes three digits, two of
  // them zero.
  const Bytes big(299, 'b');
  Bytes body;
  SocketPacket{.TransportType = TransportPacketType::Ping, .Payload = "probe"}.EncodeBinary(body);
  // The suffix s keeps the zero byte at the start. The literals are separate because \xff2 would
  // be read as a single escape.
  EXPECT_EQ(AsText(body), "\x00\x06\xff"s + "2probe");
  SocketPacket{.SocketType = SocketPacketType::BinaryEvent, .Payload = "[]", .Attachments = {big}}.EncodeBinary(body);
  const std::string attachment = "\x04" + std::string(AsText(big));
  EXPECT_TRUE(AsText(body).ends_with("\x01\x03\x00\x00\xff"s + attachment));
  // The second call appended to the same body, so the ping still comes first.
  EXPECT_THAT(Items(std::string(AsText(body))), ElementsAre("text 2probe", "text 451-[]", "bytes " + attachment));

  EXPECT_THAT(Items("6:2probe1:3"), ElementsAre("text 2probe", "text 3"));
  // The letters ü and ß are one unit but two bytes each, and the last character is two units but
  // four bytes, so 16 units span 20 bytes.
  EXPECT_THAT(Items(R"(16:42["Grüße","🎉"]1:3)"), ElementsAre(R"(text 42["Grüße","🎉"])", "text 3"));  // UTF-16 units
  EXPECT_THAT(Items("\x07\x01\xffx\x00\x01\xff"s + "3"), ElementsAre("text 3"));  // of an unknown type
  // The second number is 2^64 + 1, which would wrap to a valid length of 1 if it were summed up
  // unchecked. The last case asks for 3 units where the character has 2.
  for (const std::string broken : {"9:3", "18446744073709551617:3", "-1:3", "a:3", "1", "1:", "3:🎉"}) {
    EXPECT_THAT(Items("1:3" + broken), ElementsAre("text 3", "error")) << broken;
  }
  // In turn: no length at all, 2 bytes announced but 1 present, a digit of 10, and a length
  // without its 0xFF.
  for (const std::string& broken : {"\x00"s, "\x00\x02\xff"s + "3", "\x00\x0a\xff"s + "3", "\x01\x01"s}) {
    EXPECT_THAT(Items(broken), ElementsAre("error"));
  }
}

}  // namespace
}  // namespace net
