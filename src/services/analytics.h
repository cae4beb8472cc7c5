// Reports what players do to the analytics services. Game code creates an event and sends it:
//
//   ActionEvent("video for coins").Send();
//   LevelEventB(area.GetId()).Send();
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/container/container.h"
#include "engine/device/services.h"

namespace services {

class AnalyticsEvent {
 public:
  virtual ~AnalyticsEvent() = default;

  const std::string& Name() const { return _name; }
  const engine::TextMap& GetParameters() const { return _parameters; }
  void Send() const;

 protected:
  explicit AnalyticsEvent(std::string name, engine::TextMap parameters = {})
      : _name(std::move(name)), _parameters(std::move(parameters)) {}

 private:
  std::string _name;
  engine::TextMap _parameters;
};

struct LevelEventA final : AnalyticsEvent {  // lost; leaving during a pause sends neither event
  explicit LevelEventA(const std::string& levelId) : AnalyticsEvent("level_lost", {{"level", levelId}}) {}
};
struct LevelEventB final : AnalyticsEvent {  // completed
  explicit LevelEventB(const std::string& levelId) : AnalyticsEvent("level_completed", {{"level", levelId}}) {}
};

struct TutorialStartedEvent final : AnalyticsEvent {
  TutorialStartedEvent() : AnalyticsEvent("tutorial_started") {}
};
struct TutorialStepEvent final : AnalyticsEvent {
  explicit TutorialStepEvent(int step) : AnalyticsEvent("tutorial_step"), Step(step) {}
  int Step;
};
struct TutorialCompletedEvent final : AnalyticsEvent {
  TutorialCompletedEvent() : AnalyticsEvent("tutorial_completed") {}
};

struct ActionEvent final : AnalyticsEvent {  // a video was watched to its end; the value says what for
  explicit ActionEvent(std::string value) : AnalyticsEvent("video_watched"), Value(std::move(value)) {}
  std::string Value;
};

struct PurchaseEvent final : AnalyticsEvent {  // with real money
  PurchaseEvent(std::string transactionId, std::string productId, double price, std::string currencyCode, int quantity)
      : AnalyticsEvent("purchase"),
        TransactionId(std::move(transactionId)),
        ProductId(std::move(productId)),
        CurrencyCode(std::move(currencyCode)),
        Price(price),
        Quantity(quantity) {}
  std::string TransactionId;
  std::string ProductId;
  std::string CurrencyCode;
  double Price;
  int Quantity;
};

class AnalyticsTracker {
 public:
  virtual ~AnalyticsTracker() = default;
  virtual void Initialize() = 0;
  virtual void Track(const AnalyticsEvent& event) = 0;
};

// Passes each event to all trackers.
class AnalyticsHub final : public engine::Initializable {
 public:
  AnalyticsHub(engine::AttributionClient& attribution, engine::AnalyticsClient& kit);
  ~AnalyticsHub() override;
  AnalyticsHub(const AnalyticsHub&) = delete;

  void Initialize() override;
  static void Track(const AnalyticsEvent& event);  // without a hub the event is logged and lost

 private:
  std::vector<std::unique_ptr<AnalyticsTracker>> _trackers;
};

}  // namespace services
