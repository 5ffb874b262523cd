#include <fmt/format.h>

#include <cmath>
#include <map>

#include "../../ledger.h"
#include "battle/sim/processors/effect_progress.h"
#include "battle/sim/status_manager.h"
#include "fight.h"

// What each kind of talent does: tests/battle/skills/talents names them one by one, with numbers of their own. Each is
// tried out in the same small fight.
namespace App::Battle {
namespace {

struct SmallFight : Fight {
  void TestBody() override {}

  // All that could be different with the talent.
  using Picture = std::map<std::string, double>;

  int hero = -1, foe = -1;
  Picture happened;

  void Begin(std::initializer_list<std::string> talents) {
    UnitStats& brave = Card(Left, talents);
    brave.Range = 4;
    brave.Ranged = true;
    brave.ProjectileSpeed = 0.01F;
    auto frog = std::make_shared<UnitStats>(brave);
    frog->Id = "frog";
    frog->Perks.clear();
    auto spell = std::make_shared<EffectStats>();
    spell->Id = "Lightning1";
    spell->Type = "Lightning";
    spell->Power = 7;
    brave.SummonableUnits = {frog};
    brave.CastableEffects = {spell};
    Card(Left);
    Card(Right);
    Card(Right).Ranged = true;
    Start();
    for (auto& [name, place] : places) {
      int unit = entities[name] = Place(name == "hero" ? 0 : name == "friend" ? 1 : name == "archer" ? 3 : 2, place);
      battle->Lookup.Health[unit] = 60;
    }
    hero = entities["hero"];
    foe = entities["foe"];
    battle->Lookup.Target.AddComponent(hero, foe);
    battle->Lookup.EffectForwarder->OnUnitCast.Add([this](auto& effect, int, int) { happened["shows " + effect]++; });
  }

  // The event comes from the hero, and then to it.
  void Meet(Skills::SkillEvents event) {
    for (auto [source, target, whose] : {std::tuple(hero, foe, "own "), {foe, hero, "other's "}}) {
      auto answer = Raise(event, source, target, 20);
      happened[std::string(whose) + "value"] += answer.Value;
      if (answer.Interrupting) happened[std::string(whose) + "is stopped"]++;
      for (const auto& [name, entity] : entities) {
        if (answer.Target == entity && answer.Target != target) happened[std::string(whose) + "goes to " + name]++;
      }
    }
  }

  Picture Look() {
    ComponentLookup& all = battle->Lookup;
    Picture seen = happened;
    for (auto [name, entity] : entities) {
      if (!all.Health.Has(entity)) {
        seen[name + " dead"] = 1;
        continue;
      }
      seen[name + " health"] = all.Health[entity];
      seen[name + " place"] = std::round(all.Position[entity] * 10) / 10;
      seen[name + " speed"] = all.Time[entity].Attack;
      for (int status = 1; status < UnitStatusCount; status++) {
        auto& list = all.StatusManager->GetList(static_cast<UnitStatuses>(status));
        if (list.Has(entity))
          seen[name + " " + std::string(NameOf(static_cast<UnitStatuses>(status)))] = list[entity].Duration;
      }
    }
    for (int entity = 0; entity < Lib::ECS::EntityCapacity; entity++) {
      bool isNew = std::ranges::none_of(entities, [&](const auto& known) { return known.second == entity; });
      if (isNew && all.Health.Has(entity) && all.Stats.Has(entity)) seen["new " + all.Stats[entity]->Id]++;
      if (all.Projectile.Has(entity)) seen["shots"]++;
    }
    for (auto [name, summoner] : {std::pair("own", battle->PlayerId), {"other", battle->EnemyId}}) {
      seen[std::string(name) + " summoner"] = all.Health[summoner];
      seen[std::string(name) + " energy"] = all.Charging[summoner].CurrentCharge;
    }
    return seen;
  }

private:
  const std::vector<std::pair<std::string, float>> places = {
      {"hero", 0}, {"friend", -1}, {"foe", 1}, {"archer", 3}, {"last", 5}};
  std::map<std::string, int> entities;
};

std::string Try(const std::string& line) {
  size_t space = line.find(' ');
  Json talent = Json::Parse(line.substr(space), line);
  talent.Set("Type", line.substr(0, space));
  auto event = ParseEnum(talent["Event"].Text(), Skills::SkillEvents::None);
  // Some wait for their time first, and then wind up before they act.
  using enum Components::PersistentSkillSpace::Phases;
  for (auto phase : {Undecided, Waiting, Triggering}) {
    SmallFight with, without;
    with.Begin({talent.Write()});
    with.battle->Lookup.ActiveSkill.Slot(with.hero, 0).Phase = phase;
    without.Begin({});
    for (SmallFight* fight : {&with, &without}) {
      fight->Meet(event);
      fight->RunUntil(330);
    }
    auto now = with.Look();
    for (const auto& [what, amount] : without.Look()) now[what] -= amount;
    std::string changes;
    for (const auto& [what, more] : now) {
      if (more != 0) changes += fmt::format("{}{} {:+.4g}", changes.empty() ? "" : ", ", what, more);
    }
    if (!changes.empty()) return changes;
  }
  return "nothing";
}

}  // namespace

TEST(Talents, DoWhatTheirNumbersSay) {
  CheckLedger(SOURCE_DIR "/tests/battle/skills/talents", BINARY_DIR "/talents", Try);
}

}  // namespace App::Battle
