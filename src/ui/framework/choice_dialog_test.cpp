/*
 * Plays the dialog through the DialogService with touches and keys, and collects what comes back
 * in `answers`. The fixture builds the scene and lets it settle, Ask sends a question, and Part
 * finds the control to touch. Waits between the steps matter, because the dialog ignores buttons
 * until it is fully open.
 */
#include "ui/framework/choice_dialog.h"

#include "ui/framework/windows_for_test.h"

namespace ui {
namespace {

using namespace engine;
using app::DialogService;
using app::PromptRequest;
using testing::ElementsAre;
using testing::IsEmpty;

// The game's own dialog, with its looks.
class ChoiceDialogTest : public WindowsTest {
 protected:
  ChoiceDialogTest() {
    preloaded.Views = {"ChoiceDialog"};
    BuildScene();
    stage.Steps(3);
  }

  void Ask(PromptRequest request) {
    Get<DialogService>().Ask(std::move(request)).Subscribe(*scene, [this](int answer) { answers.push_back(answer); });
  }
  // Walks the whole tree, so with equal names the last one visited counts. The name must exist on
  // an object with a RectTransform, because the result is dereferenced.
  RectTransform& Part(const std::string& name) {
    RectTransform* found = nullptr;
    scene->ForTree([&](GameObject& object) {
      if (object.Name() == name) found = object.Find<RectTransform>();
    });
    return *found;
  }

  std::vector<int> answers;
};

TEST_F(ChoiceDialogTest, AnswersOnceByTouchOrBackKey) {
  struct Case {
    PromptRequest request;
    const char* touched;  // null: the back key
    int answer;
  };
  const auto two = PromptRequest::CreateTwoChoice("Leave?", "Yes", "No");
  const auto one = PromptRequest::CreateOneChoice("The lift is stuck", "All right");
  // With one option, the back key gives Confirmed, the same as its button; with two it gives
  // Dismissed, which neither button sends.
  for (const auto& [request, touched, answer] :
       {Case{two, "confirm", PromptRequest::Confirmed}, Case{two, "decline", PromptRequest::Declined},
        Case{two, nullptr, PromptRequest::Dismissed}, Case{one, "confirm", PromptRequest::Confirmed},
        Case{one, nullptr, PromptRequest::Confirmed}}) {
    // All cases share the fixture, so the answer of the case before has to go first.
    answers.clear();
    Ask(request);
    EXPECT_EQ(Part("decline").GetObject().IsActive(), request.Options.size() > 1);
    stage.Step();
    // One step after the question the window is still opening, and Choose must drop this tap.
    if (touched) Tap(Part(touched));
    EXPECT_THAT(answers, IsEmpty()) << "still opens";
    Wait(0.3f);
    if (touched) {
      Tap(Part(touched));
      // The second tap meets a window that is already closing. It must neither add an answer nor
      // change the first.
      Tap(Part(touched));
    } else {
      Press(Key::Escape);
    }
    EXPECT_THAT(answers, ElementsAre(answer)) << request.Text;
    Wait(0.3f);
    EXPECT_EQ(Find<ChoiceDialog>().State().State.Value(), WindowState::Closed);
  }
}

TEST_F(ChoiceDialogTest, NoKeyConfirmsADestructiveChoice) {
  // A warning puts its confirming option on the "destroy" button, so the test looks for that name
  // instead of "confirm".
  Ask(PromptRequest::CreateWarning("Delete it?", "Delete", "Keep"));
  Wait(1);
  Press(Key::Enter);
  EXPECT_THAT(answers, IsEmpty());
  Tap(Part("destroy"));
  EXPECT_THAT(answers, ElementsAre(PromptRequest::Confirmed));
}

// The second question is asked from inside the first one's answer, that is, while the window is
// closing. Show can then only store it, and the window has to open again to display it.
TEST_F(ChoiceDialogTest, TheNextQuestionCanFollowInTheAnswer) {
  Get<DialogService>().Ask(PromptRequest::CreateOneChoice("First", "")).Subscribe(*scene, [this](int) {
    Ask(PromptRequest::CreateOneChoice("Second", "Good"));
  });
  // The option has an empty label, so its code is shown.
  EXPECT_EQ(Part("confirm").GetObject().FindInChildren<Label>()->Text(), "1");
  Wait(0.3f);
  Tap(Part("confirm"));
  EXPECT_EQ(Part("title").Get<Label>().Text(), "First") << "while it closes";
  // Long enough for the first question to close and the second to open fully; otherwise the tap
  // below would be ignored.
  Wait(0.6f);
  EXPECT_EQ(Part("title").Get<Label>().Text(), "Second");
  EXPECT_THAT(answers, IsEmpty());
  Tap(Part("confirm"));
  EXPECT_THAT(answers, ElementsAre(PromptRequest::Confirmed));
}

TEST_F(ChoiceDialogTest, LongTextsFitEveryScreen) {
  const std::string german =
      "Möchtest du die Geschwindigkeitsbegrenzung der Förderanlage wirklich vorübergehend außer Kraft setzen? Bereits "
      "eingelagerte Vorräte können dabei unwiederbringlich verloren gehen.";
  const std::string japanese =
      "地下室を出ますか？ここで集めたものは置いていくことになります。もう一度入るにはエネルギーが必要です。";
  for (const Vec2Int screen : {Vec2Int{1280, 720}, Vec2Int{2532, 1170}, Vec2Int{2048, 1536}}) {
    for (const auto& text : {german, japanese}) {
      Screen::SetSize(screen);
      Ask(PromptRequest::CreateTwoChoice(text, "Geschwindigkeitsbegrenzung aufheben", "ここに残る"));
      Wait(0.3f);
      const auto& panel = Part("panel");
      EXPECT_LT(panel.FullSize().y, 700);
      for (const char* name : {"title", "confirm", "decline"}) {
        const auto& part = Part(name);
        // Two opposite corners are enough: if both lie in the panel, so does the whole upright
        // rectangle.
        const Vec2 low = RectToScreen(part, part.Area().Low()), high = RectToScreen(part, part.Area().High());
        EXPECT_TRUE(IsPointIn(panel, low) && IsPointIn(panel, high)) << name;
      }
      const auto& title = Part("title");
      // Measures the text at the width the title really has. The height then shows whether all
      // wrapped lines fit, and the width whether a line sticks out.
      const Vec2 needed = title.Get<Label>().TextSize(title.FullSize().x);
      EXPECT_LE(needed.x, title.FullSize().x);
      EXPECT_LE(needed.y, title.FullSize().y);
      // Closes the dialog, so that the next round starts with a fresh opening at its own screen
      // size.
      Press(Key::Escape);
      Wait(0.3f);
    }
  }
}

}  // namespace
}  // namespace ui
