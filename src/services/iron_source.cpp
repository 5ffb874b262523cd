#include "services/iron_source.h"

#include "base/if_alive.h"
#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "framework/service_locator.h"
#include "services/service_timeout.h"

namespace Kelvar::Adverts::IronSourceAds {

void IronSourceAdverts::Initialize(const std::string& userId, bool hasConsent) {
  AGame::WhenService<IAdMediation>([=](IAdMediation& mediation) {
    mediation.SetConsent(hasConsent);
    mediation.SetUserId(userId);
  });
  Initialize();
}

void IronSourceAdverts::Initialize() {
  AGame::WhenService<IAdMediation>(IfAlive(this, [this](IAdMediation& mediation) {
    if (std::exchange(Initialized, true)) return;
    for (const Ref<IronSourcePart>& part : Owner()->GetAll<IronSourcePart>()) {
      part->Initialize(AndroidAppID, AGame::Service<IAdMediation>());
    }
    mediation.ValidateIntegration();
  }));
}

void IronSourceAdverts::Paused(bool isPaused) {
  if (Ref<IAdMediation> mediation = AGame::Service<IAdMediation>()) mediation->SetPaused(isPaused);
}

void IronSourcePart::Initialize(const std::string& appId, Ref<IAdMediation> mediation) {
  sdk = mediation;
  Listen();
  sdk->Start(appId, Unit());
  OnInitialized();
}

// ---------- Banners

void IronSourceBannerAds::Listen() {
  sdk->OnBannerLoad.Add(this, [this](bool loaded) {
    isLoaded = loaded;
    isLoading = false;
    if (loaded && !isShown) sdk->HideBanner();
  });
  sdk->OnBannerPresented.Add(this, [this] {
    if (!isShown) sdk->HideBanner();
  });
}

void IronSourceBannerAds::OnInitialized() {
  if (!AutoPreload) return;
  Engine::CallLater(this, float(AutoPreloadDelay), [this] {
    Load(PreloadPosition, PreloadSize);
    Hide(PreloadPosition);
  });
}

bool IronSourceBannerAds::Load(BannerPosition position, BannerSize size) {
  using enum IAdMediation::Banner;
  if (!sdk || isLoading || IsLoaded(position, size)) return false;
  requestedPosition = position;
  requestedSize = size;
  isLoaded = false;
  isLoading = true;
  IAdMediation::Banner banner = Standard;
  if (size == BannerSize::Normal || size == BannerSize::Smart) banner = Smart;
  if (size == BannerSize::Large) banner = Large;
  sdk->LoadBanner(banner, position == BannerPosition::Top);
  return true;
}

bool IronSourceBannerAds::ShowIfReady(BannerPosition position, BannerSize size) {
  if (IsLoaded(position, size)) sdk->DisplayBanner();
  else Load(position, size);
  isShown = true;
  return true;
}

void IronSourceBannerAds::Hide(BannerPosition) {
  if (isLoaded) sdk->HideBanner();
  isShown = false;
}

bool IronSourceBannerAds::IsLoaded(BannerPosition position, BannerSize size) const {
  return isLoaded && position == requestedPosition && size == requestedSize;
}

// ---------- Interstitials

void IronSourceInterstitialAds::Listen() {
  sdk->OnInterstitialLoad.Add(this, [this](bool loaded) {
    loadingInterstitial = false;
    if (loaded) OnInterstitialLoadedChangeSignal(IsLoaded());
  });
  sdk->OnInterstitialShow.Add(this, [this](bool shown) {
    OnInterstitialOpenResultSignal(shown);
    if (!shown) OnClosed();
  });
  sdk->OnInterstitialClosed.Add<&IronSourceInterstitialAds::OnClosed>(this);
}

void IronSourceInterstitialAds::OnInitialized() {
  if (AutoPreload) Engine::CallLater(this, float(AutoPreloadDelay), [this] { Load(); });
}

void IronSourceInterstitialAds::OnClosed() {
  OnInterstitialClosedSignal();
  if (ReloadAfterShown) Load();
}

void IronSourceInterstitialAds::Load() {
  if (!sdk || loadingInterstitial || IsLoaded()) return;
  loadingInterstitial = true;
  sdk->LoadInterstitial();
}

bool IronSourceInterstitialAds::ShowIfReady() {
  bool isReady = IsLoaded();
  if (isReady) sdk->ShowInterstitial();
  else if (TryLoadOnFailedShowRequest) Load();
  return isReady;
}

// ---------- Videos

void IronSourceRewardedVideoAds::Initialize(const std::string& appId, Ref<IAdMediation> mediation) {
  if (InitDelay <= 0) return IronSourcePart::Initialize(appId, mediation);
  Engine::CallLater(this, InitDelay, [=, this] { IronSourcePart::Initialize(appId, mediation); });
}

void IronSourceRewardedVideoAds::Listen() {
  sdk->OnRewardedVideoAvailabilityChanged.Add(this, [this] { OnVideoLoadedChangeSignal(IsLoaded()); });
  sdk->OnRewardedVideoRewarded.Add(this, [this] { Finish(true); });
  sdk->OnRewardedVideoShowFailed.Add<&IronSourceRewardedVideoAds::OnClosed>(this);
  sdk->OnRewardedVideoClosed.Add<&IronSourceRewardedVideoAds::OnClosed>(this);
}

void IronSourceRewardedVideoAds::Finish(bool completed) {
  std::string id = std::exchange(currentVideo, std::nullopt).value_or("");
  OnVideoWatchResultSignal(id, completed);
}

void IronSourceRewardedVideoAds::OnClosed() {
  if (currentVideo) Finish(false);
  OnVideoClosedSignal();
  OnVideoLoadedChangeSignal(IsLoaded());
}

bool IronSourceRewardedVideoAds::ShowIfReady(const std::string& uniqueVideoId) {
  double now = Engine::Time.UnscaledNow;
  if (!IsLoaded() || (currentVideo && now - shownAt < App::ServiceTimeout::MaxSeconds)) return false;
  currentVideo = uniqueVideoId;
  shownAt = now;
  sdk->ShowRewardedVideo();
  return true;
}

// ---------- Offer walls

void IronSourceOfferWallAds::Listen() {
  sdk->SetClientSideCallbacks(ClientSideCallbacks);
  auto setVisible = [this](bool visible) {
    OfferWallOpened = visible;
    if (!visible) CurrentPlacementID.clear();
    OnOfferWallVisibleChangeSignal(visible);
  };
  sdk->OnOfferWallAvailable.Add(this, [this](bool available) { OnOfferWallLoadedChangeSignal(available); });
  sdk->OnOfferWallOpened.Add(this, [setVisible] { setVisible(true); });
  sdk->OnOfferWallClosed.Add(this, [setVisible] { setVisible(false); });
  sdk->OnOfferWallCredited.Add(this, [this](JsonView credits) {
    OfferWallCurrencyUpdates updates = ProcessCurrencies(credits);
    OnOfferWallCurrencyChangeSignal(updates);
    NotifyWaiting(updates, "");
  });
  sdk->OnGetOfferWallCreditsFailed.Add(this, [this](const std::string& error) { NotifyWaiting({}, error); });
}

bool IronSourceOfferWallAds::ShowIfReady(const std::string& placementId) {
  if (!IsLoaded() || OfferWallOpened) return false;
  CurrentPlacementID = placementId;
  sdk->ShowOfferWall(placementId);
  return true;
}

void IronSourceOfferWallAds::GetCurrencyUpdate(OfferWallCallback reply) {
  if (!sdk) return reply({}, "The offer wall hasn't been initialized");
  waiting.push_back(std::move(reply));
  if (waiting.size() == 1) sdk->GetOfferWallCredits();
}

void IronSourceOfferWallAds::NotifyWaiting(const OfferWallCurrencyUpdates& updates, const std::string& error) {
  for (const OfferWallCallback& reply : std::exchange(waiting, {})) reply(updates, error);
}

// Amounts that aren't whole numbers count as 0.
OfferWallCurrencyUpdates IronSourceOfferWallAds::ProcessCurrencies(JsonView credits) {
  auto amount = [&](std::string_view name) -> int64_t {
    try {
      return credits[name].Long();
    } catch (const JsonError&) {
      return 0;
    }
  };
  return {{"credits", amount("credits"), amount("totalCredits")}};
}

}  // namespace Kelvar::Adverts::IronSourceAds
