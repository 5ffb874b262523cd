/*
 * Checks both directions of the server protocol without a server: the exact JSON that actions
 * produce, and how replies become typed responses. Outgoing actions pass through a real queue, and
 * the test reads the batch that the queue leaves in the session's store. Replies skip the
 * connection and go straight to the action type's response factory. The expected JSON is compared
 * as text, so the order of members and the choice between null, an empty string and a missing
 * member all count.
 */
#include <gtest/gtest.h>

#include "all_actions.h"
#include "base/digest.h"
#include "game.h"

using namespace Net::Api;

namespace {

// The order of the bases matters: Folder must be constructed first, because Game receives its
// Path. The `actions` reference is bound after both, when Session exists.
struct ActionsTest : testing::Test, Folder, Game {
  Net::NetActions& actions = Session->Actions;

  ActionsTest() : Game(Path) {}

  // Returns the actions that `ask` sends, as JSON without their ids.
  std::string Sent(auto ask) {
    // A new queue holds no actions from an earlier call, so the batch contains just those of
    // `ask`.
    Session->Queue = std::make_unique<Net::ServerQueue>(*Session, Session->Connection);
    Session->Store.ClearLastRequest();
    ask();
    Session->Queue->Update();
    std::string all;
    // The stored request is dereferenced unchecked, so `ask` must send at least one action.
    Json batch = Json::Parse(Session->Store.ReadLastRequest()->Data);
    for (auto [none, action] : batch["actions"]) {
      Json members(action);
      members.Remove("id");
      all += members.Write();
    }
    return all;
  }

  template <class Request>
  auto Answer(const char* detail, Request request = {}) {
    auto response = Net::ActionTypeOf<Request>().CreateResponse(&request, Json::Parse(detail), 0);
    // The return type `auto` drops the reference, so the caller gets a copy made before the
    // response object is destroyed.
    return static_cast<typename Request::Response&>(*response);
  }
};

}  // namespace

TEST_F(ActionsTest, SerializeAsServerExpects) {
  EXPECT_EQ(Sent([&] { actions.Battles->StartMission("l01", true, 2, {}); }),
            R"({"type":"start_mission","levelId":"l01","teamIndex":2,"friendId":null,"pveCamp":true})");
  EXPECT_EQ(Sent([&] { actions.Battles->StartFacebookSyncPvpMission({}); }),
            R"({"type":"start_sync_pvp_mission","arena":null,"facebook":true})");
  EXPECT_EQ(
      Sent([&] { actions.Leaderboards->GetLeagueLeaderboard("arena", 3, {}); }),
      R"({"type":"get_leaderboard","arena":"arena","leaderboard":2,"league":3,"event":null,"positionOnly":false})");
  // Unlike the league request above, this one leaves out the members it doesn't use instead of
  // sending null.
  EXPECT_EQ(Sent([&] { actions.Leaderboards->GetClansLeaderboard(LeaderboardTypes::Clans, {}); }),
            R"({"type":"get_leaderboard","leaderboard":3})");
  EXPECT_EQ(
      Sent([&] {
        // The empty entry is skipped, but the others keep their slot numbers, so "d" goes to slot
        // 3 and not 2.
        actions.Cards->UpdateTeam({{"a", "b", "", "d"}}, 0, {});
      }),
      R"({"type":"update_team","teams":[[{"id":"a","slot":0},{"id":"b","slot":1},{"id":"d","slot":3}]],"teamIndex":0})");
  // Country and password are sent as null, while the description is sent as an empty string.
  EXPECT_EQ(Sent([&] { actions.Clans->CreateClan("Larks", "", "i", "", {}); }),
            R"({"type":"create_clan","name":"Larks","country":null,"icon":"i","description":"","password":null})");
  Lib::DbDictionary<std::string, bool> parts;
  // Only the first letter of a key becomes lower case: "UI" turns into "uI".
  parts.Set("FirstMission_V2", true);
  parts.Set("UI", false);
  EXPECT_EQ(Sent([&] { actions.Accounts->UpdateTutorial(parts, {}); }),
            R"({"type":"update_tutorial","tutorial":{"firstMission_V2":true,"uI":false}})");
  EXPECT_EQ(Sent([&] {
              actions.Shop->OfferWallUpdate({"gems", 5, 1'000'000'000'000}, {});
            }),
            R"({"type":"offerwall_sync","currencyUpdate":{"currencyID":"gems","change":5,"total":1000000000000}})");
  // Here the flag travels as the string "False", not as a JSON boolean.
  EXPECT_EQ(Sent([&] { actions.Accounts->SocialPlatformLogin("gamecenter", "G", false, {}); }),
            R"({"type":"external_account_login","accountType":"gamecenter","accountId":"G","overwrite":"False"})");
}

TEST_F(ActionsTest, BattleRecordIsSigned) {
  using Types = Battle::MissionRecordEventTypes;
  using enum Battle::CombatSide;
  Battle::MissionRecordData record;
  record.Events = {
      {.Time = 250, .Entity = 7, .EventType = Types::UnitSpawn, .Pos = 2.5f, .Side = Enemy, .Value = "abc"},
      {.Time = 1033, .Entity = 9, .EventType = Types::UnitDeath, .Pos = 1.0005f}};
  Session->Data = Db::JSONDataFactory().Create(IOUtils::LoadText(SOURCE_DIR "/tests/data/world.json"));
  std::string key;
  // The signing key is made of all tokens of the world data, joined in their order.
  for (const std::string& token : Session->Data->Tokens) key += token;
  // Each event adds entity, type, side, time, value and position with nothing in between. The
  // first gives 7, 0, 1, 250, abc and 2.500; the second gives 9, 1, 0, 1033, an empty value and
  // 1.001.
  EXPECT_EQ(Net::NetActions::MushBattle(record, *Session->Data),
            HmacSHA1::CreateToken("701250abc2.50091010331.001", key));

  // Positions are rounded to seven significant digits and then to three decimals. So 12345.678
  // becomes 12345.68 and is written as 12345.680, and large values end in zeros instead of the
  // float's exact digits. A small negative number keeps its sign.
  struct {
    float Position;
    const char* Text;
  } positions[] = {{0, "0.000"},
                   {-0.0004f, "-0.000"},
                   {-11.9f, "-11.900"},
                   {12345.678f, "12345.680"},
                   {0.0005f, "0.001"},
                   {1.5e10f, "15000000000.000"},
                   {3e20f, "300000000000000000000.000"},
                   {1e-20f, "0.000"}};
  for (auto [position, text] : positions) {
    record.Events = {{.Pos = position}};
    // An event with defaults contributes four zeros before the position: entity, type, side and
    // time.
    EXPECT_EQ(Net::NetActions::MushBattle(record, *Session->Data),
              HmacSHA1::CreateToken("0000" + std::string(text), key))
        << text;
  }
  // The record still holds the last position of the loop. The JSON carries it as 1e-20, although
  // the signed text says 0.000.
  std::string sent = Sent([&] { actions.Battles->FinishMission("l01", false, record, {}); });
  EXPECT_NE(
      sent.find(
          R"("record":{"events":[{"time":0,"entity":0,"eventType":0,"pos":1e-20,"side":0,"value":"","value2":"","frame":0}],"version":1})"),
      sent.npos)
      << sent;
}

TEST_F(ActionsTest, ResponsesAreParsedTolerantly) {
  // The status is accepted in lower case, a number may arrive as a string, and the missing slot
  // gets -1.
  auto pvp = Answer<FinishPvpMissionRequest>(
      R"({"status":"ok","trophies":"7","newLeagueReached":false,"leagueReward":{"SC":1,"HC":0,"SummonerGear":[]}})");
  EXPECT_TRUE(pvp.Success());
  EXPECT_EQ(pvp.Trophies, 7);
  EXPECT_EQ(pvp.slotId, -1);
  EXPECT_FALSE(pvp.LeagueReward);
  // The reply has no slot, so the response takes it from the request.
  EXPECT_EQ(Answer<OpenChestRequest>(R"({"status":"OK"})", {.SlotId = 3}).SlotId, 3);

  // A response that can't be read is empty, except for an error message. A message from the server takes precedence.
  auto unread = Answer<FinishPvpMissionRequest>(R"({"status":"OK","trophies":{},"newLeagueReached":true})");
  EXPECT_EQ(unread.Message, "trophies: expected a whole number, found an object {}");
  // The reply says true, but one unreadable member discards the others as well.
  EXPECT_FALSE(unread.NewLeagueReached);
  EXPECT_EQ(Answer<FinishPvpMissionRequest>(R"({"status":"no","message":"Closed"})").Message, "Closed");
  EXPECT_FALSE(Answer<RefreshRequest>("null").Success());

  auto board = Answer<GetLeaderboardRequest>(
      R"({"records":[{"id":"A","level":1,"visual":{},"trophies":10},{"id":"B","level":1,"visual":{},"trophies":30},{"id":"C","level":1,"visual":{},"trophies":30}],"position":5})");
  std::string order;
  for (const auto& record : board.Records) order += record.Id + std::to_string(record.Position);
  // Positions follow the reply, so A, B and C get 1, 2 and 3. The list is then ordered by
  // trophies, highest first, and B stays before C on equal trophies.
  EXPECT_EQ(order, "B2C3A1");

  using enum ConsumePromoCodeResponse::Results;
  EXPECT_EQ(Answer<ConsumePromoCodeRequest>(R"({"Result":"Valid"})").Result, Valid);
  // Both the member name and its value are case-sensitive, and whatever doesn't match counts as
  // Invalid.
  for (const char* odd : {R"({"Result":"valid"})", R"({"result":"Valid"})", "{}"})
    EXPECT_EQ(Answer<ConsumePromoCodeRequest>(odd).Result, Invalid) << odd;

  const char* clan =
      R"({"clan":{"key":"c","usePassword":false,"members":[],"clanChestStartTime":1,"clanChestEndTime":2,"clanChestGraceEndTime":3,"clanChestClaimed":false,"clanChestContributors":{"me":1},"clanChestState":"RUNNING"}})";
  EXPECT_TRUE(Answer<GetClanInfoRequest>(clan).Clan.ClanChest.IsParticipating("me"));
  // An unknown state makes the whole response unreadable, so even the clan's key is empty.
  EXPECT_EQ(
      Answer<GetClanInfoRequest>(std::string(clan).replace(std::string(clan).find("RUNNING"), 7, "Running").c_str())
          .Clan.Key,
      "");
  EXPECT_TRUE(
      Answer<GetClanInfoRequest>(R"({"clan":{"usePassword":false,"members":[]}})").Clan.ClanChest.IsEventActive());
}
