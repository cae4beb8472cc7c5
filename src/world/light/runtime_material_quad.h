// The darkness of a level, and the lamps that light it up. It covers the world as soon as the first lamp asks for its
// registry.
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
  static constexpr int MaxLights = 8;  // at a time; the ones nearest to the centre of the view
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
  // Dark enough for lamps to matter, but light enough to see the way. Not too blue, or earth no longer looks brown.
  engine::Color _dark = engine::Color::FromHex(0x8088b0);
  std::vector<LightSource*> _sources;
  engine::Rect _view;  // as last seen
  bool _isDirty = true;
  std::vector<LightSource*> _inView;  // these two are used only by Refresh, and keep their memory
  std::vector<engine::Vec4> _lights;

  engine::Subject<std::vector<LightSource*>> _visible;
  // A subscriber that throws does not affect the others.
  const engine::Stream<std::vector<LightSource*>> _guardedVisible{_visible.Guarded()};
};

}  // namespace world
