/*
 * Runs a complete game against a local web server with scripted answers, and checks both what the
 * game sends and how it reacts. A typical test starts a ScriptedServer and signs in a Game on an
 * empty Folder. This uses up batch 0, so the batches that the test causes itself start at index 1.
 * The test then replaces Replies, calls an action and runs the game with Until until the expected
 * effect shows. Batches and Worlds keep what has arrived at the server, and a second Game on the
 * same folder shows what the first one has saved.
 */
#include <gtest/gtest.h>

#include "base/digest.h"
#include "base/files.h"
#include "engine/system/gzip.h"
#include "running.h"
#include "server/web_server.h"

// Tests the game with a server that sends prepared replies.

namespace {

// Tests change the version by replacing the first quoted "7" in this text or in the database
// below, so no earlier field of either file may have that value.
const std::string firstReply = IOUtils::LoadText(SOURCE_DIR "/tests/net/reply.json");
const std::string world = IOUtils::LoadText(SOURCE_DIR "/tests/data/world.json");

// Replies to each batch with the next entry of Replies. The last one is repeated.
struct ScriptedServer : Running<Server::WebServer> {
  // The handler is set before Start, so it is in place when the first request arrives. Downloads
  // of /world return early: they neither use up an entry of Replies nor shift the indices in
  // Batches.
  ScriptedServer() : Running(0) {
    (*this)->HandleRequest = [this](const Server::WebRequest& request) -> Server::WebResponse {
      // Held while the request is handled, because Batch reads the same list from the test while
      // the server may be adding to it.
      std::lock_guard lock(mutex);
      if (request.Path == "/world") {
        Worlds.push_back(request.Fields.at("version"));
        return {.Body = Engine::Compress(World)};
      }
      Batches.push_back(request.Fields);
      // Copied before the pop destroys the entry. With two replies, the first batch gets the first
      // one, and all later batches get the second one.
      Server::WebResponse answer = Replies.front();
      if (Replies.size() > 1) Replies.pop_front();
      return answer;
    };
    Start();
  }
  // Returns the data text of a batch, or "none" as long as it hasn't arrived, so that a test can
  // wait for it with Until.
  std::string Batch(size_t index) {
    std::lock_guard lock(mutex);
    return index < Batches.size() ? Batches[index]["data"] : "none";
  }

  std::mutex mutex;
  std::deque<Server::WebResponse> Replies = {{.Body = firstReply}};
  std::vector<std::map<std::string, std::string>> Batches;
  std::vector<std::string> Worlds;
  std::string World = world;
};

// Builds a successful reply. The reactions are put between the brackets as they are: the caller
// separates them by commas, and an empty string gives an empty list. The updates must be a whole
// JSON object.
std::string Reply(int id, const std::string& reactions, const std::string& updates = "{}") {
  return R"({"responseId":)" + std::to_string(id) + R"(,"responseCode":"OK","time":"2024-05-01T12:00:00Z","updates":)" +
         updates + R"(,"reactions":[)" + reactions + "]}";
}

}  // namespace

TEST(Protocol, SignsInAndCachesGameDatabase) {
  ScriptedServer server;
  Folder device;
  {
    // Lives in its own block, so that it is gone before another game opens the same folder below.
    Game game(device.Path, server.Url());
    ASSERT_TRUE(game.SignIn());
    std::string first = server.Batch(0);
    // The folder is still empty, so there is no key, session or database version to send, and the
    // numbering starts with 0.
    EXPECT_TRUE(first.starts_with(
        R"({"key":"new","sessionKey":"","requestId":0,"version":null,"actions":[{"id":1,"type":"user_info",)"))
        << first;
    Json actions(Json::Parse(first)["actions"]);
    EXPECT_EQ(actions[1]["type"].Text(), "get_experiments");
    EXPECT_EQ(actions[1]["experiments"].Size(), 35u);
    // The signature belongs to the exact text of the data field. Parsing the JSON and writing it
    // again could change the text and thus the token.
    EXPECT_EQ(server.Batches[0]["sig"], HmacSHA1::CreateToken(first, "dev-signing-key"));
    EXPECT_EQ(server.Batches[0]["bundle_code"], "503");

    EXPECT_EQ(server.Worlds, std::vector<std::string>{"7"});
    EXPECT_EQ(IOUtils::LoadText(device.Path / "currentdb.json"), world);
    EXPECT_EQ(game.Profile().Name, "Ann");
    EXPECT_TRUE(game.Flags.Passes("landing_screen"));

    game.Session->Actions.Clans->SendClanChatMessage("café", {});
    game.Until([&] { return server.Batch(1) != "none"; });
    std::string second = server.Batch(1);
    EXPECT_TRUE(second.starts_with(R"({"key":"k1","sessionKey":"s1","requestId":1,"version":"7","actions":[)"))
        << second;
    EXPECT_NE(second.find("café"), second.npos);
    std::string signedText = second;
    // In UTF-8, é takes two bytes, but the signature is calculated as if the text had a single "?"
    // there. Only the first é is replaced, so the batch must not contain another one.
    signedText.replace(signedText.find("é"), 2, "?");
    EXPECT_EQ(server.Batches[1]["sig"], HmacSHA1::CreateToken(signedText, "dev-signing-key"));
  }
  Game again(device.Path, server.Url());
  EXPECT_TRUE(again.SignIn());
  // Still the one download from the first start: the second game has read currentdb.json instead.
  EXPECT_EQ(server.Worlds.size(), 1u);
}

// The sign-in test calls CreateToken itself, so it wouldn't notice if the algorithm changed for
// both sides. This fixed token would.
TEST(Protocol, MatchesKnownSignature) {
  EXPECT_EQ(HmacSHA1::CreateToken(
                R"({"key":"new","sessionKey":"","requestId":0,"version":null,"actions":[{"id":1,"type":"refresh"}]})",
                "dev-signing-key"),
            "a1Ud9zXRUaLWVa5X4wG2Mc82A7I=");
}

TEST(Protocol, DownloadsBrokenDatabaseAgainButNotForever) {
  ScriptedServer server;
  Folder device;
  ASSERT_TRUE(Game(device.Path, server.Url()).SignIn());
  // Cutting the file after 500 bytes leaves incomplete JSON. The next start must notice this and
  // download the database again, which makes two downloads in total.
  IOUtils::Save(world.substr(0, 500), device.Path / "currentdb.json");
  ASSERT_TRUE(Game(device.Path, server.Url()).SignIn());
  EXPECT_EQ(server.Worlds.size(), 2u);

  // The reply now announces version "8 é", but the server still delivers the database of version
  // 7. The space and the é also show whether the version survives its way through the request.
  server.Replies = {{.Body = std::string(firstReply).replace(firstReply.find("\"7\""), 3, "\"8 é\"")}};
  Game game(device.Path, server.Url());
  EXPECT_FALSE(game.SignIn());
  // Two downloads from before plus two failed attempts. Then the game gives up with a single
  // message instead of trying forever.
  EXPECT_EQ(server.Worlds.size(), 4u);
  EXPECT_EQ(server.Worlds.back(), "8 é");
  ASSERT_EQ(game.MessageBoxes.size(), 1u);

  // An empty database can't be used either, so starting over has to end with a message again.
  server.World = "";
  server.Replies = {{.Body = firstReply}};
  game.Confirm();  // Starts over with the first step.
  EXPECT_TRUE(game.Until([&] { return !game.MessageBoxes.empty(); }));
}

TEST(Protocol, InstalledDatabaseReplacesLostCopyOfSameVersion) {
  ScriptedServer server;
  Folder device;
  auto signIn = [&](std::optional<std::string> installed) {
    Game game(device.Path, server.Url());
    game.InstalledWorld = std::move(installed);
    // Cleared for each start, so that the size below counts only the downloads of this start.
    server.Worlds.clear();
    EXPECT_TRUE(game.SignIn());
    EXPECT_EQ(game.Session->Data->Version, "7");
    return server.Worlds.size();  // The number of downloads.
  };
  EXPECT_EQ(signIn(world), 1u);  // The first start always downloads the database.
  std::string otherVersion = world;
  otherVersion.replace(otherVersion.find("\"7\""), 3, "\"6\"");
  // Only an intact installed database of the announced version 7 saves the download. Another
  // version, a truncated text or no installed database at all costs one download each.
  for (const auto& [installed, downloads] : std::vector<std::pair<std::optional<std::string>, size_t>>{
           {world, 0}, {otherVersion, 1}, {world.substr(0, 500), 1}, {std::nullopt, 1}}) {
    // Only the database is lost. The rest of the folder stays, unlike at the first start above,
    // where the same installed database didn't prevent a download.
    std::filesystem::remove(device.Path / "currentdb.json");
    EXPECT_EQ(signIn(installed), downloads) << installed.value_or("none").substr(0, 100);
  }
}

TEST(Protocol, BatchesAreNumberedAndLimited) {
  ScriptedServer server;
  Folder device;
  Game game(device.Path, server.Url());
  ASSERT_TRUE(game.SignIn());
  auto& actions = game.Session->Actions;
  // Lists the number of actions in each batch, such as "20 5 ". Starts at index 1 to skip the
  // batch of the sign-in.
  auto sizes = [&] {
    std::lock_guard lock(server.mutex);
    std::string text;
    for (size_t i = 1; i < server.Batches.size(); i++)
      text += std::to_string(Json::Parse(server.Batches[i]["data"])["actions"].Size()) + " ";
    return text;
  };
  std::string many;
  for (int i = 1; i <= 20; i++)
    many += (i > 1 ? "," : "") + std::string(R"({"id":)") + std::to_string(i) + R"(,"detail":{"status":"ok"}})";
  // Both batches get this reply with 20 reactions. The second batch has only 5 actions, so the ids
  // from 6 to 20 match nothing there and must do no harm.
  server.Replies = {{.Body = Reply(12, many)}};
  int answered = 0;
  for (int i = 0; i < 25; i++) actions.Accounts->Refresh([&](auto&) { answered++; });
  EXPECT_TRUE(game.Until([&] { return answered == 25; }));
  EXPECT_EQ(sizes(), "20 5 ");
  EXPECT_EQ(Json::Parse(server.Batch(2))["requestId"].Int(), 12);  // The number from the server's reply.

  // From here on, actions are collected: 20 frames pass without a new batch. The request to leave
  // the clan then sends everything at once, 3 + 1 = 4 actions, with itself at the end.
  actions.DelayActions();
  for (int i = 0; i < 3; i++) actions.Accounts->Refresh([&](auto&) { answered++; });
  for (int i = 0; i < 20; i++) game.Frame();
  EXPECT_EQ(sizes(), "20 5 ");
  game.Session->Queue->AcceptRequest(Net::Api::LeaveClanRequest{}, {}, false);
  EXPECT_TRUE(game.Until([&] { return answered == 28; }));
  EXPECT_EQ(sizes(), "20 5 4 ");
  EXPECT_EQ(Json::Parse(server.Batch(3))["actions"][size_t(3)]["type"].Text(), "leave_clan");
}

// Each error shows exactly one message, and confirming it triggers the right remedy.
TEST(Protocol, EachErrorOffersTheRightAction) {
  // Message is null where the text doesn't matter. Code and Remedy are checked in every case.
  struct Case {
    Server::WebResponse Answer;
    int Code;
    const char* Message;
    enum { Retries, Restarts, OpensStore } Remedy;
  };
  // Half of a compressed reply, as if the transfer had stopped in the middle.
  std::string half = Engine::Compress(firstReply);
  // An HTTP error keeps its status as the code. A lost connection gives 1, a reply that can't be
  // read or is incomplete gives 2, an action that failed on the server gives 0, and an action
  // without a reaction gives 501.
  Case cases[] = {
      {{.Status = 500}, 500, "STR_SERVER_INTERNAL_ERROR", Case::Restarts},
      {{.Status = 900}, 900, "STR_USER_DATA_NOT_FOUND", Case::Retries},
      {{.Status = 903}, 903, "STR_OLD_CLIENT", Case::OpensStore},
      {{.Status = 904}, 904, "STR_OLD_CLIENT", Case::OpensStore},
      {{.Status = 404}, 404, "STR_NO_SERVER", Case::Retries},
      {{.ShouldDisconnect = true}, 1, "STR_NO_CONNECTION", Case::Retries},
      {{.Body = "<html>stand by</html>"}, 2, nullptr, Case::Retries},
      {{.Body = half.substr(0, half.size() / 2)}, 2, nullptr, Case::Retries},
      {{.Body = R"({"responseId":1,"responseCode":"WAIT"})"}, 2, nullptr, Case::Retries},
      {{.Body = R"({"responseId":1,"responseCode":"OK","time":"2024-05-01T12:00:00Z"})"}, 2, nullptr, Case::Retries},
      {{.Body = Reply(1, "", R"({"userProfile":{"info":5}})")}, 2, nullptr, Case::Retries},
      {{.Body = Reply(1, R"({"id":1,"detail":{"status":"ERROR","message":"JSON/x"}})")},
       0,
       "STR_SERVER_INTERNAL_ERROR",
       Case::Restarts},
      {{.Body = Reply(1, R"({"id":1,"detail":{"status":"ERROR","message":"Invalid/x"}})")},
       0,
       "STR_WARNING_USER_CHANGED",
       Case::Restarts},
      {{.Body = Reply(1, "")}, 501, "Wrong response from server", Case::Restarts},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(std::to_string(test.Answer.Status) + " " + test.Answer.Body.substr(0, 80));
    ScriptedServer server;
    Folder device;
    Game game(device.Path, server.Url());
    ASSERT_TRUE(game.SignIn());
    // The faulty answer is used once. If the game tries again, it gets the good one.
    server.Replies = {test.Answer, {.Body = Reply(1, R"({"id":1,"detail":{"status":"OK"}})")}};
    int answered = 0;
    game.Session->Actions.Shop->BuyCoins(100, [&](auto&) { answered++; });
    ASSERT_TRUE(game.Until([&] { return !game.MessageBoxes.empty(); }));
    EXPECT_EQ(game.MessageBoxes.size(), 1u);
    EXPECT_EQ(game.MessageBoxes[0].Code, test.Code);
    // Without an expected text, the message is compared with itself, which always succeeds.
    EXPECT_EQ(game.MessageBoxes[0].Message, test.Message ? test.Message : game.MessageBoxes[0].Message);
    // A request is kept in the store only if it will be sent again. Otherwise, the game would
    // repeat it after the restart.
    bool isKept = game.Session->Store.ReadLastRequest().has_value();
    EXPECT_EQ(isKept, test.Remedy == Case::Retries);
    game.Confirm();
    if (test.Remedy == Case::Retries) {
      EXPECT_TRUE(game.Until([&] { return answered == 1; }));
      // The repeated batch must be identical, including its requestId, so that the server can
      // recognize it as the same request.
      EXPECT_EQ(server.Batch(1), server.Batch(2));
    }
    // Restarts is a count, so the comparison also demands exactly one restart, or none for the
    // other remedies.
    EXPECT_EQ(game.Restarts, test.Remedy == Case::Restarts);
    EXPECT_EQ(game.OpenedUrl.empty(), test.Remedy != Case::OpensStore);
  }
}

TEST(Protocol, MissingResponseDoesntShiftOthers) {
  ScriptedServer server;
  Folder device;
  Game game(device.Path, server.Url());
  ASSERT_TRUE(game.SignIn());
  auto& actions = game.Session->Actions;
  // The first batch has the actions 1 to 4, but the reply covers only 3 and 1, in this order, and
  // an unknown 77. The ids start at 1 again in the next batch, whose number comes as the text "4"
  // and must still be read.
  server.Replies = {
      {.Body = Reply(
           1,
           R"({"id":3,"detail":{"status":"OK","xpGained":3}},{"id":77,"detail":{}},{"id":1,"detail":{"status":"OK","xpGained":1}})")},
      {.Body = Reply(2, R"({"id":1,"detail":{"status":"OK","xpGained":"4"}})")}};
  std::string gained;
  auto note = [&](const Net::Api::LevelUpUnitResponse& response) { gained += std::to_string(response.XpGained) + " "; };
  for (int i = 0; i < 3; i++) actions.Cards->LevelUpUnit("u1", note);
  actions.Clans->GetClanChat(
      [&](const Net::Api::GetClanChatResponse& response) { gained += response.Success() ? "chat " : "silence "; });
  // "3 1 silence " has 12 characters, and "4 " makes it 14, hence the limits 11 and 13.
  EXPECT_TRUE(game.Until([&] { return gained.size() > 11; }));
  actions.Cards->LevelUpUnit("u1", note);
  EXPECT_TRUE(game.Until([&] { return gained.size() > 13; }));
  // The results follow the order of the reactions. The chat request gets an unsuccessful response,
  // while the handler of the second level-up isn't called at all.
  EXPECT_EQ(gained, "3 1 silence 4 ");
  EXPECT_EQ(game.MessageBoxes.size(), 1u);  // Shown for the action without a response.
}

// An action that comes too late isn't an error: the player sees the reason, the screen is notified, and the game
// continues with the current profile.
TEST(Protocol, OutdatedRequestsDontCauseRestart) {
  ScriptedServer server;
  Folder device;
  Game game(device.Path, server.Url());
  ASSERT_TRUE(game.SignIn());
  // The rest of a reaction after its id, including the closing brace. The status is "OK", so only
  // the field "missed" tells that the action came too late.
  std::string late = R"("detail":{"status":"OK","missed":"STR_MISSED_OFFER"}})";
  server.Replies = {{.Body = Reply(1, R"({"id":1,)" + late + R"(,{"id":2,)" + late)},
                    {.Body = Reply(2, R"({"id":1,"detail":{"status":"OK"}})")}};
  int bought = 0, missed = 0;
  for (int i = 0; i < 2; i++)
    game.Session->Actions.Shop->BuyOffer("pack", {[&](const auto&) { bought++; }, [&] { missed++; }});
  EXPECT_TRUE(game.Until([&] { return missed == 2; }));
  // Both offers were missed for the same reason, but the player sees it only once.
  ASSERT_EQ(game.MessageBoxes.size(), 1u);
  EXPECT_EQ(game.MessageBoxes[0].Message, "STR_MISSED_OFFER");
  game.Session->Actions.Shop->BuyCoins(100, [&](const auto&) { bought++; });
  EXPECT_TRUE(game.Until([&] { return bought == 1; }));
  EXPECT_EQ(game.Restarts, 0);
}

TEST(Protocol, NewGameDatabaseWaitsForPlayer) {
  ScriptedServer server;
  Folder device;
  Game game(device.Path, server.Url());
  ASSERT_TRUE(game.SignIn());
  // The update announces version 8 while the game still uses version 7.
  std::string answered = Reply(1, R"({"id":1,"detail":{"status":"OK"}})", R"({"worldVersion":"8"})");
  server.Replies = {{.Body = answered}};
  int done = 0;
  // The player must see the coins before the restart.
  game.Session->Actions.Shop->BuyCoins(100, [&](auto&) { done++; });
  EXPECT_TRUE(game.Until([&] { return done == 1; }));
  EXPECT_TRUE(game.MessageBoxes.empty());
  game.Session->Actions.Accounts->Refresh([&](auto&) { done++; });
  // No frame runs after the call, so Refresh itself must show the message instead of waiting for
  // the server.
  ASSERT_EQ(game.MessageBoxes.size(), 1u);
  EXPECT_EQ(game.MessageBoxes[0].Message, "STR_WARNING_VERSION_CHANGED");
  EXPECT_EQ(game.Session->WorldVersion, "8");
  game.Confirm();
  EXPECT_EQ(game.Restarts, 1);
}

// Replies to the old account must be ignored after the player has switched to another one.
TEST(Protocol, LateResponsesDontRestoreOldAccount) {
  ScriptedServer server;
  Folder device;
  {
    Game game(device.Path, server.Url());
    ASSERT_TRUE(game.SignIn());
    server.Replies = {{.Body = Reply(1, R"({"Id":1,"Detail":{"status":"OK"}})", R"({"key":"","sessionKey":"s1"})")}};
    int done = 0;
    game.Session->Actions.Accounts->Refresh([&](auto&) { done++; });
    EXPECT_TRUE(game.Until([&] { return done == 1; }));
    EXPECT_EQ(game.Session->UserKey(), "k1");  // An empty key is ignored.

    // The delay keeps the reply on its way while the account changes. The server records the batch
    // before it answers, so the wait below ends in time.
    server.Replies = {{.Body = Reply(2, R"({"id":1,"detail":{"status":"OK"}})", R"({"key":"k1","sessionKey":"s1"})"),
                       .Delay = std::chrono::milliseconds(50)}};
    game.Session->Actions.Accounts->Refresh([&](auto&) { done++; });
    game.Until([&] { return server.Batch(2) != "none"; });
    game.Session->ChangeUser("k2", "s2", 40);
    // Gives the delayed reply time to arrive. Its handler must not run, so the count stays at 1.
    for (int i = 0; i < 400; i++) game.Frame();
    EXPECT_EQ(done, 1);
  }
  // Reads what was saved. The late reply would have left the key "k1" and the id 2 here.
  Game next(device.Path, server.Url());
  EXPECT_EQ(next.Session->UserKey(), "k2");
  EXPECT_EQ(next.Session->Store.ReadLastResponseId(), 40);
  EXPECT_FALSE(next.Session->Store.ReadLastRequest().has_value());
}

TEST(Protocol, StartCodeCausesRestart) {
  ScriptedServer server;
  Folder device;
  Game game(device.Path, server.Url());
  ASSERT_TRUE(game.SignIn());
  // This reply has no time, updates or reactions. With the code START, that isn't an error.
  server.Replies = {{.Body = R"({"responseId":9,"responseCode":"START"})"}};
  game.Session->Actions.Accounts->Refresh({});
  EXPECT_TRUE(game.Until([&] { return game.Restarts == 1; }));
  game.Session->Actions.Accounts->Refresh({});
  for (int i = 0; i < 50; i++) game.Frame();
  // The sign-in and the first refresh. The second refresh isn't sent, because the game is already
  // waiting for its restart.
  EXPECT_EQ(server.Batches.size(), 2u);
  EXPECT_EQ(game.Session->Store.ReadLastResponseId(), 9);
}
