/*
 * Runs a request against a local server while stepping a stage by hand, then checks that quitting
 * the stage also removes the delegator.
 */
#include "net/frames/http_updates.h"

#include "engine/objects/stage.h"
#include "engine/streams/property.h"
#include "net/http/http_update_delegator.h"
#include "net/http/testing.h"

namespace net {
namespace {

class HttpUpdates : public HttpTest {};

TEST_F(HttpUpdates, RunInTheFramesOfTheProgramUntilItQuits) {
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "hello"));
  });
  engine::Stage stage;
  const engine::Property<bool> isPaused;
  RunInFrames(isPaused);
  const auto request = Make(server.Address())->Send();
  // The request advances with the frames, so each round steps the stage once and then yields to
  // let other threads, such as the server's, work.
  EXPECT_TRUE(RepeatUntil([&] { return !request->MoveNext(); },
                          [&] {
                            stage.Step(0);
                            std::this_thread::yield();
                          }));
  EXPECT_EQ(Outcome(*request), "200 hello");
  EXPECT_TRUE(HttpUpdateDelegator::IsCreated());
  stage.Quit();
  EXPECT_FALSE(HttpUpdateDelegator::IsCreated());
}

}  // namespace
}  // namespace net
