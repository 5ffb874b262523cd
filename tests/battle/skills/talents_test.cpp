/*
 * Measures what a perk changes by fighting the same small battle twice, once with the perk on the
 * hero and once without it, and subtracting the two outcomes. Try parses a ledger line, builds
 * both fights, lets them meet an occasion and compares what Look reports. The first occasion with
 * a difference gives the line's result. Setup, event and running time must stay the same for both
 * fights, or differences appear that the perk didn't cause. At the end, the registered perk types
 * are checked against those named in the ledger.
 */
#include <fmt/format.h>

#include <cmath>
#include <map>
#include <set>

#include "../../ledger.h"
#include "battle/sim/processors/effect_progress.h"
#include "battle/sim/status_manager.h"
#include "battle/sim/trait_decoder.h"
#include "battle/skills/recipes.h"
#include "fight.h"

// Checks what each type of perk does. tests/battle/skills/talents lists them with example values. Each is tried in the
// same small battle.
namespace App::Battle {
namespace {

using Phases = Components::PersistentSkillSpace::Phases;

// What happens to the hero. A perk that does nothing on one occasion is tried on the next.
struct Occasion {
  const char* Name;
  const char* From;
  const char* To;
  Phases Phase = Phases::Undecided;  // Only for timed abilities.
};
// The order matters: Try stops at the first occasion that changes something, so moving an entry
// can change recorded results. The first two have empty names, so their results carry no prefix.
constexpr Occasion occasions[] = {{"", "hero", "foe"},
                                  {"", "foe", "hero"},
                                  {"when it's time: ", "hero", "foe", Phases::Waiting},
                                  {"wound up: ", "hero", "foe", Phases::Triggering},
                                  {"by a shot: ", "hero's shot", "foe"},
                                  {"against a summoner: ", "hero", "summoner"},
                                  {"against a shot: ", "archer's shot", "hero"}};

class SmallFight : public Fight {
public:
  SmallFight(std::initializer_list<std::string> talents, JsonView needs) {
    UnitStats& brave = Card(Left, talents);
    brave.Range = 4;
    brave.Ranged = true;
    brave.ProjectileSpeed = 0.01F;
    auto frog = std::make_shared<UnitStats>(brave);
    frog->Id = "frog";
    // The frog is a copy of the hero's card. Without this line, a summoned frog would carry the
    // tested perk too.
    frog->Perks.clear();
    auto spell = std::make_shared<EffectStats>();
    spell->Id = spell->Type = "Lightning";
    brave.SummonableUnits = {frog};
    brave.CastableEffects = {spell};
    Card(Left);
    UnitStats& giant = Card(Right);
    giant.TraitMask |= TraitDecoder::GetTraitForFaction("Horde") | TraitDecoder::GetTraitForSize("Giant");
    UnitStats& archer = Card(Right);
    archer.Ranged = true;
    archer.ProjectileSpeed = 0.01F;

    Start();
    ComponentLookup& all = battle->Lookup;
    units = {{"hero", Place(0, 0)},   {"friend", Place(1, 0.5F)}, {"foe", Place(2, 1)},
             {"archer", Place(3, 3)}, {"last", Place(2, 5)},      {"summoner", battle->EnemyId}};
    // This only lowers health: a unit that has less than 60 keeps its own value.
    for (auto& [name, unit] : units) all.Health[unit] = std::min(all.Health[unit], 60);
    all.Charging[battle->PlayerId].CurrentCharge = 5;
    all.Target.AddComponent(units["hero"], units["foe"]);
    for (auto [name, status] : needs["Statuses"])
      all.StatusManager->AddStatus(units[std::string(name)], ParseEnum(status.Text(), UnitStatuses::None), 9000, 0, 1);
    // The fight without the perk passes no talents, so it has no perk slot whose counter could be
    // set.
    if (talents.size() > 0 && !needs["Counter"].IsNull())
      all.ActiveSkill.Slot(units["hero"], 0).Counter = needs["Counter"].Int();
    all.EffectForwarder->OnUnitCast.Add([this](auto& effect, int, int) { happened["shows " + effect]++; });
  }

  void Meet(const Occasion& occasion, Skills::SkillEvents event) {
    // Turns a name into an entity. "archer's shot" loses its last 7 characters, and a new
    // projectile from "archer" to the foe is created. Other names must be keys of units, because
    // the lookup would add an unknown one as entity 0.
    auto find = [&](std::string who) {
      bool isShot = who.ends_with("'s shot");
      if (isShot) who.resize(who.size() - 7);
      return isShot ? battle->Lookup.Factory->CreateProjectile(units[who], units["foe"]) : units[who];
    };
    auto& slots = battle->Lookup.ActiveSkill[units["hero"]].SkillSpaces;
    if (!slots.empty()) slots[0].Phase = occasion.Phase;
    int target = find(occasion.To);
    auto answer = Raise(event, find(occasion.From), target, 20);
    happened["value"] = answer.Value;
    happened["stopped"] = answer.Interrupting;
    // A perk can redirect the event. That shows only if the answer names a different unit from the
    // one aimed at.
    for (const auto& [name, unit] : units) {
      if (answer.Target == unit && unit != target) happened["goes to " + name] = 1;
    }
    RunUntil(330);
  }

  // Returns everything that a perk can change.
  std::map<std::string, double> Look() {
    ComponentLookup& all = battle->Lookup;
    auto seen = happened;
    for (const auto& [name, unit] : units) {
      // A dead unit reports nothing else, since its other components can't be relied on. Try takes
      // this into account.
      if (!all.Health.Has(unit)) {
        seen[name + " dead"] = 1;
        continue;
      }
      seen[name + " health"] = all.Health[unit];
      if (name == "summoner") continue;
      seen[name + " place"] = std::round(all.Position[unit] * 10) / 10;
      seen[name + " pace"] = all.Time[unit].Movement;
      seen[name + " blows"] = all.Time[unit].Attack;
      if (all.Idling.Has(unit)) seen[name + " rests"] = all.Idling[unit];
      for (int i = 1; i < UnitStatusCount; i++) {
        auto status = UnitStatuses(i);
        if (all.StatusManager->HasStatus(unit, status))
          seen[name + " " + std::string(NameOf(status)) + " until"] = all.StatusManager->GetList(status)[unit].Duration;
      }
      for (const auto& memory : all.ActiveSkill[unit].SkillSpaces) seen[name + " waits until"] = memory.NextTime;
    }
    // Units that were placed by the constructor don't count as new, but shots are counted whoever
    // fired them.
    for (int entity = 0; entity < Lib::ECS::EntityCapacity; entity++) {
      bool isNew = std::ranges::none_of(units, [&](const auto& known) { return known.second == entity; });
      if (isNew && all.Health.Has(entity) && all.Stats.Has(entity)) seen["new " + all.Stats[entity]->Id]++;
      if (all.Projectile.Has(entity)) seen["shots"]++;
      if (all.EffectStats.Has(entity)) seen["new " + all.EffectStats[entity]->Type]++;
    }
    seen["energy"] = all.Charging[battle->PlayerId].CurrentCharge;
    return seen;
  }

private:
  void TestBody() override {}

  std::map<std::string, int> units;
  std::map<std::string, double> happened;
};

// The line is a perk type, a space and the perk's JSON. Without a space, substr would throw.
std::string Try(const std::string& line) {
  size_t space = line.find(' ');
  Json talent = Json::Parse(line.substr(space), line);
  talent.Set("Type", line.substr(0, space));
  // Needs describes the starting situation rather than the perk, so it is taken out of the perk's
  // JSON and given to both fights.
  Json needs(talent["Needs"]);
  talent.Remove("Needs");
  auto event = ParseEnum(talent["Event"].Text(), Skills::SkillEvents::None);
  for (const Occasion& occasion : occasions) {
    SmallFight with({talent.Write()}, needs), without({}, needs);
    with.Meet(occasion, event);
    without.Meet(occasion, event);
    auto seen = with.Look();
    for (const auto& [what, amount] : without.Look()) {
      // If the perk killed the foe, "foe dead" says enough. Subtracting the other fight's values
      // would add a large negative health, place and so on.
      bool isOfTheDead = seen.contains(what.substr(0, what.find(' ')) + " dead");
      // Something that exists only in the fight without the perk starts from 0 here and so becomes
      // negative.
      if (!isOfTheDead) seen[what] -= amount;
    }
    std::string changes;
    for (const auto& [what, more] : seen) {
      // The threshold hides rounding noise. A value of 25 instead of 20 is written as "value +5",
      // or as "by a shot: value +5" if only a shot brings it out.
      if (std::abs(more) > 0.001)
        changes += fmt::format("{}{} {:+.7g}", changes.empty() ? occasion.Name : ", ", what, more);
    }
    if (!changes.empty()) return changes;
  }
  return "nothing";
}

}  // namespace

TEST(PerkLedger, MatchRecordedResults) {
  std::set<std::string> told;
  CheckLedger(SOURCE_DIR "/tests/battle/skills/talents", BINARY_DIR "/talents", [&](const std::string& line) {
    told.insert(line.substr(0, line.find(' ')));
    return Try(line);
  });
  using namespace Skills;
  // A perk type that is added to one of these lists needs a line in the ledger, or this fails with
  // its name.
  for (auto types : {TargetingPerks(), DamagePerks(), TimedPerks(), SpawnPerks(), CombatPerks()}) {
    for (const PerkType& type : types) EXPECT_TRUE(told.contains(std::string(type.Name))) << type.Name;
  }
}

}  // namespace App::Battle
