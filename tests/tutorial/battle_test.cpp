#include "../battle/hud/battle_scene_test.h"
#include "tutorial/script.h"

using namespace App;
using Tut::BattleEventType;

// Lessons can wait for a side's next unit, for each of its units, or for the death of a certain unit on either side.
TEST_F(BattleSceneTest, LessonsReactToSpawnsAndDeaths) {
  auto scenario = std::make_shared<Battle::Scenario>(ReadRecord<Battle::Scenario>(Json::Parse(
      R"({"length": 10, "mission": "", "left": {"cards": [{"id": "Wolf1"}]}, "right": {"cards": [{"id": "Peasant1"}]}, "commands": [
        {"time": 3000, "card": "Wolf1", "every": 9000, "times": 3}, {"time": 3500, "card": "Peasant1", "side": "right", "every": 9000, "times": 3}]})")));
  scenario->World = Battle::Scenario::Load(SOURCE_DIR "/tests/battle/view/forest.json").World;
  Vis::ScenarioSession::Scenario = scenario;
  world.Assets.AddText("Scenes/Game.json", R"({"children": [{"BattleSession": {}, "EffectManager": {}}]})");
  world.LoadScene("Game");
  Ref<Vis::ScenarioSession> session;
  for (int i = 0; i < 300 && !(session && session->BattleLogic()); i++) {
    Frames(1, 1.0 / 30);
    session = world.Get<Vis::ScenarioSession>();
  }

  int enemies = 0, own = 0, wolves = 0, peasants = 0;
  Tut::WaitForBattleEventAction waits[] = {{BattleEventType::ENEMY_UNIT_SPAWN, false, "", [&] { enemies++; }},
                                           {BattleEventType::PLAYER_UNIT_SPAWN, true, "", [&] { own++; }},
                                           {BattleEventType::UNIT_DEAD, true, "Wolf1", [&] { wolves++; }},
                                           {BattleEventType::UNIT_DEAD, false, "Peasant1", [&] { peasants++; }}};
  for (auto& wait : waits) wait.Perform();
  Frames(1200, 1.0 / 30);
  EXPECT_EQ(enemies, 1);
  EXPECT_EQ(own, 3);
  EXPECT_GE(wolves + peasants, 1);
  EXPECT_LE(peasants, 1);
}
