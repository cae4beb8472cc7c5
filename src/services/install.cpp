/*
 * Fills a container with bindings: first the clients that Outside holds, then the services that
 * use them. The caller adds the game's own types, such as the wallet, and starts the container
 * afterwards, as GameRun does.
 */
#include "services/install.h"

#include "app/requests.h"
#include "app/saved/wallet_service.h"
#include "engine/device/outside.h"
#include "foundation/amounts/amount_defaults.h"
#include "services/analytics.h"
#include "services/analytics_service.h"
#include "services/connectivity_probe.h"
#include "services/notification_scheduler.h"
#include "services/offer_service.h"
#include "services/purchase_service.h"
#include "services/shortfall_offer.h"

namespace services {

void InstallServices(engine::Container& container) {
  auto& outside = engine::Outside::Get();
  container.Bind<engine::AttributionClient>().From(outside.attribution);
  container.Bind<engine::AnalyticsClient>().From(outside.analytics);
  container.Bind<engine::NotificationCentre>().From(outside.notifications);
  container.Bind<engine::StoreClient>().From(outside.store);
  container.Bind<engine::Pinger>().From(outside.pinger);

  // Events reach the hub through a static function and not through the container, so nothing need
  // ever ask for it. NonLazy has it created all the same.
  container.Bind<AnalyticsHub>().NonLazy();
  container.Bind<AnalyticsService>().NonLazy();
  container.Bind<ConnectivityProbe>().NonLazy();
  container.Bind<NotificationScheduler>().As<app::Reminders>().NonLazy();
  container.Bind<PurchaseService>().NonLazy();
  // The config is dereferenced right here, so its asset must be available before this function is
  // called.
  container.Bind<OfferConfig>().From(*OfferConfig::Instance());
  container.Bind<OfferService>().NonLazy();
  // Without NonLazy, it is created only when something asks for it.
  container.Bind<ShortfallOffer>();
}

}  // namespace services
