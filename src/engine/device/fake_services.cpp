/*
 * Turns calls to services into lines of text in a list that belongs to the caller, which shows
 * what was sent and in which order. Two services go further if given a function: an opened address
 * is passed on to `browser`, and a ping is made by `network`. Without the latter, the ping is
 * simulated from the frame count and the online state of the device.
 */
#include "engine/device/fake_services.h"

#include <fmt/format.h>

#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "engine/device/device.h"

namespace engine {
namespace {

std::string Describe(const std::string& event, const TextMap& parameters) {
  std::string text = event;
  // An event "win" with level=3 becomes "win level=3"; without parameters only the event remains.
  for (const auto& [key, value] : parameters) text += fmt::format(" {}={}", key, value);
  return text;
}

}  // namespace

void FakeAttribution::Configure(const std::string&, const std::string& applicationId) {
  _calls.push_back("attribution: configure " + applicationId);
}
void FakeAttribution::TrackLaunch() { _calls.push_back("attribution: launch"); }
void FakeAttribution::Track(const std::string& event, const TextMap& parameters) {
  _calls.push_back("attribution: " + Describe(event, parameters));
}

void FakeAnalytics::EnableLog() { _calls.push_back("analytics: enable log"); }
void FakeAnalytics::Initialize(const std::string&, const std::string&) { _calls.push_back("analytics: initialize"); }
void FakeAnalytics::Track(const std::string& event, const TextMap& parameters) {
  _calls.push_back("analytics: " + Describe(event, parameters));
}
void FakeAnalytics::TrackPayment(const std::string& paymentId, float price, const std::string& item,
                                 const std::string& currency) {
  // The currency goes before the item here, the other way round than in the parameters.
  _calls.push_back(fmt::format("analytics: payment {} of {} {} for {}", paymentId, ToText(price), currency, item));
}
void FakeAnalytics::TrackTutorial(int step) { _calls.push_back(fmt::format("analytics: tutorial {}", step)); }
void FakeAnalytics::EnablePush(int option, PushHandlers handlers) {
  _calls.push_back(fmt::format("analytics: enable push {}", option));
  // Replaces the handlers of an earlier call.
  push = std::move(handlers);
}

void FakeFileSharing::Share(const std::vector<std::string>& paths, const std::string& subject,
                            const std::string& text) {
  _calls.push_back(fmt::format("sharing: {} \"{}\" \"{}\"", fmt::join(paths, ", "), subject, text));
}

void FakeAddressOpener::Open(const std::string& address) {
  _calls.push_back("open: " + address);
  // An empty std::function would throw when called.
  if (browser) browser(address);
}

void FakeHaptics::Select() { _calls.push_back("haptics: selection"); }
void FakeHaptics::Notify(int kind) { _calls.push_back(fmt::format("haptics: notification {}", kind)); }
void FakeHaptics::Impact(int style) { _calls.push_back(fmt::format("haptics: impact {}", style)); }
void FakeHaptics::Vibrate() { _calls.push_back("haptics: vibration"); }

std::unique_ptr<Ping> FakePinger::Start(const std::string& address) {
  if (network) return network(address);
  struct Echo final : Ping {
    explicit Echo(int t) : time(t) {}
    // Started in frame 10, it is done from frame 11, but only while online: the state is asked
    // anew each time, so going offline makes it unfinished again.
    bool IsDone() const override { return Device::Get().isOnline.Value() && Clock::FrameCount() > startedAt; }
    int Milliseconds() const override { return time; }
    int time;
    std::int64_t startedAt = Clock::FrameCount();
  };
  return std::make_unique<Echo>(milliseconds);
}

}  // namespace engine
