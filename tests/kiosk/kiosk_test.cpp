#include <gtest/gtest.h>

#include "../net/game.h"
#include "base/files.h"
#include "battle/scenario/scenario.h"
#include "engine/core/frame_time.h"
#include "engine/host/host.h"
#include "engine/host/script.h"
#include "kiosk/kiosk_battle.h"
#include "kiosk/kiosk_versus.h"
#include "kiosk/register.h"
#include "startup/register.h"
#include "startup/root.h"

using namespace App::Battle;

// The lights of a controller show which cards can be played, and go off when the battle is over.
TEST(Kiosk, ButtonLightsShowPlayableCards) {
  struct Buttons final : App::Kiosk::VyxOMatController {
    void SetButtonsStates(const VyxOMatController::ButtonStates& usable) override { first = usable[0]; }
    void SetEnergy(int full) override { energy = full; }
    bool first = false;
    int energy = -1;
  } buttons;
  Scenario scenario = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/alone.json");
  scenario.Commands.clear();
  ScenarioBattle battle(scenario);
  battle.Start();
  BattleLogic& logic = *battle.Logic;
  BattleUiModel& own = *logic.GetBattleModel(logic.LocalPlayerId());
  App::Kiosk::VyxOMatProcessor player(&buttons, logic, own);
  logic.TutorialAccess.SetCharge(*own.UnitButtons()[0], 1);
  auto isLit = [&](float energy) {
    logic.TutorialAccess.SetEnergy(logic.LocalPlayerId(), energy);
    player.RunSystem({});
    return buttons.first;
  };
  EXPECT_FALSE(isLit(0));
  EXPECT_TRUE(isLit(9.5f));
  EXPECT_EQ(buttons.energy, 9);
  buttons.OnButtonPressed(5);  // There's no sixth card.
  EXPECT_TRUE(isLit(9.5f));
  buttons.OnButtonPressed(0);
  EXPECT_FALSE(isLit(9.5f));
  logic.Events.RaiseOnWin();
  EXPECT_FALSE(buttons.first);
  EXPECT_EQ(buttons.energy, 0);
}

// Z and Y are swapped on a German keyboard. What counts is the position of a key.
TEST(Kiosk, KeyboardRowsWorkOnAllLayouts) {
  App::Kiosk::VyxOMatKeyboardController upper, lower;
  std::string pressed;
  upper.Init(0), lower.Init(1);
  upper.OnButtonPressed.Add([&](int button) { pressed += "upper " + std::to_string(button) + " "; });
  lower.OnButtonPressed.Add([&](int button) { pressed += "lower " + std::to_string(button) + " "; });
  Engine::Input.PressKey(Engine::Key('z'), false, Engine::Key('y'));
  Engine::Input.PressKey(Engine::Key('y'), false, Engine::Key('z'));
  Engine::Input.PressKey(Engine::Key('n'));
  Engine::Input.Sample();
  upper.Frame(), lower.Frame();
  EXPECT_EQ(pressed, "upper 5 lower 0 lower 5 ");
  Engine::Input.Sample();
}

// Runs the kiosk on a new device.
struct KioskGame {
  explicit KioskGame(const std::string& rules = "{}") {
    Json database = Json::Parse(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
    database.Merge(Json::Parse(rules));
    Engine::DataFolder(device.Path).Write("currentdb.json", database.Write());
    App::Root::Start = {.DataFolder = device.Path};
    App::RegisterGame(host.World);
    App::RegisterKiosk(host.World);
    App::StartKiosk(host.World);
  }
  Folder device;
  Engine::Host host{
      {.IsHeadless = true, .HasGraphics = false, .Content = {SOURCE_DIR "/content", BINARY_DIR "/content"}}};
};

// The server may have changed the cards' costs since the game was built.
TEST(Kiosk, UsesLatestGameDatabase) {
  KioskGame game(R"({"Minions": {"Peasant1": {"EnergyCost": 9}}})");
  Engine::Script(game.host).Run("wait for VyxOMatVersusWindow");
  EXPECT_EQ(App::Kiosk::VyxOMatRoot::Instance()->User().Data.Units["Peasant1"].EnergyCost, 9);
}

// Holding the key for the next team for a moment selects only that team.
TEST(Kiosk, HeldKeyChangesTeamOnce) {
  KioskGame game;
  Engine::Script script(game.host);
  script.Run("wait for VyxOMatVersusWindow\nwait 1");
  Engine::Input.PressKey(Engine::Key('w'));
  script.Run("wait 0.5");
  Engine::Input.PressKey(Engine::Key('w'), /*isRepeat*/ true);
  script.Run("wait 0.5");
  Engine::Input.ReleaseKey(Engine::Key('w'));
  script.Run("wait 0.5");
  auto window = game.host.World.Get<App::Kiosk::VyxOMatVersusController>();
  EXPECT_EQ(window->Player1.SelectedTeam, 1);
}

// While one player aims a spell, all other cards stay enabled and can be played, also with the mouse.
TEST(Kiosk, AimingDoesntBlockOtherCards) {
  KioskGame game;
  Engine::Script script(game.host);
  script.Run(
      "wait for VyxOMatVersusWindow\nwait 1\nkey y\nkey n\nwait for UiSceneVyxOMatGame\nwait 8\nkey n\nwait 0.5\n"
      "expect Cancel\nexpect no InactiveOverlay");
  BattleLogic& logic = *game.host.World.Get<App::Vis::IBattleSession>()->BattleLogic();
  int played = 0;
  logic.GetBattleModel(logic.LocalPlayerId())->OnButtonUsed.Add([&played](int) { played++; });
  script.Run("tap BtnUnit_0\nwait 0.5\nexpect Cancel\ntap 640 400\nwait 0.5\nexpect no Cancel");
  EXPECT_EQ(played, 1);
}

// A key that is pressed a little too early still plays its card.
TEST(Kiosk, EarlyKeyPlaysCardWhenReady) {
  KioskGame game;
  Engine::Script script(game.host);
  script.Run("wait for VyxOMatVersusWindow\nwait 1\nkey y\nkey n\nwait for UiSceneVyxOMatGame\nwait 3");
  BattleLogic& logic = *game.host.World.Get<App::Vis::IBattleSession>()->BattleLogic();
  BattleUiModel& own = *logic.GetBattleModel(logic.LocalPlayerId());
  int played = 0;
  own.OnButtonUsed.Add([&played](int) { played++; });
  for (float seconds : {0.5F, 1.5F}) {  // Until there is enough energy.
    played = 0;
    float missingEnergy = seconds * 1000 * own.Energy().ChargeSpeedMs;
    logic.TutorialAccess.SetEnergy(logic.LocalPlayerId(), float(own.UnitButtons()[0]->Cost) - missingEnergy);
    script.Run("key q\nwait 0.2");
    EXPECT_EQ(played, 0);
    script.Run("wait 0.6");
    EXPECT_EQ(played, seconds < 1);
    script.Run("wait 7");  // Until the card has recharged.
  }
}

// A player who slows the game down, or a child who presses all keys, must not affect the next players.
TEST(Kiosk, EachBattleStartsAtNormalSpeed) {
  KioskGame game;
  Engine::Script script(game.host);
  script.Run("wait for VyxOMatVersusWindow\nwait 1\nkey -\nkey -\nkey -");
  EXPECT_LT(Engine::Time.Scale, 0.8f);
  script.Run("key y\nkey n\nwait for UiSceneVyxOMatGame");
  EXPECT_EQ(Engine::Time.Scale, 1);
  Engine::Time.Scale = 0.5f;  // As if "-" had been pressed while the battle is loading.
  script.Run("expect VyxOMatVersusWindow\nwait 1\nexpect no VyxOMatVersusWindow");
  EXPECT_EQ(Engine::Time.Scale, 1);

  // Players who leave in the middle of a battle must not affect the next ones either.
  script.Run("key -\nkey -\nwait 7\nkey -\nwait 7");
  EXPECT_NEAR(Engine::Time.Scale, 0.1f, 0.01f);
  script.Run("wait 4");
  EXPECT_EQ(Engine::Time.Scale, 1);
}
