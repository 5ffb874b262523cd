#pragma once

#include "battle/sim/battle_host.h"
#include "battle/skills/graph.h"

namespace App::Battle::Skills {

// Turns the perks of the game database into what they do, once for each battle, and gives every kind of unit its share.
class SkillFactory : public IBattleSkills {
public:
  void AddEffectScripts(BattleLogic& battle, Processors::EffectProgressProcessor& effects) override;
  void Compile(const Db::Data& data, const std::set<std::string>& perks) override;
  SkillTable CreateSkillsForUnit(const std::vector<std::string>& perks) override;

  std::vector<std::string> Unsupported;  // What perks ask for and nobody here knows. They do without.

private:
  struct KnownSetup {
    SkillEvents SkillEvent;
    Trigger Compiled;
  };
  void Construct(const std::string& perk, JsonView json, bool isCounted);

  std::map<std::string, std::vector<KnownSetup>> known;  // By perk, what its entries do.
};

}  // namespace App::Battle::Skills
