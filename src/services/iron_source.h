#pragma once

#include <optional>
#include <string>
#include <vector>

#include "services/ads.h"

// The only ad network at the moment. It is a mediation service: it selects ads from many other networks.
namespace Kelvar::Adverts::IronSourceAds {

enum class AdUnit { Banner, Interstitial, RewardedVideo, OfferWall };
ENUM_NAMES(AdUnit, Banner, Interstitial, RewardedVideo, OfferWall)

// The interface to the service's SDK. Each platform has a different SDK, so each needs its own implementation of this
// class, registered in AGame. The events are raised in a later frame, never during a call.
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
  virtual void ShowOfferWall(const std::string& placement) = 0;  // Uses the default if `placement` is empty.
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
  ::Event<> OnOfferWallClosed;  // Also sent if the offer wall couldn't be shown.
  ::Event<JsonView /*credits, totalCredits*/> OnOfferWallCredited;
  ::Event<const std::string& /*error*/> OnGetOfferWallCreditsFailed;
};

// The base class for this network's ad formats. Each is initialised only once per run of the program.
class IronSourcePart : public Engine::Component {
public:
  virtual void Initialize(const std::string& appId, Ref<IAdMediation> mediation);

protected:
  virtual AdUnit Unit() const = 0;
  virtual void SubscribeToEvents() = 0;
  virtual void OnInitialized() {}
  Ref<IAdMediation> sdk;  // Null before Initialize.
};

class IronSourceBannerAds final : public IronSourcePart, public IBannerAds {
public:
  bool AutoPreload = true;
  int AutoPreloadDelay = 5;  // In seconds.
  BannerSize PreloadSize = BannerSize::Normal;
  BannerPosition PreloadPosition = BannerPosition::Bottom;
  FIELDS(AutoPreload, AutoPreloadDelay, PreloadSize, PreloadPosition)

  // Starts loading a banner. Does nothing and returns false if the banner is already loaded, if any banner is being
  // loaded, or if the network hasn't started yet.
  bool Load(BannerPosition position, BannerSize size);
  // Shows the banner immediately, or as soon as it has been loaded. Always returns true.
  bool ShowIfReady(BannerPosition position, BannerSize size) override;
  void Hide(BannerPosition position) override;
  bool IsShown() const override { return isShown; }
  bool IsLoaded(BannerPosition position, BannerSize size) const override;

protected:
  AdUnit Unit() const override { return AdUnit::Banner; }
  void SubscribeToEvents() override;
  void OnInitialized() override;

private:
  BannerPosition requestedPosition = BannerPosition::None;
  BannerSize requestedSize = BannerSize::Undefined;
  bool isLoaded = false, isShown = false, isLoading = false;
};

class IronSourceInterstitialAds final : public IronSourcePart, public IInterstitialAds {
public:
  bool AutoPreload = true;
  int AutoPreloadDelay = 5;  // In seconds.
  bool TryLoadOnFailedShowRequest = true;
  bool ReloadAfterShown = true;
  FIELDS(AutoPreload, AutoPreloadDelay, TryLoadOnFailedShowRequest, ReloadAfterShown)

  void Load() override;
  bool ShowIfReady() override;
  bool IsLoaded() const override { return sdk && sdk->IsInterstitialReady(); }

protected:
  AdUnit Unit() const override { return AdUnit::Interstitial; }
  void SubscribeToEvents() override;
  void OnInitialized() override;

private:
  void OnClosed();
  bool loadingInterstitial = false;
};

// Shows rewarded videos. If the service confirms a reward only after the video has been closed, the reward is reported
// without the video's ID.
class IronSourceRewardedVideoAds final : public IronSourcePart, public IRewardedVideoAds {
public:
  float InitDelay = 0;  // In seconds.
  FIELDS(InitDelay)

  void Initialize(const std::string& appId, Ref<IAdMediation> mediation) override;
  bool ShowIfReady(const std::string& uniqueVideoId) override;
  bool IsLoaded() const override { return sdk && sdk->IsRewardedVideoAvailable(); }

protected:
  AdUnit Unit() const override { return AdUnit::RewardedVideo; }
  void SubscribeToEvents() override;

private:
  void ReportResult(bool isCompleted);
  void OnClosed();

  std::optional<std::string> currentVideoId;  // Set until the result has been reported.
  double showTime = 0;
};

class IronSourceOfferWallAds final : public IronSourcePart, public IOfferWallAds {
public:
  bool ClientSideCallbacks = true;
  FIELDS(ClientSideCallbacks)

  std::string CurrentPlacementID;
  bool OfferWallOpened = false;

  bool ShowIfReady(const std::string& placementId) override;
  bool IsLoaded() const override { return sdk && sdk->IsOfferWallAvailable(); }
  void GetCurrencyUpdate(OfferWallCallback onReceived) override;
  static OfferWallCurrencyUpdates ProcessCurrencies(JsonView credits);

protected:
  AdUnit Unit() const override { return AdUnit::OfferWall; }
  void SubscribeToEvents() override;

private:
  void CallWaitingCallbacks(const OfferWallCurrencyUpdates& updates, const std::string& error);
  std::vector<OfferWallCallback> waitingCallbacks;  // All of them receive the next response.
};

// The network. Its ad formats are components on the same object.
class IronSourceAdverts final : public AAdverts {
public:
  std::string AndroidAppID;
  bool InitializeOnStart = false;  // If false, the network starts once the player is known.
  FIELDS_WITH_BASE(AAdverts, AndroidAppID, InitializeOnStart)

  bool Initialized = false;
  void Initialize();
  // Starts the network for this player. Can be called again, for example when another player logs in.
  void Initialize(const std::string& userId, bool hasConsent);

  void Started() override {
    if (InitializeOnStart) Initialize();
  }
  void Paused(bool isPaused) override;
};

}  // namespace Kelvar::Adverts::IronSourceAds
