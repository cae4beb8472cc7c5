/*
 * Decides once, in Start(), whether the button's object is active, but reads the address again at
 * each click, so the current setting is opened.
 */
#include "app/views/link_button.h"

#include "app/app_settings.h"
#include "engine/assets/component_type.h"
#include "engine/device/outside.h"
#include "engine/ui/controls.h"

namespace app {

using namespace engine;

void LinkButton::Start() {
  GetObject().SetActive(!AppSettings::GetLinks().Website.empty());
  Get<Button>().Clicked().Subscribe(*this, [] { Outside::Get().addresses.Open(AppSettings::GetLinks().Website); });
}

REGISTER_COMPONENT(LinkButton);

}  // namespace app
