#include "clans/clans_handler.h"

#include "base/text.h"
#include "clans/clans_content_controller.h"
#include "clans/join_clan_controller.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "figure/paths.h"
#include "inbox/inbox_controller.h"
#include "net/clan_actions.h"
#include "net/leaderboard_actions.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using namespace Net::Api;
using Extensions::EqualsIgnoreCase;
using Lib::Ui::UiManager;

static void PlaySfx(std::string_view name) { Game().SoundManager->PlaySfx(name); }

void ClansHandler::OnJoinClan(const std::string& clanKey, const std::string& password) {
  // Also called if the clan doesn't accept the player, for example because the password is wrong.
  auto onResponse = [this](const JoinClanResponse& response) {
    if (!response.Success() || !EqualsIgnoreCase(response.JoinResult, "ok"))
      return ClansUtils::JoinClanError(response.JoinResult);
    PlaySfx("ClanJoined");
    clans.Refresh();
  };
  // Called instead of `onResponse` if joining is no longer possible, for example because the clan no longer exists.
  // Refreshes the list to remove the clan.
  auto onOutdated = IfAlive(&clans, [this] { clans.Refresh(); });
  Player().Actions->Clans->JoinClan(clanKey, password, {WithInputLock(&clans, onResponse), onOutdated});
}

// Handles the server's response to creating or editing a clan. Calls `onFinished` first to close the window, because
// Refresh may replace the page behind it.
static void HandleResult(ClansContentController& clans, const std::string& result,
                         const ClansHandler::Finished& onFinished, const ClansHandler::Failed& onFailed) {
  if (!EqualsIgnoreCase(result, "ok")) {
    if (onFailed) onFailed(result);
    return;
  }
  if (onFinished) onFinished();
  clans.Refresh();
}

void ClansHandler::OnCreateClan(const std::string& clanName, const std::string& description, const std::string& iconId,
                                const std::string& password, Finished onClanCreated, Failed onFailed) {
  auto onResponse = [=, this](const CreateClanResponse& response) {
    if (EqualsIgnoreCase(response.CreateResult, "ok")) PlaySfx("ClanJoined");
    HandleResult(clans, response.CreateResult, onClanCreated, onFailed);
  };
  Player().Actions->Clans->CreateClan(clanName, description, iconId, password, WithInputLock(&clans, onResponse));
}

void ClansHandler::OnEditClan(const std::string& description, const std::string& iconId, const std::string& password,
                              Finished onClanEdited, Failed onFailed) {
  auto onResponse = [=, this](const EditClanResponse& response) {
    HandleResult(clans, response.EditResult, onClanEdited, onFailed);
  };
  Player().Actions->Clans->EditClan(description, iconId, password, WithInputLock(&clans, onResponse));
}

void ClansHandler::OnLeaveClan() {
  // Also called if the request fails because the player has just been removed from the clan.
  auto refresh = IfAlive(&clans, [this] {
    clans.Refresh();
    Game().InboxController->CheckInbox();  // The server sends an unclaimed clan chest to the inbox.
  });
  Player().Actions->Clans->LeaveClan({WithInputLock(refresh), refresh});
}

// Searches for clans and lists them. Ignores the result if the player has joined a clan in the meantime, because the
// list of clans to join is no longer shown.
void ClansHandler::OnClanSearch(const std::string& query, const std::string& country, int minTrophies, int maxTrophies,
                                int minSize, int maxSize) {
  auto onResponse = [this](const FindClanResponse& response) {
    if (Ref<JoinClanController> list = clans.CurrentContent ? clans.CurrentContent->Get<JoinClanController>() : nullptr)
      list->CreateClansItems(response.Clans);
  };
  Player().Actions->Clans->FindClan(query, country, minTrophies, maxTrophies, minSize, maxSize,
                                    WithInputLock(&clans, onResponse));
}

void ClansHandler::GetSuggestedClans(std::function<void(const Clans&)> onGetClans) {
  auto onResponse = [=](const GetSuggestedClansResponse& response) { onGetClans(response.Clans); };
  Player().Actions->Clans->GetSuggestedClans(WithInputLock(&clans, onResponse));
}

void ClansHandler::GetClansLeaderboard(std::function<void(const GetClansLeaderboardResponse&)> onGetClans) {
  Player().Actions->Leaderboards->GetClansLeaderboard(LeaderboardTypes::Clans,
                                                      WithInputLock(&clans, std::move(onGetClans)));
}

namespace ClansUtils {

bool CanRequestEpicCards(const Clan& clan) {
  return clan.ClanChest.AllowsEpicRequests(TimeUtils::UnixTimeNowMilliseconds(), Player().Data.Globals);
}

int GetClanTrophies(const std::vector<Usr::Data::UserInfo>& members) {
  int totalTrophies = 0;
  for (const Usr::Data::UserInfo& member : members) {
    const int* trophies = member.LastKnownTrophies.Find(Db::Globals::FIRST_ARENA);
    totalTrophies += trophies ? *trophies : 0;
  }
  return totalTrophies;
}

Ref<const Engine::Sprite> GetFlag(const std::string& iconId) {
  return Engine::World::Current().Assets.Load<const Engine::Sprite>(Paths::ClanFlagsPath + iconId);
}

static const char* FindJoinErrorTextKey(const std::string& error) {
  if (error == "clanFull") return "STR_CLANS_FULL_CLAN";
  if (error == "banned") return "STR_CLANS_KICKED_JOIN";
  if (error == "wrongPassword") return "STR_CLANS_WRONG_PASSWORD";
  return nullptr;
}

void JoinClanError(const std::string& error) {
  const char* textKey = FindJoinErrorTextKey(error);
  if (!textKey) return;
  PlaySfx("AnswerWrong");
  constexpr bool closeImmediately = true;
  UiMessageBox::OpenMessage("", Lib::Ui::Translate(textKey), {}, closeImmediately);
}

static void RefreshSection() {
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  if (frame && frame->GetMiddleContent()) frame->GetMiddleContent()->Refresh();
}

void GetClanInfo(const std::string& clanKey, std::function<void(const Clan&)> onClanLoaded,
                 std::function<void()> onResponse) {
  Player().Actions->Clans->GetClanInfo(clanKey, [=](const GetClanInfoResponse& response) {
    if (onResponse) onResponse();
    if (response.Success()) return onClanLoaded(response.Clan);
    Ref<Lib::Ui::WindowController> infoWindow =
        UiManager::Current()->WindowManager.GetWindow(KvUiConfig::Window::ClanInfoWindow);
    // Only this window calls GetClanInfo for other clans. If it isn't open, the request was for the player's own clan
    // and failed because they have been removed from it.
    if (!infoWindow) return OnPlayerKickOutError();
    CloseWhenVisible(*infoWindow);
    RefreshSection();  // Removes the clan from the list.
    UiMessageBox::OpenMessage("", Lib::Ui::Translate("STR_MISSED_CLAN_GONE"));
  });
}

void KickClanMember(const std::string& memberKey, KickFromClanRequest::KickReason reason) {
  Player().Actions->Clans->KickFromClan(
      memberKey, std::string(NameOf(reason)),
      {WithQuietInputLock(RefreshSection), RefreshSection});  // Refresh after a failure, too: the member may have left.
}

void OnPlayerKickOutError() {
  Ref<UiManager> ui = UiManager::Current();
  if (ui->PopupQueue.IsLobbyOpen()) {
    HudHelper::OpenMainFrameContent("Battle");
    ui->WindowManager.CloseAllWindows();
  }
  ui->Context.InboxController->CheckInbox();  // The inbox contains a message with the reason.
}

}  // namespace ClansUtils

}  // namespace App::Ui
