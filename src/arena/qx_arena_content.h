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

// The lobby's arena: the player's league, the chests that they won, and the way into a fight against another player.
// Who that will be, and how the others stand, the server is asked as soon as the section opens.
class QxArenaContentController final : public Lib::Ui::MainFrameMiddleController, public IQxArenaContent {
public:
  RequiredRef<Lib::Ui::Comp::CButton> ArenaButton, LeaderboardButton, FightButton, FacebookSyncButton,
      BackToLandingButton;
  Ref<Lib::Ui::Comp::CButton> ArenaInfoButton;
  RequiredRef<Engine::Label> LeagueNameText, LeagueNumber;
  RequiredRef<Engine::Object> LeagueImageContainer, ArenaListContainer;
  std::vector<Ref<ChestSlotController>> ChestSlots;  // By their number.
  RequiredRef<Engine::Object> LeagueListPrefab;
  Ref<SummonerStage> Summoner;
  RequiredRef<Engine::Object> Ground;  // All that stands on the sand...
  float OffsetWithoutBar = -96;        // ... lower where the lobby's bar isn't seen.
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
  void SendRequest();
  void RequestOpponent();
  void LoadChests();
  void ShowLeague();
  void SetLeagueTitle();

  void OnFightClick();
  Engine::Coroutine Fight();
  void OnArenaClick();
  void OnLeaderboardClick();
  void OnFacebookSyncClick();
  void SignIn();
  void StartFacebookSyncPvp();

  int currentLeagueIndex = 0;
  bool isCovered = false;  // By a chest, or the list of leagues.
  std::optional<Net::Api::GetPvpCandidateResponse> pvpCandidate;
  std::optional<Net::Api::GetLeaderboardResponse> leaderboard;
  int requestId = 0;  // Answers to an earlier one are dropped.
  Ref<LeagueList> leagueList;
  Engine::CoroutineHandle fight;
};

}  // namespace App::Ui
