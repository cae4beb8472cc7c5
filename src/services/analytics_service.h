// Starts the analytics kit for this platform and passes on the messages that its server pushes to the device.
//
//   analytics.PushReceived.Subscribe(*this, [this](const std::string& message) { ... });
#pragma once

#include <string>
#include <utility>

#include "engine/device/services.h"
#include "engine/objects/component.h"
#include "engine/streams/subject.h"

namespace services {

class AnalyticsService final : public engine::Component {
 public:
  engine::Subject<std::string> PushRegistered;  // with the device's token
  engine::Subject<std::string> PushFailed;      // with the reason
  engine::Subject<std::string> PushReceived;
  engine::Subject<std::pair<std::string, std::string>> PushOpened;  // the message, and the button that was pressed

  void Construct(engine::AnalyticsClient& kit) { _kit = &kit; }
  void Start() override;

 private:
  engine::AnalyticsClient* _kit = nullptr;
};

}  // namespace services
