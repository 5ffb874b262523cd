/*
 * Makes the arena's components known to the world and provides sample parameters for three of its
 * windows. The samples are functions, so translations and the player's profile are read when a
 * sample is requested, not during registration.
 */
#include "arena/register.h"

#include "arena/arena_card.h"
#include "arena/arena_notif_controller.h"
#include "arena/leaderboard_window.h"
#include "arena/league_reward.h"
#include "arena/league_window.h"
#include "arena/qx_arena_content.h"
#include "arena/trophy_exchange.h"
#include "data/user.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/window_samples.h"

namespace App {

void RegisterArena(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<ArenaCardController, LeaderboardItem, LeaderboardWindowController, LeagueController, LeagueList>();
  classes
      .Add<LeagueListItem, LeagueListStrip, LeagueRewardController, LeagueWindowController, QxArenaContentController>();
  classes.Add<QxArenaNotifController, TrophyExchangeController>();

  auto& samples = Lib::Ui::WindowSamples;
  // Returns the type that LeagueWindowController::Init casts its parameter to, and the two have to
  // match. Index 3 goes with the number 4, and the bar is about 65% full.
  samples["LeagueWindow"] = [] {
    return LeagueWindowController::Params{.LeagueName = Lib::Ui::Translate("STR_ARENA_LEAGUE_4"),
                                          .LeagueNumber = Lib::Ui::Translate("STR_PVP") + " 4",
                                          .LeagueIndex = 3,
                                          .ActualTrophies = 380,
                                          .NeededTrophies = 449,
                                          .MinLeagueTrophies = 250};
  };
  samples["TrophyExchangeWindow"] = [] { return TrophyExchangeParams{.Trophies = 1200, .Gems = 35, .OnClaim = {}}; };
  samples["LeaderboardWindow"] = [] {
    Net::Api::GetLeaderboardResponse reply;
    // Trophies fall by 4 per row, from 900 to 104, so the 200 records are already sorted and stay
    // above zero.
    for (int i = 0; i < 200; i++)
      reply.Records.push_back({.Key = "k" + std::to_string(i),
                               .Id = "p" + std::to_string(i),
                               .Nick = "Player " + std::to_string(i + 1),
                               .Trophies = 900 - 4 * i});
    // This is the fourth row, with 888 trophies.
    reply.Records[3].Id = Player().Profile.Id;  // One of the rows is the player's own.
    return LeaderboardWindowController::ArenaContentControllerParams{reply};
  };
}

}  // namespace App
