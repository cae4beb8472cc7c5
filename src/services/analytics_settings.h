// The game's credentials for the analytics services: content/config/AnalyticsSettings.json. Builds for players come
// with a file of their own that has the real keys.
#pragma once

#include <string>
#include <vector>

#include "foundation/catalogs/single_asset.h"

namespace services {

struct AnalyticsCredentials {
  int Platform = 0;
  std::string ApplicationKey;
  std::string SecretKey;

  static auto Fields() {
    return engine::FieldList(engine::Field("platform", &AnalyticsCredentials::Platform),
                             engine::Field("applicationKey", &AnalyticsCredentials::ApplicationKey),
                             engine::Field("secretKey", &AnalyticsCredentials::SecretKey));
  }
};

class AnalyticsSettings final : public foundation::SingleAsset<AnalyticsSettings> {
 public:
  std::string AttributionKey;  // of the developer
  std::string AttributionApplicationId;
  std::string ApplicationKey;
  std::string SecretKey;
  std::vector<AnalyticsCredentials> Credentials;  // for platforms with keys of their own
  bool IsLogEnabled = false;
  bool IsPushEnabled = false;
  int PushOption = 0;

  static auto Fields() {
    return engine::FieldList(engine::Field("attributionKey", &AnalyticsSettings::AttributionKey),
                             engine::Field("attributionApplicationId", &AnalyticsSettings::AttributionApplicationId),
                             engine::Field("applicationKey", &AnalyticsSettings::ApplicationKey),
                             engine::Field("secretKey", &AnalyticsSettings::SecretKey),
                             engine::Field("credentials", &AnalyticsSettings::Credentials),
                             engine::Field("isLogEnabled", &AnalyticsSettings::IsLogEnabled),
                             engine::Field("isPushEnabled", &AnalyticsSettings::IsPushEnabled),
                             engine::Field("pushOption", &AnalyticsSettings::PushOption));
  }
};

}  // namespace services
