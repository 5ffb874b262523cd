/*
 * Shows interstitial and rewarded video ads one at a time and reports each result to the caller's
 * callback. AdController talks to the ad service: Show stores the callback and starts a timeout,
 * and either a signal from the service or the timeout leads to Finish. AdHelper sits above it and
 * decides from features, missions and saved counters whether an ad may be offered. It also wraps
 * the callbacks in an input lock.
 */
#include "services/ad_controller.h"

#include "base/version.h"
#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "framework/service_locator.h"
#include "services/analytics_manager.h"
#include "services/iron_source.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/time_utils.h"

namespace App {

using Ads::ShowResult, Ads::Status;
using Kelvar::AGame;
namespace DataKey = Ui::KvUiConfig::DataKey;

void AdController::Init(const std::string& playerId) {
  AGame::WhenService<IAds>(IfAlive(this, [this, playerId](IAds& ads) {
    ads.OnInterstitialClosedSignal.Add<&AdController::OnInterstitialClosed>(this);
    ads.OnRewardedVideoResultSignal.Add<&AdController::OnRewardedVideoResult>(this);
    auto networks = ads.GetAdverts<Kelvar::Adverts::IronSourceAds::IronSourceAdverts>();
    if (!networks.empty()) networks.front()->Initialize(playerId, /*hasConsent*/ true);
  }));
  // Other code can ask for the video status without knowing this controller. The captured
  // reference is tested on each call, and a null one reads as no ad available.
  Ads::RewardedVideoStatus = [self = Ref<AdController>(this)] {
    return self ? self->GetStatus(Ads::Format::REWARDED_VIDEO) : Status::NotAvailable;
  };
}

Status AdController::GetStatus(Ads::Format format) const {
  constexpr int64_t minSecondsBetweenInterstitials = 60;
  Ref<IAds> ads = AGame::Service<IAds>();
  if (!ads) return Status::NotAvailable;
  if (format == Ads::Format::REWARDED_VIDEO) return ads->IsRewardedVideoReady() ? Status::Ready : Status::NotAvailable;
  // The limit is inclusive: after an attempt at second 1000, interstitials are ready again from
  // 1061 on. Rewarded videos have already returned above and have no such pause.
  bool wasJustShown = Ui::TimeUtils::UnixTimeNow() - interstitialTimeStamp <= minSecondsBetweenInterstitials;
  return !wasJustShown && ads->IsInterstitialReady() ? Status::Ready : Status::NotAvailable;
}

// Doesn't check the pause between interstitials itself, so callers ask GetStatus first. A true
// result means that the callback is kept for later; if the service shows nothing, the callback
// gets Failed before this returns false.
bool AdController::Show(Ads::Format format, Ads::AdPlaces place, Ads::Callback callback) {
  Ref<IAds> ads = AGame::Service<IAds>();
  if (!ads) return false;
  bool isInterstitial = format == Ads::Format::INTERSTITIAL;
  // Set the time even if no ad can be shown, so that the game also waits after a failed attempt.
  if (isInterstitial) interstitialTimeStamp = Ui::TimeUtils::UnixTimeNow();
  std::string placeName(NameOf(place));
  bool isShown = false;
  // The timeout doubles as the sign that an ad is running. A second request then fails at once
  // with its own callback, and the first one's callback stays pending.
  bool isOtherAdRunning = bool(timeout);
  if (!isOtherAdRunning) {
    isShown = isInterstitial ? ads->ShowInterstitialIfReady(placeName) : ads->ShowRewardedVideoIfReady(placeName);
  }
  if (!isShown) {
    if (callback) callback(ShowResult::Failed);
    return false;
  }
  pendingCallback = std::move(callback);
  // The ad's result may arrive late. If it still hasn't arrived this many seconds after the player returns to the game,
  // the ad counts as failed.
  constexpr float maxReportDelay = 5;
  timeout = ServiceTimeout::Begin(IfAlive(this, [this] { Finish(ShowResult::Failed); }), maxReportDelay);
  return true;
}

void AdController::OnRewardedVideoResult(const std::string& place, bool isCompleted) {
  // A result that comes after the timeout finds no callback if no other ad has started since, but
  // it is still tracked below.
  Finish(isCompleted ? ShowResult::Finished : ShowResult::Skipped);
  AnalyticsManager::Instance().Track(isCompleted ? AnalyticsEvent::ad_watched : AnalyticsEvent::ad_skipped,
                                     Json::Object({{"format", NameOf(Ads::Format::REWARDED_VIDEO)}, {"place", place}}));
}

void AdController::OnInterstitialClosed() { Finish(ShowResult::Finished); }

// Reached from both signals and from the timeout. Taking the callback out of the field means that
// it runs at most once, whichever comes first.
void AdController::Finish(ShowResult result) {
  if (timeout) timeout->End();
  Ads::Callback callback = std::exchange(pendingCallback, nullptr);  // Cleared first: the callback may show another ad.
  if (callback) callback(result);
}

static bool AreAdsAllowed() {
  if (!AGame::Service<IAds>()) return false;
  // On Amazon, ads need a feature flag of their own; elsewhere an existing ad service is enough.
  return Version_Platform::Platform() != "Amazon" || Player().HasFeature(Experimentation::AmazonAds);
}
static bool AreVideoAdsUnlocked() { return Player().IsMissionFinished(Player().Data.Globals.VideoAdsEnabler); }

bool AdHelper::CanShowInterstitial() {
  if (!AreAdsAllowed() || !Player().HasFeature(Experimentation::InterstitialAds)) return false;
  int interval = Player().Data.Globals.ShowInterstitialEachXMission;
  const Engine::Settings& settings = *Game().DataSaver;
  // Use -1 if no battle has been counted yet, because 0 is a multiple of every interval.
  int battlesPlayed = settings.HasKey(DataKey::BattlesPlayedCount) ? settings.GetInt(DataKey::BattlesPlayedCount) : -1;
  // With an interval of 3, counts of 3 and 6 pass and 4 doesn't; -1 % 3 is -1 in C++, so it fails
  // as well. Testing the interval first avoids a division by zero.
  return interval > 0 && battlesPlayed % interval == 0;
}

bool AdHelper::CanShowRewardedVideo() {
  return AreAdsAllowed() && AreVideoAdsUnlocked() && Player().Profile.AdWatchesAvailable > 0;
}

bool AdHelper::AreShopVideoAdsEnabled() {
  const auto& tutorial = Game().UiManager->Tutorial;
  if (!AreAdsAllowed() || !AreVideoAdsUnlocked()) return false;
  // Without a tutorial object, its shop part counts as finished.
  return !tutorial || tutorial->IsTutorialPartFinished("ShopFreeItems");
}

bool AdHelper::CanShowShopRewardedVideo() {
  return AreShopVideoAdsEnabled() && Player().HasFeature(Experimentation::FreeShopStuffAds);
}

constexpr auto InputLockOwner = "an ad";  // Appears in the log if the input stays blocked for too long.

void AdHelper::ShowRewardedVideo(Ads::AdPlaces place, std::function<void()> onWatched) {
  Ref<AdController> controller = Game().AdController;
  // Returns silently if no video is ready, so `onWatched` is not called.
  if (!controller || controller->GetStatus(Ads::Format::REWARDED_VIDEO) != Status::Ready) return;
  auto onResult = [onWatched = std::move(onWatched)](ShowResult result) {
    // Skipped and failed videos end here without a call, so what `onWatched` grants depends on a
    // completed view.
    if (result == ShowResult::Finished) onWatched();
  };
  controller->Show(Ads::Format::REWARDED_VIDEO, place,
                   Ui::WithInputLock(onResult, InputLockOwner, Ui::InputLock::Spinner::Never));
}

bool AdHelper::ShowInterstitial(Ads::AdPlaces place, std::function<void()> onFinished) {
  const Lib::Ui::UiContext& context = Game();
  if (!context.AdController || !context.PersistentData->GetData<bool>(DataKey::ShowInterstitial)) return false;
  // Checked before the flag is removed, so an ad that isn't ready yet leaves the chance for a
  // later call. If Show itself fails, the flag is already used up.
  if (context.AdController->GetStatus(Ads::Format::INTERSTITIAL) != Status::Ready) return false;
  context.PersistentData->PopData<bool>(DataKey::ShowInterstitial);  // Allows at most one ad after each battle.
  auto isShown = std::make_shared<bool>(false);  // If Show fails, it calls `onClosed` while `isShown` is still false.
  auto onClosed = [isShown, onFinished = std::move(onFinished)] {
    if (*isShown) onFinished();
  };
  *isShown = context.AdController->Show(Ads::Format::INTERSTITIAL, place,
                                        Ui::WithInputLock(onClosed, InputLockOwner, Ui::InputLock::Spinner::Never));
  // Callers need this result: on false `onFinished` won't be called, and they have to go on by
  // themselves.
  return *isShown;
}

}  // namespace App
