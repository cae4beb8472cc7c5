/*
 * Draws a strip of repeating pattern between two mirrored sides, and fits it to an area chosen in
 * the editor. The object turns area and orientation into the scale and position of its root, and
 * passes the renderer the inverse of the width. The renderer multiplies by its stretched width
 * again, so pattern and sides keep their size however wide the area is.
 */
#include "gameplay/mechanics/shader_strip_object.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/streams/combine.h"
#include "foundation/params/param_json.h"
#include "gameplay/mechanics/area_mechanic.h"

namespace gameplay {

using engine::Rect;
using engine::Vec2;
using foundation::LockedSidesKey;
using foundation::MaxKey;
using foundation::MinKey;
using foundation::ParamWriter;
using foundation::StepKey;

REGISTER_COMPONENT(StripRenderer);
REGISTER_COMPONENT(ShaderStripObject);

// --- How it looks

Rect StripRenderer::Bounds() const {
  // The position is the middle of the top edge, so the rectangle extends downwards from it. The
  // scale may be negative when the object is flipped, hence the absolute values.
  const Vec2 top = GetTransform().Position().XY(), scale = GetTransform().LossyScale();
  const Vec2 size{std::abs(scale.x), std::abs(scale.y)};
  return {top.x - size.x / 2, top.y - size.y, size.x, size.y};
}

void StripRenderer::Draw(engine::Painter& painter) {
  const Rect strip = Bounds();
  // For a strip 4 units wide, Apply stores 1 / 4, and 4 * 0.25 gives tiles 1 unit wide.
  const float width = strip.width * Values().GetFloat(InverseWidth), height = _pattern->Size().y;
  if (width <= 0) return;  // not set up yet
  const float moved = static_cast<float>(std::fmod(engine::Clock::GameTime() * _speed / height, 1.0));
  // The sum can reach beyond 1, so it is wrapped again. With speed 1, height 2 and time 5, moved
  // is 0.5; a phase of 0.75 makes 1.25, which wraps to 0.25, a shift of 0.5 units.
  const float shift = std::fmod(moved + Values().GetFloat(Phase), 1.f) * height;

  const engine::Color tint = Values().Has(Tint) ? Values().GetColor(Tint) : engine::Color();

  painter.PushClip(strip);
  // The first row starts below the strip by the shift, and the clip cuts off what hangs over. When
  // the shift wraps from a full height to 0, each row stands where the one below it was, so no
  // jump is seen.
  for (float y = strip.y - shift; y < strip.High().y; y += height) {
    for (float x = strip.x; x < strip.High().x; x += width) painter.Draw(*_pattern, {x, y, width, height}, tint);
  }
  const float side = strip.width * Values().GetFloat(ScaledWidth);
  painter.Draw(*_side, {strip.x, strip.y, side, strip.height}, tint);
  // Mirrors x about the centre of the strip: for one from 1 to 5, x becomes 6 - x, and the side
  // drawn at the left edge lands at the right one.
  painter.SetMap(painter.Map() * engine::Affine::Scale({-1, 1}, {2 * strip.Centre().x, 0}));
  painter.Draw(*_side, {strip.x, strip.y, side, strip.height}, tint);
  painter.PopClip();
}

// --- The object in the level

void ShaderStripObject::OnInitialized() {
  constexpr int LeftAndTop = 1 + 8;  // it grows away from where it stands
  _renderer->Values().SetFloat(StripRenderer::Phase, engine::Random::Value());

  foundation::ParamSet spec{foundation::EditorKind::Rect};
  ParamWriter::SetFloat(spec, MinKey, 1);
  ParamWriter::SetFloat(spec, MaxKey, 10);
  ParamWriter::SetFloat(spec, StepKey, 0.25f);
  ParamWriter::SetInt(spec, LockedSidesKey, LeftAndTop);
  _area = &AddParamDefinition<foundation::RectParamDefinition>(
      "area", foundation::JsonSafe::Serialize(Rect{-0.5f, -2.5f, 1, 3}), std::move(spec));
  // Either value changing fits the strip anew, and the occupied cells are worked out again because
  // they depend on the area.
  engine::CombineLatest(_area->Value, Orientation)
      .Subscribe(*this, [this](const Rect& area, const foundation::TileOrientation& orientation) {
        Apply(orientation.FlipX, area);
        UpdateOccupiedCells();
      });
}

void ShaderStripObject::Apply(bool isFlipped, const Rect& area) {
  constexpr float MinSide = 0.1f, MaxSide = 100;  // files may contain anything
  // The lower limit also keeps the divisions by size.x below away from zero.
  const Vec2 size{engine::Clamp(area.width, MinSide, MaxSide), engine::Clamp(area.height, MinSide, MaxSide)};
  ScaleRoot().SetLocalScale({isFlipped ? -size.x : size.x, size.y});
  // The root belongs at the middle of the top edge. The default area, from -0.5, -2.5 with size 1
  // by 3, puts it at 0, 0.5.
  ScaleRoot().SetLocalPosition(Vec2(area.x + area.width / 2, area.y + area.height));
  _renderer->Values().SetFloat(StripRenderer::ScaledWidth, _widthFactor / size.x);
  _renderer->Values().SetFloat(StripRenderer::InverseWidth, 1 / size.x);
}

void ShaderStripObject::AddOccupiedCells(Cells& cells) const {
  AddAnchorCell(cells);
  // The area is null until OnInitialized has declared it; until then only the anchor cell counts.
  if (_area) AddNearCells(cells, _area->Value.Value(), WorldPosition().Value().XY());
}

}  // namespace gameplay
