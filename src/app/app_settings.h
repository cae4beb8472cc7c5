// Settings that can be changed without rebuilding the program: content/config/AppSettings.json.
//
//   Outside::Get().addresses.Open(AppSettings::GetLinks().Website);
#pragma once

#include <map>
#include <string>
#include <vector>

#include "app/texts/language.h"
#include "engine/base/dictionary_extensions.h"
#include "foundation/catalogs/single_asset.h"

namespace app {

struct LinksSettings {
  std::string Website;
  std::string Terms;  // terms of use, which players must accept

  static auto Fields() {
    return engine::FieldList(engine::Field("website", &LinksSettings::Website),
                             engine::Field("terms", &LinksSettings::Terms));
  }
};

struct AdUnitSettings {
  std::string ApplicationId;
  std::string RewardedUnitId;
  std::map<std::string, std::string> InterstitialUnitIds;  // by placement

  static auto Fields() {
    return engine::FieldList(engine::Field("applicationId", &AdUnitSettings::ApplicationId),
                             engine::Field("rewardedUnitId", &AdUnitSettings::RewardedUnitId),
                             engine::Field("interstitialUnitIds", &AdUnitSettings::InterstitialUnitIds));
  }
  std::string GetInterstitialUnitId(const std::string& placement) const {  // empty if there is none
    return engine::DictionaryExtensions::GetValueOrDefault(InterstitialUnitIds, placement, "");
  }
};
struct AdsSettings {
  AdUnitSettings Units;
  bool IsForChildren = false;

  static auto Fields() {
    return engine::FieldList(engine::Field("units", &AdsSettings::Units),
                             engine::Field("isForChildren", &AdsSettings::IsForChildren));
  }
};

// The lowest level that is logged: 0 everything, 2 infos, 3 warnings, 4 errors, 5 exceptions, above that nothing.
struct LogSettings {
  int DefaultLevel = 4;
  std::map<std::string, int> Levels;  // by tag

  static auto Fields() {
    return engine::FieldList(engine::Field("defaultLevel", &LogSettings::DefaultLevel),
                             engine::Field("levels", &LogSettings::Levels));
  }
};

struct LocalizationSettings {
  Language DefaultLanguage = Language::English;  // has every text
  std::string PreferenceKey = "language";        // where the player's choice is stored

  static auto Fields() {
    return engine::FieldList(
        engine::Field("defaultLanguage", &LocalizationSettings::DefaultLanguage, engine::SavedAs<engine::ByName>),
        engine::Field("preferenceKey", &LocalizationSettings::PreferenceKey));
  }
};

// The address to ping to see whether the network can be reached, and how often, in seconds.
struct PingSettings {
  std::string Address;
  int InitialDelay = 2;
  int OnlineInterval = 120;
  int DegradedInterval = 5;
  int FailureLimit = 1;

  static auto Fields() {
    return engine::FieldList(engine::Field("address", &PingSettings::Address),
                             engine::Field("initialDelay", &PingSettings::InitialDelay),
                             engine::Field("onlineInterval", &PingSettings::OnlineInterval),
                             engine::Field("degradedInterval", &PingSettings::DegradedInterval),
                             engine::Field("failureLimit", &PingSettings::FailureLimit));
  }
};

// The servers to ask for the time: first all addresses of the host, then some of the fallbacks.
struct TimeServerSettings {
  std::string Host;
  std::vector<std::string> FallbackAddresses;
  int Port = 123;

  static auto Fields() {
    return engine::FieldList(engine::Field("host", &TimeServerSettings::Host),
                             engine::Field("fallbackAddresses", &TimeServerSettings::FallbackAddresses),
                             engine::Field("port", &TimeServerSettings::Port));
  }
};

class AppSettings final : public foundation::SingleAsset<AppSettings> {
 public:
  static const LinksSettings& GetLinks() { return Instance()->Links; }
  static const AdsSettings& GetAdsSettings() { return Instance()->Ads; }
  static const LogSettings& GetLogSettings() { return Instance()->Log; }
  static const LocalizationSettings& GetLocalizationSettings() { return Instance()->Localization; }
  static const PingSettings& GetPingSettings() { return Instance()->Ping; }
  static const TimeServerSettings& GetTimeServers() { return Instance()->TimeServers; }

  static auto Fields() {
    return engine::FieldList(
        engine::Field("links", &AppSettings::Links), engine::Field("ads", &AppSettings::Ads),
        engine::Field("log", &AppSettings::Log), engine::Field("localization", &AppSettings::Localization),
        engine::Field("ping", &AppSettings::Ping), engine::Field("timeServers", &AppSettings::TimeServers));
  }

  LinksSettings Links;
  AdsSettings Ads;
  LogSettings Log;
  LocalizationSettings Localization;
  PingSettings Ping;
  TimeServerSettings TimeServers;
};

}  // namespace app
