/*
 * Collects light sources and, once per late tick at most, passes those that matter to the darkness
 * and to subscribers. Changes to sources only set a flag; the tick compares the view as well and
 * refreshes if either differs. Sources are kept as plain pointers, so each must outlive the owner
 * it was registered with.
 */
#include "world/light/runtime_material_quad.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "engine/assets/component_type.h"
#include "foundation/ticks/startup_services.h"
#include "world/light/light_source.h"

namespace world {

using engine::Darkness;

REGISTER_COMPONENT(RuntimeMaterialQuad);

void RuntimeMaterialQuad::Awake() {
  _darkness = GetObject().Add<Darkness>();
  _darkness->SetSortingOrder(SortingOrder);
  _darkness->SetColor(_dark);
  _darkness->SetLitColor(engine::Color::FromHex(0xffe6cc));
  foundation::StartupServices::LateUpdateTick().SubscribeGuarded(*this, [this] { Tick(); });
}

void RuntimeMaterialQuad::SetDark(const engine::Color& dark) {
  _dark = dark;
  // Before Awake there is no darkness yet; the stored color is applied there.
  if (_darkness) _darkness->SetColor(dark);
}

// Either side may be destroyed first.
void RuntimeMaterialQuad::Register(engine::Owner& owner, LightSource& source) {
  _sources.push_back(&source);
  source.Changes.Subscribe(owner, [self = engine::Ref(*this)] {
    if (self) self->_isDirty = true;
  });
  owner.WhenEnded([self = engine::Ref(*this), &source] {
    if (!self) return;
    std::erase(self->_sources, &source);
    self->_isDirty = true;
  });
}

void RuntimeMaterialQuad::Tick() {
  const engine::Rect view = _camera ? _camera->View() : _view;
  if (!_isDirty && Same(view, _view)) return;
  _view = view;
  // Cleared before refreshing, so that a light which a subscriber moves in response is picked up
  // by the next tick.
  _isDirty = false;
  Refresh();
}

void RuntimeMaterialQuad::Refresh() {
  const auto toMiddle = [middle = _view.Centre()](const LightSource* source) {
    return Distance(source->Position.Value(), middle);
  };
  _inView.clear();
  std::ranges::copy_if(_sources, std::back_inserter(_inView),
                       [this](const LightSource* source) { return source->Bounds().Overlaps(_view); });
  float end = std::numeric_limits<float>::infinity();  // the distance from the centre at which lights shrink to nothing
  if (_inView.size() > MaxLights) {
    // Puts the ninth nearest light at index 8 and the nearer ones before it, without sorting them.
    std::ranges::nth_element(_inView, _inView.begin() + MaxLights, {}, toMiddle);
    end = toMiddle(_inView[MaxLights]);
    _inView.resize(MaxLights);
  }
  _lights.clear();
  for (const LightSource* const source : _inView) {
    const engine::Vec2 place = source->Position.Value();
    constexpr float Rim = 2;  // over which lights shrink, so that none appears or disappears suddenly
    // If the first light left out is 16.5 away, one at 15.5 keeps half of its radius. With no
    // light left out, the infinite end gives all of them their full radius.
    _lights.push_back({place.x, place.y, 0, source->Radius.Value() * engine::Clamp01((end - toMiddle(source)) / Rim)});
  }
  _darkness->Values().SetFloat(Darkness::LightCount, static_cast<float>(_lights.size()));
  _darkness->Values().SetVectors(Darkness::Lights, _lights);
  // Published even when empty, as subscribers must learn that the last light has gone.
  _visible.Publish(_inView);
}

}  // namespace world
