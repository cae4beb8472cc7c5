// Shows the game's clock next to the device's, and where it gets its time. A tester can note the time and see later,
// even after a restart, how long ago that was.
#pragma once

#include "engine/ui/controls.h"

namespace ui {

class NetworkClockPanel final : public engine::Component {
 public:
  static constexpr const char* NotedKey = "diagnostics.time";

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(
        Field("localTime", &NetworkClockPanel::_localTime), Field("clockTime", &NetworkClockPanel::_clockTime),
        Field("onDesktop", &NetworkClockPanel::_onDesktop), Field("onMobile", &NetworkClockPanel::_onMobile),
        Field("fromDevice", &NetworkClockPanel::_fromDevice), Field("fromUptime", &NetworkClockPanel::_fromUptime),
        Field("fromServer", &NetworkClockPanel::_fromServer), Field("note", &NetworkClockPanel::_note),
        Field("read", &NetworkClockPanel::_read), Field("result", &NetworkClockPanel::_result));
  }

  void Start() override;
  void Update() override;

 private:
  void Note();
  void Read();

  engine::Ref<engine::Label> _localTime, _clockTime;
  engine::Ref<engine::GameObject> _onDesktop, _onMobile;
  engine::Ref<engine::Toggle> _fromDevice, _fromUptime, _fromServer;
  engine::Ref<engine::Button> _note, _read;
  engine::Ref<engine::Label> _result;
  float _countdown = 0;
};

}  // namespace ui
