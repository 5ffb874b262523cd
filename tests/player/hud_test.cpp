/*
 * Checks that the HUD counters follow rewards at the pace of their animation and still end on the
 * real balance, and that the name and level-up windows apply their rules. A test announces a
 * reward through HudHelper, changes the profile, fires the matching user event and reads the
 * labels. CoinsPanelBump and XpPanelBump stand for one arriving particle each. The steps within a
 * test build on each other, so moving one changes the numbers expected after it.
 */
#include "player/player_name_window.h"
#include "player/summoner_level_up.h"
#include "player_test.h"

using namespace App;
using namespace App::Ui;

using HudTest = PlayerTest;

TEST_F(HudTest, CoinsAreCountedAsTheyLand) {
  ASSERT_TRUE(hud);
  // The reward must be announced before the balance changes, or the counter would jump to 1 103 at
  // once. Five bumps pay out 103 coins: 103 / 5 = 20 for each of the first four, and the last one
  // adds the remaining 23.
  HudHelper::EnableManualScUpdate(103, 0);
  user.Profile.SoftCurrency = 1103;
  user.Events.OnCurrencyChanged();
  EXPECT_EQ(Coins(), "1 000");
  std::string seen;
  for (int i = 0; i < 5; i++) {
    hud->CoinsPanelBump();
    seen += Coins() + ",";
  }
  EXPECT_EQ(seen, "1 020,1 040,1 060,1 080,1 103,");
  user.Profile.SoftCurrency = 1250;
  user.Events.OnCurrencyChanged();
  EXPECT_EQ(Coins(), "1 250");

  // The last argument is the value from which the counter restarts, so it drops from 1 250 to 1
  // 000 and then climbs by 250 / 5 = 50.
  HudHelper::EnableManualScUpdate(250, 0, 250, 1000);  // The player already has these coins.
  EXPECT_EQ(Coins(), "1 000");
  hud->CoinsPanelBump();
  EXPECT_EQ(Coins(), "1 050");
  // A language change rewrites the label with the full balance and ends the count, so a late bump
  // must not add another 50.
  hud->LanguageChanged("English");
  EXPECT_EQ(Coins(), "1 250");
  hud->CoinsPanelBump();  // Coins that were still flying.
  EXPECT_EQ(Coins(), "1 250");

  // While the manual mode is on, balance changes are held back. Turning it off shows the current
  // balance without another event.
  HudHelper::SetManualSC(true);
  user.Profile.SoftCurrency = 1252;
  user.Events.OnCurrencyChanged();
  EXPECT_EQ(Coins(), "1 250");
  HudHelper::SetManualSC(false);
  EXPECT_EQ(Coins(), "1 252");
  // The count was due to end at 1152 + 100 = 1252. The last bump must land on the newer balance of
  // 1260 instead.
  HudHelper::EnableManualScUpdate(100, 0, 100, 1152);
  user.Profile.SoftCurrency = 1260;  // The player opened a chest while the coins were flying.
  user.Events.OnCurrencyChanged();
  for (int i = 0; i < 5; i++) hud->CoinsPanelBump();
  EXPECT_EQ(Coins(), "1 260");
  HudHelper::EnableManualScUpdate(100, 0, 100, 1160);  // No coins ever arrive.
  Wait(12);
  EXPECT_EQ(Coins(), "1 260");

  // The profile still holds 1260 here, so the label has to add both unconfirmed rewards itself:
  // 1260 + 100 + 5 = 1365.
  for (int reward : {100, 5}) {  // Two rewards before the server has responded.
    HudHelper::EnableManualScUpdate(reward, 0);
    for (int i = 0; i < 5; i++) hud->CoinsPanelBump();
  }
  EXPECT_EQ(Coins(), "1 365");
  // Once the server has confirmed 1365, the two rewards are part of the balance. If they were
  // still counted as pending, the purchase and the next reward of 5 would not give 1265.
  for (int balance : {1365, 1260}) {  // The server responds, and then the player buys something.
    user.Profile.SoftCurrency = balance;
    user.Events.OnCurrencyChanged();
  }
  HudHelper::EnableManualScUpdate(5, 0);
  for (int i = 0; i < 5; i++) hud->CoinsPanelBump();
  EXPECT_EQ(Coins(), "1 265");
}

TEST_F(HudTest, XpFillsLevelByLevel) {
  // The player starts with 80 of 100 points, and each bump adds 100 / 5 = 20. The first one
  // completes level 1, so the label moves on to level 2 with 0 of its 150 points.
  HudHelper::EnableManualXpUpdate(100, 5);
  user.Profile.Level = 2;
  user.Profile.CurrentXp = 80;
  user.Events.OnXpChanged(80);
  std::string seen;
  for (int i = 0; i < 5; i++) {
    hud->XpPanelBump();
    seen += hud->LblLevelInHud->Text() + ": " + hud->LblXpProgress->Text() + ",";
  }
  EXPECT_EQ(seen, "2: 0 / 150,2: 20 / 150,2: 40 / 150,2: 60 / 150,2: 80 / 150,");
  user.Profile.Level = 4;
  user.Events.OnLeveledUp(4);  // The experience points haven't changed.
  EXPECT_EQ(hud->LblLevelInHud->Text(), "4");
  // Level 5 is the maximum set in the fixture, so a text replaces the progress numbers.
  user.Profile.Level = 5;
  user.Events.OnXpChanged(0);
  EXPECT_EQ(hud->LblXpProgress->Text(), texts.GetText("STR_UNIT_PROGRESS_MAX"));
}

TEST_F(HudTest, ParticlesFlyToTheirCounter) {
  HudHelper::EnableManualScUpdate(120, 1);
  profile.SoftCurrency = 1120;
  Ref<Vis::CustomParticlePool> coins = HudHelper::CreateCoinsParticles(1, {}, Engine::SortingLayer::UI_fg, 5);
  int landed = 0;
  coins->OnParticleFinish.Add([&] { landed++; });
  coins->Emit(true);
  // Half a second is enough for the container to appear but too short for a coin to land.
  Wait(0.5);
  EXPECT_TRUE(world.Find("ParticleContainer"));
  EXPECT_EQ(landed, 0);
  Wait(1.5);
  EXPECT_EQ(landed, 12);
  // The pool removes itself after the last particle, which also clears the reference held here.
  EXPECT_FALSE(world.Find("ParticleContainer") || coins);
  EXPECT_EQ(Coins(), "1 120");
}

TEST_F(HudTest, ValidatesPlayerName) {
  ui->WindowManager.OpenWindow("PlayerNameWindow");
  Wait(0.5);
  auto window = ui->WindowManager.GetWindow("PlayerNameWindow")->Get<PlayerNameWindowController>();
  profile.Name = "Ann";
  // The comparison with the current name is case-sensitive: "ann" is accepted for a player called
  // "Ann", but "Ann" itself is not a change.
  for (const char* name : {"ab", "a_1", "ann"}) EXPECT_TRUE(window->ValidateName(name)) << name;
  // A name needs at least two characters and has to start with a letter. The literal with the
  // escapes is split because "b" would otherwise be read as another hex digit.
  for (const char* name : {"", "a", "1ab", "_ab", "a-b",
                           "\xc3\xa4"
                           "b",
                           "a b", "Ann"})
    EXPECT_FALSE(window->ValidateName(name)) << name;
  window->InputNameField->SetValue("a b c");
  window->InputNameField->EditEnded("a b c");
  EXPECT_EQ(window->InputNameField->Value(), "abc");
  EXPECT_TRUE(window->BtnContinue->IsInteractable());
}

TEST_F(HudTest, LevelUpWindowShowsRewards) {
  profile.Level = 5;
  profile.SoftCurrency = 1350;
  profile.HardCurrency = 20;
  // Going from level 3 to 5 adds up the rewards of levels 4 and 5: 150 + 200 = 350 coins and 5 +
  // 10 = 15 gems. Health is the difference 1420 - 1100 = 320. The coins are already in the
  // profile, so the window starts from 1350 - 350 = 1000.
  ui->WindowManager.OpenWindow("NewSummonerLevelUpWindow", SummonerLvlUpParams{.FromLevel = 3});
  auto window = ui->WindowManager.GetWindow("NewSummonerLevelUpWindow")->Get<SummonerLevelUpController>();
  EXPECT_EQ(window->Health.Value->Text() + window->Health.Addon->Text(), "1 100+320");
  EXPECT_EQ(window->Coins.Value->Text() + window->Coins.Addon->Text(), "1 000+350");
  EXPECT_EQ(window->Gems.Addon->Text(), "+15");
  EXPECT_FALSE(window->Attack.Row->Owner()->IsActive());
  auto shown = [&] {
    return int(window->Health.Addon->IsEnabledInScene()) + window->Coins.Addon->IsEnabledInScene() +
           window->Gems.Addon->IsEnabledInScene();
  };
  Wait(1.4);
  EXPECT_EQ(shown(), 0);
  Wait(0.2);
  EXPECT_EQ(shown(), 1);
  // A tap during the reveal shows the remaining additions at once and keeps the window open. The
  // next tap closes it.
  Tap(0, 0);
  EXPECT_TRUE(ui->WindowManager.IsOpen("NewSummonerLevelUpWindow"));
  Wait(0.1);
  EXPECT_EQ(shown(), 3);
  EXPECT_EQ(window->Health.Value->Text(), "1 100");  // Not 1 420, because "+320" is still shown beside it.
  Tap(0, 0);
  Wait(0.5);
  EXPECT_FALSE(ui->WindowManager.IsOpen("NewSummonerLevelUpWindow"));
}
