// A long press: what the player confirms by holding a finger still. Whoever knows whether something can be held there
// answers the gate; the others follow the progress.
//
//   auto hold = ZerrelExtensions::FromComponent<ViewPresenter>(*this);   // shared by all on this object
//   hold->Gates.Subscribe(*this, [this](auto gate) { gate.Publish(HasSomethingAt(gate.GetRequest().position)); });
//   hold->Completed.Subscribe(*this, [this](const PointerSample& at) { Open(at.position); });
//   hold->Enabled.Set(true);
#pragma once

#include "engine/streams/property.h"
#include "foundation/models/zerrel_pair_map.h"
#include "ui/gestures/pointer_events.h"

namespace ui {

class ViewPresenter final : public foundation::ZerrelCompositeOf<ViewPresenter> {
 public:
  engine::Property<bool> Enabled;
  foundation::ZerrelPairMap<PointerSample, bool> Gates;  // true: the hold may begin
  engine::Property<float> Progress;                      // from a little below 0 to 1, in 0.75 s
  engine::Subject<PointerSample> Started, Completed;     // places are pixels of the screen

  // Each press asks to be held; its end or a drag calls it off.
  void Bind(const TouchInputEvents& touches);

 private:
  void Begin(const PointerSample& request);
  void Advance(const PointerSample& request);
  void Stop();

  float _heldFor = 0;
  engine::Scope _waiting{*this};  // for gates
  engine::Scope _running{*this};
};

}  // namespace ui
