/*
 * Follows purchases from the store on the device to the server, which credits them, and back to
 * the store, which is told to consume them. The fake store's answers are scripted in JSON, so a
 * test can cancel, delay or withhold a purchase and restart the game in the middle. Two strings
 * record what happened: one collects the calls to the services, the other the callbacks in the
 * order in which they came. The tests compare these with the player's gems, since a purchase must
 * be credited once, however often it is reported.
 */
#include "data/user.h"
#include "net/shop_actions.h"
#include "running_game.h"
#include "services/ad_controller.h"
#include "services/fake_services.h"
#include "shop/iap_controller.h"

namespace {

// A player with a store on their device.
struct PurchaseTest : RunningGame {
  // `services` maps a call to its answer, or to a list of answers for successive calls. Calls
  // without an entry succeed.
  void OpenLobbyWith(const char* services) {
    Play("scene Intro");
    fakes = FakeServices::Start(Json::Parse(services), Files() / "client");
    fakes->Log = [this](const std::string& line) { calls += line + "\n"; };
    Agree();
    WaitForLobby();
    TakeGift();
  }
  int Gems() { return Context().User->Profile.HardCurrency; }
  // Appends one entry to `results` when the purchase ends, such as "bought vyx_android_1 " or
  // "failed 1 ". An unfinished purchase leaves no entry.
  void Buy(const std::string& product) {
    Context().IapController->Buy(
        product, [this](const std::string& id) { results += "bought " + id + " "; },
        [this](int code, const std::string&) { results += "failed " + std::to_string(code) + " "; });
  }
  int Count(std::string_view call) {
    int count = 0;
    // Each search starts one character after the previous match, so the loop ends when nothing
    // more is found.
    for (size_t at = calls.find(call); at != calls.npos; at = calls.find(call, at + 1)) count++;
    return count;
  }

  Ref<FakeServices> fakes;
  std::string calls, results;
};

}  // namespace

TEST_F(PurchaseTest, PendingPurchasesArriveAfterRestart) {
  OpenLobbyWith(R"({"IStore.buy": "pending"})");  // As if the game had been killed right after the purchase.
  int before = Gems();
  Buy("vyx_android_2");
  Buy("vyx_android_1");
  Play("wait 0.5");
  EXPECT_EQ(Gems(), before);
  // The pending purchases have credited nothing so far. After the restart, the store reports them
  // again.
  Restart();
  WaitForLobby();
  // The messages come in the order of the purchases: 500 gems for vyx_android_2, then 80 for
  // vyx_android_1, which makes the 580 below.
  for (const char* gems : {"x500", "x80"}) {  // Each purchase gets its own message.
    Play("wait for ShopGemsThxWindow\nwait 0.8\nexpect LblGemsAmount \"" + std::string(gems) +
         "\"\ntap BtnBack\nwait 0.2");
  }
  Play("wait 1\nexpect no ShopGemsThxWindow");
  EXPECT_EQ(Gems(), before + 580);
  EXPECT_EQ(Count("IStore.consumePurchase"), 2);
  EXPECT_EQ(results, "");  // The code that started the purchases no longer exists.
  // Consumed purchases must not come back at another start.
  Restart();
  WaitForLobby();
  Play("wait 1\nexpect no ShopGemsThxWindow");
  EXPECT_EQ(Gems(), before + 580);
}

TEST_F(PurchaseTest, LostResponseCreditsNothingTwice) {
  OpenLobbyWith("{}");
  int before = Gems();
  Buy("vyx_android_1");
  Play("wait 0.06");     // The store has answered, and the request to the server is under way.
  Network.Disconnect();  // The connection breaks before the response arrives.
  Restart();
  Network.Reconnect();
  WaitForLobby();
  Play("wait for ShopGemsThxWindow\nwait 0.8\ntap BtnBack\nwait 1");
  // The server may have credited the gems although its response was lost. The second report of the
  // same purchase must then not add another 80.
  EXPECT_EQ(Gems(), before + 80);
  EXPECT_EQ(Count("IStore.consumePurchase"), 1);
}

TEST_F(PurchaseTest, EveryPurchaseEndsAndUnblocksScreen) {
  // One answer for each of the first three purchases: cancelled, successful after 10 s, successful
  // at once.
  OpenLobbyWith(R"({"IStore.buy": ["cancelled", {"after": 10}, {}]})");
  int before = Gems();
  Buy("vyx_android_1");
  Play("wait 0.2");
  EXPECT_EQ(results, "failed 1 ");
  Buy("vyx_android_1");
  // One second short of the store's answer, so nothing may have been credited yet.
  Play("wait 9");
  EXPECT_EQ(Gems(), before);
  Play("wait for ShopGemsThxWindow\nwait 0.8\ntap BtnBack\nwait 1");
  EXPECT_EQ(results, "failed 1 bought vyx_android_1 ");

  Buy("vyx_android_2");
  Buy("vyx_android_2");  // A second tap.
  Play("wait for ShopGemsThxWindow\nwait 0.8\ntap BtnBack\nwait 1");
  // The second tap fails at once with code 3, while the first purchase is still running. That's
  // why its entry comes before "bought vyx_android_2".
  EXPECT_EQ(results, "failed 1 bought vyx_android_1 failed 3 bought vyx_android_2 ");
  // The cancelled purchase, the delayed one and one of the two taps. The other tap never reached
  // the store.
  EXPECT_EQ(Count("IStore.buy"), 3);
  results.clear();

  Buy("something_unknown");  // The server is asked before the purchase is consumed.
  Play("wait for MessageWindow\nwait 0.5");
  EXPECT_EQ(results, "failed 0 ");
  // The two successful purchases and the unknown product. It is consumed too, although the player
  // gets nothing for it but a message.
  EXPECT_EQ(Count("IStore.consumePurchase"), 3);
  // The key of the player's account must not be passed to the services.
  EXPECT_EQ(calls.find(Context().Session->UserKey()), calls.npos);
}

// If a purchase can't be consumed, the store reports it again at each start.
TEST_F(PurchaseTest, ThankYouMessageIsShownOnce) {
  OpenLobbyWith(R"({"IStore.buy": {}, "IStore.consumePurchase": {"error": "out of order"}})");
  int before = Gems();
  Buy("vyx_android_1");
  Play("wait for ShopGemsThxWindow\nwait 0.8\ntap BtnBack\nwait 1");
  Restart();
  WaitForLobby();
  // The store has reported the purchase again by now, but it has already been credited and the
  // player thanked.
  Play("wait 2\nexpect no ShopGemsThxWindow");
  EXPECT_EQ(Gems(), before + 80);
}

TEST_F(PurchaseTest, TicketsForEndedEventBecomeGems) {
  OpenLobbyWith("{}");
  auto isOpen = [&] {
    using enum Usr::Data::ActiveLiveOpsEvent::Statuses;
    return std::ranges::any_of(Context().User->Profile.LiveOpsEvents, [](const auto& event) {
      return event.Id == "treasure_cave" && event.Status <= ONGOING;
    });
  };
  // Moves on a day at a time until the event has ended, for at most a week. The restart is needed
  // because the player's copy of the events changes only then.
  for (int day = 0; day < 7 && isOpen(); day++) {
    SkipHours(24);
    Restart();
    WaitForLobby();
  }
  int before = Gems();
  Buy("vyx_android_dungeon_ticket_0099");
  Play("wait for MessageWindow\nwait 0.5\ntap BtnMessageOk\nwait 1");
  // The ticket has no event left to be used in, so it is converted to 40 gems. For the caller, it
  // still counts as bought.
  EXPECT_EQ(Gems(), before + 40);
  EXPECT_EQ(results, "bought vyx_android_dungeon_ticket_0099 ");
}

TEST_F(PurchaseTest, NothingCanBeBoughtWithoutStore) {
  OpenLobby();
  Context().IapController->GetIapProducts(
      [this](const auto& products) { results += std::to_string(products.size()) + " products "; });
  // The list of products must arrive later, not during the call. Buy, in contrast, fails
  // immediately: no frame runs between it and the check below.
  EXPECT_EQ(results, "");
  Play("wait 0.1");
  Buy("vyx_android_1");
  EXPECT_EQ(results, "0 products failed 3 ");
}

TEST_F(PurchaseTest, WatchedAdIsReportedOnceAfterRestarts) {
  OpenLobbyWith(R"({"IAds.ShowRewardedVideo": ["watched", "failed"]})");
  // If a restart left old listeners behind, the ad would be reported more than once below.
  for (int i = 0; i < 2; i++) {
    Restart();
    WaitForLobby();
  }
  calls.clear();
  auto show = [this] {
    Context().AdController->Show(Ads::Format::REWARDED_VIDEO, Ads::AdPlaces::RV_PveChest,
                                 [this](Ads::ShowResult result) { results += std::to_string(int(result)); });
    Play("wait 0.2");
  };
  show();
  // The results are appended as digits: 2 for the watched ad, then 1 for the failed one, which
  // gives "21".
  EXPECT_EQ(results, "2");
  EXPECT_EQ(Count(R"(["ad_watched",{"format":"REWARDED_VIDEO","place":"RV_PveChest"}])"), 1) << calls;
  show();
  EXPECT_EQ(results, "21");
  EXPECT_EQ(Count("ad_skipped"), 1);
}

TEST_F(PurchaseTest, VipCollectsDailyGemsForAMonth) {
  OpenLobbyWith("{}");
  int before = Gems();
  Buy("vyx_android_vip_0499");
  Play("wait for ShopGemsThxWindow\nwait 0.8\ntap BtnBack\nwait 1");
  EXPECT_EQ(Gems(), before + 500);
  auto collect = [&] {
    // Stays "none" if no reply arrives, which keeps that apart from success, where the message is
    // empty.
    std::string answer = "none";
    Context().User->Actions->Shop->ClaimFreeGems("vip", IapController::PlatformId,
                                                 [&](const auto& reply) { answer = reply.Message; });
    Play("wait 0.5");
    return answer;
  };
  EXPECT_EQ(collect(), "");
  // The gems of this day have already been collected.
  EXPECT_NE(collect(), "");
  // Each round skips 13 days. Days 13 and 26 are within the 30 days, day 39 is not.
  for (int day : {13, 26, 39}) {
    SkipHours(24 * 13);
    Restart();
    WaitForLobby();
    EXPECT_EQ(collect().empty(), day < 30) << day;
  }
}
