#include "net/hub/server_message.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/errors.h"
#include "net/hub/negotiation_data.h"
#include "net/io/library_logger.h"
#include "net/io/settings.h"

namespace net {
namespace {

using engine::TimeSpan;
using testing::ElementsAre;

class ServerMessageTest : public testing::Test {
 protected:
  ServerMessageTest() { HttpSettings::GetLogger()->SetLevel(LogLevel::None); }
  ~ServerMessageTest() override { HttpSettings::Reset(); }
};

template <class Message>
Message Parse(std::string_view text) {
  auto message = ParseMessage(DefaultJsonEncoder(), text);
  EXPECT_TRUE(message && std::holds_alternative<Message>(*message)) << text;
  return message && std::holds_alternative<Message>(*message) ? std::get<Message>(std::move(*message)) : Message();
}

TEST_F(ServerMessageTest, ReadsAnswersToCalls) {
  Parse<KeepAliveMessage>("{}");

  const auto result = Parse<ResultMessage>(R"({"I":"12","R":{"a":1},"S":{"room":"x"}})");
  EXPECT_EQ(result.InvocationId, 12u);
  EXPECT_EQ(result.ReturnValue.As<ValueMap>().At("a").ToInt32(), 1);
  EXPECT_EQ(result.State.At("room").ToText(), "x");

  for (const auto& [flag, isHubError] : {std::pair("true", true), {"1", true}, {"0", false}, {"null", false}}) {
    const auto failure =
        Parse<FailureMessage>(R"({"I":3,"E":"no","T":"at x","D":{"code":7},"H":)" + std::string(flag) + "}");
    EXPECT_EQ(failure.InvocationId, 3u);
    EXPECT_EQ(failure.IsHubError, isHubError) << flag;
    EXPECT_EQ(failure.ErrorMessage + failure.StackTrace, "noat x");
    EXPECT_EQ(failure.AdditionalData.At("code").ToInt32(), 7);
  }
}

TEST_F(ServerMessageTest, KeepsReadableItems) {
  const auto message = Parse<MultiMessage>(R"({"C":"d-1","E":"x","S":1,"G":"groups","T":1,"L":1500,"M":[
      {"H":"chat","M":"say","A":["hi",2],"I":"1"},
      {"H":"chat","M":"say","A":"no list"}, {"H":"chat"}, {"I":"P|1"},
      {"I":"P|1","P":{"I":"4","D":0.5}},
      "text", {"own":1}]})");
  EXPECT_EQ(message.MessageId, "d-1");
  EXPECT_TRUE(message.IsInitialization);
  EXPECT_TRUE(message.ShouldReconnect);
  EXPECT_EQ(message.GroupsToken, "groups");
  EXPECT_EQ(message.PollDelay, TimeSpan::FromSeconds(1.5));

  ASSERT_EQ(message.Data.size(), 4u);
  const auto& call = std::get<MethodCallMessage>(message.Data[0]);
  EXPECT_EQ(call.Hub + "." + call.Method, "chat.say");
  EXPECT_THAT(call.Arguments, ElementsAre(Value("hi"), Value(2.0)));
  EXPECT_EQ(std::get<ProgressMessage>(message.Data[1]).InvocationId, 4u);
  EXPECT_EQ(std::get<ProgressMessage>(message.Data[1]).Progress, 0.5);
  EXPECT_EQ(std::get<DataMessage>(message.Data[2]).Data, Value("text"));
  EXPECT_TRUE(std::get<DataMessage>(message.Data[3]).Data.If<ValueMap>());
}

TEST_F(ServerMessageTest, RejectsInvalidMessages) {
  for (const char* text : {"", "[]", "3", "{\"C\":", R"({"R":1})", R"({"I":null,"R":1})", R"({"I":"x"})",
                           R"({"C":null,"M":[]})", R"({"C":"1"})"}) {
    EXPECT_FALSE(ParseMessage(DefaultJsonEncoder(), text)) << text;
  }
}

TEST(NegotiationDataTest, ReadsTheServersResponse) {
  const std::string required = R"("Url":"/live","ConnectionToken":"a b/c","ConnectionId":"id","DisconnectTimeout":30.5,
      "TryWebSockets":false,"ProtocolVersion":"1.4","TransportConnectTimeout":5)";
  const auto data = NegotiationData::Parse("some prefix {" + required + R"(,"KeepAliveTimeout":null})");
  EXPECT_EQ(data.ConnectionToken, "a b/c");
  EXPECT_EQ(data.DisconnectTimeout, TimeSpan::FromSeconds(30.5));
  EXPECT_EQ(data.ConnectionTimeout, TimeSpan::FromSeconds(120));
  EXPECT_EQ(data.KeepAliveTimeout, TimeSpan());

  for (const std::string& text :
       {std::string(), std::string("{}"), "{" + required + R"(,"TryWebSockets":1})",
        "{" + required + R"(,"KeepAliveTimeout":"20"})", "{" + required + R"(,"DisconnectTimeout":-1})"}) {
    EXPECT_THROW(NegotiationData::Parse(text), engine::Error) << text;
  }
}

}  // namespace
}  // namespace net
