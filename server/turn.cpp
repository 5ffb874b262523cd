/*
 * Carries out a player's actions on their account. A `Turn` combines the account with the game
 * database and the current time, and offers the steps that rules build on, such as paying, giving
 * rewards, opening chests and locking something for a while. `Rules::React` turns a JSON action
 * into a typed request, runs the rule found for it and writes the answer back as JSON. Payments
 * and rewards report to `Count`, which advances the quests that `RenewQuests` has started. `Renew`
 * applies what has changed with time. If a rule throws an `Error`, the account returns to its
 * earlier state.
 */
#include "server/turn.h"

#include <algorithm>

#include "base/logging.h"
#include "net/clan_actions.h"

namespace Server {

namespace {

// In milliseconds, like `Now`, so `Now / Day` numbers the days and `Now / Day * Day` is the start
// of the current one.
constexpr int64_t Day = 24 * 60 * 60 * 1000;

}  // namespace

Turn::Turn(Server::Account& account, const Db::Data& data, Server::Store& store, int64_t now)
    : Account(account), Profile(account.Profile), User(account.Profile, data), Data(data), Store(store), Now(now) {
  // Cards of which the game database no longer knows stay behind.
  Usr::Data::OwnedCards known;
  for (const auto& [id, card] : Profile.Cards.OwnedCards) {
    if (data.Units.Contains(id)) known.Add(card);
  }
  Profile.Cards.OwnedCards = std::move(known);
  Profile.Cards.SetUnitDefinitions(data);
}

// Both ends are possible results. If `most` is below `least`, the result is `least`: Roll(5, 2)
// gives 5, where the distribution itself would require an ordered range.
int Turn::Roll(int least, int most) { return std::uniform_int_distribution(least, std::max(least, most))(Random); }

// Refuses before anything changes, so a rule can call this first and give the goods afterwards.
// Quests count coins and gems separately.
void Turn::Pay(const Db::Cost& cost) {
  if (!User.CanPay(cost)) throw Refusal("Invalid/The player can't pay this");
  User.Pay(cost);
  if (cost.Soft > 0) Count(Tasks::spentSoft, cost.Soft);
  if (cost.Hard > 0) Count(Tasks::spentHard, cost.Hard);
}

void Turn::GiveCard(const std::string& id, int copies) {
  const Db::UnitDefinition& unit = Data.Units[id];
  if (auto* card = Profile.Cards.OwnedCards.Find(id)) {
    card->Count += copies;
  } else {
    Usr::Data::CardInfo fresh;
    fresh.Id = id;
    // The first copy becomes the card itself, and the others are spares: 3 copies of a new card
    // give a count of 2, but add 3 to a card the player owns.
    fresh.Count = copies - 1;
    fresh.SetUnitDefinition(Data);
    Profile.Cards.OwnedCards.Add(fresh);
  }
  // The same copies count for tasks about this card, about its rarity and about its type.
  Count(Tasks::gotMinion, copies, {id});
  Count(Tasks::gotMinionWithRarity, copies, {unit.Rarity});
  Count(Tasks::gotMinionType, copies, {unit.UnitType});
}

void Turn::Give(const Db::Reward& reward) {
  Profile.SoftCurrency += reward.Soft;
  Profile.HardCurrency += reward.Hard;
  if (reward.Soft > 0) Count(Tasks::gotSoft, reward.Soft);
  if (reward.Hard > 0) Count(Tasks::gotHard, reward.Hard);
  for (const auto& [id, copies] : reward.Units) GiveCard(id, copies);
  for (const Db::Reward::Card& card : reward.LeveledCards) {
    GiveCard(card.Id, card.Count);
    // `GiveCard` has just added the card if it was missing, so there is something to dereference.
    // A reward can raise the level but not lower it.
    auto& owned = *Profile.Cards.OwnedCards.Find(card.Id);
    owned.Level = std::max(owned.Level, card.Level);
  }
  for (const std::string& gear : reward.SummonerGear) {
    if (std::ranges::find(Profile.UnlockedSummonerGear, gear) == Profile.UnlockedSummonerGear.end())
      Profile.UnlockedSummonerGear.push_back(gear);
  }
  // Remembered because one reward may bring several levels: going from 4 to 6 counts as 2.
  int level = Profile.Level;
  User.AddXp(reward.Experience);
  if (Profile.Level > level) Count(Tasks::leveledUp, Profile.Level - level);
}

// Rolls the content of a chest without giving it to the player. An unknown chest is logged and
// yields an empty reward, and a chest without content lines yields just the currencies.
Db::Reward Turn::Unpack(std::string_view chestId) {
  Db::Reward reward;
  const Db::SlotChestDefinition* chest = Data.SlotChests.Find(chestId);
  if (!chest) {
    Dbg::Logging::Get("default").Error("There is no chest \"" + std::string(chestId) + "\"");
    return reward;
  }
  reward.Soft = Roll(chest->MinSC, chest->MaxSC);
  reward.Hard = Roll(chest->MinHC, chest->MaxHC);
  const int* league = Profile.HighestLeagueIndexes.Find(User.MainArena());
  auto cards = Data.Utils.GetAllAvailableUnits(User.GetHighestMissionReached(), league ? *league : 0);
  const auto* lines = Data.ChestContent.Find(chestId);
  if (!lines) return reward;
  for (const Db::ChestItemList& line : *lines) {
    // Chances from 0.999 up count as certain and skip the draw. With a chance of 0.25, a draw of
    // 0.3 leaves the line out.
    if (line.IncludeChance < 0.999f && User.RandomFloat() >= line.IncludeChance) continue;
    const Db::ItemListInfo* list = Data.ItemListDefs.Find(line.ItemList);
    std::vector<const Db::UnitDefinition*> choice;
    for (const Db::UnitDefinition* card : cards) {
      // A line names either an item list, which stands for the available cards of its rarity, or a
      // single card by its id.
      if (list ? card->Rarity == list->RarityHint : card->Id == line.ItemList) choice.push_back(card);
    }
    // Without this, Roll(0, -1) would return 0 and index an empty vector. It happens when the
    // player can't get a fitting card yet.
    if (choice.empty()) continue;
    // Adds to the amount, because several lines may pick the same card.
    reward.Units.Make(choice[static_cast<size_t>(Roll(0, static_cast<int>(choice.size()) - 1))]->Id) +=
        Roll(line.MinAmount, line.MaxAmount);
  }
  return reward;
}

Db::Reward Turn::UnpackAndGive(std::string_view chestId) {
  Db::Reward reward = Unpack(chestId);
  Give(reward);
  return reward;
}

// Quests.

void Turn::Count(Tasks what, int times, std::initializer_list<std::string_view> about) {
  for (auto& progress : Profile.QuestProgress.Progress) {
    const Db::QuestDefinition* quest = Data.Quests.Find(progress.Id);
    if (!quest) continue;
    // The stored progress may have another length than the quest's current task list. Resizing
    // keeps the index below in range, and new tasks start at 0.
    progress.TaskProgress.resize(quest->Tasks.size());
    for (size_t i = 0; i < quest->Tasks.size(); i++) {
      const auto& task = quest->Tasks[i];
      if (task.Type != NameOf(what)) continue;
      bool isMeant = task.Param.empty() || std::ranges::find(about, task.Param) != about.end();
      // Progress stops at the goal: with 3 of 5 done, 4 more make 5. A goal below 1 is treated as
      // 1.
      if (isMeant) progress.TaskProgress[i] = std::min(progress.TaskProgress[i] + times, std::max(task.Count, 1));
    }
  }
}

void Turn::RenewQuests() {
  auto& quests = Profile.QuestProgress;
  quests.RemoveUnknown(Data);
  auto start = [&](const Db::QuestDefinition& quest) {
    // Quests that are claimed or in progress don't start again, so this can be called on every
    // renewal.
    if (std::ranges::find(quests.Claimed, quest.Id) != quests.Claimed.end() || User.GetQuestProgress(quest.Id)) return;
    quests.Progress.push_back({quest.Id, std::vector<int>(quest.Tasks.size())});
  };
  // Condition types not listed here count as fulfilled, so they don't keep a quest closed.
  auto holds = [&](const Db::QuestDefinition::ConditionDefinition& condition) {
    if (condition.Type == "level") return Profile.Level >= std::atoi(condition.Value.c_str());
    if (condition.Type == "mission") return User.IsMissionFinished(condition.Value);
    if (condition.Type == "quest") return std::ranges::find(quests.Claimed, condition.Value) != quests.Claimed.end();
    return true;
  };
  auto isOpen = [&](const Db::QuestDefinition& quest) {
    // A quest closes only when all of its lock conditions hold. The check for an empty list is
    // needed because `all_of` is true for no elements, which would close every quest without
    // locks.
    return std::ranges::all_of(quest.Unlock, holds) && (quest.Lock.empty() || !std::ranges::all_of(quest.Lock, holds));
  };

  if (int today = static_cast<int>(Now / Day); today != Account.QuestDay) {
    auto isDaily = [&](const std::string& id) { return Data.Quests[id].QuestType == "Daily"; };
    // Yesterday's daily quests must go before new ones are chosen. Otherwise `start` would turn
    // down a quest that was claimed yesterday.
    std::erase_if(quests.Progress, [&](const auto& progress) { return isDaily(progress.Id); });
    std::erase_if(quests.Claimed, isDaily);
    // Starts up to one random open quest of each category.
    for (const char* category : {"Easy", "Normal", "Hard"}) {
      std::vector<const Db::QuestDefinition*> choice;
      for (const auto& [id, quest] : Data.Quests) {
        if (quest.QuestType == "Daily" && quest.Category == category && isOpen(quest)) choice.push_back(&quest);
      }
      if (!choice.empty()) start(*choice[static_cast<size_t>(Roll(0, static_cast<int>(choice.size()) - 1))]);
    }
    Account.QuestDay = today;
    quests.DailyRegenerationTimestamp = today * Day;
    // Rounds down to a block of seven days counted from day 0: day 20000 belongs to the block that
    // starts on day 19999.
    quests.WeeklyRegenerationTimestamp = today / 7 * 7 * Day;
  }
  // Outside the daily check, so that these quests start as soon as their conditions hold.
  for (const auto& [id, quest] : Data.Quests) {
    if (quest.QuestType == "Static" && isOpen(quest)) start(quest);
  }
}

// What time brings.

void Turn::Renew() {
  for (Usr::Data::ChestSlot& slot : Profile.ChestSlots) {
    using enum Usr::Data::ChestSlot::Status;
    if (slot.ChestStatus == Unlocking && slot.AvailableFrom <= Now) slot.ChestStatus = Ready;
  }
  // Something that lasts until exactly `Now` is over, which matches `FindLock`.
  auto isOver = [&](const Usr::Data::TimedUserEffect& effect) { return effect.LastsUntil <= Now; };
  std::erase_if(Profile.TimedLocks, isOver);
  std::erase_if(Profile.TimedEffects, isOver);
  RenewMap();
  RenewEvents();
  RenewQuests();
  RenewOffers();
}

// Raises the region to the highest tier among the open missions of the current map league. A
// mission is open if it has no predecessor or its predecessor is finished. The region doesn't
// shrink.
void Turn::RenewMap() {
  auto& progress = Profile.Progress;
  for (const auto& [id, mission] : Data.Missions) {
    bool isOpen = mission.PreviousMissionId.empty() || User.IsMissionFinished(mission.PreviousMissionId);
    if (mission.League == progress.MapLeague && isOpen) progress.MapRegion = std::max(progress.MapRegion, mission.Tier);
  }
}

void Turn::RenewOffers() {
  auto& offers = Profile.Offers;
  if (offers.NextCardOfferRefreshTimestamp > Now) return;
  // Also forgets the purchases, which belong to the old offers.
  offers = {};
  offers.RegenerationTimestamp = Now / Day * Day;
  // Offers change at the boundary between days, not 24 hours after the last refresh: at day 2.5,
  // the next refresh is at day 3.
  offers.NextCardOfferRefreshTimestamp = offers.RegenerationTimestamp + Day;
  const int* league = Profile.HighestLeagueIndexes.Find(User.MainArena());
  auto cards = Data.Utils.GetAllAvailableUnits(User.GetHighestMissionReached(), league ? *league : 0);
  std::ranges::shuffle(cards, Random);
  constexpr size_t count = 6;
  for (const Db::UnitDefinition* card : cards) {
    if (offers.CardOffers.size() == count) break;
    // The first one is a present.
    size_t rarity = Db::RarityIndex(card->Rarity);
    bool isFree = offers.CardOffers.empty();
    // Indexed by rarity, which must be below 5. Index 1 costs 100 coins for 5 copies, and index 2
    // costs 20 gems for 2.
    int coins[] = {20, 100, 0, 0, 0}, gems[] = {0, 0, 20, 200, 500}, copies[] = {10, 5, 2, 1, 1};
    offers.CardOffers.push_back({.PrototypeId = card->Id,
                                 .BaseSCCost = isFree ? 0 : coins[rarity],
                                 .BaseHCCost = isFree ? 0 : gems[rarity],
                                 .Amount = copies[rarity]});
  }
  // Keeps one entry per offer, at the same index.
  offers.CardOfferPurchases.resize(offers.CardOffers.size());
}

// Returns null if there is no lock or it has run out. The pointer leads into `Profile.TimedLocks`,
// so don't use it after locks have been added or removed.
Usr::Data::TimedUserEffect* Turn::FindLock(std::string_view type) {
  auto found = std::ranges::find_if(Profile.TimedLocks,
                                    [&](const auto& lock) { return lock.EffectType == type && lock.LastsUntil > Now; });
  return found == Profile.TimedLocks.end() ? nullptr : &*found;
}

void Turn::Lock(const std::string& type, int64_t milliseconds) {
  if (FindLock(type)) throw Refusal("Invalid/\"" + type + "\" isn't there again yet");
  // A lock that has run out may still be in the list. Removing it leaves one entry per type.
  std::erase_if(Profile.TimedLocks, [&](const auto& lock) { return lock.EffectType == type; });
  Profile.TimedLocks.push_back({.EffectType = type, .LastsUntil = Now + milliseconds, .StartedAt = Now});
}

// Reactions.

Rules::Rules() {
  AddAccounts();
  AddCards();
  AddShop();
  AddBattles();
  AddEvents();
  AddClans();
}

Json Rules::React(Turn& turn, JsonView action) const {
  Json detail = Json::Object({{"status", "OK"}});
  // A missing or unknown type leads to null here and to a refusal inside the `try`, so the caller
  // still gets a reply with the action's id.
  const Net::ActionType* type = action["type"].IsText() ? Net::ActionType::Find(action["type"].RawText()) : nullptr;
  // The clans' leaderboard goes by the name of the players' one and has another answer.
  constexpr int clans = static_cast<int>(Net::Api::LeaderboardTypes::Clans);
  if (type == &Net::ActionTypeOf<Net::Api::GetLeaderboardRequest>() && action["leaderboard"] == Json(clans)) {
    type = &Net::ActionTypeOf<Net::Api::GetClansLeaderboardRequest>();
  }
  // A rule may fail halfway, for example after `Pay`. This copy restores the account, but not what
  // the rule changed elsewhere.
  Server::Account before = turn.Account;
  try {
    if (!type) throw Refusal("There is no action " + action["type"].Write());
    std::shared_ptr<void> ask = type->MakeRequest();
    type->Request.Read(ask.get(), action);
    std::shared_ptr<Net::ActionResponse> answer = type->MakeResponse(ask.get());
    // The rule fills in the answer. An action without a rule gets the answer as `MakeResponse`
    // created it.
    if (auto rule = rules.find(type); rule != rules.end()) rule->second(turn, ask.get(), *answer);
    for (auto [name, value] : type->Response.Write(answer.get())) {
      if (!value.IsNull()) detail.Set(name, Json(value));
    }
  } catch (const Error& error) {
    turn.Account = std::move(before);
    bool isMeant = dynamic_cast<const Refusal*>(&error);  // Else the action named what isn't there.
    detail = Json::Object({{"status", "ERROR"}, {"message", (isMeant ? "" : "Invalid/") + std::string(error.what())}});
  }
  return Json::Object({{"id", action["id"].Int()}, {"detail", std::move(detail)}});
}

}  // namespace Server
