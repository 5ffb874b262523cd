/*
 * Plays the game against a running server and checks what survives restarts, lost replies, damaged
 * device data and changed settings. ServerTest takes the settings, the folder and the server from
 * ServerWorld; a test that edits the settings calls Restart() to apply them. Games start actions
 * through their session, wait with Until() or Frame() for the callbacks, and then read the
 * profile. Tests of rules such as map positions, teams, receipts and opponents call the server's
 * classes directly, with accounts and stores of their own where they need them.
 */
#include "server_world.h"

#include <gtest/gtest.h>

#include <regex>

#include "base/files.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "engine/system/gzip.h"
#include "player.h"
#include "server/battlefields.h"
#include "server/opponents.h"
#include "server/players.h"
#include "server/receipts.h"

// Tests the game with the real server.

namespace {

struct ServerTest : ServerWorld {
  // Stands for one phone or tablet. Games that are opened with the same folder sign in as the same
  // player.
  std::filesystem::path device = folder.Path / "device";

  ServerTest() : ServerWorld(SOURCE_DIR "/tests/server/world.json") {}
  // Tells the server to misbehave as the query describes, for example when it next handles a
  // certain action. Waits for the reply, so the fault is in place before the test goes on.
  std::string Fault(const std::string& fault) {
    Engine::HttpClient http;
    auto call = http.Start({.Url = server->Url() + "/fault?" + fault});
    while (!call->IsDone) http.Update();
    return call->Body;
  }
};

}  // namespace

TEST_F(ServerTest, KeepsPlayerAcrossRestarts) {
  std::string id;
  {
    Game game(device, server->Url());
    ASSERT_TRUE(game.SignIn());
    EXPECT_EQ(game.Profile().SoftCurrency, 500);
    id = game.Profile().Id;
    // Counts the callbacks. The level-up counts only if it brings the expected 12 points, so a
    // wrong value makes Until() fail.
    int done = 0;
    game.Session->Actions.Shop->BuyCoins(1000, [&](auto&) { done++; });
    game.Session->Actions.Cards->LevelUpUnit("u1", [&](auto& response) { done += response.XpGained == 12; });
    Lib::DbDictionary<std::string, bool> consent;
    consent.Set("onesignal", true);
    game.Session->Actions.Accounts->UpdatePrivacyPolicy(consent, [&](auto&) { done++; });
    EXPECT_TRUE(game.Until([&] { return done == 3; }));
    // 500 at the start and 1000 bought make 1500, of which the level-up costs 5.
    EXPECT_EQ(game.Profile().SoftCurrency, 1495);
    EXPECT_EQ(game.Profile().Cards.OwnedCards["u1"].Level, 2);
    EXPECT_EQ(game.Profile().Level, 2);
  }
  // The first game has been closed at the end of its block, so the next one knows the player only
  // from the device folder and the server's stored data.
  Restart();
  Game game(device, server->Url());
  ASSERT_TRUE(game.SignIn());
  EXPECT_EQ(game.Profile().Id, id);
  EXPECT_EQ(game.Profile().SoftCurrency, 1495);
  // Consenting to one service must not withdraw the consent to another.
  for (const char* service : {"facebook", "appsflyer", "onesignal"})
    EXPECT_TRUE(game.Session->Consent.Has(service)) << service;
}

// If a card is removed from the game data and later added again, players still own their copies.
TEST_F(ServerTest, KeepsCardsRemovedFromGameData) {
  // Read before open() points the setting to the edited file, so each edit starts from the
  // original text.
  const std::string world = IOUtils::LoadText(settings.World);
  // Signs in with a new game, shows the owned cards to the callback and closes the game before the
  // server restarts.
  auto visit = [&](auto look) {
    Game game(device, server->Url());
    ASSERT_TRUE(game.SignIn());
    look(game.Profile().Cards.OwnedCards);
  };
  // Replaces the version and each mention of "u2" in the world, then restarts the server with the
  // result. The version goes from 7 to 8 to 9, so each restart looks like an update of the game
  // data.
  auto open = [&](const char* version, const char* card) {
    std::string edited = std::regex_replace(world, std::regex(R"("Version": "7")"), version);
    settings.World = folder.Path / "edited.json";
    IOUtils::Save(std::regex_replace(edited, std::regex(R"("u2")"), card), settings.World);
    Restart();
  };
  int copies = 0;
  visit([&](const auto& cards) { copies = cards["u2"].Count; });
  // The card gets another name, so "u2" no longer exists in the data, and the player must not see
  // it.
  open(R"("Version": "8")", R"("someone_else")");
  visit([&](const auto& cards) { EXPECT_FALSE(cards.Contains("u2")); });
  open(R"("Version": "9")", R"("u2")");
  // The number of copies must be the same as before the removal, not that of a newly received
  // card.
  visit([&](const auto& cards) { EXPECT_EQ(cards["u2"].Count, copies); });
}

// An update may add a chapter or remove a region.
TEST_F(ServerTest, CorrectsInvalidMapPositions) {
  auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  Server::Store store(folder.Path / "turns.db");
  Server::Account account;
  auto& progress = account.Profile.Progress;
  progress.LeaguesFinished = 1;  // The player has finished the only league that existed.
  progress.MapRegion = 9;
  // The constructor of the context corrects the account, so a temporary object is enough.
  Server::RequestContext(account, *data, store, 0);
  // With one league finished, the player moves on to the second and starts in its first region,
  // whatever region was stored before.
  EXPECT_EQ(progress.MapLeague, 2);
  EXPECT_EQ(progress.MapRegion, 1);
  // Makes the account look as if it had last been used with other game data, so that the position
  // is checked again.
  account.World = "older";
  progress.MapRegion = 9;
  Server::RequestContext(account, *data, store, 0);
  // Region 9 is beyond the end of the league, so the player is put into the last region. Leagues
  // count from 1 but the list from 0, so index 1 is league 2.
  EXPECT_EQ(progress.MapRegion, int(data->MapProgress[1].size()));
}

// Players can always fight without choosing cards first, no matter which team they select.
TEST_F(ServerTest, FillsTeamsAutomatically) {
  auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  Server::Store store(folder.Path / "turns.db");
  Server::Account account = Server::NewAccount(*data, store, 0);
  auto& cards = account.Profile.Cards;
  // Returns the number of cards in each team, which lets one comparison check the number of teams,
  // too.
  auto sizes = [&] {
    std::vector<size_t> sizes;
    for (const auto& team : cards.Teams) sizes.push_back(team.size());
    return sizes;
  };
  EXPECT_EQ(sizes(), std::vector<size_t>(3, 3));
  Server::RequestContext context(account, *data, store, 0);
  // Gives one copy of the first card in the game that the player doesn't own yet.
  auto giveNext = [&] {
    for (const auto& [id, unit] : data->Units) {
      if (unit.InTheGame && !cards.OwnedCards.Contains(id)) return context.GiveCard(id, 1);
    }
  };
  giveNext();
  EXPECT_EQ(sizes(), std::vector<size_t>(3, 4));
  // With four cards owned, the second team is emptied and the third loses the card in its first
  // slot.
  cards.Teams[1] = {};
  cards.Teams[2].erase(0);
  while (cards.OwnedCards.Size() < 7) giveNext();
  // Three more cards have been given. The first team grows from 4 to 7, and the empty team is
  // filled with all 7. The third grows only from 3 to 6, because the removed card isn't put back
  // while the teams are still incomplete.
  EXPECT_EQ(sizes(), (std::vector<size_t>{7, 7, 6}));
  giveNext();
  // With eight cards owned, each team must be full. The third had 6, so it gets the removed card
  // back as well as the new one.
  EXPECT_EQ(sizes(), std::vector<size_t>(3, 8));
  giveNext();
  // Eight is the limit. A ninth card doesn't enlarge the teams.
  EXPECT_EQ(sizes(), std::vector<size_t>(3, 8));

  cards.Teams.assign(2, {});  // As in older accounts.
  cards.Teams[0][5] = "Zazari1";
  // The highest level of all cards, so this one is expected in the first slot of a team that is
  // filled automatically.
  cards.OwnedCards.Find("Grandpa1")->Level = 9;
  account.World = "older";
  Server::RequestContext(account, *data, store, 0);
  EXPECT_EQ(sizes(), std::vector<size_t>(3, 8));
  // The card that was already in slot 5 stays there, and the others are placed around it.
  EXPECT_EQ(cards.Teams[0].at(5), "Zazari1");
  EXPECT_EQ(cards.Teams[1].at(0), "Grandpa1");
}

// The shop counts in whole seconds and sends its request when the countdown shows 0.
TEST_F(ServerTest, TimersEndingWithinASecondCountAsOver) {
  auto data = Db::JSONDataFactory().Create(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  Server::Store store(folder.Path / "turns.db");
  Server::Account account;
  constexpr int64_t now = 100 * Day;
  account.Profile.Vip = account.Profile.VipAutoRenew = true;
  account.Profile.TimedEffects = {{.EffectType = "vip", .LastsUntil = now + 900}};
  // One lock ends 900 ms from now and counts as over, the other ends after 1100 ms and must
  // remain.
  account.Profile.TimedLocks = {{.EffectType = "FreeChest", .LastsUntil = now + 900},
                                {.EffectType = "FreeSCBundle", .LastsUntil = now + 1100}};
  Server::RequestContext context(account, *data, store, now);
  context.Refresh();
  EXPECT_EQ(account.Profile.TimedLocks.size(), 1);
  // The VIP time is over by the same rule, but it renews itself, so the status stays and the new
  // end is more than 29 days away.
  EXPECT_TRUE(account.Profile.Vip);
  EXPECT_GT(account.Profile.TimedEffects.at(0).LastsUntil, now + 29 * Day);
}

// If the same player uses two devices, the one that acts first continues, and the other one has to restart.
TEST_F(ServerTest, OnlyOneDevicePlaysAtATime) {
  // Creates the player. This game is closed at the end of the statement, so its folder can be
  // copied.
  ASSERT_TRUE(Game(device, server->Url()).SignIn());
  std::filesystem::path copy = folder.Path / "copy";
  std::filesystem::copy(device, copy);
  Game first(device, server->Url()), second(copy, server->Url());
  ASSERT_TRUE(first.SignIn() && second.SignIn());
  int done = 0;
  first.Session->Actions.Shop->BuyCoins(1000, [&](auto&) { done++; });
  EXPECT_TRUE(first.Until([&] { return done == 1; }));
  second.Session->Actions.Cards->LevelUpUnit("u1", [&](auto&) { done++; });
  // The first device has acted since both signed in, so the second is made to restart instead of
  // having its action executed.
  EXPECT_TRUE(second.Until([&] { return second.Restarts == 1; }));
  // Signing in again makes the copy the current device, and now the first one has to restart.
  Game again(copy, server->Url());
  EXPECT_TRUE(again.SignIn());
  // Contains the 1000 coins bought on the other device, but not the price of a level-up.
  EXPECT_EQ(again.Profile().SoftCurrency, 1500);
  first.Session->Actions.Cards->LevelUpUnit("u1", [&](auto&) { done++; });
  EXPECT_TRUE(first.Until([&] { return first.Restarts == 1; }));
  // Only the purchase was answered. Neither of the two level-ups reached its callback.
  EXPECT_EQ(done, 1);
}

// If the server started with invalid settings, its operator's typos would affect the players.
TEST_F(ServerTest, RejectsInvalidSettings) {
  // Pairs a text setting with a value that the server must refuse. The port is a number, so it is
  // tested separately below.
  const std::pair<std::string Server::Settings::*, const char*> wrong[] = {
      {&Server::Settings::Texts, "/no/such/folder"}, {&Server::Settings::Pictures, "/no/such/folder"},
      {&Server::Settings::FirstMission, "l99"},      {&Server::Settings::StoreKey, "MIGfMA0"},
      {&Server::Settings::Strangers, "yes"},         {&Server::Settings::Tools, "true"},
      {&Server::Settings::Features, "-sync_pvp,ads"}};
  for (auto [setting, value] : wrong) {
    // Each case changes a fresh copy, so exactly one setting is wrong and must be the cause of the
    // error.
    Server::Settings changed = settings;
    changed.*setting = value;
    EXPECT_THROW(Server::GameServer{changed}, Error) << value;
  }
  // Differs from the refused list only in the name of the second feature, and must be accepted.
  settings.Features = "-sync_pvp,interstitial_ads";
  Restart();
  // Port numbers end at 65535.
  settings.Port = 99999;
  EXPECT_THROW(Server::GameServer{settings}, Error);
}

TEST_F(ServerTest, PromoCodeWorksOnceInAnyCase) {
  using enum Net::Api::ConsumePromoCodeResponse::Results;
  settings.Codes = folder.Path / "codes.json";
  // The codes are checked when the server starts, so each new file needs a restart. The player is
  // the same each time, because the device is.
  auto enterCode = [&](const char* code, const char* codes) {
    IOUtils::Save(codes, settings.Codes);
    Restart();
    Player ann(device, server->Url());
    EXPECT_TRUE(ann.SignIn());
    return ann.Do(&Actions::ConsumePromoCode, code).Result;
  };
  // The space and the lower case are ignored.
  EXPECT_EQ(enterCode(" party", R"([{"code": "Party", "reward": {"SC": 5, "HC": 0, "SummonerGear": []}}])"), Valid);
  // The code has been renamed from "Party" to "PARTY" in the file, but it is still the one that
  // this player has used.
  EXPECT_EQ(enterCode("Party", R"([{"code": "PARTY", "reward": {"SC": 5, "HC": 0, "SummonerGear": []}}])"), UsedUp);
  // A code that is over needs no reward. Its end is reported even to players who have used it.
  EXPECT_EQ(enterCode("PARTY", R"([{"code": "party", "isOver": true}])"), Expired);

  // Each file has a fault of its own, such as incomplete JSON, an object instead of a list, a
  // missing code, an unknown key, or a reward that is missing or gives nothing.
  for (const char* broken :
       {"[{", R"({"code": "PARTY"})", R"([{"reward": {}}])", R"([{"code": "PARTY", "gems": 5}])",
        R"([{"code": "PARTY"}])", R"([{"code": "PARTY", "reward": {"SC": 0, "HC": 0, "SummonerGear": []}}])",
        R"([{"code": "PARTY", "reward": {"SC": 5, "HC": 0, "Units": {"u1": 1, "u0": 1}, "SummonerGear": []}}])"}) {
    IOUtils::Save(broken, settings.Codes);
    try {
      Server::GameServer refused(settings);
      ADD_FAILURE() << broken;
    } catch (const Error& error) {
      // The message has to begin with the path of the file, so that the operator knows where to
      // look.
      EXPECT_TRUE(std::string_view(error.what()).starts_with(settings.Codes)) << error.what();
    }
  }
}

TEST(Receipt, RequiresTheStoresSignature) {
  const char* key =
      "MIGfMA0GCSqGSIb3DQEBAQUAA4GNADCBiQKBgQCxpXN+btszGjfX2hPfWNb0LMBcmasWZFWbbR5tlGYmkO6BHoue8vBkcqwOEbjzk9yCyjdcolKt"
      "VccV+OwbGAOSzd4RSo506JT1Vvjr4D2xS4J87qlmUCsn1+78SbcBgCqzdw+4evACP7c2ZMry7+PJJgi9oHQH1PmBOxV+kowp5wIDAQAB";
  const char* signature =
      "qvhHO/g8JTH7PGORU7AfC6Be8NZxeaXzgoNFLjlLixcA0Y0V2ivcRcavyXUP2vdYJsC7aq5ahESbYZgZzXujOrc4ZSxRRQMyhSq7h7tfZwpeAeI3"
      "ngZLYKb/M+hE8TAu755TQbMztozXay31fdFVN7tByTetpDrImzyu0zS13dM=";
  std::string paid = R"({"orderId":"GPA.1","productId":"gems","purchaseState":0})";
  EXPECT_EQ(Server::Receipt::Read(paid, signature, key).ProductId, "gems");
  // The signature covers the exact text. Reading and writing the JSON must therefore reproduce it,
  // including the order of the keys.
  EXPECT_EQ(Server::Receipt::Read(Json(paid).Write(), signature, key).OrderId, "GPA.1");
  std::string better = R"({"orderId":"GPA.1","productId":"many_gems","purchaseState":0})";
  EXPECT_EQ(Server::Receipt::Read(better, "", "").ProductId, "many_gems");
  // The first signature is genuine, but it belongs to the other purchase. The rest are missing,
  // too short or malformed.
  for (const char* odd : {signature, "", "AAAA", "no base64"})
    EXPECT_THROW(Server::Receipt::Read(better, odd, key), Error);
  // The state differs from the 0 of the accepted receipts, so the purchase is refused.
  EXPECT_THROW(Server::Receipt::Read(R"({"orderId":"GPA.2","productId":"gems","purchaseState":1})", "", ""), Error);
}

// The server has executed the action, but the reply is lost in different ways. The action must not be executed again.
TEST_F(ServerTest, ChargesOnceIfResponseIsLost) {
  Game game(device, server->Url());
  ASSERT_TRUE(game.SignIn());
  int coins = 500, hours = 0;
  // The reply is replaced, cut off, never completed or stripped of a field, depending on the
  // fault. The same game goes through all of them.
  for (const char* fault : {"do=html", "do=cut", "do=hangup", "do=strip&with=property.soft"}) {
    SCOPED_TRACE(fault);
    Fault(std::string(fault) + "&action=buy_coins");
    int done = 0;
    game.Session->Actions.Shop->BuyCoins(1000, [&](auto&) { done++; });
    // The callback doesn't run yet. The game first reports the problem and waits for the player.
    ASSERT_TRUE(game.Until([&] { return !game.MessageBoxes.empty(); }));
    EXPECT_EQ(game.MessageBoxes.size(), 1u);
    // Simulate an update of the server in the meantime: older servers stored replies without compression.
    if (fault == std::string("do=cut")) {
      Server::Store store(settings.Data);
      const std::string& key = game.Session->UserKey();
      store.Write("reply", key, Engine::Decompress(store.Read("reply", key).value()));
    }
    // Moves the server's clock forward by an hour before the request is repeated.
    Fault("do=later&with=1");
    game.Confirm();
    EXPECT_TRUE(game.Until([&] { return done == 1; }));
    // The expected sum grows by 1000 in each round, from 1500 to 4500. An action executed twice
    // would add 2000.
    EXPECT_EQ(game.Profile().SoftCurrency, coins += 1000);
    // The repeated reply must contain the current time.
    EXPECT_NEAR(double(-game.Session->TimeOffset()) / Hour, ++hours, 0.1);
  }
}

// The server doesn't reply, the player continues, and then the game is closed. All actions must be executed exactly
// once, even those that hadn't been sent yet.
TEST_F(ServerTest, AppliesActionsOfKilledGameOnce) {
  constexpr int more = 25;  // More than the 20 that fit into a batch.
  int coins = 0;
  {
    Game game(device, server->Url());
    ASSERT_TRUE(game.SignIn());
    bool isRich = false;
    game.Session->Actions.Accounts->ApplyCheat(true, false, [&](const auto&) { isRich = true; });
    ASSERT_TRUE(game.Until([&] { return isRich; }));
    // The balance before the purchases, to which the final check adds them.
    coins = game.Profile().SoftCurrency;
    Fault("do=silence&action=buy_coins");
    game.Session->Actions.Shop->BuyCoins(1000, {});
    // Enough frames for the request to be sent. It stays stored on the device, because no reply
    // arrives.
    for (int i = 0; i < 100; i++) game.Frame();
    EXPECT_TRUE(game.Session->Store.ReadLastRequest().has_value());
    for (int i = 0; i < more; i++) {
      game.Session->Actions.Shop->BuyCoins(1000, {});
      game.Session->Actions.Accounts->Refresh({});  // Queries aren't sent again after a restart.
      game.Frame();
    }
    // Only the purchases are kept for the next start, not the 25 queries between them.
    EXPECT_EQ(game.Session->Store.ReadWaitingActions().size(), more);
  }
  {
    Game game(device, server->Url());
    // The next start meets the same silence and is closed while it is still waiting, so the
    // repeated request loses its reply as well.
    Fault("do=silence&action=buy_coins");
    game.Session->BootSequence.Boot();
    for (int i = 0; i < 200; i++) game.Frame();
  }
  // The first start delivers what is left. The second shows that nothing is executed again
  // afterwards.
  for (int i = 0; i < 2; i++) {
    Game game(device, server->Url());
    ASSERT_TRUE(game.SignIn());
    // One purchase without a reply and 25 waiting ones add 26,000 coins.
    EXPECT_EQ(game.Profile().SoftCurrency, coins + (1 + more) * 1000);
    EXPECT_FALSE(game.Session->Store.ReadLastRequest().has_value());
    EXPECT_TRUE(game.Session->Store.ReadWaitingActions().empty());
  }
}

// The game must start no matter what data is on the device, after one restart at the latest.
TEST_F(ServerTest, GameStartsWithAnyDamagedDeviceData) {
  // Leaves the valid data of a player on the device, which is then damaged in one way after the
  // other.
  ASSERT_TRUE(Game(device, server->Url()).SignIn());
  Json many = Json::List();
  // More actions than fit into a batch, for a stored request that the game itself would not have
  // written.
  for (int i = 0; i < 30; i++) many.Add(Json::Object({{"id", i}, {"type", "buy_coins"}, {"amount", 1000}}));
  std::function<void(Game&)> damages[] = {
      [](Game& game) { game.Session->Store.SaveLastResponseId(-7); },
      [](Game& game) { game.Session->Store.SaveLastResponseId(std::numeric_limits<int>::max()); },
      [&](Game& game) {
        Json batch = Json::Object({{"requestId", game.Session->Store.ReadLastResponseId()}});
        batch.Set("actions", Json(many));
        game.Session->Store.SaveLastRequest(batch.Write());
      },
      [](Game& game) {
        game.Session->Store.SaveWaitingActions({Json(5), Json::Object({{"type", "format_disk"}}),
                                                Json::Object({{"type", "buy_coins"}, {"amount", "some"}, {"id", "x"}}),
                                                Json::Object({{"type", "finish_mission"}})});
      },
      [](Game& game) { game.Session->Services.DataSaver.SaveSecret("waiting", "{\"a\":"); },
      [](Game& game) {
        game.Session->Store.SaveWaitingActions({Json::Object({{"type", "buy_coins"}, {"amount", 1000}})});
        game.Session->SetSessionKey("of yesterday");  // As if the player had played on another device since then.
      }};
  for (const auto& damage : damages) {
    // The temporary game lives until the end of the statement, so it is closed before the next one
    // opens the same folder.
    damage(*std::make_unique<Game>(device, server->Url()));
    bool isIn = false;
    for (int starts = 0; starts < 2 && !isIn; starts++) isIn = Game(device, server->Url()).SignIn();
    // The loop variable refers to the element of the array itself, so the difference of the
    // addresses is the number of the case.
    EXPECT_TRUE(isIn) << &damage - damages;
  }
}

// Each type of action with default parameters must either succeed or fail with a message that the game knows.
TEST_F(ServerTest, HandlesEveryActionType) {
  Game game(device, server->Url());
  ASSERT_TRUE(game.SignIn());
  for (const auto& [name, type] : Net::ActionType::All()) {
    int done = 0;
    // Passes the request directly to the queue, since the test handles all types alike and can't
    // call a separate method for each.
    game.Session->Queue->AcceptRequest(
        {.Type = type, .Request = type->MakeRequest(), .Handler = [&](const Net::ActionResponse&) { done++; }}, false);
    EXPECT_TRUE(game.Until([&] { return done == 1 || !game.MessageBoxes.empty(); })) << name;
    for (const Game::MessageBox& box : game.MessageBoxes) EXPECT_TRUE(box.Message.starts_with("STR_")) << name;
    // A message that stays in the list would end the wait for the next type at once.
    game.MessageBoxes.clear();
  }
}

TEST_F(ServerTest, AcceptsOnlySignedBattleRecords) {
  Player ann(device, server->Url());
  ASSERT_TRUE(ann.SignIn());
  Battle::MissionRecordData won;
  won.Events = {{.Time = 900,
                 .Entity = 7,
                 .EventType = Battle::MissionRecordEventTypes::UnitDeath,
                 .Pos = -0.0004f,
                 .Side = Battle::CombatSide::Enemy,
                 .Value = "u1"},
                {.Time = 1000,
                 .Entity = 2,
                 .EventType = Battle::MissionRecordEventTypes::PlayerDeath,
                 .Pos = 12,
                 .Side = Battle::CombatSide::Enemy}};
  ann.Do(&Actions::StartMission, "l01_t01_pve01", false, 0);
  // Do() goes through the normal action, and the server accepts the record it sends.
  EXPECT_GT(ann.Do(&Actions::FinishMission, "l01_t01_pve01", false, won).Reward.Soft, 0);
  EXPECT_TRUE(ann.Session->User->IsMissionFinished("l01_t01_pve01"));
  // The record contains the death of one enemy unit. The death of the enemy player isn't counted
  // as a minion.
  EXPECT_EQ(ann.Profile().Progress.MinionsKilled, 1);
  EXPECT_EQ(ann.Do(&Actions::GetPvpCandidate, "arena", false, "", false, false).Candidate->Units.size(), 8u);

  ann.Do(&Actions::FinishMapLeague);
  ann.Do(&Actions::StartMission, "l02_t01_pve01", false, 0);
  // Bypasses the normal action in order to send a wrong key. The record is the one accepted above,
  // so the key is the only reason to refuse it.
  ann.Session->Queue->AcceptRequest(
      Net::Api::FinishMissionRequest{.LevelId = "l02_t01_pve01", .Record = won, .BattleKey = "no"}, {}, false);
  ASSERT_TRUE(ann.Until([&] { return !ann.MessageBoxes.empty(); }));
  EXPECT_EQ(ann.MessageBoxes.front().Message, "STR_WARNING_USER_CHANGED");
  ann.Confirm();
  EXPECT_EQ(ann.Restarts, 1);
  EXPECT_FALSE(ann.Session->User->IsMissionFinished("l02_t01_pve01"));
}

TEST_F(ServerTest, ClanMembersChatAndDonate) {
  Game ann(device, server->Url()), ben(folder.Path / "ben", server->Url());
  ASSERT_TRUE(ann.SignIn() && ben.SignIn());
  int done = 0;
  // Resets the counter, so each wait needs a callback of its own. Callbacks that see a wrong
  // result don't count, and the wait then fails.
  auto wait = [&](Game& game) { EXPECT_TRUE(game.Until([&] { return std::exchange(done, 0) > 0; })); };
  ann.Session->Actions.Clans->CreateClan("Larks", "We rise early", "ClanFlag0", "",
                                         [&](auto& response) { done += response.CreateResult == "ok"; });
  wait(ann);
  ben.Session->Actions.Clans->JoinClan(ann.Profile().ClanKey, "",
                                       [&](auto& response) { done += response.JoinResult == "ok"; });
  wait(ben);
  ben.Session->Actions.Clans->SendClanChatMessage("Günaydın", [&](auto&) { done++; });
  wait(ben);
  int64_t version = 0;  // The version of the chat must change with each change of the clan.
  auto countNewVersion = [&](const Net::Api::GetClanChatResponse& response) {
    // Counts only if the version differs from that of the previous reply. It starts at 0, so the
    // first reply counts as a change.
    done += std::exchange(version, response.LastUpdateTimestamp) != response.LastUpdateTimestamp;
  };
  ben.Session->Actions.Clans->GetClanChat(countNewVersion);
  wait(ben);
  ann.Session->Actions.Clans->EditClan("We rise at noon", "ClanFlag1", "", [&](auto&) { done++; });
  wait(ann);
  ben.Session->Actions.Clans->GetClanChat(countNewVersion);
  wait(ben);
  // A member's new name and look also appear in the clan, so this has to change the version just
  // like an edit of the clan itself.
  ann.Session->Actions.Accounts->UpdateUserAvatar("Ann", {}, "SummonerMale", [&](auto&) { done++; });
  wait(ann);
  ben.Session->Actions.Clans->GetClanChat(countNewVersion);
  wait(ben);
  ann.Session->Actions.Clans->GetClanChat([&](const Net::Api::GetClanChatResponse& response) {
    // A failed ASSERT only leaves the callback. The counter then stays at 0, and the wait below
    // fails as well.
    ASSERT_EQ(response.Messages.size(), 3u);
    EXPECT_EQ(response.Messages[2].Payload["text"].Text(), "Günaydın");
    // Ann must not learn the key that Ben's own session uses.
    EXPECT_NE(response.Messages[2].SenderKey, ben.Session->UserKey());
    done++;
  });
  wait(ann);
  std::string member;
  ann.Session->Actions.Clans->GetClanInfo(ann.Profile().ClanKey, [&](const Net::Api::GetClanInfoResponse& response) {
    ASSERT_EQ(response.Clan.Members.size(), 2u);
    EXPECT_EQ(response.Clan.Leader, ann.Session->UserKey());
    // Ben's key as Ann sees it. The server has to recognise him by it when she removes him.
    member = response.Clan.Members[1].Key;
    // The default hair of players, not that of opponents.
    EXPECT_EQ(response.Clan.Members[1].Customization.GetCustomSpriteId("hair"), "player_hair");
    EXPECT_EQ(response.Clan.Members[1].Customization.GetCustomSpriteId("beard"), "no_beard");
    done++;
  });
  wait(ann);
  ann.Session->Actions.Clans->KickFromClan(member, "INACTIVITY", [&](auto&) { done++; });
  wait(ann);
  // Ben's game learns of the removal only when it asks the server again.
  ben.Session->Actions.Accounts->Refresh([&](auto&) { done++; });
  wait(ben);
  EXPECT_EQ(ben.Profile().ClanKey, "");
}

// When the time is up, each side has a crown for each third of the other summoner's health that is gone.
TEST(Battlefields, CrownsDecideAfterTimeLimit) {
  using enum App::Battle::MissionRecordEventTypes;
  using App::Battle::CombatSide;
  App::Db::CustomSettings rules;
  rules.BattleEggs = std::make_shared<App::Db::GenericPrototype>(App::Db::GenericPrototype{.Enabled = true});
  rules.TimePhases = std::make_shared<App::Db::TimePhases>(App::Db::TimePhases{.Crowns = {0.667f, 0.334f, 0}});
  auto isWon = [&](const char* ownLoss, const char* othersLoss) {
    // The player starts with 900 health and the enemy with 300. Neither summoner dies, so the
    // crowns decide.
    return Server::IsWon(
        {.Events = {{.Entity = 0, .EventType = PlayerSpawn, .Side = CombatSide::Player, .Value = "900"},
                    {.Entity = 9, .EventType = PlayerSpawn, .Side = CombatSide::Enemy, .Value = "300"},
                    {.Entity = 0, .EventType = HealthDamage, .Side = CombatSide::Player, .Value = ownLoss},
                    {.Entity = 9, .EventType = HealthDamage, .Side = CombatSide::Enemy, .Value = othersLoss},
                    {.Entity = 9, .EventType = TimeOut, .Side = CombatSide::Enemy}}},
        rules);
  };
  // The player keeps 610 of 900, or 0.678, which is above the first limit of 0.667. The enemy
  // keeps 200 of 300, which is just below it, so only the player has a crown.
  EXPECT_TRUE(isWon("290", "100"));
  // Now the player has 590 of 900 left, or 0.656. Each side has one crown, and a draw isn't a
  // victory.
  EXPECT_FALSE(isWon("310", "100"));
  // The enemy keeps 0.7 of its health, so the only crown is the enemy's.
  EXPECT_FALSE(isWon("310", "90"));
}

// Players can't get easier opponents by selecting a team of low-level cards. Opponents match the higher level at which
// the player last fought at the same venue. Each battle with low-level cards reduces that level by one, so players who
// really start over soon get suitable opponents.
TEST(Battlefields, WeakTeamStillMeetsStrongOpponents) {
  auto data = App::Db::JSONDataFactory().Create(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  Server::Store store(":memory:");
  Server::Account player = Server::NewAccount(*data, store, 0);
  Server::RequestContext context(player, *data, store, 0);
  auto& cards = context.Profile.Cards;
  constexpr int high = 8, low = 3;
  for (const auto& [id, unit] : data->Units) {
    if (unit.InTheGame) context.GiveCard(id, 1);
  }
  cards.Teams.assign(2, {});
  for (const auto& [id, card] : cards.OwnedCards) {
    // The first eight cards form the strong team and the others the weak one, so no card is in
    // both and each can have the level of its team.
    auto& team = cards.Teams[cards.Teams[0].size() < 8 ? 0 : 1];
    team.emplace(int(team.size()), id);
  }
  for (size_t team : {1, 0}) {
    for (const auto& [slot, id] : cards.Teams[team]) cards.OwnedCards.Find(id)->Level = team == 0 ? high : low;
  }
  auto countOpponentLevels = [&](int team, const std::string& venue, const char* mission) {
    cards.CurrentTeam = team;
    // The same seed for each call makes the sums comparable. They differ because of the team and
    // the level remembered for the venue, not by chance.
    context.Random.seed(1);
    int levels = 0;
    for (int i = 0; i < 10; i++) {
      for (const auto& card : Server::FindOpponent(context, venue, mission).Units) levels += card.Level;
    }
    return levels;
  };
  for (auto [venue, mission] : {std::pair("Map", "l02_t01_pvp04"), {"arena", ""}, {"cake_run", "cake_run_04"}}) {
    SCOPED_TRACE(venue);
    // Both sums are taken before the first battle at this venue, so the weak team isn't yet
    // measured by the strong one.
    int strong = countOpponentLevels(0, venue, mission), weak = countOpponentLevels(1, venue, mission);
    EXPECT_GT(strong, weak);
    // Selects the strong team again, so that the battle begun next is fought with it and its level
    // is remembered.
    countOpponentLevels(0, venue, mission);
    context.BeginBattle("any", venue);
    // The two teams meet different opponents, whose levels are adjusted to their power, so the sums differ slightly.
    EXPECT_GT(countOpponentLevels(1, venue, mission), 0.9 * strong);
    // Five battles bring the level from 8 down to 3. Before each of them it is still 8, 7, 6, 5 or
    // 4, so the opponents must be stronger than the weak team's own.
    for (int fights = low; fights < high; fights++) {
      EXPECT_GT(countOpponentLevels(1, venue, mission), weak) << fights;
      context.BeginBattle("any", venue);
    }
    EXPECT_EQ(countOpponentLevels(1, venue, mission), weak);
  }
}

// If a player levels up one card after another, the opponents' levels rise at the same rate. They must not jump when
// the last of the eight cards is levelled up.
TEST(Battlefields, OpponentStrengthGrowsGradually) {
  auto data = App::Db::JSONDataFactory().Create(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  Server::Store store(":memory:");
  Server::Account player = Server::NewAccount(*data, store, 0);
  Server::RequestContext context(player, *data, store, 0);
  context.Random.seed(1);
  // Together with the three cards of a new account, these five fill the first team.
  for (const char* card : {"Archer1", "Healer1", "Chiller1", "Alchemist1", "Blacksmith1"}) context.GiveCard(card, 1);
  auto& cards = context.Profile.Cards;
  ASSERT_EQ(cards.Teams.front().size(), 8u);
  auto levels = [&](int raised, const char* arena, const char* mission) {
    // Slots below this number have level 6 and the others level 5, so the levels of the team add
    // up to 40 plus the number of raised cards.
    for (const auto& [slot, id] : cards.Teams.front()) cards.OwnedCards.Find(id)->Level = slot < raised ? 6 : 5;
    constexpr int opponents = 20;
    double sum = 0;
    for (int i = 0; i < opponents; i++) {
      for (const auto& card : Server::FindOpponent(context, arena, mission).Units) sum += card.Level;
    }
    // The average over 20 opponents of the sum of their cards' levels.
    return sum / opponents;
  };
  for (auto [arena, mission] : {std::pair("Map", "l02_t01_pvp04"), std::pair("arena", "")}) {
    for (int raised = 0; raised < 8; raised++) {
      double step = levels(raised + 1, arena, mission) - levels(raised, arena, mission);
      // One raised card adds 1 to the player's sum, so the opponents' sum should grow by about 1.
      // The opponents are chosen at random, so anything from -1 to 3 passes, but a jump of 8 with
      // the last card would not.
      EXPECT_NEAR(step, 1, 2) << arena << ", from " << raised << " cards";
    }
  }
}
