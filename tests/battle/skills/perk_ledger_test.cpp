/*
 * Turns every line of the ledger into a description of what that perk changes, and compares it
 * with the recorded one. GetChanges parses the line and stages the same small battle twice, with
 * and without the perk. SmallBattle raises the perk's event in both, lets them run until 330 ms
 * and collects their state as named numbers, whose differences form the text. Occasions are tried
 * in order until one shows a difference. Equal seeds and an equal order of creation are needed,
 * because anything else that differs would be blamed on the perk.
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

// Checks what each type of perk does. tests/battle/skills/perk_ledger lists them with example values. Each one is
// tested in the same small battle.
namespace App::Battle {
namespace {

using Phases = Components::PersistentSkillSpace::Phases;

// A situation in which the perk's event is raised. If the perk does nothing in one situation, the next one is tried.
struct Occasion {
  // The name becomes the prefix of the result, so renaming or reordering occasions changes the
  // recorded text. The first two have no prefix.
  const char* Name;
  const char* From;
  const char* To;
  Phases Phase = Phases::Undecided;  // Only for timed abilities.
};
// The hero carries the perk and acts first as the source and then as the target of the event. The
// later entries are reached if neither has an effect.
constexpr Occasion occasions[] = {{"", "hero", "foe"},
                                  {"", "foe", "hero"},
                                  {"when it's time: ", "hero", "foe", Phases::Waiting},
                                  {"wound up: ", "hero", "foe", Phases::Triggering},
                                  {"by a shot: ", "hero's shot", "foe"},
                                  {"against a summoner: ", "hero", "summoner"},
                                  {"against a shot: ", "archer's shot", "hero"}};

class SmallBattle : public Fight {
public:
  // Takes one perk, or none for the comparison. The needs describe preparations that both battles
  // share, apart from the counter.
  SmallBattle(std::initializer_list<std::string> perks, JsonView needs) {
    UnitStats& hero = Card(Left, perks);
    hero.Range = 4;
    hero.Ranged = true;
    hero.ProjectileSpeed = 0.01F;
    // Copied before the hero gets its summonable units, so the frog has none itself. Without
    // perks, it can't add effects of its own to the result.
    auto frog = std::make_shared<UnitStats>(hero);
    frog->Id = "frog";
    frog->Perks.clear();
    auto spell = std::make_shared<EffectStats>();
    spell->Id = spell->Type = "Lightning";
    hero.SummonableUnits = {frog};
    hero.CastableEffects = {spell};
    Card(Left);
    UnitStats& giant = Card(Right);
    // Gives the foe a faction and a size, so that perks aimed at these have something to match.
    giant.TraitMask |= TraitDecoder::GetTraitForFaction("Horde") | TraitDecoder::GetTraitForSize("Giant");
    UnitStats& archer = Card(Right);
    archer.Ranged = true;
    archer.ProjectileSpeed = 0.01F;

    Start();
    ComponentLookup& lookup = battle->Lookup;
    // The braces evaluate the calls from left to right, so the units are created in the same order
    // in both battles.
    units = {{"hero", Place(0, 0)},   {"friend", Place(1, 0.5F)}, {"foe", Place(2, 1)},
             {"archer", Place(3, 3)}, {"last", Place(2, 5)},      {"summoner", battle->EnemyId}};
    // Wounded units can gain health as well as lose it. The summoner drops from 100000 to 60 as
    // well.
    for (auto& [name, unit] : units) lookup.Health[unit] = std::min(lookup.Health[unit], 60);
    // Half of the maximum of 10, so that both a gain and a loss of energy are visible.
    lookup.Charging[battle->PlayerId].CurrentCharge = 5;
    lookup.Target.AddComponent(units["hero"], units["foe"]);
    for (auto [name, status] : needs["Statuses"])
      lookup.StatusManager->AddStatus(units[std::string(name)], ParseEnum(status.Text(), UnitStatuses::None), 9000, 0,
                                      1);
    // The battle without the perk has no slot to write to. A preset counter lets a perk that acts
    // on every third event, for example, act on the first one.
    if (perks.size() > 0 && !needs["Counter"].IsNull())
      lookup.ActiveSkill.Slot(units["hero"], 0).Counter = needs["Counter"].Int();
    lookup.EffectForwarder->OnUnitCast.Add([this](auto& effect, int, int) { events["shows " + effect]++; });
  }

  void RaiseEvent(const Occasion& occasion, Skills::SkillEvents event) {
    // Takes the name by value because it cuts off the suffix of seven characters: "hero's shot"
    // becomes "hero", and a new projectile of that unit is returned. The names have to be keys of
    // units, as the map would otherwise add them with the entity 0.
    auto find = [&](std::string who) {
      bool isShot = who.ends_with("'s shot");
      if (isShot) who.resize(who.size() - 7);
      return isShot ? battle->Lookup.Factory->CreateProjectile(units[who], units["foe"]) : units[who];
    };
    auto& slots = battle->Lookup.ActiveSkill[units["hero"]].SkillSpaces;
    // Timed abilities depend on the phase of their slot, so it is set right before the event.
    if (!slots.empty()) slots[0].Phase = occasion.Phase;
    int target = find(occasion.To);
    auto result = Raise(event, find(occasion.From), target, 20);
    // The event starts with 20. A perk that raises this to 30 shows up as "value +10", since the
    // other battle keeps 20.
    events["value"] = result.Value;
    events["stopped"] = result.Interrupting;
    for (const auto& [name, unit] : units) {
      if (result.Target == unit && unit != target) events["goes to " + name] = 1;
    }
    // Gives projectiles, effects and other delayed results time to show.
    RunUntil(330);
  }

  // Returns everything that a perk can change.
  std::map<std::string, double> GetState() {
    ComponentLookup& lookup = battle->Lookup;
    auto state = events;
    for (const auto& [name, unit] : units) {
      if (!lookup.Health.Has(unit)) {
        // A dead unit is described by this single entry, as its other components may be gone.
        state[name + " dead"] = 1;
        continue;
      }
      state[name + " health"] = lookup.Health[unit];
      if (name == "summoner") continue;
      // Rounded to tenths, so tiny shifts don't count as a change.
      state[name + " position"] = std::round(lookup.Position[unit] * 10) / 10;
      state[name + " movement speed"] = lookup.Time[unit].Movement;
      state[name + " attack speed"] = lookup.Time[unit].Attack;
      if (lookup.Idling.Has(unit)) state[name + " idle time"] = lookup.Idling[unit];
      for (int i = 1; i < UnitStatusCount; i++) {
        auto status = UnitStatuses(i);
        // Stores the end of the status instead of its mere presence, so that an extension is
        // noticed too.
        if (lookup.StatusManager->HasStatus(unit, status))
          state[name + " " + std::string(NameOf(status)) + " until"] =
              lookup.StatusManager->GetList(status)[unit].Duration;
      }
      for (const auto& memory : lookup.ActiveSkill[unit].SkillSpaces) state[name + " waits until"] = memory.NextTime;
    }
    for (int entity = 0; entity < Lib::ECS::EntityCapacity; entity++) {
      // Whatever isn't one of the placed units is counted by its ID or type. Entities that exist
      // in both battles cancel out later.
      bool isNew = std::ranges::none_of(units, [&](const auto& known) { return known.second == entity; });
      if (isNew && lookup.Health.Has(entity) && lookup.Stats.Has(entity)) state["new " + lookup.Stats[entity]->Id]++;
      if (lookup.Projectile.Has(entity)) state["shots"]++;
      if (lookup.EffectStats.Has(entity)) state["new " + lookup.EffectStats[entity]->Type]++;
    }
    state["energy"] = lookup.Charging[battle->PlayerId].CurrentCharge;
    return state;
  }

private:
  // The base class leaves this method abstract. It needs a body here because the battles are
  // created as plain objects and not by the test framework.
  void TestBody() override {}

  std::map<std::string, int> units;
  std::map<std::string, double> events;
};

std::string GetChanges(const std::string& line) {
  size_t space = line.find(' ');
  Json perk = Json::Parse(line.substr(space), line);
  perk.Set("Type", line.substr(0, space));
  // Copied before the entry is removed, because indexing returns a view into the perk. The needs
  // are meant for the test and don't belong to the perk.
  Json needs(perk["Needs"]);
  perk.Remove("Needs");
  auto event = ParseEnum(perk["Event"].Text(), Skills::SkillEvents::None);
  for (const Occasion& occasion : occasions) {
    // New battles for each occasion, so that a failed attempt leaves no traces in the next.
    SmallBattle withPerk({perk.Write()}, needs), withoutPerk({}, needs);
    withPerk.RaiseEvent(occasion, event);
    withoutPerk.RaiseEvent(occasion, event);
    auto state = withPerk.GetState();
    for (const auto& [what, value] : withoutPerk.GetState()) {
      // The first word of a key is the unit. If the foe died because of the perk, "foe dead" says
      // it all, and subtracting its health of 60 would add a pointless "foe health -60".
      bool isOfDeadUnit = state.contains(what.substr(0, what.find(' ')) + " dead");
      // A key that is missing with the perk starts at 0, so something that the perk prevented
      // appears as a negative number.
      if (!isOfDeadUnit) state[what] -= value;
    }
    std::string changes;
    for (const auto& [what, difference] : state) {
      // Ignores rounding errors. The map is sorted by key, which keeps the order of the text
      // stable.
      if (std::abs(difference) > 0.001)
        changes += fmt::format("{}{} {:+.7g}", changes.empty() ? occasion.Name : ", ", what, difference);
    }
    if (!changes.empty()) return changes;
  }
  return "nothing";
}

}  // namespace

TEST(PerkLedger, MatchRecordedResults) {
  std::set<std::string> listed;
  CheckLedger(SOURCE_DIR "/tests/battle/skills/perk_ledger", BINARY_DIR "/perk_ledger", [&](const std::string& line) {
    listed.insert(line.substr(0, line.find(' ')));
    return GetChanges(line);
  });
  using namespace Skills;
  // Runs after the ledger has been read, which fills the set of names, and reports types without a
  // line in it.
  for (auto types : {TargetingPerks(), DamagePerks(), TimedPerks(), SpawnPerks(), CombatPerks()}) {
    for (const PerkType& type : types) EXPECT_TRUE(listed.contains(std::string(type.Name))) << type.Name;
  }
}

}  // namespace App::Battle
