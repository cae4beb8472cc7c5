// The dark of a level, and the lamps that open it. It lies over the world from the moment in which the first lamp asks
// for its registry.
//
//   container.Bind<RuntimeMaterialQuad>().OnlyAs<LightRegistry>();
#pragma once

#include "engine/container/resolver.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/darkness.h"
#include "engine/streams/subject.h"
#include "world/light/light_registry.h"

namespace world {

class RuntimeMaterialQuad final : public engine::Component, public LightRegistry {
 public:
  static constexpr int MaxLights = 8;  // that shine at a time; those nearest to the middle of the view
  static constexpr int SortingOrder = 185;

  void Construct(engine::Named<engine::Camera, "World"> camera) { _camera = *camera; }
  void Awake() override;

  void Register(engine::Owner& owner, LightSource& source) override;
  const engine::Stream<std::vector<LightSource*>>& VisibleSources() const override { return _guardedVisible; }
  void SetDark(const engine::Color& dark) override;

 private:
  void Tick();
  void Refresh();

  engine::Ref<engine::Camera> _camera;
  engine::Ref<engine::Darkness> _darkness;
  // Dark enough for lamps, and still no guesswork. Not too blue, or earth is no longer brown.
  engine::Color _dark = engine::Color::FromHex(0x8088b0);
  std::vector<LightSource*> _sources;
  engine::Rect _view;  // as last seen
  bool _isDirty = true;
  std::vector<LightSource*> _inView;  // these two belong to Refresh and keep their memory
  std::vector<engine::Vec4> _lights;

  engine::Subject<std::vector<LightSource*>> _visible;
  // One listener that fails does not keep the others in the dark.
  const engine::Stream<std::vector<LightSource*>> _guardedVisible{_visible.Guarded()};
};

}  // namespace world
