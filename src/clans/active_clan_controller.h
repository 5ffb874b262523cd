#pragma once

#include "clans/chat_controller.h"
#include "clans/clan_chat.h"
#include "clans/clan_controller.h"
#include "clans/clan_event.h"
#include "clans/clan_leaderboard.h"
#include "ui_common/bookmarks.h"

namespace App::Ui {

// The tabs for switching between the pages of the player's clan.
class ClanBookmarkController final : public BookmarkController {
public:
  enum Page { Members, Chat, Leaderboard, Events };

  std::function<void(int page)> OnPageRefresh;  // Called when a page is opened or needs to be updated.

  void BookmarkClick(int index) override;
  void RefreshPage(int index) {
    if (OnPageRefresh) OnPageRefresh(index);
  }
  int GetActualPageIndex() const { return actualPage; }

private:
  int actualPage = 0;
};

// The player's own clan: its members, the chat, the clan leaderboard and the clan chest.
class ActiveClanController final : public ClanContentBase {
public:
  RequiredRef<ClanController> ClanCntr;
  RequiredRef<ChatController> ChatCntr;
  RequiredRef<ClanLeaderboardController> LeaderboardCntr;
  RequiredRef<ClanEventController> EventCntr;
  RequiredRef<ClanBookmarkController> BookmarksCntr;
  RequiredRef<Lib::Ui::Comp::CButton> LeaveBtn;
  RequiredRef<Lib::Ui::Comp::CButton> EditBtn;  // Only visible to the clan leader.
  RequiredRef<Engine::Object> CreateClanWindowPrefab;
  FIELDS(ClanCntr, ChatCntr, LeaderboardCntr, EventCntr, BookmarksCntr, LeaveBtn, EditBtn, CreateClanWindowPrefab)

  Ref<App::Ui::ClansContentController> ClansContentController;

  void Init(App::Ui::ClansContentController& clans);
  void Refresh();
  void Close() override;
  void OnLanguageChanged() {
    EventCntr->OnLanguageChanged();
    ChatCntr->OnLanguageChanged();
  }

private:
  void OnClanInfoLoaded(const Net::Api::Clan& clan);
  void ReloadClan();
  void RefreshPage(int page);
  void Leave();
  void OpenEditWindow();

  ClanChat clanChat{*this};
  std::string clanKey;
  bool isClosed = false;  // Set when the player leaves the clan section, and reset when they return.
};

}  // namespace App::Ui
