// A path of points that reports its changes, such as the track of a lift. Subscribers get the list at once, then after
// each change.
//
//   PointList track(2);                      // (0, 0), (1, 0)
//   track.AddPoint();                        // continues straight ahead: (2, 0)
//   track.GetPointAtDistance(1.5f);          // (1.5, 0)
//   track.Subscribe(*this, [this](const PointList* now) { Draw(now->GetPoints()); });
#pragma once

#include <span>
#include <vector>

#include "engine/data/fields.h"
#include "engine/streams/value.h"

namespace foundation {

class PointList : public engine::Stream<const PointList*> {
 public:
  using Points = std::vector<engine::Vec2>;

  explicit PointList(int count = 0);
  explicit PointList(Points points);
  PointList(const PointList& other) : PointList(other._points) {}  // without the subscribers
  PointList& operator=(const PointList& other);
  ~PointList();

  const Points& GetPoints() const { return _points; }
  int Count() const { return static_cast<int>(_points.size()); }
  float Length() const { return _length; }
  bool IsClosed() const;  // ends where it begins
  // Measured along the path from the first point, and limited to its two ends.
  engine::Vec2 GetPointAtDistance(float distance) const;
  // Overwrites the first elements of `target` and returns how many.
  int CopyInto(std::span<engine::Vec2> target) const;
  // Compares the points, with a tolerance for rounding.
  bool operator==(const PointList& other) const { return _points == other._points; }

  // These continue by one unit in the direction of the last or first two points.
  void AddPoint();
  void AddPointAtStart();
  // Does nothing if the points are the same.
  void SetPoints(std::span<const engine::Vec2> points);
  void SetFrom(const PointList& other) { SetPoints(other._points); }

  // Files also store the length, for readers that do not compute it. The stored length is used until the first change.
  struct Saved {
    Points points;
    float length = 0;

    static auto Fields() {
      return engine::FieldList(engine::Field("points", &Saved::points), engine::Field("length", &Saved::length));
    }
  };
  struct SavedForm {
    static Saved Write(const PointList& list) { return {list._points, list._length}; }
    static void Read(const Saved& saved, PointList& list) {
      list.SetPoints(saved.points);
      list._length = saved.length;
    }
  };

 private:
  engine::ValueSource<const PointList*>& Core() const;
  void NotifyChanged();
  void RecalculateLength();

  Points _points;
  float _length = 0;
};

}  // namespace foundation
