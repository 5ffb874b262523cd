/*
 * Fills the profile window with the player's name, statistics and portrait, and connects its
 * buttons to other windows and pages. Created registers the handlers, and Init reads the profile
 * and decides which buttons are visible. Afterwards, only the name is refreshed, when an event
 * reports a change. The photo switch saves its option and then raises the player's OnVisualChanged
 * event, which makes the player's portraits choose again between photo and summoner.
 */
#include "player/profile_window.h"

#include <algorithm>

#include "common/experimentation.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/options.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;

// If this is empty, Init hides the button for the reward log. The player's ID is appended without
// a separator, so the address must end right where the ID belongs.
static const std::string& RewardsPage() { return Game().Session->Services.ServerController.RewardsPage; }

void ProfileController::Created() {
  WindowController::Created();
  // The handlers store only the pointer to the window's name. Pass a literal or another string
  // that outlives the button.
  auto openOnClick = [this](const Button& button, const char* window) {
    button->Clicked.Add(this, [=, this] { Context->WindowManager->OpenWindow(window); });
  };
  openOnClick(BtnPromoCode, "PromoCodeWindow");
  openOnClick(BtnChangeName, KvUiConfig::Window::PlayerNameWindow);
  BtnCustomize->Clicked.Add(this, [this] {
    // The wardrobe may still be open but hidden, because the player had to get coins first.
    constexpr bool immediately = true;
    Context->WindowManager->CloseWindow(KvUiConfig::Window::CustomisationWindow, immediately);
    Context->WindowManager->OpenWindow(KvUiConfig::Window::CustomisationWindow, Ref<Engine::Object>(Owner()));
  });
  BtnInvite->Clicked.Add(this, [] { UiHelper::FriendInvite(); });
  BtnRewardLog->Clicked.Add(this, [] { Engine::Device.OpenUrl(RewardsPage() + Player().Profile.Id); });
  BtnUseFcbPhoto->Switched.Add<&ProfileController::UseFcbPhotoClick>(this);
  Lib::Ui::Evt::Event::Register<&ProfileController::OnEventReceived>(this);
}

void ProfileController::Init(const std::any&) {
  const Usr::User& player = Player();
  ShowName();
  ShowStats();
  // AssetBundlesCheck is the ID of a mission. Before it is won, the map has only its first region.
  bool isWholeMapOpen = player.IsMissionFinished(player.Data.Globals.AssetBundlesCheck);
  BtnPromoCode->Owner()->SetActive(isWholeMapOpen);
  BtnInvite->Owner()->SetActive(player.HasFeature(Experimentation::AppInvites));
  BtnRewardLog->Owner()->SetActive(!RewardsPage().empty());
  // Without a photo address, ShowLook always shows the summoner, so the switch would have no
  // effect.
  BtnUseFcbPhoto->Owner()->SetActive(!player.Profile.Customization.ProfilePhotoUrl.empty());
  BtnUseFcbPhoto->Init(SwitchController::ST_FCB_PHOTO, Context->DataSaver->GetBool(Options::UseFacebookPhoto));
  constexpr float loadingDelay = 0.5f;  // In seconds. By then, the window's opening animation has ended.
  Summoner->ShowPlayer(loadingDelay);
}

// Separate from ShowStats, so that OnEventReceived can refresh the name alone.
void ProfileController::ShowName() {
  const Usr::Data::UserProfile& player = Player().Profile;
  LblName->SetText(TextUtils::GetOwnName(player.Name));
  VipBadge->SetActive(player.Vip);
}

void ProfileController::ShowStats() {
  const Usr::User& player = Player();
  const Usr::Data::UserProfile& profile = player.Profile;
  // Units with the ID prefix "MB_" aren't cards that players can own.
  auto cardCount = std::ranges::count_if(
      player.Data.Units, [](const auto& unit) { return !unit.first.starts_with("MB_") && unit.second.InTheGame; });
  auto formatNumber = TextUtils::GetNumberWithSpacing;
  LblAccountIDNumber->SetText(profile.Id);
  LblPvpBattlesWonCnt->SetText(formatNumber(profile.Progress.PvpBattlesWon));
  LblUnitKillsCnt->SetText(formatNumber(profile.Progress.MinionsKilled));
  // The second number counts all units that pass the filter above, whether or not the player owns
  // them.
  LblCardsObtainedCnt->SetText(std::to_string(profile.Cards.OwnedCards.Size()) + "/" + std::to_string(cardCount));

  const auto& levels = player.Data.UserLevels;
  // The first entry in the table belongs to level 1, and lower levels are treated as 1. With 30
  // entries, level 30 reads index 29, while level 31 is past the end and shows 0 health.
  auto level = size_t(std::max(profile.Level, 1));
  LblHP->SetText(formatNumber(level <= levels.size() ? levels[level - 1].Health : 0));
  const Db::CustomSettings* settings = player.Data.CustomSettings.Find("default");
  // If the default settings or their section for attacks are missing, attacks count as disabled.
  // The label below is filled in either case.
  AttackRow->SetActive(settings && settings->SummonerAttacks && settings->SummonerAttacks->Enabled);
  LblAttack->SetText(formatNumber(player.Data.Utils.ScaleCharacterAttack(profile.Level)));

  int maxLevel = player.Data.Globals.MaxSummonerLevel();
  bool isMaxLevel = profile.Level >= maxLevel;
  int requiredXp = isMaxLevel ? 0 : player.XpToNextLevel();
  LblLevel->SetText(Translate("STR_LEVEL") + ": " + std::to_string(profile.Level) + "/" + std::to_string(maxLevel));
  if (isMaxLevel) LblXP->SetText(Translate("STR_UNIT_PROGRESS_MAX"));
  else LblXP->SetText(formatNumber(profile.CurrentXp) + "/" + formatNumber(requiredXp));
  // 150 of 600 points fill a quarter of the bar, and negative points count as 0. A requirement of
  // 0, as at the highest level, shows a full bar and avoids a division by zero.
  ImgXpBarFill->SetFill(requiredXp > 0 ? float(std::max(profile.CurrentXp, 0)) / float(requiredXp) : 1);
}

void ProfileController::OnEventReceived(const Lib::Ui::Evt::Event& event) {
  // The name window is opened from this one, which can still be open when the name changes.
  if (event.Type == Lib::Ui::Evt::Types::PlayerNameChanged) ShowName();
}

// Updates all of the player's portraits. The photo is downloaded first, so that the portraits change only once.
void ProfileController::UseFcbPhotoClick(SwitchController& photoSwitch) {
  // Must come before OnVisualChanged is raised, because the portraits read the option while they
  // handle that event.
  Context->GameOptions->SetFacebookPhoto(photoSwitch.On());
  Ref<Usr::User> player = Context->User;
  // Captures the player but not the window, so the portraits are also updated if the window closes
  // during the download. The player is checked again for the same reason: it may be gone by then.
  auto updatePortraits = [player](const UiHelper::Photo&) {
    if (player) player->Events.OnVisualChanged();
  };
  // Switching the photo off needs no download. The callback ignores its argument, so null will do.
  if (!photoSwitch.On()) return updatePortraits(nullptr);
  // The photo itself isn't used here, since ShowLook requests the same address again. If there is
  // no photo, ShowLook falls back to the summoner.
  Engine::Run(Context->UiManager,
              UiHelper::GetProfilePhoto(player->Profile.Customization.ProfilePhotoUrl, updatePortraits));
}

}  // namespace App::Ui
