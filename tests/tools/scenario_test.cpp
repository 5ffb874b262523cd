/*
 * Plays small JSON scenarios with the test manager and checks the order, results and errors that
 * it reports; the last test covers cheat codes tapped into the screen corners. The fixture
 * registers two extra commands and collects everything sent to the report channels. A test adds
 * scenarios, plays them for some frames and then takes the collected text.
 */
#include "tools/test_scenario.h"

#include "../engine/core/world_test.h"
#include "../folder.h"
#include "base/files.h"
#include "engine/canvas/canvas.h"
#include "engine/core/input.h"
#include "tools/cheat_engine.h"
#include "tools/register.h"
#include "tools/test_state.h"

using namespace App;

namespace {

// Triggers a transition that this command doesn't support, which results in an exception.
struct SaysTrue : Ts::Command {
  void Perform() override { TriggerTransition("true"); }
};
// The second save uses a key that is already taken. Release frees the key, because the stored data
// is shared and would remain for later commands.
struct SavesTwice : Ts::Command {
  void Perform() override {
    SaveData("battleMissionId", std::string("m"));
    SaveData("battleMissionId", std::string("m"));
  }
  void Release() override { Ts::TransitionData::RemoveData("battleMissionId"); }
};

struct ScenarioTest : WorldTest {
  ScenarioTest() {
    RegisterScenarios(world);
    world.Classes.Add<SaysTrue>("Ts.SaysTrue");
    world.Classes.Add<SavesTwice>("Ts.SavesTwice");
    manager = TestManager::GetOrCreate(world);
    // The event is static and the handler uses this fixture, so the destructor has to remove it.
    hearing = TestManager::Reported.Add(
        [this](const std::string& channel, const std::string& text) { reports += channel + ": " + text + "\n"; });
  }
  ~ScenarioTest() override { TestManager::Reported.Remove(hearing); }

  // The text in "more" is pasted between two JSON fields, so it has to end with a comma, as in
  // "Loops": 3, for example.
  void Add(const std::string& name, const std::string& steps, const std::string& more = "") {
    manager->Add(Json::Parse("{\"Name\": \"" + name + "\", " + more + " \"Steps\": {" + steps + "}}"));
  }
  // Takes the reports out, so the next call returns only what has been added since.
  std::string Play() {
    manager->EnableTests(true);
    Frames(30);
    return std::exchange(reports, {});
  }

  Ref<TestManager> manager;
  std::string reports;
  Subscription hearing;
};

// The step leads back to itself, so a scenario can go through it several times, such as the three
// loops of B below.
const std::string counts = R"("a": {"Do": "IncrementLoop", "On": {"finish": "a"}})";

}  // namespace

TEST_F(ScenarioTest, RunInOrder) {
  Add("A", counts);
  Add("B", counts, "\"Loops\": 3,");
  Add("C", counts);
  Add("Endless", counts, "\"Type\": \"FinishCommand\",");
  manager->Scenarios[0].Enabled = false;
  manager->Scenarios[3].Enabled = false;
  std::string report = Play();
  EXPECT_TRUE(
      report.starts_with("automatic_tests: Test scenario B FINISHED\nautomatic_tests: Test scenario C "
                         "FINISHED\nautomatic_tests: All test scenarios on device "))
      << report;
  manager->Scenarios[3].Enabled = true;
  manager->Scenarios[2].Enabled = false;  // This scenario ran last.
  // Only the endless scenario is left, and it doesn't finish within these frames, so there is
  // nothing to report.
  EXPECT_EQ(Play(), "");
  EXPECT_EQ(manager->Describe(), "Endless: 100%, ");
  Engine::Time.Scale = 2;
  // The tests are running, so this stops them. It also has to bring the time scale back from 2 to
  // 1.
  manager->ToggleTests();
  EXPECT_EQ(Engine::Time.Scale, 1);
  EXPECT_FALSE(manager->Scenarios[3].Scenario->IsEnabledInScene());
}

// The results of finished scenarios have already been reported when another file is started.
TEST_F(ScenarioTest, FinishedScenariosDontRunAgain) {
  Folder folder;
  auto runScenario = [&](const std::string& name) {
    std::string file = folder.Path / (name + ".json");
    IOUtils::Save("{\"Name\": \"" + name + "\", \"Steps\": {" + counts + "}}", file);
    RunScenarios({file});
    Frames(30);
    return std::exchange(reports, {});
  };
  EXPECT_TRUE(runScenario("A").starts_with("automatic_tests: Test scenario A FINISHED"));
  std::string report = runScenario("B");
  // A comes before B in the list, so its result would stand first if it ran again.
  EXPECT_TRUE(report.starts_with("automatic_tests: Test scenario B FINISHED")) << report;
}

TEST_F(ScenarioTest, FollowConditionResults) {
  // Closes the step "if" and adds the two steps it can lead to. A probability of 2 makes the
  // condition true every time, and Reverse turns that into false, so "count" follows and "Fail"
  // isn't reached. With IsAssert, the false result itself fails the scenario.
  const std::string ways =
      R"("On": {"true": "never", "false": "count"}}, "never": {"Do": "Fail"}, "count": {"Do": "IncrementLoop"})";
  Add("Reversed", R"("if": {"Do": "RandomCondition", "With": {"TrueProbability": 2, "Reverse": true}, )" + ways);
  Add("Asserted",
      R"("if": {"Do": "RandomCondition", "With": {"TrueProbability": 2, "Reverse": true, "IsAssert": true}, )" + ways);
  std::string report = Play();
  EXPECT_TRUE(report.starts_with(
      "automatic_tests: Test scenario Reversed FINISHED\n"
      "automatic_tests: Test scenario Asserted FAILED on RandomCondition: 2 :  with error: Failed on "
      "Assert condition\n"))
      << report;
}

TEST_F(ScenarioTest, ReportErrors) {
  // An unknown command, a transition to a step that doesn't exist and a scenario without steps are
  // all rejected when they are added, before anything is played.
  EXPECT_THROW(Add("Unknown", R"("a": {"Do": "Dance"})"), Error);
  EXPECT_THROW(Add("Lost", R"("a": {"Do": "Finish", "On": {"finish": "b"}})"), Error);
  EXPECT_THROW(Add("Empty", ""), Error);
  manager->Scenarios.clear();

  // The exception in "a" leads to "b", where the second save would cause another one.
  Add("Untrue", R"("a": {"Do": "SaysTrue", "On": {"internal_error": "b"}}, "b": {"Do": "SavesTwice"})");
  std::string report = Play();  // Only the first exception is reported.
  EXPECT_TRUE(
      report.starts_with("automatic_tests: Exception thrown, see #exceptions channel\n"
                         "exceptions: Exception occured Transition true from state App.Ts.SaysTrue is not supported"))
      << report;
  EXPECT_EQ(report.find("Could not save"), report.npos);
}

TEST_F(ScenarioTest, CornerTapsTriggerCheats) {
  Engine::Screen.Width = 1920;
  Engine::Screen.Height = 1080;
  using enum CheatEngine::Corner;
  // A corner ends before a tenth of the screen width: of 1920 pixels, 191 is inside and 192
  // outside. The y axis points up, so 100 is near the bottom.
  EXPECT_EQ(CheatEngine::PressedCorner({192, 1000}), Other);
  EXPECT_EQ(CheatEngine::PressedCorner({191, 100}), BottomLeft);

  Ref<Engine::Object> object = Engine::Object::New("CheatEngine");
  Ref<CheatEngine> cheats = object->Add<CheatEngine>();
  cheats->Cheats = {
      {.Name = "Hurry", .Presses = {TopLeft, TopRight, BottomRight}, .CheatEvent = {{.Call = "ToggleTesting"}}}};
  EXPECT_FALSE(object->IsActive());
  // The presses of a code have to follow each other directly; the tap elsewhere breaks it.
  EXPECT_FALSE(cheats->MatchingCode({TopLeft, Other, TopRight, BottomRight}));
  // Only the first position at which the code could begin is checked.
  EXPECT_FALSE(cheats->MatchingCode({TopLeft, TopLeft, TopRight, BottomRight}));
  EXPECT_TRUE(cheats->MatchingCode({Other, TopLeft, TopRight, BottomRight}));

  object->SetActive(true);
  cheats->Cheats[0].CheatEvent = {{.Call = "ToggleTesting"}, {.Call = "NoSuchCheat"}};
  int calls = 0;
  // The unknown second cheat leaves a message in the log, which shows that the code was accepted.
  Subscription logged =
      Engine::Logged.Add([&](const std::string& text, auto&, auto) { calls += text.find("NoSuchCheat") != text.npos; });
  auto tap = [&](Vector2 place) {
    Engine::Input.Press(0, place);
    Frames(1);
    Engine::Input.Release(0, place);
    Frames(1);
  };
  manager->Owner()->DestroyNow();  // Without a manager, there is nothing to toggle.
  // The third tap is one pixel outside the corner and interrupts the code.
  for (Vector2 place : {Vector2{100, 1000}, {1800, 1000}, {192, 1000}, {1800, 50}}) tap(place);
  EXPECT_EQ(calls, 0);
  // Without these taps, the earlier top left tap would be taken as the beginning of the code.
  for (int i = 0; i < 10; i++) tap({900, 500});  // Older taps are forgotten.
  for (Vector2 place : {Vector2{100, 1000}, {1800, 1000}, {1800, 50}}) tap(place);
  EXPECT_EQ(calls, 1);
  // The handler refers to a local variable, so it must not stay subscribed after the test.
  Engine::Logged.Remove(logged);
}
