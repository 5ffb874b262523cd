// Tests slow responses from the server after a battle. No screen may be skipped, and the player must not get stuck.
#include "../hud/battle_scene_test.h"
#include "battle/screens/battle_end.h"
#include "battle/screens/post_battle_window.h"
#include "battle/screens/register.h"
#include "ui/text_ext.h"
#include "ui_common/chest_data.h"

using namespace App;
using Battle::BattleModes;
using Vis::ResultStatus;
namespace Key = Ui::KvUiConfig::DataKey;

struct SlowServerTest : BattleSceneTest {
  SlowServerTest() {
    RegisterBattleScreens(world);
    world.Assets.AddText(
        "Scenes/Game.json",
        R"({"children": [{"BattleSession": {}, "EffectManager": {}, "FinishBattleFlowResolver": {}}]})");
    for (const char* next : {"ChestRewardWindow", "LoseWindow", "EndlessRewardWindow"}) AddPlainWindow(next);
  }

  // Brings a new battle to its end with the given result, but without a response. The eggs setting
  // decides which result window follows: the one with crowns if it is on, otherwise WinLoseWindow.
  void End(bool hasEggs, BattleModes mode, const char* arena, ResultStatus status) {
    auto scenario = std::make_shared<Battle::Scenario>(ReadRecord<Battle::Scenario>(
        Json::Parse(R"({"length": 24, "mission": "", "left": {"cards": [{"id": "Knight1"}]}})")));
    scenario->World = Battle::Scenario::Load(SOURCE_DIR "/tests/battle/view/forest.json").World;
    scenario->Overrides = Json::Parse(
        std::string(
            R"({"RandomDecks": {"Enabled": false}, "CustomSettings": {"default": {"BattleEggs": {"Enabled": )") +
        (hasEggs ? "true}}}}" : "false}}}}"));
    // Has to be set before the Game scene loads, because the battle session there plays it.
    Vis::ScenarioSession::Scenario = scenario;
    ui->WindowManager.CloseAllWindows();
    // Leaves the scene of the previous case first, so that its session isn't mistaken for the new
    // one.
    world.LoadScene("Restart"), Frames(2);
    world.LoadScene("Game");
    auto hasBegun = [this] {
      auto session = world.Get<Vis::ScenarioSession>();
      return session && session->BattleLogic() && session->BattleLogic()->PlayTime > 0;
    };
    // Waits for at most 300 frames of 0.03 s, or 9 s, so a battle that never begins can't hang the
    // test.
    for (int i = 0; i < 300 && !hasBegun(); i++) Frames(1, 0.03);
    battle = std::make_shared<Vis::PostBattleModel>();
    battle->IsUnconfirmed = isUnconfirmed;
    battle->InputBattleParams = std::make_shared<Vis::PreBattleModel>();
    battle->InputBattleParams->Mode = battle->BattleRecord.Mode = mode;
    battle->InputBattleParams->Arena = arena;
    battle->PlayerWon = status == ResultStatus::Won;
    battle->BattleRecord.FlippedSides = isSecond;
    Battle::BattleLogic& logic = *world.Get<Vis::ScenarioSession>()->BattleLogic();
    // The numbers of crowns differ, so a mix-up of the two sides becomes visible.
    logic.Lookup.Character[logic.PlayerId]->Crowns = 1;
    logic.Lookup.Character[logic.EnemyId]->Crowns = 3;
    // Remove the results of the previous battle, as SendFinishMission does.
    for (const char* earlier : {Key::ChestData, Key::FinishMissionResp}) data.PopAny(earlier);
    // Discards what was traced up to here, so that later searches only find what happens after the
    // end of this battle.
    TakeTrace();
    world.Get<Vis::FinishBattleFlowResolver>()->BattleFinished(status, battle);
  }
  // Shared with the running flow, so a test can still change it after End, as a late response
  // would.
  std::shared_ptr<Vis::PostBattleModel> battle;
  bool isSecond = false;       // True if the player is the right summoner of a real-time match.
  bool isUnconfirmed = false;  // True if the server has already responded that the battle doesn't count.

  // Plays the server's response. The chest is pushed before the flag that announces the response,
  // so it is present when a waiting screen continues.
  void Answer() {
    data.PushData(Key::ChestData, Ui::Data::ChestData());
    data.PushData(Key::FinishMissionResp, true);
  }
};

TEST_F(SlowServerTest, ResultWindowWaitsForResponse) {
  struct {
    BattleModes mode;
    const char* arena;
    ResultStatus status;
    const char* next;
  } cases[] = {{BattleModes::Pve, "", ResultStatus::Won, "ChestRewardWindow"},
               {BattleModes::Pve, "", ResultStatus::Lost, "LoseWindow"},
               {BattleModes::Pvp, "Map", ResultStatus::Won, "ChestRewardWindow"},
               {BattleModes::Pvp, "Map", ResultStatus::Draw, "LoseWindow"},
               {BattleModes::Pvp, "arena", ResultStatus::Won, "EndlessRewardWindow"},
               {BattleModes::Pvp, "arena", ResultStatus::Lost, "LoseWindow"}};
  // The next window must stay closed for the whole 10 s without a response, and open within a
  // second after it. A draw leads to the same window as a defeat.
  for (const auto& [mode, arena, status, next] : cases) {
    End(false, mode, arena, status);
    Wait(10);
    EXPECT_TRUE(ui->WindowManager.IsOpen("WinLoseWindow")) << next;
    EXPECT_FALSE(ui->WindowManager.IsOpen(next));
    Answer();
    Wait(1);
    EXPECT_TRUE(ui->WindowManager.IsOpen(next)) << arena;
  }
}

// In battles with crowns, continuing waits for the response, except after a defeat on the map.
TEST_F(SlowServerTest, ContinuingWaitsForResponse) {
  struct {
    BattleModes mode;
    const char* arena;
    ResultStatus status;
    bool isWaiting;
    const char* next;
  } cases[] = {{BattleModes::Pve, "", ResultStatus::Won, true, "WindowOpen ChestRewardWindow"},
               {BattleModes::Pve, "", ResultStatus::Lost, false, "SceneLoaded MapScene"},
               {BattleModes::Pvp, "Map", ResultStatus::Won, true, "WindowOpen ChestRewardWindow"},
               {BattleModes::Pvp, "Map", ResultStatus::Lost, false, "SceneLoaded MapScene"},
               {BattleModes::Pvp, "arena", ResultStatus::Won, true, "SceneLoaded MapScene"},
               {BattleModes::Pvp, "arena", ResultStatus::Lost, true, "SceneLoaded MapScene"}};
  for (const auto& [mode, arena, status, isWaiting, next] : cases) {
    End(true, mode, arena, status);
    Wait(1);
    // The window with the crowns is already open without a response. Only what follows the click
    // may have to wait.
    world.Get<Ui::PostBattleController>()->Get<Ui::PostBattleView>()->OkButton->Click();
    Wait(10);
    // Searches the trace anew on each call, so the same check works before and after the response.
    auto hasContinued = [&] { return trace.find(next) != std::string::npos; };
    EXPECT_EQ(hasContinued(), !isWaiting) << arena << " " << next;
    Answer();
    Wait(1);
    EXPECT_TRUE(hasContinued()) << arena << " " << next;
  }
}

// If a victory doesn't count, a message tells the player why, and they return to the lobby instead of getting an empty
// chest.
TEST_F(SlowServerTest, UnconfirmedVictoriesLeadBackToLobby) {
  for (bool hasEggs : {false, true}) {
    for (bool isResponseLate : {false, true}) {
      // The rejection is either known when the battle ends, and the message appears by itself, or
      // it arrives while the player is waiting.
      isUnconfirmed = !isResponseLate;
      End(hasEggs, BattleModes::Pve, "", ResultStatus::Won);
      Wait(8);
      EXPECT_EQ(ui->WindowManager.IsOpen("MessageWindow"), !isResponseLate);
      if (isResponseLate) {
        // With crowns, the player has to press OK before the flow waits for the response. The
        // other result window goes on without a click.
        if (hasEggs) world.Get<Ui::PostBattleController>()->Get<Ui::PostBattleView>()->OkButton->Click();
        // Must be set before Answer, because the response lets the flow continue and decide
        // between the chest and the message.
        battle->IsUnconfirmed = true;
        Answer();
        Wait(1);
      }
      EXPECT_EQ(TextOf("LblMessage"), Lib::Ui::Translate("STR_MISSED_VICTORY"));
      Click("BtnMessageOk");
      Wait(1);
      EXPECT_NE(trace.find("SceneLoaded MapScene"), trace.npos);
      EXPECT_EQ(trace.find("ChestRewardWindow"), trace.npos);
    }
  }
}

// The record always has 1 crown on the left and 3 on the right. The right player must see them
// swapped, with their own 3 first.
TEST_F(SlowServerTest, EachPlayerSeesTheirOwnCrowns) {
  for (bool second : {false, true}) {
    isSecond = second;
    End(true, BattleModes::Sync, "arena", second ? ResultStatus::Won : ResultStatus::Lost);
    Wait(8);
    auto window = world.Get<Ui::PostBattleController>();
    auto crowns = [](const Ref<Ui::ScoreItem>& side) {
      // A slot shows a crown if its first child is active.
      return std::ranges::count_if(side->CrownSlots, [](const auto& slot) { return slot->Child(0)->IsActive(); });
    };
    EXPECT_EQ(crowns(window->PlayerScoreItem), second ? 3 : 1);
    EXPECT_EQ(crowns(window->EnemyScoreItem), second ? 1 : 3);
  }
}
