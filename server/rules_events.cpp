/*
 * Keeps a player's list of weekly events in step with the event definitions, and answers the
 * requests to enter, play, refill, skip and claim. RenewEvents builds the list and lets stamina
 * grow; entering turns READY into ONGOING, which playing requires. Finished missions raise
 * Progress, and RewardTierClaimed picks the next reward as well as the next mission and the units
 * to hunt. The made-up enemy in Account.Candidates is kept per event from its preview or the first
 * start until a battle is won.
 */
#include <algorithm>

#include "server/battlefields.h"
#include "server/players.h"

// Live events. Each runs anew every week, with two days' grace to claim what was won.
namespace Server {

using namespace Net::Api;
using Usr::Data::ActiveLiveOpsEvent;
using Statuses = ActiveLiveOpsEvent::Statuses;

namespace {

constexpr int64_t Day = 24 * 3600'000;

// Returns a reference into the profile's vector, so it must not be kept while events are added or
// erased. Without `isPlayed` a CLOSING event passes too, which lets rewards be claimed during the
// grace days.
ActiveLiveOpsEvent& FindEvent(Turn& turn, const std::string& id, bool isPlayed) {
  auto event = std::ranges::find(turn.Profile.LiveOpsEvents, id, &ActiveLiveOpsEvent::Id);
  if (event == turn.Profile.LiveOpsEvents.end() || event->Status == Statuses::CLOSED)
    throw Refusal("Invalid/The event \"" + id + "\" is over");
  if (isPlayed && event->Status != Statuses::ONGOING) throw Refusal("Invalid/The event \"" + id + "\" can't be played");
  return *event;
}

// The number of claimed tiers is the index, held at the last mission: with three missions, 0, 1, 2
// and 5 claimed tiers give missions 0, 1, 2 and 2. Returns null if the event has no missions.
const Db::EventMission* NextMission(const Turn& turn, const ActiveLiveOpsEvent& event) {
  const auto* missions = turn.Data.LiveOpsMissions.Find(event.Id);
  if (!missions || missions->empty()) return nullptr;
  return &(*missions)[std::min(static_cast<size_t>(std::max(event.RewardTierClaimed, 0)), missions->size() - 1)];
}

// Adds the tier's fixed goods to what its chest holds, gives everything at once and returns the
// sum for the answer. `chestType` stays untouched if the chest is unknown.
Db::Reward TierReward(Turn& turn, const Db::LiveOpsEventTier& tier, std::string& chestType) {
  Db::Reward reward = tier.ChestId.empty() ? Db::Reward() : turn.Unpack(tier.ChestId);
  if (const Db::SlotChestDefinition* chest = turn.Data.SlotChests.Find(tier.ChestId)) chestType = chest->ChestType;
  reward.Soft += tier.SC;
  reward.Hard += tier.HC;
  if (!tier.CardId.empty()) reward.Units.Make(tier.CardId) += std::max(tier.CardAmount, 1);
  if (!tier.GearId.empty()) reward.SummonerGear.push_back(tier.GearId);
  turn.Give(reward);
  return reward;
}

}  // namespace

// Running this twice at the same time changes nothing more, because the stamina clock has already
// been moved on.
void Turn::RenewEvents() {
  // The division drops the part of a week that has passed: on day 17 it yields 2, so the week
  // began on day 14.
  int64_t start = Now / (7 * Day) * 7 * Day;
  // Progress and claimed tiers go with the old entry, which is what lets an event begin anew.
  std::erase_if(Profile.LiveOpsEvents, [&](const ActiveLiveOpsEvent& event) {
    return event.StartTime != start || !Data.LiveOpsEvents.Contains(event.Id);
  });
  for (const auto& [id, definition] : Data.LiveOpsEvents) {
    auto event = std::ranges::find(Profile.LiveOpsEvents, id, &ActiveLiveOpsEvent::Id);
    if (event == Profile.LiveOpsEvents.end()) {
      Profile.LiveOpsEvents.push_back({.Id = id,
                                       .Status = Statuses::READY,
                                       .StartTime = start,
                                       .EndTime = start + 5 * Day,
                                       .GraceEndTime = start + 7 * Day,
                                       .Stamina = definition.MaxStamina,
                                       .LastStaminaTick = Now});
      // Adding may have moved the vector's contents, so the iterator has to be taken again.
      event = Profile.LiveOpsEvents.end() - 1;
    }
    // This applies to an entry added just now as well: whoever first comes on the sixth day finds
    // the event CLOSING.
    if (Now >= event->EndTime) event->Status = Statuses::CLOSING;
    // Milliseconds per point of stamina, at least 1 because it is a divisor.
    int64_t point = std::max(definition.StaminaReplenish, 1);
    int64_t grown = (Now - event->LastStaminaTick) / point;
    // The upper limit is never below the present stamina, so tickets may lift it over the maximum
    // and it isn't cut. With a maximum of 10, 8 points and 5 grown ones make 10, while 13 stay 13.
    event->Stamina = static_cast<int>(
        std::clamp<int64_t>(event->Stamina + grown, event->Stamina, std::max(definition.MaxStamina, event->Stamina)));
    // Only whole points are used up. At 600,000 ms a point, 1,500,000 ms yield two points and
    // leave 300,000 ms for the next. The clock also moves on when stamina is full, so no growth is
    // saved up.
    event->LastStaminaTick = event->LastStaminaTick + grown * point;
  }
}

void Rules::AddEvents() {
  On<EnterLiveOpsEventRequest>([](Turn& turn, const auto& ask, auto&) {
    ActiveLiveOpsEvent& event = FindEvent(turn, ask.EventId, false);
    // The fee is due once: entering again ends here, before the payment.
    if (event.Status != Statuses::READY) return;
    const Db::LiveOpsEvent& definition = turn.Data.LiveOpsEvents[ask.EventId];
    turn.Pay({.Soft = definition.EntryFeeSc, .Hard = definition.EntryFeeHc});
    event.Status = Statuses::ONGOING;
    turn.Count(Tasks::participateInEvent);
  });
  On<GetEventCandidateRequest>([](Turn& turn, const auto& ask, auto& answer) {
    auto number = static_cast<unsigned>(turn.Roll(1, 1'000'000));
    turn.Account.Candidates.Set(ask.EventId,
                                MakeUpPlayer(turn.Data, number, 1 + turn.Profile.Level / 2, 0, Db::Globals::EVENT));
    answer.Candidate = turn.Account.Candidates[ask.EventId];
  });
  On<StartEventMissionRequest>([](Turn& turn, const auto& ask, auto& answer) {
    ActiveLiveOpsEvent& event = FindEvent(turn, ask.EventId, true);
    // Stamina is spent at the start, so a lost or abandoned battle costs as much as a won one.
    int cost = turn.Data.LiveOpsEvents[ask.EventId].StaminaCost;
    if (event.Stamina < cost) throw Refusal("Invalid/Too little stamina");
    event.Stamina -= cost;
    const Db::EventMission* mission = NextMission(turn, event);
    std::string place = SomeBattlefield(turn);
    answer.MissionTemplate = mission && turn.Data.Missions.Contains(mission->Id) ? mission->Id : place;
    answer.EnvSetup = EnvironmentOf(turn.Data, place);
    answer.Seed = turn.Roll(1, 1'000'000);
    if (!mission || mission->UseGenerator) {
      // An enemy that was shown before, or that won the last battle, is met again. A new one is
      // made only if none is kept.
      if (!turn.Account.Candidates.Contains(ask.EventId)) {
        turn.Account.Candidates.Set(ask.EventId, MakeUpPlayer(turn.Data, static_cast<unsigned>(answer.Seed),
                                                              1 + turn.Profile.Level / 2, 0, Db::Globals::EVENT));
      }
      answer.GeneratedEnemy = turn.Account.Candidates[ask.EventId];
    }
  });
  On<FinishEventMissionRequest>([](Turn& turn, const auto& ask, auto& answer) {
    ActiveLiveOpsEvent& event = FindEvent(turn, ask.EventId, true);
    CheckSignature(turn, ask.Record, ask.BattleKey);
    const Db::LiveOpsEvent& definition = turn.Data.LiveOpsEvents[ask.EventId];
    auto tier = static_cast<size_t>(std::max(event.RewardTierClaimed, 0));
    // The hunted units belong to the next unclaimed tier. Once all tiers are claimed, the list is
    // empty and no kill counts.
    std::vector<std::string> hunters =
        tier < definition.RewardTiers.size() ? definition.RewardTiers[tier].GetHunterIds() : std::vector<std::string>();
    for (const Battle::MissionRecordEvent& happened : ask.Record.Events) {
      bool isEnemy = happened.Side == Battle::CombatSide::Enemy;
      if (happened.EventType == Battle::MissionRecordEventTypes::HealthDamage && isEnemy)
        answer.DamageDone += std::atoi(happened.Value.c_str());
      if (happened.EventType == Battle::MissionRecordEventTypes::UnitKilledUnit &&
          std::ranges::find(hunters, happened.Value) != hunters.end()) {
        answer.HunterKills.Make(happened.Value)++;
      }
    }
    bool isWon = IsWon(ask.Record);
    // Damage and hunted units count even if the battle is lost; other events get one point per
    // victory. In "BeatThemUp", hits of 120 and 80 add 200 either way.
    if (definition.EventType == "BeatThemUp") event.Progress += answer.DamageDone;
    else if (definition.EventType == "Hunter")
      for (const auto& [unit, kills] : answer.HunterKills) event.Progress += kills;
    else event.Progress += isWon ? 1 : 0;
    // After a defeat the progress stays and so does the enemy, for another try.
    if (!isWon) return;
    turn.Account.Candidates.Remove(ask.EventId);
    answer.Reward = {.Soft = 30, .Experience = 5};
    turn.Give(answer.Reward);
  });
  On<ClaimLiveOpsRewardRequest>([](Turn& turn, const auto& ask, auto& answer) {
    ActiveLiveOpsEvent& event = FindEvent(turn, ask.EventId, false);
    const auto& tiers = turn.Data.LiveOpsEvents[ask.EventId].RewardTiers;
    auto next = static_cast<size_t>(std::max(event.RewardTierClaimed, 0));
    // Claiming doesn't use up Progress, so Points are totals: with tiers at 10 and 25, a progress
    // of 30 allows two claims, one after the other.
    if (next >= tiers.size() || event.Progress < tiers[next].Points)
      throw Refusal("Invalid/The next reward isn't reached");
    answer.RewardTierIndex = static_cast<int>(next);
    event.RewardTierClaimed++;
    answer.Reward = TierReward(turn, tiers[next], answer.ChestType);
  });
  On<RefillLiveOpsRestrictionRequest>([](Turn& turn, const auto& ask, auto&) {
    ActiveLiveOpsEvent& event = FindEvent(turn, ask.EventId, true);
    const Db::LiveOpsEvent& definition = turn.Data.LiveOpsEvents[ask.EventId];
    turn.Pay({.Soft = definition.RefreshCostSc, .Hard = definition.RefreshCostHc});
    event.Stamina = std::max(event.Stamina, definition.MaxStamina);
  });
  On<SkipLiveOpsStepRequest>([](Turn& turn, const auto& ask, auto& answer) {
    ActiveLiveOpsEvent& event = FindEvent(turn, ask.EventId, true);
    const Db::LiveOpsEvent& definition = turn.Data.LiveOpsEvents[ask.EventId];
    auto step = static_cast<size_t>(std::max(event.RewardTierClaimed, 0));
    if (step >= definition.RewardTiers.size()) throw Refusal("Invalid/There is nothing left to skip");
    if (step < definition.SkippingCosts.size()) turn.Pay(definition.SkippingCosts[step]);
    // Skipping also claims the tier. Progress is lifted to the tier's Points but never lowered:
    // for 25 Points, 12 becomes 25 and 30 stays 30.
    event.Progress = std::max(event.Progress, definition.RewardTiers[step].Points);
    event.RewardTierClaimed++;
    answer.Reward = TierReward(turn, definition.RewardTiers[step], answer.ChestType);
  });
}

}  // namespace Server
