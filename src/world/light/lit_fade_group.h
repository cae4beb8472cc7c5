// Things that are visible only in the light: they fade in when a light comes near, and out when it has gone. On a
// mechanism, this begins only when the level starts, so that level authors always see them.
#pragma once

#include <vector>

#include "engine/graphics/sprite_renderer.h"
#include "engine/streams/property.h"
#include "engine/tween/tween.h"

namespace world {

class LightRegistry;
class LightSource;

class LitFadeGroup final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using L = LitFadeGroup;
    return engine::FieldList(Field("anchor", &L::_anchor), Field("renderers", &L::_renderers),
                             Field("objects", &L::_objects));
  }

  void Construct(LightRegistry& registry);

 private:
  bool IsNearAny(const std::vector<LightSource*>& sources) const;
  void Show();
  void Hide();
  engine::Tween& FadeTo(float alpha);
  void SetAlpha(float alpha);
  void SetActiveAll(bool isActive);

  engine::Ref<engine::Transform> _anchor;  // what the light must reach; itself by default
  std::vector<engine::Ref<engine::SpriteRenderer>> _renderers;
  std::vector<engine::Ref<engine::GameObject>> _objects;  // deactivated in the dark
  engine::Ref<engine::Tween> _tween;
  float _alpha = 1;
  engine::Property<bool> _isLit, _isShown;
};

}  // namespace world
