/*
 * Answers the requests about map missions, arena matches, live matches and leaderboards, working
 * on the player held in the Turn. A battle takes two requests: the start calls BeginBattle and
 * hands out the battlefield, and the finish checks the signed record and calls EndBattle, whose
 * result decides whether the fight can count as won. Map wins are paid by WinMission, arena wins
 * by FinishPvpMission itself, which also tries to put a chest into a slot. Map progress ties the
 * handlers together: won missions open the next ones, and FinishMapLeague raises the MapLeague
 * that IsOpen compares with.
 */
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "net/battle_actions.h"
#include "net/leaderboard_actions.h"
#include "server/battlefields.h"
#include "server/ladder.h"
#include "server/opponents.h"
#include "server/players.h"
#include "server/trophies.h"
#include "server/turn.h"

// The missions of the map and the matches of the arena, and what winning them brings.
namespace Server {

using namespace Net::Api;

namespace {

// Needs both the mission before and the league. With MapLeague 2, a mission of league 3 stays shut
// even if the one before it is finished. A mission that names none before it depends on the league
// alone.
bool IsOpen(const Turn& turn, const Db::Mission& mission) {
  bool isNext = mission.PreviousMissionId.empty() || turn.User.IsMissionFinished(mission.PreviousMissionId);
  return isNext && mission.League <= turn.Profile.Progress.MapLeague;
}

// A mission of the map that was won: the first time it opens the way on and brings its presents.
bool IsWonBefore(const Turn& turn, const std::string& mission) {
  // Two places have to be searched, because WinMission records camps in CampsWon and all other
  // missions in CompletedMissions.
  return turn.User.IsMissionFinished(mission) || std::ranges::count(turn.Account.CampsWon, mission) > 0;
}

void WinMission(Turn& turn, const std::string& id, Db::Reward& reward, std::string& chestType) {
  const Db::Mission& mission = turn.Data.Missions[id];
  // This has to be asked before the win is recorded below, or a first win would look like a
  // repeated one.
  bool isFirst = !IsWonBefore(turn, id);
  // A camp never enters CompletedMissions here. It is added to CampsWon at its first win only, so
  // repeated wins don't make that list grow.
  if (mission.MissionType != Db::MissionTypes::MapCamp) turn.Profile.Progress.CompletedMissions.insert(id);
  else if (isFirst) turn.Account.CampsWon.push_back(id);
  int league = std::max(mission.League, 1);
  // In league 3 a first win brings 40 + 30 = 70 coins and a later one 10 + 30 = 40. Missions with
  // a league below 1 are paid like league 1.
  reward.Soft = (isFirst ? 40 : 10) + 10 * league;
  if (isFirst) {
    if (const Db::MissionRewards* present = turn.Data.SpecialMissionRewards.Find(id)) {
      reward.Soft += present->OneTimeSC;
      reward.Hard += present->OneTimeHC;
      if (!present->SpecialCardReward.empty()) reward.Units.Set(present->SpecialCardReward, 1);
      if (!present->OneTimeCardReward.empty())
        reward.Units.Set(present->OneTimeCardReward, std::max(present->OneTimeCardAmount, 1));
    }
    std::string chest;
    // An override for this very mission goes before the chest that its icon and place on the map
    // would give.
    if (const Db::MissionRewardOverride* other = turn.Data.OverrideChests.Find(id)) {
      chest = other->Overriden;
    } else if (mission.MapIcon.ends_with("chest") && mission.League >= 1 &&
               size_t(mission.League) <= turn.Data.MapProgress.size()) {
      // Leagues and tiers count from 1 but the tables from 0, so league 2 with tier 3 reads
      // MapProgress[1][2]. The range checks around this also keep a zero from wrapping to a huge
      // index.
      const auto& tiles = turn.Data.MapProgress[size_t(mission.League) - 1];
      if (mission.Tier >= 1 && size_t(mission.Tier) <= tiles.size()) {
        const Db::ProgressTile& tile = tiles[size_t(mission.Tier) - 1];
        // Every icon ending in "chest" other than "Silverchest" gets the golden one.
        chest = mission.MapIcon == "Silverchest" ? tile.SilverChest : tile.GoldenChest;
      }
    }
    // A chest that SlotChests doesn't know brings nothing and leaves chestType as it was.
    if (const Db::SlotChestDefinition* definition = turn.Data.SlotChests.Find(chest)) {
      chestType = definition->ChestType;
      reward += turn.Unpack(chest);
      turn.Count(Tasks::openChestOnSnake, 1, {chestType});
    }
  }
  // This just fills in the type for the answer. Nothing is unpacked for it.
  if (chestType.empty()) chestType = "wooden";
  reward.Experience = 5 * league;
  // DoubleReward compares this same word with the type it is asked for and picks the multiplier by
  // it, so the two must stay equal.
  turn.GiveDoublable(reward, "pve_chest");
  CountVictory(turn, Place::Map, id);
}

// The chest of an arena battle goes into a free slot, or is lost.
int PutChestAway(Turn& turn, std::string& chestType) {
  // Returns the id of the slot used, or -1 if the slots are full, the chain is missing or empty,
  // or none of the chests looked at is known. In those cases ChestsWon stays, so the place in the
  // chain isn't used up.
  auto& slots = turn.Profile.ChestSlots;
  const auto* chain = turn.Data.ChestChain.Find("Default");
  if (slots.size() >= Turn::ChestSlots || !chain || chain->empty()) return -1;
  const Db::SlotChestDefinition* chest = nullptr;
  auto choice = int(turn.Boost(Boosters::PREMIUM_ARENA_DROPS));  // The best of the next ones.
  for (int i = 0; i < choice; i++) {
    // The chain starts over at its end: with 5 kinds, 9 chests won and a choice of 2, entries 4
    // and 0 are compared.
    const std::string& kind = (*chain)[size_t(turn.Account.ChestsWon + i) % chain->size()];
    const auto* next = turn.Data.SlotChests.Find(turn.Data.Utils.GetScaledChestId(kind, turn.User));
    // The chest with the most hours counts as the best, and of equal ones the earlier stays.
    if (next && (!chest || next->Hours > chest->Hours)) chest = next;
  }
  if (!chest) return -1;
  // Moves on by one however many were compared, so the next choice may see some of the same
  // entries again.
  turn.Account.ChestsWon++;
  chestType = chest->ChestType;
  int free = turn.FreeSlot();
  const int* league = turn.Profile.LeagueIndexes.Find(turn.User.MainArena());
  slots.push_back({.SlotId = free,
                   .ChestId = chest->ChestId,
                   .ReceivedAt = turn.Now,
                   .FromLeague = league ? *league : 0,
                   .AdWatchesAvailable = chest->AdWatchesAvailable});
  return free;
}

void StartMission(Turn& turn, const StartMissionRequest& ask, StartMissionResponse& answer) {
  // Either table may know the mission, but the check for an open way covers just those in
  // Data.Missions, and players with HasTools skip it.
  if (!turn.Data.Missions.Contains(ask.LevelId) && !turn.Data.AiDb.Missions.Contains(ask.LevelId))
    throw Refusal("Invalid/There is no mission \"" + ask.LevelId + "\"");
  const Db::Mission* mission = turn.Data.Missions.Find(ask.LevelId);
  if (mission && !turn.HasTools && !IsOpen(turn, *mission))
    throw Refusal("Invalid/No way leads to \"" + ask.LevelId + "\" yet");
  bool isDuel = mission && mission->MissionType == Db::MissionTypes::MapPvp;
  turn.BeginBattle(ask.LevelId, isDuel ? turn.Data.Globals.MapArena : "");
  answer.MissionTemplate = ask.LevelId;
  answer.EnvSetup = EnvironmentOf(turn.Data, ask.LevelId);
}

void FinishMission(Turn& turn, const FinishMissionRequest& ask, FinishMissionResponse& answer) {
  // Comes first, so that nothing is counted or given before the record was checked.
  CheckSignature(turn, ask.Record, ask.BattleKey);
  bool isReal = turn.EndBattle(ask.LevelId);
  if (isReal) CountDeeds(turn, ask.Record);
  bool isMatch = turn.Data.Missions[ask.LevelId].MissionType == Db::MissionTypes::MapPvp;  // Against a player's team.
  (isMatch ? turn.Profile.AnalyticsData.PvpMatchesPlayed : turn.Profile.AnalyticsData.PveMatchesPlayed)++;
  Db::CustomSettings rules =
      turn.Data.Utils.SelectBattleSettings("", isMatch ? turn.Data.Globals.MapArena : "", "Pve", ask.LevelId);
  // A fight that was lost or isn't real ends here without a reward and breaks the row of wins. It
  // still went into the matches played above.
  if (!isReal || !IsWon(ask.Record, rules)) return turn.StartCountingAnew(Tasks::winSnakeMathcesInRow);
  WinMission(turn, ask.LevelId, answer.Reward, answer.ChestType);
  (isMatch ? turn.Profile.Progress.PvpBattlesWon : turn.Profile.Progress.PveBattlesWon)++;
  turn.Renew();
}

void DoMission(Turn&, const DoMissionRequest&) {  // What was won once, without a fight.
  throw Refusal("Invalid/This takes tickets, and nobody has any");
}

void FinishMapLeague(Turn& turn, const FinishMapLeagueRequest&, FinishMapLeagueResponse& answer) {
  auto& progress = turn.Profile.Progress;
  // The number of leagues finished is also the index of the next reward: after 2 leagues, entry 2
  // is the third. The size is checked before that entry is read.
  auto league = size_t(progress.LeaguesFinished);
  if (league >= turn.Data.MapLeagueRewards.size() ||
      !turn.User.IsMissionFinished(turn.Data.MapLeagueRewards[league].LastMission)) {
    throw Missed("STR_MISSED");
  }
  bool isLast = size_t(progress.MapLeague) >= turn.Data.MapProgress.size();
  const int* arenaLeague = turn.Profile.LeagueIndexes.Find(Db::Globals::FIRST_ARENA);
  // MapLeague counts from 1, so as an index it already means the league after the current one.
  const auto* next = isLast ? nullptr : &turn.Data.MapProgress[size_t(progress.MapLeague)];
  // The first tile of the next league may ask for a league in the first arena. This is checked
  // before the chest is given, so the player can come back for it later.
  if (next && !next->empty() && (arenaLeague ? *arenaLeague : 0) < next->front().UnlockedInLeague)
    throw Missed("STR_MISSED_PORTAL");
  const std::string& chest = turn.Data.MapLeagueRewards[league].Reward;
  answer.Reward = turn.UnpackAndGive(chest);
  if (const Db::SlotChestDefinition* definition = turn.Data.SlotChests.Find(chest))
    answer.ChestType = definition->ChestType;
  progress.LeaguesFinished++;
  if (!isLast) {
    // Never takes the map back: with 2 leagues finished it becomes at least 3, and a player who is
    // further on stays there.
    progress.MapLeague = std::max(progress.MapLeague, progress.LeaguesFinished + 1);
    progress.MapRegion = 1;
  }
  turn.Renew();
}

// Another player's team, played by the game itself.
void GetPvpCandidate(Turn& turn, const GetPvpCandidateRequest& ask, GetPvpCandidateResponse& answer) {
  // On the map the arena must be the map's own and the mission known. Elsewhere any arena with
  // leagues will do.
  bool isKnown = ask.Map ? ask.Arena == turn.Data.Globals.MapArena && turn.Data.Missions.Contains(ask.MissionId)
                         : turn.Data.Leagues.Contains(ask.Arena);
  if (!isKnown) throw Refusal("Invalid/There is no arena \"" + ask.Arena + "\"");
  if (!ask.Map) LoseFightThatWasLeft(turn);
  if (ask.Refresh && !ask.AdWatched) turn.PayGrowingPrice(ask.Map ? "Replace_map" : "Replace_arena");
  if (ask.AdWatched) turn.Count(Tasks::watchAds);
  // Stores the new mission and compares it with the old one in a single step. Another mission
  // brings a new opponent without the price of a refresh, while arena requests leave PvpMission
  // alone.
  bool isElsewhere = ask.Map && std::exchange(turn.Account.PvpMission, ask.MissionId) != ask.MissionId;
  answer.Candidate = NextOpponent(turn, ask.Arena, ask.Map ? ask.MissionId : "", ask.Refresh || isElsewhere);
}

void StartPvpMission(Turn& turn, const StartPvpMissionRequest& ask, StartPvpMissionResponse& answer) {
  std::string place = SomeBattlefield(turn);
  answer.MissionTemplate = place;
  answer.EnvSetup = EnvironmentOf(turn.Data, place);
  // The account keeps this number, and FinishPvpMission refuses any other, so starting another
  // battle makes the earlier one impossible to finish.
  answer.PvpMissionId = ++turn.Account.PvpMissionId;
  answer.Seed = turn.Roll(1, 1'000'000);
  turn.Account.ArenaFight = turn.Data.Leagues.Contains(ask.Arena) ? ask.Arena : "";
  turn.BeginBattle("pvp", turn.Account.ArenaFight);
}

void FinishPvpMission(Turn& turn, const FinishPvpMissionRequest& ask, FinishPvpMissionResponse& answer) {
  if (ask.PvpMissionId != turn.Account.PvpMissionId) throw Refusal("Invalid/No such battle is under way");
  CheckSignature(turn, ask.Record, ask.BattleKey);
  bool isReal = turn.EndBattle("pvp");
  turn.Account.ArenaFight.clear();
  if (isReal) CountDeeds(turn, ask.Record);
  bool isWon = isReal && IsWon(ask.Record, turn.Data.Utils.SelectBattleSettings("", ask.Arena, "Pve", ""));
  // Runs after defeats too. What follows it is for winners.
  FinishMatch(turn, ask.Arena, isWon, answer);
  if (!isWon) return;
  const int* league = turn.Profile.LeagueIndexes.Find(ask.Arena);
  auto level = size_t(league ? *league : 0);
  const auto& rewards = turn.Data.PvpMissionRewards;
  // In league 2 this is 20 + 10 = 30 coins, and a boost of 1.5 makes it 45. Fractions are cut off
  // below.
  float coins = (20 + 5 * float(level)) * turn.Boost(Boosters::ARENA_GOLD);
  // Leagues beyond the end of the table get the experience of its last entry, and an empty table
  // gives 5.
  answer.Reward = {.Soft = int(coins),
                   .Experience = rewards.empty() ? 5 : rewards[std::min(level, rewards.size() - 1)].SummonerXp};
  turn.Give(answer.Reward);
  answer.slotId = PutChestAway(turn, answer.ChestType);
  turn.Renew();
}

void StartSyncPvpMission(Turn& turn, const StartSyncPvpMissionRequest& ask, StartSyncPvpMissionResponse& answer) {
  // Both players need the same game database.
  if (!turn.OldWorld.empty()) throw Missed("STR_WARNING_VERSION_CHANGED");
  // Matches with friends need a Facebook login and at least one friend. If either is lacking, the
  // answer says so with a flag and no match is looked for.
  if (!ask.Facebook) {
    std::string arena = ask.Arena.value_or(std::string(turn.User.MainArena()));
    if (!turn.Data.Leagues.Contains(arena)) throw Refusal("Invalid/There is no arena \"" + arena + "\"");
    answer.BattleUrl = turn.FindMatch(arena);
  } else if (!turn.Account.Logins.Contains("facebook")) {
    answer.ExpiredFacebookToken = true;  // Signing in again tells this server who they are there.
  } else if (FriendsOf(turn).empty()) {
    answer.NoFacebookFriends = true;
  } else {
    answer.BattleUrl = turn.FindMatch("");
  }
}

void CancelSyncPvpMission(Turn& turn, const CancelSyncPvpMissionRequest&) { turn.CancelMatch(); }

void GetLeaderboard(Turn& turn, const GetLeaderboardRequest& ask, GetLeaderboardResponse& answer) {
  std::string arena = ask.Arena.value_or(std::string(turn.User.MainArena()));
  if (!ask.Event && !turn.Data.Leagues.Contains(arena)) throw Refusal("Invalid/There is no arena \"" + arena + "\"");
  const int* own = turn.Profile.LeagueIndexes.Find(arena);
  // An event goes before the kind of leaderboard asked for. A cohort is the player's own league,
  // or league 0 if they have none in this arena.
  Ladder ladder = ask.Event                                     ? Ladder::OfEvent(turn, *ask.Event)
                  : ask.Leaderboard == LeaderboardTypes::League ? Ladder::OfLeague(turn, arena, ask.League)
                  : ask.Leaderboard == LeaderboardTypes::Cohort ? Ladder::OfLeague(turn, arena, own ? *own : 0)
                                                                : Ladder::OfArena(turn, arena);
  // Must come before Show, so that the list is made with the player's present trophies.
  if (!ask.Event) ladder.Report(turn, turn.Profile.Trophies.Make(arena));
  ladder.Show(turn, answer);
  if (ask.PositionOnly) answer.Records.clear();
}

}  // namespace

// The handlers are hidden in an unnamed namespace, so a new one can't be reached until it is added
// here.
void Rules::AddBattles() {
  On(StartMission);
  On(FinishMission);
  On(DoMission);
  On(FinishMapLeague);
  On(GetPvpCandidate);
  On(StartPvpMission);
  On(FinishPvpMission);
  On(StartSyncPvpMission);
  On(CancelSyncPvpMission);
  On(GetLeaderboard);
}

}  // namespace Server
