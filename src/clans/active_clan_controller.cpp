/*
 * Runs the section for the player's own clan by connecting its info, chat, chest and tabs through
 * events. Init adds the handlers and calls Refresh, which requests the clan's data.
 * OnClanInfoLoaded then shows the section and connects the chat, provided that the player is
 * looking at it. Close stops the polling and sets isClosed, which Refresh resets when the player
 * returns.
 */
#include "clans/active_clan_controller.h"

#include "base/if_alive.h"
#include "clans/create_clan_controller.h"
#include "common/experimentation.h"
#include "data/user.h"
#include "engine/core/templates.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

void ClanBookmarkController::BookmarkClick(int index) {
  // If ShowPage refuses the page, the remembered index must stay on the page that is still open.
  if (!ShowPage(index)) return;
  actualPage = index;
  RefreshPage(index);
}

void ActiveClanController::Init(App::Ui::ClansContentController& clans) {
  ClansContentController = &clans;
  clanKey = Player().Profile.ClanKey;
  Owner()->SetActive(false);  // Hidden until the clan has been loaded.
  ChatCntr->Init(clans);
  EventCntr->Init(*this);
  // Links the chat's data in clanChat to its view in ChatCntr. Messages and connection changes go
  // to the view, while a rejected donation makes clanChat refresh.
  clanChat.OnMessagesUpdate.Add<&ChatController::SyncWithMessages>(ChatCntr.Get());
  clanChat.OnChatChanged.Add<&ActiveClanController::ReloadClan>(this);
  ChatCntr->OnDonationRejected.Add<&ClanChat::RefreshChat>(&clanChat);
  clanChat.OnConnectedToClan.Add<&ChatController::ConnectToClan>(ChatCntr.Get());
  clanChat.OnDisconnectedFromClan.Add<&ChatController::DisconnectFromClan>(ChatCntr.Get());
  ClanCntr->OnClanInfoLoaded.Add<&ActiveClanController::OnClanInfoLoaded>(this);
  ClanCntr->OnClanInfoLoaded.Add<&ChatController::OnClanInfoLoaded>(ChatCntr.Get());
  BookmarksCntr->OnPageRefresh = [this](int page) { RefreshPage(page); };
  LeaveBtn->Clicked.Add<&ActiveClanController::Leave>(this);
  EditBtn->Clicked.Add<&ActiveClanController::OpenEditWindow>(this);
  // Must come after the handlers have been added, since the loaded clan is reported through them.
  Refresh();
}

// Members and Chat have no work to do here; only the leaderboard and the chest are opened anew
// each time.
void ActiveClanController::RefreshPage(int page) {
  if (page == ClanBookmarkController::Leaderboard) LeaderboardCntr->Open(*ClansContentController, *ClanCntr);
  if (page == ClanBookmarkController::Events) EventCntr->Open();
}

// Loads the clan's current data. If the player is participating in the current clan chest, opens the chest page.
void ActiveClanController::Refresh() {
  isClosed = false;
  ClanCntr->Init(clanKey);
  const Net::Api::Clan* clan = ClanCntr->Clan();  // As last received from the server. Null before the first response.
  const Lib::Ui::UiContext& context = *ClansContentController->Context;
  bool isChestEnabled = Player().HasFeature(Experimentation::ClanChestEnabled);
  // BookmarkClick also refreshes the page through OnPageRefresh. While the clan is still null, the
  // chest page isn't selected, and the current tab stays open.
  if (isChestEnabled && clan && clan->ClanChest.IsParticipating(context.Session->UserKey()))
    BookmarksCntr->BookmarkClick(ClanBookmarkController::Events);
  else if (BookmarksCntr->GetActualPageIndex() == ClanBookmarkController::Leaderboard)
    BookmarksCntr->RefreshPage(ClanBookmarkController::Leaderboard);
}

// Runs after every load, including those started by ReloadClan, so the leader's edit button
// follows a change of leadership.
void ActiveClanController::OnClanInfoLoaded(const Net::Api::Clan& clan) {
  const Lib::Ui::UiContext& context = *ClansContentController->Context;
  Owner()->SetActive(true);
  EditBtn->Owner()->SetActive(clan.Leader == context.Session->UserKey());
  if (!isClosed) EventCntr->OnClanInfoLoaded();
  Ref<Lib::Ui::MainFrameController> frame = context.UiManager->GetController<Lib::Ui::MainFrameController>();
  // The lobby may create this section before the player opens it. Don't connect to the chat until it is visible.
  bool isSectionOpen = !isClosed && frame && frame->GetMiddleContent() == ClansContentController.Get();
  if (isSectionOpen) clanChat.ConnectToClan(clan);
}

// Unlike Refresh, this leaves isClosed and the open tab alone, so a late chat event doesn't make a
// closed section count as open.
void ActiveClanController::ReloadClan() { ClanCntr->Init(clanKey); }

void ActiveClanController::Leave() {
  auto onConfirmed = [this] {
    clanChat.DisconnectFromClan();
    ClansContentController->Handler.OnLeaveClan();
  };
  constexpr bool isDestructive = true;
  // The question may still be open when this controller is destroyed. IfAlive then drops the
  // answer.
  UiMessageBox::OpenYesNoMessage(Lib::Ui::Translate("STR_QUESTION_LEAVE_CLAN"), "STR_LEAVE", IfAlive(this, onConfirmed),
                                 /*onNo*/ {}, isDestructive);
}

void ActiveClanController::OpenEditWindow() {
  // Needs a loaded clan, because the pointer is null before the first response. The section, with
  // its edit button, is hidden until then.
  const Net::Api::Clan& clan = *ClanCntr->Clan();
  CreateClanController::ModeData currentValues{.Mode = CreateClanController::WindowMode::EDIT,
                                               .ClanName = clan.Name,
                                               .ClanDescription = clan.Description,
                                               .ClanIcon = clan.Icon,
                                               .UsePassword = clan.UsePassword,
                                               .ClanPassword = clan.CurrentPassword};
  Engine::Instantiate(CreateClanWindowPrefab, ClansContentController->PnlClanWindows)
      ->Get<CreateClanController>()
      ->Open(*ClansContentController, currentValues);
}

// Stops the chat updates. Switching to another clan page doesn't stop them.
void ActiveClanController::Close() {
  // A clan response that is still on its way sees this flag, and then neither updates the chest
  // nor reconnects the chat.
  isClosed = true;
  clanChat.StopPolling();
  EventCntr->Close();
}

}  // namespace App::Ui
