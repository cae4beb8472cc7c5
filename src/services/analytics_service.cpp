/*
 * Sets up the analytics client when the component starts: the log first, then the keys, then push
 * messages, whose callbacks are turned into the component's subjects. Construct must have supplied
 * the client by then, as Start uses it unchecked.
 */
#include "services/analytics_service.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "services/analytics_settings.h"

namespace services {

REGISTER_COMPONENT(AnalyticsService);

void AnalyticsService::Start() {
  constexpr int OwnPlatform = 1;  // in the kit's numbers
  const auto settings = AnalyticsSettings::Instance();
  if (settings->IsLogEnabled) _kit->EnableLog();

  // The first entry with platform 1 wins. If there is none, this Initialize is skipped, but push
  // can still be enabled below.
  const auto own = std::ranges::find(settings->Credentials, OwnPlatform, &AnalyticsCredentials::Platform);
  if (own != settings->Credentials.end()) _kit->Initialize(own->ApplicationKey, own->SecretKey);

  if (!settings->IsPushEnabled) return;
  _kit->EnablePush(settings->PushOption,
                   {.registered = [this](const std::string& token) { PushRegistered.Publish(token); },
                    .failed = [this](const std::string& reason) { PushFailed.Publish(reason); },
                    .received = [this](const std::string& message) { PushReceived.Publish(message); },
                    .opened = [this](const std::string& message,
                                     const std::string& button) { PushOpened.Publish({message, button}); }});
}

}  // namespace services
