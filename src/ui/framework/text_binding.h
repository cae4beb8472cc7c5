// Labels that show the latest text of a stream.
//
//   SubscribeToText(*this, wallet.Name, *_label);
#pragma once

#include <string>

#include "engine/streams/stream.h"
#include "engine/ui/graphic.h"

namespace ui {

inline void SubscribeToText(engine::Owner& owner, const engine::Stream<std::string>& texts,
                            engine::Ref<engine::Label> label) {
  texts.Subscribe(owner, [label](const std::string& text) {
    if (label) label->SetText(text);
  });
}

}  // namespace ui
