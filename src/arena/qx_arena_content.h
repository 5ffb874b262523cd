#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "arena/league_list.h"
#include "net/battle_responses.h"
#include "net/leaderboard_actions.h"
#include "player/summoner_stage.h"
#include "rewards/chest_slot_controller.h"
#include "ui/main_frame.h"

namespace App::Ui {

// The lobby's arena section: shows the player's league and chests, and starts battles against other players. Requests
// an opponent and the leaderboard in advance, when the section opens.
class QxArenaContentController final : public Lib::Ui::MainFrameMiddleController, public IQxArenaContent {
public:
  RequiredRef<Lib::Ui::Comp::CButton> ArenaButton, LeaderboardButton, FightButton, FacebookSyncButton,
      BackToLandingButton;
  Ref<Lib::Ui::Comp::CButton> ArenaInfoButton;
  RequiredRef<Engine::Label> LeagueNameText, LeagueNumber;
  RequiredRef<Engine::Object> LeagueImageContainer, ArenaListContainer;
  std::vector<Ref<ChestSlotController>> ChestSlots;  // Sorted by slot number.
  RequiredRef<Engine::Object> LeagueListPrefab;
  Ref<SummonerStage> Summoner;
  RequiredRef<Engine::Object> Ground;  // The parent of everything on the arena's ground.
  float OffsetWithoutBar = -96;        // The vertical offset of `Ground` while the lobby's button bar is hidden.
  FIELDS(ArenaButton, ArenaInfoButton, LeaderboardButton, FightButton, FacebookSyncButton, BackToLandingButton,
         LeagueNameText, LeagueNumber, LeagueImageContainer, ArenaListContainer, Required(ChestSlots), LeagueListPrefab,
         Summoner, Ground, OffsetWithoutBar)

  void Load() override;
  void Open() override;
  void Refresh() override;
  void Close() override;
  bool CanBeInterrupted() const override { return !isCovered; }
  void LanguageChanged(const std::string&) override { SetLeagueTitle(); }
  void Created() override;

  bool IsSomeChestUnlocking() const override;
  void RefreshLockedChests() override;
  void ActivateQuitButton(bool state) override;

private:
  void RequestArenaData();
  void RequestOpponent();
  void ShowChests();
  void ShowLeague();
  void SetLeagueTitle();

  void OnFightClick();
  Engine::Coroutine StartFight();
  void OnArenaClick();
  void OpenLeagueList();
  void OpenLeagueWindow();
  void OnLeaderboardClick();
  void OnFacebookSyncClick();
  void SignIn();
  void StartFacebookSyncPvp();

  int currentLeagueIndex = 0;
  // True while the section is closed, or covered by a chest's details or the league list.
  bool isCovered = false;
  std::optional<Net::Api::GetPvpCandidateResponse> pvpCandidate;
  std::optional<Net::Api::GetLeaderboardResponse> leaderboard;
  int requestId = 0;  // The ID of the latest requests. Responses to earlier ones are ignored.
  Ref<LeagueList> leagueList;
  Engine::CoroutineHandle fightCoroutine;
};

}  // namespace App::Ui
