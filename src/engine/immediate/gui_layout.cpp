/*
 * Computes the rectangles of controls with a stack of nested rows and columns. Allot derives a
 * rectangle in the innermost group, and Count adds the item's own size to that group's measure and
 * moves its position on; Place does both at once, whereas a group is counted when it ends. End
 * files the measure under the group's key, and BeginPass turns this pass's measures into the last
 * ones, from which the space to share is taken. Groups must be closed in reverse order.
 */
#include "engine/immediate/gui_layout.h"

#include <utility>

namespace engine {
namespace {

// Rows run along x and columns along y: {60, 20} is 60 along in a row, but 20 in a column.
float Along(bool isRow, Vec2 size) { return isRow ? size.x : size.y; }
float Across(bool isRow, Vec2 size) { return isRow ? size.y : size.x; }
Vec2 Sized(bool isRow, float along, float across) { return isRow ? Vec2{along, across} : Vec2{across, along}; }

}  // namespace

// A group grows in its parent if something in it does.
GuiLayout::Item GuiLayout::Measure::AsItem(bool isRow) const {
  const bool growsAlong = growing > 0 || flexible > 0;
  return {size, isRow ? growsAlong : growsAcross, isRow ? growsAcross : growsAlong};
}

void GuiLayout::BeginPass() {
  _groups.clear();
  _last = std::exchange(_now, {});
}

GuiLayout::Group GuiLayout::Make(std::uint64_t key, bool isRow, const Rect& area) const {
  const auto last = _last.find(key);
  return {key, isRow, area, last == _last.end() ? Measure() : last->second, {}, 0, false, 0};
}

void GuiLayout::Begin(std::uint64_t key, const Rect& area) { _groups.push_back(Make(key, false, area)); }

Vec2 GuiLayout::End() {
  const Group group = _groups.back();
  _groups.pop_back();
  _now[group.key] = group.now;
  return group.now.size;
}

void GuiLayout::BeginGroup(bool isRow) {
  Group& parent = _groups.back();
  // The key depends on the number of groups before this one in the parent, so inserting a group
  // gives the later ones another group's measure for one pass.
  const std::uint64_t key = parent.key * 1000003 + static_cast<std::uint64_t>(++parent.groups);
  Group group = Make(key, isRow, {});
  const bool isNew = !_last.contains(key);
  Item item = group.last.AsItem(isRow);
  // Without a measure, a group in a row would be 0 wide in its first pass, so it gets the
  // remaining width.
  if (isNew && parent.isRow) item.size.x = Room().x;
  group.area = Allot(item);
  _groups.push_back(group);
}

void GuiLayout::EndGroup() {
  const Group group = _groups.back();
  End();
  Item item = group.now.AsItem(group.isRow);
  // The area came from the last measure; if the content has grown since, the larger size keeps the
  // next item from overlapping it.
  Count(item, Max(Along(_groups.back().isRow, group.area.Size()), Along(_groups.back().isRow, item.size)));
}

Vec2 GuiLayout::Room() const {
  const Group& group = _groups.back();
  const float along = Max(Along(group.isRow, group.area.Size()) - group.next - group.Gap(), 0.f);
  return Sized(group.isRow, along, Across(group.isRow, group.area.Size()));
}

Rect GuiLayout::Place(const Item& item) {
  const Rect place = Allot(item);
  Count(item, Along(_groups.back().isRow, place.Size()));
  return place;
}

Rect GuiLayout::Allot(const Item& item) {
  const Group& group = _groups.back();
  const bool isRow = group.isRow;
  float along = isRow ? Min(item.size.x, Room().x) : item.size.y;
  if (isRow ? item.growsX : item.growsY) {
    // In a row of 300 with items of 60 and 100 and a gap of 8, the last size is 168; if only the
    // second item grows, it gets 100 + 132 = 232.
    const float left = Along(isRow, group.area.Size()) - Along(isRow, group.last.size);
    along += Max(left, 0.f) / static_cast<float>(Max(group.last.growing, 1));
  }
  // Items of a column are as wide as its area. Items of a row are centred vertically, unless they grow.
  const float room = Across(isRow, group.area.Size());
  const float across = !isRow || item.growsY ? Max(room, isRow ? item.size.y : 0.f) : item.size.y;
  const float start = group.next + group.Gap();
  const Vec2 corner = group.area.Low() + Sized(isRow, start, isRow ? Max(room - across, 0.f) / 2 : 0);
  const Vec2 size = Sized(isRow, along, across);
  return {Round(corner.x), Round(corner.y), Round(size.x), Round(size.y)};
}

void GuiLayout::Count(const Item& item, float allotted) {
  Group& group = _groups.back();
  const bool isRow = group.isRow;
  const float gap = group.Gap();
  // Adds the needed size, not the allotted one: with 232 instead of 100, nothing would seem left
  // in the next pass, and the item would shrink back.
  group.now.size = Sized(isRow, Along(isRow, group.now.size) + gap + Along(isRow, item.size),
                         Max(Across(isRow, group.now.size), Across(isRow, item.size)));
  if (isRow ? item.growsX : item.growsY) ++group.now.growing;
  if (isRow ? item.growsY : item.growsX) group.now.growsAcross = true;
  group.next += gap + allotted;
  group.needsGap = true;
}

void GuiLayout::Space(float length) {
  Group& group = _groups.back();
  group.now.size += Sized(group.isRow, length, 0);
  group.next += length;
  group.needsGap = false;
}

void GuiLayout::FlexibleSpace() {
  Group& group = _groups.back();
  ++group.now.flexible;
  group.needsGap = false;
  // Growing items take the whole rest themselves; a count of 0, as in the first pass, must not
  // become a divisor.
  if (group.last.growing > 0 || group.last.flexible == 0) return;
  const float left = Along(group.isRow, group.area.Size()) - Along(group.isRow, group.last.size);
  group.next += Max(left, 0.f) / static_cast<float>(group.last.flexible);
}

}  // namespace engine
