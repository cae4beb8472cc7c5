// The smaller outside services.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {

using TextMap = std::map<std::string, std::string>;

// Finds out which advertisement brought a player.
class AttributionClient {
 public:
  virtual ~AttributionClient() = default;
  virtual void Configure(const std::string& developerKey, const std::string& applicationId) = 0;
  virtual void TrackLaunch() = 0;
  virtual void Track(const std::string& event, const TextMap& parameters) = 0;
};

struct PushHandlers {
  std::function<void(const std::string& token)> registered;
  std::function<void(const std::string& reason)> failed;
  std::function<void(const std::string& message)> received;
  std::function<void(const std::string& message, const std::string& button)> opened;
};

// Records what players do.
class AnalyticsClient {
 public:
  virtual ~AnalyticsClient() = default;
  virtual void EnableLog() = 0;
  virtual void Initialize(const std::string& applicationKey, const std::string& secretKey) = 0;
  virtual void Track(const std::string& event, const TextMap& parameters) = 0;
  virtual void TrackPayment(const std::string& paymentId, float price, const std::string& item,
                            const std::string& currency) = 0;
  virtual void TrackTutorial(int step) = 0;
  virtual void EnablePush(int option, PushHandlers handlers) = 0;
};

// The system's way to share files with other programs and people.
class FileSharing {
 public:
  virtual ~FileSharing() = default;
  virtual void Share(const std::vector<std::string>& paths, const std::string& subject, const std::string& text) = 0;
};

class AddressOpener {
 public:
  virtual ~AddressOpener() = default;
  virtual void Open(const std::string& address) = 0;  // in a browser
};

class HapticEngine {
 public:
  virtual ~HapticEngine() = default;
  virtual void Select() = 0;
  virtual void Notify(int kind) = 0;   // 0 success, 1 warning, 2 error
  virtual void Impact(int style) = 0;  // 0 light, 1 medium, 2 heavy
  virtual void Vibrate() = 0;          // every device can do this
};

// A pending echo request, cancelled when destroyed.
class Ping {
 public:
  virtual ~Ping() = default;
  virtual bool IsDone() const = 0;
  virtual int Milliseconds() const = 0;  // at least 1 once done
};
class Pinger {
 public:
  virtual ~Pinger() = default;
  virtual std::unique_ptr<Ping> Start(const std::string& address) = 0;
};

}  // namespace engine
