/*
 * Shows the clan named in the window's parameter and lets an eligible player join it. Init
 * displays the loading wheel and starts the request. The clan view's OnClanInfoLoaded event then
 * replaces the wheel with the content and decides whether the join button appears. A tap leads to
 * JoinClan, either directly or through the password window.
 */
#include "clans/clan_info_window.h"

#include "clans/clan_password_window.h"
#include "clans/clans_content_controller.h"
#include "data/globals.h"
#include "data/user.h"
#include "net/clan_actions.h"
#include "player/hud_helper.h"
#include "progress/clans_utils.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

void ClanInfoController::Created() {
  WindowController::Created();
  // This listener has to be in place before Init requests the clan, because it is what removes the
  // loading wheel.
  Clan->OnClanInfoLoaded.Add<&ClanInfoController::OnClanInfoLoaded>(this);
  BtnJoin->Clicked.Add<&ClanInfoController::OnJoinClick>(this);
}

void ClanInfoController::Init(const std::any& param) {
  const auto* data = std::any_cast<ClanInfoData>(&param);
  if (!data) throw Error("ClanInfoWindow: expected a ClanInfoData");
  infoData = *data;
  NetLoadingWheel->SetActive(true);
  Clan->Owner()->SetActive(false);
  BtnJoin->Owner()->SetActive(false);
  Clan->Init(infoData.ClanKey);
}

static bool IsFull(const Net::Api::Clan& clan, const Usr::User& player) {
  return int(clan.Members.size()) >= player.Data.Globals.ClanMemberLimit;
}

void ClanInfoController::OnClanInfoLoaded(const Net::Api::Clan& clan) {
  NetLoadingWheel->SetActive(false);
  Clan->Owner()->SetActive(true);
  const Usr::User& player = Player();
  // Only show the button to players who have unlocked clans and aren't in one.
  if (!IsClanUnlocked(player) || !player.Profile.ClanKey.empty()) return;
  constexpr float buttonHeight = 130;  // The member list is shortened to make room for the button.
  // Shortens the list only while the button is still hidden. Otherwise, a second load with the
  // button visible would take away 260 instead of 130.
  if (!BtnJoin->Owner()->IsActiveSelf()) ScrollArea->SetOffsetMin(ScrollArea->OffsetMin() + Vector2{0, buttonHeight});
  BtnJoin->Owner()->SetActive(true);
  BtnJoin->GreyUnless(!IsFull(clan, player));
}

void ClanInfoController::OnJoinClick() {
  // The button only appears once the clan has been loaded, so Clan() isn't null here.
  const Net::Api::Clan& clan = *Clan->Clan();
  if (IsFull(clan, Player())) return ClansUtils::JoinClanError("clanFull");
  if (!clan.UsePassword) return JoinClan(infoData.ClanKey, "");
  // The password window calls back later, when this window may no longer exist, hence IfAlive.
  ClanPasswordWindowController::PasswordData data{
      {.Key = infoData.ClanKey, .Name = clan.Name},
      IfAlive(this, [this](const std::string& key, const std::string& password) { JoinClan(key, password); })};
  Context->WindowManager->OpenWindow(KvUiConfig::Window::ClanPasswordWindow, data);
}

void ClanInfoController::JoinClan(const std::string& key, const std::string& password) {
  if (infoData.OpenFrom == OpenFrom::CLANS && infoData.ClansCntr) {
    infoData.ClansCntr->Handler.OnJoinClan(key, password);  // Also shows the new clan in the open clan section.
  } else {
    // Captures nothing, because this window is closed below without waiting for the response.
    // Everything it needs comes from Game().
    auto onJoined = [](const Net::Api::JoinClanResponse& response) {
      if (response.JoinResult != "ok") return ClansUtils::JoinClanError(response.JoinResult);
      Game().SoundManager->PlaySfx("ClanJoined");
      HudHelper::OpenMainFrameContent("Clans");
      Game().WindowManager->CloseAllWindows();
    };
    Player().Actions->Clans->JoinClan(key, password, WithInputLock(onJoined));
  }
  Context->WindowManager->CloseWindow(Name());
}

}  // namespace App::Ui
