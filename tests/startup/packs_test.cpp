/*
 * Plays a customer for whom the server has packs on sale. Each test reaches the lobby, sends the
 * packs as inbox messages, which restarts the game, and then opens the shop. From there it taps
 * through the purchase like a player, and compares the list of packs and the balances with those
 * from before. Paying with money also involves a fake store, which has to be set up while the game
 * is starting.
 */
#include "engine/system/clock.h"
#include "net/account_actions.h"
#include "running_game.h"
#include "services/fake_services.h"
#include "shop/shop_pack_controller.h"
#include "shop/special_deal_window.h"

namespace {

// Packs that the server offers to one player.
struct PacksTest : RunningGame {
  using enum Usr::Data::InboxMessageTypes;
  // `more` is pasted in as raw JSON members before the closing brace, so it must not be empty or
  // end with a comma. `lastsUntil` is in seconds of UTC, and a pack with -1 stays. The asset is
  // the same for each pack, which is why the tests tap OneCard_Pack whatever the name is.
  static std::string Pack(const char* name, const std::string& more, int64_t lastsUntil = -1) {
    return R"({"key": ")" + std::string(name) + R"(", "name": ")" + name + R"(", "localizationName": ")" + name +
           R"(", "localizationTitle": ")" + name +
           R"(", "locations": {"Shop": ""}, "showPopup": "Never", "asset": "OneCard", "expiration": )" +
           std::to_string(lastsUntil) + ", " + more + "}";
  }
  void OfferToRichPlayer(std::vector<Message> packs) {
    // Unlocks the shop. The shop's tutorials are marked as finished below.
    Context().User->Actions->Accounts->ApplyCheat(true, false, {});
    Lib::DbDictionary<std::string, bool> lessons;
    for (const Db::TutorialStep& step : Context().User->Data.TutorialFlow) lessons.Set(step.Id, true);
    Context().User->Actions->Accounts->UpdateTutorial(lessons, {});
    // Gives the two requests above time to finish before Send restarts the game.
    Play("wait 0.5");
    Send(std::move(packs));
    Play("tap Shop\nwait 1");
  }
  // Takes the same steps as OpenLobby, but starts the fake services between the intro scene and
  // the agreement.
  void OfferForMoney(const char* services) {
    Play("scene Intro");
    FakeServices::Start(Json::Parse(services), Files() / "client")->Log = [](const std::string&) {};
    Agree();
    WaitForLobby();
    TakeGift();
    OfferToRichPlayer(
        {{ShopOffer,
          Pack(
              "royal",
              R"("chest": "wooden_1", "storeIds": {"android": "vyx_android_offerpack1_0199"}, "reward": {"SC": 0, "HC": 400, "Units": {}, "SummonerGear": []})"),
          1}});
  }
  std::string Packs() {  // Lists the packs from top to bottom.
    std::string names;
    for (const auto& pack : Host.World.GetAll<Ui::ShopPackController>()) names += pack->Pack()->Name + " ";
    return names;
  }
};

}  // namespace

TEST_F(PacksTest, MostImportantPackIsOnTopUntilItExpires) {
  OpenLobby();
  const char* terms =
      R"("priceHard": 35, "reward": {"SC": 300, "HC": 0, "Units": {"Goblin1": 30}, "SummonerGear": []})";
  // The priorities arrive as 5, 1, 3, so the expected list proves sorting. The five seconds begin
  // before the restart in Send, so the shop must be open before they are over.
  OfferToRichPlayer({{ShopOffer, Pack("five", terms, Engine::Clock::UtcSeconds() + 5), 5},
                     {ShopOffer, Pack("one", terms), 1},
                     {ShopOffer, Pack("three", terms), 3}});
  EXPECT_EQ(Packs(), "five three one ");
  Play("wait 5");
  EXPECT_EQ(Packs(), "three one ");
}

TEST_F(PacksTest, PackCanBeBoughtWithGems) {
  OpenLobby();
  OfferToRichPlayer(
      {{ShopOffer, Pack("gear", R"("priceHard": 20, "reward": {"SC": 300, "HC": 0, "Units": {}, "SummonerGear": []})"),
        1}});
  // Read after the preparations, so that the differences below come from the purchase alone.
  int coins = Context().User->Profile.SoftCurrency, gems = Context().User->Profile.HardCurrency;
  Play("tap OneCard_Pack\nwait 1");
  Ref<Ui::ShopSpecialDealController> deal = Host.World.Get<Ui::ShopSpecialDealController>();
  EXPECT_EQ(deal->ImgCostIcon->GetSprite(), deal->ImgGem);  // The price is in gems, not in coins.
  Play("tap BtnBuy\nwait 3\nexpect no NewShopSpecialDealWindow");
  EXPECT_EQ(Context().User->Profile.SoftCurrency, coins + 300);
  EXPECT_EQ(Context().User->Profile.HardCurrency, gems - 20);
  EXPECT_EQ(Packs(), "");
}

TEST_F(PacksTest, PackCanBeBoughtWithMoney) {
  // The answers are used in turn: the first attempt is cancelled, the second succeeds. The window
  // has to stay open in between, because BtnBuy is tapped again without reopening it.
  OfferForMoney(R"({"IStore.buy": ["cancelled", {}]})");
  int gems = Context().User->Profile.HardCurrency;
  Play("tap OneCard_Pack\nwait 1\ntap BtnBuy\nwait 1");
  EXPECT_EQ(Context().User->Profile.HardCurrency, gems);
  Play("tap BtnBuy\nwait for ChestRewardWindow\nwait 1\nexpect RewardChest_wooden\nexpect no NewShopSpecialDealWindow");
  // A lower bound, because the reward also includes a chest.
  EXPECT_GE(Context().User->Profile.HardCurrency, gems + 400);
  EXPECT_EQ(Packs(), "");
}

// Without the message, players would only see the price again, as if they hadn't paid.
TEST_F(PacksTest, FailedVerificationIsReportedImmediately) {
  OfferForMoney("{}");
  Engine::HttpClient http;
  // Goes straight to the server instead of through the proxy. The loop below waits for the answer,
  // so the server already refuses purchases when the player taps.
  auto call = http.Start({.Url = Server.Url() + "/fault?do=refuse&action=purchase&with=busy"});
  while (!call->IsDone) http.Update();
  Play("tap OneCard_Pack\nwait 1\ntap BtnBuy\nwait 2\nexpect NewShopSpecialDealWindow\nexpect MessageWindow");
}
