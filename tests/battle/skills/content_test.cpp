/*
 * Reads the perks from the game's content, gives each one to its own card and lets both sides play
 * these cards in turn. A listener on the skill logic records which card took part in which event,
 * and the end of the test compares this with the events that each card's skills listen to.
 */
#include <fmt/format.h>

#include <set>

#include "base/files.h"
#include "fight.h"

namespace App::Battle {

using enum Skills::SkillEvents;

// Plays one long battle with all perks of the game's cards, one per unit. Each perk has to react to its events.
TEST_F(Fight, GamePerksCoverAllEvents) {
  HalfHealthStun = true;
  for (const std::string& file : IOUtils::GetFilesInFolder(SOURCE_DIR "/content/gamedata")) {
    if (!file.ends_with(".json")) continue;
    Json part = Json::Parse(IOUtils::LoadText(file), file);
    for (auto [id, perk] : part["PerkConstructs"]) Database.PerkConstructs.Set(id, Json(perk));
  }
  std::vector<UnitStats*> units;
  for (const auto& [id, perk] : Database.PerkConstructs) {
    // The index decides the side and whether the unit is ranged, so both sides get units of both
    // kinds.
    UnitStats& unit = Card(units.size() % 2 ? Left : Right);
    unit.Perks = {id};
    unit.Health = 300;
    unit.Attack = 70;
    unit.Ranged = units.size() % 3 == 0;
    unit.ProjectileSpeed = 0.01F;
    // Perks refer to units and spells by name, so the card must bring them along. The summoned
    // copy loses its perks, otherwise it would have the same perk as its summoner.
    auto addRequirements = [&](JsonView entry) {
      if (!entry["UnitId"].IsAbsent()) {
        auto summoned = std::make_shared<UnitStats>(unit);
        summoned->Id = entry["UnitId"].Text();
        summoned->Perks.clear();
        unit.SummonableUnits.push_back(summoned);
      }
      if (!entry["SpellType"].IsAbsent()) {
        auto spell = std::make_shared<EffectStats>();
        spell->Id = entry["SpellType"].Text();
        // The id without its last character, for example "Gone" for "Gone1".
        spell->Type = spell->Id.substr(0, spell->Id.size() - 1);
        unit.CastableEffects.push_back(spell);
      }
    };
    addRequirements(perk);
    for (auto entry : perk["Composition"]) addRequirements(entry.value);
    units.push_back(&unit);
  }
  testing::internal::CaptureStdout();
  Start();
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "");

  std::set<std::pair<const UnitStats*, Skills::SkillEvents>> handled;
  // Units in battle share the stats object of their card, so its address identifies the card.
  // Summoned copies have other addresses and count for no card.
  battle->Lookup.SkillLogic->OnEvaluated.Add([&](const Skills::SkillContext& context) {
    for (int entity : {context.Source, context.Target}) {
      if (battle->Lookup.Stats.Has(entity)) handled.emplace(battle->Lookup.Stats[entity].get(), context.SkillEvent);
    }
  });
  for (int time = 330; time < 180000; time += 330) {
    RunUntil(time);
    // Damages all units, so that they don't live long.
    for (int entity = 0; entity < Lib::ECS::EntityCapacity; entity++) {
      // 300 health lasts for 19 of these hits, about 6.3 seconds, if nothing else changes it.
      if (battle->Lookup.IsUnit(entity))
        battle->Lookup.DamageApplicator->ReduceHealth(now, -1, entity, 16, false, false);
    }
    for (int summoner : {battle->PlayerId, battle->EnemyId}) {
      battle->Lookup.Health[summoner] = 100000;  // So that nobody wins.
      const auto& cards = battle->GetBattleModel(summoner)->UnitButtons();
      // Goes through the cards in turn, one per step. A card that isn't available is skipped until
      // its next turn.
      auto* card = cards[size_t(time / 330) % cards.size()];
      if (card->Available()) card->Use();
    }
  }
  std::set<Skills::SkillEvents> events;
  for (UnitStats* unit : units) {
    bool hasListener = false;
    bool hasHandled = false;
    for (int i = 1; i < Skills::SkillEventCount; i++) {
      auto event = static_cast<Skills::SkillEvents>(i);
      hasListener |= unit->Skills.HasListener(event);
      // Events are recorded for the source and the target alike, so a unit may appear with an
      // event that only the other one listens to.
      if (!handled.contains({unit, event}) || !unit->Skills.HasListener(event)) continue;
      hasHandled = true;
      events.insert(event);
    }
    EXPECT_EQ(hasHandled, hasListener) << unit->Perks[0] << " has never handled any of its events.";
  }
  // The set must match exactly, so content that uses another event, or no longer uses one of
  // these, requires a change here.
  EXPECT_EQ(events, (std::set{OnMinionCreating, OnMinionDying, OnMinionStunned, OnMinionThinking, OnAttacking,
                              OnHitting, OnApplyingDamage, OnSearchingForTarget, OnMinionPushing}));
}

}  // namespace App::Battle
