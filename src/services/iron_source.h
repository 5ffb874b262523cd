#pragma once

#include <optional>
#include <string>
#include <vector>

#include "services/ads.h"

// The one network that there is: a house that brings advertisements of many others.
namespace Kelvar::Adverts::IronSourceAds {

enum class AdUnit { Banner, Interstitial, RewardedVideo, OfferWall };
ENUM_NAMES(AdUnit, Banner, Interstitial, RewardedVideo, OfferWall)

// The house's own part on the device. Whoever brings one registers it in AGame. It says in a later frame what becomes
// of a call.
class IAdMediation {
public:
  virtual ~IAdMediation() = default;

  virtual void SetConsent(bool consent) = 0;
  virtual void SetUserId(const std::string& userId) = 0;
  virtual void SetClientSideCallbacks(bool on) = 0;
  virtual void Start(const std::string& appKey, AdUnit unit) = 0;
  virtual void ValidateIntegration() = 0;
  virtual void SetPaused(bool isPaused) = 0;

  enum class Banner { Standard, Large, Smart };
  virtual void LoadBanner(Banner size, bool atTop) = 0;
  virtual void DisplayBanner() = 0;
  virtual void HideBanner() = 0;
  virtual void LoadInterstitial() = 0;
  virtual bool IsInterstitialReady() const = 0;
  virtual void ShowInterstitial() = 0;
  virtual bool IsRewardedVideoAvailable() const = 0;
  virtual void ShowRewardedVideo() = 0;
  virtual bool IsOfferWallAvailable() const = 0;
  virtual void ShowOfferWall(const std::string& placement) = 0;  // Empty for the usual one.
  virtual void GetOfferWallCredits() = 0;

  ::Event<bool /*loaded*/> OnBannerLoad;
  ::Event<> OnBannerPresented;
  ::Event<bool /*loaded*/> OnInterstitialLoad;
  ::Event<bool /*shown*/> OnInterstitialShow;
  ::Event<> OnInterstitialClosed;
  ::Event<> OnRewardedVideoAvailabilityChanged;
  ::Event<> OnRewardedVideoRewarded;
  ::Event<> OnRewardedVideoShowFailed;
  ::Event<> OnRewardedVideoClosed;
  ::Event<bool> OnOfferWallAvailable;
  ::Event<> OnOfferWallOpened;
  ::Event<> OnOfferWallClosed;  // Or it couldn't be shown.
  ::Event<JsonView /*credits, totalCredits*/> OnOfferWallCredited;
  ::Event<const std::string& /*error*/> OnGetOfferWallCreditsFailed;
};

// One kind of advertisement of this house. It is started once for the whole run of the program.
class IronSourcePart : public Engine::Component {
public:
  virtual void Initialize(const std::string& appId, Ref<IAdMediation> mediation);

protected:
  virtual AdUnit Unit() const = 0;
  virtual void Listen() = 0;
  virtual void OnInitialized() {}
  Ref<IAdMediation> sdk;  // None before that.
};

class IronSourceBannerAds final : public IronSourcePart, public IBannerAds {
public:
  bool AutoPreload = true;
  int AutoPreloadDelay = 5;  // Seconds.
  BannerSize PreloadSize = BannerSize::Normal;
  BannerPosition PreloadPosition = BannerPosition::Bottom;
  FIELDS(AutoPreload, AutoPreloadDelay, PreloadSize, PreloadPosition)

  bool Load(BannerPosition position, BannerSize size);                  // False: it's there, or on its way.
  bool ShowIfReady(BannerPosition position, BannerSize size) override;  // Else it's shown as soon as it's there.
  void Hide(BannerPosition position) override;
  bool IsShown() const override { return isShown; }
  bool IsLoaded(BannerPosition position, BannerSize size) const override;

protected:
  AdUnit Unit() const override { return AdUnit::Banner; }
  void Listen() override;
  void OnInitialized() override;

private:
  BannerPosition requestedPosition = BannerPosition::None;
  BannerSize requestedSize = BannerSize::Undefined;
  bool isLoaded = false, isShown = false, isLoading = false;
};

class IronSourceInterstitialAds final : public IronSourcePart, public IInterstitialAds {
public:
  bool AutoPreload = true;
  int AutoPreloadDelay = 5;  // Seconds.
  bool TryLoadOnFailedShowRequest = true;
  bool ReloadAfterShown = true;
  FIELDS(AutoPreload, AutoPreloadDelay, TryLoadOnFailedShowRequest, ReloadAfterShown)

  void Load() override;
  bool ShowIfReady() override;
  bool IsLoaded() const override { return sdk && sdk->IsInterstitialReady(); }

protected:
  AdUnit Unit() const override { return AdUnit::Interstitial; }
  void Listen() override;
  void OnInitialized() override;

private:
  void OnClosed();
  bool loadingInterstitial = false;
};

// A reward that comes after the film was closed is no longer known to belong to it.
class IronSourceRewardedVideoAds final : public IronSourcePart, public IRewardedVideoAds {
public:
  float InitDelay = 0;  // Seconds.
  FIELDS(InitDelay)

  void Initialize(const std::string& appId, Ref<IAdMediation> mediation) override;
  bool ShowIfReady(const std::string& uniqueVideoId) override;
  bool IsLoaded() const override { return sdk && sdk->IsRewardedVideoAvailable(); }

protected:
  AdUnit Unit() const override { return AdUnit::RewardedVideo; }
  void Listen() override;

private:
  void Finish(bool completed);
  void OnClosed();

  std::optional<std::string> currentVideo;
  double shownAt = 0;
};

class IronSourceOfferWallAds final : public IronSourcePart, public IOfferWallAds {
public:
  bool ClientSideCallbacks = true;
  FIELDS(ClientSideCallbacks)

  std::string CurrentPlacementID;
  bool OfferWallOpened = false;

  bool ShowIfReady(const std::string& placementId) override;
  bool IsLoaded() const override { return sdk && sdk->IsOfferWallAvailable(); }
  void GetCurrencyUpdate(OfferWallCallback reply) override;
  static OfferWallCurrencyUpdates ProcessCurrencies(JsonView credits);

protected:
  AdUnit Unit() const override { return AdUnit::OfferWall; }
  void Listen() override;

private:
  void NotifyWaiting(const OfferWallCurrencyUpdates& updates, const std::string& error);
  std::vector<OfferWallCallback> waiting;  // All get the next answer.
};

// The network. Its parts are components of the same object.
class IronSourceAdverts final : public AAdverts {
public:
  std::string AndroidAppID;
  bool InitializeOnStart = false;  // Else when the game knows the player.
  FIELDS_WITH_BASE(AAdverts, AndroidAppID, InitializeOnStart)

  bool Initialized = false;
  void Initialize();
  void Initialize(const std::string& userId, bool hasConsent);  // More than once is fine: players can change.

  void Started() override {
    if (InitializeOnStart) Initialize();
  }
  void Paused(bool isPaused) override;
};

}  // namespace Kelvar::Adverts::IronSourceAds
