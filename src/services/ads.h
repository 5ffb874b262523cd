#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/fields.h"
#include "engine/core/object.h"

// A common interface for any number of ad networks. A network is an object with one component for each ad format that
// it supports. A manager (ads_manager.h) selects the network for each request.
namespace Kelvar::Adverts {

enum class BannerPosition { None, All, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight, Center };
enum class BannerSize { Undefined, Small, Normal, Large, Smart };
ENUM_NAMES(BannerPosition, None, All, Top, Bottom, TopLeft, TopRight, BottomLeft, BottomRight, Center)
ENUM_NAMES(BannerSize, Undefined, Small, Normal, Large, Smart)

// What the player has earned through an offer wall.
struct OfferWallCurrencyUpdate {
  std::string CurrencyID;
  int64_t Change = 0;  // Earned since the last update.
  int64_t Total = 0;   // Earned in total.
};
using OfferWallCurrencyUpdates = std::vector<OfferWallCurrencyUpdate>;
// Called once, either with the earnings or with an error.
using OfferWallCallback = std::function<void(const OfferWallCurrencyUpdates& updates, const std::string& error)>;

// A small ad at the edge of the screen.
class IBannerAds {
public:
  virtual ~IBannerAds() = default;
  virtual bool ShowIfReady(BannerPosition position, BannerSize size) = 0;
  virtual void Hide(BannerPosition position) = 0;
  virtual bool IsShown() const = 0;
  virtual bool IsLoaded(BannerPosition position, BannerSize size) const = 0;
};

// A full-screen ad shown between two game screens.
class IInterstitialAds {
public:
  virtual ~IInterstitialAds() = default;
  virtual void Load() = 0;
  virtual bool ShowIfReady() = 0;
  virtual bool IsLoaded() const = 0;
  ::Event<bool> OnInterstitialLoadedChangeSignal;
  ::Event<bool> OnInterstitialOpenResultSignal;
  ::Event<> OnInterstitialClosedSignal;
};

// A pop-up ad that the player can close.
class IPopupAds {
public:
  virtual ~IPopupAds() = default;
  virtual bool ShowIfReady(const std::string& source) = 0;
  virtual bool IsLoaded() const = 0;
  ::Event<bool> OnPopupLoadedChangeSignal;
  ::Event<> OnPopupClosedSignal;
};

// A video ad that players watch for a reward.
class IRewardedVideoAds {
public:
  virtual ~IRewardedVideoAds() = default;
  virtual bool ShowIfReady(const std::string& uniqueVideoId) = 0;
  virtual bool IsLoaded() const = 0;
  ::Event<bool> OnVideoLoadedChangeSignal;
  ::Event<const std::string& /*uniqueVideoId*/, bool /*completed*/> OnVideoWatchResultSignal;
  ::Event<> OnVideoClosedSignal;
};

// A page with tasks from advertisers, which players complete for a reward.
class IOfferWallAds {
public:
  virtual ~IOfferWallAds() = default;
  virtual bool ShowIfReady(const std::string& placementId) = 0;
  virtual bool IsLoaded() const = 0;
  virtual void GetCurrencyUpdate(OfferWallCallback onReceived) = 0;
  ::Event<bool> OnOfferWallLoadedChangeSignal;
  ::Event<bool> OnOfferWallVisibleChangeSignal;
  ::Event<const OfferWallCurrencyUpdates&> OnOfferWallCurrencyChangeSignal;
  ::Event<bool> OnOfferWallDisplayClaimSignal;  // For rewards that the game server has confirmed. Unused so far.
};

// Implemented by ad network components that need to be notified of all ads of their format, including those from other
// networks.
class IOnAdShownListener {
public:
  virtual ~IOnAdShownListener() = default;
  virtual void OnAdShown(const std::string& placementId) = 0;
};

// An ad network. The functions return null for formats that the network doesn't support or that are disabled.
class AAdverts : public Engine::Component {
public:
  bool SetDontDestroyOnLoad = true;
  FIELDS(SetDontDestroyOnLoad)

  Ref<IBannerAds> Banner() const { return FindPart<IBannerAds>(); }
  Ref<IInterstitialAds> Interstitial() const { return FindPart<IInterstitialAds>(); }
  Ref<IPopupAds> Popup() const { return FindPart<IPopupAds>(); }
  Ref<IRewardedVideoAds> RewardedVideo() const { return FindPart<IRewardedVideoAds>(); }
  Ref<IOfferWallAds> OfferWall() const { return FindPart<IOfferWallAds>(); }

  void Created() override {
    if (SetDontDestroyOnLoad) Owner()->Keep();
  }

private:
  template <class T>
  Ref<T> FindPart() const {
    Ref<T> part = Get<T>();
    return part && dynamic_cast<const Engine::Component&>(*part).IsEnabled() ? part : nullptr;
  }
};

// The game's ad service. Its events are raised in a later frame, never during a call, except for banner events and the
// one raised by UpdateRewardedVideoAvailability.
class IAds {
public:
  virtual ~IAds() = default;

  // True if the player has paid to remove ads, which isn't possible yet. In this case, only rewarded videos and offer
  // walls are shown, because players open them deliberately.
  bool HasRemoveAds = false;
  bool IsDeveloper = false;
  bool ShowMockAds() const { return IsDeveloper; }

  virtual bool IsInterstitialReady() const = 0;
  virtual bool IsPopupReady() const = 0;
  virtual bool IsRewardedVideoReady() const = 0;
  virtual bool IsBannerReady() const = 0;
  virtual bool IsOfferWallReady() const = 0;
  virtual bool IsVideoPlaying() const = 0;
  virtual bool IsOfferWallOpen() const = 0;

  // The following functions show an ad if one is available, and otherwise return false.
  virtual bool ShowInterstitialIfReady(const std::string& placementId) = 0;
  virtual bool ShowPopupIfReady(const std::string& source) = 0;
  virtual bool ShowRewardedVideoIfReady(const std::string& placementId) = 0;
  virtual bool ShowOfferWallIfReady(const std::string& placementId) = 0;
  virtual bool ShowBannerIfReady(BannerPosition position, BannerSize size) = 0;
  virtual void HideBanner(BannerPosition position) = 0;
  virtual void GetOfferWallCurrencyUpdate(OfferWallCallback onReceived) = 0;

  ::Event<bool> OnRewardedVideoAvailabilityChangeSignal;
  // Sent after the video has been closed.
  ::Event<const std::string& /*placementId*/, bool /*completed*/> OnRewardedVideoResultSignal;
  ::Event<bool> OnRewardedVideoPlayingChangeSignal;
  ::Event<bool> OnPopupLoadedSignal;
  ::Event<> OnPopupClosedSignal;
  ::Event<bool> OnInterstitialLoadedSignal;
  ::Event<bool> OnInterstitialOpenResultSignal;  // Unused so far: nothing raises this event.
  ::Event<> OnInterstitialClosedSignal;
  ::Event<bool> OnBannerVisibilityChangSignal;
  ::Event<bool> OnOfferWallLoadedChangeSignal;
  ::Event<bool> OnOfferWallVisibleChangeSignal;
  ::Event<const OfferWallCurrencyUpdates&> OnOfferWallCurrencyChangeSignal;
  void UpdateRewardedVideoAvailability() { OnRewardedVideoAvailabilityChangeSignal(IsRewardedVideoReady()); }

  virtual std::vector<Ref<AAdverts>> GetAdverts() const = 0;
  template <class Network>
  std::vector<Ref<Network>> GetAdverts() const {
    std::vector<Ref<Network>> networks;
    for (const Ref<AAdverts>& adverts : GetAdverts()) {
      if (auto* network = dynamic_cast<Network*>(adverts.Get())) networks.push_back(network);
    }
    return networks;
  }
};

}  // namespace Kelvar::Adverts

namespace App {
using Kelvar::Adverts::IAds;
}
