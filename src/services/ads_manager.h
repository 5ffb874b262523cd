#pragma once

#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "framework/service_locator.h"
#include "services/ads.h"

namespace Kelvar::Adverts {

// Stores the arguments of an event until Raise forwards them in a later frame. If the event is raised several times
// before that, only the latest arguments are forwarded.
template <class... Values>
class DeferredSignal {
public:
  void operator()(Values... values) { pendingValues = std::tuple(std::move(values)...); }
  template <class Signal>
  void Raise(const Signal& signal) {
    if (auto values = std::exchange(pendingValues, std::nullopt)) std::apply(signal, *values);
  }

private:
  std::optional<std::tuple<Values...>> pendingValues;
};

// Base class for all ad managers. Listens for events from all networks, and forwards them to the game in a later frame.
class BaseAdsManager : public AServiceManager<IAds> {
public:
  Ref<AAdverts> MockAdverts;  // For tests. Only PriorityAdsManager::GetAdverts returns it.
  bool MuteOnInterstitial = true;
  bool MuteOnOfferWall = true;
  FIELDS_WITH_BASE(AServiceManager, MockAdverts, MuteOnInterstitial, MuteOnOfferWall)

  bool IsInterstitialReady() const override { return !HasRemoveAds && FindInterstitial(); }
  bool IsPopupReady() const override { return bool(FindPopup()); }
  bool IsRewardedVideoReady() const override { return bool(FindVideo()); }
  bool IsOfferWallReady() const override;
  bool IsVideoPlaying() const override { return isVideoPlaying; }
  bool IsOfferWallOpen() const override { return isOfferWallOpen; }

  bool ShowInterstitialIfReady(const std::string& placementId) override;
  bool ShowPopupIfReady(const std::string& source) override;
  bool ShowRewardedVideoIfReady(const std::string& placementId) override;
  bool ShowOfferWallIfReady(const std::string& placementId) override;
  bool ShowBannerIfReady(BannerPosition position, BannerSize size) override;
  void HideBanner(BannerPosition position) override;
  void GetOfferWallCurrencyUpdate(OfferWallCallback onReceived) override;

  void Started() override;
  void Frame() override;

protected:
  // These functions return a network's component for one ad format, or null. The first three also return null if no ad
  // is available.
  virtual Ref<IInterstitialAds> FindInterstitial() const = 0;
  virtual Ref<IPopupAds> FindPopup() const = 0;
  virtual Ref<IRewardedVideoAds> FindVideo() const = 0;
  virtual Ref<IBannerAds> FindBanner(BannerPosition position) = 0;
  virtual Ref<IOfferWallAds> OfferWall() const = 0;
  virtual std::vector<Ref<AAdverts>> Networks() const = 0;  // All networks that are in use.
  virtual void MuteSoundsAndMusic() {}
  virtual void UnmuteSoundsAndMusic() {}

private:
  void SubscribeTo(const AAdverts& network);
  // Notifies all networks whose component for an ad format implements IOnAdShownListener. `getPart` returns that
  // component.
  template <class Part>
  void NotifyAdShown(Ref<Part> (AAdverts::*getPart)() const, const std::string& placementId) const;

  bool isVideoPlaying = false;
  bool isOfferWallOpen = false;
  bool isBannerVisible = false;
  DeferredSignal<bool> videoAvailability, videoPlaying, popupLoaded, interstitialLoaded, offerWallLoaded,
      offerWallVisible;
  DeferredSignal<std::string, bool> videoResult;
  DeferredSignal<> popupClosed, interstitialClosed;
  DeferredSignal<OfferWallCurrencyUpdates> offerWallCurrency;
};

// Uses the first network that has an ad available. Searches three groups of networks in order of priority.
class PriorityAdsManager final : public BaseAdsManager {
public:
  std::vector<Ref<AAdverts>> FirstPriority, MiddleRoundRobin, BackFill;
  Ref<AAdverts> AdvertsWithOfferWall;  // The only network whose offer wall is used.
  FIELDS_WITH_BASE(BaseAdsManager, FirstPriority, MiddleRoundRobin, BackFill, AdvertsWithOfferWall)

  bool IsBannerReady() const override {
    throw Error("IsBannerReady isn't supported, because it depends on the banner's position");
  }
  std::vector<Ref<AAdverts>> GetAdverts() const override;

protected:
  Ref<IInterstitialAds> FindInterstitial() const override;
  Ref<IPopupAds> FindPopup() const override;
  Ref<IRewardedVideoAds> FindVideo() const override;
  Ref<IBannerAds> FindBanner(BannerPosition position) override;
  Ref<IOfferWallAds> OfferWall() const override {
    return AdvertsWithOfferWall ? AdvertsWithOfferWall->OfferWall() : nullptr;
  }
  std::vector<Ref<AAdverts>> Networks() const override;

private:
  Ref<IBannerAds> currentBannerAds;  // The first network that had a banner. Also used for all later banners.
};

// Uses one network for everything.
class SingleAdsManager final : public BaseAdsManager {
public:
  Ref<AAdverts> Adverts;
  FIELDS_WITH_BASE(BaseAdsManager, Adverts)

  bool IsBannerReady() const override;
  std::vector<Ref<AAdverts>> GetAdverts() const override { return Networks(); }

protected:
  Ref<IInterstitialAds> FindInterstitial() const override;
  Ref<IPopupAds> FindPopup() const override;
  Ref<IRewardedVideoAds> FindVideo() const override;
  Ref<IBannerAds> FindBanner(BannerPosition) override { return Adverts ? Adverts->Banner() : nullptr; }
  Ref<IOfferWallAds> OfferWall() const override { return Adverts ? Adverts->OfferWall() : nullptr; }
  std::vector<Ref<AAdverts>> Networks() const override;
};

}  // namespace Kelvar::Adverts
