/*
 * Plays through the life of an ad: Load decides in the next frame whether there is one, Show uses
 * it up and asks the player a question, and the answer publishes the events. Each Show therefore
 * needs a successful Load before it. Calls are recorded even when they have no effect.
 */
#include "engine/device/fake_ads.h"

#include <fmt/format.h>

#include "engine/streams/timer.h"

namespace engine {

void FakeAd::Load(const std::string& unitId, bool isForChildren) {
  _ads.calls.push_back(fmt::format("ads: load \"{}\"{}", unitId, isForChildren ? " for children" : ""));
  _isLoaded = false;
  // Drops the result of an earlier Load that is still pending, so two loads in one frame publish
  // one result.
  _loading.Clear();
  NextFrame().Subscribe(_loading, [this] {
    _isLoaded = _ads.hasAds;
    if (_isLoaded) {
      loaded.Publish();
    } else {
      failedToLoad.Publish("there are no ads");
    }
  });
}

void FakeAd::Show() {
  _ads.calls.push_back(_isVideo ? "ads: show video" : "ads: show interstitial");
  if (!std::exchange(_isLoaded, false)) return;
  if (_ads.secondsToShow <= 0) return Appear();
  Timer(RealSeconds(_ads.secondsToShow)).Subscribe(_life, [this] { Appear(); });
}

void FakeAd::Appear() {
  if (_isVideo) {
    _ads.questions.Ask(_life, {.text = "A video plays. Watch it to the end?",
                               .answers = {"watched", "closed"},
                               .then = [this](int answer) { Watch(answer == 0); },
                               .holdsGame = true});
  } else {
    _ads.questions.Ask(_life, {.text = "An advertisement covers the screen.",
                               .answers = {"closed"},
                               .then = [this](int) { Watch(false); },
                               .holdsGame = true});
  }
}

void FakeAd::Watch(bool isRewarded) {
  // Nothing is published while the question is open; the answer sends everything at once, with the
  // reward before the close.
  opening.Publish();
  if (_isVideo) started.Publish();
  if (isRewarded) rewarded.Publish(_ads.reward);
  closed.Publish();
}

void FakeAds::Configure(const std::string& applicationId) {
  calls.push_back(fmt::format("ads: configure \"{}\"", applicationId));
}

void FakeAds::PauseInBackground(bool isPausing) {
  calls.push_back(fmt::format("ads: {} in the background", isPausing ? "pause" : "resume"));
}

}  // namespace engine
