/*
 * Checks how perks written as JSON are compiled when a battle starts. Compile gives the perk to a
 * card, starts the battle and returns what was printed, so the tests can tell three results apart:
 * a valid perk prints nothing, an unsupported one is reported and skipped, and an invalid one is
 * reported and stops the setup with an error.
 */
#include <filesystem>
#include <fstream>
#include <sstream>

#include "battle/skills/recipes.h"
#include "fight.h"

namespace App::Battle {
namespace {

struct PerkCompiler : Fight {
  // Sets up a battle with this perk. Returns the printed output, followed by the error message if the setup fails.
  std::string Compile(const char* perk) {
    Card(Left, {perk});
    // Both ways out have to fetch the output, because that ends the capture, and GoogleTest allows
    // only one at a time.
    testing::internal::CaptureStdout();
    try {
      Start();
    } catch (const Error& error) {
      return testing::internal::GetCapturedStdout() + error.what();
    }
    return testing::internal::GetCapturedStdout();
  }
  // Reads the compiled skills of the card that Compile added, so the setup must have succeeded.
  int Slots() { return battle->Config.Player.Team[0]->Skills.RequiredSkillSpace; }
  size_t Triggers(Skills::SkillEvents event) { return battle->Config.Player.Team[0]->Skills.At(event).size(); }
};

}  // namespace

TEST_F(PerkCompiler, SkipsUnknownPerks) {
  const char* perk = R"({"Composition": [
    {"Event": "OnAttacking", "Type": "Interrupt"},
    {"Event": "OnAttacking", "Type": "Dance"},
    {"Event": "OnAttacking", "Type": "ChargeMove", "MinDistance": 1}]})";
  EXPECT_EQ(Compile(perk), "!!! Unsupported perk:{\"Event\":\"OnAttacking\",\"Type\":\"Dance\"}\n");
  // Two of the three entries are kept, and together they need one slot. The battle then runs for a
  // while to show that the rest works without the skipped entry.
  EXPECT_EQ(Slots(), 1);
  EXPECT_EQ(Triggers(Skills::SkillEvents::OnAttacking), 2u);
  RunUntil(1000);
}

TEST_F(PerkCompiler, InvalidPerkStopsCompilation) {
  EXPECT_EQ(Compile(R"({"Event": "OnHitting", "Type": "ChanceAoEDamage", "Chance": 1})"),
            "!!! Error during parsing perk:{\"Event\":\"OnHitting\",\"Type\":\"ChanceAoEDamage\",\"Chance\":1}\n"
            "unit1A.Range: expected a number, found nothing");
}

TEST(PerkCompilerTable, DistinguishesUnsupportedFromInvalidPerks) {
  // The expected text only has to occur somewhere in the output. An empty one means that nothing
  // may be printed.
  struct Case {
    const char* perk;
    const char* expected;
  };
  // Some cases differ only in small things. The wrong Counter is an error in a single perk but is
  // accepted inside a Composition, and an event can also be given as a number in a string.
  for (auto [perk, expected] : {
           Case{
               R"({"Event": "OnHitting", "Type": "AoEStatusAttack", "Status": "Slow", "BonusRange": 1, "Duration": 1})",
               "Unsupported"},
           Case{R"({"Event": "OnHitting", "Type": "FactionKiller", "Faction": "Cats", "Bonus": 2})", "Unsupported"},
           Case{R"({"Event": "OnMinionCreating", "Type": "PulsingAura", "Aura": "Fire"})", "Unsupported"},
           Case{R"({"Event": "OnMinionThinking", "Type": "TimedSelfTrigger", "Filter": "Cats"})", "Unsupported"},
           Case{R"({"Event": "onHitting", "Type": "Dance"})", "parsing"},  // The event is read before the type.
           Case{R"({"Type": "Interrupt"})", "parsing"},
           Case{R"({"Event": "OnHitting", "Type": "StatusAttack", "Status": "slow", "Duration": 1})", "parsing"},
           Case{R"({"Event": "OnHitting", "Type": "TimedSelfTrigger", "Filter": "UnitHealth"})", "parsing"},
           Case{R"({"Event": "OnHitting", "Type": "Interrupt", "Counter": "often"})", "parsing"},
           Case{R"({"Composition": [{"Event": "OnHitting", "Type": "Interrupt", "Counter": "often"}]})", ""},
           Case{R"({"Composition": ["Interrupt"]})", "expected objects"},
           Case{R"({"Event": "7", "Type": "FactionKiller", "Faction": "DWARVES", "Bonus": 2})", ""},
           Case{R"({"Event": "OnHitting", "Type": "TimedSelfTrigger", "Filter": "NoEnemyInRange 75%"})", ""},
       }) {
    // Each case needs a new battle, so the fixture is created by hand. It's abstract without
    // TestBody. GoogleTest doesn't call SetUp or TearDown for such an object, only the constructor
    // and destructor run.
    struct Once : PerkCompiler {
      void TestBody() override {}
    } battle;
    std::string output = battle.Compile(perk);
    if (*expected) EXPECT_NE(output.find(expected), output.npos) << perk << " gave " << output;
    else EXPECT_EQ(output, "") << perk;
  }
}

}  // namespace App::Battle
