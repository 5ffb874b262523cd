/*
 * Carries out the player's requests about cards, teams, chests and quests. Each handler first
 * compares the request with the player's profile and throws if they don't fit: an OutdatedRequest
 * if the state has moved on, or an InvalidRequest if the request makes no sense for this player.
 * Only then does it take the price, change the profile and hand out rewards, so a rejected request
 * leaves no half-finished change. A chest goes from locked to unlocking, can be sped up by ads,
 * and loses its slot when it is opened.
 */
#include "data/chest_records.h"
#include "data/globals.h"
#include "net/card_actions.h"
#include "server/request_context.h"

// Cards, teams, chests and quests.
namespace Server {

using namespace Net::Api;
using Usr::Data::ChestSlot;

namespace {

// Returns a reference into the profile, so callers change the stored chest directly. It must not
// be used after the chest has been erased. A missing slot counts as outdated, because opening a
// chest removes its slot.
ChestSlot& FindSlot(RequestContext& context, int slotId) {
  auto slot = std::ranges::find(context.Profile.ChestSlots, slotId, &ChestSlot::SlotId);
  if (slot == context.Profile.ChestSlots.end()) throw OutdatedRequest("STR_MISSED");
  return *slot;
}

// Builds a team from the slots in a request. Throws an InvalidRequest if the player can't have such a team.
Usr::Data::Team BuildTeam(const RequestContext& context, const std::vector<UpdateTeamRequest::UnitSlot>& slots) {
  // Gaps are allowed: a team with fewer cards than slots passes, and an empty list gives an empty
  // team.
  Usr::Data::Team team;
  for (const auto& slot : slots) {
    if (slot.Slot < 0 || slot.Slot >= Usr::Data::CardTeams::MaxInTeam)
      throw InvalidRequest("Invalid/A team has no slot " + std::to_string(slot.Slot));
    if (!context.User.FindCard(slot.Id)) throw InvalidRequest("Invalid/The player has no card \"" + slot.Id + "\"");
    auto isSameCard = [&](const auto& other) { return other.second == slot.Id; };
    // The team is keyed by slot, so the same card in two different slots has to be searched for by
    // value. Add then catches the opposite case, two cards in one slot.
    if (std::ranges::any_of(team, isSameCard)) throw InvalidRequest("Invalid/\"" + slot.Id + "\" is in the team twice");
    if (!team.Add({slot.Slot, slot.Id})) throw InvalidRequest("Invalid/Two cards in slot " + std::to_string(slot.Slot));
  }
  return team;
}

// If the request contains teams, they replace the whole list. Otherwise only the choice of the
// current team changes. All checks work on a local list, so the stored teams stay as they are if
// one of them throws.
void UpdateTeam(RequestContext& context, const UpdateTeamRequest& request) {
  std::vector<Usr::Data::Team> teams;
  if (request.Teams) {
    for (const auto& slots : *request.Teams) teams.push_back(BuildTeam(context, slots));
  } else {
    teams = context.Profile.Cards.Teams;
  }
  // The upper limit for the list, whereas CardTeams::MaxTeams below is the size to which shorter
  // lists are padded with empty teams.
  constexpr size_t maxTeams = 10;
  // The first team can always be chosen: if there are no teams yet, it is created below.
  bool isIndexValid = request.TeamIndex >= 0 && size_t(request.TeamIndex) < std::max<size_t>(teams.size(), 1);
  if (teams.size() > maxTeams || !isIndexValid)
    throw InvalidRequest("Invalid/There is no team " + std::to_string(request.TeamIndex));
  teams.resize(std::max<size_t>(teams.size(), Usr::Data::CardTeams::MaxTeams));
  context.Profile.Cards.Teams = std::move(teams);
  context.Profile.Cards.CurrentTeam = request.TeamIndex;
  context.FillTeams();
  context.Refresh();
}

void LevelUpUnit(RequestContext& context, const LevelUpUnitRequest& request, LevelUpUnitResponse& response) {
  auto* card = context.Profile.Cards.OwnedCards.Find(request.UnitId);
  if (!card) throw InvalidRequest("Invalid/The player has no card \"" + request.UnitId + "\"");
  if (card->Level >= card->MaxLevel()) throw OutdatedRequest("STR_MISSED");
  // Only the copies are checked here. The coins are left to Pay, which runs before the card
  // changes.
  if (card->Count < card->CopiesRequired()) throw OutdatedRequest("STR_MISSED_PRICE");
  const Db::UnitDefinition& unit = card->Definition();
  int copies = card->CopiesRequired();
  // Remember the stars before the level rises, because only some level-ups add one, and only those
  // count as evolving.
  int previousStars = card->Stars();
  context.Pay({.Soft = card->NextLevelUpCost()});
  card->Count -= copies;
  // Must come before the level is raised: going from level 4 to 5 gives the experience for level
  // 4.
  response.XpGained = context.Data.Utils.GetLevelUpXpGain(card->Level, unit.Rarity);
  card->Level++;
  context.CountForQuests(Tasks::minionLeveledUp);
  context.CountForQuests(Tasks::leveledMinionFromFaction, 1, {unit.Faction});
  if (card->Stars() > previousStars) context.CountForQuests(Tasks::evolveMinion, 1, {unit.Id});
  context.GiveReward({.Experience = response.XpGained});
  context.Refresh();
}

// ---------- Chests

void StartUnlockingChest(RequestContext& context, const StartUnlockingChestRequest& request) {
  ChestSlot& slot = FindSlot(context, request.SlotId);
  if (slot.ChestStatus != ChestSlot::Status::Locked) throw OutdatedRequest("STR_MISSED");
  // Only one chest can be unlocking at a time. The chosen chest needn't be left out of the search,
  // because it is still locked at this point.
  for (const ChestSlot& other : context.Profile.ChestSlots) {
    if (other.ChestStatus == ChestSlot::Status::Unlocking) throw OutdatedRequest("STR_MISSED_OTHER_CHEST");
  }
  slot.ChestStatus = ChestSlot::Status::Unlocking;
  slot.UnlockingFrom = context.Now;
  // The boost is a divisor: with a boost of 2, a chest of 8 hours takes 4.
  double hours = context.Data.SlotChests[slot.ChestId].Hours / context.Boost(Boosters::CHEST_SLOT_COOLDOWN);
  slot.AvailableFrom = context.Now + int64_t(hours * Hour);
}

void SpeedUpUnlockingChest(RequestContext& context, const SpeedUpUnlockingChestRequest& request) {
  ChestSlot& slot = FindSlot(context, request.SlotId);
  if (slot.ChestStatus != ChestSlot::Status::Unlocking || slot.AdWatchesAvailable <= 0)
    throw OutdatedRequest("STR_MISSED_SPEEDUP");
  int64_t minutes = context.Data.SlotChests[slot.ChestId].AdSpeedupTimeM;
  slot.AdWatchesAvailable--;
  // Also move the start, because the price and the progress bar depend on the fraction of the time that has passed.
  slot.UnlockingFrom = slot.UnlockingFrom - minutes * Minute;
  // Shifting both ends keeps the total length. If 60 of 240 minutes have passed, an ad worth 30
  // minutes makes it 90 of 240. The end may now be in the past; the status stays Unlocking, and
  // OpenChest compares the times.
  slot.AvailableFrom = slot.AvailableFrom - minutes * Minute;
  context.Profile.ConsumedAds++;
  context.CountForQuests(Tasks::watchAds);
}

void OpenChest(RequestContext& context, const OpenChestRequest& request, OpenChestResponse& response) {
  ChestSlot slot = FindSlot(context, request.SlotId);  // A copy, because the chest is removed from its slot below.
  // No handler here sets the status to Ready when the time is up, so an unlocking chest whose time
  // has come counts as ready too.
  bool isReady = slot.ChestStatus == ChestSlot::Status::Ready ||
                 (slot.ChestStatus == ChestSlot::Status::Unlocking && slot.AvailableFrom <= context.Now);
  if (!isReady && !request.Pay) throw OutdatedRequest("STR_MISSED_CHEST");
  const Db::SlotChestDefinition& chest = context.Data.SlotChests[slot.ChestId];
  // A chest that became ready in the meantime costs nothing, even if the player agreed to pay.
  if (!isReady) context.Pay({.Hard = slot.PriceToOpenNow(chest, context.Now)});
  std::erase_if(context.Profile.ChestSlots, [&](const ChestSlot& other) { return other.SlotId == request.SlotId; });
  response.Reward = context.RollReward(slot.ChestId);
  // Boost the coins before giving the reward, so that the response shows what the player really
  // gets. Fractions are dropped: 105 coins with a boost of 1.5 become 157.
  response.Reward.Soft = int(float(response.Reward.Soft) * context.CoinBoost(slot));
  context.GiveReward(response.Reward);
  context.CountForQuests(Tasks::openChestInArena, 1, {chest.ChestType});
}

// Gives a reward again after the player has watched an ad: all of it if it was a free shop item, otherwise only the
// coins. For missions, the game database defines the total multiplier for the coins.
void DoubleReward(RequestContext& context, const DoubleRewardRequest& request, DoubleRewardResponse& response) {
  const std::string& source = context.Account.DoublableRewardSource;
  bool isOtherSource = !source.empty() && source != request.DoublingType;  // Older servers didn't store the source.
  if (!context.Profile.DoublableReward || isOtherSource) throw OutdatedRequest("STR_MISSED_DOUBLE");
  // Taking the reward out of the profile ensures that it can't be doubled a second time.
  Db::Reward bonus = *std::exchange(context.Profile.DoublableReward, std::nullopt);
  // With 100 coins and a multiplier of 3, a "pve_chest" gives 200 more, 300 in total. Other
  // sources apart from the shop give the same 100 coins again.
  if (request.DoublingType != "shop") bonus = {.Soft = bonus.Soft};
  // Subtract 1, because the player already has the coins once.
  if (request.DoublingType == "pve_chest") bonus.Soft *= context.Data.Globals.DoubleRewardMultiplicator_PveChest - 1;
  context.Profile.ConsumedAds++;
  context.CountForQuests(Tasks::watchAds);
  context.GiveReward(bonus);
  response.Reward = bonus;
}

// ---------- Quests

void ClaimQuestReward(RequestContext& context, const ClaimQuestRewardRequest& request,
                      ClaimQuestRewardResponse& response) {
  const Db::QuestDefinition& quest = FindRequested(context.Data.Quests, request.QuestId);
  const auto* progress = context.User.GetQuestProgress(request.QuestId);
  if (!progress || !context.IsDone(*progress)) throw OutdatedRequest("STR_MISSED_QUEST");
  // Once the progress is gone, a repeated claim fails the check above. Don't use `progress` from
  // here on, because erasing can invalidate it.
  std::erase_if(context.Profile.QuestProgress.Progress, [&](const auto& other) { return other.Id == request.QuestId; });
  context.Profile.QuestProgress.Claimed.push_back(request.QuestId);

  response.Reward = context.RollReward(quest);
  context.GiveReward(response.Reward);
  context.Refresh();
}

void SkipQuestTask(RequestContext& context, const SkipQuestTaskRequest& request) {
  const Db::QuestDefinition& quest = FindRequested(context.Data.Quests, request.QuestId);
  for (auto& progress : context.Profile.QuestProgress.Progress) {
    // A negative index turns into a huge number here, so the comparisons below reject it as well.
    auto taskIndex = size_t(request.TaskIndex);
    bool hasTask = taskIndex < quest.Tasks.size() && taskIndex < progress.TaskProgress.size();
    if (progress.Id != request.QuestId || !hasTask) continue;
    int price = quest.Tasks[taskIndex].SkipPrice;
    if (price <= 0) throw InvalidRequest("Invalid/The tasks of \"" + request.QuestId + "\" can't be skipped");
    if (progress.TaskProgress[taskIndex] >= quest.Tasks[taskIndex].Count)
      return;  // The task was completed in the meantime.
    context.Pay({.Hard = price});
    // This only completes the task. The player still has to claim the quest's reward with a
    // separate request.
    progress.TaskProgress[taskIndex] = quest.Tasks[taskIndex].Count;
    return;
  }
  // Reached if the quest isn't in progress or has no task with this index.
  throw OutdatedRequest("STR_MISSED_QUEST");
}

}  // namespace

// The handlers are local to this source file, so a new one can't be reached until it is registered
// here.
void ActionHandlers::AddCardHandlers() {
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
