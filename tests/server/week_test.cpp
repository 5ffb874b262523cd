/*
 * Plays a player against a game server that runs on a temporary folder, and checks the responses,
 * the client's profile and the server's view of it. The base fixture owns the server and one
 * signed-in player, Ann, and can move the server's time ahead; the fixtures derived from it change
 * the server's settings or add the steps of a long game. Requests go through the player's session,
 * which updates the profile that the checks then read. The steps of the long game share one
 * account and depend on what earlier steps left behind, so their order matters. The other tests
 * each start with a new folder, server and player.
 */
#include <gtest/gtest.h>

#include <set>

#include "base/date.h"
#include "data/chest_records.h"
#include "player.h"
#include "running.h"
#include "server/game_server.h"

// A new player's first weeks with the real game database. The tests send the same actions as the screens.

using namespace Net::Api;
using Battle::CombatSide;
using Battle::MissionRecordEventTypes;

namespace {

// Returns whether two JSON values are equal. Times may differ by a few seconds.
bool AreAlike(JsonView a, JsonView b) {
  if (a.IsObject() || a.IsList()) {
    // The loop below walks only the members of `a`, so the sizes must be equal first, or
    // additional members of `b` would go unnoticed.
    if (a.Size() != b.Size() || a.IsObject() != b.IsObject()) return false;
    size_t i = 0;
    // Members of objects are matched by name, whatever their order. Elements of lists are matched
    // by position, which `i` counts.
    for (auto [name, value] : a) {
      if (!AreAlike(value, a.IsObject() ? b[name] : b[i++])) return false;
    }
    return true;
  }
  // A text counts as a time if it can be parsed as a date, a number if its magnitude exceeds 1e7.
  // Smaller numbers, such as trophies or coins, must match exactly: 17'400 and 17'401 differ, but
  // 20'000'000 and 20'004'999 are alike.
  auto time = [](JsonView value) -> std::optional<int64_t> {
    if (value.IsText()) return ParseDate(value.RawText());
    return value.IsNumber() && std::abs(value.Double()) > 1e7 ? std::optional(value.Long()) : std::nullopt;
  };
  auto first = time(a), second = time(b);
  // The tolerance applies only if both values are times. Otherwise, including when just one of
  // them is, they must be equal.
  return first && second ? std::abs(*first - *second) < 5000 : a == b;
}

// Builds the record of a won battle. The death of the enemy player is appended last, so the events
// in `before` come ahead of the one that decides the battle.
Battle::MissionRecordData Won(std::initializer_list<Battle::MissionRecordEvent> before = {}) {
  Battle::MissionRecordData record;
  record.Events = before;
  record.Events.push_back(
      {.Time = 60'000, .Entity = 2, .EventType = MissionRecordEventTypes::PlayerDeath, .Side = CombatSide::Enemy});
  return record;
}

struct WeekTest : testing::Test {
  explicit WeekTest(const std::string& news = "", const std::string& firstMission = "")
      : settings{.Port = 0,
                 .Data = folder.Path / "server.db",
                 .World = BINARY_DIR "/content/Data/gamedb.json",
                 .Packs = SOURCE_DIR "/content/Data/packs.json",
                 .News = news,
                 .FirstMission = firstMission,
                 .Tools = "on"},
        server(settings) {
    server.Start();
  }
  // Signing in happens here rather than in the constructor because a fatal failure in SetUp makes
  // GoogleTest skip the test's body.
  void SetUp() override { ASSERT_TRUE(ann.SignIn()); }

  // The order of these members matters. The settings use the folder's path, the server uses the
  // settings, and Ann needs the server's address, which is read before the constructor's body
  // starts the server. Destruction runs in reverse, so Ann goes before the server, and the server
  // before its folder.
  Folder folder;
  Server::Settings settings;
  Running<Server::GameServer> server;
  Player ann{folder.Path / "ann", server.Url()};

  // Asks the server to move its time ahead and drives the HTTP client until the call is done. Only
  // Ann's profile is refreshed afterwards; another player has to refresh on their own.
  void SkipHours(int hours) {
    Engine::HttpClient http;
    auto call = http.Start({.Url = server.Url() + "/fault?do=later&with=" + std::to_string(hours)});
    while (!call->IsDone) http.Update();
    ann.Do(&Actions::Refresh);
  }
  // Plays a whole arena match: finds an opponent, starts, and reports a win. The arena is read
  // once so that the three requests name the same one, and the finish must carry the id that the
  // start returned.
  FinishPvpMissionResponse WinMatch() {
    std::string arena = Arena();
    ann.Do(&Actions::GetPvpCandidate, arena, false, "", false, false);
    auto start = ann.Do(&Actions::StartPvpMission, arena, 0);
    const Db::EnemyDefinition* enemy = Data().Missions[start.MissionTemplate].EnemyTeam;
    EXPECT_FALSE(enemy && enemy->Boss) << "The boss's music would play in " << start.MissionTemplate;
    return ann.Do(&Actions::FinishPvpMission, arena, start.PvpMissionId, true, Won());
  }

  std::string Arena() { return std::string(ann.Session->User->MainArena()); }
  int Trophies() { return ann.Profile().Trophies[Arena()]; }
  const Db::Data& Data() { return *ann.Session->Data; }
  // Returns the first message of this type in the inbox's order, or null if there is none. The
  // message belongs to Ann's profile, so don't keep the pointer across a request that may remove
  // or replace it.
  const Usr::Data::BaseInboxMessage* FindMessage(Usr::Data::InboxMessageTypes type) {
    for (const auto& [id, message] : ann.Profile().Inbox.Messages) {
      if (message->MessageType == int(type)) return message.get();
    }
    return nullptr;
  }
};

struct SeasonTest : WeekTest {
  SeasonTest() : WeekTest(SOURCE_DIR "/content/Data/news.json") {}
};

// The mission given here is the one whose opponent the test requests, without having played
// another mission before.
struct MapTest : WeekTest {
  MapTest() : WeekTest("", "l01_t01_pvp04") {}
};

// Ann's first weeks, in several steps. Each step continues where the previous one has ended.
struct LongPlayTest : WeekTest {
  void PlayFirstLeague();
  void LevelUpCards();
  void ClaimFreeShopItems();
  void BuyGems();
  void OpenArenaChests();
  void CheckArenaLeaderboard();
  void ClaimQuestRewards();
  void PlayLiveEvents();
  void SpendDayInClan();
  void FinishWeek();

  void WinMission(const std::string& mission);
  FinishEventMissionResponse PlayEvent(const char* event, const Battle::MissionRecordData& record);
  void Enter(const char* event);  // Waits until the event starts, and enters it.
  // Returns false both if the event is missing from the profile and if it has another status.
  bool HasEvent(const char* event, Usr::Data::ActiveLiveOpsEvent::Statuses status) {
    return std::ranges::any_of(ann.Profile().LiveOpsEvents,
                               [&](const auto& one) { return one.Id == event && one.Status == status; });
  }
  // The event must be in the profile, as the result of the search is dereferenced unchecked. The
  // steps call this after Enter, which has waited for the event to appear.
  const Usr::Data::ActiveLiveOpsEvent& Event(const char* id) {
    return *std::ranges::find(ann.Profile().LiveOpsEvents, id, &Usr::Data::ActiveLiveOpsEvent::Id);
  }
  Clan OwnClan() { return ann.Do(&Actions::GetClanInfo, ann.Profile().ClanKey).Clan; }

  // Checks that the profile, which has been updated incrementally, is the same as on the server.
  void Compare(const char* when) {
    // The copy must be written before the refresh, which replaces the state that is to be checked.
    // Comparing by section keeps the output of a failure short and lets the remaining sections be
    // checked too.
    Json own = WriteRecord(ann.Profile());
    ann.Do(&Actions::Refresh);
    Json server = WriteRecord(ann.Profile());
    for (auto [section, value] : own)
      EXPECT_TRUE(AreAlike(value, server[section])) << when << ", " << section << ":\n"
                                                    << value.Write() << "\n"
                                                    << server[section].Write();
  }
};

}  // namespace

// Later steps build on earlier ones: level-ups need the cards and coins from the missions, and the
// leaderboard needs trophies from the matches. A failed ASSERT in a step leaves just that step, so
// the following ones still run and may fail as a consequence.
TEST_F(LongPlayTest, ClientAndServerAgreeForTwoWeeks) {
  PlayFirstLeague();
  LevelUpCards();
  ClaimFreeShopItems();
  BuyGems();
  Compare("after the first day");
  OpenArenaChests();
  Compare("after the second day");
  CheckArenaLeaderboard();
  ClaimQuestRewards();
  Compare("after the league");
  PlayLiveEvents();
  Compare("after the events");
  SpendDayInClan();
  Compare("after a day in the clan");
  FinishWeek();
  Compare("after two weeks");
}

void LongPlayTest::WinMission(const std::string& id) {
  const Db::Mission& mission = Data().Missions[id];
  // Matches on the map need an opponent before they start. The start and the finish must also get
  // the same flag for the kind of mission.
  bool isMatch = mission.MissionType == Db::MissionTypes::MapPvp;
  if (isMatch) {
    auto found = ann.Do(&Actions::GetPvpCandidate, "Map", false, id, true, false);
    EXPECT_TRUE(found.Candidate && !found.Candidate->Units.empty()) << id;
  }
  auto start = ann.Do(&Actions::StartMission, id, !isMatch, 0);
  EXPECT_TRUE(Data().Missions.Contains(start.MissionTemplate)) << id;
  EXPECT_GT(ann.Do(&Actions::FinishMission, id, !isMatch, Won()).Reward.Soft, 0) << id;
  bool isCamp = mission.MissionType == Db::MissionTypes::MapCamp;  // Camps can be played again and again.
  // Exactly one of the two values must be true: a won mission is finished unless it is a camp, and
  // a camp stays unfinished.
  EXPECT_NE(ann.Session->User->IsMissionFinished(id), isCamp) << id;
}

void LongPlayTest::PlayFirstLeague() {
  WinMission("l00_t00_tut1001");
  std::vector<const Db::Mission*> missions;
  for (const auto& [id, mission] : Data().Missions) {
    if (mission.League == 1) missions.push_back(&mission);
  }
  // Sorts by tier, then by order. As false sorts before true, a camp comes after other missions
  // with the same tier and order.
  std::ranges::sort(missions, {}, [](const Db::Mission* mission) {
    return std::tuple(mission->Tier, mission->Order, mission->MissionType == Db::MissionTypes::MapCamp);
  });
  for (const Db::Mission* mission : missions) WinMission(mission->Id);
  Compare("after the first league");
  EXPECT_FALSE(ann.Profile().Inbox.Messages.empty());
  int coins = ann.Profile().SoftCurrency;
  // Deleting a message also claims its reward. The balance is read before, and the amount comes
  // from the response.
  auto present = ann.Do(&Actions::DeleteInboxMessages, {1});
  EXPECT_EQ(ann.Profile().SoftCurrency, coins + present.Reward.Soft);
}

void LongPlayTest::LevelUpCards() {
  auto canLevelUp = [&](const Usr::Data::CardInfo& card) {
    return card.Level < card.MaxLevel() && card.Count >= card.CopiesRequired() &&
           ann.Profile().SoftCurrency >= card.NextLevelUpCost();
  };
  int levelUps = 0;
  // Passes over the cards until a whole pass finds nothing to level up, because a card may have
  // enough copies for several levels. This ends, as levels are capped and coins run out.
  for (bool isDone = false; !isDone;) {
    isDone = true;
    for (const Usr::Data::CardInfo& card : ann.Profile().Cards.OwnedCards.Items()) {
      if (!canLevelUp(card)) continue;
      // Both values are taken before the request. The cost in particular depends on the card's
      // current level.
      int coins = ann.Profile().SoftCurrency - card.NextLevelUpCost(), level = ann.Profile().Level;
      EXPECT_GT(ann.Do(&Actions::LevelUpUnit, card.Id).XpGained, 0);
      EXPECT_EQ(ann.Profile().Cards.OwnedCards[card.Id].Level, card.Level + 1);
      // A new player level may change the balance as well, so the exact sum is required only if
      // the level has stayed the same.
      EXPECT_TRUE(ann.Profile().SoftCurrency == coins || ann.Profile().Level > level);
      isDone = false;
      levelUps++;
    }
  }
  EXPECT_GT(levelUps, 0);

  std::vector<std::string> team;
  for (const auto& [id, card] : ann.Profile().Cards.OwnedCards)
    if (team.size() < 8) team.push_back(id);
  using Teams = std::vector<std::vector<std::string>>;
  ann.Do(&Actions::UpdateTeam, Teams{team, {}, {}}, 0);
  ann.Do(&Actions::UpdateTeam, Teams(), 1);  // Without teams, this only selects another team.
  // The second request contained no teams, so the first team must still have its cards.
  EXPECT_EQ(ann.Profile().Cards.Teams[0].size(), team.size());
  EXPECT_EQ(ann.Profile().Cards.CurrentTeam, 1);
  // Goes back to the first team, the only one that was given cards.
  ann.Do(&Actions::UpdateTeam, Teams(), 0);
}

void LongPlayTest::ClaimFreeShopItems() {
  // Buys free coins and doubles them for an ad in the same batch.
  auto& actions = ann.Session->Actions;
  int coins = ann.Profile().SoftCurrency;
  actions.DelayActions();
  actions.Shop->BuyCoins(30, {});
  DoubleRewardResponse doubled;
  actions.Cards->DoubleReward("shop", [&](const auto& answer) { doubled = answer; });
  actions.FlushActions();
  // The callback writes to a local variable, so the function must not return before the answer has
  // arrived.
  ann.Until([&] { return doubled.Reward.has_value(); });
  EXPECT_EQ(doubled.Reward->Soft, 30);
  // 30 coins from the purchase and another 30 from doubling it.
  EXPECT_EQ(ann.Profile().SoftCurrency, coins + 60);

  // `Count` leaves out the copy that unlocks a card, hence -1 for a card that Ann doesn't own.
  // Buying one copy and doubling it then takes -1 to 1, just as it takes 3 to 5, so the same check
  // fits both cases.
  auto copiesOf = [&](const std::string& id) {
    const auto* card = ann.Session->User->FindCard(id);
    return card ? card->Count : -1;
  };
  std::string card = ann.Profile().Offers.CardOffers[0].PrototypeId;
  int copies = copiesOf(card);
  ann.Do(&Actions::BuyCardsOffer, card, 0);
  ann.Do(&Actions::DoubleReward, "shop");
  EXPECT_EQ(copiesOf(card), copies + 2);
  EXPECT_EQ(ann.Do(&Actions::BuyShopChest, "FreeChestBronze", 1, "ChestShop").Rewards.size(), 1u);
  ann.Do(&Actions::BuyCardsOffer, ann.Profile().Offers.CardOffers[1].PrototypeId, 1);
  // Purchases are counted per offer: one for each of the first two, zero for the rest.
  std::vector<int> bought(ann.Profile().Offers.CardOffers.size());
  bought[0] = bought[1] = 1;
  EXPECT_EQ(ann.Profile().Offers.CardOfferPurchases, bought);
  int gems = ann.Profile().HardCurrency;
  ann.Do(&Actions::ClaimFreeGems, "FreeHCBundle", "Android");
  EXPECT_EQ(ann.Profile().HardCurrency, gems + 5);
  // OpenArenaChests expects these locks to be gone after it has skipped a day.
  EXPECT_EQ(ann.Profile().TimedLocks.size(), 4u);
}

// Some stores send the purchase as JSON within a JSON string.
void LongPlayTest::BuyGems() {
  // The order id tells purchases apart. The same product with a new id is a new purchase, while
  // the same id again is a repetition.
  auto purchase = [&](const char* product, const char* order) {
    Json paid =
        Json::Object({{"orderId", order}, {"productId", product}, {"purchaseState", 0}, {"purchaseToken", "t"}});
    return ann.Do(&Actions::Purchase, "android", Json(paid.Write()).Write(), "", "990000", "EUR");
  };
  int gems = ann.Profile().HardCurrency;
  EXPECT_EQ(purchase("vyx_android_2", "o1").Reward.Hard, 500);
  EXPECT_TRUE(purchase("vyx_android_2", "o1").Repeated);
  EXPECT_EQ(purchase("vyx_android_2", "o2").Reward.Hard, 500);
  EXPECT_EQ(purchase("no_such_thing", "o3").Message, "Payment details invalid");
  // A pack is delivered even if it is no longer in the inbox. If the purchase is reported again, the response contains
  // the same reward.
  const char* pack = "vyx_android_offerpack1_0199";
  EXPECT_EQ(purchase(pack, "o4").Reward.Hard, 400);
  EXPECT_EQ(purchase(pack, "o4").Reward.Hard, 400);
  // 500 + 500 + 400. Neither the repeated orders nor the unknown product may change the balance.
  EXPECT_EQ(ann.Profile().HardCurrency, gems + 1400);
}

// There are only four slots, so the fifth chest is lost. One chest is opened when its time is up, another for gems.
void LongPlayTest::OpenArenaChests() {
  for (int i = 0; i < 5; i++) {
    auto end = WinMatch();
    EXPECT_EQ(end.slotId, i < 4 ? i : -1);
    EXPECT_EQ(end.Trophies, 30);
    // The fourth win brings the trophies from 90 to 120, which reaches the next league.
    EXPECT_EQ(end.NewLeagueReached, i == 3);
  }
  EXPECT_EQ(Trophies(), 150);

  ann.Do(&Actions::StartUnlockingChest, 1);
  // Returns a copy, so `waiting` and `sooner` keep the state from before and after the ad, even
  // though the profile changes.
  auto slot = [&] { return *std::ranges::find(ann.Profile().ChestSlots, 1, &Usr::Data::ChestSlot::SlotId); };
  auto waiting = slot();
  int watched = ann.Profile().ConsumedAds;
  ann.Do(&Actions::SpeedUpUnlockingChest, 1);
  auto sooner = slot();
  EXPECT_LT(sooner.AvailableFrom, waiting.AvailableFrom);
  EXPECT_EQ(sooner.AdWatchesAvailable, waiting.AdWatchesAvailable - 1);
  EXPECT_EQ(ann.Profile().ConsumedAds, watched + 1);
  // The price has to be worked out while the chest is still in its slot. The gems found inside the
  // chest are added after it is opened.
  int gems =
      ann.Profile().HardCurrency - sooner.PriceToOpenNow(Data().SlotChests[sooner.ChestId], sooner.UnlockingFrom);
  auto opened = ann.Do(&Actions::OpenChest, 1, true);
  EXPECT_NEAR(ann.Profile().HardCurrency, gems + opened.Reward.Hard, 1);  // The price may have fallen in the meantime.

  ann.Do(&Actions::StartUnlockingChest, 0);
  // A day is enough both for the chest to open without gems and for the locks from the shop to
  // expire.
  SkipHours(24);
  EXPECT_TRUE(ann.Do(&Actions::OpenChest, 0, false).Reward.HasReward());
  EXPECT_TRUE(ann.Profile().TimedLocks.empty());
}

// Leaderboards must show the same data as the players' details, and no name twice.
void LongPlayTest::CheckArenaLeaderboard() {
  auto board = ann.Do(&Actions::GetLeaderboard, LeaderboardTypes::Cohort, Arena());
  ASSERT_GE(board.Records.size(), 20u);
  EXPECT_TRUE(std::ranges::is_sorted(board.Records, std::greater(), &decltype(board.Records)::value_type::Trophies));
  // Positions start at 1, while 0 or less would mean that Ann isn't listed. The check must be
  // fatal because the next line uses the position as an index.
  ASSERT_TRUE(board.PlayersPosition > 0 && board.PlayersPosition <= int(board.Records.size()));
  EXPECT_EQ(board.Records[size_t(board.PlayersPosition) - 1].Key, ann.Session->UserKey());
  std::set<std::string> names;
  for (const auto& record : board.Records) {
    // `second` is false if the name was already in the set.
    EXPECT_TRUE(names.insert(record.Nick).second) << record.Nick;
    auto details = ann.Do(&Actions::GetUserDetails, record.Key);
    ASSERT_TRUE(details.Info) << record.Key;
    EXPECT_EQ(details.Info->Name, record.Nick);
    EXPECT_EQ(details.Info->LastKnownLevel, record.Level);
    EXPECT_EQ(details.Info->LastKnownTrophies[Arena()], record.Trophies);
  }

  // Each new opponent costs more than the last.
  int coins = ann.Profile().SoftCurrency;
  // The price doubles with each replacement: 10, then 20. The client's own calculation must then
  // give 40 for the next one.
  for (int i = 0; i < 2; i++) ann.Do(&Actions::GetPvpCandidate, Arena(), true, "", false, false);
  EXPECT_EQ(ann.Profile().SoftCurrency, coins - 10 - 20);
  EXPECT_EQ(Data().Utils.GetDirectCumulativeCost(*ann.Session->User, "Replace_arena").Soft, 40);
}

// Claims the rewards of quests, and opens the next league of the map, which requires a certain arena league.
void LongPlayTest::ClaimQuestRewards() {
  auto& quests = ann.Profile().QuestProgress;
  EXPECT_EQ(std::ranges::count_if(quests.Progress,
                                  [&](const auto& quest) { return Data().Quests[quest.Id].QuestType == "Daily"; }),
            3);
  // Iterates over a copy, because claiming a reward changes the list of quests in the profile.
  for (const auto& quest : std::vector(quests.Progress)) {
    // A quest is done if each task has reached its count. With counts of 3 and 1, a progress of 3
    // and 0 is not enough. Lists of different lengths don't match either.
    bool isDone = std::ranges::equal(Data().Quests[quest.Id].Tasks, quest.TaskProgress,
                                     [](const auto& task, int done) { return done >= task.Count; });
    if (!isDone) continue;
    EXPECT_TRUE(ann.Do(&Actions::ClaimQuestReward, quest.Id).Reward.HasReward());
  }
  EXPECT_GE(ann.Profile().QuestProgress.Claimed.size(), 3u);

  while (ann.Profile().LeagueIndexes[Arena()] < Data().MapProgress[1][0].UnlockedInLeague) WinMatch();
  ann.Do(&Actions::FinishMapLeague);
  EXPECT_EQ(ann.Profile().Progress.MapLeague, 2);
  EXPECT_EQ(ann.Profile().Progress.LeaguesFinished, 1);
}

// Skips half days until the event is ready, so an event that is ready already costs no time. Time
// also passes for events that were entered earlier.
void LongPlayTest::Enter(const char* id) {
  using enum Usr::Data::ActiveLiveOpsEvent::Statuses;
  while (!HasEvent(id, READY)) SkipHours(12);
  ann.Do(&Actions::EnterLiveOpsEvent, id);
  EXPECT_EQ(Event(id).Status, ONGOING);
  // -1 means that there is no tier to claim yet.
  EXPECT_EQ(Event(id).TierToClaim(Data().LiveOpsEvents[id]), -1);
}

// Plays one battle of an event that has been entered. The opponent is requested before the start,
// and the record passed to the finish determines the progress.
FinishEventMissionResponse LongPlayTest::PlayEvent(const char* event, const Battle::MissionRecordData& record) {
  ann.Do(&Actions::GetEventCandidate, event);
  EXPECT_TRUE(Data().Missions.Contains(ann.Do(&Actions::StartEventMission, event, 0).MissionTemplate));
  return ann.Do(&Actions::FinishEventMission, event, record);
}

void LongPlayTest::PlayLiveEvents() {
  Enter("treasure_cave");
  EXPECT_TRUE(ann.Do(&Actions::ClaimLiveOpsReward, "treasure_cave").Reward.HasReward());
  EXPECT_EQ(Event("treasure_cave").Stamina, 2);
  // The three events must run at the same time, so they are entered before the first battle.
  // Waiting for one later could end another.
  for (const char* id : {"big_drum", "cake_run", "fox_hunt"}) Enter(id);

  auto hit = [](MissionRecordEventTypes type, const char* what, const char* whom, CombatSide side) {
    return Battle::MissionRecordEvent{.EventType = type, .Side = side, .Value = what, .Value2 = whom};
  };
  auto drummed =
      PlayEvent("big_drum", Won({hit(MissionRecordEventTypes::HealthDamage, "17400", "", CombatSide::Enemy)}));
  EXPECT_EQ(drummed.DamageDone, 17400);
  EXPECT_EQ(Event("big_drum").Progress, 17400);
  EXPECT_EQ(Event("big_drum").Stamina, 4);
  EXPECT_EQ(ann.Do(&Actions::ClaimLiveOpsReward, "big_drum").Reward.Soft, 50);
  // Tiers are counted from 0, so this is the first one.
  EXPECT_EQ(Event("big_drum").RewardTierClaimed, 0);
  // The last argument limits the answer to Ann's own position, without any records. The second
  // request passes false to get the records.
  auto standing = ann.Do(&Actions::GetEventLeaderboard, "big_drum", LeaderboardTypes::LiveOps, true);
  EXPECT_GT(standing.PlayersPosition, 0);
  EXPECT_TRUE(standing.Records.empty());
  auto ladder = ann.Do(&Actions::GetEventLeaderboard, "big_drum", LeaderboardTypes::LiveOps, false);
  auto best = ann.Do(&Actions::GetUserDetails, ladder.Records.front().Key).Info;
  EXPECT_LT(best->LastKnownTrophies["arena"], 20'000);  // These are trophies, not the event's points.

  auto hunted = PlayEvent(
      "fox_hunt", Won({hit(MissionRecordEventTypes::UnitDeath, "Peasant1", "", CombatSide::Enemy),
                       hit(MissionRecordEventTypes::UnitKilledUnit, "Archer1", "Peasant1", CombatSide::Player),
                       hit(MissionRecordEventTypes::UnitKilledUnit, "Knight1", "Peasant1", CombatSide::Player)}));
  EXPECT_EQ(hunted.HunterKills["Common"], 1);  // The knight's kills count only for the next tier.
  EXPECT_EQ(hunted.HunterKills["Legendary"], 0);
  EXPECT_EQ(Event("fox_hunt").Progress, 1);

  PlayEvent("cake_run", Won());
  EXPECT_EQ(Event("cake_run").Progress, 1);
  int level = ann.Profile().Level, gems = ann.Profile().HardCurrency;
  auto skipped = ann.Do(&Actions::SkipLiveOpsStep, "cake_run");
  // Ann has won the first mission, so the skipped step is the second, with index 1. The reward may
  // itself contain gems, and a new player level may change the balance further, which the next
  // check allows for.
  gems += skipped.Reward.Hard - Data().LiveOpsEvents["cake_run"].SkippingCosts[1].Hard;
  EXPECT_TRUE(ann.Profile().HardCurrency == gems || ann.Profile().Level > level);
  // Index 0 was won and index 1 skipped, so index 2 is next.
  EXPECT_EQ(Event("cake_run").NextMission(Data().LiveOpsEvents["cake_run"]), 2u);
}

// The biggest clan fills its chest every week. Requested cards are sent to the inbox.
void LongPlayTest::SpendDayInClan() {
  auto clans = ann.Do(&Actions::GetSuggestedClans).Clans;
  ASSERT_FALSE(clans.empty());
  const auto& biggest = *std::ranges::max_element(clans, {}, &ClanOverview::MemberCount);
  EXPECT_EQ(ann.Do(&Actions::JoinClan, biggest.Key, "").JoinResult, "ok");
  Clan clan = OwnClan();
  // The member count comes from before Ann joined, hence one more.
  EXPECT_EQ(int(clan.Members.size()), biggest.MemberCount + 1);
  std::set<std::string> names;
  for (const auto& member : clan.Members) EXPECT_TRUE(names.insert(member.Name).second) << member.Name;

  ann.Do(&Actions::RequestCards, "Peasant1");
  // Gives the other members time to donate to Ann and to send requests of their own.
  SkipHours(9);
  auto chat = ann.Do(&Actions::GetClanChat).Messages;
  // Ann's own request is in the same chat and must be passed over.
  auto request = std::ranges::find_if(chat, [&](const auto& message) {
    return message.Type == "card_request" && message.SenderKey != ann.Session->UserKey();
  });
  ASSERT_NE(request, chat.end());
  auto& cards = ann.Profile().Cards;
  std::string asked = request->Payload["cardRequested"].Text();
  int copies = cards.OwnedCards[asked].Count;
  if (copies > 0) ann.Do(&Actions::DonateCards, request->Index);
  // Ann donates only if she has a copy to spare. Three copies become two, while zero stay zero,
  // which `max` covers.
  EXPECT_EQ(ann.Profile().Cards.OwnedCards[asked].Count, std::max(0, copies - 1));

  const auto* message = FindMessage(Usr::Data::InboxMessageTypes::ClanDonationMessage);
  ASSERT_TRUE(message);
  int wanted = Data().ClanDonations["Common"].RequestAmount;
  EXPECT_EQ(message->Reward->Units["Peasant1"], wanted);
  // Read again, because the card donated above may have been this one too.
  copies = ann.Profile().Cards.OwnedCards["Peasant1"].Count;
  ann.Do(&Actions::DeleteInboxMessages, {message->Id});
  EXPECT_EQ(ann.Profile().Cards.OwnedCards["Peasant1"].Count, copies + wanted);
}

// The event's result arrives, and the clan starts a new chest.
void LongPlayTest::FinishWeek() {
  using enum Usr::Data::ActiveLiveOpsEvent::Statuses;
  using enum Usr::Data::InboxMessageTypes;
  while (HasEvent("big_drum", ONGOING)) SkipHours(12);
  // The event is over for Ann once the loop ends, and its reward must then be waiting in the
  // inbox.
  const auto* result = FindMessage(EventResultMessage);
  EXPECT_TRUE(result && result->Reward->HasReward());
  while (!HasEvent("big_drum", READY)) SkipHours(12);
  WinMatch();
  // Ann's single win counts as one contribution to the chest.
  EXPECT_EQ(OwnClan().ClanChest.Contributors[ann.Session->UserKey()], 1);
  SkipHours(5 * 24);
  EXPECT_EQ(OwnClan().ClanChest.State, ClanChestEvent::EventState::CLAIMING);
  EXPECT_TRUE(FindMessage(ClanChestInfoMessage));
  EXPECT_TRUE(ann.Do(&Actions::ClaimClanChest).Reward->HasReward());
  // Claiming moves the chest on from CLAIMING, so its state must be read again from the server.
  EXPECT_EQ(OwnClan().ClanChest.State, ClanChestEvent::EventState::CLOSED);
}

// The absences add up on the same account, 13 days in total, so announcements from earlier rounds
// must disappear too.
TEST_F(SeasonTest, ReportsOnlyLatestEventAfterAbsence) {
  for (int away : {1, 2, 3, 5, 1, 1}) {
    SkipHours(24 * away);
    const Usr::Data::ActiveLiveOpsEvent* latest = nullptr;
    for (const auto& event : ann.Profile().LiveOpsEvents) {
      if (event.Status == Usr::Data::ActiveLiveOpsEvent::Statuses::READY &&
          (!latest || event.StartTime > latest->StartTime))
        latest = &event;
    }
    // The pointer is dereferenced below, so a round without a ready event has to end the test.
    ASSERT_TRUE(latest);
    std::vector<std::string> announced;
    for (const auto& [id, message] : ann.Profile().Inbox.Messages) {
      if (const auto* news = dynamic_cast<const Usr::Data::EventMessage*>(message.get()))
        announced.push_back(news->Key);
    }
    // Comparing the whole list also catches older announcements and repeated ones.
    EXPECT_EQ(announced, std::vector{latest->Id}) << "after " << away << " days";
  }
}

TEST_F(SeasonTest, BoostersExpireAndTrophiesBecomeGems) {
  ann.Do(&Actions::ApplyCheat, true, false);
  EXPECT_EQ(ann.Profile().LiveOpsBoosters.size(), 5u);
  // The boosters double the usual 30 trophies. They have expired after 25 hours.
  EXPECT_EQ(WinMatch().Trophies, 60);
  SkipHours(25);
  EXPECT_EQ(WinMatch().Trophies, 30);
  while (Trophies() < 300) WinMatch();

  // The two wins gave 90 trophies, and seven more in the loop make exactly 300. At the end of the
  // season 50 are taken, leaving 250, and exchanged at ten for one gem, which gives 5 gems.
  SkipHours(28 * 24);
  EXPECT_EQ(Trophies(), 250);
  const auto* exchange = dynamic_cast<const Usr::Data::TrophyExchangeMessage*>(
      FindMessage(Usr::Data::InboxMessageTypes::TrophiesToGemsMessage));
  ASSERT_TRUE(exchange);
  EXPECT_EQ(exchange->Trophies, 50);
  int gems = ann.Profile().HardCurrency;
  ann.Do(&Actions::DeleteInboxMessages, {exchange->Id});
  EXPECT_EQ(ann.Profile().HardCurrency, gems + 5);

  // Each available card must be in a chest sooner or later.
  std::set<std::string> missing;
  for (const auto& [id, unit] : Data().Units) {
    if (unit.InTheGame && unit.UnlockedInLeague <= ann.Profile().Progress.MapLeague) missing.insert(id);
  }
  // The limit ends the test if a card never turns up. The cheat refills the gems whenever they run
  // low.
  for (int i = 0; i < 2000 && !missing.empty(); i++) {
    if (ann.Profile().HardCurrency < 1000) ann.Do(&Actions::ApplyCheat, true, false);
    auto chest = ann.Do(&Actions::BuyShopChest, "magical", 1, "ChestShop").Rewards.at(0);
    for (const auto& [id, copies] : chest.Units) missing.erase(id);
  }
  // Comparing sets, rather than testing for emptiness, prints the ids of the missing cards on
  // failure.
  EXPECT_EQ(missing, std::set<std::string>());
}

// Events start during a real-time match. Ann sends other requests in the meantime, Ben doesn't, but both must get the
// news.
TEST_F(SeasonTest, MatchOverMidnightStillDeliversNews) {
  using namespace Net::PvpServer;
  using Battle = Data::SyncPvpBattle;
  Player ben(folder.Path / "ben", server.Url());
  ASSERT_TRUE(ben.SignIn());
  std::map<Player*, Battle::BattleState> seen;
  for (Player* player : {&ann, &ben}) {
    Net::PvpServerConnection& line = player->Session->PvpServerConnection;
    // The handler is set before Ready is sent, so no update that follows from it is missed.
    // `player` is captured by value because the loop variable changes before the callback runs.
    line.Connect(player->Do(&Actions::StartSyncPvpMission, Arena()).BattleUrl, [&, player](const auto&) {
      line.SetHandler(Net::PvpServerConnection::EventType::BattleUpdated,
                      [&, player](const auto& event) { seen[player] = Battle(event).State; });
      line.Perform({Api::PvpServerAction::ActionType::Ready});
    });
  }
  // Until drives Ann's client alone, so the condition also has to run a frame for Ben, or his
  // connection would make no progress.
  auto bothSee = [&](Battle::BattleState state) {
    return ann.Until([&] {
      ben.Frame();
      return seen[&ann] == state && seen[&ben] == state;
    });
  };
  ASSERT_TRUE(bothSee(Battle::BattleState::Started));
  SkipHours(3 * 24);
  // Both players report the same outcome, Ann's victory, each from their own point of view.
  for (Player* player : {&ann, &ben})
    player->Session->PvpServerConnection.Perform(
        {Api::PvpServerAction::ActionType::Finish, Json::Object({{"winner", player == &ann}})});
  ASSERT_TRUE(bothSee(Battle::BattleState::Finished));

  // Refreshes the player and collects messages and boosters as text. The multiset ignores their
  // order but keeps duplicates, so a message delivered twice to one player would show.
  auto news = [](Player& player) {
    player.Do(&Actions::Refresh);
    std::multiset<std::string> all;
    for (const auto& [id, message] : player.Profile().Inbox.Messages) {
      const auto* event = dynamic_cast<const Usr::Data::EventMessage*>(message.get());
      all.insert(event ? event->Key : "message " + std::to_string(message->MessageType));
    }
    for (const auto& booster : player.Profile().LiveOpsBoosters)
      all.insert("booster " + std::to_string(int(booster.BoosterType)));
    return all;
  };
  // The win reaches Ann's profile with the refresh inside `news`, so the count changes from 0 to 1
  // between these checks.
  EXPECT_EQ(ann.Profile().Progress.PvpBattlesWon, 0);
  EXPECT_EQ(news(ben), news(ann));
  EXPECT_EQ(ann.Profile().Progress.PvpBattlesWon, 1);
}

// Players who can't beat an opponent on the map get another one after a while.
TEST_F(MapTest, OpponentsChangeAfterAWhile) {
  // Returns the whole opponent as text, so a difference in any written field counts as another
  // opponent.
  auto findOpponent = [&] {
    auto found = ann.Do(&Actions::GetPvpCandidate, "Map", false, "l01_t01_pvp04", true, false);
    return WriteRecord(found.Candidate.value()).Write();
  };
  std::string first = findOpponent();
  EXPECT_EQ(findOpponent(), first);
  SkipHours(2);
  EXPECT_NE(findOpponent(), first);

  // The opponent is about as strong as the mission requires.
  const Db::Mission& mission = Data().Missions["l01_t02_pvp04"];
  for (int i = 0; i < 10; i++) {
    int power = ann.Do(&Actions::GetPvpCandidate, "Map", true, mission.Id, true, true).Candidate->TeamPower;
    // Allows 10% beyond both ends of the range. For a mission from 1000 to 1200, a power between
    // 900 and 1320 passes.
    EXPECT_TRUE(power > mission.TeamPower * 0.9 && power < mission.MaxTeamPower * 1.1) << power;
  }
}

TEST_F(WeekTest, DailyQuestsDontCountBeforeTheyAreKnown) {
  const char* first = "l00_t00_tut1001";
  ann.Do(&Actions::StartMission, first, true, 0);
  auto record = Won();
  // Adds the death of one enemy of every kind, so a daily quest about defeating units would
  // advance if it counted already. Inserting at the front keeps the enemy player's death last.
  for (const auto& [id, unit] : Data().Units)
    record.Events.insert(
        record.Events.begin(),
        {.Time = 1, .EventType = MissionRecordEventTypes::UnitDeath, .Side = CombatSide::Enemy, .Value = id});
  ann.Do(&Actions::FinishMission, first, true, record);
  int daily = 0;
  for (const auto& quest : ann.Profile().QuestProgress.Progress) {
    if (Data().Quests[quest.Id].QuestType != "Daily") continue;
    daily++;
    EXPECT_EQ(quest.TaskProgress, std::vector<int>(quest.TaskProgress.size())) << quest.Id;
  }
  // Without any daily quest the loop would check nothing, so at least one must have been found.
  EXPECT_GT(daily, 0);
}
