// Stand-ins for the smaller services, which record their calls. Secret keys are left out.
#pragma once

#include <functional>

#include "engine/device/services.h"

namespace engine {

class FakeAttribution final : public AttributionClient {
 public:
  explicit FakeAttribution(std::vector<std::string>& calls) : _calls(calls) {}
  void Configure(const std::string& developerKey, const std::string& applicationId) override;
  void TrackLaunch() override;
  void Track(const std::string& event, const TextMap& parameters) override;

 private:
  std::vector<std::string>& _calls;
};

class FakeAnalytics final : public AnalyticsClient {
 public:
  explicit FakeAnalytics(std::vector<std::string>& calls) : _calls(calls) {}
  PushHandlers push;  // as enabled; call these to simulate the server

  void EnableLog() override;
  void Initialize(const std::string& applicationKey, const std::string& secretKey) override;
  void Track(const std::string& event, const TextMap& parameters) override;
  void TrackPayment(const std::string& paymentId, float price, const std::string& item,
                    const std::string& currency) override;
  void TrackTutorial(int step) override;
  void EnablePush(int option, PushHandlers handlers) override;

 private:
  std::vector<std::string>& _calls;
};

class FakeFileSharing final : public FileSharing {
 public:
  explicit FakeFileSharing(std::vector<std::string>& calls) : _calls(calls) {}
  void Share(const std::vector<std::string>& paths, const std::string& subject, const std::string& text) override;

 private:
  std::vector<std::string>& _calls;
};

class FakeAddressOpener final : public AddressOpener {
 public:
  explicit FakeAddressOpener(std::vector<std::string>& calls) : _calls(calls) {}
  std::function<void(const std::string&)> browser;  // set by programs with a window

  void Open(const std::string& address) override;

 private:
  std::vector<std::string>& _calls;
};

class FakeHaptics final : public HapticEngine {
 public:
  explicit FakeHaptics(std::vector<std::string>& calls) : _calls(calls) {}
  void Select() override;
  void Notify(int kind) override;
  void Impact(int style) override;
  void Vibrate() override;

 private:
  std::vector<std::string>& _calls;
};

// Answers in the next frame, as long as the device is online.
class FakePinger final : public Pinger {
 public:
  std::function<std::unique_ptr<Ping>(const std::string& address)> network;  // a real ping, in a program with a window
  int milliseconds = 20;
  std::unique_ptr<Ping> Start(const std::string& address) override;
};

}  // namespace engine
