/*
 * Answers the requests about teams, card levels, chest slots, doubled rewards and quests, all on
 * the profile held in the Turn. A chest waits in a slot, is set to unlock, may be sped up by ads,
 * and leaves its slot when opened. Where something costs a price, the handler checks the request
 * first, then pays, and only then changes the card, chest or quest. Rewards are taken out of their
 * place before they are given, so that the same one can't be claimed again.
 */
#include "data/chest_records.h"
#include "data/globals.h"
#include "net/card_actions.h"
#include "server/turn.h"

// Cards, teams, chests and quests.
namespace Server {

using namespace Net::Api;
using Usr::Data::ChestSlot;

namespace {

// Finds the slot by its id, not by its position. The reference points into ChestSlots and is lost
// once a slot is added or removed.
ChestSlot& SlotOf(Turn& turn, int slotId) {
  auto slot = std::ranges::find(turn.Profile.ChestSlots, slotId, &ChestSlot::SlotId);
  if (slot == turn.Profile.ChestSlots.end()) throw Missed("STR_MISSED");
  return *slot;
}

void UpdateTeam(Turn& turn, const UpdateTeamRequest& ask) {
  std::vector<Usr::Data::Team> teams;
  // Without teams in the request the old ones stay and just the current one changes. Otherwise the
  // teams sent replace all of them.
  if (!ask.Teams) teams = turn.Profile.Cards.Teams;
  for (const auto& slots : ask.Teams.value_or(std::vector<std::vector<UpdateTeamRequest::UnitSlot>>())) {
    auto& team = teams.emplace_back();
    for (const auto& slot : slots) {
      if (slot.Slot < 0 || slot.Slot >= Usr::Data::CardTeams::MaxInTeam)
        throw Refusal("Invalid/A team has no slot " + std::to_string(slot.Slot));
      if (!turn.User.FindCard(slot.Id)) throw Refusal("Invalid/The player has no card \"" + slot.Id + "\"");
      auto isThis = [&](const auto& other) { return other.second == slot.Id; };
      // Has to run before Add, or the card would find itself.
      if (std::ranges::any_of(team, isThis)) throw Refusal("Invalid/\"" + slot.Id + "\" is in the team twice");
      if (!team.Add({slot.Slot, slot.Id})) throw Refusal("Invalid/Two cards in slot " + std::to_string(slot.Slot));
    }
  }
  // If there are no teams at all, index 0 is still accepted, because the filling up below creates
  // it.
  if (teams.size() > 10 || ask.TeamIndex < 0 || size_t(ask.TeamIndex) >= std::max<size_t>(teams.size(), 1)) {
    throw Refusal("Invalid/There is no team " + std::to_string(ask.TeamIndex));
  }
  teams.resize(std::max<size_t>(teams.size(), Usr::Data::CardTeams::MaxTeams));
  // Until here only a local list was changed, so a refusal above leaves the player's teams as they
  // were.
  turn.Profile.Cards.Teams = std::move(teams);
  turn.Profile.Cards.CurrentTeam = ask.TeamIndex;
  turn.FillTeams();
  turn.Renew();
}

void LevelUpUnit(Turn& turn, const LevelUpUnitRequest& ask, LevelUpUnitResponse& answer) {
  auto* card = turn.Profile.Cards.OwnedCards.Find(ask.UnitId);
  if (!card) throw Refusal("Invalid/The player has no card \"" + ask.UnitId + "\"");
  if (card->Level >= card->MaxLevel()) throw Missed("STR_MISSED");
  if (card->Count < card->CopiesRequired()) throw Missed("STR_MISSED_PRICE");
  const Db::UnitDefinition& unit = card->Definition();
  // Copies and stars are noted before the level rises, since the price is that of the old level
  // and the stars are compared with the new ones below.
  int copies = card->CopiesRequired();
  int stars = card->Stars();
  turn.Pay({.Soft = card->NextLevelUpCost()});
  card->Count -= copies;
  answer.XpGained = turn.Data.Utils.GetLevelUpXpGain(card->Level, unit.Rarity);
  card->Level++;
  turn.Count(Tasks::minionLeveledUp);
  turn.Count(Tasks::leveledMinionFromFaction, 1, {unit.Faction});
  if (card->Stars() > stars) turn.Count(Tasks::evolveMinion, 1, {unit.Id});
  turn.Give({.Experience = answer.XpGained});
  turn.Renew();
}

// Chests.

void StartUnlockingChest(Turn& turn, const StartUnlockingChestRequest& ask) {
  ChestSlot& slot = SlotOf(turn, ask.SlotId);
  if (slot.ChestStatus != ChestSlot::Status::Locked) throw Missed("STR_MISSED");
  for (const ChestSlot& other : turn.Profile.ChestSlots) {
    if (other.ChestStatus == ChestSlot::Status::Unlocking) throw Missed("STR_MISSED_OTHER_CHEST");
  }
  slot.ChestStatus = ChestSlot::Status::Unlocking;
  slot.UnlockingFrom = turn.Now;
  // A boost of 2 turns 8 hours into 4. The division is done in double, so parts of an hour aren't
  // lost.
  double hours = turn.Data.SlotChests[slot.ChestId].Hours / turn.Boost(Boosters::CHEST_SLOT_COOLDOWN);
  slot.AvailableFrom = turn.Now + int64_t(hours * Hour);
}

void SpeedUpUnlockingChest(Turn& turn, const SpeedUpUnlockingChestRequest& ask) {
  ChestSlot& slot = SlotOf(turn, ask.SlotId);
  if (slot.ChestStatus != ChestSlot::Status::Unlocking || slot.AdWatchesAvailable <= 0)
    throw Missed("STR_MISSED_SPEEDUP");
  int64_t minutes = turn.Data.SlotChests[slot.ChestId].AdSpeedupTimeM;
  slot.AdWatchesAvailable--;
  // Both ends move by the same time, so the whole span keeps its length: 10:00 to 14:00 becomes
  // 9:30 to 13:30 with 30 minutes.
  slot.UnlockingFrom = slot.UnlockingFrom - minutes * Minute;
  slot.AvailableFrom = slot.AvailableFrom - minutes * Minute;
  turn.Profile.ConsumedAds++;
  turn.Count(Tasks::watchAds);
}

void OpenChest(Turn& turn, const OpenChestRequest& ask, OpenChestResponse& answer) {
  // A copy on purpose: the slot is erased below, but its chest and boost are still needed
  // afterwards.
  ChestSlot slot = SlotOf(turn, ask.SlotId);
  bool isReady = slot.ChestStatus == ChestSlot::Status::Ready ||
                 (slot.ChestStatus == ChestSlot::Status::Unlocking && slot.AvailableFrom <= turn.Now);
  if (!isReady && !ask.Pay) throw Missed("STR_MISSED_CHEST");
  const Db::SlotChestDefinition& chest = turn.Data.SlotChests[slot.ChestId];
  // A chest that is ready costs nothing, even if the request offers to pay. One that is still
  // locked can be bought open too.
  if (!isReady) turn.Pay({.Hard = slot.PriceToOpenNow(chest, turn.Now)});
  std::erase_if(turn.Profile.ChestSlots, [&](const ChestSlot& other) { return other.SlotId == ask.SlotId; });
  answer.Reward = turn.Unpack(slot.ChestId);
  // Only the coins are boosted, and fractions are cut off: 105 at 1.5 gives 157.
  answer.Reward.Soft = int(float(answer.Reward.Soft) * turn.CoinBoost(slot));
  turn.Give(answer.Reward);
  turn.Count(Tasks::openChestInArena, 1, {chest.ChestType});
}

// The coins of a battle, or all of a free item of the shop.
void DoubleReward(Turn& turn, const DoubleRewardRequest& ask, DoubleRewardResponse& answer) {
  const std::string& place = turn.Account.DoublableFrom;
  // If no place was noted, any type of doubling is accepted.
  if (!turn.Profile.DoublableReward || (!place.empty() && place != ask.DoublingType)) throw Missed("STR_MISSED_DOUBLE");
  // Empties the stored reward while taking it, so it can be doubled once.
  Db::Reward more = *std::exchange(turn.Profile.DoublableReward, std::nullopt);
  if (ask.DoublingType != "shop") more = {.Soft = more.Soft};
  // One share is taken off for the reward itself: with a multiplier of 3, 70 coins bring 140 more,
  // 210 in all.
  if (ask.DoublingType == "pve_chest") more.Soft *= turn.Data.Globals.DoubleRewardMultiplicator_PveChest - 1;
  turn.Profile.ConsumedAds++;
  turn.Count(Tasks::watchAds);
  turn.Give(more);
  answer.Reward = more;
}

// Quests.

void ClaimQuestReward(Turn& turn, const ClaimQuestRewardRequest& ask, ClaimQuestRewardResponse& answer) {
  const Db::QuestDefinition& quest = turn.Data.Quests[ask.QuestId];
  const auto* progress = turn.User.GetQuestProgress(ask.QuestId);
  if (!progress || !turn.IsDone(*progress)) throw Missed("STR_MISSED_QUEST");
  // The progress goes before the reward is given, so a second claim finds none and is turned away.
  std::erase_if(turn.Profile.QuestProgress.Progress, [&](const auto& other) { return other.Id == ask.QuestId; });
  turn.Profile.QuestProgress.Claimed.push_back(ask.QuestId);

  answer.Reward = turn.Unpack(quest);
  turn.Give(answer.Reward);
  turn.Renew();
}

void SkipQuestTask(Turn& turn, const SkipQuestTaskRequest& ask) {
  const Db::QuestDefinition& quest = turn.Data.Quests[ask.QuestId];
  for (auto& progress : turn.Profile.QuestProgress.Progress) {
    // A negative index becomes a huge number here and fails the size checks below.
    auto task = size_t(ask.TaskIndex);
    if (progress.Id != ask.QuestId || task >= quest.Tasks.size() || task >= progress.TaskProgress.size()) continue;
    int price = quest.Tasks[task].SkipPrice;
    if (price <= 0) throw Refusal("Invalid/The tasks of \"" + ask.QuestId + "\" can't be skipped");
    if (progress.TaskProgress[task] >= quest.Tasks[task].Count) return;  // It was done meanwhile.
    turn.Pay({.Hard = price});
    // Only fills up the task. The reward of the quest still has to be claimed with
    // ClaimQuestReward.
    progress.TaskProgress[task] = quest.Tasks[task].Count;
    return;
  }
  throw Missed("STR_MISSED_QUEST");
}

}  // namespace

// Makes the handlers above reachable. Nothing else in this unit refers to them.
void Rules::AddCards() {
  On(UpdateTeam);
  On(LevelUpUnit);
  On(StartUnlockingChest);
  On(SpeedUpUnlockingChest);
  On(OpenChest);
  On(DoubleReward);
  On(ClaimQuestReward);
  On(SkipQuestTask);
}

}  // namespace Server
