#include "net/battle_actions.h"
#include "net/net_actions.h"
#include "server/battlefields.h"
#include "server/players.h"
#include "server/turn.h"

// Missions and opponents, and what winning brings.
namespace Server {

using namespace Net::Api;
using Battle::MissionRecordData;

namespace {

constexpr size_t ChestSlots = 4;
constexpr int TrophiesOfAWin = 30;
constexpr int TrophiesOfALoss = 20;
constexpr std::string_view MapArena = "Map";

void CountKills(Turn& turn, const MissionRecordData& record) {
  for (const Battle::MissionRecordEvent& event : record.Events) {
    if (event.EventType == Battle::MissionRecordEventTypes::CardUsed && event.Side == Battle::CombatSide::Player)
      turn.Count(Tasks::useSpell, 1, {event.Value});
    if (event.EventType != Battle::MissionRecordEventTypes::UnitDeath || event.Side != Battle::CombatSide::Enemy)
      continue;
    turn.Profile.Progress.MinionsKilled++;
    turn.Count(Tasks::killedMinion);
    const Db::UnitDefinition* unit = turn.Data.Units.Find(event.Value);
    if (!unit) continue;
    turn.Count(Tasks::killedMinionType, 1, {unit->UnitType});
    turn.Count(Tasks::killedMinionInFaction, 1, {unit->Faction});
    if (unit->Ranged) turn.Count(Tasks::killedMinionRanged);
  }
}

void CountWinWithTeam(Turn& turn) {
  constexpr Tasks wins[] = {Tasks::winMatchWithCommon, Tasks::winMatchWithRare, Tasks::winMatchWithEpic,
                            Tasks::winMatchWithLegendary, Tasks::winMatchWithUltimate};
  for (const Usr::Data::CardInfo* card : turn.User.CurrentTeam()) {
    if (card) turn.Count(wins[Db::RarityIndex(card->Definition().Rarity)]);
  }
}

// A mission of the map that was won: the first time it opens the way on and brings its presents.
void WinMission(Turn& turn, const std::string& id, Db::Reward& reward, std::string& chestType) {
  const Db::Mission& mission = turn.Data.Missions[id];
  bool isFirst = turn.Profile.Progress.CompletedMissions.insert(id).second;
  int league = std::max(mission.League, 1);
  reward.Soft = (isFirst ? 40 : 10) + 10 * league;
  if (isFirst) {
    if (const Db::MissionRewards* present = turn.Data.SpecialMissionRewards.Find(id)) {
      reward.Soft += present->OneTimeSC;
      reward.Hard += present->OneTimeHC;
      if (!present->OneTimeCardReward.empty())
        reward.Units.Set(present->OneTimeCardReward, std::max(present->OneTimeCardAmount, 1));
    }
    std::string chest;
    if (const Db::MissionRewardOverride* other = turn.Data.OverrideChests.Find(id)) {
      chest = other->Overriden;
    } else if (!mission.MapIcon.empty() && mission.League >= 1 &&
               static_cast<size_t>(mission.League) <= turn.Data.MapProgress.size()) {
      const auto& tiles = turn.Data.MapProgress[static_cast<size_t>(mission.League) - 1];
      if (mission.Tier >= 1 && static_cast<size_t>(mission.Tier) <= tiles.size()) {
        const Db::ProgressTile& tile = tiles[static_cast<size_t>(mission.Tier) - 1];
        chest = mission.MapIcon == "Silverchest" ? tile.SilverChest : tile.GoldenChest;
      }
    }
    if (const Db::SlotChestDefinition* definition = turn.Data.SlotChests.Find(chest)) {
      chestType = definition->ChestType;
      Db::Reward content = turn.Unpack(chest);
      reward.Soft += content.Soft;
      reward.Hard += content.Hard;
      Db::Reward::Add(reward.Units, content.Units);
    }
  }
  reward.Experience = 5 * league;
  turn.Give(reward);
  turn.Profile.DoublableReward = reward;
  turn.Count(Tasks::finishMission, 1, {id});
}

int LeagueOf(const Turn& turn, std::string_view arena, int trophies) {
  const auto* leagues = turn.Data.Leagues.Find(arena);
  int index = 0;
  for (size_t i = 0; leagues && i < leagues->size(); i++) {
    if ((*leagues)[i].Start <= trophies) index = static_cast<int>(i);
  }
  return index;
}

// The chest of an arena battle goes into a free slot, or is lost.
int PutChestAway(Turn& turn, std::string& chestType) {
  auto& slots = turn.Profile.ChestSlots;
  const auto* chain = turn.Data.ChestChain.Find("Default");
  if (slots.size() >= ChestSlots || !chain || chain->empty()) return -1;
  const std::string& kind = (*chain)[static_cast<size_t>(turn.Account.ChestsWon) % chain->size()];
  const Db::SlotChestDefinition* chest = turn.Data.SlotChests.Find(turn.Data.Utils.GetScaledChestId(kind, turn.User));
  if (!chest) return -1;
  turn.Account.ChestsWon++;
  chestType = chest->ChestType;
  int free = 0;
  while (std::ranges::find(slots, free, &Usr::Data::ChestSlot::SlotId) != slots.end()) free++;
  const int* league = turn.Profile.LeagueIndexes.Find(turn.User.MainArena());
  slots.push_back({.SlotId = free,
                   .ChestId = chest->ChestId,
                   .ReceivedAt = turn.Now,
                   .FromLeague = league ? *league : 0,
                   .AdWatchesAvailable = chest->AdWatchesAvailable});
  return free;
}

Usr::Data::UserInfo FindOpponent(Turn& turn, const std::string& arena, const std::string& missionId) {
  const int* trophies = turn.Profile.Trophies.Find(arena);
  int cards = 0, levels = 0;
  for (const Usr::Data::CardInfo* card : turn.User.CurrentTeam()) {
    if (card) cards++, levels += card->Level;
  }
  int level = cards > 0 ? levels / cards : 1;
  const Db::Mission* mission = turn.Data.Missions.Find(missionId);
  auto number = static_cast<unsigned>(turn.Roll(1, 1'000'000));
  int atLeast = trophies ? *trophies : 0;
  if (!mission || mission->MaxTeamPower <= 0)
    return MakeUpPlayer(turn.Data, number, level, atLeast + turn.Roll(-30, 30), arena);
  // On the map the mission says how strong the opponent is.
  Usr::Data::UserInfo opponent = MakeUpPlayer(turn.Data, number, 1, atLeast, arena);
  for (int next = 2; next <= 12 && opponent.TeamPower < mission->TeamPower; next++) {
    Usr::Data::UserInfo stronger = MakeUpPlayer(turn.Data, number, next, atLeast, arena);
    if (stronger.TeamPower > mission->MaxTeamPower) break;
    opponent = std::move(stronger);
  }
  return opponent;
}

void WinTrophies(Turn& turn, const std::string& arena, bool isWon, FinishPvpMissionResponse& answer) {
  if (!turn.Data.Leagues.Contains(arena)) return;
  int before = turn.Profile.Trophies.Make(arena);
  int after = std::max(0, before + (isWon ? TrophiesOfAWin : -TrophiesOfALoss));
  turn.Profile.Trophies.Set(arena, after);
  answer.Trophies = after - before;
  if (answer.Trophies > 0) turn.Count(Tasks::wonTrophies, answer.Trophies);
  int league = LeagueOf(turn, arena, after);
  turn.Profile.LeagueIndexes.Set(arena, league);
  int& highest = turn.Profile.HighestLeagueIndexes.Make(arena);
  if (league <= highest) return;
  highest = league;
  answer.NewLeagueReached = true;
  const Db::LeagueDefinition& reached = turn.Data.Utils.GetLeague(arena, league);
  answer.LeagueReward = turn.UnpackAndGive(reached.LeagueVictoryChest);
  if (turn.Data.Units.Contains(reached.LeagueVictoryCard)) {
    int copies = std::max(1, std::atoi(reached.LeagueVictoryCardAmount.c_str()));
    turn.GiveCard(reached.LeagueVictoryCard, copies);
    answer.LeagueReward->Units.Make(reached.LeagueVictoryCard) += copies;
  }
  turn.Count(Tasks::reachArenaLeagueX, 1, {std::to_string(league)});
}

}  // namespace

bool IsWon(const MissionRecordData& record) {
  if (record.Events.empty()) return false;
  const Battle::MissionRecordEvent& last = record.Events.back();
  return last.EventType == Battle::MissionRecordEventTypes::PlayerDeath && last.Side == Battle::CombatSide::Enemy;
}

void CheckSignature(const Turn& turn, const MissionRecordData& record, const std::string& key) {
  if (Net::NetActions::MushBattle(record, turn.Data) != key)
    throw Refusal("Invalid/The battle's record isn't signed by this game");
}

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId) {
  const Db::EnvDefinition* place = data.Env.MissionEnvironments.Find(missionId);
  const Db::Mission* mission = data.Missions.Find(missionId);
  return {.EnvironmentId = place && !place->Environment.empty() ? place->Environment : "Env_01_a_forest",
          .EnvMissionId = missionId,
          .Length = place && place->Length > 0 ? place->Length : mission && mission->Length > 0 ? mission->Length : 17};
}

std::string SomeBattlefield(Turn& turn) {
  std::vector<std::string> places;
  for (const auto& [id, place] : turn.Data.Env.MissionEnvironments) {
    const Db::Mission* mission = turn.Data.Missions.Find(id);
    if (mission && mission->League >= 1) places.push_back(id);
  }
  if (places.empty()) return turn.Data.Missions.Empty() ? "" : turn.Data.Missions.begin()->first;
  return places[static_cast<size_t>(turn.Roll(0, static_cast<int>(places.size()) - 1))];
}

void Rules::AddBattles() {
  On<StartMissionRequest>([](Turn& turn, const auto& ask, auto& answer) {
    if (!turn.Data.Missions.Contains(ask.LevelId) && !turn.Data.AiDb.Missions.Contains(ask.LevelId))
      throw Refusal("Invalid/There is no mission \"" + ask.LevelId + "\"");
    answer.MissionTemplate = ask.LevelId;
    answer.EnvSetup = EnvironmentOf(turn.Data, ask.LevelId);
  });
  On<FinishMissionRequest>([](Turn& turn, const auto& ask, auto& answer) {
    CheckSignature(turn, ask.Record, ask.BattleKey);
    CountKills(turn, ask.Record);
    turn.Profile.AnalyticsData.PveMatchesPlayed++;
    if (!IsWon(ask.Record)) return;
    WinMission(turn, ask.LevelId, answer.Reward, answer.ChestType);
    turn.Profile.Progress.PveBattlesWon++;
    turn.Count(Tasks::wonMissionPVE);
    CountWinWithTeam(turn);
    turn.Renew();
  });
  On<DoMissionRequest>([](Turn& turn, const auto& ask, auto& answer) {
    if (!turn.User.IsMissionFinished(ask.LevelId)) throw Refusal("Invalid/The mission isn't won yet");
    for (int i = 0; i < std::clamp(ask.Count, 1, 10); i++) {
      Db::Reward reward;
      WinMission(turn, ask.LevelId, reward, answer.ChestType);
      answer.Reward.Soft += reward.Soft;
      answer.Reward.Experience += reward.Experience;
    }
  });

  On<FinishMapLeagueRequest>([](Turn& turn, const auto&, auto& answer) {
    auto& progress = turn.Profile.Progress;
    auto league = static_cast<size_t>(progress.LeaguesFinished);
    if (league >= turn.Data.MapLeagueRewards.size() ||
        !turn.User.IsMissionFinished(turn.Data.MapLeagueRewards[league].LastMission)) {
      throw Refusal("Invalid/The league isn't finished");
    }
    const std::string& chest = turn.Data.MapLeagueRewards[league].Reward;
    answer.Reward = turn.UnpackAndGive(chest);
    if (const Db::SlotChestDefinition* definition = turn.Data.SlotChests.Find(chest))
      answer.ChestType = definition->ChestType;
    progress.LeaguesFinished++;
    if (static_cast<size_t>(progress.MapLeague) < turn.Data.MapProgress.size()) {
      progress.MapLeague = std::max(progress.MapLeague, progress.LeaguesFinished + 1);
      progress.MapRegion = 1;
    }
    turn.Count(Tasks::finishSnakeChapters);
    turn.Renew();
  });

  // Another player's team, played by the game itself.
  On<GetPvpCandidateRequest>([](Turn& turn, const auto& ask, auto& answer) {
    if (ask.Refresh && !ask.AdWatched) turn.Pay({.Soft = turn.Data.Utils.GetPvpRefreshCost()});
    const Usr::Data::UserInfo* known = turn.Account.Candidates.Find(ask.Arena);
    bool isFresh = ask.Refresh || !known || (ask.Map && turn.Account.PvpMission != ask.MissionId);
    if (isFresh) turn.Account.Candidates.Set(ask.Arena, FindOpponent(turn, ask.Arena, ask.Map ? ask.MissionId : ""));
    if (ask.Map) turn.Account.PvpMission = ask.MissionId;
    answer.Candidate = turn.Account.Candidates[ask.Arena];
  });
  On<StartPvpMissionRequest>([](Turn& turn, const auto& ask, auto& answer) {
    std::string place =
        ask.Arena == MapArena && !turn.Account.PvpMission.empty() ? turn.Account.PvpMission : SomeBattlefield(turn);
    answer.MissionTemplate = place;
    answer.EnvSetup = EnvironmentOf(turn.Data, place);
    answer.PvpMissionId = ++turn.Account.PvpMissionId;
    answer.Seed = turn.Roll(1, 1'000'000);
    turn.Account.IsPvpUnderWay = true;
  });
  On<FinishPvpMissionRequest>([](Turn& turn, const auto& ask, auto& answer) {
    if (ask.PvpMissionId != turn.Account.PvpMissionId || !std::exchange(turn.Account.IsPvpUnderWay, false))
      throw Refusal("Invalid/No such battle is under way");
    CheckSignature(turn, ask.Record, ask.BattleKey);
    CountKills(turn, ask.Record);
    turn.Profile.AnalyticsData.PvpMatchesPlayed++;
    turn.Count(Tasks::playMissionPVP);
    bool isWon = IsWon(ask.Record);
    WinTrophies(turn, ask.Arena, isWon, answer);
    if (!isWon) return;
    turn.Account.Candidates.Remove(ask.Arena);
    turn.Profile.Progress.PvpBattlesWon++;
    turn.Count(Tasks::wonMissionPVP);
    CountWinWithTeam(turn);
    if (ask.Arena == MapArena) {
      WinMission(turn, std::exchange(turn.Account.PvpMission, {}), answer.Reward, answer.ChestType);
    } else {
      const int* league = turn.Profile.LeagueIndexes.Find(ask.Arena);
      auto level = static_cast<size_t>(league ? *league : 0);
      const auto& rewards = turn.Data.PvpMissionRewards;
      answer.Reward = {.Soft = 20 + 5 * static_cast<int>(level),
                       .Experience = rewards.empty() ? 5 : rewards[std::min(level, rewards.size() - 1)].SummonerXp};
      turn.Give(answer.Reward);
      answer.slotId = PutChestAway(turn, answer.ChestType);
    }
    turn.Renew();
  });

  On<StartSyncPvpMissionRequest>([](Turn& turn, const auto& ask, auto& answer) {
    if (ask.Facebook) answer.NoFacebookFriends = true;
    else answer.BattleUrl = turn.FindMatch();
  });

  On<GetLeaderboardRequest>([](Turn& turn, const auto& ask, auto& answer) {
    std::string arena = ask.Arena.value_or(std::string(turn.User.MainArena()));
    std::string board = arena + "/" + ask.Event.value_or("") + "/" + std::to_string(ask.League);
    auto start = static_cast<unsigned>(std::hash<std::string>()(board) % 1'000'000);
    int own = turn.Profile.Trophies.Contains(arena) ? turn.Profile.Trophies[arena] : 0;
    auto add = [&](const Usr::Data::UserInfo& player, int trophies) {
      answer.Records.push_back({.Key = player.Key, .Id = player.Id, .Nick = player.Name, .Level = player.LastKnownLevel,
                                .Customization = player.Customization, .Trophies = trophies, .Vip = player.Vip});
    };
    add(PublicInfo(turn.Account, turn.Account, turn.Data), own);
    for (unsigned i = 1; i < 50; i++) {
      int trophies = static_cast<int>((start + i * 7919u) % 1500);
      add(MakeUpPlayer(turn.Data, start + i, 1 + trophies / 200, trophies, arena), trophies);
    }
    std::ranges::stable_sort(answer.Records, std::greater(), &GetLeaderboardResponse::Record::Trophies);
    auto place = std::ranges::find(answer.Records, turn.Account.Key, &GetLeaderboardResponse::Record::Key);
    answer.PlayersPosition = static_cast<int>(place - answer.Records.begin()) + 1;
    answer.CohortId = "cohort-" + std::to_string(start % 100);
    if (ask.PositionOnly) answer.Records.clear();
  });
}

}  // namespace Server
