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

// Gives the simulation its pictures: bodies and shots from their pools, each in its row of the lane and drawn before
// those who walk behind it.
class BattleFactory final : public Battle::IBattleFactory {
public:
  explicit BattleFactory(Vis::Context& context) : context(context) {}

  Battle::IVisualUnit& CreateUnit(const Battle::UnitStats& stats, int id, Battle::CombatSide side) override;
  Battle::IVisualUnit& CreateProjectile(Battle::IVisualUnit& attacker, Battle::IVisualUnit& receiver, int id) override;
  Battle::IVisualUnit& CreateCharacter(const Battle::CharacterStats& stats, int id) override;

  void CreateDropItem(Visual& unit, const std::string& item);  // What it has found rises out of it.

  // Places by their name. The last one stays in memory until a battle needs another.
  Ref<Engine::Object> LoadEnv(const std::string& name);  // None when there is no such place.
  Ref<BattleEnv> CreateEnv(const Ref<Engine::Object>& original);

  Vis::UnitSizes UnitSizes;  // Sorted, before the first unit comes.

  // From depth, 0 at the lane's far edge and 1 at the near one, to the order of drawing. Each step has room for the
  // parts of one body.
  static int Offset01ToSortingOrder(float offset01);
  static void BringToFront(Visual& body);

private:
  Ref<Visual> Make(const Ref<Engine::Object>& original, const std::string& name);
  void SetSortingOrder(Visual& body, float offset01);
  float GenerateUnitPosY(const std::string& unitId, Battle::CombatSide side);

  Vis::Context& context;
  int charIndex = 0;  // Summoners so far.
};

}  // namespace App::Vis
