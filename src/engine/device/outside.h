// Stand-ins for all services outside the program: ads, the store, notifications and others. Each implements its
// interface as far as possible locally. `calls` records the calls that they receive, and `questions` holds the
// decisions that they wait for.
//
//   Outside& outside = Outside::Get();
//   outside.ads.RewardedVideo().Show();
//   outside.questions.Answer("watched");  // a panel does the same
//   EXPECT_THAT(outside.calls, Contains("haptics: success"));
//
// Users depend on the interface: `StoreClient& store`.
#pragma once

#include <string>
#include <vector>

#include "engine/device/fake_ads.h"
#include "engine/device/fake_notifications.h"
#include "engine/device/fake_services.h"
#include "engine/device/fake_store.h"
#include "engine/device/questions.h"
#include "engine/objects/system.h"

namespace engine {

class Outside final : public System {
 public:
  static Outside& Get() { return GetSystem<Outside>(); }

  Questions questions;
  std::vector<std::string> calls;
  bool isUnattended = false;  // questions get their first answer in the next frame

  FakeAds ads{questions, calls};
  FakeStore store{questions, calls};
  FakeNotifications notifications{calls};
  FakeAttribution attribution{calls};
  FakeAnalytics analytics{calls};
  FakeFileSharing sharing{calls};
  FakeAddressOpener addresses{calls};
  FakeHaptics haptics{calls};
  FakePinger pinger;

  void ReadInput() override {
    if (isUnattended) questions.AnswerAll();
  }
};

}  // namespace engine
