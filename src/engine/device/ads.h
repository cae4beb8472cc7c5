// Advertisements: one rewarded video, and full-screen ads to show between screens.
#pragma once

#include <memory>
#include <string>

#include "engine/streams/subject.h"

namespace engine {

struct AdReward {
  std::string type;
  double amount = 0;
};

// All events arrive on the main thread. Reward and close come together, before the next update.
class Ad {
 public:
  virtual ~Ad() = default;

  Subject<Unit> loaded;
  Subject<std::string> failedToLoad;  // with the reason
  Subject<Unit> opening;
  Subject<Unit> started;       // only videos
  Subject<AdReward> rewarded;  // only videos
  Subject<Unit> closed;

  virtual void Load(const std::string& unitId, bool isForChildren) = 0;
  virtual bool IsLoaded() const = 0;
  virtual void Show() = 0;
  virtual std::string AdapterName() const = 0;  // of the network that the ad came from
};

class AdClient {
 public:
  virtual ~AdClient() = default;

  virtual void Configure(const std::string& applicationId) = 0;
  virtual void PauseInBackground(bool isPausing) = 0;
  virtual Ad& RewardedVideo() = 0;
  virtual std::unique_ptr<Ad> CreateInterstitial() = 0;
};

}  // namespace engine
