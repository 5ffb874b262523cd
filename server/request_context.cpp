#include "server/request_context.h"

#include <algorithm>
#include <limits>

#include "data/chest_records.h"
#include "data/shop_records.h"
#include "net/leaderboard_actions.h"
#include "net/shop_actions.h"
#include "server/max_length.h"
#include "server/players.h"
#include "server/request_log.h"

namespace Server {

RequestContext::RequestContext(Server::Account& account, const Db::Data& data, Server::Store& store, int64_t now)
    : Account(account), Profile(account.Profile), User(account.Profile, data), Data(data), Store(store), Now(now) {
  if (Account.World != data.Version) MigrateAccount();
  Profile.Cards.SetUnitDefinitions(data);
}

int RequestContext::Roll(int min, int max) { return std::uniform_int_distribution(min, std::max(min, max))(Random); }

void RequestContext::Pay(const Db::Cost& cost) {
  if (!User.CanPay(cost)) throw OutdatedRequest("STR_MISSED_PRICE");
  User.Pay(cost);
  if (cost.Soft > 0) CountForQuests(Tasks::spentSoft, cost.Soft);
  if (cost.Hard > 0) CountForQuests(Tasks::spentHard, cost.Hard);
}

void RequestContext::GiveCard(const std::string& id, int copies) {
  const Db::UnitDefinition& unit = Data.Units[id];
  if (auto* card = Profile.Cards.OwnedCards.Find(id)) {
    card->Count += copies;
  } else {
    Usr::Data::CardInfo newCard;
    newCard.Id = id;
    newCard.Count = copies - 1;  // The first copy is the card itself and doesn't count.
    newCard.SetUnitDefinition(Data);
    Profile.Cards.OwnedCards.Add(newCard);
    FillTeams(id);
  }
  CountForQuests(Tasks::gotMinion, copies, {id});
  CountForQuests(Tasks::gotMinionWithRarity, copies, {unit.Rarity});
  CountForQuests(Tasks::gotMinionType, copies, {unit.UnitType});
}

// Makes sure that players can always fight without choosing cards first: a new card goes into each team that has a free
// slot, teams that must be complete are filled, and no team stays empty.
void RequestContext::FillTeams(const std::string& newCard) {
  using Usr::Data::CardInfo, Usr::Data::CardTeams;
  std::vector<const CardInfo*> cards;
  for (const auto& [id, card] : Profile.Cards.OwnedCards) cards.push_back(&card);
  std::ranges::stable_sort(cards, std::greater(), &CardInfo::Level);
  bool mustBeComplete = Data.RandomDecks.Enabled && cards.size() >= CardTeams::MaxInTeam;
  auto& teams = Profile.Cards.Teams;
  teams.resize(std::max<size_t>(teams.size(), CardTeams::MaxTeams));
  for (Usr::Data::Team& team : teams) {
    auto addCard = [&](const std::string& card) {
      int slot = 0;
      while (team.contains(slot)) slot++;
      bool isInTeam = std::ranges::any_of(team, [&](const auto& other) { return other.second == card; });
      if (slot < CardTeams::MaxInTeam && !isInTeam) team[slot] = card;
    };
    bool shouldFill = team.empty() || mustBeComplete;  // Checked before the new card is added.
    if (!newCard.empty()) addCard(newCard);
    if (!shouldFill) continue;
    for (const CardInfo* card : cards) addCard(card->Id);
  }
}

std::vector<const Db::UnitDefinition*> RequestContext::AvailableCards(const Usr::User& player) const {
  std::vector<const Db::UnitDefinition*> cards;
  for (const auto& [id, unit] : Data.Units) {
    bool isUnlocked = unit.UnlockedInGame.empty() || player.IsMissionFinished(unit.UnlockedInGame);
    bool isReached = unit.UnlockedInLeague <= player.Profile.Progress.MapLeague;
    if (unit.InTheGame && isUnlocked && isReached) cards.push_back(&unit);
  }
  return cards;
}

void RequestContext::GiveReward(const Db::Reward& reward) {
  auto increase = [](int& amount, int difference) {
    amount = int(std::min<int64_t>(int64_t(amount) + difference, std::numeric_limits<int>::max()));
  };
  increase(Profile.SoftCurrency, reward.Soft);
  increase(Profile.HardCurrency, reward.Hard);
  if (reward.Soft > 0) CountForQuests(Tasks::gotSoft, reward.Soft);
  if (reward.Hard > 0) CountForQuests(Tasks::gotHard, reward.Hard);
  Db::Reward knownReward = StashUnknownCards(Data, Account, reward);
  for (const auto& [id, copies] : knownReward.Units) GiveCard(id, copies);
  for (const Db::Reward::Card& card : knownReward.LeveledCards) {
    GiveCard(card.Id, card.Count);
    auto& owned = *Profile.Cards.OwnedCards.Find(card.Id);
    owned.Level = std::max(owned.Level, card.Level);
    CapLevel(owned);
  }
  for (const std::string& gear : reward.SummonerGear) {
    if (std::ranges::find(Profile.UnlockedSummonerGear, gear) == Profile.UnlockedSummonerGear.end())
      Profile.UnlockedSummonerGear.push_back(gear);
  }
  int level = Profile.Level;
  User.AddXp(reward.Experience);
  for (; level < Profile.Level; level++) {
    // Levels are 1-based, so this is the entry for the level after `level`.
    const Db::UserLevelDefinition& levelDefinition = Data.UserLevels[size_t(level)];
    increase(Profile.SoftCurrency, levelDefinition.SC);
    increase(Profile.HardCurrency, levelDefinition.HC);
    CountForQuests(Tasks::leveledUp);
  }
}

void RequestContext::GiveDoublableReward(const Db::Reward& reward, const char* source) {
  GiveReward(reward);
  Profile.DoublableReward = reward;
  Account.DoublableRewardSource = source;
}

Db::Reward RequestContext::RollRewardFor(Server::Account& owner, std::string_view chestId) {
  Db::Reward reward;
  const Db::SlotChestDefinition* chest = Data.SlotChests.Find(chestId);
  if (!chest) {
    LogServerError("Can't open the chest \"" + std::string(chestId) + "\": it isn't in the game database");
    return reward;
  }
  reward.Soft = Roll(chest->MinSC, chest->MaxSC);
  reward.Hard = Roll(chest->MinHC, chest->MaxHC);
  auto cards = AvailableCards(Usr::User(owner.Profile, Data));
  const auto* items = Data.ChestContent.Find(chestId);
  if (!items) return reward;
  for (const Db::ChestItemList& item : *items) {
    bool isLeftOut = !item.IsGuaranteed() && std::uniform_real_distribution<float>()(Random) >= item.IncludeChance;
    if (isLeftOut) continue;
    const Db::ItemListInfo* itemList = Data.ItemListDefs.Find(item.ItemList);
    std::vector<const Db::UnitDefinition*> candidates;
    for (const Db::UnitDefinition* card : cards) {
      // The item is either any card of a certain rarity or a specific card.
      bool isCandidate = itemList ? card->Rarity == itemList->RarityHint : card->Id == item.ItemList;
      if (isCandidate) candidates.push_back(card);
    }
    if (candidates.empty()) continue;
    int copies = Roll(item.MinAmount, item.MaxAmount);
    const Db::UnitDefinition* card = candidates[size_t(Roll(0, int(candidates.size()) - 1))];
    reward.Units.GetOrAdd(card->Id) += copies;
  }
  return reward;
}

Db::Reward RequestContext::RollReward(const Db::QuestDefinition& quest) {
  Db::Reward reward{.Soft = quest.RewardSC, .Hard = quest.RewardHC};
  if (!quest.RewardCard.empty()) reward.Units.Set(quest.RewardCard, std::max(quest.RewardAmount, 1));
  if (!quest.RewardChest.empty()) {
    std::string chest = Data.Utils.GetScaledChestId(quest.RewardChest, User);
    reward += RollReward(chest.empty() ? quest.RewardChest : chest);
  }
  return reward;
}

Db::Reward RequestContext::RollAndGiveReward(std::string_view chestId) {
  Db::Reward reward = RollReward(chestId);
  GiveReward(reward);
  return reward;
}

double RequestContext::CardLevel() const {
  int levels = 0, cards = 0;
  for (const Usr::Data::CardInfo* card : User.CurrentTeam()) {
    if (!card) continue;
    levels += card->Level;
    cards++;
  }
  return levels / double(std::max(cards, 1));
}

void RequestContext::BeginBattle(const std::string& battle, const std::string& venue) {
  Account.Battle = battle;
  Account.BattleStartedAt = Now;
  if (venue.empty()) return;
  Account.Candidates.Remove(venue);  // Choose a different opponent next time, no matter how the battle ends.
  // The next opponent is chosen for at least this level, so that players can't keep using a weak team to look for
  // opponents and a strong one to fight. Each battle lowers it by one level at most. Otherwise, giving up a single
  // battle with a weak team would be enough to lower it. Players who really switch to weaker cards soon get matching
  // opponents.
  double& level = Account.LastTeamLevels.GetOrAdd(venue);
  level = std::max(CardLevel(), level - 1);
}

// Ends the battle that the player started. Returns false if it was too short for a real victory. The player then gets
// no reward.
bool RequestContext::EndBattle(const std::string& battle) {
  std::string started = std::exchange(Account.Battle, "");
  if (started != battle && started != "any")  // Accounts from older servers contain "any".
    throw InvalidRequest("Invalid/The battle \"" + battle + "\" hasn't started");
  int64_t duration = Now - Account.BattleStartedAt;  // Negative if the server's clock was corrected during the battle.
  bool canWinAtOnce = HasTools;                      // With the WinGame cheat.
  return canWinAtOnce || duration < 0 || duration >= MinVictoryTime;
}

// ---------- Quests

void RequestContext::CountForQuests(Tasks type, int times, std::initializer_list<std::string_view> values) {
  CountForQuests(type, times, [&](const std::string& param) {
    return param.empty() || std::ranges::find(values, param) != values.end();
  });
}

// Returns whether the player has discovered the quest board. The narrator shows it to new players after some missions,
// but anybody who has claimed a reward already knows it.
static bool KnowsQuestBoard(const RequestContext& context) {
  if (!context.Profile.QuestProgress.Claimed.empty()) return true;
  auto lesson = std::ranges::find(context.Data.TutorialFlow, "NewQuests", &Db::TutorialStep::Id);
  return lesson == context.Data.TutorialFlow.end() || context.User.IsMissionFinished(lesson->Condition1);
}

void RequestContext::CountForQuests(Tasks type, int times,
                                    const std::function<bool(const std::string& param)>& matches) {
  // Don't count anything for daily quests until the player has discovered the quest board. Otherwise, they would find
  // completed quests that they have never seen.
  bool countsDaily = KnowsQuestBoard(*this);
  for (auto& progress : Profile.QuestProgress.Progress) {
    const Db::QuestDefinition* quest = Data.Quests.Find(progress.Id);
    if (!quest || (quest->QuestType == "Daily" && !countsDaily)) continue;
    progress.TaskProgress.resize(quest->Tasks.size());
    for (size_t i = 0; i < quest->Tasks.size(); i++) {
      const auto& task = quest->Tasks[i];
      if (task.Type != NameOf(type) || !matches(task.Param)) continue;
      int64_t counted = int64_t(progress.TaskProgress[i]) + times;
      progress.TaskProgress[i] = int(std::min<int64_t>(counted, std::max(task.Count, 1)));
    }
  }
}

void RequestContext::ResetTaskProgress(Tasks type) {
  for (auto& progress : Profile.QuestProgress.Progress) {
    const Db::QuestDefinition* quest = Data.Quests.Find(progress.Id);
    for (size_t i = 0; quest && i < std::min(quest->Tasks.size(), progress.TaskProgress.size()); i++) {
      bool isDone = progress.TaskProgress[i] >= quest->Tasks[i].Count;
      if (quest->Tasks[i].Type == NameOf(type) && !isDone) progress.TaskProgress[i] = 0;
    }
  }
}

bool RequestContext::IsDone(const Usr::Data::QuestProgress::ProgressData& progress) const {
  const auto& tasks = Data.Quests[progress.Id].Tasks;
  for (size_t i = 0; i < tasks.size(); i++) {
    if (i >= progress.TaskProgress.size() || progress.TaskProgress[i] < tasks[i].Count) return false;
  }
  return true;
}

// Returns the progress that a task already has because of the player's earlier achievements.
int RequestContext::ReachedProgress(const Db::QuestDefinition::TaskDefinition& task) const {
  using enum Tasks;
  int required = std::atoi(task.Param.c_str());
  auto valueInMainArena = [&](const auto& table) {
    return table.Contains(User.MainArena()) ? table[User.MainArena()] : 0;
  };
  // Some cases only check a condition. They return true or false, which counts as 1 or 0.
  switch (ParseEnum(task.Type, none)) {
    case finishMission: return User.IsMissionFinished(task.Param);
    case finishSnakeChapters: {
      int finished = Profile.Progress.LeaguesFinished;
      return task.Param.empty() ? finished : finished >= required;
    }
    case leveledUp: return !task.Param.empty() && Profile.Level >= required;
    case minionLeveledUp:
      return !task.Param.empty() && std::ranges::any_of(Profile.Cards.OwnedCards, [&](const auto& card) {
        return card.second.Level >= required;
      });
    case changedPartySize:
      return std::ranges::any_of(Profile.Cards.Teams,
                                 [&](const auto& team) { return int(team.size()) >= std::max(required, 1); });
    case reachArenaLeagueX: return valueInMainArena(Profile.HighestLeagueIndexes) + 1 >= required;
    case reachedTrophiesArena: return valueInMainArena(Profile.Trophies);
    case joinClan: return !Profile.ClanKey.empty();
    case setNick: return !Profile.Name.empty();
    case facebookLogin: return Account.Logins.Contains("facebook");
    default: return 0;
  }
}

void RequestContext::StartQuest(const Db::QuestDefinition& quest) {
  auto& quests = Profile.QuestProgress;
  if (std::ranges::find(quests.Claimed, quest.Id) != quests.Claimed.end() || User.GetQuestProgress(quest.Id)) return;
  quests.Progress.push_back({quest.Id, std::vector<int>(quest.Tasks.size())});
}

bool RequestContext::IsQuestOpen(const Db::QuestDefinition& quest) const {
  const std::vector<std::string>& claimed = Profile.QuestProgress.Claimed;
  auto isMet = [&](const Db::QuestDefinition::ConditionDefinition& condition) {
    if (condition.Type == "level") return Profile.Level >= std::atoi(condition.Value.c_str());
    if (condition.Type == "mission") return User.IsMissionFinished(condition.Value);
    if (condition.Type == "quest") return std::ranges::find(claimed, condition.Value) != claimed.end();
    return true;
  };
  bool isLocked = !quest.Lock.empty() && std::ranges::all_of(quest.Lock, isMet);
  return !isLocked && std::ranges::all_of(quest.Unlock, isMet);
}

void RequestContext::ReplaceDailyQuests() {
  auto& quests = Profile.QuestProgress;
  auto isDaily = [&](const std::string& id) {
    const Db::QuestDefinition* quest = Data.Quests.Find(id);
    return quest && quest->QuestType == "Daily";
  };
  // Sends the rewards for earlier daily quests that were completed but not claimed.
  for (const auto& progress : quests.Progress) {
    if (!isDaily(progress.Id) || !IsDone(progress)) continue;
    PostToInbox(Account, Now, Usr::Data::InboxMessageTypes::PlainText, Json::Object({{"text", "STR_INBOX_QUEST"}}),
                RollReward(Data.Quests[progress.Id]));
  }
  auto wasOfferedYesterday = [previousQuests = quests](const std::string& id) {
    return std::ranges::count(previousQuests.Claimed, id) > 0 ||
           std::ranges::count(previousQuests.Progress, id, &Usr::Data::QuestProgress::ProgressData::Id) > 0;
  };
  std::erase_if(quests.Progress, [&](const auto& progress) { return isDaily(progress.Id); });
  std::erase_if(quests.Claimed, isDaily);

  for (const char* category : {"Easy", "Normal", "Hard"}) {
    std::vector<const Db::QuestDefinition*> candidates, repeated;
    for (const auto& [id, quest] : Data.Quests) {
      if (quest.QuestType != "Daily" || quest.Category != category || !IsQuestOpen(quest)) continue;
      (wasOfferedYesterday(id) ? repeated : candidates).push_back(&quest);
    }
    if (candidates.empty()) candidates = repeated;
    if (!candidates.empty()) StartQuest(*candidates[size_t(Roll(0, int(candidates.size()) - 1))]);
  }
}

void RequestContext::RefreshQuests() {
  auto& quests = Profile.QuestProgress;
  if (int today = int(Now / Day); today != Account.QuestDay) {
    ReplaceDailyQuests();
    Account.QuestDay = today;
    quests.DailyRegenerationTimestamp = today * Day;
    quests.WeeklyRegenerationTimestamp = today / 7 * 7 * Day;
  }
  for (const auto& [id, quest] : Data.Quests) {
    if (quest.QuestType == "Static" && IsQuestOpen(quest)) StartQuest(quest);
  }
  for (auto& progress : quests.Progress) {
    const Db::QuestDefinition* quest = Data.Quests.Find(progress.Id);
    if (!quest) continue;
    progress.TaskProgress.resize(quest->Tasks.size());
    for (size_t i = 0; i < quest->Tasks.size(); i++) {
      int reached = std::min(ReachedProgress(quest->Tasks[i]), std::max(quest->Tasks[i].Count, 1));
      progress.TaskProgress[i] = std::max(progress.TaskProgress[i], reached);
    }
  }
}

// ---------- Updates that depend on the time or the player's progress

// Effects expire up to a second early, because the game's countdowns show whole seconds, and the game sends its request
// as soon as they reach 0.
bool RequestContext::IsExpired(const Usr::Data::TimedUserEffect& effect) const {
  return effect.LastsUntil < Now + 1000;
}

void RequestContext::Refresh() {
  RepairTimestamps();
  for (Usr::Data::ChestSlot& slot : Profile.ChestSlots) {
    using enum Usr::Data::ChestSlot::Status;
    if (slot.ChestStatus == Unlocking && slot.AvailableFrom <= Now) slot.ChestStatus = Ready;
  }
  RenewSubscription();
  auto isOver = [&](const Usr::Data::TimedUserEffect& effect) { return IsExpired(effect); };
  std::erase_if(Profile.TimedLocks, isOver);
  std::erase_if(Profile.TimedEffects, isOver);
  Profile.Vip = FindEffect("vip") != nullptr;
  Profile.VipAutoRenew &= Profile.Vip;
  RefreshMap();
  RefreshSeason();
  RefreshEvents();
  RefreshClan();
  RefreshQuests();
  RefreshOffers();
}

// Lets the player go on to the next region of the map as soon as one of its missions is open.
void RequestContext::RefreshMap() {
  auto& progress = Profile.Progress;
  for (const auto& [id, mission] : Data.Missions) {
    bool isOpen = mission.PreviousMissionId.empty() || User.IsMissionFinished(mission.PreviousMissionId);
    if (mission.League == progress.MapLeague && isOpen) progress.MapRegion = std::max(progress.MapRegion, mission.Tier);
  }
}

void RequestContext::RefreshOffers() {
  auto& offers = Profile.Offers;
  if (offers.NextCardOfferRefreshTimestamp > Now) return;
  // There are no special offers on the first two days, because players have enough new things to discover.
  if (Now / Day - Account.CreatedAt / Day > 1) PostPack();
  auto previousOffers = std::exchange(offers, {}).CardOffers;
  std::erase_if(Profile.TimedLocks, [](const auto& lock) { return lock.EffectType == "FreeCardOffer"; });
  offers.RegenerationTimestamp = Now / Day * Day;
  offers.NextCardOfferRefreshTimestamp = offers.RegenerationTimestamp + Day;
  auto cards = AvailableCards();
  std::ranges::shuffle(cards, Random);
  auto isNew = [&](const Db::UnitDefinition* card) {
    return std::ranges::count(previousOffers, card->Id, &Usr::Data::Offers::CardOfferData::PrototypeId) == 0;
  };
  std::ranges::stable_partition(cards, isNew);  // The previous cards are offered again only if there are no others.
  auto addOffer = [&](std::string_view rarity, Usr::Data::Offers::CardOfferData cardOffer) {
    auto card = std::ranges::find(cards, rarity, &Db::UnitDefinition::Rarity);
    if (card == cards.end()) return;
    cardOffer.PrototypeId = (*card)->Id;
    offers.CardOffers.push_back(cardOffer);
    cards.erase(card);
  };
  addOffer("Common", {.Amount = 1});  // One card is free every day.
  const auto* items = Data.StoreItems.Find("CardOffer");
  for (const Db::StoreItem& item : items ? *items : std::vector<Db::StoreItem>()) {
    addOffer(item.Type, {.BaseSCCost = item.SC,
                         .BaseHCCost = item.HC,
                         .BaseSCDiscount = item.SCDiscount,
                         .BaseHCDiscount = item.HCDiscount,
                         .Amount = item.Amount});
  }
  offers.CardOfferPurchases.resize(offers.CardOffers.size());
}

// Sends a special offer, which lasts two days, if the player has none. Removes expired offers.
void RequestContext::PostPack() {
  auto& messages = Profile.Inbox.Messages;
  std::erase_if(messages, [&](const auto& entry) {
    const auto* offer = dynamic_cast<const Usr::Data::ShopOfferMessage*>(entry.second.get());
    return offer && offer->LastsUntil >= 0 && offer->LastsUntil < Now;  // Negative for offers that never end.
  });
  bool hasOffer = std::ranges::any_of(
      messages, [](const auto& entry) { return dynamic_cast<const Usr::Data::ShopOfferMessage*>(entry.second.get()); });
  if (hasOffer || Packs.Size() == 0) return;
  Json pack(Packs[size_t(Roll(0, int(Packs.Size()) - 1))]);
  if (!AreCardsKnown(Data, ReadRecord<Db::Reward>(pack["reward"]))) return;
  pack.Set("expiration", (Now + 2 * Day) / 1000);
  PostToInbox(Account, Now, Usr::Data::InboxMessageTypes::ShopOffer, std::move(pack));
}

// Starts a period in which the player can't do something again, such as take the same free item.
void RequestContext::Lock(const std::string& type, int64_t milliseconds) {
  auto found = std::ranges::find(Profile.TimedLocks, type, &Usr::Data::TimedUserEffect::EffectType);
  if (found != Profile.TimedLocks.end()) {
    if (found->LastsUntil > Now) throw OutdatedRequest("STR_MISSED_FREE");
    Profile.TimedLocks.erase(found);
  }
  Profile.TimedLocks.push_back({.EffectType = type, .LastsUntil = Now + milliseconds, .StartedAt = Now});
}

void RequestContext::LockFreeItem(const std::string& type, int64_t milliseconds, int64_t maxEnd) {
  auto duration = int64_t(double(milliseconds) / Boost(Boosters::SHOP_COOLDOWN));
  Lock(type, std::min(duration, maxEnd - Now));
}

float RequestContext::Boost(Boosters type) const { return User.Boost(type, Now); }

// While a coin booster is active, chests show a badge such as "2X". So the booster also applies to chests that were
// received before its end and are opened later.
float RequestContext::CoinBoost(const Usr::Data::ChestSlot& chest) const {
  const auto* booster = User.GetLiveOpsBooster(Boosters::ARENA_GOLD);
  bool isPromised = booster && std::min<int64_t>(chest.ReceivedAt, Now) < booster->EndTime;
  return isPromised ? std::max(booster->BoosterCoef, 1.0f) : 1;
}

Usr::Data::TimedUserEffect* RequestContext::FindEffect(std::string_view type) {
  auto found = std::ranges::find_if(
      Profile.TimedEffects, [&](const auto& effect) { return effect.EffectType == type && effect.LastsUntil > Now; });
  return found == Profile.TimedEffects.end() ? nullptr : &*found;
}

void RequestContext::StartEffect(const std::string& type, int64_t milliseconds) {
  if (auto* running = FindEffect(type)) running->LastsUntil = running->LastsUntil + milliseconds;
  else Profile.TimedEffects.push_back({.EffectType = type, .LastsUntil = Now + milliseconds, .StartedAt = Now});
}

void RequestContext::PayCumulativeCost(const std::string& type) {
  if (!Data.CumulativeCosts.Contains(type)) return;
  Pay(Data.Utils.GetDirectCumulativeCost(User, type));
  // The effect counts how often the player has paid, which determines the next price. It ends at midnight.
  if (!FindEffect(type)) StartEffect(type, Day - Now % Day);
  FindEffect(type)->Counter++;
}

// Extends a subscription that has expired, if the store renews it automatically. By then, the player has already paid
// again.
void RequestContext::RenewSubscription() {
  auto vip = std::ranges::find(Profile.TimedEffects, "vip", &Usr::Data::TimedUserEffect::EffectType);
  bool hasEnded = vip != Profile.TimedEffects.end() && IsExpired(*vip);
  if (!Profile.Vip || !Profile.VipAutoRenew || !hasEnded) return;
  vip->LastsUntil = Now + 30 * Day;
  for (const auto& [platform, packages] : Data.StorePackages) {
    auto package = std::ranges::find(packages, "subscription", &Db::StorePackage::Type);
    if (package == packages.end()) continue;
    PostToInbox(Account, Now, Usr::Data::InboxMessageTypes::VipRenewed, Json::Object(), {.Hard = package->BonusGems});
    return;
  }
}

// ---------- Handling actions

// Returns whether the action contains a very long string. Such actions are refused, because some responses repeat their
// strings, and the server stores its last reply to each player.
static bool HasOversizedText(JsonView value) {
  if (value.IsText()) return value.RawText().size() > MaxLength::Other;
  for (auto [name, member] : value) {
    if (name.size() > MaxLength::Other || HasOversizedText(member)) return true;
  }
  return false;
}

static std::string TruncateText(std::string text) {
  if (text.size() <= MaxLength::Repeated) return text;
  size_t end = MaxLength::Repeated;
  while (end > 0 && (uint8_t(text[end]) & 0xC0) == 0x80) end--;  // Don't split a UTF-8 character.
  return text.substr(0, end) + "...";
}

// Logs why an action failed, and returns the message for the game. `type` is null if there is no such action.
static std::string LogFailedAction(const RequestContext& context, JsonView action, const Net::ActionType* type,
                                   const Error& error) {
  const std::string name = type ? std::string(type->Name) : "unknown action";
  std::string details = "(player " + context.Profile.Id;
  if (type) details += ", " + DescribeFields(action, *type, context.Data);
  details += ")";
  if (dynamic_cast<const InvalidRequest*>(&error)) {
    LogRefusal(name + ": " + HideTexts(error.what(), &context.Data), details);
    return TruncateText(error.what());
  }
  // SQL statements are logged in full, because they contain no values.
  bool isStatement = dynamic_cast<const Store::InvalidStatement*>(&error);
  LogServerError(name + ": " + (isStatement ? error.what() : HideTexts(error.what(), &context.Data)), details);
  return "JSON/The server has made a mistake, which is described in its log";
}

static void ReadRequest(JsonView action, const Net::ActionType& type, void* request) {
  try {
    type.Request.Read(request, action);
  } catch (const JsonError&) {
    throw InvalidRequest("JSON/The action has a field of the wrong type");
  }
}

ActionHandlers::ActionHandlers() {
  AddAccountHandlers();
  AddCardHandlers();
  AddShopHandlers();
  AddBattleHandlers();
  AddEventHandlers();
  AddClanHandlers();
}

// Returns the type of the action, or null if there is no such type.
static const Net::ActionType* FindActionType(JsonView action) {
  if (!action["type"].IsText()) return nullptr;
  const Net::ActionType* type = Net::ActionType::Find(action["type"].RawText());
  // The request for the clan leaderboard has the same name as the one for players, but a different response.
  constexpr int clansLeaderboard = int(Net::Api::LeaderboardTypes::Clans);
  if (type == &Net::ActionTypeOf<Net::Api::GetLeaderboardRequest>() && action["leaderboard"] == Json(clansLeaderboard))
    return &Net::ActionTypeOf<Net::Api::GetClansLeaderboardRequest>();
  return type;
}

Json ActionHandlers::HandleAction(RequestContext& context, JsonView action) const {
  Json detail = Json::Object({{"status", "OK"}});
  const Net::ActionType* type = FindActionType(action);
  Server::Account previousAccount = context.Account;
  try {
    // If the action is refused, its changes to other accounts are undone, too.
    Store::Transaction transaction(context.Store);
    bool isPurchase = type == &Net::ActionTypeOf<Net::Api::PurchaseRequest>();  // Receipts from the store can be long.
    if (!isPurchase && HasOversizedText(action))
      throw InvalidRequest("JSON/The action contains a text that is too long");
    if (!type) throw InvalidRequest("JSON/There is no action " + action["type"].Write());
    std::shared_ptr<void> request = type->MakeRequest();
    ReadRequest(action, *type, request.get());
    std::shared_ptr<Net::ActionResponse> response = type->MakeResponse(request.get());
    if (auto handler = handlers.find(type); handler != handlers.end())
      handler->second(context, request.get(), *response);
    for (auto [name, value] : type->Response.Write(response.get())) {
      if (!value.IsNull()) detail.Set(name, Json(value));
    }
    transaction.Commit();
  } catch (const OutdatedRequest& reason) {
    context.Account = std::move(previousAccount);
    context.ShouldSendAll = true;  // The game's copy of the profile is outdated, so replace all of it.
    detail = Json::Object({{"status", "OK"}, {"missed", reason.what()}});
  } catch (const Store::Failure&) {
    throw;  // The action isn't to blame, so the whole batch is handled again.
  } catch (const Error& error) {
    context.Account = std::move(previousAccount);
    detail = Json::Object({{"status", "ERROR"}, {"message", LogFailedAction(context, action, type, error)}});
    // If the player still uses an older game database, the action is outdated. An "Invalid/" message would be wrong:
    // the game would report that the player is now playing on another device.
    if (!context.OldWorldVersion.empty())
      detail = Json::Object({{"status", "OK"}, {"missed", "STR_WARNING_VERSION_CHANGED"}});
  }
  return Json::Object({{"id", action["id"].Int()}, {"detail", std::move(detail)}});
}

}  // namespace Server
