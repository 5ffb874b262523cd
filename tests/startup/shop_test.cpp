/*
 * Exercises the shop page: its packs, daily card offers, prices, and the detours that players take
 * when they lack coins or gems. Many tests edit the player's profile in the client directly, as if
 * a response from the server had changed it, and then reopen the page or wait for its timers to
 * notice. Where the server has to agree, as with charged prices, the test changes the server's
 * database instead and restarts. Times are set a few seconds ahead, so the waits in the scripts
 * have to match them.
 */
#include "cards/card_info_param.h"
#include "data/user.h"
#include "res/resource_manager.h"
#include "running_game.h"
#include "shop/shop_bazaar_controller.h"
#include "shop/shop_content_controller.h"
#include "shop/shop_pack_controller.h"
#include "ui_common/time_utils.h"

using namespace App::Ui;
using App::Usr::Data::Offers;
using App::Usr::Data::ShopOfferMessage;

namespace {

struct ShopTest : RunningGame {
  void OpenShop() {
    OpenLobby();
    Play("tap Shop\nwait 0.5");
  }
  // Looked up at each call, so it also finds the controller of a page that was created later. The
  // page must exist.
  ShopContentController& Shop() { return *Host.World.Get<ShopContentController>(); }
  App::Usr::Data::UserProfile& Player() { return Context().User->Profile; }

  // Adds a pack, as the server would. `seconds` is -1 for a pack that doesn't expire.
  void OfferPack(int id, int priority, const std::string& card, int64_t seconds, int gems = 10) {
    // Changes just the client's copy of the inbox. The page shows the pack after its packs have
    // been refreshed.
    auto pack = std::make_shared<ShopOfferMessage>();
    pack->Id = id;
    pack->Priority = priority;
    pack->PrefabName = "OneCard";
    pack->PriceHard = gems;
    pack->OfferTypes.Set("Shop", "");
    // In milliseconds: 5 seconds become the current time plus 5000.
    pack->LastsUntil = seconds < 0 ? -1 : TimeUtils::UnixTimeNowMilliseconds() + seconds * 1000;
    pack->Reward.emplace();
    pack->Reward->Units.Set(card, 1);
    Player().Inbox.Messages[id] = pack;
  }
  // Lists the page from top to bottom: the priorities of the packs, and the names of the categories.
  std::string Page() {
    // Parts that are neither a pack nor a category are left out. A page with two packs starts like
    // "3 1 OffersShopCategory ".
    std::string page;
    for (const Ref<Engine::Object>& part : Shop().ShopView()->ShopContentPanel->Children()) {
      Ref<ShopPackController> pack = part->Get<ShopPackController>();
      if (pack) page += std::to_string(pack->Pack()->Priority) + " ";
      else if (part->Name.ends_with("Category")) page += part->Name + " ";
    }
    return page;
  }
};

}  // namespace

TEST_F(ShopTest, PacksAreSortedWithoutGaps) {
  OpenShop();
  const std::string others = "OffersShopCategory ChestShopCategory CoinsShopCategory GemsShopCategory ";
  EXPECT_EQ(Page(), others);
  App::Usr::Data::CardInfo& maxedCard = *Player().Cards.OwnedCards.Find(Context().User->CurrentTeam().front()->Id);
  // At its highest level the card has more than one star. The name of the portrait then tells
  // whether the pack shows the card as the player owns it.
  maxedCard.Level = maxedCard.MaxLevel();
  // Added in the order 5, 1, 3 to prove the sorting. The first pack expires after 5 s, which the
  // waits of 0.5 s and 6 s below exceed.
  OfferPack(101, 5, maxedCard.Id, 5);
  OfferPack(102, 1, "Goblin1", -1);
  OfferPack(103, 3, "Crab1", 100);
  OfferPack(104, 9, "Crab1", -1, 0);  // A gift, which the inbox shows instead.
  Shop().ContentLoader.RefreshSpecialPacks(false);
  Play("wait 0.5");
  EXPECT_EQ(Page(), "5 3 1 " + others);
  EXPECT_GT(maxedCard.Stars(), 1);
  EXPECT_TRUE(
      Shop().ShopView()->ShopContentPanel->Find("Portrait_" + maxedCard.Id + "_" + std::to_string(maxedCard.Stars())));
  Play("wait 6");
  EXPECT_EQ(Page(), "3 1 " + others);
  EXPECT_FALSE(Shop().ContentLoader.SpecialPacks()[0]->LblTimer->Owner()->IsActive());
  // This pack would have lasted 100 s. It disappears because its message is gone when the page is
  // opened again.
  Player().Inbox.Messages.erase(103);
  Play("tap Cards\nwait 0.3\ntap Shop\nwait 0.5");
  EXPECT_EQ(Page(), "1 " + others);
}

TEST_F(ShopTest, CardPriceRisesAndDiscountExpires) {
  OpenShop();
  Offers& offers = Player().Offers;
  ASSERT_GE(offers.CardOffers.size(), 2u);
  // After two purchases, the cost of 100 has risen to 300. The discount of 20 percent lowers that
  // to 240, which the ribbon shows while the full price is struck through.
  offers.CardOffers[1].BaseSCCost = 100;
  offers.CardOffers[1].BaseSCDiscount = 20;
  offers.CardOfferPurchases[1] = 2;
  // The game's data is const for its users. The test has to change it to let the discount end
  // soon.
  auto& items = const_cast<App::Db::Data&>(Context().User->Data).StoreItems.GetOrAdd("CardOffer");
  // In seconds, unlike the refresh time of the offers. Reopening the shop takes about one of the
  // four seconds, and the later wait of 5 s goes past the end.
  for (App::Db::StoreItem& item : items) item.SCDiscountTimestamp = TimeUtils::UnixTimeNow() + 4;
  Play("tap Cards\nwait 0.3\ntap Shop\nwait 0.5");
  std::string card = "OfferCard_" + offers.CardOffers[1].PrototypeId;
  auto price = [&] { return Host.World.Find(card)->Find("LblPrice")->Get<Engine::Label>()->Text(); };
  EXPECT_EQ(price(), "<s>300</s>");
  Play("expect RibbonDiscount/Text \"240\"\nwait 5\nexpect no RibbonDiscount");
  EXPECT_EQ(price(), "300");
}

TEST_F(ShopTest, NewDayClosesExpiredOffers) {
  OpenShop();
  Offers& offers = Player().Offers;
  std::string card = "Btn_OfferCard_" + offers.CardOffers[1].PrototypeId;
  Play("tap " + card + "\nwait 0.6\nexpect ShopOfferConfirmWindow");
  // The open window now belongs to an offer that is no longer in its place, so it must close with
  // a message instead of selling something else.
  std::swap(offers.CardOffers[1], offers.CardOffers[2]);  // As if a response had changed the offers.
  Play("wait 1.5\nexpect no ShopOfferConfirmWindow\nexpect MessageWindow\ntap BtnMessageOk\nwait 1");
  std::swap(offers.CardOffers[1], offers.CardOffers[2]);
  // The day ends one second from now. After that, the restored offer can be bought as usual, and
  // the purchase is counted under its index.
  offers.NextCardOfferRefreshTimestamp = TimeUtils::UnixTimeNowMilliseconds() + 1000;
  Play("wait 3\ntap " + card + "\nwait 0.6\ntap BtnBuy\nwait 1\ntap BtnClose\nwait 0.5");
  EXPECT_EQ(offers.CardOfferPurchases[1], 1);
  // Copied before the offer is removed, because the script below still needs the name.
  std::string removed = offers.CardOffers.back().PrototypeId;
  offers.CardOffers.pop_back();
  // The card stays on the page until the shop is opened again, which must not show it any more.
  Play("expect Btn_OfferCard_" + removed + "\ntap Cards\nwait 0.3\ntap Shop\nwait 0.3\nexpect no Btn_OfferCard_" +
       removed);
}

TEST_F(ShopTest, OffersRefreshEveryMidnight) {
  OpenShop();
  for (int night = 1; night <= 2; night++) {
    // The refresh is overdue, so the game has to fetch new offers by itself within 2.5 s. The
    // second round shows that it keeps watching the time after the first refresh.
    Player().Offers.NextCardOfferRefreshTimestamp = TimeUtils::UnixTimeNowMilliseconds() - 1000;
    Play("wait 2.5");
    EXPECT_GT(Player().Offers.NextCardOfferRefreshTimestamp, TimeUtils::UnixTimeNowMilliseconds()) << night;
  }
}

// The response that ends yesterday's quests also contains messages about them, which appear in the lobby.
TEST_F(ShopTest, NewDaysMessagesArriveImmediately) {
  OpenLobby();
  Json message =
      Json::Parse(R"({"inboxId": 99, "type": 3, "actionsTaken": 0, "payload": {"text": "STR_INBOX_QUEST"}})");
  Player().Inbox.Messages.emplace(99, App::Usr::Data::InboxMessageFactory::Create(message));
  // Together with the message above, this imitates the response: the next refresh has moved ahead.
  // The message must appear without a restart.
  Player().Offers.NextCardOfferRefreshTimestamp = TimeUtils::UnixTimeNowMilliseconds() + 48 * 3600'000;
  Play("wait 2.5\nexpect InboxMessageWindow");
}

TEST_F(ShopTest, MissingCurrencyLeadsToCategoryAndBack) {
  OpenLobby();
  std::string results;
  // Opens the shop as a window does when the player can't afford something. The flow's callbacks
  // record whether the player bought the missing currency or just left.
  auto visit = [&](const char* category) {
    auto flow = std::make_shared<NotEnoughResFlow>();
    flow->OnSuccess = [&] { results += "bought "; };
    flow->OnClose = [&] { results += "left "; };
    ShopContentController::OpenCategory(category, flow);
    Play("wait 0.6");
  };
  visit("CoinsShopCategory");
  // 1 is the top of the page, so a lower value means that it has scrolled down to the category.
  EXPECT_LT(Shop().ShopView()->ScrollPanel->NormalizedPosition().y, 0.9f);
  Shop().IAPLoaded = false;  // The store is slow, and the player looks around in the meantime.
  Shop().SetScrollToCategory("CoinsShopCategory");
  // The scroll to the category is still waiting for the store's products. Once the player has
  // dragged the page, it must not be moved again, so it is still at the top 3 s later.
  Play("drag Scroll to 640 1400 in 0.2\nwait 3");
  EXPECT_FLOAT_EQ(Shop().ShopView()->ScrollPanel->NormalizedPosition().y, 1);
  Shop().OnGemsBought();  // The player came for coins, not for gems.
  EXPECT_EQ(results, "");
  Shop().OnCoinsBought();
  // A second purchase must not report success again. Leaving the shop afterwards must not add
  // "left " either.
  Shop().OnCoinsBought();
  Play("tap Cards\nwait 0.3");
  EXPECT_EQ(results, "bought ");
  visit("GemsShopCategory");
  Play("tap Cards\nwait 0.3");
  EXPECT_EQ(results, "bought left ");
}

// The shop, the window and the server use the same price.
TEST_F(ShopTest, DisplayedPricesAreCharged) {
  OpenLobby();
  {
    // The server checks the balance when it charges, so changing the client's copy wouldn't be
    // enough. The block closes the database before the restart.
    Server::Store store(Files() / "server.db");
    Server::UpdateOtherAccount(store, Context().Session->UserKey(), [](Server::Account& account) {
      account.Profile.SoftCurrency = account.Profile.HardCurrency = 50'000;
    });
  }
  Restart();
  WaitForLobby();
  Play("tap Shop\nwait 0.5");
  // Keeps the digits and drops separators and tags, so "1,200" becomes 1200. A text without digits
  // gives 0, which the check for a positive price catches.
  auto number = [](std::string text) {
    std::erase_if(text, [](char c) { return c < '0' || c > '9'; });
    return std::atoi(text.c_str());
  };
  auto balance = [&] { return std::pair(Player().SoftCurrency, Player().HardCurrency); };
  std::string offer = Player().Offers.CardOffers[1].PrototypeId;
  // The object with the price, the button that opens the window, the button that buys, and the
  // coins that the item itself adds.
  struct {
    std::string Card, Button, Buy;
    int CoinsIn;
  } items[] = {{"ShopItem_coins_1", "ShopItem_coins_1", "BtnBuy", 200},
               {"OfferCard_" + offer, "Btn_OfferCard_" + offer, "BtnBuy", 0},
               {"ShopItem_silver", "ShopItem_silver", "BtnBuyByGems", 0}};
  for (const auto& item : items) {
    SCOPED_TRACE(item.Card);
    int price = number(Host.World.Find(item.Card)->Find("LblPrice")->Get<Engine::Label>()->Text());
    EXPECT_GT(price, 0);
    Play("tap " + item.Button + "\nwait 0.8");
    EXPECT_EQ(number(Host.World.Find("Costs")->Find("Amount")->Get<Engine::Label>()->Text()), price);
    auto [coins, gems] = balance();
    Play("tap " + item.Buy + "\nwait 2");
    auto [coinsLeft, gemsLeft] = balance();
    // Adds up what is missing in both currencies, so it works for either. If 200 coins cost 20
    // gems, the coins cancel out (200 received, 200 more left) and the gems leave 20.
    if (item.Buy == "BtnBuy") EXPECT_EQ(coins + item.CoinsIn - coinsLeft + gems - gemsLeft, price);
    else EXPECT_GT(gems, gemsLeft);  // The chest's content has been added.
    if (Host.World.Find("BtnClose")) Play("tap BtnClose\nwait 0.5");
  }
}

TEST_F(ShopTest, UnaffordableOfferLeadsToMatchingCategory) {
  OpenShop();
  Player().SoftCurrency = Player().HardCurrency = 0;
  Offers::CardOfferData& offer = Player().Offers.CardOffers[1];
  // Without discounts, the costs set below are the prices.
  offer.BaseSCDiscount = offer.BaseHCDiscount = 0;
  // The cost that isn't 0 decides the currency: 100 coins in the first round, 10 gems in the
  // second. The player has neither.
  for (bool isForGems : {false, true}) {
    offer.BaseSCCost = isForGems ? 0 : 100;
    offer.BaseHCCost = isForGems ? 10 : 0;
    Play("tap Cards\nwait 0.3\ntap Shop\nwait 0.5\ntap Btn_OfferCard_" + offer.PrototypeId +
         "\nwait 0.6\ntap BtnBuy\nwait for NotEnoughResourcesWindow\nwait 0.5\ntap BtnOK\nwait 3");
    ShopContentView& page = *Shop().ShopView();
    float position = page.ScrollPanel->NormalizedPosition().y;
    // Scrolls to the expected category explicitly. If the page was already there, its position
    // doesn't change. The wait of 3 s above lets the first scroll finish before the position is
    // read.
    page.ScrollContent({}, isForGems ? "GemsShopCategory" : "CoinsShopCategory");
    EXPECT_FLOAT_EQ(page.ScrollPanel->NormalizedPosition().y, position);
  }
}

TEST_F(ShopTest, HeroWindowStaysOpenWhileBuyingCoins) {
  OpenLobby();
  App::Usr::Data::CardInfo& hero = Player().Cards.OwnedCards.Find(Context().User->CurrentTeam().front()->Id)[0];
  // Enough copies for the upgrade, so that coins are the one thing missing.
  hero.Count = 50;
  Player().SoftCurrency = 0;
  Context().WindowManager->OpenWindow("CardInfoWindow", CardInfoParam{.UnitId = hero.Id});
  Play("wait 1\ntap BtnUpgrade_" + hero.Id + "\nwait for NotEnoughResourcesWindow\nwait 0.5\ntap BtnOK\nwait 1");
  // The last tap needs the hero's upgrade button, so it shows that the window is still there after
  // the detour to the shop.
  Play("tap ShopItem_coins_1\nwait 0.6\ntap BtnBuy\nwait 1.5\ntap BtnUpgrade_" + hero.Id);
}

TEST_F(ShopTest, BazaarShowsOffersAndPurchases) {
  OpenShop();
  // The test puts this shelf on the page itself. It gets its context, its shop and its place
  // before Load fills it with cards.
  Ref<Engine::Object> shelf =
      Context().ResourceManager->Instantiate("Prefabs/Ui/Components/Menu/MainFrame/Components/Shop/BazaarCategory");
  Ref<ShopBazaarController> bazaar = shelf->Get<ShopBazaarController>();
  bazaar->InjectUiContext(&Context());
  bazaar->Shop = &Shop();
  Shop().ShopView()->AddCategory(*bazaar, false);
  bazaar->Load();
  Play("wait 0.2");
  std::string cards;
  // Lists name, text and state of each card. A button that can't be pressed marks a card that has
  // been bought, as in "Btn_BazzarCard_HERO 5 taken, ".
  for (const Ref<ShopCardBazzarController>& card : shelf->FindAllInChildren<ShopCardBazzarController>()) {
    cards +=
        card->Name() + " " + card->View->LblName->Text() + (card->View->BtnBuy->IsInteractable() ? ", " : " taken, ");
  }
  EXPECT_EQ(cards,
            "Btn_BazzarCard_COIN 200, Btn_BazzarCard_GEM 30, Btn_BazzarCard_HERO 5 taken, Btn_BazzarCard_HERO 5, ");
}
