/*
 * Plays the workshop scene from the assets with a fixed random seed, advancing it by hand in
 * steps. The tests check how crates come to rest, that the keeper gets to a dark lamp, and that
 * loading logs no trouble.
 */
#include <gtest/gtest.h>

#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/objects/stage.h"
#include "game/workshop/crate.h"
#include "game/workshop/lamp_keeper.h"
#include "game/workshop/room_lamp.h"

namespace game {
namespace {

using namespace engine;

class Workshop : public testing::Test {
 protected:
  Workshop() {
    Random::Seed(7);
    Scenes::SetSource(Assets::SceneFiles());
    Scenes::Load("workshop");
    stage.Steps(2);
    keeper = Scenes::Find<LampKeeper>();
  }
  void Drop() { Scenes::FindByName("drop")->Get<Button>().Click(); }

  Stage stage;
  LampKeeper* keeper = nullptr;
  static constexpr float Floor = -2.5f;
};

TEST_F(Workshop, CratesFallAndLieOnTheGroundAndOnEachOther) {
  // The keeper could otherwise get under a crate or push it.
  keeper->GetObject().Destroy();
  for (int i = 0; i < 2; ++i) {
    Drop();
    // Long enough for the first crate to fall clear; the shaft refuses a press while the newest
    // one is still near its mouth.
    stage.Steps(240);
  }
  const auto crates = Scenes::FindAll<Crate>();
  ASSERT_EQ(crates.size(), 2u);
  // A crate is about 0.93 high, so the centres lie at -2.035 and, one crate higher, at -1.105.
  EXPECT_NEAR(crates[0]->GetTransform().Position().y, Floor + 0.465f, 0.03f);
  EXPECT_NEAR(crates[1]->GetTransform().Position().y, Floor + 3 * 0.465f, 0.05f);
}

TEST_F(Workshop, TheKeeperClimbsOverCratesToLightALampThatWasPutOut) {
  Drop();
  stage.Steps(240);
  RoomLamp& lamp = Scenes::FindByName("lampRight")->Get<RoomLamp>();
  lamp.SetLit(false);
  int seconds = 0;
  while (!lamp.IsLit() && seconds < 60) stage.Steps(60), ++seconds;
  EXPECT_LT(seconds, 60);
}

TEST_F(Workshop, LoadsWithoutAComplaint) {
  // Listens only from here on, so the scene is loaded once more after the fixture's own load.
  const LogCapture log;
  Scenes::Load("workshop");
  stage.Steps(60);
  EXPECT_EQ(log.Count(LogLevel::Error) + log.Count(LogLevel::Warning) + log.Count(LogLevel::Exception), 0)
      << log.Texts().front();
}

}  // namespace
}  // namespace game
