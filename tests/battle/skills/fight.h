#pragma once

#include <gtest/gtest.h>

#include <list>

#include "battle/scenario/scenario.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/hits.h"
#include "battle/sim/processors/effect_progress.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/skill_logic.h"
#include "battle/skills/skill_factory.h"
#include "data/data.h"

namespace App::Battle {

// Combines several entries into one perk, so that they share a slot.
inline std::string Composed(std::initializer_list<const char*> entries) {
  std::string perk;
  for (const char* entry : entries) perk.append(perk.empty() ? R"({"Composition": [)" : ", ").append(entry);
  return perk + "]}";
}

// A battle on an empty lane between summoners with a lot of health. A test adds cards with perks, changes their stats,
// and then plays them.
class Fight : public testing::Test {
protected:
  static constexpr auto Left = CombatSide::Player;
  static constexpr auto Right = CombatSide::Enemy;
  int Seed = 42;
  int Distance = 17;
  bool HalfHealthStun = false;

  // Adds a card. The IDs of its perks end with "A", "B" and so on, in the order of the list.
  UnitStats& Card(CombatSide side, std::initializer_list<std::string> perks = {}) {
    auto card = std::make_shared<UnitStats>();
    card->Name = card->Id = card->OriginalId = "unit" + std::to_string(cards.size() + 1);
    card->Health = 100;
    card->Attack = 10;
    card->Range = 1;
    card->Speed = 0.002F;
    card->AttackTiming = 400;
    card->AttackCooldown = 1000;
    card->Targettable = true;
    card->TraitMask = 16;
    card->TimeCoefAttack = card->TimeCoefMovement = 1;
    for (const std::string& perk : perks) {
      std::string id = card->Id + char('A' + card->Perks.size());
      Database.PerkConstructs.Set(id, Json::Parse(perk));
      card->Perks.push_back(id);
    }
    cards.emplace_back(side, card);
    return *card;
  }

  BattleLogic& Start() {
    Db::CustomSettings rules = Db::CustomSettings::CreateEmpty();
    BattleConfig config(Database, rules, Seed, HalfHealthStun);
    config.Level.Distance = Distance;
    config.StormCountdown = 1000000;
    for (auto* player : {&config.Player, &config.Enemy}) {
      player->Stats = std::make_shared<CharacterStats>();
      player->Stats->Health = 100000;
      player->Stats->MaxEnergy = player->Stats->InitialEnergy = 10;
    }
    for (auto& [side, card] : cards) (side == Left ? config.Player : config.Enemy).Team.push_back(card);
    BattleHost host{.Visuals = visuals};
    host.Skills = std::make_unique<Skills::SkillFactory>();
    battle = std::make_unique<BattleLogic>(std::move(config), std::move(host));
    battle->InitEntities();
    return *battle;
  }

  // Starts the battle and plays all cards, whose units appear at 330 ms.
  void Play() {
    Start();
    RunUntil(297);
    for (int summoner : {battle->PlayerId, battle->EnemyId}) {
      for (auto* button : battle->GetBattleModel(summoner)->UnitButtons()) button->Use();
    }
    RunUntil(330);
  }
  void RunUntil(int playTime) {
    while (battle->PlayTime < playTime) battle->Update(BattleLogic::FRAME_LIMIT_MS);
    now.TotalTime = battle->PlayTime;
  }

  // Creates another unit of the card with this index.
  int Place(size_t card, float position) {
    auto& [side, stats] = cards[card];
    int unit = battle->Lookup.Factory->SpawnUnitAt(battle->Lookup.GetPlayer(side), stats, position);
    RememberPositions();
    return unit;
  }
  // Makes TargetMemory store the current positions, as at the beginning of each step.
  void RememberPositions() { battle->Lookup.TargetMemory->RunSystem({}); }
  Skills::SkillLogic::Result Raise(Skills::SkillEvents event, int source, int target = -1, int value = 0) {
    return battle->Lookup.SkillLogic->Raise(event, source, target, now, value);
  }

  // Returns the living unit of the card with this index, or -1.
  int Unit(size_t card = 0) const {
    const ComponentLookup& lookup = battle->Lookup;
    for (int entity = 0; entity < Lib::ECS::EntityCapacity; entity++) {
      if (lookup.Health.Has(entity) && lookup.Stats.Has(entity) && lookup.Stats[entity] == cards[card].second)
        return entity;
    }
    return -1;
  }
  int HealthOf(int entity) const { return battle->Lookup.Health.Has(entity) ? battle->Lookup.Health[entity] : 0; }

  Lib::ECS::RunContext now;
  Db::Data Database;
  std::unique_ptr<BattleLogic> battle;

private:
  NullBattleFactory visuals;
  std::vector<std::pair<CombatSide, std::shared_ptr<UnitStats>>> cards;
};

}  // namespace App::Battle
