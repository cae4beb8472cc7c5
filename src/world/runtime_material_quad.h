// The dark of a level, and the lamps that open it. It covers all that lies behind the windows from the moment in which
// the first lamp asks for its registry.
//
//   container.Bind<RuntimeMaterialQuad>().OnlyAs<LightRegistry>();
#pragma once

#include <array>

#include "engine/container/resolver.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/shape_renderers.h"
#include "engine/streams/subject.h"
#include "world/light_registry.h"

namespace world {

class RuntimeMaterialQuad final : public engine::Owner, public LightRegistry {
 public:
  static constexpr int MostLights = 8;  // that are seen at a time; those registered first count
  static constexpr int SortingOrder = 185;

  explicit RuntimeMaterialQuad(engine::Named<engine::Camera, "World"> camera);
  ~RuntimeMaterialQuad() override { End(); }

  void Register(engine::Owner& owner, LightSource& source) override;
  const engine::Stream<std::vector<LightSource*>>& VisibleSources() const override { return _guardedVisible; }

 private:
  void Tick();
  void Refresh();

  engine::Ref<engine::Camera> _camera;
  engine::Ref<engine::Darkness> _darkness;
  std::vector<LightSource*> _sources;
  engine::Rect _view;
  bool _isDirty = true;

  engine::Subject<std::vector<LightSource*>> _visible;
  // One listener that fails does not keep the others in the dark.
  const engine::Stream<std::vector<LightSource*>> _guardedVisible{_visible.Guarded()};
};

}  // namespace world
