#pragma once

#include <functional>
#include <memory>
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

// Implements the perks and spells of one battle.
class IBattleSkills {
public:
  virtual ~IBattleSkills() = default;

  virtual void AddEffectScripts(BattleLogic& battle, Processors::EffectProgressProcessor& effects) = 0;
  // Prepares perks for CreateSkillsForUnit. Skips perks that have already been prepared, and anything unsupported, such
  // as unknown perk types. Throws on any other error, such as a missing field.
  virtual void Compile(const Db::Data& data, const std::vector<std::string>& perks) = 0;
  virtual Skills::SkillTable CreateSkillsForUnit(const std::vector<std::string>& perks) = 0;
};

// What a battle needs from the rest of the game.
struct BattleHost {
  IBattleFactory& Visuals;
  std::unique_ptr<IBattleSkills> Skills;  // If null, spells and most perks have no effect.
  bool AutoPlay = false;                  // An AI plays the user's side from the start.

  // Only for real-time matches:
  IMatchConnection* Match = nullptr;
  std::string UserKey;

  // Only for two players on one device: creates the processor that plays cards when `player` (0 or 1) presses a key.
  std::function<std::unique_ptr<Lib::ECS::BaseProcessor>(int player, BattleLogic&, BattleUiModel&)> CreateKioskPlayer;
};

}  // namespace App::Battle
