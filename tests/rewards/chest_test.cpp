/*
 * Checks chests from the slot where they wait to the window that shows their content, mostly by
 * tapping buttons and letting time pass as a player would. A chest is converted into an ordered
 * list of rewards, which are revealed one by one and then gathered in a grid. The profile already
 * includes these rewards, so the counters have to begin with its values less what was just won.
 * The slot tests follow chests as they are unlocked and opened, and compare the messages sent to
 * the server.
 */
#include "../stub_server.h"
#include "battle/sim/battle_models.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/particles.h"
#include "res/asset_bundle_builder.h"
#include "res/asset_bundles.h"
#include "rewards/chest_info.h"
#include "rewards/chest_reward_data.h"
#include "rewards/chest_reward_window.h"
#include "rewards/chest_slot_controller.h"
#include "rewards_test.h"

#include <random>

namespace {

struct ChestTest : RewardsTest {
  using ChestData = App::Ui::Data::ChestData;

  // The other rewards are listed by Name, but a card by its ID, which the tests also use to put it
  // into the chest.
  static std::string NameOf(const ChestRewardData& reward) {
    if (const auto* card = std::get_if<CardData>(&reward)) return card->CardId;
    return std::visit([](const auto& one) { return one.Name; }, reward);
  }
  ChestRewardController& Open(ChestData chest, ChestParams params) {
    // The window takes its chest from the persistent data, so the chest has to be there before the
    // window opens.
    ui->Context.PersistentData->PushData("ChestData", std::move(chest));
    Ref<Lib::Ui::WindowController> window = ui->WindowManager.OpenWindow("ChestRewardWindow", std::move(params));
    Wait(1.2);
    return *window->Get<ChestRewardController>();
  }
  std::string CardsLeft() { return IsVisible("CardLeft") ? TextOf("CardLeft") : "no tag"; }
};

}  // namespace

TEST_F(ChestTest, BestCardsComeLast) {
  // The amounts after the chest was added. Before it there were 9 - 5 = 4 gems, while 60 - 100
  // coins would be negative and is raised to 0.
  profile.SoftCurrency = 60;
  profile.HardCurrency = 9;
  AddCard("A4", 2, 3);
  ChestData chest;
  chest.SC = 100;
  chest.HC = 5;
  chest.UserXp = 20;
  chest.SummonerGear = {"hat"};
  chest.Drops.Set("A4", 2);  // Epic.
  // There is no such card, so it is left out of the rewards and mentioned in the log.
  chest.Drops.Set("Nobody", 7);
  chest.LeveledCards = {{.Id = "A1", .Count = 1}};
  ChestParams params;
  // These are the units owned before the chest, so A4 isn't new but A1 is.
  params.UserStatusData = {.OwnedUnits = {"A4"}};
  std::vector<ChestRewardData> rewards = ChestRewardDataConverter::Convert(chest, params);
  std::string names;
  for (const ChestRewardData& reward : rewards) names += NameOf(reward) + " ";
  EXPECT_EQ(names, "coin gem xp gear A1 A4 ");
  EXPECT_EQ(std::get<ResourceData>(rewards[0]).CurrentCount, 0)
      << "must not be negative if the player has already spent some";
  EXPECT_EQ(std::get<ResourceData>(rewards[1]).CurrentCount, 4);
  EXPECT_TRUE(std::get<CardData>(rewards[4]).New);
  EXPECT_FALSE(std::get<CardData>(rewards[5]).New);
  // The count is the one before the chest, without the two copies that were in it.
  EXPECT_EQ(std::get<CardData>(rewards[5]).CurrentCardCount, 1);
  EXPECT_NE(log.find("\"Nobody\""), log.npos);
  log.clear();
}

TEST_F(ChestTest, EachTapRevealsOneCard) {
  int closed = 0;
  ChestData chest;
  chest.SC = 100;
  chest.Drops.Set("A1", 2);
  chest.Drops.Set("A2", 1);
  ChestParams params;
  params.OnWindowClose = [&] { closed++; };
  ChestRewardController& window = Open(chest, params);
  // The number tells how many rewards follow the first one. Coins, A1 and A2 make three, so it is
  // 2 both before the chest is opened and while the coins are shown.
  EXPECT_EQ(CardsLeft(), "2");
  // The number goes down with each further card, and the tag disappears with the last one instead
  // of showing 0.
  for (const char* left : {"2", "1", "no tag"}) {
    Click("ChestButton");
    Wait(0.45);
    EXPECT_EQ(CardsLeft(), left);
    EXPECT_TRUE(window.CardReleaser->Playing);
    Click("ChestButton");  // Only speeds up the card.
    EXPECT_EQ(window.CardReleaser->Animator->Speed, 3);
    Wait(1);
    // The tap that sped up the card must not have revealed the next one as well.
    EXPECT_EQ(CardsLeft(), left);
  }
  // No card is left, so this tap moves on to the grid with everything that was won.
  Click("ChestButton");
  Wait(0.05);
  Ref<Engine::Object> card = window.CardGrid->Owner()->Child(0);
  EXPECT_GT(card->LocalScale().x, 1.1f) << "the card should still be shrinking to its normal size";
  Wait(1);
  EXPECT_EQ(card->LocalScale().x, 1);
  EXPECT_TRUE(window.CardGrid->CardsInGridShown);
  EXPECT_EQ(window.CardGrid->Owner()->ChildCount(), 3);
  Click("NextButton");
  Wait(1);
  EXPECT_FALSE(ui->WindowManager.IsOpen("ChestRewardWindow"));
  EXPECT_EQ(closed, 1);
}

TEST_F(ChestTest, FlyingCoinsDontCoverNumbers) {
  ChestData chest;
  chest.SC = 100;
  ChestRewardController& window = Open(chest, {});
  Click("ChestButton");
  Wait(0.6);
  auto coins = window.ChestContainer->FindInChildren<Engine::ParticleSystem>();
  ASSERT_TRUE(coins);
  Ref<Engine::Object> amountWon = window.CardReleaser->CardContainer->Child(0)->Find("PlusCount"),
                      total = window.CardReleaser->CounterBarResources->Owner();
  // A higher order is drawn later. The coins have to be below the canvas that sorts each number,
  // or they would fly over it.
  for (const Ref<Engine::Object>& number : {amountWon, total})
    EXPECT_LT(coins->Order, number->FindInParents<Engine::Canvas>()->SortingCanvas()->Order);
}

TEST_F(ChestTest, LevelUpRewardsAreExcludedFromCounter) {
  // The gems for going from level 1 to level 2.
  database.UserLevels[1].HC = 5;
  profile.Level = 2;
  // 40 gems before the battle, 23 from the chest and 5 for the new level. Without the chest's gems
  // alone, the counter would wrongly begin at 45.
  profile.HardCurrency = 40 + 23 + 5;
  auto battle = std::make_shared<App::Vis::BattleResult>();
  battle->PostBattleModel = std::make_shared<App::Vis::PostBattleModel>();
  battle->PostBattleModel->InputBattleParams = std::make_shared<App::Vis::PreBattleModel>();
  ChestData chest;
  chest.HC = 23;
  // The level before the battle. The profile has level 2, so one level was gained.
  ChestRewardController& window = Open(chest, {.BattleResult = battle, .UserStatusData = {.PlayerLevel = 1}});
  Click("ChestButton");
  Wait(0.45);
  EXPECT_EQ(window.CardReleaser->CounterBarResources->Counter->Text(), "40");
}

// Other missions lead to the map, and so does this one if there are no bundles to download.
TEST_F(ChestTest, CheckedMissionLeadsToDownloadOfAssetBundles) {
  // The scene can be empty, because the test only compares its name.
  world.Assets.AddText("Scenes/DownloadAssetsScene.json", "{}");
  world.UpdateNetwork.Add([this] { http.Update(); });
  Lib::DbDictionary<std::string, Lib::Res::Ab::AssetBundleSource> sources;
  sources.Set("castle", {.Files = {{"Castle.txt", "a castle"}}});
  StubServer web(Answer("200 OK", Lib::Res::Ab::BuildAssetBundles(sources)["Android"]));
  Ref<Lib::Res::Ab::AssetBundleManager> bundles = ui->Context.ResourceManager->ABundles;
  bundles->RemoteUrl = web.Address();

  auto leaveAfter = [&](const std::string& mission) {
    auto battle = std::make_shared<App::Vis::BattleResult>();
    battle->PostBattleModel = std::make_shared<App::Vis::PostBattleModel>();
    battle->PostBattleModel->InputBattleParams = std::make_shared<App::Vis::PreBattleModel>();
    battle->PostBattleModel->PlayerWon = true;
    battle->PostBattleModel->BattleRecord.BattleId = mission;
    ChestData chest;
    chest.SC = 100;
    Open(chest, {.BattleResult = battle, .UserStatusData = {.PlayerLevel = 1}});
    for (int i = 0; i < 2; i++) {  // Opens the chest, and then shows everything that was in it.
      Click("ChestButton");
      Wait(1.5);
    }
    Click("NextButton");
    Wait(2);
    EXPECT_FALSE(ui->WindowManager.IsOpen("ChestRewardWindow"));
    return world.SceneName;
  };
  const std::string& checkedMission = database.Globals.AssetBundlesCheck;
  // The manifest hasn't been downloaded yet, so no bundle is known to need an update, and even
  // this mission leads to the map.
  EXPECT_EQ(leaveAfter(checkedMission), "MapScene");
  Engine::Run(bundles, bundles->DownloadManifest({}, {}));
  // The manifest arrives while frames are running. If it doesn't come within 5000 attempts, the
  // last check fails.
  for (int i = 0; i < 5000 && bundles->GetAssetBundlesForUpdate().empty(); i++) {
    usleep(1000);
    Frames(1, 0.001);
  }
  EXPECT_EQ(leaveAfter("another"), "MapScene");
  EXPECT_EQ(leaveAfter(checkedMission), "DownloadAssetsScene");
}

TEST_F(ChestTest, TakeAllWorksDuringFirstCard) {
  ChestData chest;
  chest.ChestVisual = "../../anything";  // An unknown type is shown as a silver chest.
  chest.SC = 100;
  for (const char* id : {"A1", "A2", "A3", "A5"}) chest.Drops.Set(id, 1);
  ChestRewardController& window = Open(chest, {});
  Click("ChestButton");
  Wait(0.45);
  // The first card, the coins, is still moving. It has to stop, and appear in the grid just once
  // and before the others.
  Click("TakeAllButton");
  EXPECT_FALSE(window.CardReleaser->Playing);
  EXPECT_EQ(CardsLeft(), "no tag");
  std::string cards;
  for (const Ref<Engine::Object>& card : window.CardGrid->Owner()->Children()) cards += card->Name + " ";
  EXPECT_EQ(cards, "coin A1 A2 A3 A5 ");
}

TEST_F(ChestTest, CardShowsEffectsOfItsRarity) {
  ChestData chest;
  chest.Drops.Set("A4", 1);  // Epic.
  ChestRewardController& window = Open(chest, {});
  // Stands in for the window's own effects. An object is shown if its name contains the rarity of
  // the card, so an epic card gets two of the three.
  Ref<Engine::Object> effects =
      Make(R"({"children": [{"name": "RareOrEpic"}, {"name": "EpicOrLegendary"}, {"name": "Common"}]})");
  window.CardReleaser->RarityFXContainer = effects;
  auto shown = [&] {
    std::string names;
    for (const Ref<Engine::Object>& effect : effects->Children())
      names += effect->IsActiveSelf() ? effect->Name + " " : "";
    return names;
  };
  Click("ChestButton");
  Wait(1.5);
  EXPECT_EQ(shown(), "RareOrEpic EpicOrLegendary ");
  // It was the only card, so this tap moves on to the grid, and the effects have to go.
  Click("ChestButton");
  EXPECT_EQ(shown(), "");
}

TEST_F(ChestTest, ContentIsShownWhilePressed) {
  Ref<ChestInfoController> holder = Make<ChestInfoController>(
      R"({"ChestInfoController": {}, "children": [{"name": "PnlChestInfo", "active": false}]})");
  holder->OnPointerDown({});
  // The panel may take a moment to appear, but has to vanish immediately on release.
  Wait(1.1);
  EXPECT_TRUE(holder->PnlChestInfo->IsActive());
  holder->OnPointerUp({});
  EXPECT_FALSE(holder->PnlChestInfo->IsActive());
}

// Whatever the player taps, and whenever, each card appears once and the window closes once.
TEST_F(ChestTest, RandomTapsRevealEachCardOnce) {
  // The chest button is listed twice, so that more rounds go through several cards before
  // everything is taken at once.
  const char* buttons[] = {"ChestButton", "ChestButton", "TakeAllButton", "NextButton"};
  // The default seed gives the same taps in every run, so a failure can be repeated.
  std::minstd_rand random;
  for (int round = 0; round < 40; round++) {
    int closed = 0;
    ChestData chest;
    chest.SC = 100;
    for (const char* id : {"A1", "A2", "A3"}) chest.Drops.Set(id, 1);
    ChestParams params;
    params.OnWindowClose = [&] { closed++; };
    ChestRewardController& window = Open(chest, params);
    // Stops as soon as the window has closed, because the reference to it must not be used after
    // that. If 400 attempts aren't enough, the check of closed fails.
    for (int i = 0; i < 400 && closed == 0; i++) {
      if (window.CardGrid->CardsInGridShown) {
        // The coins and three cards, without any lost or doubled.
        ASSERT_EQ(window.CardGrid->Owner()->ChildCount(), 4);
        ASSERT_FALSE(IsVisible("TakeAllButton") || window.TapToContinue->IsActive()) << round;
      }
      const char* button = buttons[random() % 4];
      if (IsVisible(button)) Click(button);
      // Waits between 0 and 0.58 seconds, so that taps come in the middle of animations as well as
      // after them.
      Wait(0.02 * double(random() % 30));
    }
    EXPECT_EQ(closed, 1);
    Wait(1);
    ASSERT_FALSE(ui->WindowManager.IsOpen("ChestRewardWindow"));
  }
}

// A chest that takes 3 hours and costs 24 gems.
TEST(ChestPriceTest, DecreasesWithRemainingTime) {
  constexpr int64_t start = 1'700'000'000'000, minute = 60'000, hour = 60 * minute;
  QxChestSlotData chest{.State = QxArenaDefs::Unlocking,
                        .TotalOpenTime = 3 * hour,
                        .OpenningStartTime = start,
                        .ChestData = {.OpenNowPrice = 24}};
  // One gem stands for 3 hours / 24 = 450'000 ms. After an hour, two thirds of the time are left,
  // and 24 * 2 / 3 = 16. Just after 450'000 ms the price is 23, so the fraction isn't cut off. It
  // never leaves the range from 1 to 24, even when the clock is behind the start.
  const std::pair<int64_t, int> prices[] = {
      {-hour, 24},  {0, 24}, {450'001, 23}, {hour, 16}, {90 * minute, 12}, {2 * hour, 8}, {3 * hour - 7 * minute, 1},
      {3 * hour, 1}};
  for (auto [passed, price] : prices) EXPECT_EQ(chest.PriceToOpenNow(start + passed), price) << passed;
  // At the exact end the time isn't over yet. One millisecond later it is.
  EXPECT_FALSE(chest.IsTimeOver(start + 3 * hour));
  EXPECT_TRUE(chest.IsTimeOver(start + 3 * hour + 1));
  // Without a duration there is no remaining share to calculate, and the price is the minimum.
  chest.TotalOpenTime = 0;
  chest.ChestData.OpenNowPrice = 0;
  EXPECT_EQ(chest.PriceToOpenNow(start), 1);
}

namespace {

// Two chests that can be unlocked, without the rest of the arena.
struct ChestSlotTest : RewardsTest, IQxArenaContent {
  ChestSlotTest() {
    profile.HardCurrency = 30;
    // The slot IDs are 0 and 2 while the indexes in Slots are 0 and 1, so a mix-up of the two
    // would show in the messages.
    profile.ChestSlots = {{.SlotId = 0, .ChestId = "silver_1"}, {.SlotId = 2, .ChestId = "golden_1"}};
    Ref<Engine::Object> panel =
        Make(R"({"size": [600, 200], "children": [{"name": "Slots", "size": [600, 200]}]})")->Child(0);
    for (const auto& chest : profile.ChestSlots) {
      Ref<Engine::Object> made =
          Engine::Instantiate(world.Templates.Load("Prefabs/Ui/Components/Arena/ChestSlot"), panel);
      Slots.push_back(made->Get<ChestSlotController>());
      Slots.back()->SetQxArenaContent(*this);
      Slots.back()->Load(ChestsSlotDataConvertor::Convert(chest), false);
    }
  }
  // Asks the slots and not the profile, so a chest counts as soon as its slot shows the change.
  bool IsSomeChestUnlocking() const override {
    return std::ranges::any_of(Slots, [](const auto& slot) { return slot->Data().State == QxArenaDefs::Unlocking; });
  }
  void RefreshLockedChests() override {
    for (const auto& slot : Slots) slot->RefreshLockedState();
  }
  void ActivateQuitButton(bool state) override { HasQuitButton = state; }
  void Tap(size_t slot) {
    Slots[slot]->ActionButton->Click();
    Wait(1);
  }

  std::vector<Ref<ChestSlotController>> Slots;
  bool HasQuitButton = true;
};

}  // namespace

TEST_F(ChestSlotTest, OnlyOneChestUnlocksAtATime) {
  Tap(0);
  // The quit button is hidden while the details of a chest are shown.
  EXPECT_FALSE(HasQuitButton);
  world.Get<ChestDetail>()->ActionButton->Click();
  EXPECT_EQ(Slots[0]->Data().State, QxArenaDefs::Unlocking) << "should change before the server responds";
  EXPECT_EQ(Slots[1]->Data().State, QxArenaDefs::LockedForGems);
  // SentWithoutIds also forgets the messages it returns, so each check sees only what was sent
  // since the previous one.
  EXPECT_EQ(SentWithoutIds(), R"([{"type":"start_unlocking_chest","slotId":0}])");
  Wait(0.5);
  EXPECT_TRUE(HasQuitButton);

  Tap(1);  // The player can't afford 50 gems.
  world.Get<ChestDetail>()->ActionButton->Click();
  EXPECT_EQ(SentWithoutIds(), "");
  Tap(0);
  world.Get<ChestDetail>()->ActionButton->Click();
  // The chest is still unlocking, so opening it now costs gems, and the message says so.
  EXPECT_EQ(SentWithoutIds(), R"([{"type":"open_chest","slotId":0,"pay":true}])");

  // As soon as the first chest is ready, the other one can start.
  constexpr int64_t day = 24 * 3600'000;
  Engine::Clock::ShiftDate(day);
  Wait(0.1);
  EXPECT_EQ(Slots[0]->Data().State, QxArenaDefs::Open);
  EXPECT_EQ(Slots[1]->Data().State, QxArenaDefs::Locked);
  // The shift applies to the whole process, so it is undone for the tests that follow.
  Engine::Clock::ShiftDate(-day);
}

// It doesn't matter which chest the player is looking at when the first one becomes ready.
TEST_F(ChestSlotTest, ReadyChestIsNeverPaidFor) {
  constexpr int64_t day = 24 * 3600'000;
  for (size_t shown : {0, 1}) {
    // The previous round left this chest unlocking, so each round begins with a locked one.
    profile.ChestSlots[0] = {.SlotId = 0, .ChestId = "silver_1"};
    Slots[0]->Load(ChestsSlotDataConvertor::Convert(profile.ChestSlots[0]), false);
    Tap(0);
    world.Get<ChestDetail>()->ActionButton->Click();
    Tap(shown);
    // Drops the message about the start of unlocking, which isn't what this test checks.
    SentWithoutIds();
    Engine::Clock::ShiftDate(day);
    Wait(1);
    // The details of the first chest close by themselves when it becomes ready, so no button that
    // costs gems remains. Those of the second chest stay, and their button now starts its
    // unlocking, since no other chest is being unlocked.
    EXPECT_EQ(IsVisible("ChestDetail"), shown == 1);
    EXPECT_EQ(HasQuitButton, shown == 0);
    if (shown == 1) world.Get<ChestDetail>()->ActionButton->Click();
    EXPECT_EQ(SentWithoutIds(), shown == 1 ? R"([{"type":"start_unlocking_chest","slotId":2}])" : "");
    Engine::Clock::ShiftDate(-day);
  }
}

TEST_F(ChestSlotTest, BoosterShortensDisplayedDuration) {
  int usual = Slots[0]->Data().ChestData.OpeningDuration;
  // Creates a booster with the factor 2 that is valid between two times, given in milliseconds
  // from now, and returns the duration that the slot would show.
  auto with = [&](int64_t from, int64_t to) {
    int64_t time = TimeUtils::UnixTimeNowMilliseconds();
    profile.LiveOpsBoosters = {
        {App::Usr::Data::LiveOpsBooster::BoosterTypes::CHEST_SLOT_COOLDOWN, 2, time + from, time + to}};
    return ChestsSlotDataConvertor::Convert(profile.ChestSlots[0]).ChestData.OpeningDuration;
  };
  EXPECT_EQ(with(-1000, 100'000), usual / 2);
  // This booster ended a second ago, so it has no effect.
  EXPECT_EQ(with(-2000, -1000), usual);
}

TEST_F(ChestSlotTest, UnlockedChestOpensForFree) {
  profile.ChestSlots[0].ChestStatus = App::Usr::Data::ChestSlot::Status::Unlocking;
  profile.ChestSlots[0].UnlockingFrom = TimeUtils::UnixTimeNowMilliseconds() - 2000;
  // The profile still says that the chest is unlocking, but its time ended a second ago, so the
  // slot has to show it as open.
  profile.ChestSlots[0].AvailableFrom = TimeUtils::UnixTimeNowMilliseconds() - 1000;
  Slots[0]->Load(ChestsSlotDataConvertor::Convert(profile.ChestSlots[0]), false);
  EXPECT_EQ(Slots[0]->Data().State, QxArenaDefs::Open);
  Tap(0);
  // A ready chest needs no decision, so the tap opens it directly, without the details and without
  // payment.
  EXPECT_FALSE(IsVisible("ChestDetail"));
  EXPECT_EQ(SentWithoutIds(), R"([{"type":"open_chest","slotId":0,"pay":false}])");
}
