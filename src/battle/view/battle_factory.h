#pragma once

#include <functional>
#include <string>

#include "battle/sim/visual.h"
#include "engine/core/object.h"
#include "figure/unit_sizes.h"

namespace App::Vis {

class BattleEnv;
class Visual;
struct Context;

// Creates the visible bodies and projectiles for the simulation. Takes them from object pools, gives each a depth on
// the lane, and sorts them so that those in front are drawn last.
class BattleFactory final : public Battle::IBattleFactory {
public:
  explicit BattleFactory(Vis::Context& context) : context(context) {}

  Battle::IVisualUnit& CreateUnit(const Battle::UnitStats& stats, int id, Battle::CombatSide side) override;
  Battle::IVisualUnit& CreateProjectile(Battle::IVisualUnit& attacker, Battle::IVisualUnit& receiver, int id) override;
  Battle::IVisualUnit& CreateCharacter(const Battle::CharacterStats& stats, int id) override;

  void CreateDropItem(Visual& unit, const std::string& item);  // Shows a looted item rising out of the unit.

  // Loads an environment template. If the previous battle used a different one, releases that one (see
  // ResourceManager::ReleasePrefab).
  Ref<Engine::Object> LoadEnv(const std::string& name);  // Returns null if it doesn't exist.
  Ref<BattleEnv> CreateEnv(const Ref<Engine::Object>& envTemplate);

  Vis::UnitSizes UnitSizes;  // Has to be sorted before the first unit is created.

  // Converts a depth on the lane (0 is the far edge, 1 the near one) to a sorting order. Different results are at least
  // 50 apart, which leaves room for the parts of each body.
  static int Offset01ToSortingOrder(float offset01);
  static void SetSortingOrder(Visual& body, float offset01);
  static void BringToFront(Visual& body);

private:
  Ref<Visual> CreateBody(const Ref<Engine::Object>& bodyTemplate, const std::string& name);
  float GenerateUnitPosY(const std::string& unitId, Battle::CombatSide side);

  Vis::Context& context;
  int charIndex = 0;  // The number of summoners created so far.
};

}  // namespace App::Vis
