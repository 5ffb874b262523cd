#include "simulated_player.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <utility>

#include "base/date.h"
#include "data/chest_records.h"
#include "data/globals.h"
#include "data/shop_records.h"
#include "net/account_actions.h"
#include "net/battle_actions.h"
#include "net/card_actions.h"
#include "net/clan_actions.h"
#include "net/event_actions.h"
#include "net/shop_actions.h"
#include "server/opponents.h"

using namespace App::Battle;
using namespace App::Net::Api;
using Usr::Data::CardInfo;
using Statuses = Usr::Data::ActiveLiveOpsEvent::Statuses;

SimulatedPlayer::SimulatedPlayer(const Db::Data& data, const Server::ActionHandlers& rules, const Persona& persona,
                                 int seed)
    : data(data),
      rules(rules),
      persona(persona),
      seed(seed),
      serverSeed(unsigned(seed) * 1000),
      account(Server::NewAccount(data, store, now)) {}

void SimulatedPlayer::LimitToFirstCards() {
  for (const CardInfo& card : account.Profile.Cards.OwnedCards.Items()) allowedCards.insert(card.Id);
}

void SimulatedPlayer::Play(int days, int battlesADay) {
  for (int end = day + days; day < end; day++) {
    lossesToday = levelsToday = 0;
    int64_t evening = now;
    ClaimFreeItems();
    if (persona.JoinsClan && IsUnlocked(data.Globals.ClanLockedLevelOrMission)) VisitClan();
    for (int battle = 0; battle < battlesADay; battle++) {
      now += BattlePauseMs;
      PrepareForBattle();
      const Db::Mission* mission = NextMission();
      // Usually, one battle in four is in an event, and another one is in the arena.
      bool wantsEvent = battle % 4 == 1 || persona.LovesEvents;
      if (wantsEvent && IsUnlocked(data.Globals.EventsLockedLevelOrMission) && FightInEvent()) continue;
      // Players also try to win chests in the arena, especially after defeats. Once they have finished the map, they
      // play in the arena instead.
      bool isArenaOpen = IsUnlocked(data.Globals.ArenaLockedLevelOrMission);
      bool wantsArena = lossesToday > 1 || battle % 4 == 3;
      if (!mission || (isArenaOpen && wantsArena)) FightInArena();
      else PlayMission(*mission);
    }
    now = evening + 24 * Hour;
  }
}

int SimulatedPlayer::MissionsWon() const {
  return int(std::ranges::count_if(data.Missions, [&](const auto& entry) { return IsFinished(entry.first); }));
}

// Returns true if the server accepts the request.
template <class Request>
bool SimulatedPlayer::SendRequest(const Request& request, Json* response) {
  Server::RequestContext context(account, data, store, now);
  context.SimulationVersion = SimulationVersion;
  context.Random.seed(++serverSeed);
  Json action = Net::ActionTypeOf<Request>().Request.Write(&request);
  action.Set("type", Request::Type);
  action.Set("id", 1);
  Json detail(rules.HandleAction(context, action)["detail"]);
  // "missed" means that the request was valid, but came too late to have an effect.
  bool isDone = detail["status"] == Json("OK") && detail["missed"].IsAbsent();
  if (response) *response = std::move(detail);
  return isDone;
}

// Asks the server to start a battle. Returns nullopt if it refuses, for example because the mission is still locked or
// the player has no stamina left for an event.
template <class Request>
std::optional<typename Request::Response> SimulatedPlayer::RequestBattle(const Request& request) {
  Json response;
  if (!SendRequest(request, &response)) return std::nullopt;
  return ReadRecord<typename Request::Response>(response);
}

// Reports the result of a battle to the server. Throws an Error if the server's replay contradicts this result.
template <class Request>
void SimulatedPlayer::ReportBattle(Request request, const Outcome& outcome) {
  request.Record = outcome.Record;
  request.BattleKey = Net::NetActions::MushBattle(outcome.Record, data);
  SendRequest(request);
  if (account.LastToleratedAt > 0)
    throw Error(fmt::format("The server's replay of battle {} has another result", seed - 1));
}

Usr::Data::UserInfo SimulatedPlayer::RefreshInfo() {
  Server::RequestContext context(account, data, store, now);
  context.Random.seed(++serverSeed);
  context.Refresh();
  return Server::PublicInfo(context, account);
}

bool SimulatedPlayer::IsUnlocked(const Db::Requirement& requirement) const {
  return std::ranges::all_of(requirement.Missions, [&](const std::string& mission) { return IsFinished(mission); });
}

bool SimulatedPlayer::IsFinished(const std::string& mission) const {
  return account.Profile.Progress.CompletedMissions.contains(mission) ||
         std::ranges::count(account.CampsWon, mission) > 0;
}

// Returns the next mission to try on the map. Camps are optional: beginners skip them for the first few days, and after
// that on any day when they have lost a mission.
const Db::Mission* SimulatedPlayer::NextMission() const {
  const Db::Mission* next = nullptr;
  auto positionOnMap = [](const Db::Mission& mission) {
    return std::tuple(mission.League, mission.Tier, mission.Order);
  };
  bool skipsCamps = persona.IsBeginner() && (day < 3 || lossesToday > 0);
  for (const auto& [id, mission] : data.Missions) {
    bool isUnlocked = mission.PreviousMissionId.empty() || IsFinished(mission.PreviousMissionId);
    if (mission.MissionType == Db::MissionTypes::Event || !isUnlocked || IsFinished(id)) continue;
    if (mission.MissionType == Db::MissionTypes::MapCamp && skipsCamps) continue;
    if (!next || positionOnMap(mission) < positionOnMap(*next)) next = &mission;
  }
  return next;
}

// Claims all free items in the shop.
void SimulatedPlayer::ClaimFreeItems() {
  auto freeCoins = std::ranges::find(data.StoreItems["CoinShop"], data.Globals.FreeCoinsId, &Db::StoreItem::Value);
  if (freeCoins != data.StoreItems["CoinShop"].end()) SendRequest(BuyCoinsRequest{.Amount = freeCoins->Amount});
  SendRequest(ClaimFreeGemsRequest{.Platform = "Android", .PackageType = "FreeHCBundle"});
  SendRequest(BuyShopChestRequest{.ChestId = data.Globals.FreeChestId, .ShopId = "ChestShop", .Amount = 1});
  RefreshInfo();  // Updates the daily offers.
  // Use a copy of the offers, because the requests change the profile.
  const auto offers = account.Profile.Offers.CardOffers;
  for (size_t slot = 0; slot < offers.size(); slot++) {
    if (Usr::Data::Offers::IsFree(offers[slot]))
      SendRequest(BuyCardsOfferRequest{.SlotId = int(slot), .PrototypeId = offers[slot].PrototypeId});
  }
}

// Joins a clan if necessary, and asks it for the card that needs the fewest requests to reach its next level.
void SimulatedPlayer::VisitClan() {
  if (account.Profile.ClanKey.empty()) {
    Json clans;
    SendRequest(GetSuggestedClansRequest{}, &clans);
    for (size_t i = 0; i < clans["clans"].Size() && account.Profile.ClanKey.empty(); i++)
      SendRequest(JoinClanRequest{.Key = clans["clans"][i]["key"].Text()});
  }
  SendRequest(GetClanChatRequest{});
  SendRequest(ClaimClanChestRequest{});
  std::string wantedCard;
  double fewestRequests = 1e9;
  for (const auto& [slot, id] : account.Profile.Cards.Teams.front()) {
    const CardInfo& card = account.Profile.Cards.OwnedCards[id];
    const auto* donationRules = data.ClanDonations.Find(data.Units[id].Rarity);
    // Epic cards can be requested only shortly before a clan chest ends.
    if (!donationRules || data.Units[id].Rarity == "Epic" || card.Level >= card.MaxLevel()) continue;
    int missingCopies = std::max(0, card.CopiesRequired() - card.Count);
    double requests = missingCopies / double(donationRules->RequestAmount);  // The number of requests needed.
    if (requests <= 0 || requests >= fewestRequests) continue;
    fewestRequests = requests;
    wantedCard = id;
  }
  if (!wantedCard.empty()) SendRequest(RequestCardsRequest{.Card = wantedCard});
}

void SimulatedPlayer::PrepareForBattle() {
  auto& profile = account.Profile;
  DeleteInboxMessagesRequest deleteRequest;
  for (const auto& [id, message] : profile.Inbox.Messages) {
    deleteRequest.deleteIds.push_back(id);
    auto* eventResult = dynamic_cast<const Usr::Data::EventResultMessage*>(message.get());
    // A message about an event's result contains the event's name, but not the round, which is always the latest one.
    EventRound* lastRound = nullptr;
    for (auto& [event, round] : EventRounds) {
      if (eventResult && data.LiveOpsEvents[event.first].Name == eventResult->EventNameTxtId) lastRound = &round;
    }
    if (lastRound) lastRound->Rank = eventResult->LeaderboardPosition;
  }
  SendRequest(deleteRequest);  // Also claims the gifts in the messages.
  // Just try everything: the server rejects whatever isn't possible at the moment.
  for (int slot = 0; slot < 4; slot++) {
    SendRequest(OpenChestRequest{.SlotId = slot});
    SendRequest(StartUnlockingChestRequest{.SlotId = slot});
  }
  auto quests = profile.QuestProgress.Progress;  // A copy, because the requests change the profile.
  for (const auto& quest : quests) SendRequest(ClaimQuestRewardRequest{.QuestId = quest.Id});
  SendRequest(FinishMapLeagueRequest{});
  bool keepsDefaultTeam = persona.IsChild && day == 0;
  if (!keepsDefaultTeam) ChooseTeam();
  LevelUpTeam();
}

// Ranks cards by the level they can reach with the copies that the player has, looking at most two levels ahead, and
// then by rarity.
static std::pair<int, size_t> ReachableRank(const Db::Data& data, const CardInfo& card) {
  const auto& unit = data.Units[card.Id];
  const auto& copies = data.UnitStats.Progressions[unit.Rarity].Copies;
  int level = card.Level, copiesLeft = card.Count;
  for (int maxLevel = std::min(card.Level + 2, card.MaxLevel()); level < maxLevel; level++) {
    copiesLeft -= copies[size_t(level - 1)];
    if (copiesLeft < 0) break;
  }
  return {level, Db::RarityIndex(unit.Rarity)};
}

// Chooses the cards that can soon reach the highest levels, but usually no more than two spells. Beginners who learn
// prefer their newest cards at first. After three defeats in a row, players try other cards, as the game's narrator
// suggests.
void SimulatedPlayer::ChooseTeam() {
  constexpr size_t teamSize = Usr::Data::CardTeams::MaxInTeam;
  auto cards = account.Profile.Cards.OwnedCards.Items();
  if (!allowedCards.empty())
    std::erase_if(cards, [&](const CardInfo& card) { return !allowedCards.contains(card.Id); });
  std::vector<CardInfo> team;
  size_t newestCount = 0;  // How many of the newest cards a beginner takes: two fewer each day.
  if (persona.IsBeginner() && persona.Learns) newestCount = teamSize - std::min(teamSize, size_t(2 * day));
  while (!cards.empty() && team.size() < newestCount) {
    team.push_back(cards.back());
    cards.pop_back();
  }
  auto reachableRank = [&](const CardInfo& card) { return ReachableRank(data, card); };
  std::ranges::stable_sort(cards, std::greater(), reachableRank);
  constexpr int maxSpells = 2;
  auto isSpell = [&](const CardInfo& card) { return data.Units[card.Id].UnitType == "Spell"; };
  auto spellCount = std::ranges::count_if(team, isSpell);
  std::erase_if(cards, [&](const CardInfo& card) {
    if (isSpell(card)) spellCount++;
    return isSpell(card) && spellCount > maxSpells;
  });
  if (lostInARow >= 3) {
    // Includes some cards that wouldn't normally be chosen.
    auto candidateCount = std::ptrdiff_t(std::min<size_t>(cards.size(), teamSize + 4));
    std::shuffle(cards.begin(), cards.begin() + candidateCount, std::minstd_rand(unsigned(seed)));
  }
  for (size_t i = 0; i < cards.size() && team.size() < teamSize; i++) team.push_back(cards[i]);

  std::vector<std::string> ids;
  for (const CardInfo& card : team) ids.push_back(card.Id);
  UpdateTeam(ids);
}

void SimulatedPlayer::UpdateTeam(const std::vector<std::string>& cards) {
  UpdateTeamRequest request;
  auto& slots = request.Teams.emplace().emplace_back();
  for (const std::string& card : cards) slots.push_back({.Id = card, .Slot = int(slots.size())});
  SendRequest(request);
}

// Creates a second team with the lowest-level cards, and selects it.
void SimulatedPlayer::SelectWeakestTeam() {
  auto cards = account.Profile.Cards.OwnedCards.Items();
  std::ranges::stable_sort(cards, std::less(), &CardInfo::Level);
  cards.resize(std::min<size_t>(cards.size(), Usr::Data::CardTeams::MaxInTeam));
  UpdateTeamRequest request{.TeamIndex = 1};
  auto& teams = request.Teams.emplace(2);  // The request replaces all teams, so it has to repeat the first one.
  for (const auto& [slot, id] : account.Profile.Cards.Teams.front()) teams[0].push_back({.Id = id, .Slot = slot});
  for (const CardInfo& card : cards) teams[1].push_back({.Id = card.Id, .Slot = int(teams[1].size())});
  SendRequest(request);
}

void SimulatedPlayer::SelectMainTeam() { SendRequest(UpdateTeamRequest{.TeamIndex = 0}); }

// Levels up the team's cards, as far as the player can afford it and the persona allows it. Players who level up evenly
// start with the lowest-level cards, because those are the cheapest.
void SimulatedPlayer::LevelUpTeam() {
  int maxLevelUps = persona.LevelUpsPerDay + (persona.Learns ? day : 0);
  for (bool hasLeveledUp = true; hasLeveledUp;) {
    hasLeveledUp = false;
    std::vector<CardInfo> team;
    for (const auto& [slot, id] : account.Profile.Cards.Teams.front())
      if (team.size() < persona.LeveledCards) team.push_back(account.Profile.Cards.OwnedCards[id]);
    if (persona.ShouldLevelEvenly) std::ranges::stable_sort(team, std::less(), &CardInfo::Level);
    for (const CardInfo& card : team) {
      if (levelsToday >= maxLevelUps) return;
      if (!SendRequest(LevelUpUnitRequest{.UnitId = card.Id})) continue;
      levelsToday++;
      hasLeveledUp = true;
    }
  }
}

// Prepares the team for a "Hunter" event, in which only certain cards (hunters) score points. Puts all hunters that the
// player owns into the team, in place of its last cards. Returns false if the player owns none. Other events need no
// preparation.
bool SimulatedPlayer::AddHunters(const Db::LiveOpsEvent& event, const Usr::Data::ActiveLiveOpsEvent& activeEvent) {
  if (event.EventType != "Hunter") return true;
  // Each reward has its own hunters, so use those of the next reward.
  auto tier = size_t(std::max(activeEvent.RewardTierClaimed + 1, 0));
  std::vector<std::string> team;
  for (const std::string& hunter : event.RewardTiers[std::min(tier, event.RewardTiers.size() - 1)].GetHunterIds()) {
    if (account.Profile.Cards.OwnedCards.Contains(hunter)) team.push_back(hunter);
  }
  if (team.empty()) return false;
  for (const auto& [slot, id] : account.Profile.Cards.Teams.front()) {
    if (team.size() < Usr::Data::CardTeams::MaxInTeam && std::ranges::find(team, id) == team.end()) team.push_back(id);
  }
  UpdateTeam(team);
  return true;
}

void SimulatedPlayer::PlayMission(const Db::Mission& mission) {
  bool isNewMission = std::exchange(lastMission, mission.Id) != mission.Id;
  if (isNewMission) lostInARow = 0;
  bool isDuel = mission.MissionType == Db::MissionTypes::MapPvp;
  std::string arena = isDuel ? data.Globals.MapArena : "";
  Usr::Data::UserInfo opponent;
  if (isDuel) opponent = FindOpponent(arena, mission.Id);
  auto start = RequestBattle(StartMissionRequest{.LevelId = mission.Id});
  // The server may refuse this mission, because some leagues on the map require a higher arena league.
  if (!start) return FightInArena();
  auto team = RefreshInfo();
  BattleSetup battle = PrepareBattle(*start, arena, /*event*/ "", isDuel ? &opponent : nullptr);
  if (OnFirstAttempt && std::ranges::count(Attempts, &mission, &Attempt::Mission) == 0) OnFirstAttempt(battle);
  Outcome outcome = Fight(battle);
  ReportBattle(FinishMissionRequest{.LevelId = mission.Id, .PveCamp = !isDuel}, outcome);
  bool isWon = IsFinished(mission.Id);
  if (!isWon) {
    lossesToday++;
    lostInARow++;
  }
  double levels = 0;
  for (const auto& card : team.Units) levels += card.Level;
  Attempts.push_back({&mission, day, account.Profile.Level, outcome.Seconds(), isWon,
                      levels / double(team.Units.size()), double(team.TeamPower), battle.PowerRatio(data)});
}

void SimulatedPlayer::FightInArena() {
  std::string arena(Db::Globals::FIRST_ARENA);
  Usr::Data::UserInfo opponent = FindOpponent(arena, /*missionId*/ "");
  auto start = RequestBattle(StartPvpMissionRequest{.Arena = arena}).value();
  Outcome outcome = Fight(PrepareBattle(start, arena, /*event*/ "", &opponent));
  int previousTrophies = Trophies(), levels = 0;
  for (const auto& card : RefreshInfo().Units) levels += card.Level;
  ReportBattle(FinishPvpMissionRequest{.Arena = arena, .PvpMissionId = start.PvpMissionId}, outcome);
  ArenaFights.push_back({day, levels, Trophies() > previousTrophies});
}

int SimulatedPlayer::Trophies() const {
  const int* trophies = account.Profile.Trophies.Find(Db::Globals::FIRST_ARENA);
  return trophies ? *trophies : 0;
}

// Plays the next mission of a live event. Returns false if the server refuses the battle.
bool SimulatedPlayer::PlayEventMission(const std::string& eventId, const Db::LiveOpsEvent& definition) {
  if (persona.HidesCards) SelectWeakestTeam();  // The server chooses an opponent for the selected team.
  SendRequest(GetEventCandidateRequest{.EventId = eventId});
  if (persona.HidesCards) SelectMainTeam();
  auto start = RequestBattle(StartEventMissionRequest{.EventId = eventId});
  if (!start) return false;
  auto* opponent = start->GeneratedEnemy ? &*start->GeneratedEnemy : nullptr;
  Outcome outcome = Fight(PrepareBattle(*start, std::string(Db::Globals::EVENT), eventId, opponent));
  ReportBattle(FinishEventMissionRequest{.EventId = eventId}, outcome);
  // In scored events, only the points count, no matter who wins.
  if (!definition.IsScored()) EventFights.emplace_back(start->MissionTemplate, outcome.Win() == 1);
  return true;
}

// Fights in the first event that lets the player in, and claims all rewards. Events with treasures have no battles.
bool SimulatedPlayer::FightInEvent() {
  RefreshInfo();  // Updates the list of live events.
  bool hasFought = false;
  const auto events = account.Profile.LiveOpsEvents;  // A copy, because the requests change the profile.
  for (const auto& event : events) {
    if (event.Status != Statuses::READY && event.Status != Statuses::ONGOING) continue;
    const Db::LiveOpsEvent& definition = data.LiveOpsEvents[event.Id];
    SendRequest(EnterLiveOpsEventRequest{.EventId = event.Id});
    bool hasTreasures = definition.EventType == "DungeonLoot";
    if (!hasTreasures && !hasFought && AddHunters(definition, event))
      hasFought = PlayEventMission(event.Id, definition);
    while (SendRequest(ClaimLiveOpsRewardRequest{.EventId = event.Id})) continue;
    auto updatedEvent = std::ranges::find(account.Profile.LiveOpsEvents, event.Id, &Usr::Data::ActiveLiveOpsEvent::Id);
    if (hasTreasures || updatedEvent == account.Profile.LiveOpsEvents.end()) continue;
    EventRound& round = EventRounds[{event.Id, event.StartTime}];
    round.PrizeCount = updatedEvent->RewardTierClaimed + 1;  // RewardTierClaimed is an index, or -1 for no prize.
    round.Score = updatedEvent->Progress;
  }
  return hasFought;
}

// Prepares a battle with the same rules as in the game.
BattleSetup SimulatedPlayer::PrepareBattle(const MissionStart& start, const std::string& arena,
                                           const std::string& event, const Usr::Data::UserInfo* opponent) {
  const Db::Mission& mission = data.Missions[start.MissionTemplate];
  Server::RequestContext context(account, data, store, now);
  BattleConditions conditions{.Mode = opponent ? BattleModes::Pvp : BattleModes::Pve,
                              .Mission = mission.Id,
                              .Battlefield = start.EnvSetup,
                              .Arena = arena,
                              .Event = event,
                              .Player = DescribePlayer(context.User)};
  if (opponent) conditions.Opponent = *opponent;
  Db::CustomSettings rules = conditions.SelectRules(data, &context.User);
  return {&mission, std::move(conditions), std::move(rules)};
}

double BattleSetup::PowerRatio(const Db::Data& data) const {
  const auto& opponent = Conditions.Opponent;
  int opponentPower = opponent ? data.Utils.CalculateTeamPower(opponent->Units)
                               : data.Utils.CalculateTeamPower(Mission->EnemyTeam->Units);
  return double(Conditions.Player.TeamPower) / std::max(1, opponentPower);
}

Outcome SimulatedPlayer::Fight(const BattleSetup& battle) {
  // By default, players are patient and leave the choice of cards to the game's AI.
  Bots bots{.Left = &PlayStyles().back()};
  if (persona.IsThinking) {
    bots.IsLeftThinking = true;
  } else if (persona.IsChild) {
    bots.MakeLeftBot = [&](BattleLogic& logic, int botSeed) {
      int patience = std::min(50, 10 * day);  // In percent. Children learn to wait for expensive cards.
      return MakeChild(logic, patience, botSeed);
    };
  } else {
    double slowness = persona.Learns ? std::pow(0.85, day) : 1;  // Reactions get 15 % faster each day.
    int reactionMs = int(persona.ReactionMs * slowness);
    auto makeBeginner = [=](BattleLogic& logic, int botSeed) { return MakeBeginner(logic, reactionMs, botSeed); };
    if (reactionMs > 0) bots.MakeLeftBot = makeBeginner;
  }
  int battleSeed = seed++;
  Outcome outcome =
      PlayBattle([&] { return battle.Conditions.Configure(data, battle.Rules, battleSeed); }, battleSeed, bots);
  now += outcome.Seconds() * 1000;
  return outcome;
}

Usr::Data::UserInfo SimulatedPlayer::DrawOpponent(const Db::Mission& mission, int opponentSeed) {
  Server::RequestContext context(account, data, store, now);
  context.Random.seed(unsigned(opponentSeed));
  return Server::FindOpponent(context, data.Globals.MapArena, mission.Id);
}

// Asks the server for the next opponent. On the map, players pay for a different opponent after every third defeat in a
// row, if they have enough coins.
Usr::Data::UserInfo SimulatedPlayer::FindOpponent(const std::string& arena, const std::string& missionId) {
  bool isMap = !missionId.empty();
  if (persona.HidesCards) SelectWeakestTeam();  // The server chooses an opponent for the selected team.
  auto requestOpponent = [&](bool wantsAnother) {
    Json response;
    SendRequest(GetPvpCandidateRequest{.Arena = arena, .Refresh = wantsAnother, .MissionId = missionId, .Map = isMap},
                &response);
    return ReadRecord<Usr::Data::UserInfo>(response["candidate"]);
  };
  auto opponent = requestOpponent(isMap && lostInARow > 0 && lostInARow % 3 == 0);
  if (opponent.Units.empty()) opponent = requestOpponent(false);  // The player can't afford a different opponent.
  if (persona.HidesCards) SelectMainTeam();
  return opponent;
}
