/*
 * Checks the JSON protocol in both directions, the descriptions of messages, the choice of an
 * encoder and the conversion of values to a receiver's types. The protocol tests compare exact
 * text, so they also fix the order of members and the escaping. No server is needed: frames are
 * written out as literals.
 */
#include "net/hub_client/hub_protocol.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "net/hub/convert_to.h"
#include "net/io/settings.h"

namespace net {
namespace {

TEST(HubJsonProtocolTest, ReadsTheMessagesOfAFrame) {
  // The broken and the unfinished message below would otherwise be logged as errors.
  HttpSettings::GetLogger()->SetLevel(LogLevel::None);
  const HubJsonProtocol protocol;
  // Five pieces give three messages: types 1, 99 and 3. The second piece is malformed, and the
  // last lacks its separator.
  const auto messages = protocol.ParseMessages(
      "{\"type\":1,\"target\":\"say\",\"arguments\":[1,\"a\"]}\x1e{\"type\":\"broken\x1e{\"type\":99,\"new\":{}}\x1e"
      "{\"type\":3,\"invocationId\":\"7\",\"result\":2.5,\"error\":null}\x1e{\"type\":6}");
  ASSERT_EQ(messages.size(), 3u);
  EXPECT_EQ(messages[0].type, MessageType::Invocation);
  EXPECT_EQ(messages[0].target, "say");
  EXPECT_EQ(messages[0].arguments, (ValueList{1, "a"}));
  // Index 2, because the message of unknown type 99 is kept at index 1.
  EXPECT_EQ(messages[2].invocationId, "7");
  EXPECT_EQ(messages[2].result, Value(2.5));
  // A null error reads as empty text, so it does not look like a failure.
  EXPECT_EQ(messages[2].error, "");
}

TEST(HubJsonProtocolTest, WritesTheMessagesOfAClient) {
  const HubJsonProtocol protocol;
  EXPECT_EQ(protocol.EncodeMessage({.type = MessageType::Ping}), "{\"type\":6}\x1e");
  EXPECT_EQ(protocol.EncodeMessage({.type = MessageType::CancelInvocation, .invocationId = "3"}),
            "{\"type\":5,\"invocationId\":\"3\"}\x1e");
  EXPECT_EQ(protocol.EncodeMessage(
                {.type = MessageType::Invocation, .invocationId = "1", .target = "Add", .arguments = {1, "\x1e"}}),
            "{\"type\":1,\"invocationId\":\"1\",\"nonblocking\":false,\"target\":\"Add\",\"arguments\":[1,\"\\u001E\"]}"
            "\x1e");
}

// The arguments of a call are counted but not shown, which keeps values such as a password out of
// the text.
TEST(HubJsonProtocolTest, DescribesMessagesForPeople) {
  const struct {
    Message message;
    const char* text;
  } cases[] = {
      {{.type = MessageType::Invocation, .invocationId = "7", .target = "Login", .arguments = {"ada", "secret"}},
       "call 7: Login with 2 arguments"},
      {{.type = MessageType::StreamItem, .invocationId = "8", .item = 1.5}, "item of 8: 1.5"},
      {{.type = MessageType::Completion, .invocationId = "7"}, "end of 7"},
      {{.type = MessageType::Completion, .invocationId = "7", .error = "no"}, "end of 7, failed: no"},
      {{.type = MessageType::Close}, "close"},
      {{.type = MessageType{99}}, "message of type 99"},
  };
  for (const auto& [message, text] : cases) EXPECT_EQ(message.ToString(), text);
}

TEST(HubJsonProtocolTest, WorksWithAnotherEncoder) {
  struct Encoder : HubJsonEncoder {
    explicit Encoder(std::string name) : name(std::move(name)) {}
    std::string Name() const override { return name; }
    // The leading space shows in the result that the protocol really calls the encoder it was
    // given.
    std::string Encode(const Value& value) const override { return " " + HubJsonEncoder::Encode(value); }
    std::string name;
  };
  EXPECT_EQ(HubJsonProtocol(std::make_shared<Encoder>("json")).EncodeMessage({.type = MessageType::Ping}),
            " {\"type\":6}\x1e");
  EXPECT_THROW(HubJsonProtocol(std::make_shared<Encoder>("JSON")), engine::ArgumentError);
  EXPECT_THROW(HubJsonProtocol(nullptr), engine::ArgumentAbsentError);
}

// Fields ties the key "name" to the member, which lets a map be converted to this type.
struct Person {
  std::string name;
  static auto Fields() { return FieldList(Field("name", &Person::name)); }
};

TEST(ConvertToTest, ConvertsToTheTypeOfTheReceiver) {
  // Fractions are rounded, not cut off, which would give 7. The case does not settle how ties are
  // rounded: half to even and half away from zero both give 8.
  EXPECT_EQ(ConvertTo<int>(7.5), 8);
  EXPECT_EQ(ConvertTo<int>("12"), 12);
  EXPECT_EQ(ConvertTo<MessageType>(6), MessageType::Ping);
  EXPECT_EQ(ConvertTo<std::string>(5), "5");
  // An empty value becomes empty text here and nullopt for an optional, but an int has no such
  // state and throws.
  EXPECT_EQ(ConvertTo<std::string>({}), "");
  EXPECT_EQ(ConvertTo<std::vector<int>>(ValueList{1, 2}), (std::vector{1, 2}));
  EXPECT_EQ(ConvertTo<Person>(ValueMap{{"name", "Ada"}}).name, "Ada");
  EXPECT_EQ(ConvertTo<std::optional<int>>({}), std::nullopt);
  EXPECT_EQ(ConvertTo<char>(97), 'a');
  EXPECT_EQ(ConvertTo<double>("0.5"), 0.5);
  EXPECT_THROW(ConvertTo<int>({}), engine::CastError);
  // Two characters are a wrong format, whereas the euro sign is one character whose code does not
  // fit into a char.
  EXPECT_THROW(ConvertTo<char>("ab"), engine::FormatError);
  EXPECT_THROW(ConvertTo<char>("\u20ac"), engine::OutOfRangeError);
  // The largest std::int8_t is 127; the conversion throws instead of wrapping to -56.
  EXPECT_THROW(ConvertTo<std::int8_t>(200), engine::OutOfRangeError);
  EXPECT_THROW(ConvertTo<Person>("Ada"), JsonError);
}

}  // namespace
}  // namespace net
