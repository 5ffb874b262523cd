/*
 * Tests how the game database is built from a JSON document and what is calculated from it.
 * MakeWorld usually supplies the data: it takes the common world document and merges the changes
 * of a test into it, where null removes a table. Reading combines several tables into units and
 * missions and reports errors with the path of the value. The later tests use DBUtils for scaling,
 * numbering, chest hints and battle rules, and the last two build their data by hand.
 */
#include <gtest/gtest.h>

#include "data/battle_rules.h"
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/shop_records.h"
#include "world.h"

using namespace App;
using namespace App::Db;

namespace {

// Returns "no error" on success, so that a table of expected messages can also contain valid
// changes. Exceptions of types other than Error pass through and fail the test.
std::string ErrorMessageOf(const char* changes) {
  try {
    MakeWorld(changes);
  } catch (Error& error) {
    return error.what();
  }
  return "no error";
}

// Does the same for a function. A C string still selects the overload above, since an ordinary
// function is preferred to a template when both fit equally well.
std::string ErrorMessageOf(auto action) {
  try {
    action();
  } catch (Error& error) {
    return error.what();
  }
  return "no error";
}

}  // namespace

TEST(Database, ComputesSignatureOfSourceText) {
  JSONDataFactory factory{.Id = "0123456789ABCDEFGHIJKLMNOPQRSTUV"};
  auto data = factory.Create(FileText("world.json"));
  // The signature is stored in pieces, 28 characters in 14 tokens, and has to be joined in their
  // order. It depends on world.json, so an edit of that file needs a new value here.
  std::string signature;
  for (const std::string& token : data->Tokens) signature += token;
  EXPECT_EQ(signature, "HDroeeYAhgd860JFNaKGw4S5Tmw=");
  EXPECT_EQ(data->Tokens.size(), 14u);
}

TEST(Database, CombinesUnitDataFromSeveralTables) {
  auto data = MakeWorld(
      R"({"Minions":{"u2":{"Id":"u2","Type":"Tank","AttackSpeed":2,"Stars":3.5},"u3":{"Id":"u3","Type":"Flying"}},
                            "TimingDb":{"AttackTimings":{"u2":2.5}}})");
  const UnitDefinition& tank = data->Units["u1"];
  EXPECT_FLOAT_EQ(tank.AttackSpeed, 0.6f);
  EXPECT_FLOAT_EQ(tank.AttackCooldown, 1.4f);
  // The duration is the sum of both values above, 0.6 + 1.4.
  EXPECT_EQ(tank.AttackDuration, 2);
  EXPECT_EQ(tank.MovementSpeed, 3);  // The base speed of 1.9 is truncated to 1.
  EXPECT_TRUE(tank.Splash);
  EXPECT_EQ(tank.Perks[0].Perk, "Cleave");
  // Units and keywords refer to each other. The type of a unit also counts as a keyword, which is
  // how u2 gets into the list of "Tank" and u3 into that of "Flying".
  EXPECT_EQ(tank.Keywords, (std::vector<std::string>{"Flying", "Tank"}));
  EXPECT_EQ(data->Keywords["Tank"], (std::vector<std::string>{"u1", "u2"}));
  EXPECT_EQ(data->Keywords["Flying"], (std::vector<std::string>{"u1", "u3"}));
  EXPECT_EQ(data->Units["u2"].AttackCooldown, 0);
  // Stars are whole numbers, and 3.5 becomes 4.
  EXPECT_EQ(data->Units["u2"].Stars, 4);
  EXPECT_EQ(data->UserLevels[1].Health, 120);
  EXPECT_EQ(data->UserLevels[2].Attack, 6);
  EXPECT_EQ(data->Leagues["arena"][1].Start, 200);
  EXPECT_EQ(data->LiveOpsEvents["e1"].StaminaReplenish, 600000);
}

TEST(Database, CombinesMissionsOfAllTypes) {
  const char* missions = R"({
      "PvpMissions":{"l02_t01_pve01":{"League":2,"Region":1,"Order":2,"TeamPower":50}},
      "LiveOpsMissions":{"e1":[{"Id":"e1_1","Order":1,"Type":"Chest"}]},
      "Env":{"MissionEnvironments":{"l01_t01_pve01":{"Length":21,"Environment":"Swamp","CameraStartPosition":"Left"}}},
      "Ai":{"Definitions":{"ai2":{"EnemyTeam":{"Name":"E2"}}},"Missions":{"l01_t01_pve01":{"PatternId":"ai2"}}}})";
  auto data = MakeWorld(missions);
  const Mission& boss = data->Missions["l01_t01_pve01"];
  EXPECT_EQ(boss.MissionType, MissionTypes::MapCamp);
  // Environment and length come from the entry with the same id in Env. The enemy team is found in
  // two steps: the id leads to the pattern "ai2", and that to the definition with the team "E2".
  EXPECT_EQ(boss.EnvironmentId, "Swamp");
  EXPECT_EQ(boss.Length, 21);
  EXPECT_EQ(boss.EnemyTeam->Name, "E2");
  // This id is also in PvpMissions, and that entry decides the type. No behaviour is assigned to
  // it, so it has no enemy team.
  const Mission& replaced = data->Missions["l02_t01_pve01"];
  EXPECT_EQ(replaced.MissionType, MissionTypes::MapPvp);
  EXPECT_EQ(replaced.EnvironmentId, "Env_01_a_forest");
  EXPECT_EQ(replaced.Length, 17);
  EXPECT_EQ(replaced.EnemyTeam, nullptr);
  // Compares addresses: a mission points to the team inside AiDb and has no copy of its own. The
  // pointer is valid only as long as that definition stays in place.
  EXPECT_EQ(data->Missions["e1_1"].EnemyTeam, &data->AiDb.Definitions["ai1"].EnemyTeam);

  Json random = Json::Parse(missions);
  // The fixed length of 22 takes precedence over the 21 from the environment table.
  random.Set("RandomDecks", Json::Parse(R"({"Enabled":true,"OverrideLevelLength":22})"));
  EXPECT_EQ(MakeWorld(random.Write().c_str())->Missions["l01_t01_pve01"].Length, 22);
}

TEST(Database, ReadsOtherMembersForABTests) {
  Json document = Json::Parse(FileText("world.json"));
  document.Merge(Json::Parse(R"({
      "Missions":{"l01_t01_pve01":{"Type":"Boss","TypeB":"Path","Order":3},
                  "m":{"League":1,"Type":"Boss"}},
      "FactionsB":{"Goblins":{}},
      "LiveOpsMissions":{"e1":[{"Id":"e1_1","TeamPower":5,"MaxTeamPower":9}]}})"));
  // Each pair names a path and the member to read instead of its last part. A star stands for any
  // key at that level. A path that matches nothing, like the last one, is ignored.
  auto data = JSONDataFactory().Create(document.Write(), {{"Missions/*/Type", "TypeB"},
                                                          {"Factions", "FactionsB"},
                                                          {"LiveOpsMissions/*/*/TeamPower", "MaxTeamPower"},
                                                          {"LiveOpsMissions/*/*/MaxTeamPower", "TeamPower"},
                                                          {"Unknown/*/Type", "TypeB"}});
  const Mission& mission = data->Missions["l01_t01_pve01"];
  // The type is read from "TypeB", which is "Path", and not from "Type", which is "Boss".
  EXPECT_EQ(mission.MissionType, MissionTypes::MapMain);
  EXPECT_EQ(mission.Order, 3);
  EXPECT_EQ(data->Missions["m"].MissionType, MissionTypes::MapMain);  // The default, because it has no "TypeB".
  EXPECT_TRUE(data->Factions.Find("Goblins"));
  // Both names are looked up in the original object. If one replacement were applied to the result
  // of the other, the two values would end up equal or in their old places.
  EXPECT_EQ(data->Missions["e1_1"].TeamPower, 9);  // Members can also swap their names.
  EXPECT_EQ(data->Missions["e1_1"].MaxTeamPower, 5);
}

TEST(Database, ErrorsNamePathAndProblem) {
  // Each change is paired with the complete message, because the path in it is what leads to the
  // wrong entry. Number keys are compared by value, so "1" and "01" are duplicates. An unknown
  // table is no error.
  std::pair<const char*, const char*> documents[] = {
      {R"({"Minions":{"u1":{"Range":"far"}}})", "Minions.u1.Range: expected a number, found the text \"far\""},
      {R"({"Minions":{"u1":{"Stars":300}}})", "Minions.u1.Stars: expected a number from 0 to 255, found 300"},
      {R"({"Leagues":null})", "the member \"Leagues\" is missing"},
      {R"({"TimingDb":null})", "the member \"TimingDb\" is missing"},
      {R"({"Globals":{"MinionBaseMovementSpeed":"fast"}})",
       "The setting \"MinionBaseMovementSpeed\" is missing in the game database: expected a number."},
      {R"({"UserHealth":[1,2]})",
       "UserHealth: expected 4 entries, one more than there are levels in UserProgression, found 2"},
      {R"({"Keywords":{"Flying":["u9"]}})", "Keywords.Flying: there is no unit \"u9\" in Minions"},
      {R"({"Ai":{"Missions":{"l01_t01_pve01":{"PatternId":"ai7"}}}})",
       "Ai.Missions.l01_t01_pve01: there is no behaviour \"ai7\" in Ai.Definitions"},
      {R"({"LeagueUnlocks":{"1":[],"01":[]}})", "LeagueUnlocks: duplicate key 01"},
      {R"({"Unknown":{"member":1}})", "no error"},
  };
  for (auto [changes, message] : documents) EXPECT_EQ(ErrorMessageOf(changes), message);
  // The first text breaks off in the middle and isn't valid JSON. The second is valid, but it is
  // no document.
  EXPECT_THROW(JSONDataFactory().Create(FileText("world.json").substr(0, 700)), JsonError);
  EXPECT_THROW(JSONDataFactory().Create("null"), Error);

  auto data = MakeWorld();
  // Reading an unknown key throws and doesn't add an entry.
  EXPECT_EQ(ErrorMessageOf([&] { data->Units["u9"]; }), "The key \"u9\" was not present in the dictionary.");
  EXPECT_EQ(ErrorMessageOf([&] { data->Utils.GetStarsFromLevel(3, "Common"); }),
            "Common cards have no stars at level 3: expected 1 to 2");
}

TEST(Database, SettingsHaveDefaults) {
  // Settings are mostly written as text and converted to the type of the member. "12,5" isn't a
  // number, so AuraTickMs keeps its default. Spaces and an exponent are accepted, as in " 7e0 ".
  auto data = MakeWorld(
      R"({"Globals":{"UseGen2AI":"2","SpellDamageOnPlayers":"1.7","HasteFactor":" 7e0 ","MinionMaxLevelEpic":20,
                            "AuraTickMs":"12,5","ArenaLockedLevelOrMission":"5","FreeSCBundleId":"coins"}})");
  const Globals& settings = data->Globals;
  EXPECT_EQ(settings.EnergyMax, 12);
  // The default, because the string "123" in the world document is read as a number.
  EXPECT_EQ(settings.FreeChestId, "FreeChestBronze");
  // The member has another name than its setting, which is "FreeSCBundleId".
  EXPECT_EQ(settings.FreeCoinsId, "coins");
  EXPECT_EQ(settings.AuraTickMs, 1000);
  EXPECT_EQ(settings.HasteFactor, 7);
  // A flag isn't true for every number other than zero: "2" gives false, while "1.7" gives true.
  EXPECT_FALSE(settings.UseGen2AI);
  EXPECT_TRUE(settings.SpellDamageOnPlayers);
  EXPECT_TRUE(settings.PerfectTargetting);
  EXPECT_EQ(settings.GetMaxUnitLevel("Epic"), 20);
  EXPECT_EQ(settings.GetMaxUnitLevel("Rare"), 25);
  EXPECT_EQ(settings.MaxSummonerLevel(), 3);
  // This setting is checked when it is read. A database without it can still be loaded.
  EXPECT_THROW(settings.SCCostForPvpRefresh(), Error);
  // The same kind of setting holds either a level or missions: "5" is read as a level, and the
  // other one has a mission id.
  EXPECT_EQ(settings.ArenaLockedLevelOrMission.Level, 5);
  EXPECT_EQ(settings.ClanLockedLevelOrMission.Missions, std::vector<std::string>{"l01_t01_pve01"});
}

TEST(Database, ScalesCardsByLevelAndPerks) {
  auto data = MakeWorld(R"({"Minions":{"spell":{"Id":"spell","Type":"Spell","Rarity":"Common","Speciality":"fire"},
                                       "idle":{"Id":"idle","Type":"Wall","Rarity":"Common","Health":1,"AttackSpeed":1},
                                       "stone":{"Id":"stone","Type":"Wall","Rarity":"Common","Health":1}},
                            "Spells":{"fire":{"Value":0.1,"Area":3,"AreaCoef":0.5}},
                            "Globals":{"MinionMaxLevelCommon":2}})");
  const DBUtils& utils = data->Utils;
  const UnitDefinition& unit = data->Units["u1"];
  EXPECT_EQ(utils.GetUnlockedPerkIds(unit, 1), (std::vector<std::string>{"Cleave", "Brutalo"}));
  EXPECT_EQ(utils.ScaleAttack(unit, 1), 3);
  EXPECT_EQ(utils.ScaleAttack(unit, 2), 9);
  // 7.5 plus 40 %. Halves are rounded to even.
  EXPECT_EQ(utils.ScaleAttack(unit, 2, std::vector<std::string>{"Brutalo"}), 10);
  EXPECT_EQ(utils.ScaleHealth(unit, 1), 49);
  EXPECT_EQ(utils.ScaleHealth(unit, 2), 99);
  // Unlike attack and health, the cost falls with the level.
  EXPECT_EQ(utils.ScaleCost(unit, 1), 10);
  EXPECT_EQ(utils.ScaleCost(unit, 2), 9);
  EXPECT_EQ(utils.CalculateUnitPower("u1", 1), 119);
  EXPECT_EQ(utils.CalculateUnitPower("u1", 2), 142);
  EXPECT_EQ(utils.CalculateUnitPower("spell", 1), 30);
  EXPECT_GT(utils.CalculateUnitPower("idle", 1), 0);    // It does no damage, but it has health.
  EXPECT_EQ(utils.CalculateUnitPower("stone", 1), 30);  // A unit that never attacks counts like a spell.

  // A spell with a value as low as 0.1 still does 1 damage.
  EXPECT_EQ(utils.ScaleSkillAttack(data->Units["spell"], 1), 1);
  EXPECT_EQ(utils.ScaleSkillAttack(0, 10, "Common"), 20);
  EXPECT_EQ(utils.ScaleSkillAttack(9, 10, "Common"), 60);
  EXPECT_EQ(utils.GetSpellAreaOfEffect(data->Units["spell"], 3), 4);
  EXPECT_EQ(utils.ScaleCharacterAttack(9), 6);
  EXPECT_EQ(utils.GetLevelFromStars(2, "Common"), 2);
  // No level of this rarity has five stars, and 0 reports that.
  EXPECT_EQ(utils.GetLevelFromStars(5, "Common"), 0);
  // A fifth of the two levels would be 0.4, but the result is level 1.
  EXPECT_EQ(utils.GetLevelFromRatio("Common", 0.2f), 1);
  // Takes 20 % off the price of 100. The discount for the other currency has no influence on it.
  EXPECT_EQ(utils.GetStoreItemCost({.SC = 100, .HCDiscount = 5, .SCDiscount = 20}).Soft, 80);
}

TEST(Database, NumbersAndOrdersMissions) {
  auto data = MakeWorld(R"({"Missions":{"m":{"League":1,"Region":2,"Order":3},"t":{"League":0,"Order":7}}})");
  const DBUtils& utils = data->Utils;
  EXPECT_EQ(utils.GetMissionNumber("m"), 13);
  EXPECT_EQ(utils.GetMissionNumber("l02_t01_pve01"), 31);
  // League 0 gives the number 0, whereas -1 means that there is no such mission.
  EXPECT_EQ(utils.GetMissionNumber("t"), 0);
  EXPECT_EQ(utils.GetMissionNumber("none"), -1);
  EXPECT_TRUE(utils.IsMissionAfter("l02_t01_pve01", "m"));
  // The comparison is strict, so a mission doesn't come after itself.
  EXPECT_FALSE(utils.IsMissionAfter("m", "m"));
}

TEST(Database, ComputesChestHints) {
  auto data = MakeWorld(R"({"ItemListDefs":{"epic":{"RarityHint":"Epic"},"rare":{"RarityHint":"Rare"}},
      "ChestContent":{"gold":[{"ItemList":"epic","MinAmount":2,"IncludeChance":1},{"ItemList":"epic","MinAmount":1,"IncludeChance":0.5},
                              {"ItemList":"rare","MinAmount":9,"IncludeChance":0.5},{"ItemList":"gone","MinAmount":9}]}})");
  auto hints = data->Utils.GetChestHints("gold");
  // Only the entry with a chance of 1 is guaranteed, so its 2 cards count and the single one with
  // a chance of 0.5 doesn't. As epic cards are certain, they aren't marked as a mere chance
  // either.
  EXPECT_EQ(hints["Epic"].Guaranteed, 2);
  EXPECT_FALSE(hints["Epic"].Chance);
  // The 9 rare cards are included in half of the cases, so none is guaranteed. The entry for
  // "gone" refers to a list without a definition and adds nothing.
  EXPECT_EQ(hints["Rare"].Guaranteed, 0);
  EXPECT_TRUE(hints["Rare"].Chance);
  EXPECT_FALSE(hints["Common"].Chance);
}

TEST(Database, MergesBattleRulesOverDefaults) {
  auto data = MakeWorld(
      R"({"CustomSettings":{"Pve":{"RangedDamage":{"Coef":2},"TimePhases":{"Enabled":true}},"Map":{"RangedDamage":{"Coef":3}},
                                              "l01_t01_pve01":{"RangedDamage":{"Coef":4}},"e1":{"RangedDamage":{"Coef":5}}}})");
  auto damage = [&](const char* event, const char* arena, const char* mode, const char* mission) {
    // Rules are merged member by member. The changes above don't touch these two values, so they
    // keep their defaults whichever rules are selected.
    CustomSettings rules = data->Utils.SelectBattleSettings(event, arena, mode, mission);
    EXPECT_EQ(rules.MeleeDamage->Coef, 1.5f);
    EXPECT_EQ(rules.SummonerDefense->HealthMultiplier, 1);
    return rules.RangedDamage->Coef;
  };
  // There are no rules for "Sync", so the default of 1 remains. "Pvp" has none of its own either,
  // but it uses those of "Pve".
  EXPECT_EQ(damage("", "", "Sync", ""), 1);
  EXPECT_EQ(damage("", "", "Pve", ""), 2);
  EXPECT_EQ(damage("", "", "Pvp", ""), 2);
  // The arena takes precedence over the mode, and so does a mission. The event at the end wins
  // over arena and mode together.
  EXPECT_EQ(damage("", "Map", "Pve", ""), 3);
  EXPECT_EQ(damage("", "", "Pve", "l01_t01_pve01"), 4);
  EXPECT_EQ(damage("e1", "Map", "Pve", ""), 5);
}

TEST(Database, SortsMissionsInMapOrder) {
  Data data;
  auto add = [&](const char* id, int league, int tier, int order) {
    Mission& mission = data.Missions.GetOrAdd(id);
    mission.Id = id, mission.League = league, mission.Tier = tier, mission.Order = order;
  };
  // Added in reverse, so that the right order can't come from the insertion. League decides first,
  // then tier, then order.
  add("last", 2, 1, 1), add("third", 1, 2, 1), add("second", 1, 1, 2), add("first", 1, 1, 1);
  auto order = [&](int league) {
    std::string ids;
    for (const Mission* mission : DBUtils(data).GetSortedMissions(league)) ids += mission->Id + " ";
    return ids;
  };
  // -1 selects the missions of all leagues.
  EXPECT_EQ(order(-1), "first second third last ");
  EXPECT_EQ(order(2), "last ");
}

TEST(Database, EditsAndSavesAiBehaviours) {
  AI::ScriptedAIDb behaviours{.IDCounter = 12};
  // The id is made of "ai" and the counter, which starts at 12 here.
  std::string id = behaviours.CreateNew();
  EXPECT_EQ(id, "ai12");
  // This refers into the entry under its old id, so it is used only before the entry is renamed.
  AI::AIState& state = behaviours.Definitions.GetOrAdd(id).States[1];
  state.Transitions = {{.NextState = 4}, {.NextState = 4, .NextRandomState = {4, 5}}};
  // Replaces references to state 4 by -1, in the single target as well as in the random ones. The
  // 5 stays, and no transition is removed.
  state.ResetTransitionsToState(4);
  EXPECT_EQ(state.Transitions[0].NextState, -1);
  EXPECT_EQ(state.Transitions[1].NextRandomState, (std::vector<int>{-1, 5}));
  behaviours.Rename(id, "wolf");
  // Reads the saved text back, which shows that the new name, the number of the state and its two
  // transitions survive.
  auto again = ReadRecord<AI::ScriptedAIDb>(Json::Parse(behaviours.Save()));
  EXPECT_EQ(again.Version, 2);
  EXPECT_EQ(again.Definitions["wolf"].States.at(1).Transitions.size(), 2u);
}
