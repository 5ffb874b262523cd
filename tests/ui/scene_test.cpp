/*
 * Loads scenes through the UI manager and checks the order of events, callbacks and windows around
 * each change. The fixture replaces the UI template of each configured scene with a stub whose
 * controller records its parameter and notes when it is left. Tests start a load, run enough
 * frames for it to end, and then compare the trace of UI events, the notes and the log. Callbacks
 * that append to the same trace show where they fall between the events.
 */
#include <gtest/gtest.h>

#include "ui_test.h"

namespace {

using namespace Lib::Ui;

// It is global because the controllers are created from templates and the tests have no hand in
// that. It keeps its value until the next Init.
std::string initParameter;  // The parameter of the scene's UI.

class TestSceneController final : public UiSceneController {
public:
  void Init() override { initParameter = "nothing"; }
  // Expects a std::string, as any other type makes any_cast throw. The text "broken" is recorded
  // first and then raises the error that stands for a scene UI that can't start.
  void Init(const std::any& param) override {
    initParameter = std::any_cast<std::string>(param);
    if (initParameter == "broken") throw Error("that's no battle");
  }
  void LeaveScene() override { UiTest::Note("left"); }
};

struct SceneTest : UiTest {
  // The class and the stub templates have to be in place before Start hands over the
  // configuration. States with an empty SceneUi have no template to replace.
  SceneTest() {
    world.Classes.Add<TestSceneController>();
    UiConfig config = App::Ui::KvUiConfig::Create();
    for (const SceneState& scene : config.StateMachinesBehavs) {
      std::string path = "Prefabs/Ui/UiScene/" + scene.SceneUi;
      if (!scene.SceneUi.empty())
        world.Assets.AddText(path + ".json", R"({"TestSceneController": {}, "UiSceneView": {}, "Rectangle": {}})");
    }
    Start(std::move(config));
  }
};

}  // namespace

TEST_F(SceneTest, ReportsStepsOfSceneChange) {
  ui->LoadScene("MapScene");
  Frames(10);
  EXPECT_EQ(TakeTrace(), "SceneLoaded MapScene\nUiSceneLoaded MapScene\n");
  EXPECT_EQ(ui->CurrentSceneState->StateName, "MapScene");

  bool isFinished = false, isIgnored = true;
  ui->OnTransitionInFinished.Add([&] { trace += "covered\n"; });
  ui->OnTransitionOutFinished.Add([&] { trace += "uncovered\n"; });
  // CurrentScene still names the old scene here, hence "leaving MapScene" in the trace.
  ui->OnPreloadScene.Add([&] { trace += "leaving " + ui->CurrentScene() + "\n"; });
  ui->LoadScene("Game", {.Data = std::string("battle 7"),
                         .OnFinished = [&] { isFinished = true; },
                         .UsedTransition = {{"FadeInFadeOut"}}});
  // This request comes while the first change is under way and is dropped, so its callback never
  // runs and isIgnored stays true.
  ui->LoadScene("Intro", {.OnFinished = [&] { isIgnored = false; }});
  EXPECT_FALSE(Engine::EventSystem::Current());  // Touch input is blocked now.
  Wait(2);
  EXPECT_EQ(TakeTrace(),
            "covered\nleaving MapScene\nSceneLoaded Loading\nUiSceneLoaded Loading\nSceneLoaded Game\nUiSceneLoaded "
            "Game\nuncovered\n");
  EXPECT_EQ(Notes(), "left left");  // The map's UI and that of the loading scene.
  EXPECT_EQ(initParameter, "battle 7");
  EXPECT_TRUE(isFinished);
  EXPECT_TRUE(isIgnored);
  EXPECT_TRUE(Engine::EventSystem::Current());
  EXPECT_EQ(ui->Controllers().size(), 1u);
  EXPECT_FALSE(world.Find("TransitionBackground"));
}

TEST_F(SceneTest, OpensWindowAfterSceneChange) {
  // The window is animated so that the trace can tell its opening from the end of its animation:
  // OnFinished comes between the two.
  AddAnimatedWindow("Welcome");
  LoadSceneParam param{.OnFinished = [&] { trace += "finished\n"; },
                       .UsedTransition = {{"LoadingWithSplash"}},
                       .OpenWindow = {{"Welcome", true, 5}}};
  ui->LoadScene("MapScene", std::move(param));
  Wait(2);
  EXPECT_EQ(TakeTrace(),
            "SceneLoaded MapScene\nUiSceneLoaded MapScene\nWindowOpen Welcome\nfinished\nWindowOpenFinished Welcome\n");
  EXPECT_TRUE(ui->WindowManager.GetWindow("Welcome")->HasBackground);
}

TEST_F(SceneTest, TransitionCanBeHiddenManually) {
  bool isFinished = false;
  ui->LoadScene("MapScene", {.OnFinished = [&] { isFinished = true; },
                             .UsedTransition = {{"LoadingTransparent"}},
                             .ManualTransitionHide = true});
  Wait(2);
  // The load counts as finished although the cover is still there; with ManualTransitionHide it
  // stays until HideTransition runs.
  EXPECT_TRUE(isFinished);
  EXPECT_TRUE(world.Find("TransitionBackground"));
  Engine::Run(ui, ui->HideTransition(true));
  Frames(3);
  EXPECT_FALSE(world.Find("TransitionBackground"));
}

// A listener for SceneLoaded loads another scene while the previous scene change is still in progress.
TEST_F(SceneTest, FinishesOneLoadBeforeTheNext) {
  AddPlainWindow("Late");
  std::string order;
  ui->EventDispatcher.ForType(Evt::Types::SceneLoaded).Add([&](const std::string& scene) {
    // Without this condition, the SceneLoaded event of Intro would request Intro again.
    if (scene == "MapScene")
      ui->LoadScene("Intro", {.OnFinished = [&] { order += "Intro"; }, .OpenWindow = {{.Name = "Late"}}});
  });
  ui->LoadScene("MapScene", {.OnFinished = [&] { order += "Map "; }, .UsedTransition = {{"FadeInFadeOut"}}});
  Wait(2);
  // The nested request is kept, not dropped, and starts after the callback of the first load. A
  // load that began inside the listener could put "Intro" in front.
  EXPECT_EQ(order, "Map Intro");
  EXPECT_EQ(ui->CurrentScene(), "Intro");
  EXPECT_EQ(ui->Controllers().size(), 1u);
  EXPECT_TRUE(ui->WindowManager.IsOpen("Late"));
}

TEST_F(SceneTest, UncoversSceneEvenIfItsUiFails) {
  ui->LoadScene("Intro", {.Data = std::string("broken"), .UsedTransition = {{"FadeInFadeOut"}}});
  Wait(1);
  // Taking the log is also necessary because the fixture's destructor expects it to be empty.
  EXPECT_EQ(TakeLog(), "that's no battle the UI of Intro\n");
  EXPECT_EQ(TakeTrace(), "SceneLoaded Intro\nUiSceneLoaded Intro\n");
  EXPECT_FALSE(world.Find("TransitionBackground"));
}

TEST_F(SceneTest, RestoresPreviousSceneWithWindows) {
  AddPlainWindow("Shop");
  AddPlainWindow("Offer");
  bool hasNoPreviousScene = false;
  // Nothing has been loaded yet, so the first callback has to run within this call, before the
  // check below.
  ui->RestorePreviousScene([&] { hasNoPreviousScene = true; });
  EXPECT_TRUE(hasNoPreviousScene);
  ui->LoadScene("Intro");
  Frames(10);
  ui->LoadScene("MapScene");
  Frames(10);
  ui->WindowManager.OpenWindow("Shop", 1);
  ui->WindowManager.OpenWindow("Offer");
  // Offer is closed before the scene changes, so it must not come back with Shop, which is still
  // open at that moment.
  ui->WindowManager.CloseWindow("Offer");
  ui->LoadScene("Restart");
  Frames(10);
  EXPECT_FALSE(ui->WindowManager.IsOpen("Shop"));
  ui->RestorePreviousScene([] {}, [&] { Note("restored"); });
  Frames(10);
  EXPECT_EQ(Notes(), "left left restored");
  EXPECT_EQ(ui->CurrentScene(), "MapScene");
  // Shop is the only window again and therefore has the first sorting order, 2000.
  EXPECT_EQ(ui->WindowManager.Describe(), "Shop UI 2000 open\n");
}
