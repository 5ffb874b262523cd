/*
 * Tests how a session applies server data to the profile, stores the player's keys, repeats
 * requests, builds battle addresses and runs its boot steps. The profile tests feed JSON to the
 * updater directly and compare one string that collects the events in the order they were raised.
 * The connection test uses a local stub server and counts its requests. The remaining tests call a
 * function or class on its own, without a Game.
 */
#include <gtest/gtest.h>

#include "../stub_server.h"
#include "engine/system/clock.h"
#include "game.h"
#include "net/account_actions.h"
#include "net/battle_address.h"
#include "net/local_server.h"

namespace {

struct SessionTest : testing::Test, Folder, Game {
  std::string raisedEvents;

  // Sets up world data and an empty profile as if sign-in had delivered them. There is no User
  // yet; Listen creates it.
  SessionTest() : Game(Path) {
    Session->Data = Db::JSONDataFactory().Create(IOUtils::LoadText(SOURCE_DIR "/tests/data/world.json"));
    Session->UserProfile = std::make_unique<Usr::Data::UserProfile>();
    Session->UserUpdater = std::make_unique<Net::UserUpdater>(*Session);
  }
  // Events belong to the User, so updates before this call change the profile silently. Each
  // handler appends a short mark, such as "+1 " for one added unit or "u1^ " for a level gained.
  void Listen() {
    Session->User = std::make_unique<Usr::User>(*Session->UserProfile, *Session->Data);
    auto& events = Session->User->Events;
    events.OnCurrencyChanged.Add([this] { raisedEvents += "coins "; });
    events.OnUnitsAdded.Add([this](const auto& ids) { raisedEvents += "+" + std::to_string(ids.size()) + " "; });
    events.OnUnitLeveledUp.Add([this](const std::string& id) { raisedEvents += id + "^ "; });
    events.OnLeveledUp.Add([this](int level) { raisedEvents += "level" + std::to_string(level) + " "; });
    events.OnXpChanged.Add([this](int xp) { raisedEvents += "xp" + std::to_string(xp) + " "; });
    // Trophies are updated before the clan, so ClanKey still has its old value here.
    events.OnTrophiesChanged.Add([this] {
      // The "!" would reveal that the clan key was already set when the event was raised.
      raisedEvents +=
          "trophies" + std::to_string(Profile().Trophies["arena"]) + (Profile().ClanKey.empty() ? " " : "! ");
    });
  }
  void Update(const char* profile, const char* match = "null") {
    // Clearing first means that the string describes this update alone.
    raisedEvents.clear();
    Session->UserUpdater->UpdateFrom(Json::Parse(profile), Json::Parse(match));
  }
};

}  // namespace

TEST_F(SessionTest, ResponsesUpdateProfileAndRaiseEventsInOrder) {
  const char* before =
      R"({"info":{"level":3,"xp":5},"units":{"teamIndex":0,"all":[{"typeId":"u1","count":2,"level":1,"perks":[]}],"teams":[[],[]]}})";
  Update(before);
  EXPECT_EQ(raisedEvents, "");
  // The server sent two teams; the profile fills them up to three.
  EXPECT_EQ(Profile().Cards.Teams.size(), 3u);
  Listen();
  Update(
      R"({"tutorialparts":{"tutorialParts":{"firstMission_V2":true}},"info":{"level":5,"xp":7},
             "units":{"teamIndex":0,"all":[{"typeId":"u1","count":3,"level":2,"perks":[]}],"teams":[]},
             "property":{"hard":1,"soft":2,"consumedAds":0,"adWatchesAvailable":0,"promoCodes":[],"unlockedSummonerGear":[]},"unheard_of":{}})",
      R"({"trophies":{"arena":9},"leagueIndexes":{},"highestLeagueIndexes":{},"clanKey":"c","nextRequestDonateTimestamp":0,"dailyDonateTimestamp":0,"donatesDone":{}})");
  // The level jumps from 3 to 5 but raises one event with the final value. One unit has a higher
  // count, hence "+1". The unknown section at the end of the profile is ignored.
  EXPECT_EQ(raisedEvents, "coins +1 u1^ level5 xp7 trophies9 ");
  EXPECT_EQ(Profile().ClanKey, "c");
  EXPECT_TRUE(Profile().Tutorial["FirstMission_V2"]);
  EXPECT_EQ(Profile().Cards.OwnedCards["u1"].Attack(), 9);

  // The error names the broken section, and the profile doesn't change.
  try {
    // The section lacks its other members, so reading it fails. The currency must keep the earlier
    // 1 and not take the 7.
    Update(R"({"property":{"hard":7}})");
    ADD_FAILURE();
  } catch (const JsonError& error) {
    EXPECT_TRUE(std::string(error.what()).starts_with("property: ")) << error.what();
  }
  EXPECT_EQ(Profile().HardCurrency, 1);
}

// After an update, the server has a new card. The player wins it before the game has restarted.
TEST_F(SessionTest, UnknownCardsAreSkipped) {
  Listen();
  Update(R"({"units":{"teamIndex":0,
                      "all":[{"typeId":"new","count":1,"level":1,"perks":[]},{"typeId":"u1","count":1,"level":1,"perks":[]}],
                      "teams":[[{"Slot":0,"Id":"new"},{"Slot":1,"Id":"u1"}]]}})");
  // Two cards arrive, but only u1 exists in the world data, so one is announced and owned. In the
  // team, the slot of the unknown card counts as empty.
  EXPECT_EQ(raisedEvents, "+1 ");
  EXPECT_EQ(Profile().Cards.OwnedCards.Size(), 1u);
  EXPECT_EQ(std::ranges::count(Session->User->CurrentTeam(), nullptr), 7);
}

TEST_F(SessionTest, SomeActionsApplyImmediately) {
  Update(
      R"({"property":{"hard":1,"soft":20,"consumedAds":0,"adWatchesAvailable":0,"promoCodes":[],"unlockedSummonerGear":[]},
             "info":{"level":1,"xp":0},"units":{"teamIndex":0,"all":[{"typeId":"u1","count":10,"level":1,"perks":[]}],"teams":[]}})");
  Listen();
  int gained = 0;
  // No server answers in this test. Updating the queue alone must call the handler and change the
  // profile: the upgrade uses 2 of 10 cards and 5 of 20 coins.
  Session->Queue->AcceptRequest(
      Net::LevelUpAction{.UnitId = "u1"}, [&](const auto& answer) { gained = answer.XpGained; }, false);
  Session->Queue->Update();
  EXPECT_EQ(gained, 12);
  EXPECT_EQ(Profile().Cards.OwnedCards["u1"].Level, 2);
  EXPECT_EQ(Profile().Cards.OwnedCards["u1"].Count, 8);
  EXPECT_EQ(Profile().SoftCurrency, 15);
}

TEST_F(SessionTest, PersistsUserKeys) {
  EXPECT_EQ(Session->UserKey(), "new");
  EXPECT_EQ(Session->SessionKey(), "");
  Session->ChangeUser("k2", "s2", 40);
  EXPECT_EQ(Restarts, 1);
  // Restart only counts in a simulated game, so a second Game on the same folder plays the part of
  // the restarted one.
  Game next(Path);
  EXPECT_EQ(next.Session->UserKey(), "k2");
  EXPECT_EQ(next.Session->SessionKey(), "s2");
  EXPECT_EQ(next.Session->Store.ReadLastResponseId(), 40);
  // An empty user key is refused.
  EXPECT_THROW(next.Session->ChangeUser("", "s3", 0), Error);
  next.Session->Store.Clean();
  // After cleaning, a further Game starts as a new player again.
  EXPECT_EQ(Game(Path).Session->UserKey(), "new");

  // Stored batches with unknown actions are ignored.
  next.Session->Store.SaveLastRequest(R"({"requestId":0,"actions":[{"id":1,"type":"format_disk"}]})");
  EXPECT_FALSE(next.Session->Store.ReadLastRequest());
}

TEST_F(SessionTest, SupportsLargeServerClockOffset) {
  Engine::Clock::UseManualTime(1'000'000'000'000);
  // The server is 90 days behind. That is 7,776,000,000 milliseconds, more than 32 bits can hold,
  // hence the LL suffix.
  Session->SetServerTime(1'000'000'000'000 - 90LL * 86'400'000);
  EXPECT_EQ(Session->ServerTimeToLocalTime(0), 90LL * 86'400'000);
  // The manual clock is shared by the whole process and would affect later tests.
  Engine::Clock::UseSystemTime();
}

// If a player has no account yet, a repeated request could create two.
TEST(Connection, OnlyPlayersWithAnAccountRepeatTheirRequestsAutomatically) {
  for (const char* key : {"new", "p1"}) {
    Folder device;
    // The stub answers GET requests only; others get an empty reply, which the game sees as a
    // failure.
    StubServer server(
        [](const std::string& request) { return request.starts_with("GET") ? Answer("200 OK", "") : ""; });
    server.KeepsConnections = true;
    Game game(device.Path, server.Address());
    game.Session->SetUserKey(key);
    // Opens a connection that the server keeps, so the next request can run into a failure on a
    // connection already in use.
    auto open = game.Session->Services.Http.Start({.Url = server.Address(), .IsIdempotent = true});
    ASSERT_TRUE(game.Until([&] { return open->IsDone; }));
    game.Session->Actions.Accounts->Refresh({});
    ASSERT_TRUE(game.Until([&] { return !game.MessageBoxes.empty(); }));
    // Both players cause the GET and the refresh. Only "p1" sends the refresh a second time before
    // the message appears. The comparison needs std::string, since two char pointers would compare
    // addresses.
    EXPECT_EQ(server.Requests.size(), key == std::string("new") ? 2u : 3u);
  }
}

TEST(DefaultNames, ReplaceOnlyWholeValues) {
  // The name is replaced as a whole JSON string, in keys as well as values, and its quotes are
  // escaped. Trailing spaces are kept, which keeps the three keys distinct. Longer text that
  // merely begins with the placeholder stays, as does a string without a closing quote.
  const std::pair<const char*, const char*> replies[] = {
      {R"({"name":"STR_NEWCOMER"})", R"({"name":"New \"one\""})"},
      {R"({"STR_NEWCOMER":2,"STR_NEWCOMER ":1,"STR_NEWCOMER  ":1})",
       R"({"New \"one\"":2,"New \"one\" ":1,"New \"one\"  ":1})"},
      {R"({"text":"STR_NEWCOMER, hello"})", R"({"text":"STR_NEWCOMER, hello"})"},
      {R"({"text":"STR_NEWCOMER  )", R"({"text":"STR_NEWCOMER  )"},
  };
  for (auto [reply, seen] : replies) EXPECT_EQ(Net::ReplaceDefaultNames(reply, "New \"one\""), seen);
}

TEST(BattleAddress, UsesHostAndProtocolOfServer) {
  // A relative address takes host, port and path prefix from the server, with 443 as the default
  // for https. An absolute address keeps its own host and the default port of its own scheme, but
  // the server decides between ws and wss. So a wss address with an http server becomes ws on port
  // 443.
  const char* cases[][3] = {
      {"/battle?ticket=1", "http://127.0.0.1:8503", "ws://127.0.0.1:8503/battle?ticket=1"},
      {"/battle?ticket=1", "https://game.example", "wss://game.example:443/battle?ticket=1"},
      {"/battle?ticket=1", "https://game.example:4430/vyx", "wss://game.example:4430/vyx/battle?ticket=1"},
      {"wss://battles.example/1", "http://game.example", "ws://battles.example:443/1"},
      {"ws://battles.example/1", "https://game.example", "ws://battles.example:80/1"},
  };
  for (auto [url, server, address] : cases) EXPECT_EQ(Net::BattleAddress(url, server), address);
}

TEST(BootSequence, RunsStepsAndIgnoresOldRuns) {
  Net::BootSequence sequence;
  std::string ran;
  Net::BootSequence::Listener late;
  // The first step finishes at once, the second hands out its listener to be called later, and the
  // third fails by throwing.
  sequence.Steps = {[&](auto listen) {
                      ran += "a";
                      listen({});
                    },
                    [&](auto listen) {
                      ran += "b";
                      late = listen;
                    },
                    [&](auto) {
                      ran += "c";
                      throw Error("no world");
                    }};
  sequence.OnFailed = [&](const Net::StepResult& result) { ran += "[" + result.Message + "]"; };
  sequence.OnFinished.Add([&] { ran += "."; });
  sequence.Boot();
  EXPECT_EQ(ran, "ab");
  // Booting again overwrites `late`, so the listener of the first run is kept here. Calling it
  // must not advance the second run.
  auto old = late;
  sequence.Boot();
  old({});  // The listener of the earlier run.
  EXPECT_EQ(ran, "abab");
  late({});
  // The exception from the last step arrives at OnFailed as a message, and OnFinished stays
  // silent.
  EXPECT_EQ(ran, "ababc[no world]");
  // Without the failing step, the second one is the last, so its listener finishes the sequence.
  sequence.Steps.pop_back();
  sequence.Boot();
  late({});
  // A listener called twice must not finish the sequence twice: the result ends with a single dot.
  late({});
  EXPECT_EQ(ran, "ababc[no world]ab.");
}
