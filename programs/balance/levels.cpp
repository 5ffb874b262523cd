#include <fmt/core.h>

#include <algorithm>
#include <atomic>
#include <thread>

#include "battle/scenario/scenario.h"
#include "battle/skills/skill_factory.h"
#include "play.h"

using namespace App::Battle;

namespace {

constexpr const char* Companions[] = {"Peasant1", "Archer1"};  // So that spells and healers have something to do.

struct Step {
  const Db::UnitDefinition* card;
  int level;
  double won = 0;                 // Of all battles against the level before.
  double damage = 0, before = 0;  // A second, to a summoner whom nobody defends.
  bool IsWeaker() const { return won < 0.4 || damage < 0.75 * before; }
};

struct Arena {
  const Db::Data& data;
  Db::CustomSettings rules = data.Utils.SelectBattleSettings("", "", "Pvp", "");

  MissionRecordData Play(const Usr::Data::UserInfo& left, const Usr::Data::UserInfo& right, int seed) const {
    Db::Mission anywhere;
    Db::MissionEnvSetup place{.Length = 17};
    return PlayBattle(data, rules, seed, [&](BattleConfig& config) {
      config.InitPvpBattle(BattleModes::Validation, "", left, right, false, &anywhere, &place);
    });
  }

  // What one such card alone takes from a summoner in a second, until they fall or for a while.
  double Besiege(const std::string& card, int level, int summoners) const {
    constexpr int longest = 60'000;
    Db::Mission anywhere;
    Db::MissionEnvSetup place{.Length = 17};
    BattleConfig config(data, rules, 1);
    Usr::Data::UserInfo left{.Key = "left", .LastKnownLevel = summoners, .Units = {{card, level}}};
    Usr::Data::UserInfo right{.Key = "right", .LastKnownLevel = summoners};
    config.InitPvpBattle(BattleModes::Validation, "", left, right, false, &anywhere, &place);
    NoPictures pictures;
    BattleLogic battle(std::move(config), {.Visuals = pictures, .Skills = std::make_unique<Skills::SkillFactory>()});
    battle.InitEntities();
    BattleUiButtonModel* button = battle.GetBattleModel(battle.PlayerId)->UnitButtons()[0];
    while (!button->Available()) battle.Update(BattleLogic::FRAME_LIMIT_MS);
    button->InternalUse();
    const auto& health = battle.Lookup.Health;
    int start = battle.PlayTime, full = health[battle.EnemyId], rest = full;
    while (!battle.GameOver && battle.PlayTime < longest) {
      battle.Update(BattleLogic::FRAME_LIMIT_MS);
      if (rest == full) start = battle.PlayTime;  // It is still on its way.
      rest = health.Has(battle.EnemyId) ? health[battle.EnemyId] : 0;
    }
    return 1000.0 * (full - rest) / std::max(battle.PlayTime - start, 1000);
  }

  double Compete(const std::string& card, int level, int battles) const {
    auto player = [&](const char* key, int cardLevel) {
      Usr::Data::UserInfo made{.Key = key, .LastKnownLevel = level, .Units = {{card, cardLevel}}};
      for (const char* companion : Companions) {
        if (companion != card) made.Units.push_back({companion, level});
      }
      return made;
    };
    double won = 0;
    for (int i = 0; i < battles; i++) {  // From either side.
      if (i % 2) won += Win(Play(player("left", level), player("right", level - 1), i));
      else won += 1 - Win(Play(player("left", level - 1), player("right", level), i + 1));
    }
    return won / battles;
  }
};

}  // namespace

bool CompareLevels(const Db::Data& data, int battles) {
  std::vector<Step> steps;
  for (const auto& [id, unit] : data.Units) {
    for (int level = 2; unit.InTheGame && level <= data.Globals.GetMaxUnitLevel(unit.Rarity); level++)
      steps.push_back({&unit, level});
  }
  const Arena arena{data};
  std::atomic<size_t> next = 0;
  std::vector<std::jthread> threads;
  for (int i = 0; i < Threads(); i++) {
    threads.emplace_back([&] {
      for (size_t at; (at = next++) < steps.size();) {
        Step& step = steps[at];
        step.won = arena.Compete(step.card->Id, step.level, battles);
        if (step.card->UnitType == "Spell") continue;
        step.damage = arena.Besiege(step.card->Id, step.level, step.level);
        step.before = arena.Besiege(step.card->Id, step.level - 1, step.level);
      }
    });
  }
  threads.clear();

  bool isFine = true;
  for (const Step& step : steps) {
    if (!step.IsWeaker()) continue;
    isFine = false;
    fmt::print(
        "{} of level {} wins {:.0f} % against level {}, and does {:.1f} damage a second to a summoner instead of "
        "{:.1f}\n",
        step.card->Id, step.level, 100 * step.won, step.level - 1, step.damage, step.before);
  }
  return isFine;
}
