#include <fmt/format.h>

#include "battle/sim/status_manager.h"
#include "fight.h"

namespace App::Battle {
namespace {

struct Perks : Fight {
  // What happens to the health of one entity.
  void WatchDamage(int entity) {
    auto note = [=, this](int hurt, int amount) {
      if (hurt == entity) story += fmt::format("{} ", amount);
    };
    battle->Lookup.DamageApplicator->OnDamaged.Add(note);
    battle->Lookup.DamageApplicator->OnCriticallyDamaged.Add(note);
  }
  std::string story;
};

}  // namespace

TEST_F(Perks, CriticalHitsComeAsTheGeneratorSays) {
  UnitStats& card = Card(Left, {R"({"Event": "OnApplyingDamage", "Type": "CriticalDamage", "Chance": 0.25, "BonusDamageRatio": 2})"});
  card.Attack = 100;
  card.Speed = 0.01F;
  Play();
  WatchDamage(battle->EnemyId);
  RunUntil(11000);
  EXPECT_EQ(story, "100 200 200 100 200 100 ");
}

TEST_F(Perks, SelfResurrectionSavesOnce) {
  Card(Left, {R"({"Event": "OnMinionDying", "Type": "SelfRessurection", "Ratio": 0.5})"}).Health = 200;
  Play();
  int unit = Unit();
  WatchDamage(unit);
  auto hit = [&] { battle->Lookup.DamageApplicator->ReduceHealth({}, -1, unit, 200, false, false); };
  hit();
  EXPECT_EQ(HealthOf(unit), 100);
  EXPECT_EQ(story, "");
  hit();
  EXPECT_EQ(HealthOf(unit), 0);
  EXPECT_EQ(story, "200 ");
}

}  // namespace App::Battle
