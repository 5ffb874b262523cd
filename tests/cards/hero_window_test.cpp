/*
 * Exercises the windows that present a single card: its details with the upgrade button, the
 * level-up animation and the star animation. A test fills the profile first, then opens a window
 * and reads texts and active flags from its views. Waits stand between these steps, so the waited
 * times are part of what is tested. A1 at level 3 needs 10 copies and 50 coins for its next level,
 * and level 5 is its highest.
 */
#include "cards/hero_evolution.h"
#include "cards/hero_level_up.h"
#include "cards_test.h"

namespace {

struct HeroWindowTest : CardsTest {
  // Shows the card's details and waits half a second before fetching the controller from the
  // window manager. A test that has closed the window calls this again instead of using the old
  // reference.
  CardInfoController& Open(const std::string& id, bool isEnemy = false, const std::string& text = "") {
    MakeCard(id)->ShowDetail(isEnemy, text);
    Wait(0.5);
    return *ui->WindowManager.GetWindow("CardInfoWindow")->Get<CardInfoController>();
  }
  // Joins what the player can read in a row. "8" and the enabled upgrade text " +1" give "8 +1", a
  // disabled upgrade text is dropped, and an inactive row gives "-".
  static std::string Row(const Ref<StatItemView>& row) {
    if (!row->IsActive()) return "-";
    return row->Value->Text() + (row->UpgradedValue->IsEnabled() ? row->UpgradedValue->Text() : "");
  }
};

}  // namespace

TEST_F(HeroWindowTest, ShowsGainsOfNextLevel) {
  database.Perks.Set("Brave", {.Id = "Brave", .Icon = "fist", .ShowInGUI = true});
  // This perk has no icon and its id starts with "#". Although both definitions set ShowInGUI, the
  // window must list one perk for the two that the unit has.
  database.Perks.Set("#secret", {.Id = "#secret", .ShowInGUI = true});
  database.Units.Find("A1")->Perks = {{"#secret", 1}, {"Brave", 3}};
  profile.SoftCurrency = 60;
  AddCard("A1", 3, 12);
  CardInfoController& window = Open("A1");
  CardInfoView& view = *window.Get<CardInfoView>();
  EXPECT_EQ(Row(window.Stats->AttackItem), "8 +1");
  EXPECT_EQ(Row(window.Stats->HpItem), "55 +6");
  EXPECT_EQ(Row(window.Stats->XpItem), "20");
  EXPECT_EQ(Row(window.Stats->DurationItem), "-");
  EXPECT_EQ(view.CardCounter->Text->Text(), "12 / 10");
  EXPECT_EQ(view.UpgradePrice->Text(), "50");
  EXPECT_EQ(view.Level->Text(), "Level 3/5");
  EXPECT_TRUE(view.UpgradeButton->IsEnabled());
  // The button's object carries the id of the card in its name, so its path differs from card to
  // card.
  EXPECT_EQ(view.UpgradeButton->Owner()->Path(), "/SceneCanvas/Top/CardInfoWindow/Panel/BtnUpgrade_A1");
  EXPECT_TRUE(window.Stars->StarList[1]->Fill()->IsActive());
  EXPECT_FALSE(window.Stars->StarList[2]->Fill()->IsActive());
  // Stops the test here if the count is wrong, because the next line reads the first child.
  ASSERT_EQ(window.Perks->PerkContainer->ChildCount(), 1);
  EXPECT_EQ(window.Perks->PerkContainer->Child(0)->Get<PerkItemView>()->Title->Text(), "Level 5");
}

// A new figure is created outside the window, so it has to be hidden until it has been inserted.
TEST_F(HeroWindowTest, HeroFigureNeverAppearsOutsideWindow) {
  AddCard("A1", 1);
  // Doesn't use Open, because its wait would skip the first frames, and those have to be checked
  // too.
  MakeCard("A1")->ShowDetail(false);
  for (int frame = 0; frame < 120; frame++) {
    Frames(1);
    // A root has no parent, so a figure found here isn't in the window yet and must be inactive.
    for (const Ref<Engine::Object>& root : world.Roots()) EXPECT_FALSE(root->Name == "A1_1" && root->IsActive());
  }
  // Without this check the test would also pass if no figure were ever created.
  EXPECT_TRUE(world.Find("A1_1"));
}

TEST_F(HeroWindowTest, MaxLevelCardHasNoUpgrade) {
  // 100 copies would be plenty for an upgrade, so it is the level alone that removes the button.
  AddCard("A1", 5, 100);
  CardInfoController& window = Open("A1");
  CardInfoView& view = *window.Get<CardInfoView>();
  EXPECT_FALSE(view.UpgradeButton->Owner()->IsActive());
  EXPECT_EQ(view.CardCounter->Text->Text(), "Max");
  // The health row stays and loses its gain, while the row for XP disappears as a whole.
  EXPECT_FALSE(window.Stats->HpItem->UpgradedValue->IsEnabled());
  EXPECT_EQ(Row(window.Stats->XpItem), "-");
}

TEST_F(HeroWindowTest, UnownedCardIsReadOnly) {
  CardInfoController& window = Open("A1", true, "Joins you later");
  CardInfoView& view = *window.Get<CardInfoView>();
  EXPECT_EQ(view.SpecialText->Text(), "Joins you later");
  EXPECT_FALSE(view.Level->IsEnabled());
  EXPECT_FALSE(view.CardCounter->Owner()->IsActive());
  EXPECT_FALSE(view.UpgradeButton->Owner()->IsActive());
  Press(Engine::Key::Back);
  Wait(0.5);
  EXPECT_FALSE(ui->WindowManager.IsOpen("CardInfoWindow"));
  // Once the player owns the card and it is opened without the enemy flag, the special text is
  // disabled.
  AddCard("A1");
  EXPECT_FALSE(Open("A1").Get<CardInfoView>()->SpecialText->IsEnabled());
}

// The copies are consumed before the action is sent. The window can't be used until the server has responded.
TEST_F(HeroWindowTest, LevelUpBlocksWindowUntilResponse) {
  profile.SoftCurrency = 60;
  AddCard("A1", 3, 12);
  CardInfoController& window = Open("A1");
  Wait(1);
  Ref<Lib::Ui::Comp::CButton> closeButton = window.Get<CardInfoView>()->CloseButton;
  // The button is drawn grey by giving its image a material, so a null material means the normal
  // look.
  auto isGrey = [closeButton] { return closeButton->Get<Engine::Image>()->Material() != nullptr; };
  EXPECT_FALSE(isGrey());
  window.Get<CardInfoView>()->UpgradeButton->Click();
  EXPECT_FALSE(closeButton->IsEnabled());
  EXPECT_TRUE(isGrey());
  // The upgrade uses 10 of the 12 copies. After 0.9 seconds the counter already shows the 2 that
  // remain, but the action is still held back. It has been sent when 1.3 seconds have passed since
  // the click.
  Wait(0.9);
  EXPECT_EQ(Sent(), "");
  EXPECT_EQ(window.Get<CardInfoView>()->CardCounter->Text->Text(), "2 / 10");  // The remaining copies.
  Wait(0.4);
  EXPECT_EQ(Sent(), R"([{"id":1,"type":"level_up_unit","unitId":"A1"}])");
  EXPECT_FALSE(window.Get<CardInfoView>()->Level->IsEnabled());  // Hidden, because it still shows the old level.
  ui->WindowManager.CloseWindow("CardInfoWindow", true);  // Touch input is unblocked however the window is closed.
  Wait(0.2);
  EXPECT_FALSE(ui->SceneCanvas->NetActionLoading->IsActive());
}

TEST_F(HeroWindowTest, OffersToBuyMissingCoins) {
  // With 40 coins for a price of 50 the button still reacts, but the click leads to the offer and
  // sends no action.
  profile.SoftCurrency = 40;
  AddCard("A1", 3, 12);
  CardInfoController& window = Open("A1");
  EXPECT_TRUE(window.Get<CardInfoView>()->UpgradeButton->IsEnabled());
  window.Get<CardInfoView>()->UpgradeButton->Click();
  Wait(0.5);
  EXPECT_TRUE(ui->WindowManager.IsOpen("NotEnoughResourcesWindow"));
  EXPECT_EQ(Sent(), "");
  // Hides the window and shows it again with enough coins. The price must still read 50
  // afterwards.
  ui->WindowManager.SetWindowActive("CardInfoWindow", false);
  profile.SoftCurrency = 100;
  ui->WindowManager.SetWindowActive("CardInfoWindow", true);
  EXPECT_EQ(window.Get<CardInfoView>()->UpgradePrice->Text(), "50");
}

TEST_F(HeroWindowTest, TapsSpeedUpLevelUpAnimation) {
  AddCard("A1", 3, 12);
  // Takes the card as it was before the upgrade: the gain of 6 on 55 health is the one that the
  // detail window shows for level 3.
  HeroLevelUpController::Param param{.UnitInfo = *user.FindCard("A1")};
  ui->WindowManager.OpenWindow("NewHeroLevelUpWindow", param);
  Wait(0.3);
  auto* window = Engine::Cast<HeroLevelUpController>(ui->WindowManager.GetWindow("NewHeroLevelUpWindow").Get());
  ASSERT_TRUE(window);
  // The texts are already filled in, but the object holding the gain stays inactive until the
  // animation reaches it.
  EXPECT_EQ(window->Hp.Value->Text() + window->Hp.Addon->Text(), "55+6");
  EXPECT_FALSE(window->Hp.Addon->Owner()->IsActive());
  Wait(0.4);
  EXPECT_TRUE(window->UpgradeSound->IsPlaying());
  // The first tap shortens the animation, and the second one, after the gain has appeared, closes
  // the window.
  window->Tap();
  Wait(1.8);
  EXPECT_FALSE(window->UpgradeSound->IsPlaying());
  EXPECT_TRUE(window->Hp.Addon->Owner()->IsActive());
  // 12 copies minus the 10 used leave 2, and the following level needs 20.
  EXPECT_EQ(window->CardCounterBar->Text->Text(), "2 / 20");
  window->Tap();
  Wait(0.5);
  EXPECT_FALSE(ui->WindowManager.IsOpen("NewHeroLevelUpWindow"));
}

TEST_F(HeroWindowTest, StarsAppearOneByOne) {
  AddCard("A1", 1, 0);
  ui->WindowManager.OpenWindow("HeroEvolutionWindow", HeroEvolutionController::HeroParams{"A1", 3});
  Wait(0.3);
  auto* window = Engine::Cast<HeroEvolutionController>(ui->WindowManager.GetWindow("HeroEvolutionWindow").Get());
  ASSERT_TRUE(window);
  EXPECT_EQ(window->LblOrigHP->Text() + " " + window->LblNewHP->Text(), "45 67");
  // StarList counts from zero. About 1.3 seconds after opening the second star on the right is
  // filled, and the third follows by 3.8 seconds. The left side keeps its second star empty to the
  // end.
  Wait(1);
  EXPECT_TRUE(window->StarsRight->StarList[1]->Fill()->IsActive());
  EXPECT_FALSE(window->StarsRight->StarList[2]->Fill()->IsActive());
  Wait(2.5);
  EXPECT_TRUE(window->StarsRight->StarList[2]->Fill()->IsActive());
  EXPECT_FALSE(window->StarsLeft->StarList[1]->Fill()->IsActive());
}
