#include <gtest/gtest.h>

#include <set>

#include "base/date.h"
#include "running.h"
#include "server/game_server.h"

// A new player's first week with the game's own data, as the screens would play it.

using namespace Net::Api;
using Battle::CombatSide;
using Battle::MissionRecordEventTypes;

namespace {

// Equal but for what the clocks of two replies differ by.
bool AreAlike(JsonView a, JsonView b) {
  if (a.IsObject() || a.IsList()) {
    if (a.Size() != b.Size() || a.IsObject() != b.IsObject()) return false;
    size_t i = 0;
    for (auto [name, value] : a) {
      if (!AreAlike(value, a.IsObject() ? b[name] : b[i++])) return false;
    }
    return true;
  }
  auto time = [](JsonView value) -> std::optional<int64_t> {
    if (value.IsText()) return ParseDate(value.RawText());
    return value.IsNumber() && std::abs(value.Double()) > 1e7 ? std::optional(value.Long()) : std::nullopt;
  };
  auto first = time(a), second = time(b);
  return first && second ? std::abs(*first - *second) < 5000 : a == b;
}

struct Player : Game {
  using Game::Game;
  Net::NetActions& actions = Session->Actions;

  // Sends what `ask` asks for and waits for the answer.
  template <class Response>
  Response Do(auto ask) {
    std::optional<Response> answer;
    ask([&](const Response& response) { answer = response; });
    EXPECT_TRUE(Until([&] { return answer || !Boxes.empty(); }));
    for (const Box& box : Boxes) ADD_FAILURE() << box.Message;
    Boxes.clear();
    return answer.value_or(Response());
  }
  void Do(auto ask) { Do<EmptyResponse>(ask); }

  // The parts of the profile that came bit by bit are what the server has.
  void Compare(const char* when) {
    Json own = WriteRecord(Profile());
    Do([&](auto done) { actions.Refresh(done); });
    Json server = WriteRecord(Profile());
    for (auto [section, value] : own)
      EXPECT_TRUE(AreAlike(value, server[section])) << when << ", " << section << ":\n"
                                                    << value.Write() << "\n"
                                                    << server[section].Write();
  }
};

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

  Folder folder;
  Server::Settings settings;
  Running<Server::GameServer> server;

  void Fault(const std::string& fault) {
    Engine::Http http;
    auto call = http.Start({.Url = server.Url() + "/fault?" + fault});
    while (!call->IsDone) http.Update();
  }
  static FinishPvpMissionResponse WinMatch(Player& player, const std::string& arena) {
    auto& actions = player.actions;
    player.Do<GetPvpCandidateResponse>(
        [&](auto done) { actions.GetPvpCandidate(arena, false, "", false, false, done); });
    auto start = player.Do<StartPvpMissionResponse>([&](auto done) { actions.StartPvpMission(arena, 0, done); });
    const Db::EnemyDefinition* lives = player.Session->Data->Missions[start.MissionTemplate].EnemyTeam;
    EXPECT_FALSE(lives && lives->Boss) << "His music is heard at " << start.MissionTemplate;
    return player.Do<FinishPvpMissionResponse>(
        [&](auto done) { actions.FinishPvpMission(arena, start.PvpMissionId, true, Won(), done); });
  }
  void Sleep(Player& player, int hours) {
    Fault("do=later&with=" + std::to_string(hours));
    player.Do([&](auto done) { player.actions.Refresh(done); });
  }
};

struct SeasonTest : WeekTest {
  SeasonTest() : WeekTest(SOURCE_DIR "/content/Data/news.json") {}
};

struct MapTest : WeekTest {
  MapTest() : WeekTest("", "l01_t01_pvp04") {}
};

}  // namespace

TEST_F(WeekTest, EverythingThatAPlayerDoesHoldsTogether) {
  Player ann(folder.Path / "ann", server.Url());
  ASSERT_TRUE(ann.SignIn());
  auto& profile = ann.Profile();
  const Db::Data& data = *ann.Session->Data;
  auto& actions = ann.actions;
  auto fight = [&](const std::string& id) {
    bool isMatch = data.Missions[id].MissionType == Db::MissionTypes::MapPvp;
    if (isMatch) {
      auto found = ann.Do<GetPvpCandidateResponse>(
          [&](auto done) { actions.GetPvpCandidate("Map", false, id, true, false, done); });
      EXPECT_TRUE(found.Candidate && !found.Candidate->Units.empty()) << id;
    }
    auto start = ann.Do<StartMissionResponse>([&](auto done) { actions.StartMission(id, !isMatch, 0, done); });
    EXPECT_TRUE(data.Missions.Contains(start.MissionTemplate)) << id;
    auto end = ann.Do<FinishMissionResponse>([&](auto done) { actions.FinishMission(id, !isMatch, Won(), done); });
    EXPECT_GT(end.Reward.Soft, 0) << id;
    bool isCamp = data.Missions[id].MissionType == Db::MissionTypes::MapCamp;  // It can be played for ever.
    EXPECT_NE(ann.Session->User->IsMissionFinished(id), isCamp) << id;
  };

  // The first day: the tutorial, the way to the arena, what the shop gives away.
  fight("l00_t00_tut1001");
  std::vector<const Db::Mission*> way;
  for (const auto& [id, mission] : data.Missions) {
    if (mission.League == 1) way.push_back(&mission);
  }
  std::ranges::sort(way, {}, [](const Db::Mission* mission) {
    return std::tuple(mission->Tier, mission->Order, mission->MissionType == Db::MissionTypes::MapCamp);
  });
  for (const Db::Mission* mission : way) fight(mission->Id);
  ann.Compare("after the first league");
  EXPECT_FALSE(profile.Inbox.Messages.empty());
  int coins = profile.SoftCurrency;
  auto present = ann.Do<DeleteInboxMessagesResponse>([&](auto done) { actions.DeleteInboxMessages({1}, done); });
  EXPECT_EQ(profile.SoftCurrency, coins + present.Reward.Soft);
  while (ann.Session->User->HasHeroReadyToLevelUp(false)) {
    bool isDone = true;
    for (const auto& [id, card] : std::map(profile.Cards.OwnedCards.begin(), profile.Cards.OwnedCards.end())) {
      if (card.Count < card.CopiesRequired() || card.Level >= card.MaxLevel() ||
          profile.SoftCurrency < card.NextLevelUpCost())
        continue;
      coins = profile.SoftCurrency - card.NextLevelUpCost();
      int level = profile.Level;
      auto gain = ann.Do<LevelUpUnitResponse>([&](auto done) { actions.LevelUpUnit(id, done); });
      EXPECT_GT(gain.XpGained, 0);
      EXPECT_EQ(profile.Cards.OwnedCards[id].Level, card.Level + 1);
      EXPECT_TRUE(profile.SoftCurrency == coins || profile.Level > level);
      isDone = false;
    }
    if (isDone) break;
  }
  std::vector<std::string> team;
  for (const auto& [id, card] : profile.Cards.OwnedCards)
    if (team.size() < 8) team.push_back(id);
  ann.Do([&](auto done) { actions.UpdateTeam({team, {}, {}}, 0, done); });
  ann.Do([&](auto done) { actions.UpdateTeam({}, 1, done); });  // Only another one is chosen.
  EXPECT_EQ(profile.Cards.Teams[0].size(), team.size());
  EXPECT_EQ(profile.Cards.CurrentTeam, 1);
  ann.Do([&](auto done) { actions.UpdateTeam({}, 0, done); });

  // What the shop gives away, doubled for an advertisement in the same batch.
  coins = profile.SoftCurrency;
  actions.DelayActions();
  actions.BuyCoins(30, {});
  DoubleRewardResponse doubled;
  actions.DoubleReward("shop", [&](const auto& answer) { doubled = answer; });
  actions.FlushActions();
  ann.Until([&] { return doubled.Reward.has_value(); });
  EXPECT_EQ(doubled.Reward->Soft, 30);
  EXPECT_EQ(profile.SoftCurrency, coins + 60);
  std::string card = profile.Offers.CardOffers[0].PrototypeId;
  int copies = profile.Cards.OwnedCards.Contains(card) ? profile.Cards.OwnedCards[card].Count : -1;
  ann.Do([&](auto done) { actions.BuyCardsOffer(card, 0, done); });
  ann.Do<DoubleRewardResponse>([&](auto done) { actions.DoubleReward("shop", done); });
  EXPECT_EQ(profile.Cards.OwnedCards[card].Count, copies + 2);
  auto chest =
      ann.Do<BuyShopChestResponse>([&](auto done) { actions.BuyShopChest("FreeChestBronze", 1, "ChestShop", done); });
  EXPECT_EQ(chest.Rewards.size(), 1u);
  ann.Do([&](auto done) { actions.BuyCardsOffer(profile.Offers.CardOffers[1].PrototypeId, 1, done); });
  std::vector<int> bought(profile.Offers.CardOffers.size());
  bought[0] = bought[1] = 1;
  EXPECT_EQ(profile.Offers.CardOfferPurchases, bought);
  int gems = profile.HardCurrency;
  ann.Do([&](auto done) { actions.ClaimFreeGems("FreeHCBundle", "Android", done); });
  EXPECT_EQ(profile.HardCurrency, gems + 5);
  EXPECT_EQ(profile.TimedLocks.size(), 4u);

  // Gems for money, as the store on a device tells of it: JSON in a JSON text.
  auto purchase = [&](const char* product, const char* order) {
    Json paid =
        Json::Object({{"orderId", order}, {"productId", product}, {"purchaseState", 0}, {"purchaseToken", "t"}});
    return ann.Do<PurchaseResponse>(
        [&](auto done) { actions.Purchase("android", Json(paid.Write()).Write(), "", "990000", "EUR", done); });
  };
  gems = profile.HardCurrency;
  EXPECT_EQ(purchase("vyx_android_2", "o1").Reward.Hard, 500);
  EXPECT_TRUE(purchase("vyx_android_2", "o1").Repeated);
  EXPECT_EQ(purchase("vyx_android_2", "o2").Reward.Hard, 500);
  EXPECT_EQ(purchase("no_such_thing", "o3").Message, "Payment details invalid");
  // A pack counts also when it has left the inbox. Who hears of it a second time sees again what was in it.
  const char* pack = "vyx_android_offerpack1_0199";
  EXPECT_EQ(purchase(pack, "o4").Reward.Hard, 400);
  EXPECT_EQ(purchase(pack, "o4").Reward.Hard, 400);
  EXPECT_EQ(profile.HardCurrency, gems + 1400);
  ann.Compare("after the first day");

  // The arena: four chests fit, the fifth is lost. One opens with time, one with gems.
  std::string arena(ann.Session->User->MainArena());
  auto match = [&] { return WinMatch(ann, arena); };
  for (int i = 0; i < 5; i++) {
    auto end = match();
    EXPECT_EQ(end.slotId, i < 4 ? i : -1);
    EXPECT_EQ(end.Trophies, 30);
    EXPECT_EQ(end.NewLeagueReached, i == 3);
  }
  EXPECT_EQ(profile.Trophies[arena], 150);
  ann.Do<StartUnlockingChestResponse>([&](auto done) { actions.StartUnlockingChest(1, done); });
  auto chestSlot = [&] { return *std::ranges::find(profile.ChestSlots, 1, &Usr::Data::ChestSlot::SlotId); };
  auto waiting = chestSlot();
  int watched = profile.ConsumedAds;
  ann.Do([&](auto done) { actions.SpeedUpUnlockingChest(1, done); });
  auto slot = chestSlot();
  EXPECT_LT(slot.AvailableFrom, waiting.AvailableFrom);
  EXPECT_EQ(slot.AdWatchesAvailable, waiting.AdWatchesAvailable - 1);
  EXPECT_EQ(profile.ConsumedAds, watched + 1);
  gems = profile.HardCurrency - slot.PriceToOpenNow(data.SlotChests[slot.ChestId], slot.UnlockingFrom);
  auto opened = ann.Do<OpenChestResponse>([&](auto done) { actions.OpenChest(1, true, done); });
  EXPECT_NEAR(profile.HardCurrency, gems + opened.Reward.Hard, 1);  // It may have become cheaper meanwhile.
  ann.Do<StartUnlockingChestResponse>([&](auto done) { actions.StartUnlockingChest(0, done); });
  Sleep(ann, 24);
  EXPECT_TRUE(ann.Do<OpenChestResponse>([&](auto done) { actions.OpenChest(0, false, done); }).Reward.HasReward());
  EXPECT_TRUE(profile.TimedLocks.empty());
  ann.Compare("after the second day");
  EXPECT_EQ(std::ranges::count_if(profile.QuestProgress.Progress,
                                  [&](const auto& quest) { return data.Quests[quest.Id].QuestType == "Daily"; }),
            3);

  // Leaderboards show the same people as their details, and no two with the same name.
  auto board =
      ann.Do<GetLeaderboardResponse>([&](auto done) { actions.GetLeaderboard(LeaderboardTypes::Cohort, arena, done); });
  ASSERT_GE(board.Records.size(), 20u);
  EXPECT_TRUE(std::ranges::is_sorted(board.Records, std::greater(), &decltype(board.Records)::value_type::Trophies));
  ASSERT_TRUE(board.PlayersPosition > 0 && board.PlayersPosition <= int(board.Records.size()));
  EXPECT_EQ(board.Records[size_t(board.PlayersPosition) - 1].Key, ann.Session->UserKey());
  std::set<std::string> names;
  for (const auto& record : board.Records) {
    EXPECT_TRUE(names.insert(record.Nick).second) << record.Nick;
    auto details = ann.Do<GetUserDetailsResponse>([&](auto done) { actions.GetUserDetails(record.Key, done); });
    ASSERT_TRUE(details.Info) << record.Key;
    EXPECT_EQ(details.Info->Name, record.Nick);
    EXPECT_EQ(details.Info->LastKnownLevel, record.Level);
    EXPECT_EQ(details.Info->LastKnownTrophies[arena], record.Trophies);
  }

  // Quests that are done pay.
  for (const auto& quest : std::vector(profile.QuestProgress.Progress)) {
    const auto& tasks = data.Quests[quest.Id].Tasks;
    bool isDone =
        std::ranges::equal(tasks, quest.TaskProgress, [](const auto& task, int done) { return done >= task.Count; });
    if (!isDone) continue;
    EXPECT_TRUE(ann.Do<ClaimQuestRewardResponse>([&](auto done) { actions.ClaimQuestReward(quest.Id, done); })
                    .Reward.HasReward());
  }
  EXPECT_GE(profile.QuestProgress.Claimed.size(), 3u);
  // The next league of the map wants a better one of the arena.
  while (profile.LeagueIndexes[arena] < data.MapProgress[1][0].UnlockedInLeague) match();
  ann.Do<FinishMapLeagueResponse>([&](auto done) { actions.FinishMapLeague(done); });
  EXPECT_EQ(profile.Progress.MapLeague, 2);
  EXPECT_EQ(profile.Progress.LeaguesFinished, 1);
  ann.Compare("after the league");

  // Another opponent costs more each time.
  coins = profile.SoftCurrency;
  for (int i = 0; i < 2; i++)
    ann.Do<GetPvpCandidateResponse>([&](auto done) { actions.GetPvpCandidate(arena, true, "", false, false, done); });
  EXPECT_EQ(profile.SoftCurrency, coins - 10 - 20);
  EXPECT_EQ(data.Utils.GetDirectCumulativeCost(*ann.Session->User, "Replace_arena").Soft, 40);

  // Live events, until they are over. Each begins on a day of its own.
  using enum Usr::Data::ActiveLiveOpsEvent::Statuses;
  auto event = [&](const char* id) -> const Usr::Data::ActiveLiveOpsEvent& {
    return *std::ranges::find(profile.LiveOpsEvents, id, &Usr::Data::ActiveLiveOpsEvent::Id);
  };
  auto isThere = [&](const char* id, auto status) {
    return std::ranges::any_of(profile.LiveOpsEvents,
                               [&](const auto& event) { return event.Id == id && event.Status == status; });
  };
  auto enter = [&](const char* id) {
    while (!isThere(id, READY)) Sleep(ann, 12);
    ann.Do([&](auto done) { actions.EnterLiveOpsEvent(id, done); });
    EXPECT_EQ(event(id).Status, ONGOING);
    EXPECT_EQ(event(id).TierToClaim(data.LiveOpsEvents[id]), -1);
  };
  enter("treasure_cave");
  auto loot = ann.Do<ClaimLiveOpsRewardResponse>([&](auto done) { actions.ClaimLiveOpsReward("treasure_cave", done); });
  EXPECT_TRUE(loot.Reward.HasReward());
  EXPECT_EQ(event("treasure_cave").Stamina, 2);
  for (const char* id : {"big_drum", "cake_run", "fox_hunt"}) enter(id);
  auto drum = [&](const char* id, Battle::MissionRecordData record) {
    ann.Do<GetPvpCandidateResponse>([&](auto done) { actions.GetEventCandidate(id, done); });
    auto start = ann.Do<StartEventMissionResponse>([&](auto done) { actions.StartEventMission(id, 0, done); });
    EXPECT_TRUE(data.Missions.Contains(start.MissionTemplate));
    return ann.Do<FinishEventMissionResponse>([&](auto done) { actions.FinishEventMission(id, record, done); });
  };
  auto hit = [](MissionRecordEventTypes type, const char* what, const char* whom, CombatSide side) {
    return Battle::MissionRecordEvent{.EventType = type, .Side = side, .Value = what, .Value2 = whom};
  };
  EXPECT_EQ(
      drum("big_drum", Won({hit(MissionRecordEventTypes::HealthDamage, "13700", "", CombatSide::Enemy)})).DamageDone,
      13700);
  EXPECT_EQ(event("big_drum").Progress, 13700);
  EXPECT_EQ(event("big_drum").Stamina, 4);
  EXPECT_EQ(
      ann.Do<ClaimLiveOpsRewardResponse>([&](auto done) { actions.ClaimLiveOpsReward("big_drum", done); }).Reward.Soft,
      50);
  EXPECT_EQ(event("big_drum").RewardTierClaimed, 0);
  auto hunt =
      drum("fox_hunt", Won({hit(MissionRecordEventTypes::UnitKilledUnit, "Archer1", "Peasant1", CombatSide::Player),
                            hit(MissionRecordEventTypes::UnitKilledUnit, "Knight1", "Peasant1", CombatSide::Player)}));
  EXPECT_EQ(hunt.HunterKills["Common"], 1);  // The knight is hunting for the tier after this one.
  EXPECT_EQ(hunt.HunterKills["Legendary"], 0);
  EXPECT_EQ(event("fox_hunt").Progress, 1);
  drum("cake_run", Won());
  EXPECT_EQ(event("cake_run").Progress, 1);
  int level = profile.Level;
  gems = profile.HardCurrency - data.LiveOpsEvents["cake_run"].SkippingCosts[1].Hard;
  auto skipped = ann.Do<SkipLiveOpsStepResponse>([&](auto done) { actions.SkipLiveOpsStep("cake_run", done); });
  EXPECT_TRUE(profile.HardCurrency == gems + skipped.Reward.Hard || profile.Level > level);
  EXPECT_EQ(event("cake_run").NextMission(data.LiveOpsEvents["cake_run"]), 2u);
  ann.Compare("after the events");
  auto place = ann.Do<GetLeaderboardResponse>(
      [&](auto done) { actions.GetEventLeaderboard("big_drum", LeaderboardTypes::LiveOps, true, done); });
  EXPECT_GT(place.PlayersPosition, 0);
  EXPECT_TRUE(place.Records.empty());

  // A clan, the biggest, which fills its chest in any week: cards that are asked for come by mail.
  auto clans = ann.Do<GetSuggestedClansResponse>([&](auto done) { actions.GetSuggestedClans(done); }).Clans;
  ASSERT_FALSE(clans.empty());
  const auto& biggest = *std::ranges::max_element(clans, {}, [](const auto& one) { return one.MemberCount; });
  EXPECT_EQ(ann.Do<JoinClanResponse>([&](auto done) { actions.JoinClan(biggest.Key, "", done); }).JoinResult, "ok");
  auto clan = ann.Do<GetClanInfoResponse>([&](auto done) { actions.GetClanInfo(profile.ClanKey, done); }).Clan;
  EXPECT_EQ(int(clan.Members.size()), biggest.MemberCount + 1);
  names.clear();
  for (const auto& member : clan.Members) EXPECT_TRUE(names.insert(member.Name).second) << member.Name;
  ann.Do([&](auto done) { actions.RequestCards("Peasant1", done); });
  int wanted = data.ClanDonations["Common"].RequestAmount;
  Sleep(ann, 9);
  auto chat = ann.Do<GetClanChatResponse>([&](auto done) { actions.GetClanChat(done); }).Messages;
  auto wish = std::ranges::find_if(chat, [&](const auto& message) {
    return message.Type == "card_request" && message.SenderKey != ann.Session->UserKey();
  });
  ASSERT_NE(wish, chat.end());
  std::string asked = wish->Payload["cardRequested"].Text();
  copies = profile.Cards.OwnedCards[asked].Count;
  if (copies > 0) ann.Do([&](auto done) { actions.DonateCards(wish->Index, done); });
  EXPECT_EQ(profile.Cards.OwnedCards[asked].Count, std::max(0, copies - 1));
  const auto& letter = *profile.Inbox.Messages.rbegin()->second;
  EXPECT_EQ(letter.MessageType, int(Usr::Data::InboxMessageTypes::ClanDonationMessage));
  EXPECT_EQ(letter.Reward->Units["Peasant1"], wanted);
  copies = profile.Cards.OwnedCards["Peasant1"].Count;
  ann.Do<DeleteInboxMessagesResponse>([&](auto done) { actions.DeleteInboxMessages({letter.Id}, done); });
  EXPECT_EQ(profile.Cards.OwnedCards["Peasant1"].Count, copies + wanted);
  ann.Compare("after a day in the clan");

  // The week ends: the event tells how it went, and the clan fills a new chest.
  while (isThere("big_drum", ONGOING)) Sleep(ann, 12);
  auto message = [&](Usr::Data::InboxMessageTypes type) {  // Packs come in between.
    auto found =
        std::ranges::find(profile.Inbox.Messages, int(type), [](const auto& one) { return one.second->MessageType; });
    return found == profile.Inbox.Messages.end() ? nullptr : found->second;
  };
  auto result = message(Usr::Data::InboxMessageTypes::EventResultMessage);
  EXPECT_TRUE(result && result->Reward->HasReward());
  while (!isThere("big_drum", READY)) Sleep(ann, 12);
  match();
  clan = ann.Do<GetClanInfoResponse>([&](auto done) { actions.GetClanInfo(profile.ClanKey, done); }).Clan;
  EXPECT_EQ(clan.ClanChest.Contributors[ann.Session->UserKey()], 1);
  Sleep(ann, 5 * 24);
  clan = ann.Do<GetClanInfoResponse>([&](auto done) { actions.GetClanInfo(profile.ClanKey, done); }).Clan;
  EXPECT_EQ(clan.ClanChest.State, ClanChestEvent::EventState::CLAIMING);
  EXPECT_TRUE(message(Usr::Data::InboxMessageTypes::ClanChestInfoMessage));
  EXPECT_TRUE(ann.Do<ClaimClanChestResponse>([&](auto done) { actions.ClaimClanChest(done); }).Reward->HasReward());
  clan = ann.Do<GetClanInfoResponse>([&](auto done) { actions.GetClanInfo(profile.ClanKey, done); }).Clan;
  EXPECT_EQ(clan.ClanChest.State, ClanChestEvent::EventState::CLOSED);
  ann.Compare("after two weeks");
}

// What events bring makes the arena worth more for a day. In the end trophies become gems.
TEST_F(SeasonTest, BoostersPassAndTrophiesBecomeGems) {
  Player ann(folder.Path / "ann", server.Url());
  ASSERT_TRUE(ann.SignIn());
  auto& profile = ann.Profile();
  std::string arena(ann.Session->User->MainArena());
  ann.Do([&](auto done) { ann.actions.ApplyCheat(true, false, done); });
  EXPECT_EQ(profile.LiveOpsBoosters.size(), 5u);
  EXPECT_EQ(WinMatch(ann, arena).Trophies, 60);
  Sleep(ann, 25);
  EXPECT_EQ(WinMatch(ann, arena).Trophies, 30);
  while (profile.Trophies[arena] < 300) WinMatch(ann, arena);

  Sleep(ann, 28 * 24);
  EXPECT_EQ(profile.Trophies[arena], 250);
  const Usr::Data::TrophyExchangeMessage* exchange = nullptr;
  for (const auto& [id, message] : profile.Inbox.Messages) {
    if (auto* found = dynamic_cast<const Usr::Data::TrophyExchangeMessage*>(message.get())) exchange = found;
  }
  ASSERT_TRUE(exchange);
  EXPECT_EQ(exchange->Trophies, 50);
  int gems = profile.HardCurrency;
  ann.Do<DeleteInboxMessagesResponse>([&](auto done) { ann.actions.DeleteInboxMessages({exchange->Id}, done); });
  EXPECT_EQ(profile.HardCurrency, gems + 5);
}

// Who can't beat somebody on the map meets another one after a while.
TEST_F(MapTest, OpponentsMoveOn) {
  Player ann(folder.Path / "ann", server.Url());
  ASSERT_TRUE(ann.SignIn());
  auto meet = [&] {
    auto found = ann.Do<GetPvpCandidateResponse>(
        [&](auto done) { ann.actions.GetPvpCandidate("Map", false, "l01_t01_pvp04", true, false, done); });
    return WriteRecord(found.Candidate.value()).Write();
  };
  std::string first = meet();
  EXPECT_EQ(meet(), first);
  Sleep(ann, 2);
  EXPECT_NE(meet(), first);
}

TEST_F(WeekTest, DailyQuestsWaitUntilTheBoardIsKnown) {
  Player ann(folder.Path / "ann", server.Url());
  ASSERT_TRUE(ann.SignIn());
  const char* first = "l00_t00_tut1001";
  ann.Do<StartMissionResponse>([&](auto done) { ann.actions.StartMission(first, true, 0, done); });
  auto record = Won();
  for (const auto& [id, unit] : ann.Session->Data->Units)
    record.Events.insert(
        record.Events.begin(),
        {.Time = 1, .EventType = MissionRecordEventTypes::UnitDeath, .Side = CombatSide::Enemy, .Value = id});
  ann.Do<FinishMissionResponse>([&](auto done) { ann.actions.FinishMission(first, true, record, done); });
  int daily = 0;
  for (const auto& quest : ann.Profile().QuestProgress.Progress) {
    if (ann.Session->Data->Quests[quest.Id].QuestType != "Daily") continue;
    daily++;
    EXPECT_EQ(quest.TaskProgress, std::vector<int>(quest.TaskProgress.size())) << quest.Id;
  }
  EXPECT_GT(daily, 0);
}
