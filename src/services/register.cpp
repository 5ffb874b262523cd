/*
 * Adds the service component classes to the world's class registry: the diagnostics and analytics
 * classes in one call, then the ad managers and the ad formats they work with in two more.
 */
#include "services/register.h"

#include "services/ads_manager.h"
#include "services/diagnostics.h"
#include "services/frame_rate_monitor.h"
#include "services/iron_source.h"
#include "services/multi_analytics.h"

namespace App {

void RegisterServices(Engine::World& world) {
  world.Classes.Add<Vis::FrameMeasure, SmartlookManager, ZoomDataCollector, MultiAnalyticsManager>();

  using namespace Kelvar::Adverts;
  using namespace IronSourceAds;
  world.Classes.Add<PriorityAdsManager, SingleAdsManager, IronSourceAdverts, IronSourceBannerAds>();
  world.Classes.Add<IronSourceInterstitialAds, IronSourceRewardedVideoAds, IronSourceOfferWallAds>();
}

}  // namespace App
