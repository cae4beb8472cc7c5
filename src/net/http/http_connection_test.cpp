#include "net/http/http_connection.h"

#include "net/http/testing.h"

namespace net {
namespace {

TEST_F(HttpTest, KeepsAConnectionForTheNextRequest) {
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) client.Send(Answer(200, request->Target));
  });
  EXPECT_EQ(Outcome(*Get(server.Address() + "/a")), "200 /a");
  EXPECT_EQ(Outcome(*Get(server.Address() + "/b?c=1")), "200 /b?c=1");
  EXPECT_EQ(server.ConnectionCount(), 1);
}

}  // namespace
}  // namespace net
