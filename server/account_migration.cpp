#include <algorithm>

#include "data/chest_records.h"
#include "data/globals.h"
#include "server/players.h"
#include "server/request_context.h"
#include "server/trophies.h"

// Adapts accounts to a new game database, and repairs timestamps that were set while the server's clock was wrong.
namespace Server {

namespace {

// Sets aside a card, or only its level or some copies, until the game database supports them again (see
// MigrateAccount).
void StashCard(Account& account, const std::string& id, int copies, int level) {
  Usr::Data::CardInfo card;
  if (const auto* stashed = account.StashedCards.Find(id)) {
    card = *stashed;
  } else {
    card.Id = id;
    card.Count = -1;  // The first copy is the card itself and doesn't count.
  }
  card.Count += copies;
  card.Level = std::max(card.Level, level);
  account.StashedCards.Set(id, card);
}

}  // namespace

bool HasCard(const Db::Data& data, std::string_view id) {
  const Db::UnitDefinition* unit = data.Units.Find(id);
  return unit && unit->InTheGame;
}

bool AreCardsKnown(const Db::Data& data, const Db::Reward& reward) {
  auto isKnown = [&](const auto& card) { return HasCard(data, card.first); };
  return std::ranges::all_of(reward.Units, isKnown) &&
         std::ranges::all_of(reward.LeveledCards, [&](const auto& card) { return HasCard(data, card.Id); });
}

int MaxLevel(const Db::Data& data) {
  return std::max(1, std::min(int(data.UserLevels.size()), data.Globals.MaxSummonerLevel()));
}

int MaxLevel(const Db::Data& data, std::string_view rarity) {
  const auto* levels = data.UnitStats.Progressions.Find(rarity);
  return std::max(1, std::min(levels ? int(levels->Damage.size()) : 1, data.Globals.GetMaxUnitLevel(rarity)));
}

Db::Reward StashUnknownCards(const Db::Data& data, Account& account, Db::Reward reward) {
  if (AreCardsKnown(data, reward)) return reward;
  constexpr int levelOfNewCards = 1;
  Lib::DbDictionary<std::string, int> knownCards;
  for (const auto& [id, copies] : reward.Units) {
    // HasCard checks whether the card is in the game, not whether the player owns it.
    if (HasCard(data, id)) knownCards.Set(id, copies);
    else StashCard(account, id, copies, levelOfNewCards);
  }
  reward.Units = std::move(knownCards);
  std::erase_if(reward.LeveledCards, [&](const Db::Reward::Card& card) {
    if (HasCard(data, card.Id)) return false;
    StashCard(account, card.Id, card.Count, card.Level);
    return true;
  });
  return reward;
}

void RequestContext::CapLevel(Usr::Data::CardInfo& card) {
  int maxLevel = MaxLevel(Data, Data.Units[card.Id].Rarity);
  if (card.Level <= maxLevel) return;
  StashCard(Account, card.Id, /*copies*/ 0, card.Level);  // Only sets the level aside. The player keeps all copies.
  card.Level = maxLevel;
}

int RequestContext::FindFreeSlot(int preferred) const {
  auto isTaken = [&](int slot) {
    return std::ranges::find(Profile.ChestSlots, slot, &Usr::Data::ChestSlot::SlotId) != Profile.ChestSlots.end();
  };
  if (!isTaken(preferred)) return preferred;
  int slot = 0;
  while (isTaken(slot)) slot++;
  return slot;
}

// Sets aside cards, levels and chests that are no longer in the game database, and restores those that have returned.
void RequestContext::MigrateAccount() {
  Account.World = Data.Version;
  Account.Candidates.Clear();  // These opponents may have cards that no longer exist.
  MigrateCards();
  MigrateChests();
  MigrateRewards();
  std::erase_if(Profile.LiveOpsEvents, [&](const auto& event) { return !Data.LiveOpsEvents.Contains(event.Id); });
  MigrateLeagues();
}

// Adapts the player's cards, their levels and the teams to the game database. Also migrates the player's own level.
void RequestContext::MigrateCards() {
  int earnedLevel = std::max(Profile.Level, std::exchange(Account.StashedLevel, 0));
  Profile.Level = std::min(earnedLevel, MaxLevel(Data));
  if (earnedLevel > Profile.Level) Account.StashedLevel = earnedLevel;

  Usr::Data::OwnedCards allCards = std::exchange(Profile.Cards.OwnedCards, {});
  std::vector<std::string> returnedCards;
  for (const auto& [id, card] : std::exchange(Account.StashedCards, {})) {
    if (allCards.Add(card)) {
      returnedCards.push_back(id);
      continue;
    }
    // The player still has the card, so only copies or a level were set aside. Add 1, because Count doesn't include the
    // first copy.
    Usr::Data::CardInfo& owned = *allCards.Find(id);
    owned.Count += card.Count + 1;
    owned.Level = std::max(owned.Level, card.Level);
  }
  for (auto& [id, card] : allCards) {
    bool isKnown = HasCard(Data, id);
    if (isKnown) CapLevel(card);
    (isKnown ? Profile.Cards.OwnedCards : Account.StashedCards).Add(card);
  }
  for (auto& team : Profile.Cards.Teams)
    std::erase_if(team, [&](const auto& slot) { return !Profile.Cards.OwnedCards.Contains(slot.second); });
  // Put returned cards into teams with free slots. They may have been in these teams before.
  for (const std::string& id : returnedCards) {
    if (Profile.Cards.OwnedCards.Contains(id)) FillTeams(id);
  }
  FillTeams();
}

void RequestContext::MigrateChests() {
  std::vector<Usr::Data::ChestSlot> chests = std::exchange(Profile.ChestSlots, {});
  std::ranges::move(std::exchange(Account.StashedChests, {}), std::back_inserter(chests));
  for (Usr::Data::ChestSlot& chest : chests) {
    bool canKeep = Data.SlotChests.Contains(chest.ChestId) && Profile.ChestSlots.size() < ChestSlots;
    if (canKeep) chest.SlotId = FindFreeSlot(chest.SlotId);
    (canKeep ? Profile.ChestSlots : Account.StashedChests).push_back(chest);
  }
}

// Migrates the rewards that the player hasn't received yet: messages in the inbox, a reward that can be doubled, and
// shop offers.
void RequestContext::MigrateRewards() {
  // Gifts only lose the cards that don't exist, but offers with such cards are deleted. Iterate over a copy of the
  // messages, because the loop removes some and adds others.
  for (const auto& [id, message] : std::map(Profile.Inbox.Messages)) {
    if (!message->Reward || AreCardsKnown(Data, *message->Reward)) continue;
    Profile.Inbox.Messages.erase(id);
    if (message->MessageType == int(Usr::Data::InboxMessageTypes::ShopOffer)) continue;
    Db::Reward remaining = StashUnknownCards(Data, Account, *message->Reward);
    if (!remaining.HasReward()) continue;
    PostToInbox(Account, Now, Usr::Data::InboxMessageTypes::PlainText, Json::Object({{"text", "STR_INBOX_LEFT"}}),
                remaining);
  }
  if (Profile.DoublableReward && !AreCardsKnown(Data, *Profile.DoublableReward)) Profile.DoublableReward.reset();
  // If an offered card no longer exists, RefreshOffers has to choose new ones.
  for (const auto& offer : Profile.Offers.CardOffers) {
    if (!HasCard(Data, offer.PrototypeId)) Profile.Offers.NextCardOfferRefreshTimestamp = 0;
  }
}

void RequestContext::MigrateLeagues() {
  // Players whose league no longer exists continue in the last one, until there are enough leagues again.
  for (auto& [arena, league] : Profile.LeagueIndexes) {
    const auto* leagues = Data.Leagues.Find(arena);
    int last = leagues ? std::max(int(leagues->size()) - 1, 0) : 0;
    int reached = FindLeagueIndex(Data, arena, Profile.Trophies.GetOrAdd(arena));
    league = std::clamp(std::max(league, reached), 0, last);
  }

  // Makes sure that the player's region exists. Players who have finished the whole map continue as soon as there is a
  // new league.
  auto& progress = Profile.Progress;
  auto leagues = std::max(int(Data.MapProgress.size()), 1);
  int next = std::clamp(std::max(progress.MapLeague, progress.LeaguesFinished + 1), 1, leagues);
  if (progress.MapLeague != next) {
    progress.MapLeague = next;
    progress.MapRegion = 1;
  }
  auto league = size_t(next) - 1;
  auto regions = league < Data.MapProgress.size() ? int(Data.MapProgress[league].size()) : 1;
  progress.MapRegion = std::clamp(progress.MapRegion, 1, std::max(regions, 1));
}

// Repairs effects, chests and events that start in the future because the server's clock was ahead when they were
// created. Makes them start now, with the same duration.
void RequestContext::RepairTimestamps() {
  auto startNow = [&](auto& start, auto& end) {
    if (start <= Now) return;
    end = Now + (end - start);
    start = Now;
  };
  for (auto* effects : {&Profile.TimedLocks, &Profile.TimedEffects}) {
    for (Usr::Data::TimedUserEffect& effect : *effects) startNow(effect.StartedAt, effect.LastsUntil);
  }
  for (Usr::Data::LiveOpsBooster& booster : Profile.LiveOpsBoosters) startNow(booster.StartTime, booster.EndTime);
  for (Usr::Data::ChestSlot& chest : Profile.ChestSlots) startNow(chest.UnlockingFrom, chest.AvailableFrom);
  if (Profile.Offers.NextCardOfferRefreshTimestamp > Now + Day) Profile.Offers.NextCardOfferRefreshTimestamp = 0;

  startNow(Account.CardsRequestedAt, Profile.NextClanCardRequestTimeStamp);
  // Accounts from older servers don't contain the time of the last card request. For these accounts, end the wait for
  // the next request if it is longer than any cooldown.
  int maxWait = 0;
  for (const auto& [rarity, rules] : Data.ClanDonations) maxWait = std::max(maxWait, rules.CooldownHours);
  if (Profile.NextClanCardRequestTimeStamp > Now + maxWait * Hour) Profile.NextClanCardRequestTimeStamp = Now;
  Profile.DailyDonationTimestamp = std::min(Profile.DailyDonationTimestamp, Now);
  Account.CreatedAt = std::min(Account.CreatedAt, Now);

  for (Usr::Data::ActiveLiveOpsEvent& event : Profile.LiveOpsEvents) {
    // A start time within the next day is plausible, because events are announced half a day before they start.
    if (event.StartTime <= Now + Day) continue;
    bool isOver = event.Status > Usr::Data::ActiveLiveOpsEvent::Statuses::ONGOING;
    // Shift all times by the same amount, so that an event that is over has just ended, and any other event starts now.
    int64_t offset = (isOver ? event.EndTime : event.StartTime) - Now;
    for (auto* time : {&event.StartTime, &event.EndTime, &event.GraceEndTime}) *time = *time - offset;
    event.LastStaminaTick = Now;
  }
  std::erase_if(Profile.Inbox.Messages, [&](const auto& entry) {
    const auto* eventNews = dynamic_cast<const Usr::Data::EventMessage*>(entry.second.get());
    const auto* offer = dynamic_cast<const Usr::Data::ShopOfferMessage*>(entry.second.get());
    Usr::Data::Timestamp<Usr::Data::TimeFormat::Seconds> end;
    if (eventNews) end = eventNews->LastsUntil;
    else if (offer) end = offer->LastsUntil;
    return end > Now + 7 * Day;  // No message is valid for that long, so the clock must have been ahead.
  });
}

}  // namespace Server
