// Base of all windows and panels. A view needs a Canvas on its object; a WindowTransition on the same object lets it
// open and close. docs/windows.md shows how to make one.
//
//   class ShopWindow final : public UiViewBase {
//    public:
//     void Construct(ShopRequest& shop) {
//       shop.Open.Subscribe(*this, [this] { State().OpenCommand.Execute(); });
//     }
//   };
//   REGISTER_COMPONENT(ShopWindow);  // in its .cpp file
#pragma once

#include "app/sound/sound_output.h"
#include "engine/container/resolver.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "ui/framework/view_state.h"

namespace ui {

class UiViewBase : public engine::Component {
 public:
  using ConstructFirst = engine::Classes<UiViewBase>;

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(
        Field("layer", &UiViewBase::_layer, engine::SavedAs<engine::ByName>), Field("settings", &UiViewBase::_settings),
        Field("disableDefaultSounds", &UiViewBase::_disablesDefaultSounds), Field("openSound", &UiViewBase::_openSound),
        Field("closeSound", &UiViewBase::_closeSound), Field("closeButton", &UiViewBase::_closeButton));
  }

  void Construct(app::IAudioOutput* sounds);

  UiViewState& State() { return _state; }
  engine::Canvas& GetCanvas() const { return Get<engine::Canvas>(); }

 protected:
  engine::Button& CloseButton() const { return *_closeButton; }
  void PlaySound(app::WindowSound kind, engine::Ref<engine::AudioClip> clip = nullptr) const;

 private:
  WindowLayer _layer = WindowLayer::Controls;
  WindowSettings _settings{true, true};
  bool _disablesDefaultSounds = false;  // when it opens and closes
  engine::Ref<engine::AudioClip> _openSound, _closeSound;
  engine::Ref<engine::Button> _closeButton;  // may be absent

  UiViewState _state;
  app::IAudioOutput* _sounds = nullptr;
};

}  // namespace ui
