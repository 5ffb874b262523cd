/*
 * Runs four ad formats through one shared IAdMediation and turns its events into signals and
 * callbacks for the game. Initialization waits for that service, then passes it to each
 * IronSourcePart on the same object, which stores it, subscribes to its events and starts its own
 * ad unit. Calls to load or show an ad only send a request. The outcome arrives later as an event,
 * which updates the flags that decide whether the next request is accepted.
 */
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
  // On repeated calls, only the consent and the user ID are passed on again, because `Initialized`
  // stops the rest.
  Initialize();
}

void IronSourceAdverts::Initialize() {
  AGame::WhenService<IAdMediation>(IfAlive(this, [this](IAdMediation& mediation) {
    // The flag is set when the service is available, not when Initialize is called. However many
    // calls were waiting, the parts subscribe and start once.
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
  // Needs `sdk`, so the assignment comes first. OnInitialized comes last, because it may schedule
  // the first load.
  SubscribeToEvents();
  sdk->Start(appId, Unit());
  OnInitialized();
}

void IronSourceBannerAds::SubscribeToEvents() {
  sdk->OnBannerLoad.Add(this, [this](bool hasLoaded) {
    isLoaded = hasLoaded;
    // Also cleared after a failure, otherwise Load would refuse every later request.
    isLoading = false;
    if (hasLoaded && !isShown) sdk->HideBanner();  // The banner was only preloaded.
  });
  sdk->OnBannerPresented.Add(this, [this] {
    if (!isShown) sdk->HideBanner();  // The game hid the banner in the meantime.
  });
}

void IronSourceBannerAds::OnInitialized() {
  if (!AutoPreload) return;
  Engine::CallLater(this, float(AutoPreloadDelay), [this] {
    // If this starts a request, `isLoaded` is false when Hide runs. Hide then only clears
    // `isShown`, and the OnBannerLoad handler hides the banner when it arrives.
    Load(PreloadPosition, PreloadSize);
    Hide(PreloadPosition);  // Only preload the banner. ShowIfReady displays it later.
  });
}

bool IronSourceBannerAds::Load(BannerPosition position, BannerSize size) {
  using enum IAdMediation::Banner;
  if (!sdk || isLoading || IsLoaded(position, size)) return false;
  requestedPosition = position;
  requestedSize = size;
  isLoaded = false;
  isLoading = true;
  IAdMediation::Banner sdkSize = Standard;
  // Normal and Smart request the same SDK size, but IsLoaded still treats them as different. After
  // loading Normal, a request for Smart loads again.
  if (size == BannerSize::Normal || size == BannerSize::Smart) sdkSize = Smart;
  if (size == BannerSize::Large) sdkSize = Large;
  sdk->LoadBanner(sdkSize, position == BannerPosition::Top);
  return true;
}

bool IronSourceBannerAds::ShowIfReady(BannerPosition position, BannerSize size) {
  if (IsLoaded(position, size)) sdk->DisplayBanner();
  else Load(position, size);
  // Set even if the banner is still loading, so that the OnBannerLoad handler doesn't hide it on
  // arrival.
  isShown = true;
  return true;
}

void IronSourceBannerAds::Hide(BannerPosition) {
  if (isLoaded) sdk->HideBanner();
  // Cleared even if nothing is loaded yet, so that a banner still being loaded is hidden when it
  // arrives. The position is ignored.
  isShown = false;
}

bool IronSourceBannerAds::IsLoaded(BannerPosition position, BannerSize size) const {
  return isLoaded && position == requestedPosition && size == requestedSize;
}

void IronSourceInterstitialAds::SubscribeToEvents() {
  sdk->OnInterstitialLoad.Add(this, [this](bool hasLoaded) {
    // Cleared on failure too, so that Load can be called again. Only a success raises the signal.
    loadingInterstitial = false;
    if (hasLoaded) OnInterstitialLoadedChangeSignal(IsLoaded());
  });
  sdk->OnInterstitialShow.Add(this, [this](bool wasShown) {
    OnInterstitialOpenResultSignal(wasShown);
    if (!wasShown) OnClosed();  // Otherwise, the game would keep waiting for the ad to end.
  });
  sdk->OnInterstitialClosed.Add<&IronSourceInterstitialAds::OnClosed>(this);
}

void IronSourceInterstitialAds::OnInitialized() {
  if (AutoPreload) Engine::CallLater(this, float(AutoPreloadDelay), [this] { Load(); });
}

// Runs after an ad has closed and after one failed to show, so both cases can load the next ad.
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
  // True means that the ad was requested. Whether it really opened is reported by
  // OnInterstitialOpenResultSignal.
  return isReady;
}

void IronSourceRewardedVideoAds::Initialize(const std::string& appId, Ref<IAdMediation> mediation) {
  if (InitDelay <= 0) return IronSourcePart::Initialize(appId, mediation);
  // Until the delay has passed, `sdk` stays null, so IsLoaded and ShowIfReady return false. The
  // arguments are captured by value because the call outlives them.
  Engine::CallLater(this, InitDelay, [=, this] { IronSourcePart::Initialize(appId, mediation); });
}

void IronSourceRewardedVideoAds::SubscribeToEvents() {
  sdk->OnRewardedVideoAvailabilityChanged.Add(this, [this] { OnVideoLoadedChangeSignal(IsLoaded()); });
  sdk->OnRewardedVideoRewarded.Add(this, [this] { ReportResult(true); });
  // A video that can't be shown counts as skipped.
  sdk->OnRewardedVideoShowFailed.Add<&IronSourceRewardedVideoAds::OnClosed>(this);
  sdk->OnRewardedVideoClosed.Add<&IronSourceRewardedVideoAds::OnClosed>(this);
}

void IronSourceRewardedVideoAds::ReportResult(bool isCompleted) {
  // Clears the ID before raising the signal, so each ID is reported once. For video "a", a reward
  // reports ("a", true), and OnClosed then finds no ID and doesn't report it as skipped.
  std::string id = std::exchange(currentVideoId, std::nullopt).value_or("");
  OnVideoWatchResultSignal(id, isCompleted);
}

void IronSourceRewardedVideoAds::OnClosed() {
  if (currentVideoId) ReportResult(false);  // The ID is still set, so there was no reward.
  OnVideoClosedSignal();
  OnVideoLoadedChangeSignal(IsLoaded());
}

bool IronSourceRewardedVideoAds::ShowIfReady(const std::string& uniqueVideoId) {
  double now = Engine::Time.UnscaledNow;
  // The service may never report the end of a video, so wait for at most MaxSeconds.
  bool isVideoRunning = currentVideoId && now - showTime < App::ServiceTimeout::MaxSeconds;
  if (!IsLoaded() || isVideoRunning) return false;
  // Set only after the checks above, so a refused request doesn't overwrite the ID of a running
  // video.
  currentVideoId = uniqueVideoId;
  showTime = now;
  sdk->ShowRewardedVideo();
  return true;
}

void IronSourceOfferWallAds::SubscribeToEvents() {
  // SubscribeToEvents runs before Start, so the SDK receives this setting before the offer wall
  // starts.
  sdk->SetClientSideCallbacks(ClientSideCallbacks);
  auto setVisible = [this](bool isVisible) {
    OfferWallOpened = isVisible;
    if (!isVisible) CurrentPlacementID.clear();
    OnOfferWallVisibleChangeSignal(isVisible);
  };
  sdk->OnOfferWallAvailable.Add(this, [this](bool isAvailable) { OnOfferWallLoadedChangeSignal(isAvailable); });
  sdk->OnOfferWallOpened.Add(this, [setVisible] { setVisible(true); });
  sdk->OnOfferWallClosed.Add(this, [setVisible] { setVisible(false); });
  // Credits can arrive without a request. The signal is raised in any case, while the callbacks
  // only run if some are waiting. A failure reaches only the callbacks.
  sdk->OnOfferWallCredited.Add(this, [this](JsonView credits) {
    OfferWallCurrencyUpdates updates = ProcessCurrencies(credits);
    OnOfferWallCurrencyChangeSignal(updates);
    CallWaitingCallbacks(updates, "");
  });
  sdk->OnGetOfferWallCreditsFailed.Add(this, [this](const std::string& error) { CallWaitingCallbacks({}, error); });
}

bool IronSourceOfferWallAds::ShowIfReady(const std::string& placementId) {
  if (!IsLoaded() || OfferWallOpened) return false;
  CurrentPlacementID = placementId;
  sdk->ShowOfferWall(placementId);
  return true;
}

void IronSourceOfferWallAds::GetCurrencyUpdate(OfferWallCallback onReceived) {
  if (!sdk) return onReceived({}, "The offer wall hasn't been initialized");
  waitingCallbacks.push_back(std::move(onReceived));
  // If other callbacks are waiting, a request is already running. Its response is passed to all waiting callbacks.
  if (waitingCallbacks.size() == 1) sdk->GetOfferWallCredits();
}

void IronSourceOfferWallAds::CallWaitingCallbacks(const OfferWallCurrencyUpdates& updates, const std::string& error) {
  // Empties the list before the first callback runs. A callback can then call GetCurrencyUpdate
  // again, which starts a new request instead of changing the list during the loop.
  for (const OfferWallCallback& onReceived : std::exchange(waitingCallbacks, {})) onReceived(updates, error);
}

// Amounts that aren't integers count as 0.
OfferWallCurrencyUpdates IronSourceOfferWallAds::ProcessCurrencies(JsonView credits) {
  // Each amount is read separately, so one bad value doesn't discard the other: 5 credits with an
  // unreadable total give 5 and 0.
  auto amountOrZero = [&](std::string_view name) -> int64_t {
    try {
      return credits[name].Long();
    } catch (const JsonError&) {
      return 0;
    }
  };
  return {{"credits", amountOrZero("credits"), amountOrZero("totalCredits")}};
}

}  // namespace Kelvar::Adverts::IronSourceAds
