#include "clans/clans_handler.h"

#include "base/text.h"
#include "clans/clans_content_controller.h"
#include "clans/join_clan_controller.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "figure/paths.h"
#include "inbox/inbox_controller.h"
#include "kit/closes_window.h"
#include "kit/time_utils.h"
#include "kit/ui_message_box.h"
#include "net/net_actions.h"
#include "player/hud_helper.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using namespace Net::Api;
using Extensions::SameInAnyCase;
using Lib::Ui::UiManager;

static void PlaySfx(std::string_view name) { Game().SoundManager->PlaySfx(name); }

// The section may be gone by the time that an answer comes: then it only ends the wait.
template <class Response>
static auto WhenAnswered(ClansContentController& clans,
                         std::function<void(ClansContentController&, const Response&)> then) {
  UiManager::Current()->ShowNetActionLoading(false);
  return [clans = Ref<ClansContentController>(&clans), then = std::move(then)](const Response& response) {
    if (clans) then(*clans, response);
    UiManager::Current()->HideNetActionLoading();
  };
}

void ClansHandler::OnJoinClan(const std::string& clanKey, const std::string& password) {
  auto joined = WhenAnswered<JoinClanResponse>(clans, [](ClansContentController& clans, const auto& response) {
    if (!response.Success() || !SameInAnyCase(response.JoinResult, "ok"))
      return ClansUtils::JoinClanError(response.JoinResult);
    PlaySfx("ClanJoined");
    clans.Refresh();
  });
  auto missed = [clans = Ref<ClansContentController>(&clans)] {
    if (clans) clans->Refresh();  // The clan is gone; so it leaves the list.
  };
  Player().Actions->JoinClan(clanKey, password, {joined, missed});
}

// What closes the window comes first: it is gone when the section shows something else.
static void Settle(ClansContentController& clans, const std::string& result, const ClansHandler::Finished& onFinished,
                   const ClansHandler::Failed& onFailed) {
  if (!SameInAnyCase(result, "ok")) {
    if (onFailed) onFailed(result);
    return;
  }
  if (onFinished) onFinished();
  clans.Refresh();
}

void ClansHandler::OnCreateClan(const std::string& clanName, const std::string& description, const std::string& iconId,
                                const std::string& password, Finished onClanCreated, Failed onFailed) {
  Player().Actions->CreateClan(
      clanName, description, iconId, password,
      WhenAnswered<CreateClanResponse>(clans, [=](ClansContentController& clans, const auto& response) {
        if (SameInAnyCase(response.CreateResult, "ok")) PlaySfx("ClanJoined");
        Settle(clans, response.CreateResult, onClanCreated, onFailed);
      }));
}

void ClansHandler::OnEditClan(const std::string& description, const std::string& iconId, const std::string& password,
                              Finished onClanEdited, Failed onFailed) {
  Player().Actions->EditClan(
      description, iconId, password,
      WhenAnswered<EditClanResponse>(clans, [=](ClansContentController& clans, const auto& response) {
        Settle(clans, response.EditResult, onClanEdited, onFailed);
      }));
}

void ClansHandler::OnLeaveClan() {
  Player().Actions->LeaveClan(
      WhenAnswered<EmptyResponse>(clans, [](ClansContentController& clans, const auto&) { clans.Refresh(); }));
}

// Whoever has joined a clan meanwhile no longer sees a list.
void ClansHandler::OnClanSearch(const std::string& query, const std::string& country, int minTrophies, int maxTrophies,
                                int minSize, int maxSize) {
  auto show = [](ClansContentController& clans, const FindClanResponse& response) {
    if (Ref<JoinClanController> list = clans.CurrentContent ? clans.CurrentContent->Get<JoinClanController>() : nullptr)
      list->CreateClansItems(response.Clans);
  };
  Player().Actions->FindClan(query, country, minTrophies, maxTrophies, minSize, maxSize,
                             WhenAnswered<FindClanResponse>(clans, show));
}

void ClansHandler::GetSuggestedClans(std::function<void(const Clans&)> onGetClans) {
  Player().Actions->GetSuggestedClans(
      WhenAnswered<GetSuggestedClansResponse>(clans, [=](auto&, const auto& response) { onGetClans(response.Clans); }));
}

void ClansHandler::GetClansLeaderboard(std::function<void(const GetClansLeaderboardResponse&)> onGetClans) {
  Player().Actions->GetClansLeaderboard(
      LeaderboardTypes::Clans,
      WhenAnswered<GetClansLeaderboardResponse>(clans, [=](auto&, const auto& response) { onGetClans(response); }));
}

namespace ClansUtils {

bool CanRequestEpicCards(const Clan& clan) {
  return clan.ClanChest.AllowsEpicRequests(TimeUtils::UnixTimeNowMilliseconds(), Player().Data.Globals);
}

int GetClanTrophies(const std::vector<Usr::Data::UserInfo>& members) {
  int sum = 0;
  for (const Usr::Data::UserInfo& member : members) {
    const int* trophies = member.LastKnownTrophies.Find(Db::Globals::FIRST_ARENA);
    sum += trophies ? *trophies : 0;
  }
  return sum;
}

Ref<const Engine::Sprite> GetFlag(const std::string& iconId) {
  return Engine::World::Current().Assets.Load<const Engine::Sprite>(Paths::ClanFlagsPath + iconId);
}

void JoinClanError(const std::string& error) {
  const char* text = error == "clanFull"        ? "STR_CLANS_FULL_CLAN"
                     : error == "banned"        ? "STR_CLANS_KICKED_JOIN"
                     : error == "wrongPassword" ? "STR_CLANS_WRONG_PASSWORD"
                                                : nullptr;
  if (!text) return;
  PlaySfx("AnswerWrong");
  UiMessageBox::OpenMessage("", Lib::Ui::Translate(text), {}, true);
}

static void RefreshSection() {
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  if (frame && frame->GetMiddleContent()) frame->GetMiddleContent()->Refresh();
}

void GetClanInfo(const std::string& clanKey, std::function<void(const Clan&)> clanInfo,
                 std::function<void()> answered) {
  Player().Actions->GetClanInfo(clanKey, [=](const GetClanInfoResponse& response) {
    if (answered) answered();
    if (response.Success()) return clanInfo(response.Clan);
    Ref<Lib::Ui::WindowController> info =
        UiManager::Current()->WindowManager.GetWindow(KvUiConfig::Window::ClanInfoWindow);
    if (!info) return OnPlayerKickOutError();  // It was their own.
    CloseOnceSeen(*info);
    RefreshSection();  // It leaves the list.
    UiMessageBox::OpenMessage("", Lib::Ui::Translate("STR_MISSED_CLAN_GONE"));
  });
}

void KickClanMember(const std::string& memberKey, KickFromClanRequest::KickReason reason) {
  Ref<UiManager> ui = UiManager::Current();
  ui->ShowNetActionLoading(true, "", true);
  auto refresh = [ui] {  // Also when they have left by themselves.
    if (!ui) return;
    RefreshSection();
    ui->HideNetActionLoading();
  };
  Player().Actions->KickFromClan(memberKey, std::string(NameOf(reason)),
                                 {[refresh](const auto&) { refresh(); }, refresh});
}

// A letter says why.
void OnPlayerKickOutError() {
  Ref<UiManager> ui = UiManager::Current();
  if (ui->Surprises.StandsLobby()) {
    HudHelper::OpenMainFrameContent("Battle");
    ui->WindowManager.CloseAllWindows();
  }
  ui->Context.InboxController->CheckInbox();
}

}  // namespace ClansUtils

}  // namespace App::Ui
