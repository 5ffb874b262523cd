#include <fmt/format.h>

#include "cards/card_controller.h"
#include "engine/draw/pixels.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "inbox/inbox_controller.h"
#include "player/hud_helper.h"
#include "running_game.h"

namespace {

// Messages from the server, which pop up in the lobby.
struct InboxTest : RunningGame {
  InboxTest() {
    Engine::Device.OpenUrl = [this](const std::string& address) { opened += address; };
    OpenLobby();
  }
  ~InboxTest() override { Engine::Device = {}; }

  size_t MessageCount() { return Context().User->Profile.Inbox.Messages.size(); }

  std::string opened;
};

using enum Usr::Data::InboxMessageTypes;

}  // namespace

TEST_F(InboxTest, MostImportantMessageComesFirst) {
  int last = Send({{PlainText, R"({"text": "Small news"})", 1},
                   {PlainText, R"({"text": "Great news", "buttonLabel": "STR_OK"})", 5},
                   // This message has nothing to show, so it doesn't delay the others.
                   {ClanDonationMessage, R"({"received": 3})", 9}});
  EXPECT_EQ(TextOf("LblMessage"), "Great news");
  Play("expect BtnOK \"OK\"\nexpect no ImgTick\nexpect no ImgBanner\nexpect no BtnBack\ntap BtnOK\nwait 1");
  EXPECT_EQ(TextOf("LblMessage"), "Small news");
  Play("expect ImgTick\ntap BtnOK\nwait 1\nexpect no InboxMessageWindow");
  EXPECT_EQ(Saved().GetInt("seenInboxMsg"), last - 1);
  EXPECT_EQ(MessageCount(), 1u);
}

TEST_F(InboxTest, MessagesCanHaveImageAndLink) {
  Engine::DataFolder(Files() / "pictures")
      .Write("Messages/hunt_default.png", Engine::EncodePng(Engine::Pixels(80, 30)));
  Send({{PlainText, R"({"text": "", "image": "hunt.png", "url": "https://example.com/hunt"})"}});
  Play("expect ImgBanner\nexpect no LblMessage\ntap BtnOK\nwait 1");
  EXPECT_EQ(opened, "https://example.com/hunt");
  Send({{PlainText, R"({"text": "Look", "url": "vyx://openshop"})"}});
  Play("tap BtnOK\nwait 1\nexpect no InboxMessageWindow");
  EXPECT_EQ(opened, "https://example.com/hunt");  // Links into the game aren't opened in the browser.
  EXPECT_EQ(MessageCount(), 0u);

  // The image can't be downloaded, so the message isn't shown and stays unanswered.
  Send({{PlainText, R"({"text": "Look", "image": "../hunt.png"})"}});
  Play("expect no InboxMessageWindow");
  EXPECT_EQ(MessageCount(), 1u);
}

TEST_F(InboxTest, GiftIsClaimedOnce) {
  int coins = Context().User->Profile.SoftCurrency;
  std::string offer = R"("key": "present", "expiration": -1, "reward": {"SC": 70, "HC": 0, "SummonerGear": []})";
  int id = Send({{ShopOffer, "{\"asset\": \"../Figure\", " + offer + "}", 1},
                 {ShopOffer, "{\"asset\": \"Gift\", \"localizationTitle\": \"STR_THANKS\", " + offer + "}"}});
  Play("wait for GiftMessageWindow\nwait 0.5\nexpect Gift/LblTitle \"Thanks!\"\nexpect no NetLoading");
  Play("tap BtnClaim\nwait 0.5\nexpect no GiftMessageWindow");
  EXPECT_TRUE(App::Ui::HudHelper::GetHud()->IsCounting());  // The coins fly to their counter.
  EXPECT_EQ(Context().User->Profile.SoftCurrency, coins + 70);
  EXPECT_EQ(Saved().GetInt("seenInboxMsg"), id);
  Restart();
  WaitForLobby();
  Play("expect no GiftMessageWindow");
}

// The cards' bars already include the new copies. The first copy of a new card is the card itself.
TEST_F(InboxTest, MessageCardsShowUpdatedCounts) {
  std::string reward = R"("reward": {"SC": 0, "HC": 0, "Units": {"Peasant1": 3, "Druid1": 5}, "SummonerGear": []}})";
  std::string gift = R"("reward": {"SC": 0, "HC": 0, "Units": {"Peasant1": 3}, "SummonerGear": []}})";
  struct {
    Message Content;
    std::string Window, Button, Cards;
  } cases[] = {{{ClanDonationMessage, R"({"received": 3, "donators": {"Bo": 3}, )" + gift},
                "ClanDonationWindow",
                "BtnOk",
                "Peasant1 "},
               {{PlainText, R"({"text": "Thanks", )" + reward}, "PromoRewardWindow", "BtnOK", "Druid1 Peasant1 "}};
  for (const auto& [message, window, button, cards] : cases) {
    int copies = Context().User->FindCard("Peasant1")->Count;
    Send({message});
    Play("wait for " + window + "\nwait 0.5");
    std::map<std::string, std::string> bars;
    for (const auto& card :
         Context().WindowManager->GetWindow(window)->Owner()->FindAllInChildren<App::Ui::CardController>())
      bars[card->Id()] = card->CardCounterBar()->Text->Text();
    Play("tap " + button + "\nwait 1");
    EXPECT_EQ(Context().User->FindCard("Peasant1")->Count, copies + 3);
    std::string shown;
    for (const auto& [id, text] : bars) {
      const Usr::Data::CardInfo& card = *Context().User->FindCard(id);
      EXPECT_EQ(text, fmt::format("{} / {}", card.Count, card.CopiesRequired())) << id;
      shown += id + " ";
    }
    EXPECT_EQ(shown, cards);
    EXPECT_EQ(MessageCount(), 0u);
  }
}

// The gems fly to the counter, which shows the right number in the end.
TEST_F(InboxTest, SeasonGemsReachCounter) {
  Engine::DataFolder(Files() / "pictures")
      .Write("Events/TrophyExchange_default.jpg", Engine::EncodePng(Engine::Pixels(80, 30)));
  int gems = Context().User->Profile.HardCurrency;
  Send({{TrophiesToGemsMessage, R"({"trophies": 500, "reward": {"SC": 0, "HC": 7, "SummonerGear": []}})"}});
  Play("wait for TrophyExchangeWindow\nwait 1\ntap BtnClaim\nwait 0.3\nexpect HudGemsPanel/Text \"" +
       std::to_string(gems) + "\"\nwait 2\nexpect HudGemsPanel/Text \"" + std::to_string(gems + 7) + "\"");
  EXPECT_FALSE(App::Ui::HudHelper::GetHud()->IsCounting());
}

// These gems fly as soon as the window opens, but the player only gets them when it closes.
TEST_F(InboxTest, SubscriptionGemsReachCounter) {
  int gems = Context().User->Profile.HardCurrency;
  Send({{VipRenewed, R"({"reward": {"SC": 0, "HC": 30, "SummonerGear": []}})"}});
  std::string total = std::to_string(gems + 30);
  Play("wait for ShopGemsThxWindow\nwait 4\nexpect HudGemsPanel/Text \"" + total + "\"");
  EXPECT_EQ(Context().User->Profile.HardCurrency, gems);
  Play("tap BtnBack\nwait 1\nexpect HudGemsPanel/Text \"" + total + "\"");
  EXPECT_EQ(Context().User->Profile.HardCurrency, gems + 30);
}

// Offers stay on the server, so the device remembers which ones have popped up.
TEST_F(InboxTest, OffersPopUpAsConfigured) {
  auto offer = [](const char* popup) {
    return R"({"asset": "Gift", "key": "present", "expiration": -1, "showPopup": ")" + std::string(popup) + "\"}";
  };
  auto expectPopup = [&](bool expected) {
    Play(std::string("wait for UiSceneMap\nwait 1\nexpect ") + (expected ? "" : "no ") + "GiftMessageWindow");
  };
  Send({{ShopOffer, offer("Never")}});
  expectPopup(false);
  int once = Send({{ShopOffer, offer("Once")}});
  expectPopup(true);
  Context().InboxController->SaveMessageId(once);
  Restart();
  expectPopup(false);
  int always = Send({{ShopOffer, offer("Always")}});
  Context().InboxController->SaveMessageId(always);
  Restart();
  expectPopup(true);
  Context().WindowManager->CloseWindow("GiftMessageWindow");
  Context().UiManager->LoadScene("MapScene", {.MainFrameSection = "Landing"});
  Play("wait 1");
  expectPopup(false);
}

TEST_F(InboxTest, ExpiredOfferIsSkipped) {
  Context().WindowManager->OpenWindow("QuitWindow");
  Json offer = Json::Parse(R"({"inboxId": 99999999, "type": 5, "actionsTaken": 0, "payload": {"asset": "OneCard",
    "key": "late", "priceHard": 10, "expiration": )" +
                           std::to_string(Engine::Clock::UtcSeconds() + 2) + "}}");
  Context().User->Profile.Inbox.Messages.emplace(99999999, Usr::Data::InboxMessageFactory::Create(offer));
  Context().InboxController->CheckInbox();
  Play("wait 3\ntap BtnCancel\nwait 1.5\nexpect no NewShopSpecialDealWindow");
  EXPECT_EQ(Saved().GetInt("seenInboxMsg"), 99999999);
}

TEST_F(InboxTest, WaitsForOtherWindowsToClose) {
  Json news = Json::Parse(R"({"inboxId": 99, "type": 3, "actionsTaken": 0, "payload": {"text": "News"}})");
  Context().User->Profile.Inbox.Messages.emplace(99, Usr::Data::InboxMessageFactory::Create(news));
  Context().WindowManager->OpenWindow("QuitWindow");
  Context().InboxController->CheckInbox();
  Play("wait 1\nexpect no InboxMessageWindow\ntap BtnCancel\nwait 1\nexpect InboxMessageWindow");
}
