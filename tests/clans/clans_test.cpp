/*
 * Checks the clan chat with its card requests and donations, the panel for requesting cards, the
 * page of the clan chest, and the rules for clan names. The fixture registers the needed modules,
 * signs in as "me", and connects a chat to the clan "owls". Tests play the server by passing
 * message lists to SyncWithMessages and then read the rows that the chat has made of them.
 * Donation limits come from the database record that the fixture sets, and the player's own counts
 * come from the profile.
 */
#include "../cards/cards_test.h"
#include "clans/active_clan_controller.h"
#include "clans/card_request_controller.h"
#include "clans/chat_controller.h"
#include "clans/create_clan_controller.h"
#include "clans/register.h"
#include "clans/request_card_message.h"
#include "player/register.h"
#include "social/register.h"

namespace {

using App::Net::Api::Clan;
using App::Net::Api::ClanChatMessage;
using Chat = std::vector<ClanChatMessage>;

struct ClansTest : CardsTest {
  ClansTest() {
    // The modules are registered before the chat prefab is loaded, because its components come
    // from them.
    App::RegisterPlayer(world);
    App::RegisterSocial(world);
    App::RegisterClans(world);
    // These limits reappear in the tests: 10 cards for a request, 2 from each member, and 40
    // donations a day.
    database.ClanDonations.Set("Common", {.DailyLimit = 40, .DonationAmount = 2, .RequestAmount = 10, .RewardSC = 5});
    ui->Context.Session = session.Session.get();
    // This key tells the player's own requests and donations from those of other members.
    session.Session->SetUserKey("me");
    Ref<Engine::Object> made =
        Engine::Instantiate(world.Templates.Load("Prefabs/Ui/Components/Menu/MainFrame/Components/Clans/Chat"),
                            ui->SceneCanvas->BottomPanel);
    chat = made->Get<ChatController>();
    clan.Key = "owls";
    chat->OnClanInfoLoaded(clan);  // The game loads the clan before its chat is opened.
    chat->ConnectToClan(clan);
    Frames(1);
  }

  // Both ends are included, so TextMessages(2, 4) makes three messages. The index becomes the Id
  // of the row.
  static Chat TextMessages(int from, int to) {
    Chat lines;
    for (int i = from; i <= to; i++)
      lines.push_back({.SenderKey = "bo",
                       .Index = i,
                       .Type = "plain_text",
                       .Name = "Bo",
                       .Payload = Json::Object({{"text", "Hello"}})});
    return lines;
  }
  // `receivedBy` maps the key of a member to the number of cards donated so far.
  static ClanChatMessage CardRequest(int index, const std::string& card, Json receivedBy = Json::Object()) {
    return {.SenderKey = "hana",
            .Index = index,
            .Type = "card_request",
            .Name = "Hana",
            .Payload =
                Json::Object({{"cardRequested", card}, {"receiveLimit", 10}, {"receivedBy", std::move(receivedBy)}})};
  }
  std::string VisibleMessages() {
    std::string rows;
    for (const Ref<Message>& row : chat->Messages()) rows += std::to_string(row->Id) + " ";
    return rows;
  }

  Clan clan;
  Ref<ChatController> chat;
};

TEST_F(ClansTest, ChatSyncsWithServerMessages) {
  EXPECT_TRUE(chat->ChatBtn->IsInteractable());
  // The cases run on the same chat, so each one starts with the rows of the one before. Messages
  // that are absent from a new list lose their rows, at either end. An empty list is the exception
  // and leaves the rows as they are.
  struct Case {
    Chat News;
    std::string Rows;
  } cases[] = {{TextMessages(1, 5), "1 2 3 4 5 "},
               {TextMessages(2, 6), "2 3 4 5 6 "},
               {TextMessages(2, 4), "2 3 4 "},
               {TextMessages(7, 9), "7 8 9 "},
               {{}, "7 8 9 "},
               {TextMessages(8, 8), "8 "}};
  for (const Case& step : cases) {
    chat->SyncWithMessages(step.News);
    EXPECT_EQ(VisibleMessages(), step.Rows);
  }
  EXPECT_FALSE(chat->LblNoMessages->IsActiveSelf());

  // An open request is kept longer than the messages after it. Removing those mustn't recreate the rows that stay.
  chat->SyncWithMessages(TextMessages(8, 12));
  // The row of message 12. It has to be the same object after the next sync, where it is in fourth
  // place behind 8, 10 and 11.
  Ref<Message> last = chat->Messages().back();
  Chat kept = TextMessages(10, 13);
  kept.insert(kept.begin(), TextMessages(8, 8)[0]);
  chat->SyncWithMessages(kept);
  EXPECT_EQ(VisibleMessages(), "8 10 11 12 13 ");
  EXPECT_EQ(chat->Messages()[3], last);

  Chat odd = TextMessages(1, 3);
  odd[1].Type = "sticker";  // A type that only a newer version of the game supports.
  chat->SyncWithMessages(odd);
  EXPECT_EQ(VisibleMessages(), "1 3 ");
  // A request for a card that isn't in the database is skipped like an unknown type, and the
  // messages around it still appear.
  odd[1] = CardRequest(2, "NoSuchCard1");
  chat->SyncWithMessages(odd);
  EXPECT_EQ(VisibleMessages(), "1 3 ");
  chat->DisconnectFromClan();
  EXPECT_EQ(VisibleMessages(), "");
}

TEST_F(ClansTest, ChatIgnoresTagsInPlayerTexts) {
  Chat messages = TextMessages(1, 1);
  // If the tag were applied, the text would be 900 units high and the row would grow far beyond
  // the limit below.
  messages[0].Payload.Set("text", "<size=900>Me!</size>");
  chat->SyncWithMessages(messages);
  // The size of the row is known only after the layout has run.
  Frames(2);
  EXPECT_LT(chat->Messages()[0]->Get<Engine::Rectangle>()->Size().y, 250);
}

TEST_F(ClansTest, DonationsShowImmediatelyAndNeverDecrease) {
  AddCard("A1", 2, 7);
  // The rows are for the same card. They share the player's copies, which is checked after the
  // first donation.
  chat->SyncWithMessages({CardRequest(1, "A1", Json::Object({{"anna", 3}})), CardRequest(2, "A1")});
  Ref<RequestCardMessage> request = chat->Messages()[0]->Get<RequestCardMessage>();
  Ref<RequestCardMessage> other = chat->Messages()[1]->Get<RequestCardMessage>();
  EXPECT_EQ(request->CardsCountTxt->Text(), "3 / 10");
  EXPECT_FLOAT_EQ(request->ImgBarFill->Fill(), 0.3f);
  // The player has 7 copies and needs 4 for the next level.
  EXPECT_EQ(request->YouHaveTxt->Text(), "Yours: 7/4");

  request->BtnDonate->Click();
  EXPECT_EQ(request->CardsCountTxt->Text(), "4 / 10");
  // The other row has to follow as well, because the donated copy is missing there too.
  EXPECT_EQ(other->YouHaveTxt->Text(), "Yours: 6/4");
  EXPECT_NE(Sent().find("donate_cards"), std::string::npos);
  request->BtnDonate->Click();
  EXPECT_EQ(request->CardsCountTxt->Text(), "5 / 10");
  request->BtnDonate->Click();  // Each member can donate at most two cards to this request.
  EXPECT_EQ(request->CardsCountTxt->Text(), "5 / 10");

  // The server has counted only one of the two donations so far.
  chat->SyncWithMessages({CardRequest(1, "A1", Json::Object({{"anna", 3}, {"me", 1}})), CardRequest(2, "A1")});
  // The server's numbers add up to 3 + 1 = 4, but the row keeps the 5 it has already shown. It is
  // also the same row object as before the sync.
  EXPECT_EQ(request->CardsCountTxt->Text(), "5 / 10");
  EXPECT_FALSE(request->CanDonate());
}

TEST_F(ClansTest, DonationRequiresSpareCopiesAndDailyLimit) {
  // One spare copy is enough and none is too few. The third card is at its highest level, where
  // even 9 copies don't help, and the last case has used up the daily limit of 40.
  struct Case {
    int Level, Count, Today;
    bool Can;
  } cases[] = {{2, 1, 0, true}, {2, 0, 0, false}, {5, 9, 0, false}, {2, 5, 40, false}};
  // The donation count is valid only for the day of this timestamp, so it has to be current for
  // the limit to apply.
  profile.DailyDonationTimestamp = Engine::Clock::UtcMilliseconds();
  int index = 0;
  for (const Case& test : cases) {
    AddCard("A2", test.Level, test.Count);
    profile.DailyDonations.Set("Common", test.Today);
    // Removes the row of the previous case, so that the next request is the only one and is found
    // at index 0.
    chat->DisconnectFromClan();
    chat->SyncWithMessages({CardRequest(++index, "A2")});
    EXPECT_EQ(chat->Messages()[0]->Get<RequestCardMessage>()->CanDonate(), test.Can) << index;
  }
  profile.DailyDonationTimestamp = 0;  // Starts a new day.
  EXPECT_TRUE(chat->Messages()[0]->Get<RequestCardMessage>()->CanDonate());
  ClanChatMessage own = CardRequest(++index, "A2");
  own.SenderKey = "me";
  // The player can't donate to a request of their own, so the whole button is hidden.
  chat->SyncWithMessages({own});
  EXPECT_FALSE(chat->Messages()[0]->Get<RequestCardMessage>()->BtnDonate->Owner()->IsActive());
}

TEST_F(ClansTest, CardRequestHasCooldown) {
  for (int seconds : {0, 2}) {
    // The millisecond puts the first timestamp just into the past, so that the cooldown is over.
    // The second one lies 1.999 seconds ahead.
    profile.NextClanCardRequestTimeStamp = Engine::Clock::UtcMilliseconds() + seconds * 1000 - 1;
    chat->CardRequester.Init(*chat);
    EXPECT_EQ(chat->RequestCard->IsInteractable(), seconds == 0);
  }
}

// Cards at their maximum level (A2 and A8) are never listed, because the player needs no more copies of them.
TEST_F(ClansTest, EpicCardsCanBeRequestedShortlyBeforeChestCloses) {
  Lib::DbDictionary<std::string, std::string> globals;
  for (const char* name : {"MinionMaxLevelCommon", "MinionMaxLevelEpic"}) globals.Set(name, "5");
  globals.Set("ClanEpicCardRequestDuration", "300");
  database.SetGlobals(App::Db::Globals(globals));
  AddCard("A1", 2);
  AddCard("A2", 5);
  AddCard("A4", 2);
  AddCard("A8", 5);
  constexpr int64_t minute = 60'000;
  // Epic cards may be requested during the last 300 seconds, which is 5 minutes. With 6 minutes
  // left it is still too early.
  clan.ClanChest.EndTime = Engine::Clock::UtcMilliseconds() + 6 * minute;
  chat->OnClanInfoLoaded(clan);
  Ref<ClansContentController> clans =
      Make<ClansContentController>(R"({"is": "Prefabs/Ui/Components/Menu/MainFrame/ClansContent"})");
  Ref<CardRequestController> panel = Make<CardRequestController>(
      R"({"is": "Prefabs/Ui/Components/Menu/MainFrame/Components/Clans/CardRequestWindow"})");
  panel->Open(*clans, *chat);
  auto cards = [&] {
    std::string ids;
    for (const Ref<CardController>& card : panel->PnlCards->FindAllInChildren<CardController>())
      ids += card->Id() + " ";
    return ids;
  };
  EXPECT_EQ(cards(), "A1 ");
  // Leaves 4 minutes until the chest closes. The panel isn't told about it and has to add A4 by
  // itself within the wait below.
  Engine::Clock::ShiftDate(2 * minute);
  Wait(1.1);
  EXPECT_EQ(cards(), "A4 A1 ");
  // The clock is shared, so the shift is undone before other code reads the time.
  Engine::Clock::ShiftDate(-2 * minute);

  chat->Owner()->DestroyNow();  // The window closes if the player is removed from the clan.
  Wait(2);
  // The reference becomes false when the panel has been destroyed.
  EXPECT_FALSE(panel);
}

// Checks the page of the clan chest in each state of the chest, and with different numbers of victories.
TEST_F(ClansTest, ClanChestFollowsEventState) {
  using enum App::Net::Api::ClanChestEvent::EventState;
  // The numbers are totals. From one tier to the next the clan needs 10, then 15, then 25 more
  // victories.
  database.ClanChestTiers = {{.Victories = 10}, {.Victories = 25}, {.Victories = 50}};
  profile.ClanKey = clan.Key;
  Ref<ActiveClanController> page =
      Engine::Instantiate(world.Templates.Load("Prefabs/Ui/Components/Menu/MainFrame/Components/Clans/ActiveClan"),
                          ui->SceneCanvas->BottomPanel)
          ->Get<ActiveClanController>();
  page->EventCntr->Init(*page);
  // Shows the chest in the given state. The victories of the clan are the sum of both
  // contributors, and `own` is the player's share.
  auto showChest = [&](App::Net::Api::ClanChestEvent::EventState state, int own, int others) {
    int64_t now = Engine::Clock::UtcMilliseconds(), hour = 3'600'000;
    // The times have the same distance from now in each call, so differences in the page come from
    // the state and the victories.
    clan.ClanChest = {.State = state, .StarTime = now + hour, .EndTime = now + hour, .EndGraceTime = now + 2 * hour};
    clan.ClanChest.Contributors.Set("me", own);
    clan.ClanChest.Contributors.Set("bo", others);
    page->ClanCntr->Show(clan);
    page->EventCntr->Open();
    // The search includes inactive objects, because parts of the page can be hidden.
    return page->Owner()->FindInChildren<ClanChestEventController>(Engine::Include::Inactive);
  };
  // Progress is counted within the current tier. 30 victories are 5 beyond the second tier of 25,
  // so the bar shows 5 of 25, or 0.2. Reaching a tier exactly starts the next one at zero, except
  // for the last, which shows a full bar.
  struct Case {
    int Victories;
    const char* Progress;
    const char* Level;
    float Fill;
  } cases[] = {{0, "0/10", "Level: 1/3", 0},
               {9, "9/10", "Level: 1/3", 0.9f},
               {10, "0/15", "Level: 2/3", 0},
               {30, "5/25", "Level: 3/3", 0.2f},
               {50, "Max", "Level: 3/3", 1}};
  for (const Case& test : cases) {
    auto chest = showChest(RUNNING, 0, test.Victories);
    EXPECT_EQ(chest->LblProgress->Text(), test.Progress);
    EXPECT_EQ(chest->LblChestLevel->Text(), test.Level);
    EXPECT_FLOAT_EQ(chest->ImgBarFill->Fill(), test.Fill);
  }
  EXPECT_FALSE(showChest(CLAIMING, 0, 30)->BtnClaim->Owner()->IsActiveSelf());  // The player has never won.
  EXPECT_FALSE(showChest(CLAIMING, 1, 8)->BtnClaim->Owner()->IsActiveSelf());   // The first tier isn't reached.
  // One victory of the player and nine of others make 10, which is exactly the first tier.
  auto chest = showChest(CLAIMING, 1, 9);
  EXPECT_TRUE(chest->BtnClaim->Owner()->IsActiveSelf());
  EXPECT_FALSE(chest->ImgLock->IsActiveSelf());
  // The result isn't needed, because the page updates the same controller that `chest` already
  // points to.
  showChest(CLOSED, 1, 9);
  EXPECT_FALSE(chest->PnlClaim->IsActiveSelf());
  EXPECT_TRUE(chest->ImgLock->IsActiveSelf());
  EXPECT_FALSE(chest->ImgBarBg->Owner()->IsActiveSelf());
}

// The accepted names start with a letter and have at least two characters, among them spaces,
// digits and underscores. A hyphen, a leading digit or underscore, and a character outside ASCII
// are refused.
TEST(CreateClan, ValidatesNames) {
  for (const char* fine : {"ab", "a b", "a_1", "Night Owls"})
    EXPECT_TRUE(CreateClanController::ValidateName(fine)) << fine;
  for (const char* wrong : {"", "A", "1ab", "_ab", "a-b", "Eulen\xC3\xA4"})
    EXPECT_FALSE(CreateClanController::ValidateName(wrong)) << wrong;
  // The four-byte character is removed and the spaces on both sides of it stay. The two-byte
  // character is kept, so the filter doesn't simply drop what isn't ASCII.
  EXPECT_EQ(CreateClanController::RemoveEmoji("Hi \xF0\x9F\xA6\x89 \xC3\xA4!"), "Hi  \xC3\xA4!");
  EXPECT_EQ(CreateClanController::RemoveEmoji("\xF0\x9F\xA6\x89"), "");
}

}  // namespace
