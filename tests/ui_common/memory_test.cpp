/*
 * Checks what is remembered and counted for a player: new cards, a snapshot of the profile, chest
 * contents, the shop for a missing currency and free offers. The fixture puts a player of level 3
 * with the card "a" into the context. Tests then change that player or the settings and read the
 * result through static helpers.
 */
#include "data/user.h"
#include "ui_common/card_memory.h"
#include "ui_common/chest_data.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/ui_utils.h"
#include "ui_common_test.h"

using namespace App;
using namespace App::Ui::Data;

namespace {

struct PlayerTest : UiCommonTest {
  PlayerTest() {
    ui->Context.User = &user;
    user.Profile.Level = 3;
    user.Profile.Cards.OwnedCards.Set("a", {});
  }
  // The user is built from the database and the profile, so both have to be declared before it.
  Db::Data database;
  Usr::Data::UserProfile profile;
  Usr::User user{profile, database};
};

using Ids = std::vector<std::string>;

}  // namespace

TEST_F(PlayerTest, RemembersNewCards) {
  settings.Save("NewUnits", "[1, {");  // A damaged list.
  EXPECT_TRUE(NewUnitsHelper::GetNewUnits().empty());
  // The repeated "b" is stored once, and removing the unknown "x" changes nothing.
  NewUnitsHelper::AddNewUnits({"b", "c", "b"});
  NewUnitsHelper::RemoveNewUnits({"x", "c"});
  EXPECT_EQ(settings.GetString("NewUnits"), R"(["b"])");
  // "d" is in the first list but not in the second, so it counts as new and joins the stored "b".
  NewUnitsHelper::CheckForNewUnits({"a", "d"}, {"a"});
  EXPECT_EQ(NewUnitsHelper::GetNewUnits(), (Ids{"b", "d"}));
  EXPECT_TRUE(NewUnitsHelper::IsNewUnit("d"));
}

TEST_F(PlayerTest, SnapshotIsReturnedOnce) {
  UserSnapshot::Save();
  user.Profile.Level = 4;
  user.Profile.Cards.OwnedCards.Set("b", {});
  // The first read returns the saved state and uses it up. The next read gets the current level 4.
  UserStatusData before = UserSnapshot::GetUserData();
  EXPECT_EQ(before.PlayerLevel, 3);
  EXPECT_EQ(before.OwnedUnits, Ids{"a"});
  EXPECT_EQ(UserSnapshot::GetUserData().PlayerLevel, 4);
}

TEST_F(PlayerTest, ChestDataContainsBattleRewards) {
  Net::Api::FinishPvpMissionResponse reply;
  reply.ChestType = "silver";
  reply.Trophies = 12;
  reply.slotId = 2;
  reply.Reward.Units.Set("a", 5);
  ChestData chest(reply);
  EXPECT_EQ(chest.ChestVisual, "silver");
  EXPECT_EQ(chest.Trophies, 12);
  EXPECT_EQ(chest.SlotId, 2);
  EXPECT_EQ(*chest.Drops.Find("a"), 5);
}

TEST_F(PlayerTest, MissingCurrencyOpensMatchingShopCategory) {
  namespace Box = App::Ui::UiMessageBox;
  // The function is replaced for the whole program, so it has to be put back at the end.
  auto before = std::exchange(Box::OpenShop, [](const std::string& category, const std::any&) { Note(category); });
  // When a cost has both currencies, the gems decide which question and shop category are used.
  for (Db::Cost cost : {Db::Cost{.Soft = 500}, Db::Cost{.Soft = 500, .Hard = 1}}) {
    ui->LoadScene("MapScene");
    Wait(1);
    Box::OpenNotEnoughResources(cost);
    Wait(0.5);
    EXPECT_EQ(TextOf("LblQuestion"),
              texts.GetText(cost.Hard > 0 ? "STR_WARNING_NOT_ENOUGH_GEMS" : "STR_WARNING_NOT_ENOUGH_COINS"));
    Click("BtnOK");
    Wait(0.5);
  }
  EXPECT_EQ(Notes(), "CoinsShopCategory GemsShopCategory");
  Box::OpenShop = before;
}

TEST_F(PlayerTest, CountsFreeShopItems) {
  EXPECT_EQ(App::Ui::UiHelper::ShopFreeItemsReadyCount(), 4);
  // Each lock makes one free item wait: 4 - 2 = 2.
  for (const char* lock : {"FreeChest", "FreeCardOffer"}) user.Profile.TimedLocks.push_back({.EffectType = lock});
  EXPECT_EQ(App::Ui::UiHelper::ShopFreeItemsReadyCount(), 2);
}
