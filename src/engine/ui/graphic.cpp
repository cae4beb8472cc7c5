/*
 * Draws pictures, rounded panels, text and triangle meshes through the Painter, within the area
 * and tint that the caller passes. Image switches to the sprite's units and then draws by its
 * mode. Label and MeshGraphic keep their last layout or mesh and rebuild it when what it was made
 * for has changed. The tint is applied at drawing time, so a change of color or alpha alone
 * rebuilds neither.
 */
#include "engine/ui/graphic.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/ui/canvas.h"

namespace engine {

REGISTER_COMPONENT(Image);
REGISTER_COMPONENT(Panel);
REGISTER_COMPONENT(Label);

namespace {

// The largest rectangle with the proportions of `size` that fits in `area`, centred.
Rect Fitted(const Rect& area, Vec2 size) {
  // Also keeps the divisions below from dividing by zero.
  if (size.x <= 0 || size.y <= 0) return area;
  // The tighter side decides: a size of 200 by 100 in an area of 100 by 100 gives Min(0.5, 1), so
  // the result is 100 by 50.
  const float scale = Min(area.width / size.x, area.height / size.y);
  return Rect::Around(area.Centre(), size * scale);
}

// A fan from the middle, clockwise from the top, with an edge at each corner.
void DrawRound(Painter& painter, const Sprite& sprite, const Rect& area, const Color& tint, float share) {
  const Rect uv = sprite.UvArea();
  const Pixel color = Pixel::From(tint);
  const auto vertex = [&](Vec2 place) {  // as a fraction of the area
    return Vertex{area.Low() + area.Size() * place, uv.Low() + uv.Size() * place, color};
  };
  std::vector<Vertex> vertices{vertex({0.5f, 0.5f})};
  std::vector<int> triangles;
  const auto addEdge = [&](float degrees) {
    const Vec2 way = Vec2{0, 1}.Rotated(-degrees);
    // At 0 degrees the larger part of `way` is 1 and the reach 0.5, the middle of the top side. At
    // 45 degrees it is about 0.707 and so is the reach, which lands exactly on the corner.
    const float reach = 0.5f / Max(std::abs(way.x), std::abs(way.y));  // to the rim of the square
    vertices.push_back(vertex(Vec2{0.5f, 0.5f} + way * reach));
    const int last = static_cast<int>(vertices.size()) - 1;
    // Vertex 0 is the middle and vertex 1 the first point on the rim, so the first triangle can be
    // made only when vertex 2 arrives.
    if (last > 1) triangles.insert(triangles.end(), {0, last - 1, last});
  };
  const float end = 360 * share;
  // Corners before the end are added, then the end itself. A share of 0.25 ends at 90 degrees:
  // points at 0, 45 and 90 make two triangles. A share of 1 ends at 360, which repeats the top
  // point and closes the fan.
  for (const float corner : {0.f, 45.f, 135.f, 225.f, 315.f}) {
    if (corner < end) addEdge(corner);
  }
  addEdge(end);
  painter.DrawMesh(vertices, triangles, &sprite.GetTexture());
}

}  // namespace

void Image::Draw(Painter& painter, const Rect& whole, const Color& tint) {
  if (!_sprite) return painter.Fill(whole, tint);
  // Here a unit is a pixel of the picture. Sprites use units of the world, which matters for tiles and borders.
  const float unit = _sprite->PixelsPerUnit();
  const Affine map = painter.Map();
  // The map grows by `unit` and the area shrinks by it, so the picture stays in place: at 100
  // pixels per unit, a width of 200 becomes 2.
  painter.SetMap(map * Affine::Scale({unit, unit}));
  const Rect scaled{whole.x / unit, whole.y / unit, whole.width / unit, whole.height / unit};
  DrawSprite(painter, _keepsShape ? Fitted(scaled, _sprite->Size()) : scaled, tint);
  painter.SetMap(map);
}

void Image::DrawSprite(Painter& painter, const Rect& area, const Color& tint) const {
  switch (_mode) {
    case ImageMode::Simple:
      return painter.Draw(*_sprite, area, tint);
    case ImageMode::Sliced:
      return painter.DrawSliced(*_sprite, area, tint);
    case ImageMode::Tiled:
      return painter.DrawTiled(*_sprite, area, tint);
    case ImageMode::FilledRound:
      if (_fill > 0) DrawRound(painter, *_sprite, area, tint, _fill);
      return;
    case ImageMode::FilledRight:
    case ImageMode::FilledUp: {
      // The sprite is laid out over the whole area and only clipped to the part. Drawing it into
      // the part instead would squeeze the picture as the fill changes.
      Rect part = area;
      (_mode == ImageMode::FilledRight ? part.width : part.height) *= _fill;
      painter.PushClip(part);
      painter.DrawSliced(*_sprite, area, tint);
      painter.PopClip();
    }
  }
}

void Panel::Draw(Painter& painter, const Rect& area, const Color& tint) {
  Rect place = area;
  // Only the height changes, so the bottom stays and the top comes down by _edge, the same
  // distance by which ChildShift moves the children.
  if (_isPressed) place.height -= _edge;
  DrawPanel(painter, place,
            {.color = _isLit ? Lerp(tint, Color(1, 1, 1, tint.a), 0.12f) : tint,
             .radius = _radius,
             .edge = _isPressed ? 0 : _edge,
             .shadow = _shadow,
             .shadowColor = {0, 0, 0, 0.35f * tint.a}});
}

void Label::SetText(const std::string& text) {
  if (text != _text) _text = text;
}

TextStyle Label::Style() const {
  TextStyle style{.font = _font,
                  .size = _size,
                  .minSize = _minSize,
                  .color = {1, 1, 1, 1},
                  .align = _align,
                  .place = _place,
                  .wraps = _wraps,
                  .outline = _outline,
                  .outlineColor = _outlineColor};
  if (_material) style.TakeLook(*_material);
  return style;
}

const TextLayout& Label::LayOut(std::unique_ptr<Laid>& last, Vec2 area, float pixelsPerUnit) const {
  // The style is built anew and compared on each call, so the setters need not mark the layout as
  // stale.
  const auto style = Style();
  if (!last || last->text != _text || !(last->style == style) || !Same(last->area, area) ||
      last->pixelsPerUnit != pixelsPerUnit) {
    last =
        std::make_unique<Laid>(Laid{_text, style, area, pixelsPerUnit, TextLayout(_text, style, area, pixelsPerUnit)});
  }
  return last->layout;
}

Vec2 Label::TextSize(float width) const {
  // Letters are made for whole pixels: at another scale, lines may break elsewhere.
  const auto* canvas = GetObject().FindInParents<Canvas>();
  // Measuring has its own stored layout. Sharing _drawn would make the two replace each other
  // whenever their areas differ.
  return LayOut(_measured, {width, 0}, canvas ? canvas->PixelsPerUnit() : 1).Size();
}

void Label::Draw(Painter& painter, const Rect& area, const Color& tint) {
  if (_text.empty()) return;
  // The length of the map's right axis is the horizontal scale in force, so drawing at another
  // scale makes a new layout.
  painter.Draw(LayOut(_drawn, area.Size(), painter.Map().right.Length()), area.Low(), tint);
}

void MeshGraphic::Mesh::AddQuad(const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d) {
  const int first = static_cast<int>(vertices.size());
  vertices.insert(vertices.end(), {a, b, c, d});
  // Splits the quad along the line from a to c. With four vertices already present, the indices
  // are 4, 5, 6 and 4, 6, 7.
  triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void MeshGraphic::Draw(Painter& painter, const Rect& area, const Color& tint) {
  if (_isDirty || !Same(area, _builtFor)) {
    _mesh.vertices.clear();
    _mesh.triangles.clear();
    Build(_mesh, area);
    // Noted only after Build has returned, so a Build that throws is tried again at the next Draw.
    _isDirty = false;
    _builtFor = area;
  }
  if (_mesh.triangles.empty()) return;
  // The tint goes into a copy, since multiplying it into _mesh would add up from one draw to the
  // next.
  _tinted.vertices = _mesh.vertices;
  for (auto& vertex : _tinted.vertices) vertex.color = Pixel::From(vertex.color.ToColor() * tint);
  painter.DrawMesh(_tinted.vertices, _mesh.triangles, GetTexture());
}

}  // namespace engine
