// Opens a window when the Button of the same object is clicked.
#pragma once

#include <string>

#include "engine/objects/component.h"
#include "engine/streams/task.h"
#include "ui/framework/window_model.h"

namespace ui {

class OpenWindowButton final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("window", &OpenWindowButton::_window)); }

  void Construct(WindowModel& windows) { _windows = &windows; }
  void Awake() override;

 private:
  engine::Task<> OpenAsync();

  std::string _window;  // the name of its class
  WindowModel* _windows = nullptr;
};

}  // namespace ui
