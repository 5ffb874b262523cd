#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "battle/sim/visual.h"
#include "engine/core/object.h"
#include "engine/core/routine.h"
#include "figure/unit_sizes.h"

namespace App::Vis {

class BattleEnv;
class Visual;
struct Context;

// Where the templates of a battle lie. Ids come from servers and other players, so only an exact name leads to one.
namespace BattleTemplates {
inline constexpr std::string_view Units = "Prefabs/Battle/Units/Prototypes/";
inline constexpr std::string_view Characters = "Prefabs/Battle/Characters/Prototypes/";
inline constexpr std::string_view Skills = "Prefabs/Battle/ConSkills/Prototypes/";
inline constexpr std::string_view Places = "Prefabs/Battle/Env/Env_prefabs/";
}  // namespace BattleTemplates

// Gives the simulation its pictures: bodies and shots from their pools, each in its row of the lane and drawn before
// those who walk behind it.
class BattleFactory final : public Battle::IBattleFactory {
public:
  explicit BattleFactory(Vis::Context& context) : context(context) {}

  Battle::IVisualUnit& CreateUnit(const Battle::UnitStats& stats, int id, Battle::CombatSide side) override;
  Battle::IVisualUnit& CreateProjectile(Battle::IVisualUnit& attacker, Battle::IVisualUnit& receiver, int id) override;
  Battle::IVisualUnit& CreateCharacter(const Battle::CharacterStats& stats, int id) override;

  // The last place stays in memory until a battle needs another one.
  Engine::Routine LoadEnv(std::string name, Ref<Engine::Object>& found);
  Ref<BattleEnv> CreateEnv(Ref<Engine::Object> original);

  Vis::UnitSizes UnitSizes;  // Sorted, before the first unit comes.

  // From depth, 0 at the lane's far edge and 1 at the near one, to the order of drawing. Each step has room for the parts
  // of one body.
  static int Offset01ToSortingOrder(float offset01);
  static void SetSortingOrder(Engine::Object& body, float offset01);

private:
  float GenerateUnitPosY(const std::string& unitId, Battle::CombatSide side) const;

  Vis::Context& context;
  int charIndex = 0;  // Summoners so far.
};

}  // namespace App::Vis
