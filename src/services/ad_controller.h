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

// Where ads are shown. RV_ stands for rewarded videos, which players watch for a reward. INT_ stands for interstitials,
// which appear between two screens.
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

// Shows ads. Screens should use AdHelper instead.
class AdController : public Tracked {
public:
  void Init(const std::string& playerId);  // Starts the ad service as soon as it is available.

  Ads::Status GetStatus(Ads::Format format) const;  // Returns Ready or NotAvailable.
  // If an ad can be shown, shows it, returns true and calls `callback` in a later frame. Otherwise, returns false and
  // calls `callback` immediately, or not at all if there is no ad service.
  bool Show(Ads::Format format, Ads::AdPlaces place, Ads::Callback callback);

private:
  void OnRewardedVideoResult(const std::string& place, bool isCompleted);
  void OnInterstitialClosed();
  void Finish(Ads::ShowResult result);

  int64_t interstitialTimeStamp = 0;  // When the game last tried to show an interstitial, in Unix time (seconds).
  Ads::Callback pendingCallback;      // Called when the current ad ends.
  Ref<ServiceTimeout> timeout;        // Limits how long the game waits for an ad to end.
};

// Decides whether the game offers ads, and shows them.
namespace AdHelper {
// Returns whether an ad may follow the battle that is starting now. This is true only once every few battles.
bool CanShowInterstitial();
bool CanShowRewardedVideo();
bool AreShopVideoAdsEnabled();    // True if players can watch ads in the shop, for example to double a free item.
bool CanShowShopRewardedVideo();  // True if players have to watch an ad to get the shop's free items.

// Shows a video and blocks touch input in the meantime. Calls `onWatched` only if the player watches all of it.
void ShowRewardedVideo(Ads::AdPlaces place, std::function<void()> onWatched);
// Shows an ad, but only after a battle for which CanShowInterstitial returned true. Returns whether an ad is being
// shown. If so, blocks touch input until the ad ends, and then calls `onFinished`.
bool ShowInterstitial(Ads::AdPlaces place, std::function<void()> onFinished);
}  // namespace AdHelper

}  // namespace App
