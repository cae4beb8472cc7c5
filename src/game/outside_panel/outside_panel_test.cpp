/*
 * Puts two questions to the player at once and lets a script click one answer for each. Both steps
 * get a time of 0, so the panel must show, answer and replace questions while game time stands
 * still.
 */
#include "game/outside_panel/outside_panel.h"

#include <gmock/gmock.h>

#include "engine/device/outside.h"
#include "engine/graphics/screen.h"
#include "engine/input/input_script.h"
#include "engine/objects/stage.h"

namespace game {
namespace {

using namespace engine;

TEST(OutsidePanel, AsksQuestionsOneAfterAnotherEvenWhilePaused) {
  Screen::SetSize({1280, 720});
  Stage stage;
  auto& questions = Outside::Get().questions;
  OutsidePanel::Open();
  Owner asker;
  std::vector<std::string> heard;
  // The callback gets the index of the answer in the list: 1 is "closed", 0 is "watched".
  questions.Ask(asker, {.text = "Watch?", .answers = {"watched", "closed"}, .then = [&](int answer) {
                          heard.push_back(answer == 1 ? "closed" : "watched");
                        }});
  questions.Ask(asker, {.text = "Buy?", .answers = {"paid", "refused"}, .then = [&](int answer) {
                          heard.push_back(answer == 0 ? "paid" : "refused");
                        }});
  InputScript script("click closed\nclick paid", "answers");
  for (int i = 0; i < 10; ++i) {
    script.Step(0);
    stage.Step(0);
  }
  EXPECT_THAT(heard, testing::ElementsAre("closed", "paid"));
  // Nothing may stay at the centre of the screen to catch touches.
  EXPECT_TRUE(HitsAt({640, 360}).empty());
}

}  // namespace
}  // namespace game
