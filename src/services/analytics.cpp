/*
 * Turns game events into calls on two outside clients, one for attribution and one for the
 * analytics kit. Send leads to the static Track, which finds the current hub through a file-wide
 * pointer and hands the event to the trackers in the order they were added. A tracker picks the
 * form of its call by the event's dynamic type and falls back to name and parameters. Initialize
 * sets the pointer, so it has to run before the first event.
 */
#include "services/analytics.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "services/analytics_settings.h"

namespace services {
namespace {

// Not owned. The hub's destructor clears it, so it does not dangle after the hub has ended.
AnalyticsHub* hub = nullptr;

// An ActionEvent keeps its value in a field and gives its base no parameters, so the map is built
// here: ActionEvent("offer") becomes value=offer.
engine::TextMap ParametersOf(const AnalyticsEvent& event) {
  if (const auto* action = dynamic_cast<const ActionEvent*>(&event)) return {{"value", action->Value}};
  return event.GetParameters();
}

// Tracks which advertisements bring players who pay or stay.
class AttributionTracker final : public AnalyticsTracker {
 public:
  explicit AttributionTracker(engine::AttributionClient& client) : _client(client) {}

  void Initialize() override {
    const auto settings = AnalyticsSettings::Instance();
    _client.Configure(settings->AttributionKey, settings->AttributionApplicationId);
    _client.TrackLaunch();
  }

  void Track(const AnalyticsEvent& event) override {
    // A purchase also keeps its data in fields; GetParameters() would be empty for it.
    if (const auto* purchase = dynamic_cast<const PurchaseEvent*>(&event)) {
      _client.Track(event.Name(), {{"currency", purchase->CurrencyCode},
                                   {"price", engine::ToText(purchase->Price)},
                                   {"quantity", engine::ToText(purchase->Quantity)}});
    } else {
      _client.Track(event.Name(), ParametersOf(event));
    }
  }

 private:
  engine::AttributionClient& _client;
};

class AnalyticsKitTracker final : public AnalyticsTracker {
 public:
  explicit AnalyticsKitTracker(engine::AnalyticsClient& client) : _client(client) {}

  void Initialize() override {
    const auto settings = AnalyticsSettings::Instance();
    _client.Initialize(settings->ApplicationKey, settings->SecretKey);
  }

  void Track(const AnalyticsEvent& event) override {
    constexpr int Started = -1, Completed = -2;  // the kit's codes for the start and end of a tutorial
    if (const auto* purchase = dynamic_cast<const PurchaseEvent*>(&event)) {
      _client.TrackPayment(purchase->TransactionId, static_cast<float>(purchase->Price), purchase->ProductId,
                           purchase->CurrencyCode);
    } else if (dynamic_cast<const TutorialStartedEvent*>(&event)) {
      _client.TrackTutorial(Started);
    } else if (const auto* step = dynamic_cast<const TutorialStepEvent*>(&event)) {
      // The step goes through the same argument as the two codes above, so a step of -1 or -2
      // would read as the start or the end.
      _client.TrackTutorial(step->Step);
    } else if (dynamic_cast<const TutorialCompletedEvent*>(&event)) {
      _client.TrackTutorial(Completed);
    } else {
      _client.Track(event.Name(), ParametersOf(event));
    }
  }

 private:
  engine::AnalyticsClient& _client;
};

}  // namespace

void AnalyticsEvent::Send() const { AnalyticsHub::Track(*this); }

AnalyticsHub::AnalyticsHub(engine::AttributionClient& attribution, engine::AnalyticsClient& kit) {
  _trackers.push_back(std::make_unique<AttributionTracker>(attribution));
  _trackers.push_back(std::make_unique<AnalyticsKitTracker>(kit));
}

AnalyticsHub::~AnalyticsHub() {
  // Another hub may have taken over the pointer in its own Initialize; the end of this one must
  // not unregister it.
  if (hub == this) hub = nullptr;
}

void AnalyticsHub::Initialize() {
  hub = this;
  for (const auto& tracker : _trackers) tracker->Initialize();
}

void AnalyticsHub::Track(const AnalyticsEvent& event) {
  if (!hub) return engine::Log::Warning("event \"{}\": there is no AnalyticsHub to report it", event.Name());
  for (const auto& tracker : hub->_trackers) {
    // The try is inside the loop, so a tracker that throws neither keeps the event from the next
    // tracker nor disturbs the sender.
    try {
      tracker->Track(event);
    } catch (...) {
      engine::Log::Exception(std::current_exception(), "counting \"" + event.Name() + "\"");
    }
  }
}

}  // namespace services
