/*
 * Keeps track of whether the last press was a touch or came from keys or mouse, and HandsSwitch
 * shows one of its two objects accordingly.
 */
#include "ui/gestures/player_hands.h"

#include "engine/assets/component_type.h"
#include "engine/device/device.h"
#include "engine/input/input.h"

namespace ui {

using namespace engine;

REGISTER_SYSTEM(PlayerHands, Services);
REGISTER_COMPONENT(HandsSwitch);

PlayerHands::PlayerHands() : HaveKeys(!Device::Get().IsMobilePlatform()) {}

void PlayerHands::ReadInput() {
  const Input& input = Input::Get();
  // Frames without a press keep the last answer.
  if (input.IsAnythingPressed()) HaveKeys.Set(input.Touches().empty());
}

void HandsSwitch::Awake() {
  PlayerHands::Get().HaveKeys.Subscribe(*this, [this](bool haveKeys) {
    _forFingers->SetActive(!haveKeys);
    _forKeys->SetActive(haveKeys);
  });
}

}  // namespace ui
