#pragma once

#include <string>
#include <vector>

#include "engine/canvas/image.h"
#include "engine/core/object.h"

// Load tests for the game's resources.
namespace App {

namespace Res {

// Requests a thousand portraits at once, and cycles through `Images` to display them.
class LoadTester final : public Engine::Component {
public:
  std::vector<Ref<Engine::Image>> Images;
  std::vector<std::string> PortraitsToLoad = {
      // Unit IDs. Units without a portrait get the default one.
      "Acid1",       "Acrobat1",      "Alchemist1",  "Andre1",      "Zazari1",      "Archer1",        "Assassin1",
      "Ball1",       "Barrel1",       "Battlerage1", "Berserker1",  "Blacksmith1",  "BlacksmithVAL1", "Brain1",
      "Burner1",     "Butler1",       "Cactus1",     "Canoneer1",   "Chiller1",     "Druid1",         "Drummer1",
      "FirePillar1", "Freeze1",       "Glaive1",     "Goblin1",     "GoblinVAL1",   "Grandpa1",       "GrandpaVAL1",
      "Healing1",    "Hurricane1",    "Kid1",        "Knight1",     "Lightning1",   "Longbowman1",    "Longbowman1",
      "Mage1",       "MB_Alchemist1", "MB_Zazari1",  "MB_Chiller1", "MB_Druid1",    "MB_Glaive1",     "MB_Goblin1",
      "MB_Knight1",  "MB_Warrior1",   "Mine1",       "Mortar1",     "MovingFront1", "Orc1",           "Paladin1",
      "Peasant1",    "Portal1",       "Priest1",     "Queen1",      "Rocket1",      "Rust1",          "Shaman1",
      "Slow1",       "Sniper1",       "Speed1",      "Spike1",      "SpikeVAL1",    "Suicider1",      "Tesla1",
      "Thief1",      "Tiny1",         "Troll1",      "Wall1",       "Warchief1",    "Warrior1"};
  FIELDS(Images, PortraitsToLoad)

  void Started() override;
};

}  // namespace Res

// Each call loads the next template from a list. The position in the list is saved on the device, so that each launch
// of the game can test a template that hasn't been cached yet.
class LoadTest {
public:
  static Ref<Engine::Object> LoadUnits();
};

}  // namespace App
