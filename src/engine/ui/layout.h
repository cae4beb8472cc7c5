// Groups that arrange the rectangles of their children, once a frame after all updates.
//
//   auto& list = window.Add<LinearLayout>();
//   list.SetSpacing(12);
//   list.SetFitsContent(true);
#pragma once

#include <vector>

#include "engine/ui/graphic.h"

namespace engine {

// The size of a child in a layout, and whether groups ignore it.
class LayoutElement final : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("size", &LayoutElement::_size), Field("fitsText", &LayoutElement::_fitsText),
                     Field("isIgnored", &LayoutElement::_isIgnored));
  }

  Vec2 Size() const { return _size; }  // a side of 0 is left to the child
  void SetSize(Vec2 size) { _size = size; }
  // Fits the height, in a column, or the width, in a row, to the text of the Label on the same object, up to `size`.
  bool FitsText() const { return _fitsText; }
  void SetFitsText(bool fitsText) { _fitsText = fitsText; }
  bool IsIgnored() const { return _isIgnored; }
  void SetIgnored(bool isIgnored) { _isIgnored = isIgnored; }

 private:
  Vec2 _size;
  bool _fitsText = false;
  bool _isIgnored = false;
};

struct Padding {
  float left = 0, right = 0, top = 0, bottom = 0;

  static auto Fields() {
    return FieldList(Field("left", &Padding::left), Field("right", &Padding::right), Field("top", &Padding::top),
                     Field("bottom", &Padding::bottom));
  }
};

class LayoutGroup : public Component {
 public:
  void OnEnable() override;
  void OnDisable() override;
  void Arrange();
  RectTransform& GetRect() const { return Get<RectTransform>(); }

 protected:
  virtual void Place(const std::vector<RectTransform*>& children) = 0;  // active ones that are not ignored
  static Vec2 WantedSize(const RectTransform& child);
};

enum class LayoutWay { Down, Right };
constexpr auto NamesOf(LayoutWay) {
  return std::to_array<EnumName<LayoutWay>>({{LayoutWay::Down, "down"}, {LayoutWay::Right, "right"}});
}

// Places children one after another, from the top or from the left.
class LinearLayout final : public LayoutGroup {
 public:
  static auto Fields() {
    return FieldList(Field("way", &LinearLayout::_way, SavedAs<ByName>), Field("spacing", &LinearLayout::_spacing),
                     Field("padding", &LinearLayout::_padding), Field("align", &LinearLayout::_align),
                     Field("start", &LinearLayout::_start), Field("stretches", &LinearLayout::_stretches),
                     Field("shares", &LinearLayout::_shares), Field("fitsContent", &LinearLayout::_fitsContent));
  }

  void SetWay(LayoutWay way) { _way = way; }
  void SetSpacing(float spacing) { _spacing = spacing; }
  void SetPadding(const Padding& padding) { _padding = padding; }
  void SetAlign(float share) { _align = share; }                         // across: 0 left or bottom, 1 right or top
  void SetStretches(bool stretches) { _stretches = stretches; }          // children fill the other direction
  void SetShares(bool shares) { _shares = shares; }                      // children divide its length equally
  void SetFitsContent(bool fitsContent) { _fitsContent = fitsContent; }  // takes the length that its children need

 protected:
  void Place(const std::vector<RectTransform*>& children) override;

 private:
  Vec2 SizeOf(const RectTransform& child, Vec2 inner, std::size_t count) const;

  LayoutWay _way = LayoutWay::Down;
  float _spacing = 0;
  Padding _padding;
  float _align = 0.5f, _start = 0;
  bool _stretches = false;
  bool _shares = false;
  bool _fitsContent = false;
};

// Rows of equal cells from the upper left, as many in a row as fit. With SetShares, cells widen to fill the row and the
// last row is centred: a row on a wide screen becomes a column on a narrow one.
class GridLayout final : public LayoutGroup {
 public:
  static auto Fields() {
    return FieldList(Field("cell", &GridLayout::_cell), Field("spacing", &GridLayout::_spacing),
                     Field("padding", &GridLayout::_padding), Field("shares", &GridLayout::_shares),
                     Field("fitsContent", &GridLayout::_fitsContent), Field("maxColumns", &GridLayout::_maxColumns));
  }

  void SetCell(Vec2 size, float spacing) { _cell = size, _spacing = spacing; }
  void SetShares(bool shares) { _shares = shares; }
  void SetPadding(const Padding& padding) { _padding = padding; }
  void SetFitsContent(bool fitsContent) { _fitsContent = fitsContent; }

 protected:
  void Place(const std::vector<RectTransform*>& children) override;

 private:
  Vec2 _cell{96, 96};
  float _spacing = 12;
  Padding _padding;
  bool _shares = false;
  bool _fitsContent = false;
  int _maxColumns = 1000;
};

// Keeps its rectangle at its original width, or narrower if the parent has less room. With "scales" it scales the
// rectangle down instead, for bars that are as wide as their content.
class WidthLimit final : public LayoutGroup {
 public:
  static auto Fields() {
    return FieldList(Field("margin", &WidthLimit::_margin), Field("scales", &WidthLimit::_scales));
  }

 protected:
  void Place(const std::vector<RectTransform*>& children) override;

 private:
  float _margin = 16;
  bool _scales = false;
  float _made = 0;
};

// Inner groups first, and twice: the size that an outer group sets can change what an inner one needs.
void ArrangeAll(std::vector<LayoutGroup*> groups);

}  // namespace engine
