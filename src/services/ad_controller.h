#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/fields.h"
#include "base/ref.h"
#include "engine/core/object.h"
#include "services/service_timeout.h"
#include "ui_common/watch_ad_button.h"

namespace App {
namespace Ads {

enum class Format { REWARDED_VIDEO, INTERSTITIAL };
enum class ShowResult { Failed, Skipped, Finished };
using Callback = std::function<void(ShowResult)>;

// Where advertisements are shown: RV_ those that the player asks for and gets something for, INT_ those between
// screens.
enum class AdPlaces {
  RV_PveChest,
  INT_LastChestClick,
  INT_EndlessMode,
  RV_ArenaChestSpeedUp,
  RV_ChangeOpponent,
  RV_BeatThemUp,
  RV_ShopFreeCoins,
  RV_ShopFreeGems,
  RV_ShopFreeCard,
  RV_ShopFreeChest,
  RV_ShopDoubleReward,
};
ENUM_NAMES(Format, REWARDED_VIDEO, INTERSTITIAL)
ENUM_NAMES(AdPlaces, RV_PveChest, INT_LastChestClick, INT_EndlessMode, RV_ArenaChestSpeedUp, RV_ChangeOpponent,
           RV_BeatThemUp, RV_ShopFreeCoins, RV_ShopFreeGems, RV_ShopFreeCard, RV_ShopFreeChest, RV_ShopDoubleReward)

}  // namespace Ads

// Shows advertisements. Screens do it by the AdHelper.
class AdController : public Tracked {
public:
  void Init(const std::string& playerId);  // As soon as there may be somebody who brings advertisements.

  Ads::Status GetStatus(Ads::Format format) const;  // Ready or NotAvailable.
  // True: the callback comes in a later frame, whatever happens. False: it wasn't shown, and the callback said so
  // already unless there is nobody to show it.
  bool Show(Ads::Format format, Ads::AdPlaces place, Ads::Callback callback);

private:
  void OnRewardedVideoResult(const std::string& place, bool completed);
  void OnInterstitialClosed();
  void Finish(Ads::ShowResult result);

  int64_t interstitialTimeStamp = 0;  // Unix seconds of the last one.
  Ads::Callback pending;
  Ref<ServiceTimeout> timeout;  // For the end of what is being shown, in case that nobody reports it.
};

// When the game offers an advertisement at all.
namespace AdHelper {
bool CanShowInterstitial();  // After every few battles: asked when one starts.
bool CanShowRewardedVideo();
bool AreShopVideosOn();           // Free things of the shop can be had twice for one...
bool CanShowShopRewardedVideo();  // ... and aren't to be had without one.
// No finger counts while either is shown. What can't be shown is left out, and nothing is called.
void ShowRewardedVideo(Ads::AdPlaces place, std::function<void()> onWatched);  // To its end.
bool ShowInterstitial(Ads::AdPlaces place, std::function<void()> onFinished);  // After a battle that was marked for it.
}  // namespace AdHelper

}  // namespace App
