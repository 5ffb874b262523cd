#pragma once

#include "clans/chat_controller.h"
#include "clans/clan_chat.h"
#include "clans/clan_controller.h"
#include "clans/clan_event.h"
#include "clans/clan_leaderboard.h"
#include "ui_common/bookmarks.h"

namespace App::Ui {

// The pages of the player's clan.
class ClanBookmarkController final : public BookmarkController {
public:
  enum Page { Members, Chat, Leaderboard, Events };

  std::function<void(int page)> OnPageRefresh;  // A page has come into view, or shows its news.

  void BookmarkClick(int index) override;
  void RefreshPage(int index) {
    if (OnPageRefresh) OnPageRefresh(index);
  }
  int GetActualPageIndex() const { return actualPage; }

private:
  int actualPage = 0;
};

// The player's own clan: everybody in it, their chat, how it stands among others, and the chest that they fill
// together.
class ActiveClanController final : public ClanContentBase {
public:
  RequiredRef<ClanController> ClanCntr;
  RequiredRef<ChatController> ChatCntr;
  RequiredRef<ClanLeaderboardController> LeaderboardCntr;
  RequiredRef<ClanEventController> EventCntr;
  RequiredRef<ClanBookmarkController> BookmarksCntr;
  RequiredRef<Lib::Ui::Comp::CButton> LeaveBtn;
  RequiredRef<Lib::Ui::Comp::CButton> EditBtn;  // For who leads the clan.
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
  void ShowPage(int page);
  void Leave();
  void OpenEditWindow();

  ClanChat clanChat{*this};
  std::string clanKey;
  bool isClosed = false;  // Another section of the lobby is shown.
};

}  // namespace App::Ui
