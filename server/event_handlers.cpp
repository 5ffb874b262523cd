#include <algorithm>

#include "data/battle_rules.h"
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "net/event_actions.h"
#include "server/battlefields.h"
#include "server/leaderboard.h"
#include "server/opponents.h"
#include "server/players.h"
#include "server/replays.h"

// Live events. Each one starts once a week, on its own weekday. It is announced half a day in advance and lasts three
// days. Then players have the rest of the week to claim their rewards. After that, the rewards are sent to the inbox.
namespace Server {

using namespace Net::Api;
using Usr::Data::ActiveLiveOpsEvent;
using Statuses = ActiveLiveOpsEvent::Statuses;

namespace {

constexpr int64_t EventPeriod = 7 * Day;
constexpr int64_t EventDuration = 3 * Day;
constexpr int64_t AnnouncementTime = Day / 2;  // How long before its start an event is announced.
constexpr int64_t TimeUntilNextRound = EventPeriod - AnnouncementTime;  // From the start to the next announcement.

ActiveLiveOpsEvent& FindEvent(RequestContext& context, const std::string& id, std::initializer_list<Statuses> allowed) {
  auto event = std::ranges::find(context.Profile.LiveOpsEvents, id, &ActiveLiveOpsEvent::Id);
  if (event == context.Profile.LiveOpsEvents.end() || std::ranges::find(allowed, event->Status) == allowed.end())
    throw OutdatedRequest("STR_MISSED_EVENT");
  return *event;
}

const Db::EventMission* FindNextMission(const RequestContext& context, const ActiveLiveOpsEvent& event) {
  const auto* missions = context.Data.LiveOpsMissions.Find(event.Id);
  if (!missions || missions->empty()) return nullptr;
  size_t next = event.NextMission(context.Data.LiveOpsEvents[event.Id]);
  return &(*missions)[std::min(next, missions->size() - 1)];  // The last mission is repeated.
}

Db::Reward RollPrize(RequestContext& context, const Db::EventPrize& prize) {
  Db::Reward reward = prize.ChestId.empty() ? Db::Reward() : context.RollReward(prize.ChestId);
  reward.Soft += prize.SC;
  reward.Hard += prize.HC;
  if (!prize.CardId.empty()) reward.Units.GetOrAdd(prize.CardId) += std::max(prize.CardAmount, 1);
  constexpr int gemsForGear = 50;  // The player gets these gems instead of clothes that they already own.
  if (std::ranges::count(context.Profile.UnlockedSummonerGear, prize.GearId) > 0) reward.Hard += gemsForGear;
  else if (!prize.GearId.empty()) reward.SummonerGear.push_back(prize.GearId);
  return reward;
}

std::string ChestTypeOf(const RequestContext& context, const std::string& chestId) {
  const Db::SlotChestDefinition* chest = context.Data.SlotChests.Find(chestId);
  return chest ? chest->ChestType : "";
}

// Returns the definition of a live event. Throws an InvalidRequest if the event has no battles.
const Db::LiveOpsEvent& FindBattleEvent(const RequestContext& context, const std::string& eventId) {
  const Db::LiveOpsEvent& definition = context.Data.LiveOpsEvents[eventId];
  if (definition.EventType == "DungeonLoot")
    throw InvalidRequest("Invalid/The event \"" + eventId + "\" has no battles");
  return definition;
}

// Return the maximum score for one battle, which limits what a modified game can report. Even the strongest teams only
// deal 1.2 times the damage of the last tier. In a hunt, they only score as much as 19 units of the highest rarity are
// worth.
int64_t MaxDamage(const Db::CustomSettings& rules) {
  const std::vector<int>& tiers = rules.DamageCounter->DamageTiers;
  return tiers.empty() ? 100'000'000 : int64_t(2) * tiers.back();
}
int64_t MaxHuntPoints(const Db::CustomSettings& rules) {
  const std::vector<int>& points = rules.HunterCounter->RarityPoints;
  return points.empty() ? 0 : int64_t(40) * std::ranges::max(points);
}

// Gives the reward for the event's current mission, whether it was won or skipped.
void FinishStep(RequestContext& context, const ActiveLiveOpsEvent& event, MissionReward& response) {
  const Db::EventMission* mission = FindNextMission(context, event);
  std::string chest = mission ? context.Data.Utils.GetScaledChestId(mission->ChestType, context.User) : "";
  if (!chest.empty()) response.Reward = context.RollReward(chest);
  response.ChestType = chest.empty() ? "wooden" : ChestTypeOf(context, chest);
  response.Reward += {.Soft = 30, .Experience = 5};
  context.GiveDoublableReward(response.Reward, "pve_chest");
}

// Charges the player for a treasure and draws one at random. Rare treasures are less likely. If the event takes no
// tickets, each treasure can be won only once.
int DrawTreasure(RequestContext& context, ActiveLiveOpsEvent& event, const Db::LiveOpsEvent& definition) {
  bool takesTickets = definition.TakesTickets();
  const auto& tiers = definition.RewardTiers;
  if (takesTickets) {
    if (event.Stamina < 1) throw OutdatedRequest("STR_MISSED_PRICE");
    event.Stamina--;
  } else {
    if (event.Progress >= definition.MaxPoints()) throw OutdatedRequest("STR_MISSED_TREASURE");
    // The price depends on how many treasures the player has already found, not on the treasure that is drawn.
    const auto& priceTier = tiers[std::min(size_t(std::max(event.Progress, 0)), tiers.size() - 1)];
    context.Pay({.Soft = priceTier.PriceSC, .Hard = priceTier.PriceHC});
  }
  // The weight of each treasure in the draw. In events without tickets, it is 0 for treasures that the player already
  // has. All others can be found, even with a DropChance of 0.
  std::vector<double> chances;
  for (int tier = 0; size_t(tier) < tiers.size(); tier++)
    chances.push_back(event.IsTierClaimed(tier) ? 0 : std::max(0.001, double(tiers[size_t(tier)].DropChance)));
  if (std::ranges::all_of(chances, [](double chance) { return chance == 0; }))
    throw OutdatedRequest("STR_MISSED_TREASURE");
  int treasure = std::discrete_distribution<int>(chances.begin(), chances.end())(context.Random);
  event.Progress++;
  // Without tickets, RewardTierClaimed is a bit mask of the treasures that the player has found, or -1 before the first
  // one.
  if (!takesTickets) event.RewardTierClaimed = std::max(event.RewardTierClaimed, 0) | 1 << (treasure % 32);
  return treasure;
}

// Sends the rewards that the player has earned but not claimed.
void PostUnclaimedRewards(RequestContext& context, ActiveLiveOpsEvent& event) {
  const Db::LiveOpsEvent& definition = context.Data.LiveOpsEvents[event.Id];
  // The tickets that come with the event expire with it. Purchased ones are kept for the next event.
  if (definition.TakesTickets()) {
    context.Account.TicketsKept += std::max(0, event.Stamina - definition.MaxStamina);
    return;
  }
  if (definition.EventType == "DungeonLoot") return;  // Players pay for each treasure, so there are no unclaimed ones.
  Db::Reward unclaimed;
  for (int tier = event.TierToClaim(definition); tier >= 0; tier = event.TierToClaim(definition)) {
    unclaimed += RollPrize(context, definition.RewardTiers[size_t(tier)]);
    event.RewardTierClaimed = tier;
  }
  if (unclaimed.HasReward())
    PostToInbox(context.Account, context.Now, Usr::Data::InboxMessageTypes::PlainText,
                Json::Object({{"text", "STR_INBOX_EVENT"}}), unclaimed);
}

bool HasUnclaimedRewards(const RequestContext& context, const ActiveLiveOpsEvent& event) {
  const Db::LiveOpsEvent& definition = context.Data.LiveOpsEvents[event.Id];
  bool hasTickets = definition.TakesTickets() && event.Stamina > 0;  // Each ticket is good for a treasure.
  return definition.EventType == "DungeonLoot" ? hasTickets : event.TierToClaim(definition) >= 0;
}

// Called when an event is over. If the player's rank earns a prize, sends a message with the rank and the prize.
void PostEventResult(RequestContext& context, const ActiveLiveOpsEvent& event) {
  const Db::LiveOpsEvent* definition = context.Data.LiveOpsEvents.Find(event.Id);
  if (!definition || definition->LadderRewards.empty()) return;
  int rank = Leaderboard::OfEvent(context, event.Id).RankOf(context);
  auto prize = std::ranges::find_if(definition->LadderRewards, [&](const Db::LadderRewards& rewards) {
    return rank >= rewards.From && rank <= rewards.Top;
  });
  if (rank == 0 || prize == definition->LadderRewards.end()) return;
  // The result window shows the content of the chest separately from the other prizes, so the chest is opened first.
  Json shownPrize = Json::Object({{"SC", prize->SC}, {"HC", prize->HC}, {"ChestId", prize->ChestId}});
  Db::Reward reward = RollPrize(context, {.ChestId = prize->ChestId});
  if (!prize->ChestId.empty()) shownPrize.Set("ChestContent", WriteRecord(reward));
  Db::EventPrize otherPrizes = *prize;
  otherPrizes.ChestId.clear();
  reward += RollPrize(context, otherPrizes);
  if (!prize->CardId.empty()) shownPrize.Set("Units", Json::Object({{prize->CardId, std::max(prize->CardAmount, 1)}}));
  if (!prize->GearId.empty()) shownPrize.Set("SummonerGear", Json::List({prize->GearId}));
  Json payload = Json::Object({{"eventId", definition->Name}, {"score", event.Progress}, {"position", rank}});
  payload.Set("eventRewards", Json::List({std::move(shownPrize)}));
  PostToInbox(context.Account, context.Now, Usr::Data::InboxMessageTypes::EventResultMessage, std::move(payload),
              reward);
}

// Returns whether the player is in a battle of this event. A battle that was started in time still counts for half a
// day after the event.
bool IsFightingIn(const RequestContext& context, const ActiveLiveOpsEvent& event) {
  return context.Account.Battle == event.Id && context.Now < event.EndTime + Day / 2;
}

// Sends the results of events that have ended, and removes events where there is nothing left for the player to do.
void CloseEvents(RequestContext& context) {
  auto& events = context.Profile.LiveOpsEvents;
  auto& pendingResults = context.Account.PendingResults;
  for (ActiveLiveOpsEvent& event : events) {
    if (event.Status == Statuses::ONGOING && context.Now >= event.EndTime) {
      event.Status = Statuses::CLOSING;
      pendingResults.push_back(event.Id);
    }
    if (!IsFightingIn(context, event) && std::erase(pendingResults, event.Id) > 0) PostEventResult(context, event);
  }
  std::erase_if(events, [&](ActiveLiveOpsEvent& event) {
    bool isOpen = context.Now < event.EndTime;
    bool canDoAnything = isOpen || IsFightingIn(context, event) || HasUnclaimedRewards(context, event);
    bool shouldRemove = context.Now >= event.GraceEndTime || !canDoAnything;
    if (shouldRemove) PostUnclaimedRewards(context, event);
    return shouldRemove;
  });
}

// Removes expired boosters. A coin booster stays while it still applies to one of the player's chests (see CoinBoost).
void RemoveOldBoosters(RequestContext& context) {
  bool isPromised =
      std::ranges::any_of(context.Profile.ChestSlots, [&](const auto& chest) { return context.CoinBoost(chest) > 1; });
  std::erase_if(context.Profile.LiveOpsBoosters, [&](const auto& booster) {
    return context.Now >= booster.EndTime && !(isPromised && booster.BoosterType == Boosters::ARENA_GOLD);
  });
}

// Adds a new round of an event to the player's events. Returns null if the round is over, or if the event can't start
// again yet.
ActiveLiveOpsEvent* AddEvent(RequestContext& context, const std::string& id, int64_t start) {
  // Adding an event to the game database changes the weekdays of the others. The cooldown ensures that an event doesn't
  // start again before its own week is over.
  const int64_t* cooldownEnd = context.Account.EventCooldowns.Find(id);
  // Ignore a cooldown that ends more than a week from now: the server's clock must have been ahead when it was set.
  bool isCoolingDown = cooldownEnd && context.Now < *cooldownEnd && *cooldownEnd <= context.Now + EventPeriod;
  if (isCoolingDown || context.Now >= start + EventDuration) return nullptr;
  const Db::LiveOpsEvent& definition = context.Data.LiveOpsEvents[id];
  ActiveLiveOpsEvent event{.Id = id,
                           .Status = Statuses::WAITING,
                           .StartTime = start,
                           .EndTime = start + EventDuration,
                           .GraceEndTime = start + TimeUntilNextRound,
                           .Stamina = definition.MaxStamina,
                           .LastStaminaTick = context.Now};
  // Purchased tickets left over from the last event are still valid.
  if (definition.TakesTickets()) event.Stamina += std::exchange(context.Account.TicketsKept, 0);
  context.Account.EventCooldowns.Set(id, event.GraceEndTime);
  context.Profile.LiveOpsEvents.push_back(std::move(event));
  return &context.Profile.LiveOpsEvents.back();
}

// Removes outdated news. For live events, keeps only the latest news, so that players who come back after a while read
// about the current event.
void RemoveOldNews(RequestContext& context) {
  auto& messages = context.Profile.Inbox.Messages;
  auto asEventMessage = [](const auto& entry) {
    return dynamic_cast<const Usr::Data::EventMessage*>(entry.second.get());
  };
  int64_t latestEventEnd = 0;
  for (const auto& entry : messages) {
    const auto* news = asEventMessage(entry);
    if (news && context.Data.LiveOpsEvents.Contains(news->Key))
      latestEventEnd = std::max<int64_t>(latestEventEnd, news->LastsUntil);
  }
  std::erase_if(messages, [&](const auto& entry) {
    const auto* news = asEventMessage(entry);
    if (!news || news->LastsUntil < 0) return false;  // Negative for news that never expires.
    bool isEvent = context.Data.LiveOpsEvents.Contains(news->Key);
    return news->LastsUntil < (isEvent ? latestEventEnd : context.Now);
  });
}

}  // namespace

// Sends the news about a live event, or about the end of the season if `eventId` is "season". Also starts the boosters
// that come with the news.
void RequestContext::PostNews(const std::string& eventId, int64_t until) {
  for (size_t i = 0; i < News.Size(); i++) {
    if (News[i]["key"].Text() != eventId) continue;
    // News with a promo code is only sent to players who can still use the code.
    if (JsonView codeName = News[i]["code"]; !codeName.IsAbsent()) {
      const PromoCode* code = FindCode(codeName.Text());
      if (!code || code->IsExpired || HasUsed(*code)) continue;
    }
    Json news(News[i]);
    news.Set("expiration", until / 1000);
    PostToInbox(Account, Now, Usr::Data::InboxMessageTypes::EventMessage, std::move(news));
    if (JsonView boosterData = News[i]["booster"]; boosterData.IsObject()) {
      auto booster = ReadRecord<Usr::Data::LiveOpsBooster>(boosterData);
      booster.StartTime = Now;
      booster.EndTime = Now + boosterData["hours"].Int() * Hour;
      std::erase_if(Profile.LiveOpsBoosters,
                    [&](const auto& other) { return other.BoosterType == booster.BoosterType; });
      Profile.LiveOpsBoosters.push_back(booster);
    }
  }
  RemoveOldNews(*this);
}

void RequestContext::RefreshEvents() {
  CloseEvents(*this);
  RemoveOldBoosters(*this);
  int64_t weekday = 0;
  for (const auto& [id, definition] : Data.LiveOpsEvents) {
    int64_t weekdayOffset = weekday++ * Day;
    // Each event starts on its own weekday. `start` is its most recent start, or the next one if that has already been
    // announced.
    int64_t start = (Now + AnnouncementTime - weekdayOffset) / EventPeriod * EventPeriod + weekdayOffset;
    auto existing = std::ranges::find(Profile.LiveOpsEvents, id, &ActiveLiveOpsEvent::Id);
    ActiveLiveOpsEvent* event = existing != Profile.LiveOpsEvents.end() ? &*existing : AddEvent(*this, id, start);
    if (!event) continue;
    if (event->Status == Statuses::WAITING && Now >= event->StartTime) {
      event->Status = Statuses::READY;
      PostNews(id, event->EndTime);
    }
    // The event has ended, and the player never entered it.
    if (event->Status == Statuses::READY && Now >= event->EndTime) event->Status = Statuses::CLOSED;
    if (definition.StaminaReplenish <= 0 || Now >= event->EndTime) continue;
    int64_t timePerPoint = definition.StaminaReplenish;
    event->Stamina = std::max(event->Stamina, event->StaminaAt(Now, definition));
    // Advance by whole points only, so that the remaining time counts towards the next one.
    event->LastStaminaTick = event->LastStaminaTick + (Now - event->LastStaminaTick) / timePerPoint * timePerPoint;
  }
}

void RequestContext::OpenAllEvents() {
  Profile.LiveOpsEvents.clear();
  std::erase_if(Profile.Inbox.Messages,
                [](const auto& entry) { return dynamic_cast<const Usr::Data::EventMessage*>(entry.second.get()); });
  for (const auto& [id, definition] : Data.LiveOpsEvents) {
    Profile.LiveOpsEvents.push_back({.Id = id,
                                     .Status = Statuses::READY,
                                     .StartTime = Now,
                                     .EndTime = Now + EventDuration,
                                     .GraceEndTime = Now + TimeUntilNextRound,
                                     .Stamina = definition.MaxStamina,
                                     .LastStaminaTick = Now});
    PostNews(id, Now + EventDuration);
  }
}

namespace {

void EnterLiveOpsEvent(RequestContext& context, const EnterLiveOpsEventRequest& request) {
  ActiveLiveOpsEvent& event = FindEvent(context, request.EventId, {Statuses::READY, Statuses::ONGOING});
  if (event.Status == Statuses::ONGOING) return;
  const Db::LiveOpsEvent& definition = context.Data.LiveOpsEvents[request.EventId];
  context.Pay({.Soft = definition.EntryFeeSc, .Hard = definition.EntryFeeHc});
  event.Status = Statuses::ONGOING;
  context.CountForQuests(Tasks::participateInEvent);
}

void GetEventCandidate(RequestContext& context, const GetEventCandidateRequest& request,
                       GetPvpCandidateResponse& response) {
  const Db::EventMission* mission = FindNextMission(context, FindEvent(context, request.EventId, {Statuses::ONGOING}));
  response.Candidate = NextOpponent(context, request.EventId, mission ? mission->Id : "");
}

void StartEventMission(RequestContext& context, const StartEventMissionRequest& request,
                       StartEventMissionResponse& response) {
  CheckVersions(context);
  ActiveLiveOpsEvent& event = FindEvent(context, request.EventId, {Statuses::ONGOING});
  const Db::LiveOpsEvent& definition = FindBattleEvent(context, request.EventId);
  if (event.Stamina < definition.StaminaCost) throw OutdatedRequest("STR_MISSED_STAMINA");
  // Full stamina doesn't recharge, so the wait for the next point starts now.
  if (event.Stamina >= definition.MaxStamina) event.LastStaminaTick = context.Now;
  event.Stamina -= definition.StaminaCost;
  const Db::EventMission* mission = FindNextMission(context, event);
  bool hasBattlefield = mission && context.Data.Env.MissionEnvironments.Contains(mission->Id);
  std::string battlefield = hasBattlefield ? mission->Id : PickBattlefield(context);
  response.MissionTemplate = mission && context.Data.Missions.Contains(mission->Id) ? mission->Id : battlefield;
  response.EnvSetup = EnvironmentOf(context.Data, battlefield);
  response.Seed = context.Roll(1, 1'000'000);
  bool hasGeneratedOpponent = !mission || mission->UseGenerator;  // Otherwise, the opponent is scripted.
  if (hasGeneratedOpponent)
    response.GeneratedEnemy = TakeOpponent(context, request.EventId, mission ? mission->Id : "");
  StoreConditions(context, {.Mode = hasGeneratedOpponent ? Battle::BattleModes::Pvp : Battle::BattleModes::Pve,
                            .Mission = response.MissionTemplate,
                            .Battlefield = response.EnvSetup,
                            .Arena = std::string(Db::Globals::EVENT),
                            .Event = request.EventId,
                            .Opponent = response.GeneratedEnemy});
  context.BeginBattle(request.EventId, hasGeneratedOpponent ? request.EventId : "");
}

struct EventScore {
  int64_t Damage = 0;
  int64_t HuntPoints = 0;
  Lib::DbDictionary<std::string, int> HunterKills;  // By rarity.
};

// Computes the score for a battle from the damage to the enemy's side and the hunters' kills.
EventScore ComputeScore(const Db::Data& data, const Battle::MissionRecordData& record,
                        const Db::CustomSettings& rules) {
  using enum Battle::MissionRecordEventTypes;
  using Battle::CombatSide;
  constexpr int maxHit = 1'000'000;
  const std::vector<std::string>& hunters = rules.HunterCounter->Hunters;
  const std::vector<int>& rarityPoints = rules.HunterCounter->RarityPoints;
  EventScore score;
  for (std::string_view rarity : Db::Rarities) score.HunterKills.Set(rarity, 0);
  // The side of the last unit that died. Mind-controlled units count for their original side.
  CombatSide lastVictimSide = CombatSide::Neutral;
  for (const Battle::MissionRecordEvent& event : record.Events) {
    if (event.EventType == HealthDamage && event.Side == CombatSide::Enemy)
      score.Damage += std::clamp(std::atoi(event.Value.c_str()), 0, maxHit);
    if (event.EventType == UnitDeath) lastVictimSide = event.Side;
    if (event.EventType != UnitKilledUnit || lastVictimSide != CombatSide::Enemy) continue;

    const Db::UnitDefinition* victim = data.Units.Find(event.Value2);
    if (!victim || std::ranges::find(hunters, event.Value) == hunters.end()) continue;
    score.HunterKills.GetOrAdd(victim->Rarity)++;
    size_t rarityIndex = Db::RarityIndex(victim->Rarity);
    if (rarityIndex < rarityPoints.size()) score.HuntPoints += rarityPoints[rarityIndex];
  }
  return score;
}

void FinishEventMission(RequestContext& context, const FinishEventMissionRequest& request,
                        FinishEventMissionResponse& response) {
  ActiveLiveOpsEvent& event = FindEvent(context, request.EventId, {Statuses::ONGOING, Statuses::CLOSING});
  const Db::LiveOpsEvent& definition = FindBattleEvent(context, request.EventId);
  CheckSignature(context, request.Record, request.BattleKey);
  Db::CustomSettings rules =
      context.Data.Utils.SelectBattleSettings(request.EventId, Db::Globals::EVENT, "Pve", "", &context.User);
  bool countsDamage = definition.EventType == "BeatThemUp";
  auto countPoints = [&](const EventScore& score, bool isWon) -> int64_t {
    if (countsDamage) return std::min(score.Damage, MaxDamage(rules));
    return definition.IsScored() ? std::min(score.HuntPoints, MaxHuntPoints(rules)) : isWon;
  };
  BattleResult battle =
      FinishBattle(context, request.EventId, request.Record, [&](const Battle::MissionRecordData& record) -> Rating {
        return {IsWon(record, rules), countPoints(ComputeScore(context.Data, record, rules), IsWon(record, rules))};
      });
  response.IsUnconfirmed = battle.IsUnconfirmed;
  if (battle.Record.Events.empty()) return context.Refresh();
  CountBattleEvents(context, battle.Record);
  EventScore score = ComputeScore(context.Data, battle.Record, rules);
  bool isWon = IsWon(battle.Record, rules);
  int64_t points = countPoints(score, isWon);
  response.HunterKills = std::move(score.HunterKills);
  response.DamageDone = int(std::min(score.Damage, MaxDamage(rules)));

  if (isWon && !definition.IsScored()) FinishStep(context, event, response);
  if (points > 0 && definition.IsScored()) {  // Points are rewarded even if the battle was lost.
    // In events that count damage, it is almost impossible to defeat the enemy, so there is no extra reward for a
    // victory.
    response.Reward = {.Soft = isWon && !countsDamage ? 60 : 30, .Experience = 5};
    context.GiveDoublableReward(response.Reward, "beat_them_up");
  }
  // In a hunt, a player whose summoner falls loses the battle, but keeps the points.
  bool hasSummonerFallen =
      battle.Record.Events.back().EventType == Battle::MissionRecordEventTypes::PlayerDeath && !isWon;
  bool isHuntLost = hasSummonerFallen && !countsDamage;
  bool isSuccess = isWon || (points > 0 && !isHuntLost);
  if (isSuccess) CountVictory(context, Venue::Event);
  event.Progress = int(std::min<int64_t>(event.Progress + points, 1'000'000'000));
  // After the event's end, the score still counts if the player's result is pending because of this battle.
  bool isInTime = event.Status == Statuses::ONGOING || std::ranges::count(context.Account.PendingResults, event.Id) > 0;
  if (isInTime && event.Progress > 0) Leaderboard::OfEvent(context, event.Id).UpdateScore(context, event.Progress);
  context.Account.Candidates.Remove(request.EventId);
  context.Refresh();  // The event may have ended in the meantime.
}

void ClaimLiveOpsReward(RequestContext& context, const ClaimLiveOpsRewardRequest& request,
                        ClaimLiveOpsRewardResponse& response) {
  const Db::LiveOpsEvent& definition = FindRequested(context.Data.LiveOpsEvents, request.EventId);
  if (definition.RewardTiers.empty()) throw InvalidRequest("Invalid/This event has no rewards");
  bool isTreasureHunt = definition.EventType == "DungeonLoot";
  // After the event's end, players can still claim rewards and use tickets, but they can no longer buy treasures.
  Statuses lastStatus = isTreasureHunt && !definition.TakesTickets() ? Statuses::ONGOING : Statuses::CLOSING;
  ActiveLiveOpsEvent& event = FindEvent(context, request.EventId, {Statuses::ONGOING, lastStatus});
  int tier = isTreasureHunt ? DrawTreasure(context, event, definition) : event.TierToClaim(definition);
  if (tier < 0) throw OutdatedRequest("STR_MISSED");
  if (!isTreasureHunt) event.RewardTierClaimed = tier;
  const Db::LiveOpsEventTier& prize = definition.RewardTiers[size_t(tier)];
  response.RewardTierIndex = tier;
  response.ChestType = ChestTypeOf(context, prize.ChestId);
  response.Reward = RollPrize(context, prize);
  context.GiveReward(response.Reward);
  if (event.Status == Statuses::CLOSING && !HasUnclaimedRewards(context, event)) event.Status = Statuses::CLOSED;
}

void RefillLiveOpsRestriction(RequestContext& context, const RefillLiveOpsRestrictionRequest& request) {
  ActiveLiveOpsEvent& event = FindEvent(context, request.EventId, {Statuses::ONGOING});
  const Db::LiveOpsEvent& definition = context.Data.LiveOpsEvents[request.EventId];
  if (event.Stamina >= definition.MaxStamina) throw OutdatedRequest("STR_MISSED");
  context.Pay({.Soft = definition.RefreshCostSc, .Hard = definition.RefreshCostHc});
  event.Stamina = definition.MaxStamina;
}

void SkipLiveOpsStep(RequestContext& context, const SkipLiveOpsStepRequest& request,
                     SkipLiveOpsStepResponse& response) {
  ActiveLiveOpsEvent& event = FindEvent(context, request.EventId, {Statuses::ONGOING});
  const Db::LiveOpsEvent& definition = context.Data.LiveOpsEvents[request.EventId];
  size_t step = event.NextMission(definition);
  if (definition.EventType != "SoloGrind" || step >= definition.SkippingCosts.size())
    throw OutdatedRequest("STR_MISSED");
  context.Pay(definition.SkippingCosts[step]);
  FinishStep(context, event, response);
  event.Progress++;
  context.Account.Candidates.Remove(request.EventId);
}

}  // namespace

void ActionHandlers::AddEventHandlers() {
  On(EnterLiveOpsEvent);
  On(GetEventCandidate);
  On(StartEventMission);
  On(FinishEventMission);
  On(ClaimLiveOpsReward);
  On(RefillLiveOpsRestriction);
  On(SkipLiveOpsStep);
}

}  // namespace Server
