// Checks how cards are converted to the stats that a battle uses.
#include <gtest/gtest.h>

#include "base/files.h"
#include "battle/sim/battle_config.h"
#include "data/data.h"

using namespace App;
using namespace App::Battle;

namespace {

struct SetupTest : testing::Test {
  // Merges the changes into the test world and rebuilds the data and the factory from it. Every
  // test has to call this before Make. A second call starts from the file again, so earlier
  // changes are gone.
  void Change(const char* changes) {
    Json world = Json::Parse(IOUtils::LoadText(SOURCE_DIR "/tests/battle/scenario/world.json"));
    world.Merge(Json::Parse(changes));
    data = Db::JSONDataFactory().Create(world.Write());
    factory = std::make_unique<UnitStatsFactory>(*data, data->CustomSettings["default"]);
  }
  // Returns a copy, so the result stays usable after another Change.
  UnitStats Make(std::vector<std::string> perks = {}, int level = 1) {
    return *factory->CreateUnit({"T", level, perks});
  }

  // Declared before the factory, which is built from this data and therefore has to be destroyed
  // first.
  std::unique_ptr<const Db::Data> data;
  std::unique_ptr<UnitStatsFactory> factory;
};

// An unfinished JSON object. Whoever uses it has to append at least one more member and the
// closing brace.
constexpr const char* perks =
    R"({"Perks": {"Quick": {}, "Tempest": {}, "Prepared": {}, "_SummonUnit": {}, "Boomerang1": {},
    "Better": {"ReplacesPerk": "Quick"}, "Pack": {}, "Volley": {}, "Good_for_the_environment": {}, "Brutalo": {}}, )";

}  // namespace

TEST_F(SetupTest, RoundsUnitStats) {
  Change(
      R"({"Minions": {"T": {"Damage": 0.5, "Health": 1.259, "Cooldown": 8.03, "MovementSpeed": 1.5, "Range": 2, "EnergyCost": 5,
                               "PowerScore": 0.0125}},
             "CustomSettings": {"default": {"CardCost": {"Coef": 0.1}, "Movement": {"Coef": 2},
                                            "ProjectileRange": {"Coef": 3}}}})");
  UnitStats stats = Make();
  // Halves are rounded to the even neighbour, so this gives 12, while 37.5 gives 38 for scripted
  // enemies.
  EXPECT_EQ(stats.Attack, 12);  // 12.5 before rounding.
  // Health is truncated, not rounded: 125.9 loses its fraction.
  EXPECT_EQ(stats.Health, 125);
  // 8.03 seconds as a float, times 1000, is just below 8030 and gets truncated.
  EXPECT_EQ(stats.SummonCooldown, 8029);
  EXPECT_EQ(stats.AttackTiming, 300);
  EXPECT_EQ(stats.AttackCooldown, 1000);
  EXPECT_EQ(stats.AttackTimingEnd, 200);
  EXPECT_EQ(stats.AICooldown, 12);
  // 5 * 0.1 is 0.5, which still costs 1 and not the 0 that rounding to even would give.
  EXPECT_EQ(stats.Cost, 1);
  // 1.5 * 2 is the speed per second, stored per millisecond.
  EXPECT_FLOAT_EQ(stats.Speed, 0.003F);
  EXPECT_EQ(stats.Range, 2);  // ProjectileRange only affects ranged units.
  EXPECT_EQ(stats.Count, -1);
}

TEST_F(SetupTest, PerksModifyUnitStats) {
  Change((std::string(perks) + R"("Minions": {"T": {"EnergyCost": 10}}})").c_str());
  // Each copy of "Quick" adds 0.3 to the coefficient. The bonuses are added, not multiplied, which
  // would give 1.69.
  EXPECT_FLOAT_EQ(Make({"Quick", "Quick"}).TimeCoefMovement, 1.6F);
  UnitStats both = Make({"Quick", "Tempest", "Boomerang1"});
  EXPECT_FLOAT_EQ(both.TimeCoefMovement, 1.3F);
  EXPECT_FLOAT_EQ(both.TimeCoefAttack, 1.2F);
  EXPECT_TRUE(both.ProjectileLooping && both.ProjectilePenetrating);

  // "Better" removes every copy of the perk it replaces, whether it comes before or after, and the
  // removed copies leave no bonus behind.
  UnitStats better = Make({"Quick", "Better", "Quick"});
  EXPECT_EQ(better.Perks, std::vector<std::string>{"Better"});
  EXPECT_EQ(better.TimeCoefMovement, 1);

  UnitStats placed = Make({"_SummonUnit", "Prepared"});
  // 5000 * 0.75. Perks are applied in the order of the list, which is why the placement below
  // still has the full cooldown.
  EXPECT_EQ(placed.SummonCooldown, 3750);
  EXPECT_EQ(placed.EffectStats->Cooldown, 5000);  // The placement was created before "Prepared" changed the cooldown.
  EXPECT_TRUE(placed.Placeable);

  UnitStats cheap = Make({"Good_for_the_environment", "Brutalo"});  // When equipped, only the first one has an effect.
  EXPECT_EQ(cheap.Cost, 9);
  EXPECT_EQ(cheap.Attack, 25);
  EXPECT_THROW(Make({"unheard of"}), Lib::DetailedKeyNotFoundException<std::string>);
}

TEST_F(SetupTest, PerksAddSummonableUnitsAndSpells) {
  // If a construct has a Composition, the Type and UnitId next to it aren't used, so "Nobody"
  // causes no error. The Composition names the wolf twice, but it's added once. "Gone1" matches no
  // spell in the data, which leaves the list of effects empty instead of failing.
  const std::string constructs = R"(
    "Minions": {"Wolf": {"Id": "Wolf", "Type": "Fighter", "Rarity": "Common", "Faction": "Horde", "Size": "Small"}},
    "Spells": {"Wrong": {"Value": 1}},
    "PerkConstructs": {"Pack": {"Type": "Ignored", "UnitId": "Nobody", "Composition": [{"Type": "SpawnUnit", "UnitId": "Wolf"},
                                                               {"Type": "TimedSpawnUnit", "UnitId": "Wolf"}]},
                       "Volley": {"Type": "CastSpell", "SpellType": "Gone1"}}, )";
  Change((perks + constructs + R"("Version": "2"})").c_str());
  UnitStats stats = Make({"Pack", "Volley"});
  ASSERT_EQ(stats.SummonableUnits.size(), 1U);
  EXPECT_EQ(stats.SummonableUnits[0]->Id, "Wolf");
  EXPECT_TRUE(stats.CastableEffects.empty());

  // Now the wolf gets "Pack" as a perk of its own, and "Pack" summons a wolf. Creating its stats
  // would never end, so the factory has to detect the cycle and name the unit.
  Change((perks + constructs + R"("MinionPerks": {"Wolf": [{"Perk": "Pack", "Star": 0}]}})").c_str());
  try {
    Make({"Pack"});
    // Reached only if Make doesn't throw.
    FAIL();
  } catch (const BattleConfigException& error) {
    EXPECT_STREQ(error.what(), "Unit Wolf summons itself, directly or through other units.");
  }
}

// Summoned units have no extra perks, so a unit with "Pack" summons one without it.
TEST_F(SetupTest, ExtraPerkCanSummonSameUnit) {
  Change((std::string(perks) + R"("PerkConstructs": {"Pack": {"Type": "SpawnUnit", "UnitId": "T"}}})").c_str());
  UnitStats stats = Make({"Pack"});
  ASSERT_EQ(stats.SummonableUnits.size(), 1U);
  EXPECT_TRUE(stats.SummonableUnits[0]->SummonableUnits.empty());
}

TEST_F(SetupTest, OverflowErrorsNameTheUnit) {
  // 3000000 seconds are 3000000000 milliseconds. Even after subtracting 300, that is more than
  // INT32_MAX, 2147483647. The message has to name the unit, so that the wrong entry in the data
  // can be found.
  Change(R"({"Minions": {"T": {"AttackSpeed": 3000000}}})");
  try {
    Make();
    FAIL();
  } catch (const BattleConfigException& error) {
    EXPECT_STREQ(error.what(), "Unit T: 2999999700 doesn't fit into a 32-bit integer.");
  }
}

TEST_F(SetupTest, ScriptedEnemiesUseMissionStats) {
  Change("{}");
  Db::EnemyDefinition::EnemyUnit unit{.UnitId = "T", .Level = 1, .DamageModifier = 1.5F, .HealthModifier = 2};
  EXPECT_EQ(factory->CreateEnemyUnit(unit, 0)->Attack, 38);  // 37.5 before rounding.
  // 100 health, doubled by the modifier and doubled again by the second argument.
  EXPECT_EQ(factory->CreateEnemyUnit(unit, 2)->Health, 400);
  // Overrides use the units of the data files: seconds for the cooldown and distance per second
  // for the speed.
  unit.CooldownOverride = 3;
  unit.MovementSpeedOverride = 4;
  unit.UnitClass = Db::EnemyDefinition::EnemyUnit::UnitClasses::Boss;
  auto boss = factory->CreateEnemyUnit(unit, 1);
  EXPECT_EQ(boss->SummonCooldown, 3000);
  EXPECT_FLOAT_EQ(boss->Speed, 0.004F);
  EXPECT_TRUE(boss->HPBar);
}

TEST_F(SetupTest, EachKeywordHasItsOwnBit) {
  Change(
      R"({"Keywords": {"Tank": [], "Flying": [], "Furry": ["T"]}, "KeywordSequences": [{"Keywords": ["Fighter", "Furry"]}]})");
  // "Furry" lists the unit by its id and contributes 64, while 4 comes from its type, Fighter. The
  // decoder keeps the masks in the order of the sequence.
  EXPECT_EQ(Make().KeywordMask, 64 + 4);
  EXPECT_EQ(factory->KeywordDecoder.Patterns.at(0).KeywordMasks, (std::vector{4, 64}));
}

TEST_F(SetupTest, ConfiguresBothSidesAndEnvironment) {
  // UserHealth is indexed by level: level 1 has 5 health, which the multiplier turns into 7.5.
  Change(R"({"UserHealth": [0, 5], "CustomSettings": {"default": {"SummonerDefense": {"HealthMultiplier": 1.5}}},
             "RandomDecks": {"Enabled": true}})");
  // Every config starts with the same seed, so the draws of one battle don't affect the next.
  auto config = [this] { return BattleConfig(*data, data->CustomSettings["default"], 12345); };
  Usr::Data::UserInfo user;
  user.LastKnownLevel = 1;
  // The empty slot in the middle is dropped, which leaves two cards.
  user.Units = {{"T", 1, {}}, {}, {"T", 1, {}}};
  Usr::Data::UserInfo enemy = user;
  enemy.Key = "enemy";
  enemy.TeamPower = 10000;
  enemy.Units.resize(1);
  Db::Mission mission;
  mission.League = 2;
  Db::MissionEnvSetup environment{.EnvironmentId = "Forest", .EnvMissionId = "m1", .Length = 15};

  BattleConfig second = config();
  // With true, the two users switch sides: the two cards of user end up in Enemy, and the tier in
  // Player comes from enemy's TeamPower.
  second.InitPvpBattle(BattleModes::Pvp, "arena", user, enemy, true, &mission, &environment);
  EXPECT_EQ(second.Enemy.Team.size(), 2U);
  EXPECT_EQ(second.Enemy.Stats->Health, 8);  // 7.5 before rounding.
  EXPECT_EQ(second.Player.Stats->PvpTier, 6);
  EXPECT_EQ(second.BattleId, "enemy");
  EXPECT_EQ(second.Level.MissionId, "m1");
  // Repeats the draws that the setup should have made. The other deck has a single card and needs
  // none.
  BattleRandom drawn(12345);
  drawn.Next();  // Shuffling two cards draws one number.
  EXPECT_EQ(second.Rng.Next(), drawn.Next());

  BattleConfig pve = config();
  EXPECT_THROW(pve.InitScriptedBattle(user, nullptr, &environment), BattleConfigException);
  // A mission without any enemies is refused just like a missing one.
  EXPECT_THROW(pve.InitScriptedBattle(user, &mission, &environment), BattleConfigException);
  // UserHealth has entries for the levels 0 and 1 only.
  user.LastKnownLevel = 2;
  EXPECT_THROW(pve.InitPvpBattle(BattleModes::Pvp, "arena", user, enemy, false, &mission, &environment),
               BattleConfigException);
}
