/*
 * Passes sign-in, scores and achievements on to the device's IGameService, which is looked up
 * again for each call. Reports and the leaderboard and achievement screens are skipped unless the
 * player is signed in. ProcessUserUpdate works out what the player has achieved and calls the
 * virtual report methods, so GooglePlayGamesController can replace the IDs before they reach the
 * service.
 */
#include "social/social_platform_controller.h"

#include <algorithm>

#include "data/globals.h"
#include "data/user.h"
#include "framework/service_locator.h"
#include "services/services.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App {

// The result can be null, so check it before use. IsLoggedIn includes this check.
static Ref<IGameService> Service() { return Kelvar::AGame::Service<IGameService>(); }

std::unique_ptr<SocialPlatformController> SocialPlatformController::GetController() {
  return std::make_unique<GooglePlayGamesController>();
}

void SocialPlatformController::Login(std::function<void(bool)> onComplete, bool showLoadingWheel) {
  if (showLoadingWheel) onComplete = Ui::WithInputLock(std::move(onComplete), "SocialLogin");
  // Without a service, the failure is still reported, but through CallLater instead of directly
  // from within Login.
  if (Ref<IGameService> service = Service()) service->Authenticate(std::move(onComplete));
  else Engine::CallLater(Lib::Ui::UiManager::Current(), 0, [=] { onComplete(false); });
}

bool SocialPlatformController::IsLoggedIn() const { return Service() && Service()->IsAuthenticated(); }
std::string SocialPlatformController::GetUserId() const { return Service() ? Service()->UserId() : ""; }

void SocialPlatformController::ReportTrophies(int trophies) {
  if (IsLoggedIn()) Service()->ReportScore("arena_leaderboard", trophies);
}
void SocialPlatformController::ReportAchievement(const std::string& achievementId) {
  // Achievements are reported as completed in one go, without partial progress.
  constexpr int completedPercent = 100;
  if (IsLoggedIn()) Service()->ReportProgress(achievementId, completedPercent);
}
void SocialPlatformController::OpenLeaderboards() {
  if (IsLoggedIn()) Service()->ShowLeaderboard("");
}
void SocialPlatformController::OpenAchievements() {
  if (IsLoggedIn()) Service()->ShowAchievements();
}

void SocialPlatformController::ProcessUserUpdate(const Usr::User* user) {
  if (!user || !IsLoggedIn()) return;
  constexpr int requiredBattles = 20;
  const Usr::Data::UserProfile& player = user->Profile;
  // A player without an entry for the first arena reports nothing, rather than 0 trophies.
  if (const int* trophies = player.Trophies.Find(Db::Globals::FIRST_ARENA)) ReportTrophies(*trophies);
  // With 19 wins nothing is reported. From 20 on, the condition stays true, so each later update
  // reports the achievement again.
  if (player.Progress.PveBattlesWon >= requiredBattles) ReportAchievement("won_20_pve_battles");
  if (player.Progress.PvpBattlesWon >= requiredBattles) ReportAchievement("won_20_pvp_battles");
  // A single card with two stars is enough.
  if (std::ranges::any_of(player.Cards.OwnedCards, [](const auto& card) { return card.second.Stars() > 1; }))
    ReportAchievement("evolve_hero");
}

static constexpr auto LeaderboardId = "vyx_trophies";  // Google Play's ID for the game's only leaderboard.

GooglePlayGamesController::GooglePlayGamesController() {
  // The exchange returns the old value: false for the first controller, which continues, and true
  // for later ones. The flag is set before the callback is registered, so a second controller
  // can't register another one in the meantime.
  if (std::exchange(activated, true)) return;
  Kelvar::AGame::WhenService<IGameService>([](IGameService& service) { service.Activate(); });
}

void GooglePlayGamesController::Logout() {
  if (Service()) Service()->SignOut();
}
void GooglePlayGamesController::ReportTrophies(int trophies) {
  if (IsLoggedIn()) Service()->ReportScore(LeaderboardId, trophies);
}
void GooglePlayGamesController::OpenLeaderboards() {
  if (IsLoggedIn()) Service()->ShowLeaderboard(LeaderboardId);
}
void GooglePlayGamesController::ReportAchievement(const std::string& achievementId) {
  // Google Play uses different IDs for these achievements.
  bool hasOwnId =
      achievementId == "won_20_pvp_battles" || achievementId == "won_20_pve_battles" || achievementId == "evolve_hero";
  // For example, "evolve_hero" becomes "vyx_evolve_hero". Other IDs are passed on unchanged. The
  // base method checks that the player is signed in.
  SocialPlatformController::ReportAchievement(hasOwnId ? "vyx_" + achievementId : achievementId);
}

}  // namespace App
