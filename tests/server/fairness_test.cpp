/*
 * Starts a server with game clients in one test process and checks what players keep and what the
 * server turns down when clocks jump, files are damaged, worlds are updated or requests make no
 * sense. Most tests enter with a game, send requests through Ask and compare the message it
 * returns, where an empty string means that the request went through. Between requests they move
 * the clock, edit the database file next to the running server, or change `settings` and restart,
 * because a restart is what makes new settings count. Some tests need no network and drive the
 * server's classes directly with a store of their own and times that they choose.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "base/date.h"
#include "base/files.h"
#include "base/logging.h"
#include "common/experimentation.h"
#include "data/chest_records.h"
#include "engine/system/clock.h"
#include "server/clans.h"
#include "server/players.h"
#include "server/request_log.h"
#include "server_world.h"

// Modified games, wrong clocks, damaged files and updates must not harm anybody or give an advantage.

using namespace Net::Api;

namespace {

// The helpers share `settings`, `server` and `folder` with the world that they extend. A game
// entered before a Restart still belongs to the former server, so tests that restart enter again
// or build a new Game with the current address.
struct FairnessTest : ServerWorld {
  // The client makes progress only while Update is called, so the loop has to pump it until the
  // call is done. The loop has no time limit of its own.
  std::string Get(const std::string& path) {
    Engine::HttpClient http;
    auto call = http.Start({.Url = server->Url() + path});
    while (!call->IsDone) http.Update();
    return call->Body;
  }
  // Positive hours move the clock forward and negative ones back. The shifts add up, so 400 * 24
  // followed by -400 * 24 ends at the real time again. This works only while `settings.Tools` is
  // on, because otherwise the page answers with a hint about that option.
  void SkipHours(int hours) { Get("/fault?do=later&with=" + std::to_string(hours)); }

  // Sends a request and returns the message that the player sees, or an empty string if there is none.
  template <class Request>
  static std::string Ask(Game& game, Request request, std::function<void(const typename Request::Response&)> see = {}) {
    // Shared, because the response can still arrive after a message box has ended the wait.
    auto isDone = std::make_shared<bool>();
    game.Session->Queue->AcceptRequest(
        request,
        [=](const typename Request::Response& response) {
          *isDone = true;
          if (see) see(response);
        },
        false);
    // The wait ends with the response or with a message box, whichever comes first. If the box
    // wins, `see` may not have run, so variables that it fills keep their former values. Several
    // tests rely on this by presetting a value that no good answer would give.
    EXPECT_TRUE(game.Until([&] { return *isDone || !game.MessageBoxes.empty(); }));
    std::string text = game.MessageBoxes.empty() ? "" : game.MessageBoxes[0].Message;
    // Without this, the next Ask would end at once and return the old message.
    game.MessageBoxes.clear();
    return text;
  }
  // The shortest record that these tests use as a victory: one event, the death of the player on
  // the enemy's side. With tools on it wins at once. With tools off, the same record sent right
  // after the start earns nothing, as AcceptsOnlyResultsOfStartedBattles checks.
  static Battle::MissionRecordData VictoryRecord() {
    Battle::MissionRecordData record;
    record.Events = {{.Time = 60'000,
                      .Entity = 2,
                      .EventType = Battle::MissionRecordEventTypes::PlayerDeath,
                      .Side = Battle::CombatSide::Enemy}};
    return record;
  }
  // The key is computed from the record and the client's world data, so it must belong to exactly
  // the record that is sent. Calling VictoryRecord twice is fine because it builds equal records.
  // A test that alters the record has to compute the key again afterwards.
  static FinishMissionRequest WonMission(Game& game, const std::string& mission) {
    return {.LevelId = mission,
            .Record = VictoryRecord(),
            .BattleKey = Net::NetActions::MushBattle(VictoryRecord(), *game.Session->Data)};
  }
  // Edits the stored account through a second Store on the server's file. The client doesn't learn
  // of it by itself, so a test that reads the profile afterwards sends a request such as
  // RefreshRequest first.
  void Change(Game& game, const std::function<void(Server::Account&)>& change) {
    Server::Store store(settings.Data);
    Server::UpdateOtherAccount(store, game.Session->UserKey(), change);
  }
  // Restarts the server with another world document, as an update does. `change` edits the old one.
  void Update(const std::function<void(Json& world)>& change) {
    // The edited document is saved in the test's folder and `settings.World` then points there, so
    // the original stays as it is and a second Update builds on the first. The added "+" makes
    // each version differ from the one before.
    Json world = Json::Parse(IOUtils::LoadText(settings.World), "world");
    world.Set("Version", world["Version"].Text() + "+");
    change(world);
    settings.World = folder.Path / "world.json";
    IOUtils::Save(world.Write(), settings.World);
    Restart();
  }
};

const std::string Refused = "STR_WARNING_USER_CHANGED";

// Collects the errors that the server logs.
struct ErrorLog {
  // Static because the hook below is a lambda without captures, which has no object to write to.
  // Therefore two ErrorLogs can't be used at the same time, and the constructor empties what an
  // earlier test has collected.
  static inline std::vector<std::string> Lines;
  ErrorLog() {
    Lines.clear();
    Dbg::Logging::ReportError = [](std::string_view line) { Lines.emplace_back(line); };
  }
  ~ErrorLog() { Dbg::Logging::ReportError = nullptr; }
  // Counts lines that contain the text, not occurrences, so a line that contains it twice counts
  // once.
  static auto Count(std::string_view text) {
    return std::ranges::count_if(Lines, [&](const std::string& line) { return line.find(text) != line.npos; });
  }
};

}  // namespace

// Victories count even if the server's clock is corrected during the battle.
TEST_F(FairnessTest, ClockCorrectionKeepsVictories) {
  Server::Store store(folder.Path / "turns.db");
  auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(settings.World));
  // The durations are in milliseconds. A battle of 60'000 counts and one of 3'000 is too short,
  // but a negative duration can only mean that the clock was set back, so it must count as well.
  // Begin and end use separate contexts, as two requests would, so the start has to be remembered
  // outside of them.
  for (auto [lasted, counts] : {std::pair(60'000, true), {3'000, false}, {-1, true}, {-3'600'000, true}}) {
    Server::Account account;
    int64_t now = Engine::Clock::UtcMilliseconds();
    Server::RequestContext(account, *data, store, now).BeginBattle("pvp");
    EXPECT_EQ(Server::RequestContext(account, *data, store, now + lasted).EndBattle("pvp"), counts) << lasted;
  }

  auto ann = Enter("ann");
  const std::string event = "cake_run", mission = "l00_t00_tut1001";
  // The three kinds of battles below send equal records, so one key, made from the record and the
  // world data, fits the arena and the event alike.
  const std::string proof = Net::NetActions::MushBattle(VictoryRecord(), *ann->Session->Data);
  // The pattern repeats for the mission, the arena and the event: start 400 days ahead, go back,
  // finish. For the server, each battle thus ends long before it began.
  SkipHours(400 * 24);
  EXPECT_EQ(Ask(*ann, StartMissionRequest{.LevelId = mission}), "");
  SkipHours(-400 * 24);
  EXPECT_EQ(Ask(*ann, WonMission(*ann, mission)), "");
  EXPECT_TRUE(ann->Session->User->IsMissionFinished(mission));
  SkipHours(400 * 24);
  EXPECT_EQ(Ask(*ann, StartPvpMissionRequest{.Arena = "arena"}), "");
  SkipHours(-400 * 24);
  EXPECT_EQ(
      Ask(*ann,
          FinishPvpMissionRequest{.Arena = "arena", .Record = VictoryRecord(), .PvpMissionId = 1, .BattleKey = proof}),
      "");
  EXPECT_EQ(ann->Profile().Trophies["arena"], 30);
  SkipHours(400 * 24);
  // Event battles need content that a new player hasn't reached yet, so it is unlocked first.
  EXPECT_EQ(Ask(*ann, ApplyCheatRequest{.UnlockContent = true}), "");
  EXPECT_EQ(Ask(*ann, EnterLiveOpsEventRequest{.EventId = event}), "");
  EXPECT_EQ(Ask(*ann, StartEventMissionRequest{.EventId = event}), "");
  SkipHours(-400 * 24);
  FinishEventMissionRequest won{.EventId = event, .Record = VictoryRecord(), .BattleKey = proof};
  int coins = 0;
  EXPECT_EQ(Ask<FinishEventMissionRequest>(*ann, won, [&](const auto& answer) { coins = answer.Reward.Soft; }), "");
  EXPECT_GT(coins, 0);
}

TEST_F(FairnessTest, LockedDatabaseKeepsVictories) {
  const std::string mission = "l00_t00_tut1001";
  auto ann = Enter("ann");
  EXPECT_EQ(Ask(*ann, StartMissionRequest{.LevelId = mission}), "");
  {
    // The second store holds a transaction until the end of this block. The request is queued
    // directly instead of through Ask, because it must stay pending and its message box must
    // remain for the checks below.
    Server::Store other(settings.Data);
    Server::Store::Transaction transaction(other);  // Keeps the server from writing to the file.
    ann->Session->Queue->AcceptRequest(WonMission(*ann, mission), {}, false);
    // One Until can give up before the server stops waiting for the lock, so the test waits up to
    // five times for the message.
    for (int tries = 0; tries < 5 && ann->MessageBoxes.empty(); tries++)
      ann->Until([&] { return !ann->MessageBoxes.empty(); });
  }
  ASSERT_EQ(ann->MessageBoxes.size(), 1u);
  EXPECT_EQ(ann->MessageBoxes[0].Code, 503);
  // The transaction is over by now, so after the player confirms, the waiting request can succeed.
  // No restarts may be counted, which shows that the victory arrived without signing in anew.
  ann->Confirm();
  EXPECT_TRUE(ann->Until([&] { return ann->Session->User->IsMissionFinished(mission); }));
  EXPECT_EQ(ann->Restarts, 0);
}

TEST_F(FairnessTest, RejectsNewPlayersWhenDiskIsAlmostFull) {
  if (auto free = std::filesystem::space(folder.Path).available; free < 1 << 30)
    GTEST_SKIP() << "Only " << (free >> 20) << " MB are free at " << folder.Path
                 << ". With so little space, the server accepts no new players anyway.";
  settings.Strangers = "welcome";
  auto ann = Enter("ann");
  // The copy is a device that carries ann's key. Once the account is deleted below, its owner is
  // somebody whom the server doesn't know although the device has played before, unlike "cat",
  // whose folder is new.
  std::filesystem::copy(folder.Path / "ann", folder.Path / "stranger");
  // Only a server with a fixed port checks the disk space.
  settings.Port = (*server)->Port();
  server.reset();
  {
    Server::Store store(settings.Data);
    store.Delete("player", Game(folder.Path / "stranger").Session->UserKey());
  }
  // A refusal must come with code 503 and not with some other error. If there is no message at
  // all, at(0) throws and the test fails.
  auto isAccepted = [&](const char* device) {
    Game game(folder.Path / device, server->Url());
    bool isIn = game.SignIn();
    EXPECT_TRUE(isIn || game.MessageBoxes.at(0).Code == 503);
    return isIn;
  };
  Restart();
  // This first visit creates ben's account while there is enough space, so that he is a known
  // player when space seems to run out.
  EXPECT_TRUE(isAccepted("ben"));
  // With 100 GB free, the database appears to be 50 GB large. That is enough for the server to
  // turn away newcomers, while ben, who has an account, still gets in.
  auto half = std::filesystem::space(folder.Path).available / 2;
  std::filesystem::resize_file(settings.Data, half);  // This makes the file larger without using disk space.
  EXPECT_TRUE(isAccepted("ben"));
  EXPECT_FALSE(isAccepted("stranger"));
  EXPECT_FALSE(isAccepted("cat"));
  // With port 0 the disk isn't checked, so "cat" gets in although the file is still as large as
  // before.
  settings.Port = 0;
  Restart();
  EXPECT_TRUE(isAccepted("cat"));
}

TEST_F(FairnessTest, RejectsRequestsOfModifiedClients) {
  auto ann = Enter("ann");
  EXPECT_EQ(Ask(*ann, ApplyCheatRequest{.UnlockContent = true}), "");
  for (const char* event : {"wishing_well", "treasure_cave"}) {  // There are no battles in these events.
    EXPECT_EQ(Ask(*ann, EnterLiveOpsEventRequest{.EventId = event}), "");
    EXPECT_EQ(Ask(*ann, StartEventMissionRequest{.EventId = event}), Refused);
  }
  const std::string mission = "l00_t00_tut1001";
  EXPECT_EQ(Ask(*ann, StartMissionRequest{.LevelId = mission}), "");
  EXPECT_EQ(Ask(*ann, WonMission(*ann, mission)), "");
  // The mission that was just won left a reward of the kind "pve_chest" that can be doubled.
  // Nothing of the kind "shop" was received, so that request gets a message of its own instead of
  // the general refusal.
  EXPECT_EQ(Ask(*ann, DoubleRewardRequest{.DoublingType = "shop"}), "STR_MISSED_DOUBLE");
  EXPECT_EQ(Ask(*ann, DoubleRewardRequest{.DoublingType = "pve_chest"}), "");

  // Longer than the 800'000 bytes that the whole database may have at the end, so storing this
  // text even once would make the last check fail.
  const std::string longText(900'000, 'x');
  EXPECT_EQ(Ask(*ann, CreateClanRequest{.Name = "Larks", .Icon = "ClanFlag0"}), "");
  EXPECT_EQ(Ask(*ann, KickFromClanRequest{.Kick = ann->Session->UserKey(), .Reason = "ABUSIVE"}), Refused);
  EXPECT_NE(Ask(*ann, KickFromClanRequest{.Kick = "m/1/1/1", .Reason = longText}), "");
  EXPECT_NE(Ask(*ann, StartSyncPvpMissionRequest{.Arena = "moon"}), "");
  EXPECT_NE(Ask(*ann, ExternalAccountLoginRequest{.AccountType = "gamecenter", .AccountId = longText}), "");
  // Each pass replaces one field of an otherwise valid purchase with the long text. Gems must not
  // change, whatever the message is, which is why the result of Ask isn't compared.
  for (const char* name : {"orderId", "purchaseToken"}) {
    Json paid = Json::Object({{"orderId", "o1"}, {"productId", "vyx_android_2"}, {"purchaseState", 0}});
    paid.Set(name, longText);
    int gems = ann->Profile().HardCurrency;
    Ask(*ann, PurchaseRequest{.Platform = "android", .PurchaseData = paid.Write()});
    EXPECT_EQ(ann->Profile().HardCurrency, gems);
  }
  GetExperimentsRequest features{.Experiments = {"sync_pvp"}};
  // The numbers make the names distinct. Together they have about 760'000 characters, and the
  // response may contain only the one feature that exists.
  for (int i = 0; i < 400; i++) features.Experiments.push_back(std::string(1900, 'x') + std::to_string(i));
  EXPECT_EQ(
      Ask<GetExperimentsRequest>(*ann, features, [](const auto& answer) { EXPECT_EQ(answer.experiments.Size(), 1u); }),
      "");
  // The size is measured after the server is gone, because SQLite moves the content of its
  // write-ahead log into the main file when the last connection closes.
  server.reset();
  EXPECT_LT(std::filesystem::file_size(settings.Data), 800'000u);
}

// A modified game that reports too many points gets at most about twice as many as the strongest players.
TEST_F(FairnessTest, CapsEventScores) {
  using enum Battle::MissionRecordEventTypes;
  auto ann = Enter("ann");
  EXPECT_EQ(Ask(*ann, ApplyCheatRequest{.UnlockContent = true}), "");
  // Plays one battle of the event with 500 copies of the given event in its record and returns the
  // progress that the server granted. The event must be in the profile after the battle, since the
  // result of the search is used without a check.
  auto score = [&](const char* event, const Battle::MissionRecordEvent& repeated) {
    EXPECT_EQ(Ask(*ann, EnterLiveOpsEventRequest{.EventId = event}), "");
    EXPECT_EQ(Ask(*ann, StartEventMissionRequest{.EventId = event}), "");
    FinishEventMissionRequest end{.EventId = event, .Record = VictoryRecord()};
    // Both insertions go to the front, so the record ends up as the death of one enemy unit, the
    // 500 repeated events and finally the victory. The key is computed after that, because it has
    // to match the finished record.
    end.Record.Events.insert(end.Record.Events.begin(), 500, repeated);
    end.Record.Events.insert(end.Record.Events.begin(), {.EventType = UnitDeath, .Side = Battle::CombatSide::Enemy});
    end.BattleKey = Net::NetActions::MushBattle(end.Record, *ann->Session->Data);
    EXPECT_EQ(Ask(*ann, end), "");
    return std::ranges::find(ann->Profile().LiveOpsEvents, event, &Usr::Data::ActiveLiveOpsEvent::Id)->Progress;
  };
  // The record claims 500 * 999'999 damage, about 500 million, and only 266'000 count.
  EXPECT_EQ(score("big_drum", {.EventType = HealthDamage, .Side = Battle::CombatSide::Enemy, .Value = "999999"}),
            2 * 133'000);
  // Here 500 kills are reported, and the progress stops at 40 * 12 = 480.
  EXPECT_EQ(
      score("fox_hunt",
            {.EventType = UnitKilledUnit, .Side = Battle::CombatSide::Player, .Value = "Archer1", .Value2 = "Dragon1"}),
      40 * 12);
}

// The store keeps purchases until the server can verify them.
TEST_F(FairnessTest, PurchasesWaitWithoutStoreKey) {
  settings.Tools = "";
  Restart();
  auto ann = Enter("ann");
  int gems = ann->Profile().HardCurrency;
  Json paid = Json::Object({{"orderId", "o1"}, {"productId", "vyx_android_2"}, {"purchaseState", 0}});
  std::string message;
  // Refers to `ann` itself and not to the game behind it, so after the restart the same call uses
  // the new game. The order is the same both times, so the first attempt must not mark it as used
  // up.
  auto buy = [&] {
    Ask<PurchaseRequest>(*ann, {.Platform = "android", .PurchaseData = paid.Write()},
                         [&](const auto& answer) { message = answer.Message; });
  };
  buy();
  EXPECT_EQ(message, "STR_MISSED_STORE");
  EXPECT_EQ(ann->Profile().HardCurrency, gems);
  // With tools on, the server accepts the purchase that it couldn't verify before, and the 500
  // gems arrive.
  settings.Tools = "on";
  Restart();
  ann = Enter("ann");
  buy();
  EXPECT_EQ(ann->Profile().HardCurrency, gems + 500);
}

// Players get the chest's content no matter how they pay, even if the pack is no longer in their inbox. If the purchase
// is reported again, the response contains the same cards.
TEST_F(FairnessTest, PackWithChestGivesChestContent) {
  settings.Packs = folder.Path / "packs.json";
  // `terms` is pasted in front of the reward, so it must be empty or end with a comma to keep the
  // JSON valid.
  auto pack = [](const std::string& key, const std::string& terms) {
    return R"({"key": ")" + key + R"(", "expiration": -1, "chest": "clan_3", )" + terms +
           R"("reward": {"SC": 7000, "HC": 0, "Units": {}, "SummonerGear": []}})";
  };
  // This pack exists only in the file and is never posted to the inbox. It stands for an offer
  // that the player has paid for but no longer has.
  IOUtils::Save("[" + pack("late", R"("storeIds": {"android": "late"}, )") + "]", settings.Packs);
  Restart();
  auto ann = Enter("ann");
  Change(*ann, [&](Server::Account& account) {
    account.Profile.SoftCurrency = account.Profile.HardCurrency = 1000;
    // Four offers: for gems, for coins, for free and for money. The inbox's last ID becomes part
    // of each key, so that the keys differ.
    for (const char* terms :
         {R"("priceHard": 5, )", R"("priceSoft": 5, )", "", R"("storeIds": {"android": "money"}, )"}) {
      Server::PostToInbox(account, 0, Usr::Data::InboxMessageTypes::ShopOffer,
                          Json::Parse(pack("pack" + std::to_string(account.Profile.Inbox.LastId), terms)));
    }
  });
  Ask(*ann, RefreshRequest());
  // Count holds the copies beyond the first, so one is added for each owned card. If a new card
  // comes with 3 copies, Count is 2 and the sum grows by 3, which makes it comparable with the
  // numbers in a reward.
  auto countCards = [&] {
    int copies = 0;
    for (const auto& [id, card] : ann->Profile().Cards.OwnedCards) copies += card.Count + 1;
    return copies;
  };
  int packs = 0;
  // Sends a request and checks that the announced reward equals what the profile gained. The
  // number 5 allows for the price of the pack that costs coins. The reward is returned as text, so
  // that a repeated response can be compared with it as a whole.
  auto expectCards = [&](auto request) {
    int before = countCards(), coins = ann->Profile().SoftCurrency, received = 0;
    Db::Reward reward;
    using Response = typename decltype(request)::Response;
    EXPECT_EQ(Ask<decltype(request)>(*ann, request, [&](const Response& answer) { reward = answer.Reward; }), "");
    for (const auto& [id, copies] : reward.Units) received += copies;
    EXPECT_GE(received, 24);
    EXPECT_GE(reward.Soft, 7000);
    EXPECT_EQ(countCards(), before + received);
    EXPECT_GE(ann->Profile().SoftCurrency, coins + reward.Soft - 5);
    packs++;
    return WriteRecord(reward).Write();
  };
  // Buying changes the inbox, so the loop runs over a copy of the messages.
  for (const auto& [id, message] : std::map(ann->Profile().Inbox.Messages)) {
    auto offer = std::dynamic_pointer_cast<const Usr::Data::ShopOfferMessage>(message);
    if (offer && !offer->IsIAP()) expectCards(BuyOfferRequest{.OfferKey = offer->Key});
  }
  // "money" is still in the inbox and "late" is known only from the file. The product also serves
  // as the order ID, so the second report in each pass repeats an order but the two passes don't
  // share one.
  for (const char* product : {"money", "late"}) {
    Json paid = Json::Object({{"orderId", product}, {"productId", product}, {"purchaseState", 0}});
    PurchaseRequest purchase{.Platform = "android", .PurchaseData = paid.Write()};
    std::string reward = expectCards(purchase);
    int cards = countCards();
    Ask<PurchaseRequest>(*ann, purchase,
                         [&](const auto& answer) { EXPECT_EQ(WriteRecord(answer.Reward).Write(), reward); });
    EXPECT_EQ(countCards(), cards);
  }
  // Three offers from the inbox and two purchases. Without this check, the test would also pass if
  // the loop had found no offers.
  EXPECT_EQ(packs, 5);
}

// Only the scores of bots are limited.
TEST_F(FairnessTest, RealPlayersCanOutrankBots) {
  auto ann = Enter("ann");
  Change(*ann, [](Server::Account& account) { account.Profile.Trophies.Set("arena", 100'000); });
  int position = 0;
  EXPECT_EQ(Ask<GetLeaderboardRequest>(*ann, {.Arena = "arena"},
                                       [&](const auto& answer) { position = answer.PlayersPosition; }),
            "");
  EXPECT_EQ(position, 1);
}

// Players who have stopped playing stay on the leaderboard for one more season, with the trophies that they keep at the
// end of the season.
TEST_F(FairnessTest, InactivePlayersLeaveLeaderboardAfterASeason) {
  auto ann = Enter("ann"), ben = Enter("ben");
  // Returns ann's trophies on the leaderboard that `asks` receives, or -1 if she isn't on it. Who
  // asks matters: a request from ann also counts as a sign that she still plays, one from ben
  // doesn't.
  auto scoreOf = [&](Game& asks) {
    int score = -1;
    Ask<GetLeaderboardRequest>(asks, {.Arena = "arena"}, [&](const auto& answer) {
      for (const auto& record : answer.Records) {
        if (record.Id == ann->Profile().Id) score = record.Trophies;
      }
    });
    return score;
  };
  Change(*ann, [](Server::Account& account) { account.Profile.Trophies.Set("arena", 9000); });
  EXPECT_EQ(scoreOf(*ann), 9000);
  // Older servers didn't store the season.
  Server::Store(settings.Data).Write("score/arena", ann->Profile().Id, "9000");
  EXPECT_EQ(scoreOf(*ben), 9000);
  // A season lasts 28 days. At its end, 9000 trophies shrink to 4600, and this is the score shown
  // although ann herself hasn't returned.
  SkipHours(28 * 24);
  EXPECT_EQ(scoreOf(*ben), 4600);
  SkipHours(28 * 24);
  EXPECT_EQ(scoreOf(*ben), -1);
  // Her own request puts ann back on the list. Two seasons have ended by now, yet she has 4600
  // trophies, so they were reduced only once.
  EXPECT_EQ(scoreOf(*ann), 4600);
  EXPECT_EQ(scoreOf(*ben), 4600);
}

// The trophies of players who have stopped playing also count for their clan for one more season.
TEST_F(FairnessTest, InactivePlayersDontCountForTheirClan) {
  auto ann = Enter("ann"), ben = Enter("ben");
  // Ann is the only member, so the clan's total equals her trophies. The value -1 would mean that
  // the clan isn't listed, which differs from the 0 expected after two seasons.
  auto trophies = [&](Game& asks) {
    int all = -1;
    Ask<GetClansLeaderboardRequest>(asks, {}, [&](const auto& answer) {
      for (const auto& clan : answer.Records) {
        if (clan.Name == "Old times") all = clan.Trophies;
      }
    });
    return all;
  };
  Change(*ann, [](Server::Account& account) { account.Profile.Trophies.Set("arena", 9000); });
  EXPECT_EQ(Ask<CreateClanRequest>(*ann, {.Name = "Old times", .Icon = "ClanFlag0", .Password = "secret"}), "");
  EXPECT_EQ(trophies(*ben), 9000);
  SkipHours(28 * 24);
  EXPECT_EQ(trophies(*ben), 4600);
  SkipHours(28 * 24);
  EXPECT_EQ(trophies(*ben), 0);
  // Any request from ann would show that she is back; this one changes nothing else in the test.
  EXPECT_EQ(Ask<GetClanChatRequest>(*ann, {}), "");
  EXPECT_EQ(trophies(*ben), 4600);
}

TEST_F(FairnessTest, WrongClockLocksNothingForLong) {
  // The account, its events, the lock of the free coins and the clan are all created 400 days
  // ahead. After the clock returns, a single refresh has to bring their times back to within a day
  // or two of the present.
  SkipHours(400 * 24);
  auto ann = Enter("ann");
  EXPECT_EQ(Ask(*ann, BuyCoinsRequest{.Amount = 30}), "");
  EXPECT_EQ(Ask<CreateClanRequest>(*ann, {.Name = "Early birds", .Icon = "ClanFlag0", .Password = "secret"}), "");
  SkipHours(-400 * 24);
  Ask(*ann, RefreshRequest{});
  // A reference, so the checks after the second refresh see the new values.
  Usr::Data::UserProfile& player = ann->Profile();
  int64_t now = Engine::Clock::UtcMilliseconds();
  ASSERT_EQ(player.TimedLocks.size(), 1u);
  EXPECT_LE(player.TimedLocks[0].LastsUntil, now + Day);
  EXPECT_LE(player.Offers.NextCardOfferRefreshTimestamp, now + Day);
  EXPECT_FALSE(player.LiveOpsEvents.empty());
  for (const auto& event : player.LiveOpsEvents) EXPECT_LE(event.StartTime, now + Day) << event.Id;
  // The client's profile lacks the creation time, so it is read from the stored account.
  Change(*ann, [&](Server::Account& account) { EXPECT_LE(account.CreatedAt, now); });
  {
    Server::Store store(settings.Data);
    EXPECT_LE(Server::ReadClan(store, player.ClanKey)->FirstChest, now + 2 * Day);
  }

  // Three days are less than the longest cooldown, which is a week for epic cards, so the time of the next request
  // looks plausible.
  SkipHours(3 * 24);
  // The next request is allowed at three days ahead plus the cooldown. Once the clock is back, the
  // remaining wait must be at most one normal cooldown, counted from the present.
  EXPECT_EQ(Ask(*ann, RequestCardsRequest{.Card = "Peasant1"}), "");
  SkipHours(-3 * 24);
  Ask(*ann, RefreshRequest{});
  int64_t wait = ann->Session->Data->ClanDonations["Common"].CooldownHours * Hour;
  EXPECT_GT(player.NextClanCardRequestTimeStamp, now);
  EXPECT_LE(player.NextClanCardRequestTimeStamp, Engine::Clock::UtcMilliseconds() + wait);
}

TEST_F(FairnessTest, AcceptsOnlyResultsOfStartedBattles) {
  auto ann = Enter("ann");
  const std::string first = "l00_t00_tut1001", later = "l02_t01_pve01";
  // The first result comes without a start and the third repeats one that was already counted.
  // Each start is good for one result.
  EXPECT_EQ(Ask(*ann, WonMission(*ann, first)), Refused);
  EXPECT_EQ(Ask(*ann, StartMissionRequest{.LevelId = first}), "");
  EXPECT_EQ(Ask(*ann, WonMission(*ann, first)), "");
  EXPECT_EQ(Ask(*ann, WonMission(*ann, first)), Refused);
  EXPECT_EQ(Ask(*ann, DoMissionRequest{.LevelId = first, .Count = 10}), Refused);
  EXPECT_EQ(Ask(*ann, GetPvpCandidateRequest{.Arena = "moon"}), Refused);

  settings.Tools = "";  // Now battles can't be won instantly, and requests can't give gems.
  Restart();
  auto ben = Enter("ben");
  int coins = 0;
  EXPECT_EQ(Ask(*ben, StartMissionRequest{.LevelId = later}), Refused);
  EXPECT_EQ(Ask(*ben, StartMissionRequest{.LevelId = first}), "");
  // With tools off, a victory right after the start is too quick. The server answers without an
  // error but gives no coins and doesn't mark the mission as finished.
  EXPECT_EQ(
      Ask<FinishMissionRequest>(*ben, WonMission(*ben, first), [&](const auto& answer) { coins = answer.Reward.Soft; }),
      "");
  EXPECT_EQ(coins, 0);
  EXPECT_FALSE(ben->Session->User->IsMissionFinished(first));
  for (const char* tool : {"/earned?gems=100&player=", "/fault?do=later&with=9&player="})
    EXPECT_NE(Get(tool + ben->Profile().Id).find("--tools on"), std::string::npos) << tool;
  EXPECT_NE(Ask(*ben, ApplyCheatRequest{.UnlockContent = true}), "");
}

TEST_F(FairnessTest, RejectsUnownedClothesAndInvalidNames) {
  auto ann = Enter("ann");
  auto wear = [&](const char* part, const char* piece) {
    UpdateUserAvatarRequest look;
    look.SpriteOptions.Set(part, piece);
    return Ask(*ann, look);
  };
  EXPECT_EQ(wear("hair", "player_hair"), "");
  EXPECT_EQ(wear("skin_color", "cocoa"), "");
  EXPECT_EQ(wear("hair", "flame_hair"), Refused);
  EXPECT_EQ(wear("hair", "no_such_hair"), Refused);
  // The hairstyle was free before an update.
  Change(*ann, [](Server::Account& account) { account.Profile.Customization.SpriteOptions.Set("hair", "flame_hair"); });
  // Players may keep wearing what they already wear, even if they couldn't choose it today.
  EXPECT_EQ(wear("hair", "flame_hair"), "");
  EXPECT_EQ(Ask(*ann, UpdateUserAvatarRequest{.BodyId = "knight"}), "");  // Ignored, not refused.
  EXPECT_EQ(ann->Profile().Customization.BodyId, "SummonerMale");
  std::string card = ann->Profile().Cards.OwnedCards.begin()->first;
  // The same card in two slots of one team.
  EXPECT_EQ(Ask(*ann, UpdateTeamRequest{.Teams = {{{{card, 0}, {card, 1}}}}}), Refused);
  UpdateTutorialRequest lessons;
  // None of the 1000 invented lessons may be stored, and the three spellings of the real one must
  // end up as a single entry, hence the size of 1.
  for (int i = 0; i < 1000; i++) lessons.Tutorial.Set("lesson" + std::to_string(i), true);
  for (const char* written : {"Lightning", "LIGHTNING", "LightninG"}) lessons.Tutorial.Set(written, true);
  EXPECT_EQ(Ask(*ann, lessons), "");
  EXPECT_EQ(ann->Profile().Tutorial.Size(), 1u);

  std::string result;
  auto createClan = [&](const char* name, const char* description, const char* flag) {
    // Cleared because a refused request brings no response, and the result of the previous attempt
    // would remain.
    result.clear();
    return Ask<CreateClanRequest>(*ann, {.Name = name, .Icon = flag, .Description = description},
                                  [&](const auto& answer) { result = answer.CreateResult; });
  };
  createClan("<size=200>Big", "", "ClanFlag0");
  EXPECT_EQ(result, "invalidClanName");
  createClan("Big", "Two\nlines", "ClanFlag0");
  EXPECT_EQ(result, "invalidClanDescription");
  EXPECT_EQ(createClan("Big", "", "ClanFlag99"), Refused);
  Ask<UpdateUserAvatarRequest>(*ann, {.UserNick = "<b>Ann"}, [&](const auto& answer) { result = answer.UserNick; });
  EXPECT_EQ(result, "STR_WRONG_NICKNAME");
}

TEST_F(FairnessTest, ExternalLoginRequiresValidToken) {
  auto ann = Enter("ann"), thief = Enter("thief");
  EXPECT_EQ(Ask(*ann, FacebookLoginRequest{.AccountId = "f1", .AccessToken = "right"}), "");
  // The general login request carries no token, so it must be refused for this kind of account
  // whatever it says about overwriting.
  for (const char* overwrite : {"", "False", "True"})
    EXPECT_EQ(
        Ask(*thief, ExternalAccountLoginRequest{.AccountType = "facebook", .AccountId = "f1", .Overwrite = overwrite}),
        Refused);
  EXPECT_EQ(Ask(*ann, FacebookLoginRequest{.AccountId = "f1", .AccessToken = "of a new phone"}), "");
  std::string key;
  auto note = [&](const ExternalAccountLoginResponse& answer) { key = answer.UseKey; };
  auto phone = Enter("phone");
  // Each pass first checks that the one before it revealed no key. So the former token "right" and
  // the invented one fail, and the last pass succeeds because ann has used that token most
  // recently.
  for (const char* token : {"right", "guessed", "of a new phone"}) {
    EXPECT_EQ(key, "");
    Ask<FacebookLoginRequest>(*phone, {.AccountId = "f1", .AccessToken = token, .Overwrite = "False"}, note);
  }
  EXPECT_EQ(key, ann->Session->UserKey());

  // The server can't verify the IDs of other services, so knowing an ID must not give access.
  ExternalAccountLoginRequest google{.AccountType = "googleplaygames", .AccountId = "g1"};
  EXPECT_EQ(Ask(*ann, google), "");
  settings.Tools = "";
  Restart();
  ann = Enter("ann"), thief = Enter("thief");
  google.Overwrite = "False";
  // The server must answer with a message only. A response would reach the callback and fail the
  // test.
  EXPECT_EQ(Ask<ExternalAccountLoginRequest>(*thief, google, [](const auto&) { ADD_FAILURE(); }), "STR_MISSED_ACCOUNT");
}

// A mistake in an SQL statement, here in a trigger, must neither stop the server nor look like the player's fault.
TEST_F(FairnessTest, InvalidStatementFailsOnlyItsAction) {
  auto ann = Enter("ann");
  EXPECT_EQ(Ask(*ann, ApplyCheatRequest{.UnlockContent = true}), "");
  // The condition limits the trigger to clans, so creating one fails while the statement runs, but
  // players can still be saved.
  Server::Store(settings.Data)
      .Query("CREATE TRIGGER mistake BEFORE INSERT ON things WHEN NEW.kind = 'clan' BEGIN SELECT json('{'); END");
  ErrorLog log;
  int gems = ann->Profile().HardCurrency;
  // The refresh after each failure shows that the server goes on working and that the failed
  // action leaves nothing open.
  for (int i = 0; i < 5; i++) {
    EXPECT_EQ(Ask(*ann, CreateClanRequest{.Name = "Larks", .Icon = "ClanFlag0"}), "STR_SERVER_INTERNAL_ERROR");
    EXPECT_EQ(Ask(*ann, RefreshRequest{}), "");
  }
  // The price of the clan must be undone together with the clan. The missing ".broken" file shows
  // that the server didn't mistake the faulty statement for a damaged database.
  EXPECT_EQ(ann->Profile().HardCurrency, gems);
  EXPECT_FALSE(std::filesystem::exists(settings.Data + ".broken"));
  auto count = log.Count("create_clan: Database error: malformed JSON (INSERT INTO things");
  EXPECT_TRUE(count >= 1 && count <= 3) << count;  // Logged once an hour, and then with the number of repetitions.
  EXPECT_EQ(log.Count("Larks"), 0);
}

TEST_F(FairnessTest, RequestsCantFillTheLogOrRevealSecrets) {
  Server::Store store(folder.Path / "log.db");
  auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(settings.World));
  Server::Account account = Server::NewAccount(*data, store, Day);
  Server::RequestContext context(account, *data, store, Day);
  context.HasTools = true;
  Server::ActionHandlers handlers;
  // Hands the action to the handlers without a network and returns the status from the details of
  // the response.
  auto send = [&](const std::string& action) {
    Json request = Json::Parse(action, "action");
    request.Set("id", 1);
    return handlers.HandleAction(context, request)["detail"]["status"].Text();
  };
  ErrorLog log;
  // The word is hidden in a different place each time, such as the type, an ID, a field name or
  // JSON within JSON, because each place leads to a different error message.
  for (const char* action : {
           R"({"type": "secret"})",
           R"({"type": "claim_quest_reward", "questId": "a \"secret\" quest"})",
           R"({"type": "update_tutorial", "tutorial": {"secret": "perhaps"}})",
           R"({"type": "purchase", "purchaseData": "{\"orderId\": \"secret\", \"purchaseState\": \"secret\"}"})",
           R"({"type": "facebook_login", "accountId": "secret"})",
           R"({"type": "send_clan_chat_message", "text": "two\nsecrets"})",
       })
    EXPECT_EQ(send(action), "ERROR") << action;
  // At least one line for each action, so the next check can't pass just because nothing was
  // logged.
  EXPECT_GE(log.Lines.size(), 6u);
  EXPECT_EQ(log.Count("secret"), 0) << testing::PrintToString(log.Lines);

  auto useSlot = [&](int slot) {
    send(R"({"type": "update_team", "teams": [[{"id": "Peasant1", "slot": )" + std::to_string(slot) + "}]]}");
  };
  useSlot(77);
  EXPECT_EQ(log.Count("update_team: Invalid/A team has no slot 77"), 1);
  EXPECT_EQ(log.Count("Teams: [[[Peasant1, 77]]]"), 1) << testing::PrintToString(log.Lines);
  // A thousand different slots give a thousand different messages, which can't be merged as
  // repetitions. The log must still stay below 250 lines, including those from above.
  for (int slot = 1000; slot < 2000; slot++) useSlot(slot);
  EXPECT_LT(log.Lines.size(), 250u);
}

TEST(RequestLog, ReportsHowOftenErrorsWereRepeated) {
  ErrorLog log;
  // The manual clock must be set before the first error, because the hour is measured from then
  // on. It is switched back below for the tests that follow in the same process.
  Engine::Clock::UseManualTime(1000 * Hour);
  for (int i = 0; i < 3; i++) Server::LogServerError("The cake is burnt");
  Server::LogServerError("The oven is cold");
  // The hour isn't over yet, so this call must add nothing.
  Server::LogRepetitions();
  EXPECT_EQ(log.Count("The cake is burnt"), 1);
  Engine::Clock::Advance(3600);
  Server::LogRepetitions();
  Engine::Clock::UseSystemTime();
  EXPECT_EQ(log.Count("Occurred 3 times within an hour: The cake is burnt"), 1) << testing::PrintToString(log.Lines);
  // An error that happened once gets no second line about repetitions.
  EXPECT_EQ(log.Count("The oven is cold"), 1);
}

// One wrong character in a stored account must not lock the player out.
TEST_F(FairnessTest, DamagedAccountIsQuarantined) {
  auto before = Enter("ann");
  std::string key = before->Session->UserKey();
  int lastRead = before->Profile().Inbox.LastId;  // The device remembers this number.
  SkipHours(1);
  {
    Server::Store store(settings.Data);
    std::string text = *store.Read("player", key);
    // Turning the first colon into a semicolon makes the text invalid JSON while its length and
    // everything else stay the same.
    store.Write("player", key, text.replace(text.find(':'), 1, ";"));
  }
  auto ann = Enter("ann");
  EXPECT_EQ(ann->Profile().Inbox.Messages.size(), 2u);  // A welcome, and the reason for starting over.
  EXPECT_GT(ann->Profile().Inbox.Messages.begin()->first, lastRead);
  // The unreadable text is kept under another kind instead of being discarded.
  EXPECT_TRUE(Server::Store(settings.Data).Read("damaged player", key));

  const CreateClanRequest clan{.Name = "Larks", .Icon = "ClanFlag0"};
  EXPECT_EQ(Ask(*ann, ApplyCheatRequest{.UnlockContent = true}), "");
  EXPECT_EQ(Ask(*ann, clan), "");
  // An opening brace alone can't be parsed. The next request has to drop the player's clan instead
  // of failing.
  Server::Store(settings.Data).Write("clan", ann->Profile().ClanKey, "{");
  EXPECT_EQ(Ask(*ann, RefreshRequest{}), "");
  EXPECT_EQ(ann->Profile().ClanKey, "");
  EXPECT_EQ(Ask(*ann, clan), "");  // The name of the damaged clan is free again.
  EXPECT_NE(ann->Profile().ClanKey, "");
}

// If a page of the file can't be read, only the records on that page are lost.
TEST_F(FairnessTest, DamagedPageLosesOnlyItsOwnRecords) {
  {
    Server::Store store(folder.Path / "pages.db");
    Server::Store::Transaction transaction(store);
    // About 1 MB of text, which fills roughly 250 pages of 4096 bytes, so the page destroyed below
    // lies well within the records.
    for (int i = 0; i < 2000; i++) store.Write("thing", std::to_string(10'000 + i), std::string(500, 'x'));
    transaction.Commit();
  }
  std::fstream file(folder.Path / "pages.db", std::ios::in | std::ios::out | std::ios::binary);
  file.seekp(100 * 4096);
  file << std::string(4096, '?');
  file.close();
  Server::Store store(folder.Path / "pages.db");
  // Whether damage is noticed here depends on which pages the query reads. Recover must leave a
  // store that can be read and written at once, without opening it again.
  try {
    store.Keys("thing");
  } catch (const Server::Store::Damage&) {
    store.Recover();
  }
  // A page holds about eight of these records, so a loss of fewer than 100 leaves ample room.
  EXPECT_GT(store.Keys("thing").size(), 1900u);
  EXPECT_TRUE(std::filesystem::exists(folder.Path / "pages.db.broken"));
  store.Write("thing", "new", "one");
}

// The server must start no matter which part of its file is damaged, and recognise all players whose own pages are
// intact.
TEST_F(FairnessTest, ServerStartsWithAnyDamagedPage) {
  settings.Strangers = "welcome";
  for (int i = 0; i < 8; i++) Enter(("p" + std::to_string(i)).c_str());
  server.reset();
  const std::string intact = IOUtils::LoadText(settings.Data);
  // The last page damaged below is number 9 and ends at 10 * 4096, so the file must be longer than
  // that.
  ASSERT_GT(intact.size(), 12u * 4096);
  // Writes the intact file with `length` bytes replaced by question marks, starts the server on it
  // and counts the players who didn't have to start over. The old write-ahead log is removed
  // first, since SQLite could otherwise replay pages from it over the damaged ones.
  auto countKnownPlayers = [&](size_t at, size_t length) {
    std::filesystem::remove(settings.Data + "-wal");
    IOUtils::Save(std::string(intact).replace(at, length, length, '?'), settings.Data);
    Restart();
    int found = 0;
    for (int i = 0; i < 8; i++) {
      // Each sign-in uses a copy of the device, because a player who starts over would change the
      // files and spoil the following passes.
      std::filesystem::path device = folder.Path / ("p" + std::to_string(i)), copy = folder.Path / "copy";
      std::filesystem::remove_all(copy);
      std::filesystem::copy(device, copy);
      Game game(copy, server->Url());
      EXPECT_TRUE(game.SignIn());
      found += game.Profile().Inbox.Messages.size() == 1;  // Only a welcome, so the player didn't start over.
    }
    server.reset();
    return found;
  };
  // SQLite's file header takes up the first 100 bytes, so these positions hit several of its
  // fields and, with 100, the start of the first page's own content. No player's data is there, so
  // all eight must be recognised.
  for (size_t at : {0, 16, 28, 40, 52, 56, 100}) EXPECT_EQ(countKnownPlayers(at, 8), 8) << "from byte " << at;
  // Other pages can hold accounts, so there it is enough that two players are recognised. Page 0
  // holds none of them.
  for (size_t page : {0, 1, 2, 5, 9}) EXPECT_GE(countKnownPlayers(page * 4096, 4096), page == 0 ? 8 : 2) << page;
}

TEST_F(FairnessTest, UpdateKeepsBattlesPurchasesAndMessages) {
  // The first update adds a card and a chest, which the second one removes.
  const std::string mission = "l00_t00_tut1001", gift = "Guest1", chest = "guest_1";
  const std::pair<const char*, std::string> guests[] = {{"Minions", gift}, {"ChestDefs", chest}};
  Update([&](Json& world) {
    for (const auto& [table, id] : guests) {
      // The first entry of the table serves as the pattern for the guest, so it has all the fields
      // that the server expects. Only its ID is changed, whose field has a different name in each
      // table.
      Json more(world[table]), guest(JsonView(more).begin().operator*().value);
      guest.Set(table == std::string("Minions") ? "Id" : "ChestId", id);
      more.Set(id, std::move(guest));
      world.Set(table, std::move(more));
    }
  });
  Battle::MissionRecordData record = VictoryRecord();
  auto ann = Enter("ann");
  // The version before the guests are removed. It is used below to act like a client that hasn't
  // noticed the second update.
  std::string before = ann->Session->Data->Version;
  Change(*ann, [&](Server::Account& account) {
    account.Profile.ChestSlots = {{.SlotId = 2, .ChestId = chest}};
    Db::Reward present{.Soft = 7};
    present.Units.Set(gift, 3);
    Server::PostToInbox(account, 0, Usr::Data::InboxMessageTypes::PlainText, Json::Object({{"text", "for you"}}),
                        present);
  });
  EXPECT_EQ(Ask(*ann, StartMissionRequest{.LevelId = mission}), "");

  Update([&](Json& world) {
    world.Set("StorePackages", Json::Object());
    for (const auto& [table, id] : guests) {
      Json left(world[table]);
      left.Remove(id);
      world.Set(table, std::move(left));
    }
  });
  // Uses the same device as ann, whose game is kept because its data still belong to the old
  // version.
  Game late(folder.Path / "ann", server->Url());
  ASSERT_TRUE(late.SignIn());
  Usr::Data::UserProfile& player = late.Profile();
  EXPECT_TRUE(player.ChestSlots.empty());
  EXPECT_FALSE(player.Cards.OwnedCards.Contains(gift));
  std::vector<int> messages;
  for (const auto& [id, message] : player.Inbox.Messages) messages.push_back(id);
  int coins = player.SoftCurrency;
  // Deleting messages also hands out their rewards. The three copies of the removed card can't be
  // given any more, but the 7 coins must arrive.
  EXPECT_EQ(Ask(late, DeleteInboxMessagesRequest{.deleteIds = messages}), "");
  EXPECT_GE(player.SoftCurrency, coins + 7);

  late.Session->WorldVersion = before;  // Like a game that hasn't restarted yet.
  // The battle began before the update, so the key is made with the old world data and must still
  // be accepted. A new battle with the old version is refused below.
  FinishMissionRequest won{
      .LevelId = mission, .Record = record, .BattleKey = Net::NetActions::MushBattle(record, *ann->Session->Data)};
  EXPECT_EQ(Ask(late, won), "");
  EXPECT_TRUE(late.Session->User->IsMissionFinished(mission));
  late.Session->WorldVersion = before;
  EXPECT_EQ(Ask(late, StartSyncPvpMissionRequest{.Arena = "arena"}), "STR_WARNING_VERSION_CHANGED");
  Json paid = Json::Object({{"orderId", "o1"}, {"productId", "vyx_android_2"}, {"purchaseState", 0}});
  int gems = player.HardCurrency;
  // The product is missing from the emptied store list, but a player who has paid must still get
  // the 500 gems.
  Ask(late, PurchaseRequest{.Platform = "android", .PurchaseData = paid.Write()});
  EXPECT_EQ(player.HardCurrency, gems + 500);
}

// A faulty world document removes levels, leagues and a card. With the next version, the player must get everything
// back.
TEST_F(FairnessTest, PlayerIsRestoredAfterFaultyDatabaseVersion) {
  const std::string card = "Grandpa1", taken = "Peasant1";
  Json world = Json::Parse(IOUtils::LoadText(settings.World), "world");
  auto whole = Db::JSONDataFactory().Create(world.Write());
  world.Set("Version", "less");
  // Copies the first `count` entries, which shortens a table of levels to that many levels.
  auto first = [](JsonView list, size_t count) {
    Json some = Json::List();
    for (size_t i = 0; i < count; i++) some.Add(Json(list[i]));
    return some;
  };
  Json grown(world["UnitStatsProgression"]), cards(world["Minions"]), out(cards[taken]), leagues = Json::List();
  for (const char* list : {"CommonDamage", "CommonHP", "CommonSC", "CommonCopies", "CommonEvo", "CommonXp"})
    grown.Set(list, first(grown[list], 4));
  // The card stays in the document but no longer takes part in the game.
  out.Set("InTheGame", false);
  cards.Set(taken, std::move(out));
  for (auto [none, league] : world["Leagues"]) {
    if (league["League"].Text() <= "2") leagues.Add(Json(league));
  }
  world.Set("UserProgression", first(world["UserProgression"], 5));
  world.Set("UnitStatsProgression", std::move(grown));
  world.Set("Minions", std::move(cards));
  world.Set("Leagues", std::move(leagues));
  auto less = Db::JSONDataFactory().Create(world.Write());

  Server::Store store(folder.Path / "turns.db");
  Server::Account account = Server::NewAccount(*whole, store, Day), other = Server::NewAccount(*less, store, Day);
  auto& player = account.Profile;
  // These values exceed what the reduced world allows: level 12 against 5, card level 9 against 4
  // and league 4 against 1. The surplus has to be set aside and later restored.
  player.Level = 12;
  player.Cards.OwnedCards.Find(card)->Level = 9;
  player.Cards.OwnedCards.Find(card)->Count = 20;
  int copies = player.Cards.OwnedCards[taken].Count;
  player.Trophies.Set("arena", 800);
  player.LeagueIndexes.Set("arena", 4);

  // The account hasn't been refreshed with the reduced world yet, so the limits have to be applied
  // while the public view is made.
  Server::RequestContext viewer(other, *less, store, Day);
  Usr::Data::UserInfo seen = PublicInfo(viewer, account);  // What others see before the player has come back.
  EXPECT_EQ(seen.LastKnownLevel, 5);
  for (const auto& unit : seen.Units) EXPECT_LE(unit.Level, 4) << unit.Id;

  for (int update = 0; update < 3; update++) {
    // Writing and reading the account shows that what was set aside survives storage. `player`
    // stays valid because the account is assigned to and not replaced.
    account = ReadRecord<Server::Account>(WriteRecord(account));
    Server::RequestContext context(account, *less, store, Day);
    context.Refresh();
    EXPECT_EQ(player.Level, 5);
    EXPECT_EQ(player.Cards.OwnedCards[card].Level, 4);
    EXPECT_EQ(player.LeagueIndexes["arena"], 1);
    EXPECT_FALSE(player.Cards.OwnedCards.Contains(taken));
    EXPECT_FALSE(player.Cards.IsCardInParty(taken, 0));
    // Rewards that arrive in the reduced world must not lift the player above its limits, but they
    // must not be lost either.
    Db::Reward present{.Experience = 10'000};
    present.Units.Set(taken, 3);
    present.LeveledCards = {{.Id = card, .Count = 1, .Level = 10}};
    context.GiveReward(present);
    EXPECT_EQ(player.Level, 5);
    EXPECT_EQ(player.Cards.OwnedCards[card].Level, 4);
    EXPECT_EQ(player.Cards.OwnedCards[card].MaxLevel(), 4);

    Server::RequestContext(account, *whole, store, Day).Refresh();
    EXPECT_EQ(player.Level, 12);
    // The gift of a level 10 card raises the restored level from 9 to 10. Each pass adds one copy
    // to the 20, which makes 21, 22 and 23, and three copies of the removed card, so 9 in the end.
    // Cards must neither vanish nor double when the worlds alternate.
    EXPECT_EQ(player.Cards.OwnedCards[card].Level, 10);
    EXPECT_EQ(player.Cards.OwnedCards[card].Count, 21 + update);
    EXPECT_EQ(player.LeagueIndexes["arena"], 4);
    EXPECT_EQ(player.Cards.OwnedCards[taken].Count, copies + 3 * (update + 1));
    EXPECT_TRUE(player.Cards.IsCardInParty(taken, 0));
  }
  EXPECT_TRUE(account.StashedCards.Empty());
}

// Free items can be claimed again every day. Earned gems and donated cards that haven't been claimed are sent to the
// inbox.
TEST_F(FairnessTest, UnclaimedRewardsArriveByMessage) {
  auto ann = Enter("ann");
  EXPECT_EQ(Get("/earned?gems=30&player=" + ann->Profile().Id), "30");
  int earned = 0;
  // This only reports the gems. They stay unclaimed, which the message further down depends on.
  EXPECT_EQ(Ask<OfferWallSyncRequest>(*ann, {}, [&](const auto& answer) { earned = answer.Amount; }), "");
  EXPECT_EQ(earned, 30);
  GetExperimentsRequest avatarFeature{.Experiments = {std::string(Experimentation::ChooseAvatar)}};
  auto mustChooseAvatar = [&](Game& game) {
    bool isAsked = false;
    Ask<GetExperimentsRequest>(game, avatarFeature,
                               [&](const auto& answer) { isAsked = answer.experiments[avatarFeature.Experiments[0]]; });
    return isAsked;
  };
  EXPECT_TRUE(mustChooseAvatar(*ann));
  EXPECT_EQ(Ask(*ann, UpdateUserAvatarRequest{.BodyId = "SummonerMale"}), "");
  EXPECT_FALSE(mustChooseAvatar(*ann));
  const std::string card = ann->Profile().Offers.CardOffers[0].PrototypeId;
  EXPECT_EQ(Ask(*ann, BuyCardsOfferRequest{.PrototypeId = card}), "");
  EXPECT_EQ(ann->Profile().TimedLocks.size(), 1u);
  // The free card is locked until the offers change at the latest, so the lock can't outlast the
  // day's offer.
  EXPECT_LE(ann->Profile().TimedLocks[0].LastsUntil, ann->Profile().Offers.NextCardOfferRefreshTimestamp);

  auto again = Enter("ann");  // The game was closed before the gems were claimed.
  // The messages are ordered by ID, so the last one is the newest.
  auto message = again->Profile().Inbox.Messages.rbegin()->second;
  ASSERT_TRUE(message->Reward);
  EXPECT_EQ(message->Reward->Hard, 30);

  auto ben = Enter("ben");
  bool isDone = false;
  again->Session->Actions.Clans->CreateClan("Givers", "", "ClanFlag0", "secret", [&](const auto&) { isDone = true; });
  // The exchange resets the flag when it is seen, so the next action can wait for the same
  // variable.
  ASSERT_TRUE(again->Until([&] { return std::exchange(isDone, false); }));
  ben->Session->Actions.Clans->JoinClan(again->Profile().ClanKey, "secret", [&](const auto&) { isDone = true; });
  ASSERT_TRUE(ben->Until([&] { return std::exchange(isDone, false); }));
  EXPECT_EQ(Ask(*ben, RequestCardsRequest{.Card = "Peasant1"}), "");
  int requestIndex = -1;
  // Ben's request is the latest message in the clan's chat, and its index tells the server which
  // request the donation is for.
  Ask<GetClanChatRequest>(*again, {}, [&](const auto& answer) { requestIndex = answer.Messages.back().Index; });
  EXPECT_EQ(Ask(*again, DonateCardsRequest{.MessageIndex = requestIndex}), "");
  size_t messages = ben->Profile().Inbox.Messages.size();
  // When the cooldown is over, the request ends, and the cards that ben hasn't collected are sent
  // to him by message.
  SkipHours(ben->Session->Data->ClanDonations["Common"].CooldownHours);
  EXPECT_EQ(Ask(*ben, RefreshRequest{}), "");
  EXPECT_GT(ben->Profile().Inbox.Messages.size(), messages);
  EXPECT_TRUE(std::ranges::any_of(ben->Profile().Inbox.Messages, [](const auto& entry) {
    return entry.second->Reward && entry.second->Reward->Units.Contains("Peasant1");
  }));
}

// Each event has its own weekday. A new event must not repeat any of the others, no matter where it is in the list.
TEST_F(FairnessTest, UpdateDoesntRepeatEvents) {
  Json world = Json::Parse(IOUtils::LoadText(settings.World), "world");
  auto before = Db::JSONDataFactory().Create(world.Write());
  Json events(world["LiveOpsEvents"]), fresh(JsonView(events).begin().operator*().value);
  // The new event is a copy of the first one under another ID. Merging the old events after it
  // puts it at the front, so all others move one place further.
  Json more = Json::Object({{"a_new_one", fresh}});
  more.Merge(events);
  world.Set("LiveOpsEvents", std::move(more));
  world.Set("Version", "next");
  auto after = Db::JSONDataFactory().Create(world.Write());
  Server::Store store(folder.Path / "turns.db");
  // The update comes on each of seven consecutive days in turn, so it meets every weekday. Each
  // pass starts with an empty account.
  for (int update = 7; update < 14; update++) {
    Server::Account account;
    std::map<std::string, int64_t> began;
    int begun = 0;
    for (int quarter = 0; quarter < 28 * 4; quarter++) {
      int64_t now = 20'000 * Day + quarter * Day / 4;
      // Four refreshes a day for 28 days. With `update` at 7, the first 28 of the 112 steps use
      // the old world and the others the new one.
      Server::RequestContext(account, quarter < update * 4 ? *before : *after, store, now).Refresh();
      for (const auto& event : account.Profile.LiveOpsEvents) {
        // Yields the previous start of this event, or 0 when it is seen for the first time, and
        // remembers the current one. An event may begin again only if at least seven days lie
        // between the starts.
        int64_t last = std::exchange(began[event.Id], event.StartTime);
        begun += last != event.StartTime;
        EXPECT_TRUE(last == 0 || last == event.StartTime || event.StartTime - last >= 7 * Day) << event.Id << update;
      }
    }
    // At least three weeks of seven events must have begun, so the test can't pass just because
    // hardly any event took place.
    EXPECT_GE(begun, 7 * 3) << update;
  }
}
