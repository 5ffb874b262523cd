#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "battle/sim/processors/effect_progress.h"
#include "battle/sim/skill_table.h"
#include "battle/sim/visual.h"

namespace App::Db {
class Data;
}

namespace App::Battle {

class BattleLogic;
class BattleUiModel;
class IMatchConnection;

// What perks and spells do in a battle. One for each battle.
class IBattleSkills {
public:
  virtual ~IBattleSkills() = default;

  virtual void AddEffectScripts(BattleLogic& battle, Processors::EffectProgressProcessor& effects) = 0;
  // `perks` are all that any unit of this battle has. An error ends the set-up.
  virtual void Compile(const Db::Data& data, const std::set<std::string>& perks) = 0;
  virtual Skills::SkillTable CreateSkillsForUnit(const std::vector<std::string>& perks) = 0;
};

// What a battle takes from the game around it.
struct BattleHost {
  IBattleFactory& Visuals;
  std::unique_ptr<IBattleSkills> Skills;  // None: perks do nothing.
  bool AutoPlay = false;                  // The AI plays the user's side from the start.

  // A real-time match:
  IMatchConnection* Match = nullptr;
  std::string UserKey;

  // Two players on one device: who turns the keys of the first (0) or second player into uses of cards.
  std::function<std::unique_ptr<Lib::ECS::BaseProcessor>(int player, BattleLogic&, BattleUiModel&)> CreateKioskPlayer;
};

}  // namespace App::Battle
