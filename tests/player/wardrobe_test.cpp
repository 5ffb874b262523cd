/*
 * Checks trying on, pricing and saving clothes in the customisation window, and that portraits and
 * figures elsewhere follow the saved look. The window tests tap tabs and items by name, then read
 * the price labels and the visuals on the figure. The portrait test skips the window: it edits the
 * profile and fires OnVisualChanged. Figures and portraits load over several frames, so the waits
 * between an action and its check are needed.
 */
#include "engine/core/animator.h"
#include "player/custom_summoner_icon.h"
#include "player/customisation_window.h"
#include "player/player_icon.h"
#include "player_test.h"

using namespace App;
using namespace App::Ui;

namespace {

struct WardrobeTest : PlayerTest {
  WardrobeTest() {
    // The prices differ in kind so that sums can be told apart: coins alone, coins with gems, gems
    // alone and no price at all.
    database.SummonerGear = {{.ID = "wizard_hat", .Type = "hat", .SC = 100, .InShop = true},
                             {.ID = "king_tshirt", .Type = "tshirt", .SC = 20, .HC = 5, .InShop = true},
                             {.ID = "blue_tshirt", .Type = "tshirt", .InShop = true},
                             {.ID = "SummonerMale", .Type = "bodyId", .InShop = true},
                             {.ID = "Frog", .Type = "bodyId", .HC = 150, .InShop = true}};
    profile.SoftCurrency = 1000;
    profile.HardCurrency = 5;
  }
  Ref<CustomisationController> Open() {
    ui->WindowManager.OpenWindow("CustomisationWindow");
    Wait(1.5);
    return ui->WindowManager.GetWindow("CustomisationWindow")->Get<CustomisationController>();
  }
  // Tapping an item toggles it, so a second call with the same item takes it off again. The tab
  // needs a moment to fill before its items can be tapped.
  void TryOn(const char* tab, const char* item) {
    Click(tab);
    Wait(0.2);
    Click(item);
    Frames(1);
  }
  // Reads the figure itself and not the selected button, which proves that the choice has reached
  // the model.
  std::string Worn(const Ref<CustomisationController>& window, const char* slot) {
    return window->Summoner->Figure()->Get<Vis::CustomVisualDataContainer>()->GetCustomVisualData(slot)->VisualId;
  }
};

}  // namespace

TEST_F(WardrobeTest, UnownedClothesShowTheirPrice) {
  Ref<CustomisationController> window = Open();
  auto price = [&] {
    return window->LblBuySaveTitle->Text() + " " + window->LblCoinPrice->Text() + " " + window->LblGemPrice->Text();
  };
  // With nothing to pay for, the button offers to save and both prices are 0.
  std::string keep = texts.GetText("STR_SAVE_CHANGES") + " 0 0";
  EXPECT_EQ(price(), keep);
  // The clip on the button plays while there is a change to save, so it tells an untouched window
  // from a free change, which the price text can't do.
  auto invitesToSave = [&] { return window->BtnBuyAllCustoms->Get<Engine::ClipPlayer>()->IsEnabled(); };
  EXPECT_FALSE(invitesToSave());
  TryOn("BtnHats", "Btn_wizard_hat");
  TryOn("BtnTshirt", "Btn_king_tshirt");
  // The hat costs 100 coins and the shirt 20 coins and 5 gems, which makes 120 and 5.
  EXPECT_EQ(price(), "Buy 2 items 120 5");
  EXPECT_EQ(Worn(window, "hat"), "wizard_hat");
  // The profile has enough gems, so the warning has to be the one about coins.
  profile.SoftCurrency = 10;
  Click("BtnBuyAllCustoms");
  EXPECT_TRUE(ui->WindowManager.IsOpen("NotEnoughResourcesWindow"));
  EXPECT_EQ(TextOf("LblQuestion"), texts.GetText("STR_WARNING_NOT_ENOUGH_COINS"));
  ui->WindowManager.CloseWindow("NotEnoughResourcesWindow");

  Click("Btn_king_tshirt");  // The second tap takes the shirt off. The summoner then wears the default one.
  EXPECT_EQ(price(), "Buy one item 100 0");
  EXPECT_EQ(Worn(window, "tshirt"), "blue_tshirt");
  // The hat was already on, so this tap removes it. No default replaces it, unlike the shirt. The
  // tap after that puts it back on, which leaves an unpaid hat for the change of summoner below.
  TryOn("BtnHats", "Btn_wizard_hat");
  EXPECT_EQ(Worn(window, "hat"), "");
  Click("Btn_wizard_hat");
  Click("BtnSummoners");
  Wait(0.2);
  // The fixture lists two bodies, SummonerMale and Frog. SummonerFemale can be chosen without
  // being listed there.
  EXPECT_EQ(window->PnlCustomItems->ChildCount(), 3);
  Click("Btn_SummonerFemale");
  EXPECT_FALSE(window->BtnBuyAllCustoms->IsInteractable());  // Her clothes haven't loaded yet.
  Wait(1);
  // The hat tried on by the male summoner no longer counts towards the price, but the new body is
  // still a change worth saving.
  EXPECT_EQ(price(), keep);
  EXPECT_TRUE(invitesToSave());
  EXPECT_TRUE(IsVisible("BtnFemaleHats") && !IsVisible("BtnHats"));
}

TEST_F(WardrobeTest, OwnPortraitFollowsCustomisation) {
  // The search starts at the HUD because the opponent's icon made below has a component of the
  // same type.
  Ref<CustomSummonerIcon> own = hud->Owner()->FindInChildren<CustomSummonerIcon>();
  ASSERT_TRUE(own);
  Ref<UiEnemyIconController> other =
      Make<UiEnemyIconController>(R"({"is": "Widgets/face", "UiPlayerIconController": null, "UiEnemyIconController": {
    "FacebookPortrait": "Inner/FacebookPortrait", "SummonerPortraitContainer": "Inner/SummonerPortraitContainer"}})");
  other->Init(std::string("SummonerMale"));
  Wait(0.5);
  Ref<CustomSummonerIcon> theirs = other->Owner()->FindInChildren<CustomSummonerIcon>();
  ASSERT_TRUE(theirs);
  // This sprite is kept to show later that changes to the player's look leave the opponent alone.
  auto before = theirs->ImgHair->GetSprite();
  EXPECT_NE(own->ImgHair->GetSprite(), before);  // Opponents have a different default hairstyle.

  Ref<SummonerStage> stage = Make<SummonerStage>(R"({"size": [400, 400], "UiSprite": {}, "SummonerStage": {}})");
  stage->ShowPlayer();
  Wait(0.3);

  profile.Customization.SpriteOptions.Set("hat", "wizard_hat");
  user.Events.OnVisualChanged();
  Wait(0.3);
  EXPECT_EQ(stage->Figure()->Get<Vis::CustomVisualDataContainer>()->GetCustomVisualData("hat")->VisualId, "wizard_hat");
  // The hat hides the hair on the portrait, so exactly one of the two images is enabled.
  EXPECT_TRUE(own->ImgHat->IsEnabled() && !own->ImgHair->IsEnabled());
  EXPECT_FALSE(theirs->ImgHat->IsEnabled());
  EXPECT_EQ(theirs->ImgHair->GetSprite(), before);

  profile.Customization.BodyId = "SummonerFemale";
  user.Events.OnVisualChanged();
  Wait(0.5);
  // A new body brings a new portrait object, so the earlier reference can't be used for this
  // check.
  Ref<CustomSummonerIcon> femalePortrait = hud->Owner()->FindInChildren<CustomSummonerIcon>();
  ASSERT_TRUE(femalePortrait);
  EXPECT_EQ(femalePortrait->Owner()->Name, "SummonerFemale");
  // The slot "f_hair" belongs to the female figure, so finding it shows that the stage has changed
  // the whole figure.
  EXPECT_TRUE(stage->Figure()->Get<Vis::CustomVisualDataContainer>()->GetCustomVisualData("f_hair"));
}

TEST_F(WardrobeTest, SkinColorsAppearForSummonersWithSeveral) {
  // The body has to be set before the window opens, because the window starts with the summoner
  // from the profile.
  profile.Customization.BodyId = "Frog";
  Ref<CustomisationController> window = Open();
  EXPECT_FALSE(window->PnlSkinButtons->IsActive());
  Click("BtnSummoners");
  Wait(0.2);
  Click("Btn_SummonerMale");
  Wait(1);
  EXPECT_GT(window->PnlSkinButtons->ChildCount(), 1);
}
