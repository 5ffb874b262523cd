#include "base/text.h"
#include "data/battle_rules.h"
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "net/battle_actions.h"
#include "net/net_actions.h"
#include "server/battlefields.h"
#include "server/clans.h"
#include "server/ladder.h"
#include "server/players.h"
#include "server/turn.h"

// Missions and opponents, and what winning brings.
namespace Server {

using namespace Net::Api;
using Battle::MissionRecordData;

namespace {

constexpr int UsualTrophies = 30;
constexpr int TrophiesForAGem = 10;

void CountWinWithTeam(Turn& turn) {
  constexpr Tasks wins[] = {Tasks::winMatchWithCommon, Tasks::winMatchWithRare, Tasks::winMatchWithEpic,
                            Tasks::winMatchWithLegendary, Tasks::winMatchWithUltimate};
  int cards[std::size(wins)] = {};
  for (const Usr::Data::CardInfo* card : turn.User.CurrentTeam()) {
    if (card) cards[Db::RarityIndex(card->Definition().Rarity)]++;
  }
  for (size_t rarity = 0; rarity < std::size(wins); rarity++) {
    turn.Count(wins[rarity], 1,
               [&](const std::string& param) { return cards[rarity] >= std::max(1, std::atoi(param.c_str())); });
  }
}

bool IsOpen(const Turn& turn, const Db::Mission& mission) {
  bool isNext = mission.PreviousMissionId.empty() || turn.User.IsMissionFinished(mission.PreviousMissionId);
  return isNext && mission.League <= turn.Profile.Progress.MapLeague;
}

// A mission of the map that was won: the first time it opens the way on and brings its presents.
bool IsWonBefore(const Turn& turn, const std::string& mission) {
  return turn.User.IsMissionFinished(mission) || std::ranges::count(turn.Account.CampsWon, mission) > 0;
}

void WinMission(Turn& turn, const std::string& id, Db::Reward& reward, std::string& chestType) {
  const Db::Mission& mission = turn.Data.Missions[id];
  bool isFirst = !IsWonBefore(turn, id);
  if (mission.MissionType != Db::MissionTypes::MapCamp) turn.Profile.Progress.CompletedMissions.insert(id);
  else if (isFirst) turn.Account.CampsWon.push_back(id);
  int league = std::max(mission.League, 1);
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
    if (const Db::MissionRewardOverride* other = turn.Data.OverrideChests.Find(id)) {
      chest = other->Overriden;
    } else if (mission.MapIcon.ends_with("chest") && mission.League >= 1 &&
               size_t(mission.League) <= turn.Data.MapProgress.size()) {
      const auto& tiles = turn.Data.MapProgress[size_t(mission.League) - 1];
      if (mission.Tier >= 1 && size_t(mission.Tier) <= tiles.size()) {
        const Db::ProgressTile& tile = tiles[size_t(mission.Tier) - 1];
        chest = mission.MapIcon == "Silverchest" ? tile.SilverChest : tile.GoldenChest;
      }
    }
    if (const Db::SlotChestDefinition* definition = turn.Data.SlotChests.Find(chest)) {
      chestType = definition->ChestType;
      reward += turn.Unpack(chest);
      turn.Count(Tasks::openChestOnSnake, 1, {chestType});
    }
  }
  if (chestType.empty()) chestType = "wooden";
  reward.Experience = 5 * league;
  turn.GiveDoublable(reward, "pve_chest");
  CountWinWithTeam(turn);
}

// The chest of an arena battle goes into a free slot, or is lost.
int PutChestAway(Turn& turn, std::string& chestType) {
  auto& slots = turn.Profile.ChestSlots;
  const auto* chain = turn.Data.ChestChain.Find("Default");
  if (slots.size() >= Turn::ChestSlots || !chain || chain->empty()) return -1;
  const Db::SlotChestDefinition* chest = nullptr;
  auto choice = int(turn.Boost(Boosters::PREMIUM_ARENA_DROPS));  // The best of the next ones.
  for (int i = 0; i < choice; i++) {
    const std::string& kind = (*chain)[size_t(turn.Account.ChestsWon + i) % chain->size()];
    const auto* next = turn.Data.SlotChests.Find(turn.Data.Utils.GetScaledChestId(kind, turn.User));
    if (next && (!chest || next->Hours > chest->Hours)) chest = next;
  }
  if (!chest) return -1;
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

// What a victory brings without a booster.
int TrophiesAtStake(const Db::Data& data, std::string_view arena, int trophies) {
  int stake = data.Utils.GetLeague(arena, LeagueOf(data, arena, trophies)).TrophyReward;
  return stake > 0 ? stake : UsualTrophies;
}

// In which league they are then.
int ChangeTrophies(Turn& turn, const std::string& arena, int trophies) {
  int league = LeagueOf(turn.Data, arena, trophies);
  turn.Profile.Trophies.Set(arena, trophies);
  turn.Profile.LeagueIndexes.Set(arena, league);
  Ladder::OfArena(turn, arena).Report(turn, trophies);
  return league;
}

// Nobody escapes a defeat by leaving. Their game says nothing then, but comes for the next opponent.
void LoseFightThatWasLeft(Turn& turn) {
  std::string arena = std::exchange(turn.Account.ArenaFight, "");
  if (!turn.Data.Leagues.Contains(arena)) return;
  int trophies = turn.Profile.Trophies.Make(arena);
  ChangeTrophies(turn, arena, trophies - CostOfDefeat(turn.Data, arena, trophies));
}

// The team that somebody should have.
struct WantedTeam {
  double Level = 1;   // Of its cards, and how far on the way to the next one.
  double Higher = 0;  // So many of eight cards are another level higher if its power is the player's.
  int Power = 0;
  size_t Cards = 0;
  bool FightsHandToHand = false;  // Mostly.
  int Trophies = 0;
};

// Power hardly tells high cards from low ones, so an opponent's level goes by the player's own: that of the chosen team,
// or of the one that they last fought with there if it's higher.
WantedTeam TeamAgainst(const Turn& turn, const std::string& place, const std::string& missionId) {
  const double* last = turn.Account.OwnCardLevels.Find(place);
  double level = std::max(turn.CardLevel(), last ? *last : 0);
  auto team = turn.User.CurrentTeam();
  size_t cards = std::max<size_t>(team.size() - size_t(std::ranges::count(team, nullptr)), 3);
  constexpr double least = -7.5;

  // In an arena half of it goes by trophies: higher cards lead further, and low ones meet nobody above them. Who has few
  // trophies meets somebody whom they can beat.
  if (turn.Data.Leagues.Contains(place)) {
    constexpr double usual = 1.3, few = 400;
    const int* won = turn.Profile.Trophies.Find(place);
    int trophies = won ? *won : 0;
    return {.Level = (level + UsualCardLevel(trophies)) / 2,
            .Higher = std::lerp(least, usual, std::min(1.0, trophies / few)),
            .Power = turn.User.TeamPower(),
            .Cards = cards,
            .Trophies = trophies};
  }

  // Events for points go by the arena's rule for 0 trophies, so that enemies are a level lower.
  const Db::Mission* mission = turn.Data.Missions.Find(missionId);
  if (!mission || mission->MaxTeamPower <= 0)
    return {.Level = level, .Higher = least, .Power = turn.User.TeamPower(), .Cards = cards};

  // On the way through an event half of it goes by the step, and each fight is harder than the last.
  int power = (mission->TeamPower + mission->MaxTeamPower) / 2;
  if (mission->League == 0) {
    constexpr double first = -4;
    constexpr int steps = 9;
    return {.Level = std::min(level, (level + 3.4 + 0.22 * mission->Order) / 2),
            .Higher = first + std::min(mission->Order, steps),
            .Power = power,
            .Cards = team.size()};
  }

  // Who bars the way on the map stays easier than others, most of all in the first regions. Whoever still looks for their
  // cards is beaten by shooters and spells, so the first opponents have few cards, most of which fight hand to hand.
  constexpr double onTheWay = -3.2, firstRegions = 3;
  constexpr size_t few = 5;
  int region = (mission->League - 1) * 2 + mission->Tier - 1;
  return {.Level = level,
          .Higher = std::lerp(least, onTheWay, std::min(1.0, region / firstRegions)),
          .Power = power,
          .Cards = region == 0 ? few : team.size(),
          .FightsHandToHand = region == 0};
}

// Before a fight a needle compares the powers of both teams, which hardly tell high cards from low ones. So that it's
// right, who looks stronger than the player also has higher cards, and who looks weaker lower ones.
void RaiseToPower(Turn& turn, Usr::Data::UserInfo& other, double alike) {
  // So many of eight cards are a level higher than the player's, and for each doubling of power so many more.
  constexpr double more = 6;
  double lead = std::log2(double(std::max(1, other.TeamPower)) / std::max(1, turn.User.TeamPower()));
  int higher = int(std::lround(alike + more * std::clamp(lead, -1.0, 1.0)));
  auto cards = int(other.Units.size());
  for (int i = 0; i < cards; i++) {
    Usr::Data::PublicUnit& card = other.Units[size_t(i)];
    int levels = int(std::floor(double(higher - i + cards - 1) / std::max(1, cards)));
    card.Level = std::clamp(card.Level + levels, 1, TopLevel(turn.Data, turn.Data.Units[card.Id].Rarity));
  }
  other.TeamPower = turn.Data.Utils.CalculateTeamPower(other.Units);
}

}  // namespace

Usr::Data::UserInfo FindOpponent(Turn& turn, const std::string& place, const std::string& missionId) {
  WantedTeam wanted = TeamAgainst(turn, place, missionId);
  auto comesClose = [&](const Usr::Data::PublicUnit& card) {
    const std::string& type = turn.Data.Units[card.Id].UnitType;
    return type != "Ranger" && type != "Spell";
  };
  Usr::Data::UserInfo best;
  for (int tries = 0; tries < 40; tries++) {
    auto number = unsigned(turn.Roll(1, 1'000'000));
    int trophies = std::max(0, wanted.Trophies + turn.Roll(-30, 30));
    auto other = MakeUpPlayer(turn.Data, number, int(wanted.Level), trophies, place);
    if (wanted.FightsHandToHand) std::ranges::stable_partition(other.Units, comesClose);
    other.Units.resize(std::min(other.Units.size(), wanted.Cards));
    other.TeamPower = turn.Data.Utils.CalculateTeamPower(other.Units);
    if (tries == 0 || std::abs(other.TeamPower - wanted.Power) < std::abs(best.TeamPower - wanted.Power))
      best = std::move(other);
  }
  // One more of their cards is higher for each that the player has raised, or the last of eight would cost victories.
  double raised = (wanted.Level - std::floor(wanted.Level)) * double(best.Units.size());
  RaiseToPower(turn, best, wanted.Higher + raised);
  return best;
}

int LeagueOf(const Db::Data& data, std::string_view arena, int trophies) {
  const auto* leagues = data.Leagues.Find(arena);
  int index = 0;
  for (size_t i = 0; leagues && i < leagues->size(); i++) {
    if ((*leagues)[i].Start <= trophies) index = int(i);
  }
  return index;
}

int CostOfDefeat(const Db::Data& data, std::string_view arena, int trophies) {
  int stake = TrophiesAtStake(data, arena, trophies);
  const auto* leagues = data.Leagues.Find(arena);
  bool isLast = leagues && LeagueOf(data, arena, trophies) + 1 == int(leagues->size());
  return std::min(trophies, isLast ? stake : stake * 2 / 3);
}

void FinishMatch(Turn& turn, const std::string& arena, bool isWon, FinishPvpMissionResponse& answer) {
  turn.Profile.AnalyticsData.PvpMatchesPlayed++;
  turn.Count(Tasks::playMissionPVP);
  if (isWon) {
    turn.Profile.Progress.PvpBattlesWon++;
    turn.Count(Tasks::wonMissionPVP);
    CountWinWithTeam(turn);
    AddClanVictory(turn);
  }
  if (!turn.Data.Leagues.Contains(arena)) return;
  int before = turn.Profile.Trophies.Make(arena);
  int won = int(float(TrophiesAtStake(turn.Data, arena, before)) * turn.Boost(Boosters::TROPHIES));
  int after = before + (isWon ? won : -CostOfDefeat(turn.Data, arena, before));
  answer.Trophies = after - before;
  if (answer.Trophies > 0) turn.Count(Tasks::wonTrophies, answer.Trophies);
  int league = ChangeTrophies(turn, arena, after);
  int& highest = turn.Profile.HighestLeagueIndexes.Make(arena);
  if (league <= highest) return;
  highest = league;
  answer.NewLeagueReached = true;
  const Db::LeagueDefinition& reached = turn.Data.Utils.GetLeague(arena, league);
  answer.LeagueReward.emplace();
  for (int i = 0; i < std::clamp(std::atoi(reached.LeagueVictoryChestAmount.c_str()), 1, 10); i++)
    *answer.LeagueReward += turn.Unpack(reached.LeagueVictoryChest);
  if (turn.Data.Units.Contains(reached.LeagueVictoryCard)) {
    answer.LeagueReward->Units.Make(reached.LeagueVictoryCard) +=
        std::max(1, std::atoi(reached.LeagueVictoryCardAmount.c_str()));
  }
  Post(turn.Account, turn.Now, Usr::Data::InboxMessageTypes::PlainText,
       Json::Object({{"text", "STR_INBOX_NEW_LEAGUE"}}), *answer.LeagueReward);
}

int PaidAtSeasonsEnd(const Db::Data& data, std::string_view arena, int trophies) {
  constexpr int kept = 200;
  const auto* leagues = data.Leagues.Find(arena);
  int start = leagues && !leagues->empty() ? (*leagues)[size_t(LeagueOf(data, arena, trophies))].Start : 0;
  int paid = std::min((trophies - kept) / 2, trophies - start);
  return paid < TrophiesForAGem ? 0 : paid;
}

void Turn::RenewSeason() {
  constexpr int64_t notice = 2 * Day;
  std::string arena(User.MainArena());
  int& trophies = Profile.Trophies.Make(arena);
  int paid = PaidAtSeasonsEnd(Data, arena, trophies);
  int64_t season = Now / Season, end = (season + 1) * Season;
  if (paid > 0 && Now >= end - notice && std::exchange(Account.ToldOfSeason, season) != season) PostNews("season", end);
  int64_t last = std::exchange(Account.Season, season);
  if (last == 0 || last >= season || trophies == 0) return;
  trophies -= paid;
  Ladder::OfArena(*this, arena).Report(*this, trophies);
  if (paid == 0) return;
  Profile.LeagueIndexes.Set(arena, LeagueOf(Data, arena, trophies));
  Post(Account, Now, Usr::Data::InboxMessageTypes::TrophiesToGemsMessage, Json::Object({{"trophies", paid}}),
       {.Hard = paid / TrophiesForAGem});
}

void CountDeeds(Turn& turn, const MissionRecordData& record) {
  using enum Battle::MissionRecordEventTypes;
  for (const Battle::MissionRecordEvent& event : record.Events) {
    const Db::UnitDefinition* unit = turn.Data.Units.Find(event.Value);
    if (!unit) continue;
    if (event.EventType == CardUsed && event.Side == Battle::CombatSide::Player && unit->UnitType == "Spell") {
      const Db::SpellDefinition* spell = turn.Data.Spells.Find(unit->Id);
      turn.Count(Tasks::useSpell, 1, {unit->Id, unit->Speciality, spell ? spell->Type : ""});
    }
    if (event.EventType != UnitDeath || event.Side != Battle::CombatSide::Enemy) continue;
    turn.Profile.Progress.MinionsKilled++;
    turn.Count(Tasks::killedMinion, 1, {unit->Id});
    turn.Count(Tasks::killedMinionType, 1, {unit->UnitType});
    turn.Count(Tasks::killedMinionInFaction, 1, {unit->Faction});
    turn.Count(Tasks::killedMinionRanged, 1,
               [&](const std::string& param) { return (param == "true") == unit->Ranged; });
  }
}

bool IsWon(const MissionRecordData& record, const Db::CustomSettings& rules) {
  using enum Battle::MissionRecordEventTypes;
  if (record.Events.empty()) return false;
  const Battle::MissionRecordEvent& last = record.Events.back();
  if (last.EventType == PlayerDeath) return last.Side == Battle::CombatSide::Enemy;
  if (last.EventType != TimeOut || !rules.BattleEggs || !rules.BattleEggs->Enabled || !rules.TimePhases) return false;

  // The time was over: each summoner has a crown for every mark that the other's health has fallen to.
  auto crowns = [&](Battle::CombatSide against) {
    float health = 0, lost = 0;
    int summoner = -1;
    for (const Battle::MissionRecordEvent& event : record.Events) {
      auto amount = float(std::atoi(event.Value.c_str()));
      if (event.EventType == PlayerSpawn && event.Side == against) {
        summoner = event.Entity;
        health = amount;
      } else if (event.EventType == HealthDamage && event.Entity == summoner) {
        lost += amount;
      }
    }
    return std::ranges::count_if(rules.TimePhases->Crowns,
                                 [&](float mark) { return lost > 0 && mark * health >= health - lost; });
  };
  return crowns(Battle::CombatSide::Enemy) > crowns(Battle::CombatSide::Player);
}

void CheckSignature(const Turn& turn, const MissionRecordData& record, const std::string& key) {
  auto isSignedBy = [&](const std::string& tokens) { return Net::NetActions::MushBattle(record, tokens) == key; };
  std::optional<std::string> earlier;  // The game database has changed during the battle.
  if (!turn.OldWorld.empty()) earlier = turn.Store.Read("tokens", turn.OldWorld);
  if (!isSignedBy(Extensions::JoinToString(turn.Data.Tokens, "")) && !(earlier && isSignedBy(*earlier)))
    throw Refusal("Invalid/The battle's record isn't signed by this game");
}

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId) {
  const Db::EnvDefinition* place = data.Env.MissionEnvironments.Find(missionId);
  const Db::Mission* mission = data.Missions.Find(missionId);
  return {.EnvironmentId = place && !place->Environment.empty() ? place->Environment : "Env_01_a_forest",
          .EnvMissionId = missionId,
          .Length = place && place->Length > 0       ? place->Length
                    : mission && mission->Length > 0 ? mission->Length
                                                     : 17};
}

std::string SomeBattlefield(Turn& turn) {
  std::vector<std::string> places;
  for (const auto& [id, place] : turn.Data.Env.MissionEnvironments) {
    const Db::Mission* mission = turn.Data.Missions.Find(id);
    bool hasBoss = mission && mission->EnemyTeam && mission->EnemyTeam->Boss;  // His music comes with the place.
    if (mission && mission->League >= 1 && !hasBoss) places.push_back(id);
  }
  if (places.empty()) return turn.Data.Missions.Empty() ? "" : turn.Data.Missions.begin()->first;
  return places[size_t(turn.Roll(0, int(places.size()) - 1))];
}

namespace {

void StartMission(Turn& turn, const StartMissionRequest& ask, StartMissionResponse& answer) {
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
  CheckSignature(turn, ask.Record, ask.BattleKey);
  bool isReal = turn.EndBattle(ask.LevelId);
  if (isReal) CountDeeds(turn, ask.Record);
  bool isMatch = turn.Data.Missions[ask.LevelId].MissionType == Db::MissionTypes::MapPvp;  // Against a player's team.
  (isMatch ? turn.Profile.AnalyticsData.PvpMatchesPlayed : turn.Profile.AnalyticsData.PveMatchesPlayed)++;
  Db::CustomSettings rules =
      turn.Data.Utils.SelectBattleSettings("", isMatch ? turn.Data.Globals.MapArena : "", "Pve", ask.LevelId);
  if (!isReal || !IsWon(ask.Record, rules)) return turn.StartCountingAnew(Tasks::winSnakeMathcesInRow);
  WinMission(turn, ask.LevelId, answer.Reward, answer.ChestType);
  (isMatch ? turn.Profile.Progress.PvpBattlesWon : turn.Profile.Progress.PveBattlesWon)++;
  turn.Count(Tasks::wonMissionPVE, 1, {ask.LevelId});
  turn.Count(Tasks::winSnakeMathcesInRow);
  turn.Renew();
}

void DoMission(Turn&, const DoMissionRequest&) {  // What was won once, without a fight.
  throw Refusal("Invalid/This takes tickets, and nobody has any");
}

void FinishMapLeague(Turn& turn, const FinishMapLeagueRequest&, FinishMapLeagueResponse& answer) {
  auto& progress = turn.Profile.Progress;
  auto league = size_t(progress.LeaguesFinished);
  if (league >= turn.Data.MapLeagueRewards.size() ||
      !turn.User.IsMissionFinished(turn.Data.MapLeagueRewards[league].LastMission)) {
    throw Missed("STR_MISSED");
  }
  bool isLast = size_t(progress.MapLeague) >= turn.Data.MapProgress.size();
  const int* arenaLeague = turn.Profile.LeagueIndexes.Find(Db::Globals::FIRST_ARENA);
  const auto* next = isLast ? nullptr : &turn.Data.MapProgress[size_t(progress.MapLeague)];
  if (next && !next->empty() && (arenaLeague ? *arenaLeague : 0) < next->front().UnlockedInLeague)
    throw Missed("STR_MISSED_PORTAL");
  const std::string& chest = turn.Data.MapLeagueRewards[league].Reward;
  answer.Reward = turn.UnpackAndGive(chest);
  if (const Db::SlotChestDefinition* definition = turn.Data.SlotChests.Find(chest))
    answer.ChestType = definition->ChestType;
  progress.LeaguesFinished++;
  if (!isLast) {
    progress.MapLeague = std::max(progress.MapLeague, progress.LeaguesFinished + 1);
    progress.MapRegion = 1;
  }
  turn.Renew();
}

// Another player's team, played by the game itself.
void GetPvpCandidate(Turn& turn, const GetPvpCandidateRequest& ask, GetPvpCandidateResponse& answer) {
  bool isKnown = ask.Map ? ask.Arena == turn.Data.Globals.MapArena && turn.Data.Missions.Contains(ask.MissionId)
                         : turn.Data.Leagues.Contains(ask.Arena);
  if (!isKnown) throw Refusal("Invalid/There is no arena \"" + ask.Arena + "\"");
  if (!ask.Map) LoseFightThatWasLeft(turn);
  if (ask.Refresh && !ask.AdWatched) turn.PayGrowingPrice(ask.Map ? "Replace_map" : "Replace_arena");
  if (ask.AdWatched) turn.Count(Tasks::watchAds);
  // Whom one can't beat doesn't bar the way for days.
  const int64_t* came = turn.Account.CandidatesCame.Find(ask.Arena);
  bool isOld = !turn.Account.Candidates.Contains(ask.Arena) || !came || turn.Now - *came > Hour;
  if (ask.Refresh || isOld || (ask.Map && turn.Account.PvpMission != ask.MissionId)) {
    turn.Account.Candidates.Set(ask.Arena, FindOpponent(turn, ask.Arena, ask.Map ? ask.MissionId : ""));
    turn.Account.CandidatesCame.Set(ask.Arena, turn.Now);
  }
  if (ask.Map) turn.Account.PvpMission = ask.MissionId;
  answer.Candidate = turn.Account.Candidates[ask.Arena];
}

void StartPvpMission(Turn& turn, const StartPvpMissionRequest& ask, StartPvpMissionResponse& answer) {
  std::string place = SomeBattlefield(turn);
  answer.MissionTemplate = place;
  answer.EnvSetup = EnvironmentOf(turn.Data, place);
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
  FinishMatch(turn, ask.Arena, isWon, answer);
  if (!isWon) return;
  const int* league = turn.Profile.LeagueIndexes.Find(ask.Arena);
  auto level = size_t(league ? *league : 0);
  const auto& rewards = turn.Data.PvpMissionRewards;
  float coins = (20 + 5 * float(level)) * turn.Boost(Boosters::ARENA_GOLD);
  answer.Reward = {.Soft = int(coins),
                   .Experience = rewards.empty() ? 5 : rewards[std::min(level, rewards.size() - 1)].SummonerXp};
  turn.Give(answer.Reward);
  answer.slotId = PutChestAway(turn, answer.ChestType);
  turn.Renew();
}

void StartSyncPvpMission(Turn& turn, const StartSyncPvpMissionRequest& ask, StartSyncPvpMissionResponse& answer) {
  // Both players need the same game database.
  if (!turn.OldWorld.empty()) throw Missed("STR_WARNING_VERSION_CHANGED");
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
  Ladder ladder = ask.Event                                     ? Ladder::OfEvent(turn, *ask.Event)
                  : ask.Leaderboard == LeaderboardTypes::League ? Ladder::OfLeague(turn, arena, ask.League)
                  : ask.Leaderboard == LeaderboardTypes::Cohort ? Ladder::OfLeague(turn, arena, own ? *own : 0)
                                                                : Ladder::OfArena(turn, arena);
  if (!ask.Event) ladder.Report(turn, turn.Profile.Trophies.Make(arena));
  ladder.Show(turn, answer);
  if (ask.PositionOnly) answer.Records.clear();
}

}  // namespace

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
