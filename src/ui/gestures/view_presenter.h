// A long press: the player confirms something by holding a finger still. One subscriber answers the gate, which asks
// whether there is anything to hold at that point; others follow the progress.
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
  engine::Subject<PointerSample> Started, Completed;     // positions are in screen pixels

  // Each press asks the gates; releasing or dragging cancels the hold.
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
