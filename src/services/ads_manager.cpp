/*
 * Shows ads from whichever network has one, and passes the networks' events on to the game. To
 * show an ad, a Find function of the derived manager picks a component, ShowIfReady opens it, and
 * then the sound is muted and listeners are notified. In the other direction, Started subscribes
 * to the networks, their handlers update flags and sound at once but only store the event, and
 * Frame raises it on the game's signals. Banner visibility skips this path and is raised directly.
 * The derived managers decide which networks are listed and how a component is chosen.
 */
#include "services/ads_manager.h"

namespace Kelvar::Adverts {

void BaseAdsManager::Started() {
  // Only networks that are listed at this moment get handlers. In PriorityAdsManager, the network
  // in AdvertsWithOfferWall must therefore also be in one of the three groups, or its offer wall
  // events won't reach the game.
  for (const Ref<AAdverts>& network : Networks()) SubscribeTo(*network);
}

// Members such as `videoResult` only store an event. Frame forwards it to the game.
void BaseAdsManager::SubscribeTo(const AAdverts& network) {
  if (auto video = network.RewardedVideo()) {
    video->OnVideoWatchResultSignal.Add(this, [this](const std::string& id, bool isCompleted) {
      UnmuteSoundsAndMusic();
      videoResult(id, isCompleted);
    });
    video->OnVideoLoadedChangeSignal.Add(this, [this](bool isLoaded) { videoAvailability(isLoaded); });
    video->OnVideoClosedSignal.Add(this, [this] {
      // The flag changes immediately, not in the next frame. This releases a result that Frame has
      // been holding back because it was reported before the video closed.
      isVideoPlaying = false;
      videoPlaying(false);
    });
  }
  if (auto interstitial = network.Interstitial()) {
    interstitial->OnInterstitialLoadedChangeSignal.Add(this, [this](bool isLoaded) { interstitialLoaded(isLoaded); });
    interstitial->OnInterstitialClosedSignal.Add(this, [this] {
      if (MuteOnInterstitial) UnmuteSoundsAndMusic();
      interstitialClosed();
    });
  }
  if (auto popup = network.Popup()) {
    popup->OnPopupLoadedChangeSignal.Add(this, [this](bool isLoaded) { popupLoaded(isLoaded); });
    popup->OnPopupClosedSignal.Add(this, [this] { popupClosed(); });
  }
  if (auto wall = network.OfferWall()) {
    wall->OnOfferWallLoadedChangeSignal.Add(this, [this](bool isLoaded) { offerWallLoaded(isLoaded); });
    wall->OnOfferWallVisibleChangeSignal.Add(this, [this](bool isVisible) {
      isOfferWallOpen = isVisible;
      offerWallVisible(isVisible);
      if (MuteOnOfferWall) UnmuteSoundsAndMusic();
    });
    wall->OnOfferWallCurrencyChangeSignal.Add(
        this, [this](const OfferWallCurrencyUpdates& updates) { offerWallCurrency(updates); });
  }
}

// Forwards the events that the networks have reported since the last frame.
void BaseAdsManager::Frame() {
  videoAvailability.Raise(OnRewardedVideoAvailabilityChangeSignal);
  if (!isVideoPlaying) videoResult.Raise(OnRewardedVideoResultSignal);  // Wait until the player is back in the game.
  // If the result and the close arrive between the same two frames, the game gets the result first
  // and then the false of this signal. If a video opens and closes between two frames, only the
  // false is sent.
  videoPlaying.Raise(OnRewardedVideoPlayingChangeSignal);
  popupLoaded.Raise(OnPopupLoadedSignal);
  popupClosed.Raise(OnPopupClosedSignal);
  interstitialLoaded.Raise(OnInterstitialLoadedSignal);
  interstitialClosed.Raise(OnInterstitialClosedSignal);
  offerWallLoaded.Raise(OnOfferWallLoadedChangeSignal);
  offerWallVisible.Raise(OnOfferWallVisibleChangeSignal);
  offerWallCurrency.Raise(OnOfferWallCurrencyChangeSignal);
}

bool BaseAdsManager::IsOfferWallReady() const {
  Ref<IOfferWallAds> wall = OfferWall();
  return wall && wall->IsLoaded();
}

template <class Part>
void BaseAdsManager::NotifyAdShown(Ref<Part> (AAdverts::*getPart)() const, const std::string& placementId) const {
  for (const Ref<AAdverts>& network : Networks()) {
    // For example, with &AAdverts::Popup this calls network->Popup(). A network without that
    // format gives null, and so does the cast below, so it is skipped. The network that shows the
    // ad is notified like the others.
    Ref<Part> networkPart = ((*network).*getPart)();
    // Only some networks need to know which ads are shown.
    if (auto* listener = dynamic_cast<IOnAdShownListener*>(networkPart.Get())) listener->OnAdShown(placementId);
  }
}

bool BaseAdsManager::ShowInterstitialIfReady(const std::string& placementId) {
  Ref<IInterstitialAds> interstitial = HasRemoveAds ? nullptr : FindInterstitial();
  // ShowIfReady can still refuse an ad that IsLoaded reported. Sound is muted only after it
  // succeeds, because no close event would follow to unmute it.
  if (!interstitial || !interstitial->ShowIfReady()) return false;
  if (MuteOnInterstitial) MuteSoundsAndMusic();
  NotifyAdShown(&AAdverts::Interstitial, placementId);
  return true;
}

bool BaseAdsManager::ShowPopupIfReady(const std::string& source) {
  Ref<IPopupAds> popup = HasRemoveAds ? nullptr : FindPopup();
  if (!popup || !popup->ShowIfReady(source)) return false;
  NotifyAdShown(&AAdverts::Popup, source);
  return true;
}

bool BaseAdsManager::ShowRewardedVideoIfReady(const std::string& placementId) {
  // HasRemoveAds isn't checked here or for offer walls, unlike for the other formats.
  Ref<IRewardedVideoAds> video = FindVideo();
  if (!video || !video->ShowIfReady(placementId)) return false;
  MuteSoundsAndMusic();
  // The watch result turns the sound back on, and the close event resets this flag. A network
  // therefore has to report both for every video it shows.
  isVideoPlaying = true;
  videoPlaying(true);
  NotifyAdShown(&AAdverts::RewardedVideo, placementId);
  return true;
}

bool BaseAdsManager::ShowOfferWallIfReady(const std::string& placementId) {
  Ref<IOfferWallAds> wall = OfferWall();
  if (!wall || !wall->ShowIfReady(placementId)) return false;
  if (MuteOnOfferWall) MuteSoundsAndMusic();
  NotifyAdShown(&AAdverts::OfferWall, placementId);
  return true;
}

bool BaseAdsManager::ShowBannerIfReady(BannerPosition position, BannerSize size) {
  Ref<IBannerAds> banner = HasRemoveAds ? nullptr : FindBanner(position);
  if (!banner) return false;
  isBannerVisible = banner->ShowIfReady(position, size);
  if (isBannerVisible) OnBannerVisibilityChangSignal(true);
  return isBannerVisible;
}

void BaseAdsManager::HideBanner(BannerPosition position) {
  // Until a banner has been shown successfully, there is nothing to hide and no event is raised.
  Ref<IBannerAds> banner = isBannerVisible ? FindBanner(position) : nullptr;
  if (!banner) return;
  banner->Hide(position);
  OnBannerVisibilityChangSignal(false);
}

void BaseAdsManager::GetOfferWallCurrencyUpdate(OfferWallCallback onReceived) {
  // Without an offer wall, the callback runs before this function returns, so callers must be
  // ready for that.
  if (Ref<IOfferWallAds> wall = OfferWall()) wall->GetCurrencyUpdate(std::move(onReceived));
  else onReceived({}, "OfferWall not available");
}

// Returns the component of the first network that has an ad of this format available. Null if there is none.
template <class Part>
static Ref<Part> FindLoaded(const std::vector<Ref<AAdverts>>& networks, Ref<Part> (AAdverts::*getPart)() const,
                            auto... arguments) {
  // The order of the list decides. If A has no video component, and B and C both have a loaded
  // video, B's component is returned. The extra arguments go to IsLoaded, which needs a position
  // and a size for banners and nothing for other formats.
  for (const Ref<AAdverts>& network : networks) {
    Ref<Part> networkPart = ((*network).*getPart)();
    if (networkPart && networkPart->IsLoaded(arguments...)) return networkPart;
  }
  return nullptr;
}

std::vector<Ref<AAdverts>> PriorityAdsManager::Networks() const {
  std::vector<Ref<AAdverts>> networks;
  // The order of the groups is the order of the search: {A, B}, {C} and {D} give A, B, C, D. The
  // middle group isn't rotated. List a network only once, because Started subscribes once per
  // entry. Null entries are dropped, so callers can dereference each element.
  for (const auto* group : {&FirstPriority, &MiddleRoundRobin, &BackFill}) {
    for (const Ref<AAdverts>& network : *group) {
      if (network) networks.push_back(network);
    }
  }
  return networks;
}

std::vector<Ref<AAdverts>> PriorityAdsManager::GetAdverts() const {
  std::vector<Ref<AAdverts>> networks = Networks();
  if (MockAdverts) networks.push_back(MockAdverts);
  return networks;
}

Ref<IInterstitialAds> PriorityAdsManager::FindInterstitial() const {
  return FindLoaded(Networks(), &AAdverts::Interstitial);
}
Ref<IPopupAds> PriorityAdsManager::FindPopup() const { return FindLoaded(Networks(), &AAdverts::Popup); }
Ref<IRewardedVideoAds> PriorityAdsManager::FindVideo() const {
  return FindLoaded(Networks(), &AAdverts::RewardedVideo);
}
Ref<IBannerAds> PriorityAdsManager::FindBanner(BannerPosition position) {
  // The search asks for the normal size, whatever size will be shown. The component is kept once
  // found, so that HideBanner reaches the one that showed the banner. While none is found, each
  // call searches again.
  if (!currentBannerAds) currentBannerAds = FindLoaded(Networks(), &AAdverts::Banner, position, BannerSize::Normal);
  return currentBannerAds;
}

std::vector<Ref<AAdverts>> SingleAdsManager::Networks() const {
  return Adverts ? std::vector{Adverts} : std::vector<Ref<AAdverts>>();
}
Ref<IInterstitialAds> SingleAdsManager::FindInterstitial() const {
  return FindLoaded(Networks(), &AAdverts::Interstitial);
}
Ref<IPopupAds> SingleAdsManager::FindPopup() const { return FindLoaded(Networks(), &AAdverts::Popup); }
Ref<IRewardedVideoAds> SingleAdsManager::FindVideo() const { return FindLoaded(Networks(), &AAdverts::RewardedVideo); }
bool SingleAdsManager::IsBannerReady() const {
  // Asks only about a normal banner at the top. FindBanner in this class doesn't check whether
  // anything is loaded, so ShowBannerIfReady relies on the component's own ShowIfReady.
  return bool(FindLoaded(Networks(), &AAdverts::Banner, BannerPosition::Top, BannerSize::Normal));
}

}  // namespace Kelvar::Adverts
