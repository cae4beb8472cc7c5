/*
 * Arranges child rectangles in columns, rows or grids, and limits the width of single rectangles.
 * Enabled groups are listed in the UiSystem; ArrangeAll sorts the groups it is given and calls
 * Arrange, which picks the children that take part and passes them to the group's own Place.
 * Nested groups affect each other only through the sizes stored in their rectangles, so the order
 * of the calls matters.
 */
#include "engine/ui/layout.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/ui/ui_system.h"

namespace engine {

REGISTER_COMPONENT(LayoutElement);
REGISTER_COMPONENT(LinearLayout);
REGISTER_COMPONENT(GridLayout);
REGISTER_COMPONENT(WidthLimit);

void LayoutGroup::OnEnable() { GetSystem<UiSystem>().layouts.push_back(this); }
void LayoutGroup::OnDisable() { std::erase(GetSystem<UiSystem>().layouts, this); }

void LayoutGroup::Arrange() {
  std::vector<RectTransform*> children;
  for (auto* child : GetTransform().Children()) {
    // Children skipped here take no room, so those after them close the gap.
    if (!child->GetObject().IsActive() || child->GetObject().IsDoomed()) continue;
    auto* rect = child->Find<RectTransform>();
    const auto* element = child->Find<LayoutElement>();
    if (rect && !(element && element->IsIgnored())) children.push_back(rect);
  }
  Place(children);
}

Vec2 LayoutGroup::WantedSize(const RectTransform& child) {
  const auto* graphic = child.Find<Graphic>();
  const Vec2 own = graphic ? graphic->PreferredSize() : Vec2();
  // The graphic's size counts only if both sides are set, while a LayoutElement replaces each side
  // separately: a rectangle of 80 by 40 with an element size of (0, 60) gives 80 by 60.
  Vec2 size = own.x > 0 && own.y > 0 ? own : child.FullSize();
  if (const auto* element = child.Find<LayoutElement>()) {
    if (element->Size().x > 0) size.x = element->Size().x;
    if (element->Size().y > 0) size.y = element->Size().y;
  }
  return size;
}

void LinearLayout::Place(const std::vector<RectTransform*>& children) {
  const bool isDown = _way == LayoutWay::Down;
  const Vec2 all = GetRect().FullSize();
  const Vec2 inner = all - Vec2{_padding.left + _padding.right, _padding.top + _padding.bottom};
  std::vector<Vec2> sizes;
  // One spacing is added in advance because the loop takes one off per child, though there is one
  // gap fewer. With 300 inside, a spacing of 10 and three children of 80, 310 - 270 leaves 40.
  float room = (isDown ? inner.y : inner.x) + _spacing;  // less than 0: the texts become narrower
  for (const auto* child : children) {
    const Vec2 size = sizes.emplace_back(SizeOf(*child, inner, children.size()));
    room -= (isDown ? size.y : size.x) + _spacing;
  }
  // The group will take the length of its content, so there is nothing to share out before the
  // first child and no text to narrow.
  if (_fitsContent) room = 0;
  float place = (isDown ? _padding.top : _padding.left) + Max(room, 0.f) * _start;  // from the top or left edge
  for (std::size_t i = 0; i < children.size(); ++i) {
    auto* child = children[i];
    Vec2 size = sizes[i];
    const auto* element = child->Find<LayoutElement>();
    if (room < 0 && element && element->FitsText()) (isDown ? size.y : size.x) += room;
    // This is the child's lower left corner, measured from the group's upper left, so y is
    // negative: at place 10, a child 40 high has its corner at -50.
    const Vec2 corner = isDown ? Vec2{_padding.left + (inner.x - size.x) * _align, -place - size.y}
                               : Vec2{place, -_padding.top - inner.y + (inner.y - size.y) * _align};
    child->SetAnchor({0, 1});
    if (!Same(child->Size(), size)) child->SetSize(size);
    // The position is that of the pivot. For a corner at (8, -50), a size of 100 by 40 and a pivot
    // in the middle, it is (58, -30).
    child->SetPosition(corner + size * child->Pivot());
    place += (isDown ? size.y : size.x) + _spacing;
  }
  if (!_fitsContent) return;
  // The loop leaves one spacing too many after the last child. Two children of 40 with a spacing
  // of 10 and paddings of 8 end at 108, and the length is 108 - 10 + 8 = 106.
  const float length = place - (children.empty() ? 0 : _spacing) + (isDown ? _padding.bottom : _padding.right);
  GetRect().SetFullSize(isDown ? Vec2{all.x, length} : Vec2{length, all.y});
}

Vec2 LinearLayout::SizeOf(const RectTransform& child, Vec2 inner, std::size_t count) const {
  const bool isDown = _way == LayoutWay::Down;
  Vec2 size = WantedSize(child);
  if (_stretches) (isDown ? size.x : size.y) = isDown ? inner.x : inner.y;
  if (_shares) {
    // Three children in 320 with a spacing of 10 get (320 - 20) / 3 = 100 each.
    const float gaps = _spacing * static_cast<float>(count - 1);
    (isDown ? size.y : size.x) = ((isDown ? inner.y : inner.x) - gaps) / static_cast<float>(count);
  }
  const auto* element = child.Find<LayoutElement>();
  // Done last, because in a column the height of the text depends on the width settled above. The
  // element's size is now an upper limit, and 0 means none.
  if (element && element->FitsText()) {
    const float most = isDown ? element->Size().y : element->Size().x;
    const Vec2 text = child.Get<Label>().TextSize(isDown ? size.x : most);
    // Rounded up: slightly less than the text needs would wrap its last word.
    const float length = std::ceil(isDown ? text.y : text.x);
    (isDown ? size.y : size.x) = most > 0 ? Min(length, most) : length;
  }
  return size;
}

void GridLayout::Place(const std::vector<RectTransform*>& children) {
  const Vec2 all = GetRect().FullSize();
  const int count = static_cast<int>(children.size());
  // With one more spacing, each column counts as a cell plus a spacing: 320 wide with cells of 96
  // and a spacing of 12 gives 332 / 108, so 3 columns.
  const float width = all.x - _padding.left - _padding.right + _spacing;
  int columns = Clamp(FloorToInt(width / (_cell.x + _spacing)), 1, _maxColumns);
  // Fewer children than would fit get fewer, wider cells. The inner Max keeps one column when
  // there are no children, as the code below divides by the count.
  if (_shares) columns = Clamp(columns, 1, Max(1, count));
  const Vec2 cell{_shares ? width / static_cast<float>(columns) - _spacing : _cell.x, _cell.y};
  const Vec2 step = cell + Vec2{_spacing, _spacing};
  for (int i = 0; i < count; ++i) {
    auto& child = *children[static_cast<std::size_t>(i)];
    // `i / columns * columns` is the index of the row's first child. With 5 children in 3 columns
    // the second row starts at 3 and lacks 1, so it moves right by half a step.
    const int missing = _shares ? Max(0, columns - (count - i / columns * columns)) : 0;  // in this row
    const Vec2 corner{_padding.left + (static_cast<float>(i % columns) + static_cast<float>(missing) / 2) * step.x,
                      -_padding.top - static_cast<float>(i / columns) * step.y - cell.y};
    child.SetAnchor({0, 1}).SetSize(cell).SetPosition(corner + cell * child.Pivot());
  }
  if (!_fitsContent) return;
  // Division rounded up: 5 children in 3 columns make 2 rows. Without children the rows are 0, and
  // the Max below keeps the spacing from making the height too small.
  const auto rows = static_cast<float>((count + columns - 1) / columns);
  GetRect().SetFullSize({all.x, _padding.top + _padding.bottom + Max(0.f, rows * step.y - _spacing)});
}

void WidthLimit::Place(const std::vector<RectTransform*>&) {
  auto& rect = GetRect();
  const Vec2 size = rect.FullSize();
  const float room = rect.Parent() ? rect.Parent()->FullSize().x - 2 * _margin : size.x;
  if (_scales) {
    const float scale = size.x > room ? room / size.x : 1;
    return GetTransform().SetLocalScale({scale, scale});
  }
  // The first width is remembered so that the rectangle can widen again: made at 600, it shrinks
  // to 400 when there is room for 400 and returns to 600 when there is room for 800.
  if (_made == 0) _made = size.x;
  if (!Same(size.x, Min(_made, room))) rect.SetFullSize({Min(_made, room), size.y});
}

void ArrangeAll(std::vector<LayoutGroup*> groups) {
  const auto depth = [](const LayoutGroup* group) {
    int steps = 0;
    for (auto* t = &group->GetTransform(); t; t = t->Parent()) ++steps;
    // Negative, so that the deepest groups sort first. Groups of equal depth keep their order.
    return -steps;
  };
  std::ranges::stable_sort(groups, {}, depth);
  for (int pass = 0; pass < 2; ++pass) {
    for (auto* group : groups) {
      // Caught for each group, so that one that fails does not stop the rest.
      try {
        group->Arrange();
      } catch (...) {
        group->ReportOnce("layout");
      }
    }
  }
}

}  // namespace engine
