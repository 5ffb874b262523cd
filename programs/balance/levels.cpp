#include <fmt/core.h>

#include <algorithm>
#include <random>
#include <set>

#include "battle/scenario/scenario.h"
#include "battle/sim/skill_logic.h"
#include "battle/skills/skill_factory.h"
#include "data/battle_rules.h"
#include "data/globals.h"
#include "play.h"

using namespace App::Battle;

namespace {

// Cards that are added to each deck, because spells and healers can't win on their own.
constexpr const char* Companions[] = {"Peasant1", "Archer1"};

struct Step {
  const Db::UnitDefinition* card;
  int level;
  double winRate = 0;                  // The fraction of battles won against the same card one level lower.
  double damage = 0, lowerDamage = 0;  // Per second, to an undefended summoner: at this level, and one level lower.
  bool IsWeaker() const { return winRate < 0.35 || damage < 0.75 * lowerDamage; }
};

struct Arena {
  const Db::Data& data;
  Db::CustomSettings rules = data.Utils.SelectBattleSettings("", "", "Pvp", "");

  Outcome Play(const Usr::Data::UserInfo& left, const Usr::Data::UserInfo& right, int seed,
               const std::function<void(BattleLogic&)>& watch = {}) const {
    Db::Mission noMission;
    Db::MissionEnvSetup setup{.Length = data.RandomDecks.OverrideLevelLength};
    auto configure = [&] {
      BattleConfig config(data, rules, seed);
      config.InitPvpBattle(BattleModes::Validation, "", left, right, false, &noMission, &setup);
      return config;
    };
    return PlayBattle(configure, seed, {}, watch);
  }

  // Returns the damage per second that a single card deals to a summoner, until the summoner dies or a minute has
  // passed. The summoner's knockback is disabled, because the pauses that it causes would matter more than how hard the
  // card hits.
  double MeasureDps(const std::string& card, int level, int summonerLevel) const {
    constexpr int maxPlayTime = 60'000;
    Db::Mission noMission;
    Db::MissionEnvSetup setup{.Length = data.RandomDecks.OverrideLevelLength};
    Db::CustomSettings rulesWithoutKnockback = rules;
    rulesWithoutKnockback.SummonerDefense = std::make_shared<Db::SummonerDefense>();
    BattleConfig config(data, rulesWithoutKnockback, 1);
    Usr::Data::UserInfo left{.Key = "left", .LastKnownLevel = summonerLevel, .Units = {{card, level}}};
    Usr::Data::UserInfo right{.Key = "right", .LastKnownLevel = summonerLevel};
    config.InitPvpBattle(BattleModes::Validation, "", left, right, false, &noMission, &setup);
    NullBattleFactory visuals;
    BattleLogic battle(std::move(config), {.Visuals = visuals, .Skills = std::make_unique<Skills::SkillFactory>()});
    battle.InitEntities();
    BattleUiButtonModel* button = battle.GetBattleModel(battle.PlayerId)->UnitButtons()[0];
    while (!button->Available()) battle.Update(BattleLogic::FRAME_LIMIT_MS);
    button->InternalUse();
    const auto& health = battle.Lookup.Health;
    int attackStart = battle.PlayTime, fullHealth = health[battle.EnemyId], remainingHealth = fullHealth;
    while (!battle.GameOver && battle.PlayTime < maxPlayTime) {
      battle.Update(BattleLogic::FRAME_LIMIT_MS);
      if (remainingHealth == fullHealth)
        attackStart = battle.PlayTime;  // Don't count the time that the unit needs to reach the summoner.
      remainingHealth = health.Has(battle.EnemyId) ? health[battle.EnemyId] : 0;
    }
    return 1000.0 * (fullHealth - remainingHealth) / std::max(battle.PlayTime - attackStart, 1000);
  }

  double MeasureWinRate(const std::string& card, int level, int battles) const {
    auto describePlayer = [&](const char* key, int cardLevel) {
      Usr::Data::UserInfo info{.Key = key, .LastKnownLevel = level, .Units = {{card, cardLevel}}};
      for (const char* companion : Companions) {
        if (companion != card) info.Units.push_back({companion, level});
      }
      return info;
    };
    double won = 0;
    for (int i = 0; i < battles; i++) {  // The two sides take turns having the higher level.
      if (i % 2) won += Play(describePlayer("left", level), describePlayer("right", level - 1), i).Win();
      else won += 1 - Play(describePlayer("left", level - 1), describePlayer("right", level), i + 1).Win();
    }
    return won / battles;
  }
};

// Simulates many battles between random decks. Returns the perks that were never used, as pairs of card and perk.
std::set<std::pair<std::string, std::string>> FindUnusedPerks(const Arena& arena) {
  constexpr int battles = 10'000, deckSize = 8, highLevel = 15;
  std::set<std::pair<std::string, std::string>> unused;
  std::vector<Usr::Data::PublicUnit> cards;
  for (const auto& [id, unit] : arena.data.Units) {
    if (!unit.InTheGame || unit.UnitType == "Spell") continue;
    cards.push_back({id, arena.data.Globals.GetMaxUnitLevel(unit.Rarity)});  // This level unlocks all perks.
    for (const auto& [perk, star] : unit.Perks) {
      // Only these perks react to events. Others, such as more health, always apply.
      if (arena.data.PerkConstructs.Contains(perk)) unused.emplace(id, perk);
    }
  }
  // Some perks only act on units that are affected by a spell, such as frozen ones.
  for (const char* spell : {"Freeze1", "Slow1"}) cards.push_back({spell, highLevel});
  std::mt19937 random(1);
  for (int i = 1; i <= battles && !unused.empty(); i++) {
    std::ranges::shuffle(cards, random);
    Usr::Data::UserInfo left{
        .Key = "left", .LastKnownLevel = highLevel, .Units = {cards.begin(), cards.begin() + deckSize}};
    Usr::Data::UserInfo right{
        .Key = "right", .LastKnownLevel = highLevel, .Units = {cards.begin() + deckSize, cards.begin() + 2 * deckSize}};
    arena.Play(left, right, i, [&](BattleLogic& battle) {
      battle.Lookup.SkillLogic->OnPerkActed.Add([&](const std::string& perk, Skills::SkillEvents, int unit, int) {
        if (battle.Lookup.Stats.Has(unit)) unused.erase({battle.Lookup.Stats[unit]->OriginalId, perk});
      });
    });
  }
  return unused;
}

}  // namespace

bool CompareLevels(const Db::Data& data, int battles) {
  std::vector<Step> steps;
  for (const auto& [id, unit] : data.Units) {
    if (!unit.InTheGame) continue;
    for (int level = 2; level <= data.Globals.GetMaxUnitLevel(unit.Rarity); level++) steps.push_back({&unit, level});
  }
  const Arena arena{data};
  ParallelFor(steps.size(), [&](size_t i) {
    Step& step = steps[i];
    step.winRate = arena.MeasureWinRate(step.card->Id, step.level, battles);
    if (step.card->UnitType == "Spell") return;
    const int summonerLevel = step.level;  // The same for both levels of the card, so that only the card differs.
    step.damage = arena.MeasureDps(step.card->Id, step.level, summonerLevel);
    step.lowerDamage = arena.MeasureDps(step.card->Id, step.level - 1, summonerLevel);
  });

  bool isFine = true;
  for (const Step& step : steps) {
    if (!step.IsWeaker()) continue;
    isFine = false;
    fmt::print(
        "{} is too weak at level {}: it wins {:.0f} % of the battles against level {}, and its damage to a summoner is "
        "{:.1f} per second instead of {:.1f}\n",
        step.card->Id, step.level, 100 * step.winRate, step.level - 1, step.damage, step.lowerDamage);
  }
  for (const auto& [card, perk] : FindUnusedPerks(arena)) {
    isFine = false;
    fmt::print("{} never uses its perk {}\n", card, perk);
  }
  return isFine;
}
