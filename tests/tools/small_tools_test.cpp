/*
 * Tests several small developer tools that need little setup: access to fields by name, the unit
 * load test, scenario reports, the unit sound tester, the test advertisement window and the
 * startup time measurement. Each test uses the UI fixture and adds just the objects and
 * registrations that its tool needs.
 */
#include "../ui_common/ui_common_test.h"
#include "engine/canvas/image.h"
#include "framework/service_locator.h"
#include "res/localizator.h"
#include "res/sound_manager.h"
#include "tools/load_testers.h"
#include "tools/reflection.h"
#include "tools/register.h"
#include "tools/test_lab.h"
#include "tools/test_scenario.h"
#include "tools/test_video.h"
#include "tools/visual_sound_tester.h"
#include "ui_common/ui_message_box.h"

using namespace App;

TEST_F(UiCommonTest, ReflectionAccessesFieldsByName) {
  Ref<Engine::Image> image = Make<Engine::Image>(R"({"Image": {"Fill": 0.25}})");
  EXPECT_EQ(Lib::Reflection::GetValue<float>(*image, "Fill"), 0.25f);
  Lib::Reflection::SetValue(*image, "Fill", 0.5f);
  EXPECT_EQ(image->Fill(), 0.5f);
  // The type has to match exactly: the integer 1 isn't converted for a float field.
  EXPECT_THROW(Lib::Reflection::SetValue(*image, "Fill", 1), Error);
  EXPECT_THROW(Lib::Reflection::GetValue<float>(*image, "Weight"), Error);
}

TEST_F(UiCommonTest, UnitsAreLoadedInTurn) {
  for (const char* unit : {"Peasant1", "Assassin1", "Archer1"})
    world.Assets.AddText(std::string("Prefabs/Battle/Units/Prototypes/") + unit + ".json", "{}");
  auto load = [] { return bool(LoadTest::LoadUnits()); };
  EXPECT_TRUE(load());
  // The index is kept in the settings, so each load can continue after the previous one.
  EXPECT_EQ(settings.GetInt("unitIndex"), 1);
  for (int i = 0; i < 5; i++) load();
  EXPECT_TRUE(load());
  // A stored index can lie outside the list of units. Whether it is too small or too large, the
  // next load has to leave 0 instead of failing.
  for (int odd : {-1, 77}) {
    settings.Save("unitIndex", odd);
    load();
    EXPECT_EQ(settings.GetInt("unitIndex"), 0);
  }
}

// The reports are in English, but the player's choice of language is kept.
TEST_F(UiCommonTest, ScenarioKeepsChosenLanguage) {
  RegisterScenarios(world);
  ServerController server;
  Localizator localizator(server, http, settings, texts);
  ui->Context.Localizator = &localizator;
  texts.Init("German", "English", {});
  settings.Save("Locale", "English");
  texts.Load("English");
  Ui::UiMessageBox::OpenMessage("", texts.GetText("STR_LOCKED"));
  Wait(0.5);
  Ref<TestManager> manager = TestManager::GetOrCreate(world);
  manager->Add(Json::Parse(R"({"Name": "Short", "Steps": {"a": {"Do": "IncrementLoop"}}})"));
  manager->EnableTests(true);
  Wait(0.5);
  // An open message box gets into the report with its title and text. The title is empty here, so
  // a line break comes first.
  EXPECT_NE(TakeLog().find("automatic_tests: \nStill locked"), std::string::npos);
  EXPECT_EQ(texts.GetText("STR_LOCKED"), "Still locked");
}

TEST_F(UiCommonTest, UnitSoundsCanBeTestedOutsideBattles) {
  Ref<Lib::Snd::SoundManager> sounds = Lib::Snd::SoundManager::CreateInstance();
  sounds->Init("");
  std::unique_ptr<Engine::AudioClip> clip = Engine::AudioClip::Make("Clang", std::vector<float>(4410, 0.5f));
  auto body = [] { return Engine::Object::New("Body")->Add<Vis::Visual>(); };
  // Mixes as much sound as the clip lasts, which also plays the clip to its end. That way, one
  // check doesn't hear the sound of an earlier one. The samples of the clip are 0.5, well above
  // the limit of 0.1.
  auto isAudible = [] {
    std::vector<float> sound(2 * 4410);  // The length of the clip, in stereo.
    Engine::Speakers.Mix(sound);
    return std::ranges::max(sound) > 0.1f;
  };
  Ref<Vis::Visual> first = body(), second = body();
  auto tester = Engine::Object::New("Tester")->Add<Tests::TestScripts::VisualSoundTester>();
  tester->attackAudioClip = clip.get();
  tester->SetVisualModel(first);
  // The tester has a clip for attacks only, so an impact stays silent.
  first->ImpactSignal();
  EXPECT_FALSE(isAudible());
  first->AttackSignal();
  EXPECT_TRUE(isAudible());
  // The tester has to let go of the first model here, or its attacks would still be heard.
  tester->SetVisualModel(second);
  first->AttackSignal();
  EXPECT_FALSE(isAudible());
  second->AttackSignal();
  EXPECT_TRUE(isAudible());
}

TEST_F(UiCommonTest, TestAdWindowCanBeClosed) {
  RegisterTools(world);
  int closed = 0;
  ui->WindowManager.OpenWindow("TestVideoAdWindow", Ui::TestVideoController::TestParam{[&] { closed++; }});
  Frames(2);
  Click("BtnBack");
  Frames(2);
  EXPECT_EQ(closed, 1);
  EXPECT_FALSE(ui->WindowManager.IsOpen("TestVideoAdWindow"));
  // Without a parameter there is no callback to call, and the window still has to close.
  ui->WindowManager.OpenWindow("TestVideoAdWindow");
  Frames(2);
  Click("BtnBack");
  Frames(2);
  EXPECT_FALSE(ui->WindowManager.IsOpen("TestVideoAdWindow"));
}

namespace {

// Stands in for the device lab: a positive scenario number means that a test is running, and
// everything logged is collected in one string, which also shows the order of the calls.
struct FakeTestLab final : Kelvar::AServiceManager<ITestLabManager> {
  bool IsTesting() const override { return number > 0; }
  int ScenarioNumber() const override { return number; }
  void LogToResults(const std::string& line) override { results += line; }
  void NotifyHarnessTestIsComplete() override { results += "complete"; }
  int number = 0;
  std::string results;
};

}  // namespace

TEST_F(UiCommonTest, TestLabReceivesStartupTime) {
  Ref<TestLab> test = Engine::Object::New("Scenario")->Add<TestLab>();
  // There is neither a game nor a lab yet, and the call has to do nothing.
  test->ScenarioFinished();
  Engine::Object::New("Game")->Add<Kelvar::AGame>();
  Ref<FakeTestLab> lab = Engine::Object::New("Lab")->Add<FakeTestLab>();
  // The lab exists now, but its number 0 means that no test is running.
  test->ScenarioFinished();
  EXPECT_EQ(lab->results, "");
  lab->number = 2;
  // The startup measurement is scenario 1; other numbers, such as 2, are refused.
  EXPECT_THROW(test->ScenarioFinished(), Error);
  lab->number = 1;
  test->ScenarioFinished();
  // The result has to be logged before the lab is told that the test is complete.
  EXPECT_TRUE(lab->results.starts_with("Boot finished: ") && lab->results.ends_with("\ncomplete")) << lab->results;
}
