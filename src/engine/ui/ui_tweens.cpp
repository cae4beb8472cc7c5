/*
 * Builds tweens from a getter and a setter, so each step of a move goes through SetPosition and
 * also updates the rectangles below.
 */
#include "engine/ui/ui_tweens.h"

namespace engine {

Tween& MoveTo(RectTransform& r, Vec2 position, float seconds) {
  return TweenTo<Vec2>(r, [&r] { return r.Position(); }, [&r](Vec2 p) { r.SetPosition(p); }, position, seconds);
}

Tween& ColorTo(Graphic& g, const Color& color, float seconds) {
  return TweenTo<Color>(g, [&g] { return g.GetColor(); }, [&g](Color c) { g.SetColor(c); }, color, seconds);
}

}  // namespace engine
