// Hides its object while the camera shows too small or too large a part of the world.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/streams/stream.h"

namespace foundation {

class ViewSizeGate : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("hideBelow", &ViewSizeGate::_hidesBelow),
                             Field("hideAbove", &ViewSizeGate::_hidesAbove), Field("minSize", &ViewSizeGate::_minSize),
                             Field("maxSize", &ViewSizeGate::_maxSize));
  }

  void Bind(const engine::Stream<engine::Rect>& views);

 private:
  void KeepSizesInOrder();

  // The object is hidden if both sides of the view are below the minimum, or both are above the maximum.
  bool _hidesBelow = false;
  bool _hidesAbove = false;
  int _minSize = 5;
  int _maxSize = 40;
};

}  // namespace foundation
