#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "net/battle_actions.h"
#include "net/leaderboard_actions.h"
#include "server/battlefields.h"
#include "server/leaderboard.h"
#include "server/opponents.h"
#include "server/players.h"
#include "server/replays.h"
#include "server/request_context.h"
#include "server/trophies.h"

// Map missions, arena battles, their rewards, and leaderboards.
namespace Server {

using namespace Net::Api;

namespace {

bool IsOpen(const RequestContext& context, const Db::Mission& mission) {
  bool isUnlocked = mission.PreviousMissionId.empty() || context.User.IsMissionFinished(mission.PreviousMissionId);
  return isUnlocked && mission.League <= context.Profile.Progress.MapLeague;
}

// Returns whether the player has won this map mission before. Only the first victory unlocks the next mission and gives
// special rewards.
bool HasWonBefore(const RequestContext& context, const std::string& mission) {
  return context.User.IsMissionFinished(mission) || std::ranges::count(context.Account.CampsWon, mission) > 0;
}

// Returns the ID of the chest for the first victory in this map mission, or an empty string if there is none.
std::string FindFirstVictoryChest(const Db::Data& data, const std::string& id, const Db::Mission& mission) {
  if (const Db::MissionRewardOverride* replacement = data.OverrideChests.Find(id)) return replacement->Overriden;
  if (!mission.MapIcon.ends_with("chest")) return "";
  if (mission.League < 1 || size_t(mission.League) > data.MapProgress.size()) return "";
  const std::vector<Db::ProgressTile>& tiles = data.MapProgress[size_t(mission.League) - 1];
  if (mission.Tier < 1 || size_t(mission.Tier) > tiles.size()) return "";
  const Db::ProgressTile& tile = tiles[size_t(mission.Tier) - 1];
  return mission.MapIcon == "Silverchest" ? tile.SilverChest : tile.GoldenChest;
}

// Adds the special rewards and the chest for the first victory in a mission.
void AddFirstVictoryReward(RequestContext& context, const std::string& id, Db::Reward& reward, std::string& chestType) {
  if (const Db::MissionRewards* specialRewards = context.Data.SpecialMissionRewards.Find(id)) {
    reward.Soft += specialRewards->OneTimeSC;
    reward.Hard += specialRewards->OneTimeHC;
    if (!specialRewards->SpecialCardReward.empty()) reward.Units.Set(specialRewards->SpecialCardReward, 1);
    if (!specialRewards->OneTimeCardReward.empty())
      reward.Units.Set(specialRewards->OneTimeCardReward, std::max(specialRewards->OneTimeCardAmount, 1));
  }
  std::string chest = FindFirstVictoryChest(context.Data, id, context.Data.Missions[id]);
  if (const Db::SlotChestDefinition* chestDefinition = context.Data.SlotChests.Find(chest)) {
    chestType = chestDefinition->ChestType;
    reward += context.RollReward(chest);
    context.CountForQuests(Tasks::openChestOnSnake, 1, {chestType});
  }
}

// Returns a rating function for FinishBattle that only considers whether the battle was won.
auto RateVictory(const Db::CustomSettings& rules) {
  return [&rules](const Battle::MissionRecordData& record) { return Rating{IsWon(record, rules)}; };
}

void CompleteMission(RequestContext& context, const std::string& id, Db::Reward& reward, std::string& chestType) {
  const Db::Mission& mission = context.Data.Missions[id];
  bool isFirstVictory = !HasWonBefore(context, id);
  if (mission.MissionType != Db::MissionTypes::MapCamp) context.Profile.Progress.CompletedMissions.insert(id);
  else if (isFirstVictory) context.Account.CampsWon.push_back(id);
  int league = std::max(mission.League, 1);
  reward.Soft = (isFirstVictory ? 40 : 10) + 10 * league;
  if (isFirstVictory) AddFirstVictoryReward(context, id, reward, chestType);
  if (chestType.empty()) chestType = "wooden";  // The game shows the reward in a chest, even if it is only coins.
  reward.Experience = 5 * league;
  context.GiveDoublableReward(reward, "pve_chest");
  CountVictory(context, Venue::Map, id);
}

// Puts the chest for an arena victory into a free slot and returns the slot's ID. If no slot is free, the chest is
// lost, and the result is -1.
int AddArenaChest(RequestContext& context, std::string& chestType) {
  auto& slots = context.Profile.ChestSlots;
  const auto* chestOrder = context.Data.ChestChain.Find("Default");
  if (slots.size() >= RequestContext::ChestSlots || !chestOrder || chestOrder->empty()) return -1;
  const Db::SlotChestDefinition* chest = nullptr;
  // With the booster for better chests, the player gets the best of the next few chests: the one that takes longest to
  // unlock. Without it, Boost returns 1, so only the next chest is considered.
  auto choiceCount = int(context.Boost(Boosters::PREMIUM_ARENA_DROPS));
  for (int i = 0; i < choiceCount; i++) {
    const std::string& candidateType = (*chestOrder)[size_t(context.Account.ChestsWon + i) % chestOrder->size()];
    const auto* candidate =
        context.Data.SlotChests.Find(context.Data.Utils.GetScaledChestId(candidateType, context.User));
    if (candidate && (!chest || candidate->Hours > chest->Hours)) chest = candidate;
  }
  if (!chest) return -1;
  context.Account.ChestsWon++;
  chestType = chest->ChestType;
  int slot = context.FindFreeSlot();
  const int* leagueIndex = context.Profile.LeagueIndexes.Find(context.User.MainArena());
  slots.push_back({.SlotId = slot,
                   .ChestId = chest->ChestId,
                   .ReceivedAt = context.Now,
                   .FromLeague = leagueIndex ? *leagueIndex : 0,
                   .AdWatchesAvailable = chest->AdWatchesAvailable});
  return slot;
}

void StartMission(RequestContext& context, const StartMissionRequest& request, StartMissionResponse& response) {
  CheckVersions(context);
  if (!context.Data.Missions.Contains(request.LevelId) && !context.Data.AiDb.Missions.Contains(request.LevelId))
    throw InvalidRequest("Invalid/There is no mission \"" + request.LevelId + "\"");
  const Db::Mission* mission = context.Data.Missions.Find(request.LevelId);
  if (mission && !context.HasTools && !IsOpen(context, *mission))
    throw InvalidRequest("Invalid/The mission \"" + request.LevelId + "\" isn't unlocked");
  // In missions of this type, the opponent is a bot that GetPvpCandidate chose for this venue.
  bool isPvp = mission && mission->MissionType == Db::MissionTypes::MapPvp;
  std::string venue = isPvp ? context.Data.Globals.MapArena : "";
  response.MissionTemplate = request.LevelId;
  response.EnvSetup = EnvironmentOf(context.Data, request.LevelId);
  Battle::BattleConditions conditions{.Mission = request.LevelId, .Battlefield = response.EnvSetup, .Arena = venue};
  if (isPvp) {
    conditions.Mode = Battle::BattleModes::Pvp;
    conditions.Opponent = TakeOpponent(context, venue, request.LevelId);
  }
  StoreConditions(context, std::move(conditions));
  context.BeginBattle(request.LevelId, venue);
}

void FinishMission(RequestContext& context, const FinishMissionRequest& request, FinishMissionResponse& response) {
  CheckSignature(context, request.Record, request.BattleKey);
  // In missions of this type, the opponent is a bot.
  bool isPvp = FindRequested(context.Data.Missions, request.LevelId).MissionType == Db::MissionTypes::MapPvp;
  auto& analytics = context.Profile.AnalyticsData;
  if (isPvp) analytics.PvpMatchesPlayed++;
  else analytics.PveMatchesPlayed++;
  std::string arena = isPvp ? context.Data.Globals.MapArena : "";
  Db::CustomSettings rules =
      context.Data.Utils.SelectBattleSettings(/*eventId*/ "", arena, /*mode*/ "Pve", request.LevelId);
  BattleResult battle = FinishBattle(context, request.LevelId, request.Record, RateVictory(rules));
  response.IsUnconfirmed = battle.IsUnconfirmed;
  if (battle.IsUnconfirmed) return;
  CountBattleEvents(context, battle.Record);
  if (!IsWon(battle.Record, rules)) {
    context.ResetTaskProgress(Tasks::winSnakeMathcesInRow);
    return;
  }
  CompleteMission(context, request.LevelId, response.Reward, response.ChestType);
  auto& progress = context.Profile.Progress;
  if (isPvp) progress.PvpBattlesWon++;
  else progress.PveBattlesWon++;
  context.Refresh();
}

// Wins a mission again without a battle. Always rejected, because it costs a ticket that players currently can't get.
void DoMission(RequestContext&, const DoMissionRequest&) {
  throw InvalidRequest("Invalid/Missions can't be won without a battle: there are no tickets");
}

// Called when the player enters the portal at the end of a league. Gives the reward for this league, and opens the next
// one, if any.
void FinishMapLeague(RequestContext& context, const FinishMapLeagueRequest&, FinishMapLeagueResponse& response) {
  auto& progress = context.Profile.Progress;
  auto league = size_t(progress.LeaguesFinished);
  if (league >= context.Data.MapLeagueRewards.size() ||
      !context.User.IsMissionFinished(context.Data.MapLeagueRewards[league].LastMission)) {
    throw OutdatedRequest("STR_MISSED");
  }
  bool isLast = size_t(progress.MapLeague) >= context.Data.MapProgress.size();
  if (!isLast) {
    const auto& nextRegions = context.Data.MapProgress[size_t(progress.MapLeague)];  // MapLeague is 1-based.
    const int* leagueIndex = context.Profile.LeagueIndexes.Find(Db::Globals::FIRST_ARENA);
    int arenaLeague = leagueIndex ? *leagueIndex : 0;
    if (!nextRegions.empty() && arenaLeague < nextRegions.front().UnlockedInLeague)
      throw OutdatedRequest("STR_MISSED_PORTAL");
  }
  const std::string& chest = context.Data.MapLeagueRewards[league].Reward;
  response.Reward = context.RollAndGiveReward(chest);
  if (const Db::SlotChestDefinition* definition = context.Data.SlotChests.Find(chest))
    response.ChestType = definition->ChestType;
  progress.LeaguesFinished++;
  if (!isLast) {
    progress.MapLeague = std::max(progress.MapLeague, progress.LeaguesFinished + 1);
    progress.MapRegion = 1;
  }
  context.Refresh();
}

// Chooses the next opponent, whose team is played by the AI on the player's device.
void GetPvpCandidate(RequestContext& context, const GetPvpCandidateRequest& request,
                     GetPvpCandidateResponse& response) {
  bool isArenaKnown = context.Data.Leagues.Contains(request.Arena);
  if (request.Map)
    isArenaKnown = request.Arena == context.Data.Globals.MapArena && context.Data.Missions.Contains(request.MissionId);
  if (!isArenaKnown) throw InvalidRequest("Invalid/There is no arena \"" + request.Arena + "\"");
  if (!request.Map) ForfeitAbandonedBattle(context);  // If the last battle has no result yet, the player has left it.
  if (request.Refresh && !request.AdWatched) context.PayCumulativeCost(request.Map ? "Replace_map" : "Replace_arena");
  if (request.AdWatched) context.CountForQuests(Tasks::watchAds);
  bool isOtherMission = request.Map && context.Account.PvpMission != request.MissionId;
  if (isOtherMission) context.Account.PvpMission = request.MissionId;
  response.Candidate =
      NextOpponent(context, request.Arena, request.Map ? request.MissionId : "", request.Refresh || isOtherMission);
}

void StartPvpMission(RequestContext& context, const StartPvpMissionRequest& request,
                     StartPvpMissionResponse& response) {
  CheckVersions(context);
  std::string battlefield = PickBattlefield(context);
  response.MissionTemplate = battlefield;
  response.EnvSetup = EnvironmentOf(context.Data, battlefield);
  response.PvpMissionId = ++context.Account.PvpMissionId;
  response.Seed = context.Roll(1, 1'000'000);
  // If the player leaves this battle, it counts as a defeat in this arena (see ForfeitAbandonedBattle).
  context.Account.ArenaFight = context.Data.Leagues.Contains(request.Arena) ? request.Arena : "";
  StoreConditions(context, {.Mode = Battle::BattleModes::Pvp,
                            .Mission = battlefield,
                            .Battlefield = response.EnvSetup,
                            .Arena = request.Arena,
                            .Opponent = TakeOpponent(context, request.Arena, /*missionId*/ "")});
  context.BeginBattle("pvp", context.Account.ArenaFight);
}

void FinishPvpMission(RequestContext& context, const FinishPvpMissionRequest& request,
                      FinishPvpMissionResponse& response) {
  const auto& started = context.Account.StartedBattle;
  bool isInOtherArena = started && started->Conditions.Arena != request.Arena;
  if (request.PvpMissionId != context.Account.PvpMissionId || isInOtherArena)
    throw InvalidRequest("Invalid/The player isn't in this arena battle");
  CheckSignature(context, request.Record, request.BattleKey);
  Db::CustomSettings rules = context.Data.Utils.SelectBattleSettings("", request.Arena, "Pve", "");
  BattleResult battle = FinishBattle(context, "pvp", request.Record, RateVictory(rules));
  context.Account.ArenaFight.clear();
  response.IsUnconfirmed = battle.IsUnconfirmed;
  if (battle.IsUnconfirmed) return;
  CountBattleEvents(context, battle.Record);
  bool isWon = IsWon(battle.Record, rules);
  FinishMatch(context, request.Arena, isWon, response);
  if (!isWon) return;
  const int* league = context.Profile.LeagueIndexes.Find(request.Arena);
  auto leagueIndex = size_t(league ? *league : 0);
  float coins = (20 + 5 * float(leagueIndex)) * context.Boost(Boosters::ARENA_GOLD);
  const auto& rewards = context.Data.PvpMissionRewards;
  int experience = rewards.empty() ? 5 : rewards[std::min(leagueIndex, rewards.size() - 1)].SummonerXp;
  response.Reward = {.Soft = int(coins), .Experience = experience};
  context.GiveReward(response.Reward);
  response.slotId = AddArenaChest(context, response.ChestType);
  context.Refresh();
}

void StartSyncPvpMission(RequestContext& context, const StartSyncPvpMissionRequest& request,
                         StartSyncPvpMissionResponse& response) {
  CheckVersions(context);
  if (!request.Facebook) {
    std::string arena = request.Arena.value_or(std::string(context.User.MainArena()));
    if (!context.Data.Leagues.Contains(arena)) throw InvalidRequest("Invalid/There is no arena \"" + arena + "\"");
    response.BattleUrl = context.FindMatch(arena);
  } else if (!context.Account.Logins.Contains("facebook")) {
    // This makes the game sign in to Facebook again and send the player's Facebook ID to the server.
    response.ExpiredFacebookToken = true;
  } else if (FriendsOf(context).empty()) {
    response.NoFacebookFriends = true;
  } else {
    // Without an arena, the match doesn't affect trophies. The opponent is the next player who also wants to fight
    // against friends.
    response.BattleUrl = context.FindMatch("");
  }
}

void CancelSyncPvpMission(RequestContext& context, const CancelSyncPvpMissionRequest&) { context.CancelMatch(); }

Leaderboard FindLeaderboard(RequestContext& context, const GetLeaderboardRequest& request, const std::string& arena) {
  if (request.Event) return Leaderboard::OfEvent(context, *request.Event);
  if (request.Leaderboard == LeaderboardTypes::League) return Leaderboard::OfLeague(context, arena, request.League);
  if (request.Leaderboard == LeaderboardTypes::Cohort) {  // Shows the players in the same league.
    const int* ownLeague = context.Profile.LeagueIndexes.Find(arena);
    return Leaderboard::OfLeague(context, arena, ownLeague ? *ownLeague : 0);
  }
  return Leaderboard::OfArena(context, arena);
}

void GetLeaderboard(RequestContext& context, const GetLeaderboardRequest& request, GetLeaderboardResponse& response) {
  std::string arena = request.Arena.value_or(std::string(context.User.MainArena()));
  if (!request.Event && !context.Data.Leagues.Contains(arena))
    throw InvalidRequest("Invalid/There is no arena \"" + arena + "\"");
  Leaderboard leaderboard = FindLeaderboard(context, request, arena);
  // Players who haven't fought in this arena yet have no score on the leaderboard, so add it.
  if (!request.Event) leaderboard.UpdateScore(context, context.Profile.Trophies.GetOrAdd(arena));
  leaderboard.FillResponse(context, response);
  if (request.PositionOnly) response.Records.clear();
}

}  // namespace

void ActionHandlers::AddBattleHandlers() {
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
