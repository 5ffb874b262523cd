/*
 * Drives the event windows, the shop shelf, the news list and the booster banner through a
 * simulated UI. Most tests play the server: they change the profile or the database in place, call
 * a notification such as OnLiveOpsUpdated, and then look at visible objects, label texts or the
 * requests that were sent. A few leave out the notification on purpose, to check that the UI
 * notices the passing of time by itself. The fixture supplies one running event, "race", which the
 * tests adapt before they open a window.
 */
#include "../cards/cards_test.h"
#include "../rewards/rewards_test.h"
#include "common/experimentation.h"
#include "events/event_leaderboard.h"
#include "events/event_result.h"
#include "events/game_events_controller.h"
#include "events/register.h"
#include "player/hud_helper.h"
#include "rewards/chest_reward_window.h"
#include "shop/register.h"
#include "shop/shop_panel.h"

namespace {

using Status = EventModel::Status;
using App::Usr::Data::EventMessage;

// Sets up the event "race" in both places where it is needed: its definition in the database and
// the player's state in the profile. The two are linked by the id.
struct EventsTest : RewardsTest {
  EventsTest() {
    App::Ui::RegisterInbox(world);
    App::RegisterEvents(world);
    // Times are in milliseconds, so a point of stamina comes back every 600,000 ms, which is ten
    // minutes.
    App::Db::LiveOpsEvent event{.EventId = "race",
                                .EventType = "SoloGrind",
                                .Name = "STR_EVENT_SNAIL_RACE",
                                .MaxStamina = 5,
                                .StaminaReplenish = 600'000,
                                .StaminaCost = 1,
                                .RefreshCostHc = 15,
                                .MissionIds = {"a", "b", "c", "d"}};
    // The tiers need 1, 2 and 4 points and pay 10, 20 and 40 SC.
    for (int points : {1, 2, 4}) {
      event.RewardTiers.emplace_back().Points = points;
      event.RewardTiers.back().SC = 10 * points;
    }
    event.LadderRewards.resize(3);
    int from = 1, bracket = 0;
    // Each bracket starts right after the previous one, which gives the positions 1 - 3, 4 - 10
    // and 11 - 50.
    for (int top : {3, 10, 50}) {
      event.LadderRewards[size_t(bracket)].From = from;
      event.LadderRewards[size_t(bracket)].Top = top;
      event.LadderRewards[size_t(bracket++)].SC = 100;
      from = top + 1;
    }
    database.LiveOpsEvents.Set("race", event);
    int64_t now = TimeUtils::UnixTimeNowMilliseconds();
    // The last stamina tick was 25 minutes ago. That is two whole intervals of ten minutes, so the
    // stored 2 points count as 4, which is still below the maximum of 5.
    profile.LiveOpsEvents = {{.Id = "race",
                              .Status = Status::ONGOING,
                              .StartTime = now - 1000,
                              .EndTime = now + 3'600'000,
                              .GraceEndTime = now + 7'200'000,
                              .Stamina = 2,
                              .LastStaminaTick = now - 25 * 60'000}};
    // Holds the index of the last claimed tier, so -1 means that nothing has been claimed yet.
    profile.LiveOpsEvents.front().RewardTierClaimed = -1;
  }
  // Refers to the first list entry, so it must not be called once the list is empty.
  App::Usr::Data::ActiveLiveOpsEvent& Active() { return profile.LiveOpsEvents.front(); }
  void Open(const char* window) {
    ui->WindowManager.OpenWindow(window, std::make_shared<EventModel>("race"));
    Wait(0.5);
  }
  // Adds a message to the inbox, replacing one with the same id. `until` is in milliseconds, and
  // -1 stands for a message without an end.
  void Post(int id, int64_t until, const char* popup = "Once", int priority = 0) {
    auto message = std::make_shared<EventMessage>();
    message->Id = id;
    message->Priority = priority;
    message->LastsUntil = until;
    message->ShowPopup = popup;
    profile.Inbox.Messages[id] = message;
  }
};

}  // namespace

TEST_F(EventsTest, ShowsAndClaimsRewardsInOrder) {
  Active().Progress = 2;
  Open("SoloEventWindow");
  std::string labels;
  for (const char* item : {"ProgressReward_0", "ProgressReward_1", "ProgressReward_2"})
    labels += world.Find(item)->Get<EventReward>()->ProgressText->Text() + " ";
  // Each label is the tier's points as a share of the last tier: 1, 2 and 4 out of 4.
  EXPECT_EQ(labels, "25% 50% 100% ");
  EXPECT_NEAR(world.Find("ProgressBar")->Get<Engine::Image>()->Fill(), 0.5f, 0.01f);
  EXPECT_EQ(TextOf("StaminaText"), "4") << "2 points should have been restored in 25 minutes";
  // Drops the requests that were sent while the window opened, so that the next call returns just
  // those caused by the click.
  Sent();
  // Two points reach the tiers 0 and 1 but not tier 2, which needs 4. After two claims the fight
  // button must therefore take the place of the claim button.
  for (int claimed = 0; claimed < 2; claimed++) {
    EXPECT_TRUE(IsVisible("ClaimButton"));
    Ref<EventReward> reward = world.Find("ProgressReward_" + std::to_string(claimed))->Get<EventReward>();
    Click("ClaimButton");
    EXPECT_NE(Sent().find("claim_live_ops_reward"), std::string::npos);
    Active().RewardTierClaimed = claimed;  // As reported by the server.
    user.Events.OnLiveOpsUpdated();
    EXPECT_TRUE(reward->ClaimedGo->IsActive());
  }
  EXPECT_FALSE(IsVisible("ClaimButton"));
  EXPECT_TRUE(IsVisible("FightButton"));
}

TEST_F(EventsTest, ProgressBarIsProportionalWithinTier) {
  database.LiveOpsEvents.Find("race")->RewardTiers[0].Points = 9;
  database.LiveOpsEvents.Find("race")->RewardTiers[1].Points = 30;
  database.LiveOpsEvents.Find("race")->RewardTiers[2].Points = 90;
  Open("SoloEventWindow");
  // Returns the fill right after the update, without waiting for a frame.
  auto filled = [this](int progress) {
    Active().Progress = progress;
    user.Events.OnLiveOpsUpdated();
    return world.Find("ProgressBar")->Get<Engine::Image>()->Fill();
  };
  // One of the nine points for the first tier must already move the bar, but by clearly less than
  // a third of that tier's stretch. A bar that moved just when a tier is reached would fail the
  // first check.
  EXPECT_GT(filled(1), 0);
  EXPECT_LT(filled(1), filled(9) / 3);
}

TEST_F(EventsTest, RewardGemsFlyToCounter) {
  profile.HardCurrency = 5;
  ui->DoPostInit();
  ui->ShowMainFrame("Landing");
  Frames(2);
  Ref<Engine::Object> reward = Engine::Object::New("Prize");
  // The effect starts before the new balance arrives. The counter must therefore keep showing 5
  // after the currency update and reach 5 + 30 = 35 when the gems have landed.
  reward->Add<EventRewardFactory>()->CreateClaimEffect(0, 30, reward);
  profile.HardCurrency = 35;  // As reported by the server.
  user.Events.OnCurrencyChanged();
  auto gems = [] { return App::Ui::HudHelper::GetHud()->LblHardCurrency->Text(); };
  EXPECT_EQ(gems(), "5");
  Wait(3);
  EXPECT_EQ(gems(), "35");
}

TEST_F(EventsTest, SummonerRewardShowsItsName) {
  database.SummonerGear = {{.ID = "Frog", .Type = "bodyId"}, {.ID = "cap", .Type = "hat"}};
  database.EnemySummoners.Set("Frog", {.Id = "Frog", .Name = "STR_SUMMONER_FROG"});
  Ref<EventRewardFactory> factory = Engine::Object::New("Prizes")->Add<EventRewardFactory>();
  // A body takes its name from the enemy summoner with the same id. Other gear, such as the hat
  // below, gets a general name.
  EXPECT_EQ(factory->CreateGearCard("Frog")->View->CardName->Text(), "King Croak");
  EXPECT_EQ(factory->CreateGearCard("cap")->View->CardName->Text(), "Clothes");
}

TEST_F(EventsTest, LeaderboardRewardsAreClaimedOneByOne) {
  auto message = std::make_shared<App::Usr::Data::EventResultMessage>();
  message->EventNameTxtId = "race";
  message->TierRewards.resize(1);
  message->TierRewards[0].SC = 20;
  message->TierRewards[0].HC = 30;
  ui->WindowManager.OpenWindow("EventLeaderboardRewardWindow", EventResultParams{message, {}});
  Wait(0.5);
  std::string amounts;
  for (const Ref<EventReward>& reward : world.Find("PnlRewards")->FindAllInChildren<EventReward>())
    amounts += reward->ProgressText->Text() + " ";
  // One tier with two currencies becomes two separate rewards, with the HC amount before the SC
  // amount.
  EXPECT_EQ(amounts, "30 20 ");
  // Each click claims one reward. The test doesn't touch the balances itself, so claiming has to
  // add the amounts to the profile.
  for (int i = 0; i < 2; i++) Click("BtnClaim");
  EXPECT_EQ(profile.HardCurrency, 30);
  EXPECT_EQ(profile.SoftCurrency, 20);
}

TEST_F(EventsTest, LeaderboardChestCountsFromPreviousBalance) {
  profile.SoftCurrency = 1000;
  auto message = std::make_shared<App::Usr::Data::EventResultMessage>();
  message->EventNameTxtId = "race";
  message->TierRewards.resize(1);
  message->TierRewards[0].ChestId = "silver_1";
  message->TierRewards[0].ChestReward.Soft = 7;
  ui->WindowManager.OpenWindow("EventLeaderboardRewardWindow", EventResultParams{message, {}});
  Wait(0.5);
  Click("BtnClaim");
  Wait(1.2);
  Click("ChestButton");
  // The waits are tuned to the animation: the chest is open by now, but its counter has not yet
  // moved from the old balance. The profile already holds 1000 + 7.
  Wait(0.45);
  auto chest = ui->WindowManager.GetWindow("ChestRewardWindow")->Get<ChestRewardController>();
  EXPECT_EQ(chest->CardReleaser->CounterBarResources->Counter->Text(), "1 000");
  EXPECT_EQ(profile.SoftCurrency, 1007);
}

TEST_F(EventsTest, TreasurePriceDependsOnProgress) {
  App::Db::LiveOpsEvent well{.EventId = "well", .EventType = "DungeonLoot"};
  // Each entry is a reward followed by the points it needs. The first tier gets no price and is
  // free.
  well.RewardTiers = {{{.SC = 1}, 1}, {{.SC = 2}, 2}, {{.SC = 3}, 3}};
  well.RewardTiers[1].PriceSC = 10;
  well.RewardTiers[2].PriceHC = 20;
  database.LiveOpsEvents.Set("well", well);
  // Makes the player's active event refer to the new definition, so that the model for "well"
  // finds its state.
  Active().Id = "well";
  ui->WindowManager.OpenWindow("DungeonLootWindow", std::make_shared<EventModel>("well"));
  std::string prices;
  // The number of treasures found is also the index of the next tier, so 0, 1 and 2 show the
  // prices of the tiers 0, 1 and 2.
  for (int found : {0, 1, 2}) {
    Active().Progress = found;
    user.Events.OnLiveOpsUpdated();
    prices += (IsVisible("PnlCost") ? TextOf("LblCost") : "free") + " ";
  }
  EXPECT_EQ(prices, "free 10 20 ");
}

TEST_F(EventsTest, ShopCardsChangeDaily) {
  App::RegisterShop(world);
  // Replaces all card offers with a single one. The longest time used, 24 hours, is 86,400,000 ms
  // and still fits an int.
  auto offer = [&](const char* card, int hoursLeft) {
    profile.Offers.CardOffers = {{.PrototypeId = card, .BaseSCCost = 10, .Amount = 1}};
    profile.Offers.NextCardOfferRefreshTimestamp = TimeUtils::UnixTimeNowMilliseconds() + hoursLeft * 3'600'000;
  };
  offer("A1", 1);
  AddCard("A1", 1, 2);
  Ref<ShopPanel> shelf =
      Make<ShopPanel>(R"({"is": "Prefabs/Ui/Components/Menu/MainFrame/Components/Shop/OffersShopCategory"})");
  shelf->InjectUiContext(&ui->Context);
  shelf->Load();
  EXPECT_TRUE(IsVisible("OfferCard_A1"));
  // The price must not cover the number of copies that the player owns.
  auto height = [&](const char* part, auto edge) {
    Ref<Engine::Object> object = world.Find(part);
    return object->ToWorld((object->Get<Engine::Rectangle>()->Area().*edge)()).y;
  };
  EXPECT_GT(height("CardCounterBar", &Rect::Center), height("Btn_OfferCard_A1", &Rect::Max));
  offer("A2", 24);  // At midnight, the server sends another offer.
  // No update is announced here. The shelf has to notice the changed offer by itself within about
  // a second.
  Wait(1.1);
  EXPECT_FALSE(IsVisible("OfferCard_A1"));
  EXPECT_TRUE(IsVisible("OfferCard_A2"));
}

TEST_F(EventsTest, UpdatesKeepChestPopoverOpen) {
  database.LiveOpsEvents.Find("race")->RewardTiers[1].ChestId = "silver_1";
  Active().Progress = 2;
  Active().RewardTierClaimed = 0;  // So the chest can be claimed.
  // Turns on the chest information and no other feature.
  user.HasFeature = [](std::string_view flag) { return flag == App::Experimentation::EventChestsInfo; };
  Open("SoloEventWindow");
  EXPECT_FALSE(IsVisible("ChestInfoTooltip"));
  Tap(0, -300);  // The chest is in the middle of the progress bar.
  // An update refreshes the window beneath the popover, which must not close it.
  user.Events.OnLiveOpsUpdated();
  EXPECT_TRUE(IsVisible("ChestInfoTooltip"));
  // Back closes the topmost element first, so the window itself stays open.
  Press(Engine::Key::Back);
  EXPECT_FALSE(IsVisible("ChestInfoTooltip"));
  EXPECT_TRUE(ui->WindowManager.IsOpen("SoloEventWindow"));
}

TEST_F(EventsTest, AsksForStaminaWithoutServerRequest) {
  Active().Stamina = 0;
  // With the last tick set to now, no stamina has been restored and the count stays at 0.
  Active().LastStaminaTick = TimeUtils::UnixTimeNowMilliseconds();
  Open("SoloEventWindow");
  Sent();
  Click("FightButton");
  Wait(0.5);
  EXPECT_TRUE(ui->WindowManager.IsOpen("QuestionWindow"));
  // The question must come from the client alone, without asking the server for an opponent.
  EXPECT_EQ(Sent(), "");
  Active().Stamina = 1;  // A single attempt is enough.
  user.Events.OnLiveOpsUpdated();
  EXPECT_EQ(TextOf("StaminaText"), "1");
  Click("FightButton");
  EXPECT_NE(Sent().find("get_event_candidate"), std::string::npos);
}

TEST_F(EventsTest, EventRemovedFromListShowsAsEnded) {
  Open("SoloEventWindow");
  // From here on Active() has no entry to refer to, so this test must not use it again.
  profile.LiveOpsEvents.clear();
  user.Events.OnLiveOpsUpdated();
  EXPECT_TRUE(IsVisible("EventEndedText"));
  EXPECT_FALSE(IsVisible("FightButton"));
}

TEST_F(EventsTest, IntroductionButtonsFollowEventState) {
  Active().Status = Status::WAITING;
  Active().StartTime = TimeUtils::UnixTimeNowMilliseconds() + 60'000;
  Open("EventIntroductionWindow");
  // The status WAITING is not enough for the start button; the start time must have passed too.
  EXPECT_FALSE(IsVisible("StartButton"));
  Active().StartTime = TimeUtils::UnixTimeNowMilliseconds() - 1;
  user.Events.OnLiveOpsUpdated();
  EXPECT_TRUE(IsVisible("StartButton"));
  Active().Status = Status::ONGOING;
  user.Events.OnLiveOpsUpdated();
  EXPECT_FALSE(IsVisible("StartButton"));
  EXPECT_TRUE(IsVisible("NextButton"));
}

TEST_F(EventsTest, LeaderboardHasHeadingPerBracketAndFewRows) {
  int shownPosition = 0;
  // Matches the record at position 7, whose position the window should pass to the callback.
  profile.Id = "P7";
  ui->WindowManager.OpenWindow(
      "EventLeaderboardWindow",
      EvtLeaderParams{std::make_shared<EventModel>("race"), [&](int position) { shownPosition = position; }});
  Wait(0.5);
  App::Net::Api::GetLeaderboardResponse reply;
  for (int i = 1; i <= 30; i++) {
    auto& record = reply.Records.emplace_back();
    record.Id = "P" + std::to_string(i);
    record.Position = i;
    record.Trophies = 100 - i;
  }
  auto& window = *ui->WindowManager.GetWindow("EventLeaderboardWindow")->Get<EventLeaderboardController>();
  window.OnLeaderboardResponse(reply);
  Frames(2);
  // Inactive rows are included, so this counts all the row objects that were created and not just
  // those in use.
  auto rows =
      window.ScrollArea->ItemsContainer->Owner()->FindAllInChildren<EventLeaderboardMember>(Engine::Include::Inactive);
  EXPECT_EQ(rows.size(), EventLeaderboardController::LEADERBOARD_LIMIT);
  std::string headings;
  for (size_t i = 0; i < rows.size(); i++) {
    if (rows[i]->PnlSection->IsActiveSelf()) headings += std::to_string(i) + ": " + rows[i]->LblPosition->Text() + ", ";
  }
  // Headings take up rows of their own: row 0 is followed by 3 members, row 4 by 7 members, and
  // row 12 starts the last bracket.
  EXPECT_EQ(headings, "0: 1 - 3, 4: 4 - 10, 12: 11 - 50, ");
  // The container is as high as 30 records and 3 headings, although fewer row objects exist.
  EXPECT_FLOAT_EQ(window.ScrollArea->ItemsContainer->Size().y, 33 * window.ScrollArea->ItemHeight);
  EXPECT_EQ(shownPosition, 7);
}

TEST_F(EventsTest, NewsIsNewUntilReadOrExpired) {
  // This clock counts seconds while messages store milliseconds, hence the factor 1000 below.
  int64_t now = TimeUtils::UnixTimeNow();
  Post(1, (now + 100) * 1000, "Always");
  Post(2, -1, "Once", 5);
  Post(3, (now - 1) * 1000);
  App::GameEventsController news;
  news.Init();
  ASSERT_EQ(news.GetActiveEvents().size(), 2u);
  EXPECT_EQ(news.GetActiveEvents().front()->Id, 2) << "the event with the higher priority should come first";
  // Message 2 has no end, so the list as a whole has none either.
  EXPECT_EQ(news.GetEventsEndTime(), -1);
  EXPECT_EQ(news.NewEventsCount(), 2);
  EXPECT_EQ(news.GetUnseenEventId(false), 1);
  int updates = 0;
  news.OnUpdated.Add([&] { updates++; });
  news.SaveSeenMessageId(2);
  news.SaveSeenMessageId(1);
  // Two messages were saved as seen, but listeners should be told just once.
  EXPECT_EQ(updates, 1);
  // A second controller stands for the next start of the game. It can know the seen messages only
  // if the first one stored them outside itself.
  App::GameEventsController afterRestart;
  afterRestart.Init();
  EXPECT_EQ(afterRestart.NewEventsCount(), 0) << "an expired event shouldn't count as new";
  EXPECT_TRUE(afterRestart.ShowEventOnStartup()) << "event 1 should be shown at every start";
  // Event 1 has the popup mode "Always", so it is still returned for `true` although it has been
  // seen. With `false`, nothing is left.
  EXPECT_EQ(afterRestart.GetUnseenEventId(true), 1);
  EXPECT_EQ(afterRestart.GetUnseenEventId(false), App::GameEventsController::NoEvent);
}

TEST_F(EventsTest, BoosterLabelIsVisibleWhileActive) {
  Make(R"({"booster": "ARENA_GOLD", "text": "STR_BOOSTER_EVENT_DOUBLE_COINS"})");
  EXPECT_FALSE(IsVisible("Banner"));
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  profile.LiveOpsBoosters = {{.BoosterType = App::Usr::Data::LiveOpsBooster::BoosterTypes::ARENA_GOLD,
                              .BoosterCoef = 2,
                              .StartTime = now - 1000,
                              .EndTime = now + 3'600'000}};
  user.Events.OnLiveOpsUpdated();
  ASSERT_TRUE(IsVisible("Banner"));
  EXPECT_EQ(world.Find("Banner")->FindPath("Text")->Get<Engine::Label>()->Text(), "Twice the coins in the arena");
  // The end time passes without a notification, so the banner must check the clock itself to
  // disappear.
  profile.LiveOpsBoosters.front().EndTime = now;
  Wait(1.1);
  EXPECT_FALSE(IsVisible("Banner"));
}
