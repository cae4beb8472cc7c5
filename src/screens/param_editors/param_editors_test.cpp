// Edits the thing in hand through the window, as a player does.
#include "foundation/params/param_json.h"
#include "screens/param_editors/choice_param_editors.h"
#include "screens/param_editors/path_point_editor.h"
#include "screens/param_editors/rotate_scale_gizmo.h"
#include "screens/param_editors/selection_panel.h"
#include "screens/param_editors/slider_param_editor.h"
#include "ui/framework/windows_for_test.h"

namespace ui {
namespace {

using namespace engine;
using namespace foundation;
using testing::ElementsAre;
using testing::IsEmpty;

// The names below are not in the order of the numbers, so the lists expected in the tests also
// prove the sorting.
enum class Tune { Slow = 1, VeryFast = 2, Secret = 3 };
constexpr auto NamesOf(Tune) {
  return std::to_array<EnumName<Tune>>({{Tune::Secret, "secret"}, {Tune::VeryFast, "veryFast"}, {Tune::Slow, "slow"}});
}

ParamSet Options(EditorKind kind, std::vector<ParamSet::Entry> entries = {}) { return {kind, std::move(entries)}; }

// A thing whose parameters each test declares itself. Declare runs during Initialize, so it has to
// be set before that.
class Organ final : public world::WorldEntity {
 public:
  std::function<void(Organ&)> Declare = [](Organ&) {};
  template <class D>
  D& Add(const char* key, const char* value, ParamSet spec) {
    return AddParamDefinition<D>(key, value, std::move(spec));
  }

 private:
  void OnInitialized() override { Declare(*this); }
};

// Runs the real views on a model and cameras that the fixture owns, and plays the part of whoever
// normally carries out the model's commands.
struct ParamEditorsTest : WindowsTest {
  ParamEditorsTest() {
    auto& program = Contexts::Get().Program();
    // Bound before BuildScene, so that the views receive these very objects, which the tests can
    // then inspect.
    program.Bind<LevelEditorModel>().From(editor);
    program.Bind<CameraRig>().From(cameras);
    preloaded.Views = {"GizmoLayerView", "SelectionPanelView"};
    BuildScene();
    // A unit of the world is 100 pixels, and its origin is in the middle of the screen.
    cameras.WorldCamera.Set(GameObject::Create("world").Add<Camera>());
    // Together with the 360 of the overlay camera this gives the scale: 360 / 3.6 = 100.
    cameras.WorldCamera.Value()->SetOrthographicSize(3.6f);
    cameras.OverlayCamera.Set(GameObject::Create("overlay").Add<Camera>());
    cameras.OverlayCamera.Value()->SetOrthographicSize(360);
    cameras.InterfaceRoot.Set(scene->Get<RectTransform>());
    scene->Get<Canvas>().SetCamera(cameras.OverlayCamera.Value());
    // The views only ask for a move or a turn. Without these two subscriptions, nothing would
    // happen to the thing in hand.
    editor.MoveCommand.Subscribe(*scene, [this](Vec2 place) { editor.Selection.Value()->Position.Set(place); });
    editor.OrientCommand.Subscribe(
        *scene, [this](const TileOrientation& now) { editor.Selection.Value()->Orientation.Set(now); });
    Wait(0.1f);
  }

  // Creates a thing with the declared parameters, selects it and gives the window time to react.
  // Anything a test changes in look has to be set before this call.
  Organ& TakeUp(std::function<void(Organ&)> declare) {
    auto& organ = GameObject::Create("organ").Add<Organ>();
    organ.Declare = std::move(declare);
    organ.Initialize(look, {.DefinitionId = "organ"}, look, nullptr);
    editor.Select(organ, {});
    Wait(0.5f);
    return organ;
  }
  // Presses the first button with this name, so tests with several similar rows must not rely on
  // it for the later ones. A missing button fails the test without ending it.
  void Click(const std::string& name) {
    for (auto* button : scene->FindAllInChildren<Button>()) {
      if (button->Name() != name) continue;
      button->Click();
      return Wait(0.5f);
    }
    ADD_FAILURE() << "no button " << name;
  }
  // Both in world coordinates.
  void Drag(Vec2 from, Vec2 to) {
    const auto post = [this](InputEvent::Kind kind, Vec2 place) {
      Input::Get().Post({kind, 1, cameras.WorldToScreen(place), 1, {}});
      stage.Step(0.02f);
    };
    post(InputEvent::Kind::TouchDown, from);
    // The stop halfway matters: a drag whose end is refused can still keep what was valid in the
    // middle.
    post(InputEvent::Kind::TouchMove, Lerp(from, to, 0.5f));
    post(InputEvent::Kind::TouchMove, to);
    post(InputEvent::Kind::TouchUp, to);
    Wait(0.1f);
  }

  app::WorldObjectDefinition look;
  LevelEditorModel editor{EditorProjection::Flat};
  CameraRig cameras;
};

// --- The panel

TEST_F(ParamEditorsTest, EachParameterHasItsOwnControl) {
  look.Key = "organ";
  // Three colors, but 1 as the highest index, hence the two swatches expected below.
  ParamSet colors = Options(EditorKind::Index, {{MaxKey, "1"}});
  SetJson(colors, ValuesKey, std::vector<Color>(3));
  ParamSet tunes = Options(EditorKind::Enum);
  SetJson(tunes, ValuesKey, std::vector{1, 2});
  const Organ& organ = TakeUp([&](Organ& it) {
    it.Add<IntParamDefinition>("pipes", "4", Options(EditorKind::IntRange, {{"min", "1"}, {"max", "9"}}));
    it.Add<BoolParamDefinition>("loud", "False", Options(EditorKind::Toggle));
    it.Add<IntParamDefinition>("color", "0", colors);
    it.Add<EnumParamDefinitionOf<Tune>>("tune", "1", tunes);
    // Its value 3 is not among the allowed 1 and 2, which tests that the list keeps it.
    it.Add<EnumParamDefinitionOf<Tune>>("last", "3", tunes);
    it.Add<TextParamDefinition>("room", "", Options(EditorKind::Choice, {{"Hall", "h"}, {"Cellar", "c"}}));
    // Has no options and thus no row; the three lists counted below belong to the others.
    it.Add<TextParamDefinition>("unseen", "", {});
  });
  Click("settings");
  Click("increase");
  Click("toggle");
  const auto swatches = scene->FindInChildren<ColorIndexEditor>()->GetObject().FindAllInChildren<ToggleImageButton>();
  ASSERT_EQ(swatches.size(), 2u) << "one is held back";
  swatches[1]->Get<Button>().Click();
  const auto lists = scene->FindAllInChildren<Dropdown>();
  ASSERT_EQ(lists.size(), 3u);
  EXPECT_THAT(lists[0]->Options(), ElementsAre("Slow", "Very fast"));
  lists[0]->SetChoice(1);
  EXPECT_THAT(lists[1]->Options(), ElementsAre("Slow", "Very fast", "Secret"))
      << "its current value is kept, although not offered";
  EXPECT_THAT(lists[2]->Options(), ElementsAre(DisplayName("value.none"), "Hall", "Cellar"));
  lists[2]->SetChoice(2);

  const auto saved = organ.ToRecord().Params;
  const auto text = [&](const char* key) { return saved.at(key).value_or("absent"); };
  // Read in pieces: 5 pipes after one increase, loud switched to True, color 1 from the second
  // swatch, tune 2 from the second entry, and "c", stored for the Cellar.
  EXPECT_EQ(text("pipes") + text("loud") + text("color") + text("tune") + text("room"), "5True12c");
}

// Uses values that their controls cannot represent exactly: 7.3 lies above the maximum of 2,
// "gone" is not offered, and a range from 3 to 3 leaves nothing to slide. Opening both the panel
// and the gizmos must leave them alone.
TEST_F(ParamEditorsTest, ShowingParametersChangesNothing) {
  const Organ& organ = TakeUp([](Organ& it) {
    it.Add<FloatParamDefinition>("loudness", "7.3", Options(EditorKind::FloatRange, {{"max", "2"}, {"step", "0.5"}}));
    it.Add<TextParamDefinition>("room", "gone", Options(EditorKind::Choice, {{"Hall", "h"}}));
    it.Add<IntParamDefinition>("broken", "5", Options(EditorKind::IntRange, {{"min", "3"}, {"max", "3"}}));
    it.Add<PointListParamDefinition>("wire", R"({"points":[{"x":0.3,"y":0.1},{"x":1,"y":0}]})",
                                     Options(EditorKind::PointList));
  });
  const auto before = organ.ToRecord().Params;
  Click("settings");
  Click("shape");
  // Compares the stored texts, so even writing back an equal value in another notation would fail.
  EXPECT_EQ(organ.ToRecord().Params, before);
}

TEST(NumberRangeTest, TheLastStepReachesTheEndDespiteRounding) {
  struct Case {
    NumberRange range;
    int steps, decimals;
    float second;  // the value at the slider's position 1
  };
  // In floats, (0.5 - 0.3) / 0.1 comes out just below 2, and cutting it off would lose the last
  // step. A step of 0 means a continuous slider, whose position is the value itself. From -1 to 1
  // in steps of 0.8, only two steps fit: -0.2 and 0.6.
  for (const auto& [range, steps, decimals, second] :
       {Case{{0, 10, 1}, 10, 0, 1}, Case{{0.3f, 0.5f, 0.1f}, 2, 1, 0.4f}, Case{{0.3f, 0.4f, 0.1f}, 1, 1, 0.4f},
        Case{{0, 1, 0.25f}, 4, 2, 0.25f}, Case{{0.5f, 2, 0}, 0, 2, 1}, Case{{-1, 1, 0.8f}, 2, 1, -0.2f}}) {
    EXPECT_TRUE(range.IsValid());
    EXPECT_EQ(range.StepCount(), steps);
    EXPECT_EQ(range.Decimals(), decimals);
    EXPECT_FLOAT_EQ(range.FromSlider(1), second);
    EXPECT_FLOAT_EQ(range.ToSlider(second), 1);
  }
  // Invalid are an empty range, a step larger than the range and a negative step.
  for (const NumberRange& range : {NumberRange{3, 3, 0}, NumberRange{0, 1, 2}, NumberRange{0, 1, -1}}) {
    EXPECT_FALSE(range.IsValid());
  }
}

// --- In the world

TEST_F(ParamEditorsTest, AnAreaIsDraggedByItsSidesWithinItsLimits) {
  RectParamDefinition* area = nullptr;
  TakeUp([&](Organ& it) {
    area = &it.Add<RectParamDefinition>(
        "area", JsonSafe::Serialize(Rect{-1, -1, 2, 2}).c_str(),
        Options(EditorKind::Rect, {{"min", "1"}, {"max", "4"}, {"step", "0.5"}, {LockedSidesKey, "8"}}));
  });
  const Rect before = area->Value.Value();
  Drag({1, 0}, {2, 0});
  EXPECT_EQ(area->Value.Value(), before) << "only while areas are edited";
  // Puts the thing back at the origin in case that drag has moved it, so that places in the world
  // and in the area agree again.
  editor.Selection.Value()->Position.Set({});
  Click("shape");

  struct Case {
    Vec2 from, to;
    Rect result;
  };
  // Each case starts from the result of the one before. First, the right side goes to 1.6, which
  // snaps to 1.5 and makes the width 2.5; the upward motion is ignored. Then the corner snaps to
  // (-0.5, -2) while the opposite one stays at (1.5, 1). In the third, the bottom passes -0.7
  // halfway, which snaps to -0.5; the end at 0.5 would leave a height of 0.5, below the minimum of
  // 1, and is refused.
  for (const auto& [from, to, result] : {Case{{1, 0}, {1.6f, 3}, {-1, -1, 2.5f, 2}},         // the right side
                                         Case{{-1, -1}, {-0.4f, -2.1f}, {-0.5f, -2, 2, 3}},  // a corner
                                         // From halfway on it would be too flat.
                                         Case{{0.5f, -2}, {0.5f, 0.6f}, {-0.5f, -0.5f, 2, 1.5f}},
                                         // The top is locked, and with it the whole.
                                         Case{{0.5f, 1}, {0.5f, 2}, {-0.5f, -0.5f, 2, 1.5f}},
                                         Case{{0.9f, 0.6f}, {1.9f, 0.6f}, {-0.5f, -0.5f, 2, 1.5f}}}) {
    Drag(from, to);
    EXPECT_EQ(area->Value.Value(), result) << from.x << " " << from.y;
  }
}

TEST_F(ParamEditorsTest, TheHandlesOfAnAreaPointOutwards) {
  TakeUp([](Organ& it) {
    it.Add<RectParamDefinition>("area", JsonSafe::Serialize(Rect{-1, -1, 2, 2}).c_str(), Options(EditorKind::Rect));
  });
  Click("shape");
  std::map<std::string, std::vector<int>> rotations;
  for (const auto* handle : scene->FindAllInChildren<GizmoHandle>()) {
    // Rounded, so that small errors in the angles do not matter.
    rotations[handle->Name()].push_back(RoundToInt(handle->GetTransform().LocalRotation()));
  }
  // Unturned, an edge handle points up and a corner handle to the top left. Positive angles turn
  // counterclockwise, so 90 makes an edge point left and a corner point to the bottom left.
  EXPECT_THAT(rotations["edge"], ElementsAre(180, 90, -90, 0)) << "bottom, left, right, top";
  EXPECT_THAT(rotations["corner"], ElementsAre(90, 180, 0, -90)) << "bottom left, bottom right, top left, top right";
}

TEST_F(ParamEditorsTest, ALockedParameterIsShownButCannotBeChanged) {
  IntParamDefinition* pipes = nullptr;
  TakeUp([&](Organ& it) {
    pipes = &it.Add<IntParamDefinition>("pipes", "4", Options(EditorKind::IntRange, {{"min", "1"}, {"max", "9"}}));
  });
  // Set before the row exists, so the row has to take over the lock when it is shown. Unlocking it
  // later must work on the open row.
  pipes->Flag.Set(true);
  Click("settings");
  Click("increase");
  EXPECT_EQ(pipes->Value.Value(), 4);
  pipes->Flag.Set(false);
  Click("increase");
  EXPECT_EQ(pipes->Value.Value(), 5);
}

TEST_F(ParamEditorsTest, APointIsDraggedInSteps) {
  Vector2ParamDefinition* goal = nullptr;
  Organ& organ = TakeUp([&](Organ& it) {
    goal = &it.Add<Vector2ParamDefinition>("goal", R"({"x":1,"y":0})", Options(EditorKind::Point, {{"step", "0.5"}}));
  });
  // The point is relative to its thing: with the thing at -2, the goal (1, 0) lies at (-1, 0) in
  // the world.
  organ.Position.Set({-2, 0});
  Click("shape");
  Drag({-1, 0}, {-0.3f, 1.2f});
  // The target (-0.3, 1.2) is (1.7, 1.2) relative to the thing, and in steps of 0.5 that gives
  // (1.5, 1).
  EXPECT_EQ(goal->Value.Value(), Vec2(1.5f, 1));
  goal->Flag.Set(true);
  Drag({-0.5f, 1}, {2, 2});
  EXPECT_EQ(goal->Value.Value(), Vec2(1.5f, 1)) << "it is locked";
}

TEST_F(ParamEditorsTest, APathGrowsAndShrinksAtItsFreeEnd) {
  PointList* way = nullptr;
  TakeUp([&](Organ& it) {
    way = &it.Add<PointListParamDefinition>(
                 "way", R"({"points":[{"x":0,"y":0},{"x":1,"y":0}]})",
                 Options(EditorKind::PointList, {{"min", "2"}, {"max", "3"}, {"step", "0.5"}, {FirstFixedKey, "True"}}))
               .Value;
  });
  Click("shape");
  // Collected anew at each call, since the buttons change with the number of points.
  const auto buttons = [this] {
    std::vector<std::string> names;
    for (const auto* handle : scene->FindAllInChildren<PathPointHandle>()) {
      for (const auto* button : handle->GetObject().FindAllInChildren<Button>()) names.push_back(button->Name());
    }
    return names;
  };
  // Two points are the minimum, so the path can only grow. After one more it has the maximum of
  // three and can only shrink.
  EXPECT_THAT(buttons(), ElementsAre("longer"));
  Click("longer");
  EXPECT_THAT(buttons(), ElementsAre("shorter"));
  // The new point continues the line from (0, 0) over (1, 0) and so starts at (2, 0). The drag to
  // (2.1, 1.4) snaps to (2, 1.5).
  Drag({2, 0}, {2.1f, 1.4f});
  // Has no effect, because the first point is fixed.
  Drag({0, 0}, {0, 1});
  EXPECT_THAT(way->GetPoints(), ElementsAre(Vec2(0, 0), Vec2(1, 0), Vec2(2, 1.5f)));
  Click("shorter");
  EXPECT_THAT(way->GetPoints(), ElementsAre(Vec2(0, 0), Vec2(1, 0)));
}

TEST_F(ParamEditorsTest, GizmosDisappearWithTheirThing) {
  Organ& organ =
      TakeUp([](Organ& it) { it.Add<Vector2ParamDefinition>("goal", R"({"x":1,"y":0})", Options(EditorKind::Point)); });
  const auto count = [this] { return scene->FindAllInChildren<ParamGizmo>().size(); };
  EXPECT_EQ(count(), 1u);
  // Covers two ways to go: here the thing itself is despawned, while further down it is only taken
  // out of the editor's list.
  organ.Despawn();
  Wait(0.1f);
  EXPECT_EQ(count(), 0u);
  TakeUp([](Organ& it) { it.Add<Vector2ParamDefinition>("goal", R"({"x":1,"y":0})", Options(EditorKind::Point)); });
  editor.Objects.Remove(editor.Selection.Value());
  Wait(0.1f);
  EXPECT_EQ(count(), 0u);
}

TEST_F(ParamEditorsTest, PlacedThingsShowTheirAreasWithAnEmptyHand) {
  Organ& organ =
      TakeUp([](Organ& it) { it.Add<Vector2ParamDefinition>("goal", R"({"x":1,"y":0})", Options(EditorKind::Point)); });
  // Nothing is selected any more, yet the layer's canvas must stay enabled for the gizmos of
  // placed things.
  editor.Select(nullptr, {organ});
  Wait(0.5f);
  EXPECT_NE(Find<ParamGizmo>().GetObject().FindInParents<Canvas>(), nullptr);
  EXPECT_TRUE(Find<ParamGizmo>().GetObject().FindInParents<Canvas>()->IsEnabled());
}

// --- Orientation

TEST(TurnedTest, TurnsOnlyAsTheDefinitionAllows) {
  app::WorldObjectDefinition still, quarters, free;
  quarters.AllowRotationSteps = true;
  free.AllowFreeRotation = free.AllowScale = true;
  struct Case {
    const app::WorldObjectDefinition& look;
    float angle;
    TileOrientation result;
  };
  // All cases start from one quarter turn. Quarter turns count clockwise while angles count
  // counterclockwise, so -80 is nearest to one turn and 100 to three. A thing that may not turn
  // keeps what it had, and a free angle replaces the quarter turn.
  for (const auto& [look, angle, result] :
       {Case{still, 90, {.QuarterTurns = 1}}, Case{quarters, -80, {.QuarterTurns = 1}},
        Case{quarters, 100, {.QuarterTurns = 3}}, Case{quarters, -180, {.QuarterTurns = 2}}, Case{quarters, 20, {}},
        Case{free, 44, {.Angle = 40}}, Case{free, 45, {.Angle = 40}}}) {
    EXPECT_TRUE(Same(Turned({.QuarterTurns = 1}, look, angle), result)) << angle;
  }
  // A scale of 3 is limited to 2, 0.1 is raised to 0.4, and 1.26 is rounded to 1.3. Without
  // AllowScale it remains 1.
  EXPECT_FLOAT_EQ(Scaled({}, free, 3).Scale, 2);
  EXPECT_FLOAT_EQ(Scaled({}, free, 0.1f).Scale, 0.4f);
  EXPECT_FLOAT_EQ(Scaled({}, free, 1.26f).Scale, 1.3f);
  EXPECT_FLOAT_EQ(Scaled({}, quarters, 3).Scale, 1);
}

TEST_F(ParamEditorsTest, TheThingInHandIsMovedTurnedAndMirrored) {
  look.AllowFlipX = look.AllowRotationSteps = true;
  Organ& organ = TakeUp([](Organ&) {});
  // Grabbed off its center and moved by (-2, 0), the thing ends at (-2, 0) and not under the
  // finger.
  Drag({0.2f, 0.1f}, {-1.8f, 0.1f});
  EXPECT_EQ(organ.Position.Value(), Vec2(-2, 0));
  // The knob is pulled from above the thing to its right, about 79 degrees clockwise, which snaps
  // to one quarter turn.
  Drag({-2, 1.5f}, {-1, 0.2f});
  Click("flip x");
  EXPECT_TRUE(Same(organ.Orientation.Value(), {.FlipX = true, .QuarterTurns = 1}));
  // A mere click on the knob undoes the turn but keeps the mirroring.
  Click("knob");
  EXPECT_TRUE(Same(organ.Orientation.Value(), {.FlipX = true}));
}

TEST_F(ParamEditorsTest, OffersOnlyMatchingTools) {
  const auto tools = [this] {
    std::vector<std::string> names;
    for (const auto* button : scene->FindAllInChildren<Button>()) names.push_back(button->Name());
    return names;
  };
  TakeUp([](Organ&) {});
  EXPECT_THAT(tools(), ElementsAre("remove", "put"));
  TakeUp([](Organ& it) { it.Add<BoolParamDefinition>("loud", "", Options(EditorKind::Toggle)); });
  EXPECT_THAT(tools(), ElementsAre("settings", "remove", "put"));
  // Left open on purpose for the next thing: the buttons inside the panel would show up in the
  // names if it did not close.
  Click("settings");
  TakeUp([](Organ& it) { it.Add<Vector2ParamDefinition>("goal", R"({"x":1,"y":0})", Options(EditorKind::Point)); });
  EXPECT_THAT(tools(), ElementsAre("arrange", "shape", "remove", "put")) << "the panel has closed";
  editor.Select(nullptr, {});
  Wait(0.5f);
  EXPECT_EQ(Find<SelectionPanelView>().State().State.Value(), WindowState::Closed);
}

}  // namespace
}  // namespace ui
