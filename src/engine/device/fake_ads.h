// Simulated ads: they load in the next frame, and a question stands in for watching.
#pragma once

#include <vector>

#include "engine/device/ads.h"
#include "engine/device/questions.h"

namespace engine {

class FakeAds;

class FakeAd final : public Ad {
 public:
  FakeAd(FakeAds& ads, bool isVideo) : _ads(ads), _isVideo(isVideo) {}
  // Ends the waiting frame, timer and question callbacks, which hold `this`, before the members
  // go.
  ~FakeAd() override { _life.End(); }

  void Load(const std::string& unitId, bool isForChildren) override;
  bool IsLoaded() const override { return _isLoaded; }
  void Show() override;
  std::string AdapterName() const override { return "stand-in"; }

 private:
  void Appear();
  void Watch(bool isRewarded);

  FakeAds& _ads;
  bool _isVideo;
  bool _isLoaded = false;
  Owner _life;
  // Nested in _life so that a new Load can clear its own callback without dropping the timer or
  // question of a Show. Declared after _life, which it needs when constructed.
  Scope _loading{_life};
};

class FakeAds final : public AdClient {
 public:
  FakeAds(Questions& questions, std::vector<std::string>& calls) : questions(questions), calls(calls) {}

  bool hasAds = true;       // otherwise loading fails
  float secondsToShow = 0;  // until one appears
  AdReward reward{"coins", 1};

  void Configure(const std::string& applicationId) override;
  void PauseInBackground(bool isPausing) override;
  Ad& RewardedVideo() override { return _video; }
  // The ad keeps a reference to this object, which must outlive it.
  std::unique_ptr<Ad> CreateInterstitial() override { return std::make_unique<FakeAd>(*this, false); }

  Questions& questions;
  std::vector<std::string>& calls;

 private:
  // Receives *this before construction ends, which works because the constructor of FakeAd only
  // stores the reference.
  FakeAd _video{*this, true};
};

}  // namespace engine
