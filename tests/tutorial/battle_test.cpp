/*
 * Runs real battles with tutorial lessons on top of them. The first test counts how often lesson
 * actions react to spawns and deaths; the second plays through the lesson about the first cards
 * and records when it pauses the battle. Both put a scenario into a static field before loading a
 * scene, because the session takes its battle from there.
 */
#include "../battle/hud/battle_scene_test.h"
#include "battle/hud/game_scene.h"
#include "battle/sim/battle_logic.h"
#include "data/mission_records.h"
#include "tutorial/lessons.h"
#include "tutorial/register.h"
#include "tutorial/script.h"

using namespace App;
using Tut::BattleEventType;

// Lessons can wait for a side's next unit, for each of its units, or for the death of a certain unit on either side.
TEST_F(BattleSceneTest, LessonsReactToSpawnsAndDeaths) {
  auto scenario = std::make_shared<Battle::Scenario>(ReadRecord<Battle::Scenario>(Json::Parse(
      R"({"length": 10, "mission": "", "left": {"cards": [{"id": "Wolf1"}]}, "right": {"cards": [{"id": "Peasant1"}]}, "commands": [
        {"time": 3000, "card": "Wolf1", "every": 9000, "times": 3}, {"time": 3500, "card": "Peasant1", "side": "right", "every": 9000, "times": 3}]})")));
  // Only the world of this file is used; the cards and commands come from the text above.
  scenario->World = Battle::Scenario::Load(SOURCE_DIR "/tests/battle/view/forest.json").World;
  Vis::ScenarioSession::Scenario = scenario;
  world.Assets.AddText("Scenes/Game.json", R"({"children": [{"BattleSession": {}, "EffectManager": {}}]})");
  world.LoadScene("Game");
  Ref<Vis::ScenarioSession> session;
  // The scene needs some frames to load. The session is looked up again in each of them, for at
  // most ten seconds of game time.
  for (int i = 0; i < 300 && !(session && session->BattleLogic()); i++) {
    Frames(1, 1.0 / 30);
    session = world.Get<Vis::ScenarioSession>();
  }

  int enemies = 0, own = 0, wolves = 0, peasants = 0;
  // The flag tells whether an action goes on after its first event. Each side gets three units, so
  // the enemies count once and the own units three times. An empty name stands for any unit.
  Tut::WaitForBattleEventAction waits[] = {{BattleEventType::ENEMY_UNIT_SPAWN, false, "", [&] { enemies++; }},
                                           {BattleEventType::PLAYER_UNIT_SPAWN, true, "", [&] { own++; }},
                                           {BattleEventType::UNIT_DEAD, true, "Wolf1", [&] { wolves++; }},
                                           {BattleEventType::UNIT_DEAD, false, "Peasant1", [&] { peasants++; }}};
  for (auto& wait : waits) wait.Perform();
  // These are 40 seconds. The last units are ordered at 21 and 21.5 seconds: 3 + 2 * 9 and 3.5 + 2
  // * 9.
  Frames(1200, 1.0 / 30);
  EXPECT_EQ(enemies, 1);
  EXPECT_EQ(own, 3);
  // Either side may win the fights, so just the sum is certain to be positive.
  EXPECT_GE(wolves + peasants, 1);
  EXPECT_LE(peasants, 1);
}

// The first three cards become ready one after the other. Each time, the battle waits until the player has played the
// new card.
TEST_F(BattleSceneTest, FirstBattleExplainsOneCardAtATime) {
  RegisterTutorial(world);
  auto scenario = std::make_shared<Battle::Scenario>(ReadRecord<Battle::Scenario>(Json::Parse(
      R"({"length": 24, "mission": "", "left": {"cards": [{"id": "Zazari1"}, {"id": "Grandpa1"}, {"id": "Peasant1"}]}})")));
  scenario->World = Battle::Scenario::Load(SOURCE_DIR "/tests/battle/view/forest.json").World;
  Vis::ScenarioSession::Scenario = scenario;
  world.Assets.AddText("Scenes/GameRandomDeck.json", R"({"children": [{"BattleSession": {}, "EffectManager": {}}]})");
  constexpr double step = 1.0 / 30;
  world.LoadScene("GameRandomDeck");
  Ref<Vis::ScenarioSession> session;
  for (int i = 0; i < 300 && !(session && session->BattleLogic() && session->BattleLogic()->PlayTime > 0); i++) {
    Frames(1, step);
    session = world.Get<Vis::ScenarioSession>();
  }
  Battle::BattleLogic& logic = *session->BattleLogic();
  Ref<Ui::GameSceneController> hud(static_cast<Ui::GameSceneController*>(ui->GetController<Vis::IBattleHud>().Get()));
  // Finds the card on the screen through the camera, because taps are given in screen coordinates.
  auto tapCard = [&](int card) {
    Vector2 place = ui->SceneCanvas->Camera->ToScreen(hud->GetButtonCntr(card)->View->Button->Owner()->Position());
    Engine::Input.Press(0, place), Frames(1, step);
    Engine::Input.Release(0, place), Frames(1, step);
  };
  std::unique_ptr<Tut::Part> lesson = Tut::Lessons::OneMission({.Id = "TutOneMission"});
  lesson->Start();

  std::vector<int> promptSeconds;
  std::array<std::vector<int>, 3> readySeconds;  // For each card.
  std::array<bool, 3> wasReady = {};
  for (int frame = 0; frame < 27 * 30; frame++) {
    Frames(1, step);
    for (size_t card = 0; card < wasReady.size(); card++) {
      bool isReady = logic.GetBattleModel(logic.PlayerId)->UnitButtons()[card]->Available();
      // Records the moment when a card becomes ready, not every frame in which it is.
      if (isReady && !wasReady[card]) readySeconds[card].push_back(logic.PlayTime / 1000);
      wasReady[card] = isReady;
    }
    // The battle is paused exactly while the lesson waits for the player, so a pause counts as a
    // prompt.
    if (!session->IsPaused()) continue;
    promptSeconds.push_back(logic.PlayTime / 1000);
    Frames(10, step);
    // The number of prompts so far selects the card: the first prompt is for card 0, the second
    // for card 1.
    tapCard(int(promptSeconds.size()) - 1);
    EXPECT_FALSE(session->IsPaused());
  }
  // The prompts come in the same seconds in which the cards are first ready. Cards 0 and 1 are
  // ready again at 23 and 25 seconds, but that causes no further prompts.
  EXPECT_EQ(promptSeconds, std::vector({0, 9, 20}));
  EXPECT_EQ(readySeconds[0], std::vector({0, 23}));
  EXPECT_EQ(readySeconds[1], std::vector({9, 25}));
  EXPECT_EQ(readySeconds[2].front(), 20);
  lesson->Reset();
}
