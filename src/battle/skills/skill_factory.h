#pragma once

#include "battle/sim/battle_host.h"
#include "battle/skills/graph.h"

namespace App::Battle::Skills {

// Compiles the perks of all units in a battle, and creates each unit's skill table from them.
class SkillFactory : public IBattleSkills {
public:
  void AddEffectScripts(BattleLogic& battle, Processors::EffectProgressProcessor& effects) override;
  void Compile(const Db::Data& data, const std::vector<std::string>& perks) override;
  SkillTable CreateSkillsForUnit(const std::vector<std::string>& perks) override;

  std::vector<std::string> Unsupported;  // Perk entries that were skipped because they aren't supported.

private:
  struct KnownSetup {
    SkillEvents SkillEvent;
    Trigger Compiled;
  };
  void Construct(const std::string& perk, JsonView json, bool isCounted);

  std::map<std::string, std::vector<KnownSetup>> compiledPerks;  // The compiled entries of each perk.
};

}  // namespace App::Battle::Skills
