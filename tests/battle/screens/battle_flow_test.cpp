// Tests how battles start and end: what is sent to the server, and what the player sees.
#include "../../cards/cards_test.h"
#include "battle/effects/register.h"
#include "battle/hud/register.h"
#include "battle/screens/battle_report.h"
#include "battle/screens/endless_window.h"
#include "battle/screens/post_battle_window.h"
#include "battle/screens/register.h"
#include "battle/screens/versus_launcher.h"
#include "battle/screens/versus_window.h"
#include "battle/view/register.h"
#include "data/chest_records.h"
#include "data/event_records.h"
#include "player/register.h"
#include "ui/window_samples.h"
#include "ui_common/chest_data.h"

using App::Battle::BattleModes;
using App::Ui::VersusScreenModel;

namespace {

// A world with all battle screens, one mission, one event, and two teams of one card each. The
// third team is left empty on purpose. Open and Fight lead from a model to the text that the click
// on the battle button sends.
struct BattleFlowTest : CardsTest {
  BattleFlowTest() {
    RegisterPlayer(world);
    RegisterBattleView(world);
    RegisterBattleEffects(world);
    RegisterBattleHud(world);
    RegisterBattleScreens(world);
    ui->Context.Session = session.Session.get();
    session.Session->Data = std::make_unique<App::Db::Data>();  // Needed to sign the reports.
    // The mission keeps a pointer to the team, which is a member of the fixture so that it
    // outlives each test's body.
    enemy.EnemyTeam = &team;
    enemy.Id = "m1";
    enemy.League = enemy.Tier = enemy.Order = 1;
    database.Missions.Set("m1", enemy);
    // Each of these actions gets one default cost.
    for (const char* kind : {"Replace_map", "Replace_arena", "Retry"})
      database.CumulativeCosts.Set(kind, std::vector<App::Db::CumulativeCost>(1));
    database.LiveOpsEvents.Set("drum", App::Db::LiveOpsEvent());
    AddCard("A1"), AddCard("A2");
    profile.Cards.Teams[0].Add({0, "A1"});
    profile.Cards.Teams[1].Add({0, "A2"});
    rival.Id = "bo";
    candidate.Candidate = rival;
  }
  // Closes the window of an earlier case first and lets frames pass, so a test that loops over
  // several fights gets a new window and not the old one with its old model.
  Ref<VersusWindowController> Open(VersusScreenModel model) {
    ui->WindowManager.CloseWindow(KvUiConfig::Window::VersusWindow(), true);
    Frames(2);
    auto window = ui->WindowManager.OpenWindow(KvUiConfig::Window::VersusWindow(), std::move(model));
    Frames(2);
    return window->Get<VersusWindowController>();
  }
  // Enables the button before the click, so the result doesn't depend on whether the window has
  // already unlocked it. Returns an empty string if the click sends nothing.
  std::string Fight(VersusWindowController& window) {
    window.VersusView().BattleButton->SetEnabled(true);
    window.VersusView().BattleButton->Click();
    Frames(2);
    return Sent();
  }

  App::Db::EnemyDefinition team;
  App::Db::Mission enemy;
  App::Usr::Data::UserInfo rival;
  App::Net::Api::GetPvpCandidateResponse candidate;
};

}  // namespace

TEST_F(BattleFlowTest, EachBattleStartIsSentToServer) {
  // Fights on the map differ only in the pveCamp flag, while arena and event fights have their own
  // type of action. Both kinds of event fight share one type.
  struct {
    VersusScreenModel fight;
    const char* expected;
  } cases[] = {{VersusScreenModel::CreateForPvEMission("m1"), R"("pveCamp":true)"},
               {VersusScreenModel::CreateForPVPMission("m1", candidate), R"("pveCamp":false)"},
               {VersusScreenModel::CreateForArenaMission(candidate), R"("type":"start_pvp_mission")"},
               {VersusScreenModel::CreateForEventMission("drum", "m1"), R"("type":"start_event_mission")"},
               {VersusScreenModel::CreateForEventMission("drum", candidate), R"("type":"start_event_mission")"}};
  for (const auto& [fight, expected] : cases) {
    std::string sent = Fight(*Open(fight));
    // The request is a list of actions, and one click must add exactly one.
    EXPECT_EQ(Json::Parse(sent).Size(), 1U) << sent;
    EXPECT_NE(sent.find(expected), sent.npos) << sent;
  }
}

// The selection moves from team 0 to 1, then to 2, and wraps around to 0.
TEST_F(BattleFlowTest, SelectedTeamIsSavedBeforeBattle) {
  Ref<VersusWindowController> window = Open(VersusScreenModel::CreateForPvEMission("m1"));
  VersusWindowView& view = window->VersusView();
  view.NextTeamButton->Click();
  EXPECT_EQ(window->CurrentTeam, 1);
  // The battle only starts after the server has responded to this action.
  EXPECT_NE(Fight(*window).find(R"("type":"update_team")"), std::string::npos);
  view.NextTeamButton->Click();
  // An empty team can't fight: nothing is sent, and the player gets a message instead.
  EXPECT_EQ(Fight(*window), "");  // The third team is empty.
  EXPECT_TRUE(IsVisible("MessageWindow"));
  view.NextTeamButton->Click();
  EXPECT_EQ(window->CurrentTeam, 0);
}

// The needle turns by 33 degrees times the share by which the stronger team exceeds the weaker
// one, to the right if the player is stronger. For 1500 against 1200 the share is 0.25, which
// gives 8.25 degrees. It stops at a share of 0.75, or 24.75 degrees, so 2000 against 1000 shows no
// more than that. A power of 0 on one side gives the full turn, and on both sides none.
TEST(DifficultyMeter, NeedleComparesTeamPower) {
  struct {
    int own, enemy;
    float degrees;
  } cases[] = {{2000, 1000, 24.75f}, {1500, 1200, 8.25f}, {1100, 1000, 3.3f}, {1000, 1100, -3.3f},
               {1000, 1500, -16.5f}, {0, 0, 0},           {5, 0, 24.75f},     {0, 5, -24.75f}};
  for (const auto& [own, enemy, degrees] : cases)
    EXPECT_NEAR(DifficultyMeterWidget::GetRotation(own, enemy), degrees, 0.001f) << own << ":" << enemy;
}

// Real-time and hotseat battles send nothing, which an empty expected text stands for.
TEST_F(BattleFlowTest, EachResultIsSentToServer) {
  struct {
    BattleModes mode;
    const char *arena, *event, *expected;
  } cases[] = {{BattleModes::Pve, "", "", R"("pveCamp":true)"},
               {BattleModes::Pvp, "Map", "", R"("pveCamp":false)"},
               {BattleModes::Pvp, "arena", "", R"("type":"finish_pvp_mission")"},
               {BattleModes::Pve, "Event", "drum", R"("type":"finish_event_mission")"},
               {BattleModes::Pvp, "Event", "drum", R"("type":"finish_event_mission")"},
               {BattleModes::Sync, "arena", "", ""},
               {BattleModes::Hotseat, "arena", "", ""}};
  for (const auto& [mode, arena, event, expected] : cases) {
    data.PushData(KvUiConfig::DataKey::ChestData, Data::ChestData());  // Left over from an earlier battle.
    // A recognizable id, so that it can be searched for in the request.
    data.PushData(KvUiConfig::DataKey::PvpMissionId, std::string("77"));
    auto battle = std::make_shared<Vis::PostBattleModel>();
    battle->InputBattleParams = std::make_shared<Vis::PreBattleModel>();
    // The mode is stored both in the parameters and in the record, which have to agree as they do
    // after a real battle.
    battle->InputBattleParams->Mode = battle->BattleRecord.Mode = mode;
    battle->InputBattleParams->Arena = arena;
    battle->InputBattleParams->EventId = event;
    battle->BattleRecord.BattleId = "m1";
    Vis::SendFinishMission(battle);
    std::string sent = Sent();
    EXPECT_NE(sent.find(expected), sent.npos) << sent;
    // Needed because an empty text is found in any string, so the previous check can't fail for
    // battles that send nothing.
    EXPECT_EQ(sent.empty(), std::string(expected).empty());
    // The id of the PvP mission belongs only in the request that finishes an arena battle, the
    // only expected text that contains "pvp".
    EXPECT_EQ(sent.find("77") != sent.npos, std::string(expected).find("pvp") != std::string::npos) << sent;
    // The old chest has to go even if nothing is sent, or the next screen would show the rewards
    // of an earlier battle.
    EXPECT_FALSE(data.Has(KvUiConfig::DataKey::ChestData));
  }
}

TEST_F(BattleFlowTest, PostBattleWindowCanShowRewards) {
  // Starts from the window's sample parameters and only replaces the rewards, so the test needn't
  // fill in the rest.
  auto params = std::any_cast<PostBattleController::Params>(Lib::Ui::WindowSamples.at("PostBattleWindow")());
  for (bool allSlotsFull : {false, true}) {
    params.RewardItems = {.ChestType = "golden", .AllSlotsFull = allSlotsFull, .Coins = 1340};
    Ref<PostBattleView> view = ui->WindowManager.OpenWindow("PostBattleWindow", params)->Get<PostBattleView>();
    // The chest comes first and the coins second. Full slots change only the chest, whose label
    // and material differ, while its picture stays the same.
    auto items = view->RewardItems->FindAllInChildren<PostBattleRewardItem>();
    ASSERT_EQ(items.size(), 2U);
    EXPECT_EQ(items[0]->Label->Text(), allSlotsFull ? "Slots full" : "Golden Chest");
    EXPECT_EQ(items[0]->Image->GetSprite()->Path, "Sprites/Ui/Chests/battlechest_golden");
    EXPECT_EQ(bool(items[0]->Image->Material()), allSlotsFull);  // The material makes the image grey.
    // Thousands are separated by a space. Only the end of the label is compared, because other
    // text precedes the number.
    EXPECT_TRUE(items[1]->Label->Text().ends_with(" 1 340"));
    EXPECT_FALSE(items[1]->Image->Material());
    ui->WindowManager.CloseWindow("PostBattleWindow", true);
    Frames(2);
  }
}

// After a battle in the arena, the rewards are counted up one after the other, or all at once if the player skips the
// animation.
TEST_F(BattleFlowTest, RewardsAreCountedUp) {
  // The profile already includes the reward, as it does once the server has responded. The window
  // has to count back from it to find where the animation starts.
  profile.Level = 3;
  profile.CurrentXp = 5;
  for (int need : {10, 20, 30, 40}) database.UserLevels.push_back({.XPNeeded = need});
  Lib::DbDictionary<std::string, std::string> settings;
  settings.Set("SummonerMaxLevel", "5");
  database.SetGlobals(App::Db::Globals(settings));
  // The experience and coins reach the window through the shared data, not its parameters, so they
  // must be pushed before it opens. The battle result passed to it is left at its defaults.
  auto open = [this](int xp, int coins) {
    Data::ChestData reward;
    reward.UserXp = xp;
    reward.SC = coins;
    data.PushData(KvUiConfig::DataKey::ChestData, reward);
    auto result = std::make_shared<Vis::BattleResult>();
    return ui->WindowManager.OpenWindow("EndlessRewardWindow", std::shared_ptr<const Vis::BattleResult>(result))
        ->Get<WinEndlessController>();
  };
  // The 30 points are 5 of the current level, 20 of the previous one, and 5 of the one before that.
  Ref<WinEndlessController> window = open(30, 5000);
  // Going back 30 points from 5 points in level 3 ends at 5 of the 10 points of level 1.
  EXPECT_EQ(window->LblLevel->Text(), "Level 1");
  Wait(1);
  EXPECT_TRUE(window->Xp.Panel->IsActive());
  // The coins wait until the experience has been counted, and the gems stay hidden because the
  // reward has none.
  EXPECT_FALSE(window->Coins.Panel->IsActive());
  EXPECT_FALSE(window->Gems.Panel->Parent()->IsActive());
  // The number of particles is limited, so a large reward doesn't create one for each point.
  EXPECT_LE(window->Xp.Pool->ParticleCount, 12);
  window->BtnSkipSequence->Click();
  // These frames last 0.08 s in total, too short for the normal animation. The final amount and
  // the buttons can only be there because of the skip.
  Frames(4, 0.02);
  EXPECT_EQ(window->Coins.Value->Text(), "+5 000");
  EXPECT_TRUE(window->PnlButtons->IsActive());
}
