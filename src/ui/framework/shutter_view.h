// Closes over a level while something in it changes. Mechanics request this through the KeyedHandlerHost, and continue
// when both halves have met.
//
//   host.Effects.Add().Subscribe(*this, [this] { Change(); });
//   host.LoopingEffects.Publish({5, true});   // any other parameter of the animator, by its number
//
// It needs no transition: it is always there, and open.
#pragma once

#include <string>
#include <vector>

#include "app/texts/localized_text.h"
#include "engine/animation/animator.h"
#include "ui/framework/keyed_handlers.h"
#include "ui/framework/view.h"

namespace ui {

struct AnimatorParameterEntry {
  int Id = 0;
  std::string Name;

  static auto Fields() {
    return engine::FieldList(engine::Field("id", &AnimatorParameterEntry::Id),
                             engine::Field("name", &AnimatorParameterEntry::Name));
  }
};

class ShutterView final : public UiViewBase, public engine::HearsMotion {
 public:
  static constexpr int Closing = 4;  // the parameter that closes it

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(
        UiViewBase::Fields(), Field("animator", &ShutterView::_animator),
        Field("parameters", &ShutterView::_parameters), Field("firstOpenKey", &ShutterView::_firstOpenKey),
        Field("secondOpenKey", &ShutterView::_secondOpenKey), Field("closedKey", &ShutterView::_closedKey),
        Field("firstCaption", &ShutterView::_firstCaption), Field("secondCaption", &ShutterView::_secondCaption));
  }

  void Construct(KeyedHandlerHost& model);

  void Start() override;
  void OnMotionCall(const std::string& call) override;  // FirstHalfClosed, SecondHalfOpened and the like

 private:
  using Request = foundation::ZerrelPairItem<engine::Unit, engine::Unit>;
  using Caption = engine::Ref<app::LocalizedKeyText>;

  void Close(const Request& request);
  void SetParameter(int id, bool isOn);

  engine::Ref<engine::Animator> _animator;
  std::vector<AnimatorParameterEntry> _parameters;
  std::string _firstOpenKey = "shutter.openUpper", _secondOpenKey = "shutter.openLower";
  std::string _closedKey = "shutter.closed";  // empty: the captions stay
  Caption _firstCaption, _secondCaption;
  engine::Property<bool> _firstClosed, _secondClosed;
  KeyedHandlerHost* _model = nullptr;
};

}  // namespace ui
