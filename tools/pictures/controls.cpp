// The touch controls. The stick is old iron, and transparent, so that it does not hide the level.
#include "picture.h"

namespace pictures {
namespace {

const Picture stick("controls/stick", {264, 264}, [](Brush& b) {
  const Shape plate = Circle(b.Middle(), 128);
  b.Fill(plate, Night.WithAlpha(0.5f));
  b.Solid(plate.Rim(10), Slate, {.round = 6, .shine = Mist});
  b.Fill(Circle(b.Middle(), 30), Deep.WithAlpha(0.6f));
  b.Fill(Circle(b.Middle(), 30).Rim(4), Stone.WithAlpha(0.7f));
});

const Picture arrow("controls/arrow", {72, 60}, [](Brush& b) {
  b.Solid(Polygon({{16, 16}, {36, 42}, {56, 16}, {36, 22}}, 7), Lamp, {.round = 7});
});

const Picture ring("controls/ring", {144, 144},
                   [](Brush& b) { b.Solid(Circle(b.Middle(), 68).Rim(15), Lamp, {.round = 7}); });
const Picture track("controls/ring_track", {144, 144},
                    [](Brush& b) { b.Fill(Circle(b.Middle(), 69).Rim(17), Night.WithAlpha(0.6f)); });

// The tail of a speech bubble.
const Picture tail("controls/speech_tail", {40, 44},
                   [](Brush& b) { b.Fill(Polygon({{5, 11}, {38, 9}, {38, 35}}, 3), Cream); });

}  // namespace
}  // namespace pictures
