/*
 * Compiles perks from the game database into triggers, and fills the skill tables of units with
 * them. Compile has to run before CreateSkillsForUnit, which only looks up finished triggers in
 * compiledPerks. In between, Construct reads one entry at a time and finds its recipe by the
 * entry's type, either among the event perks or among the counted ones. Unsupported entries end up
 * in Unsupported, while other errors leave Compile as exceptions.
 */
#include "battle/skills/skill_factory.h"

#include <iostream>

#include "battle/sim/trait_decoder.h"
#include "battle/skills/effect_scripts.h"
#include "battle/skills/recipes.h"
#include "data/data.h"

namespace App::Battle::Skills {
namespace {

using PerkTypes = Lib::DbDictionary<std::string, Trigger (*)(const PerkEntry&)>;

PerkTypes MergeTables(std::initializer_list<std::span<const PerkType>> tables) {
  PerkTypes mergedTypes;
  for (auto table : tables) {
    for (const PerkType& type : table) mergedTypes.Set(type.Name, type.Recipe);
  }
  return mergedTypes;
}

const PerkTypes& EventPerkTypes() {
  // Merged on the first call and then reused by all factories.
  static const PerkTypes types =
      MergeTables({TargetingPerks(), DamagePerks(), TimedPerks(), SpawnPerks(), CombatPerks()});
  return types;
}

// The perk types that can be configured to act only on every n-th event.
const PerkTypes& CountedPerkTypes() {
  static constexpr PerkType countedPerks[] = {
      {"CastSpell", CastSpell},
      {"StatusAttack", StatusAttack},
      {"AoEStatusAttack", AoEStatusAttack},
      {"KnockbackOnAttack", KnockbackOnAttack},
      {"CriticalDamage", CountedCriticalDamage},
      {"SpawnUnit", SpawnUnit},
      {"TransformUnit", TransformUnit},
      {"TransformUnitAoE", TransformUnitAoE},
  };
  static const PerkTypes types = MergeTables({countedPerks});
  return types;
}

Trigger CompileEntry(const PerkTypes& types, const PerkEntry& entry) {
  // Text doesn't throw if the field is missing, so the lookup then runs with an empty name.
  std::string type = entry.Text("Type");
  if (auto* recipe = types.Find(type)) return (*recipe)(entry);
  throw UnsupportedPerk("Unknown perk type \"" + type + "\"");
}

// Runs a trigger's actions without checking its condition.
struct TriggerActions {
  // The counter takes the place of this trigger's own condition. A counted SpawnUnit perk
  // therefore ignores its Chance, while conditions nested in the actions, as in TransformUnit,
  // still apply.
  Trigger trigger;
  void Execute(SkillContext& context) const { trigger->Act(context); }
};

Trigger CompileCountedEntry(const PerkEntry& entry) {
  // The counter repeats unless the entry sets Once to true.
  ConditionCounter counter{.Limit = entry.Int("Counter"), .Repeat = !entry.Flag("Once", false)};
  return When(counter, TriggerActions{CompileEntry(CountedPerkTypes(), entry)});
}

}  // namespace

void SkillFactory::AddEffectScripts(BattleLogic& battle, Processors::EffectProgressProcessor& effects) {
  Processors::EffectLogic::AddScripts(battle, effects);
}

void SkillFactory::Compile(const Db::Data& data, const std::vector<std::string>& perks) {
  for (const std::string& id : perks) {
    const Json* perkJson = data.PerkConstructs.Find(id);
    if (!perkJson) continue;
    // Every known perk gets a slot, even if all of its entries are skipped.
    bool isNew = compiledPerks.try_emplace(id).second;
    // An id that is listed twice, or was compiled by an earlier call, must not get its entries
    // appended again.
    if (!isNew) continue;
    JsonView composition = (*perkJson)["Composition"];
    if (composition.IsAbsent()) {
      // Without a Composition, the perk itself is the only entry. Only this form can be counted. A
      // Counter field inside a Composition entry doesn't select the counted recipes.
      Construct(id, *perkJson, !(*perkJson)["Counter"].IsAbsent());
      continue;
    }
    if (!composition.IsList()) throw Error("Perk \"" + id + "\": \"Composition\" has to be a list.");
    for (auto entry : composition) {
      if (!entry.value.IsObject()) {
        throw Error("Perk \"" + id + "\": expected objects in \"Composition\", found " + entry.value.Write() + ".");
      }
      Construct(id, entry.value, /*isCounted*/ false);
    }
  }
}

void SkillFactory::Construct(const std::string& perk, JsonView json, bool isCounted) {
  auto skipEntry = [&] {
    std::cout << "!!! Unsupported perk:" << json.Write() << std::endl;
    Unsupported.push_back(json.Write());
  };
  try {
    PerkEntry entry(json);
    SkillEvents event = entry.Event();
    // Compiled before anything is stored, so an entry that throws adds no setup to its perk.
    Trigger trigger = isCounted ? CompileCountedEntry(entry) : CompileEntry(EventPerkTypes(), entry);
    compiledPerks[perk].push_back({event, trigger});
  } catch (const UnsupportedPerk&) {
    skipEntry();
  } catch (const TraitDecoder::UnknownTrait&) {
    skipEntry();
  } catch (JsonError& error) {
    std::cout << "!!! Error during parsing perk:" << json.Write() << std::endl;
    // PerkEntry has already put the field in front of the path, so the message leads from the
    // perk's id to the field.
    error.PrependPath(perk);
    throw;
  }
}

SkillTable SkillFactory::CreateSkillsForUnit(const std::vector<std::string>& perks) {
  SkillTable table;
  for (const std::string& id : perks) {
    auto perk = compiledPerks.find(id);
    if (perk == compiledPerks.end()) continue;
    // All entries of a perk share one slot, which the separate entries of a timed ability need in
    // order to work on the same state.
    int slot = table.GetNewSlotId(id);
    for (const KnownSetup& setup : perk->second) table.Add(slot, setup.SkillEvent, setup.Compiled);
  }
  return table;
}

}  // namespace App::Battle::Skills
