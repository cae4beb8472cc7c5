// Places the controls of a screen in rows and columns, and distributes the remaining space.
//
//   layout.Begin(key, {0, 0, 300, 100});             // a column
//   layout.BeginGroup(true);                         // a row in it
//   const Rect name = layout.Place({{60, 20}});
//   const Rect field = layout.Place({{100, 36}, true});   // gets what is left of the row
//   layout.EndGroup();
//   layout.End();
//
// The remaining space is known only after everything has been placed, so it is taken from the last pass: a screen that
// changes is right one frame later. The origin is the top left.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/base/vec.h"

namespace engine {

class GuiLayout {
 public:
  static constexpr float RowGap = 8, ColumnGap = 4;  // between two controls

  struct Item {
    Vec2 size;  // that it needs
    bool growsX = false, growsY = false;
  };

  void BeginPass();

  void Begin(std::uint64_t key, const Rect& area);  // the key is the same in every pass
  Vec2 End();                                       // the size that its content needed

  void BeginGroup(bool isRow);
  void EndGroup();

  Rect Place(const Item& item);
  void Space(float length);
  void FlexibleSpace();  // shares the space that no control takes

  Vec2 Room() const;  // available to the next control

 private:
  struct Measure {
    Vec2 size;  // of the items that do not grow
    int growing = 0, flexible = 0;
    bool growsAcross = false;

    Item AsItem(bool isRow) const;
  };
  struct Group {
    std::uint64_t key;
    bool isRow;
    Rect area;
    Measure last, now;
    float next = 0;  // along the group
    bool needsGap = false;
    int groups = 0;

    float Gap() const { return !needsGap ? 0 : isRow ? RowGap : ColumnGap; }
  };

  Group Make(std::uint64_t key, bool isRow, const Rect& area) const;
  Rect Allot(const Item& item);
  void Count(const Item& item, float allotted);

  std::vector<Group> _groups;
  std::unordered_map<std::uint64_t, Measure> _last, _now;
};

}  // namespace engine
