/*
 * Checks the problems that CheckWorld finds in a game database. Tests merge a change into
 * world.json, write the result as text and pass it on, so the checker parses it like a real
 * document. The small world has problems of its own, which AddedProblems subtracts by a second run
 * without changes. The tests of texts pass tables of translations too, and pick out the lines they
 * are about.
 */
#include "data/world_check.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "world.h"

namespace {

using Lines = std::vector<std::string>;

// Merging leaves the other members in place, so a change names just what differs.
// {\"Minions\":{\"u1\":{\"Range\":\"far\"}}} keeps the rest of u1.
Lines Check(const char* changes, const App::Db::TextTables& tables = {}) {
  Json world = Json::Parse(FileText("world.json"));
  world.Merge(Json::Parse(changes));
  return App::Db::CheckWorld(world.Write(), tables);
}

// Returns the problems that `changes` causes. The small game database has some of its own.
Lines AddedProblems(const char* changes) {
  Lines before = Check("{}");
  Lines added = Check(changes);
  // Lines are compared as a whole. A problem that the small world already has in the same words is
  // therefore hidden, and one that the change solves isn't mentioned.
  std::erase_if(added, [&](const std::string& line) { return std::ranges::find(before, line) != before.end(); });
  return added;
}

}  // namespace

// Each change must cause exactly one line. That is why some bring more than the fault itself: the
// chests c1 and c2 also get a ChestContent, so that just their Hours stand out.
TEST(WorldCheck, NamesEachError) {
  // Pairs of a change and the line it causes. Some limits concern the step from one value to the
  // next: RareHP may double from 33 to 66, but not grow tenfold to 660. In the CoinShop, the coins
  // for one HC are compared: 200 / 20 = 10, then 1100 / 10 = 110. The levels 2 and 12 in the team
  // are 10 apart, where 3 are allowed.
  std::pair<const char*, const char*> faults[] = {
      {R"({"Minions":{"u1":{"Faction":"Elfs"}}})", "Minions.u1.Faction: there is no \"Elfs\" in Factions"},
      {R"({"Minions":{"u1":{"Colour":"red"}}})", "Minions.u1: unknown member \"Colour\""},
      {R"({"Minions":{"u1":{"Range":"far"}}})", "Minions.u1.Range: expected a number, found the text \"far\""},
      {R"({"Minions":{"u1":{"Id":"u2"}}})", "Minions.u1.Id: expected its own key, found \"u2\""},
      {R"({"Missions":{"l02_t01_pve01":{"UnlocksThrough":"x"}}})",
       "Missions.l02_t01_pve01.UnlocksThrough: there is no \"x\" in missions"},
      {R"({"PerkConstructs":{"p":{"Composition":[{"UnitId":"u9"}]}}})",
       "PerkConstructs.p.Composition.0.UnitId: there is no \"u9\" in Minions"},
      {R"({"Minions":{"u1":{}},"Quests":{"q1":{"RewardCard":"u1"}}})",
       "Quests.q1.RewardCard: there is no \"u1\" in cards for players"},
      {R"({"Quests":{"q1":{"QuestType":"Main"}}})", "Quests.q1.QuestType: there is no \"Main\" in types of quests"},
      {R"({"Quests":{"q1":{"Unlock":[{"Type":"mission","Value":"m9"}]}}})",
       "Quests.q1.Unlock: there is no \"m9\" in missions"},
      {R"({"Quests":{"q1":{"Tasks":[{"Type":"useSpell","Param":"Healing1"}]}}})",
       "Quests.q1.Tasks.0.Param: there is no \"Healing1\" in types of spells with a short name"},
      {R"({"Missions":{"l02_t01_pve02":{"Id":"l02_t01_pve02","League":2,"Region":1,"Order":2,"UnlocksThrough":"l01_t01_pve01"}}})",
       "Missions.l02_t01_pve02.UnlocksThrough: expected l02_t01_pve01, which comes before it on the map, found "
       "l01_t01_pve01"},
      {R"({"Globals":{"AITeamPowerStep":"0"}})", "Globals.AITeamPowerStep: expected more than 0, found 0"},
      {R"({"Globals":{"ArenaLockedLevelOrMission":"l02_t01_pve01"},"TutorialFlow":[{"Id":"LandingArena","Condition1":"l01_t01_pve01"}]})",
       "TutorialFlow.LandingArena.Condition1: the lesson starts after l01_t01_pve01, but l02_t01_pve01 unlocks what it "
       "explains"},
      {R"({"UserProgression":[{"XPNeeded":10},{"XPNeeded":0},{"XPNeeded":30}]})",
       "UserProgression.1.XPNeeded: expected more than 0, found 0"},
      {R"({"CumulativeCosts":{"Gift":[]}})", "CumulativeCosts.Gift: the list is empty"},
      {R"({"Ai":{"Definitions":{"ai1":{"BeginningState":1,"States":{"1":{"Transitions":[{"NextState":3}]}}}}}})",
       "Ai.Definitions.ai1.States.1.Transitions: there is no state 3"},
      {R"({"Minions":{"u1":{"ProjectileSpeed":5}}})",
       "Minions.u1.IsRanged: expected true, as it has a ProjectileSpeed"},
      {R"({"UnitStatsProgression":{"RareHP":[33,66,660]}})",
       "UnitStatsProgression.RareHP.2: 660 is too low or too high after 66"},
      {R"({"UnitStatsProgression":{"RareSC":[5,10,8,0]}})",
       "UnitStatsProgression.RareSC.2: 8 is too low or too high after 10"},
      {R"({"ChestDefs":{"c1":{"Hours":3},"c2":{"Hours":1}},"ChestContent":{"c1":[],"c2":[]}})",
       "ChestDefs.c2.Hours: 1 is too low or too high after 3"},
      {R"({"StoreItems":{"CoinShop":[{"Name":"pile","Amount":200,"HC":20},{"Name":"bag","Amount":1100,"HC":10}]}})",
       "StoreItems.CoinShop.bag: 110 is too low or too high after 10"},
      {R"({"LiveOpsEvents":{"e1":{"EventType":"Hunter","RewardTiers":[{"Points":90},{"Points":30}]}}})",
       "LiveOpsEvents.e1.RewardTiers.1.Points: 30 is too low or too high after 90"},
      {R"({"Minions":{"u1":{"AttackSpeed":0.1}},"TimingDb":{"AttackDurations":{"u1":0.4}}})",
       "Minions.u1.AttackSpeed: expected 0.4 or more, the duration of the attack, found 0.1"},
      {R"({"Ai":{"Definitions":{"ai1":{"EnemyTeam":{"Units":[{"UnitId":"u1","Level":2},{"UnitId":"u1","Level":12}]}}}}})",
       "Ai.Definitions.ai1.EnemyTeam: expected levels that are 3 apart at most, found 2 for u1, 12 for u1"},
  };
  for (auto [changes, line] : faults) EXPECT_EQ(AddedProblems(changes), Lines{line});
  Lines lines = Check("{}");
  // The small world itself lacks this member, so AddedProblems would filter the line out. It is
  // looked up in the full list instead.
  EXPECT_NE(std::ranges::find(lines, "Globals: the game needs \"PVPExchanceOpponentSCCost\""), lines.end());
  // Text that can't be parsed gives a single line and no exception, as there is no database to
  // check any further.
  EXPECT_EQ(App::Db::CheckWorld("{").size(), 1u);
}

// A villain who neither plays a card at once nor has a short enough interval would stand idle. The
// cases vary one of the two conditions at a time, and the last one breaks both in a battle that is
// exempt.
TEST(WorldCheck, ReportsVillainsWhoStopPlaying) {
  auto check = [](const std::string& mission, const std::string& state) {
    // `state` is inserted between the braces of state 0, so it must consist of members without
    // braces of their own. The villain has two units, and the lists in `state` have an entry for
    // each.
    std::string changes = R"({"Ai":{"Missions":{")" + mission + R"(":{"PatternId":"ai1"}},"Definitions":{"ai1":{
        "EnemyTeam":{"Units":[{"UnitId":"u1","Level":1},{"UnitId":"u1","Level":1}]},"States":{"0":{)" +
                          state + "}}}}}}";
    return AddedProblems(changes.c_str());
  };
  const Lines noCardAtOnce{
      "Ai.Definitions.ai1.States.0.ImmediateSpawns: expected true for a card, which the villain plays at once"};
  const Lines noShortInterval{
      "Ai.Definitions.ai1.States.0.FixedSpawnRate: expected an interval above 0 and at most 8.5 s for a card"};
  const std::string map = "l02_t01_pve01", firstBattle = "l00_t00_tut1001";
  // One good card is enough for each condition. The second is played at once, and the interval of
  // the first is exactly at the limit of 8.5, which is still allowed. The 20 of the other card
  // does no harm.
  EXPECT_EQ(check(map, R"("ImmediateSpawns":[false,true],"FixedSpawnRate":[8.5,20])"), Lines());
  EXPECT_EQ(check(map, R"("ImmediateSpawns":[false,false],"FixedSpawnRate":[8.5,20])"), noCardAtOnce);
  // Neither interval counts: 0 isn't above 0, and 8.6 is over the limit of 8.5.
  EXPECT_EQ(check(map, R"("ImmediateSpawns":[false,true],"FixedSpawnRate":[0,8.6])"), noShortInterval);
  // The first battle gets the faults of both lines above, and neither is reported.
  EXPECT_EQ(check(firstBattle, R"("ImmediateSpawns":[false,false],"FixedSpawnRate":[0,20])"), Lines());
}

TEST(WorldCheck, ChecksTextsOfAllLanguages) {
  // English is what the others are compared with. STR_SLOW has its placeholders in another order
  // in German, which is no problem, while STR_FAST has lost its placeholder there.
  Lines lines = Check(
      R"({"Minions":{"u1":{"Name":"STR_U1"}},"SpeedTexts":{"Attack":[{"Text":"STR_SLOW"},{"Text":"STR_FAST"}]}})",
      {{"English", {{"STR_U1", "One"}, {"STR_SLOW", "{*a*} or {*b*}"}, {"STR_FAST", "Fast {*a*}"}, {"STR_U2", "Two"}}},
       {"German", {{"STR_U1", "Eins"}, {"STR_SLOW", "{*b*} oder {*a*}"}, {"STR_FAST", "Schnell"}}},
       {"Polish", {{"STR_FAST", "Szybko"}}}});  // This translation has just been started.
  // Keeps the lines that name one of the two translations. What the small world reports otherwise
  // would differ with its content.
  std::erase_if(lines, [](const std::string& line) {
    return line.find("German") == line.npos && line.find("Polish") == line.npos;
  });
  // Polish has one text of four, yet the missing ones aren't listed. Its placeholders are checked
  // all the same.
  EXPECT_EQ(lines, (Lines{"Minions.u1.Name: the text STR_U2 is missing in German",
                          "German: the placeholders in STR_FAST differ from those in English",
                          "German: the text STR_U2 is missing, English has it",
                          "Polish: the placeholders in STR_FAST differ from those in English"}));
}

// Numbers in the text of a quest must match the Count of a task, whether they are written as
// digits or as words.
TEST(WorldCheck, ComparesQuestTextWithTaskCount) {
  const char* quest = R"({"Quests":{"q1":{"QuestDescID":"STR_Q","Tasks":[{"Type":"wonMissionPVE","Count":3}]}}})";
  auto findWrongNumbers = [&](const char* english, const char* german) {
    Lines lines = Check(quest, {{"English", {{"STR_Q", english}}}, {"German", {{"STR_Q", german}}}});
    // The wording of this check contains \"says\", which separates its lines from all others that
    // the small world and the tables cause.
    std::erase_if(lines, [](const std::string& line) { return line.find("says") == line.npos; });
    return lines;
  };
  EXPECT_EQ(findWrongNumbers("Win three battles.", "Gewinne 3 Kämpfe."), Lines());
  // \"fünf\" is read as 5, but the task has a Count of 3. The line names the language, as the
  // English text is right.
  EXPECT_EQ(findWrongNumbers("Win three battles.", "Gewinne fünf Kämpfe."),
            Lines{"Quests.q1: STR_Q in German says 5, which no task asks for"});
}
