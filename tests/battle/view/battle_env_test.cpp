/*
 * Checks the battlefield's camera, scenery, touch input and cut scenes in a real world with the
 * game's content, but without a window. The fixture registers the components, redirects the global
 * event dispatcher and screen size to its own values, and restores them afterwards. Enter builds a
 * battlefield from a template, then tests change the camera or feed Input and let frames of 0.05
 * seconds pass before they look at positions. Many expected numbers follow from the camera's zoom,
 * which is half the height of its view in field units. ActivityTest needs none of this and runs
 * steps with a manager of its own.
 */
#include <gtest/gtest.h>

#include "battle/view/activity.h"
#include "battle/view/battle_env.h"
#include "battle/view/cut_scenes.h"
#include "battle/view/dim_bg.h"
#include "battle/view/parallax.h"
#include "battle/view/register.h"
#include "engine/core/input.h"
#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/draw/register.h"
#include "figure/context.h"
#include "motion/register.h"
#include "ui/event.h"

using namespace App::Vis;
using namespace Engine;
using Lib::Act::Activity;
using Lib::Act::ActivityManager;
using Lib::Act::Step;

namespace {

// Expected values are written with three decimals, such as 5.281 for 5.28125, so the comparison
// has to allow for that rounding.
constexpr float Tolerance = 0.002f;

// A battlefield on a screen of 1280 x 720.
struct BattleEnvTest : testing::Test {
  BattleEnvTest() {
    RegisterCore(world.Classes);
    RegisterDraw(world);
    App::RegisterMotion(world);
    App::RegisterBattleView(world);
    world.Assets.AddFolder(SOURCE_DIR "/content");
    world.Assets.AddFolder(BINARY_DIR "/content");
    Lib::Ui::Evt::EventDispatcher::Current = &events;
    events.Any.Add([this](const Lib::Ui::Evt::Event& event) { sentEvents.push_back(event.Describe()); });
    events.ForType(Lib::Ui::Evt::Types::BattleIntroFinished).Add([this](const std::string&) { introCount++; });
  }
  // This runs before the members are destroyed, so the global pointer no longer refers to events
  // when that object goes away.
  ~BattleEnvTest() override {
    Lib::Ui::Evt::EventDispatcher::Current = nullptr;
    Screen = before;
  }

  // Creates a template that inherits from the parent and changes only the space behind the
  // summoners. The path is numbered, so that each call gets a template of its own. An earlier
  // battlefield isn't removed: tests that enter several destroy each one first.
  BattleEnv& Enter(float length, float space, App::Db::CameraStartPosition start = {},
                   const std::string& parentTemplate = "Prefabs/Battle/Env/Place") {
    std::string path = "Prefabs/Test/Place" + std::to_string(++envCount);
    std::string spaceText = std::to_string(space);
    world.Assets.AddText(path + ".json", R"({"is": ")" + parentTemplate + R"(", "BattleEnv": {"LeftSummonerSpace": )" +
                                             spaceText + R"(, "RightSummonerSpace": )" + spaceText + "}}");
    env = Instantiate(world.Templates.Load(path))->Get<BattleEnv>();
    env->Init({.LevelLength = length, .OverrideCameraX = true, .CameraStartPosition = start}, context, false);
    return *env;
  }
  BattleCam& Camera() { return *env->BattleCamera; }
  // Runs 20 frames per second. Rounding matters, because 0.45 seconds must give 9 frames even if
  // the product is slightly below 9.
  void Seconds(float seconds) {
    for (int i = 0; i < int(std::lround(seconds * 20)); i++) world.RunFrame(0.05);
  }
  // The frame between press and move lets the game see the finger's starting point. The finger
  // stays down, so the caller has to release it.
  void Drag(Vector2 from, Vector2 by, int finger = 0) {
    Input.Press(finger, from);
    world.RunFrame(0.05);
    Input.Move(finger, from + by);
    world.RunFrame(0.05);
  }

  // Declared before the world, so that the screen already has its test size when the world is
  // constructed.
  ScreenSize before = std::exchange(Screen, {1280, 720});
  World world;
  Lib::Ui::Evt::EventDispatcher events;
  std::vector<std::string> sentEvents;
  Context context;
  Ref<BattleEnv> env;
  int envCount = 0, introCount = 0;
};

}  // namespace

TEST_F(BattleEnvTest, InitialViewMovesToStartPosition) {
  using App::Db::CameraStartPosition;
  struct Case {
    float length, space;
    CameraStartPosition start;
    float x, initialZoom, middleZoom, finalZoom;
  };
  // At 16:9, a field of 17 fits with a zoom of 17 * 9 / 16 / 2 = 4.781, and one of 24 with 2 at
  // each end with 7.875. On the left, the zoom is 4.46 and the view is 15.858 wide, so its center
  // stops at 8.5 - 7.929 = 0.571 from the middle. The view begins 0.5 further out, and after half
  // a second a quarter of that, 0.125, is left.
  for (const Case& c : {Case{17, 0, CameraStartPosition::Center, 0, 5.281f, 4.906f, 4.781f},
                        Case{17, 0, CameraStartPosition::Left, -0.571f, 4.96f, 4.585f, 4.46f},
                        Case{24, 2, CameraStartPosition::Center, 0, 8.375f, 8.0f, 7.875f},
                        Case{24, 2, CameraStartPosition::Left, -6.071f, 4.96f, 4.585f, 4.46f}}) {
    introCount = 0;
    Enter(c.length, c.space, c.start).SetInitialView();
    EXPECT_NEAR(Camera().Position().x, c.x, Tolerance);
    EXPECT_NEAR(Camera().Zoom(), c.initialZoom, Tolerance);
    world.RunFrame(0.05);  // Tweens start one frame later.
    float elapsed = Camera().Zoom() == c.initialZoom ? 0 : 0.05f;
    Seconds(0.5f - elapsed);
    EXPECT_NEAR(Camera().Zoom(), c.middleZoom, 0.04f);
    EXPECT_EQ(introCount, 0);
    Seconds(0.6f);
    EXPECT_NEAR(Camera().Zoom(), c.finalZoom, Tolerance);
    EXPECT_NEAR(Camera().Position().x, c.x, Tolerance);
    EXPECT_EQ(introCount, 1);
    env->Owner()->DestroyNow();
  }
}

TEST_F(BattleEnvTest, ZoomStaysWithinFieldLimits) {
  Enter(24, 2);
  float nearEdge = env->Find("ZoomLineTransform")->Position().y;
  // The near edge of the ground must stay at the same height on the screen, however far the camera
  // zooms.
  auto getGroundHeight = [&] { return Camera().ViewportCoord({0, nearEdge}).y; };
  float before = getGroundHeight();
  Camera().SetZoom(100, true);
  EXPECT_NEAR(Camera().Zoom(), 7.875f, Tolerance);  // The field is 28 units wide, including the space at both ends.
  EXPECT_NEAR(getGroundHeight(), before, Tolerance);
  Camera().ZoomBy(-100, true);
  EXPECT_NEAR(Camera().Zoom(), 4.46f, Tolerance);
  EXPECT_NEAR(getGroundHeight(), before, Tolerance);
  Camera().ZoomBy(-1, true);  // Nothing changes, so no event is sent.
  // The names refer to magnification, not to the number: zooming out to 7.875 reports "min", and
  // zooming in to 4.46 reports "max".
  EXPECT_EQ(sentEvents, (std::vector<std::string>{"ZoomLimit min", "ZoomLimit max"}));

  Camera().Shift({100, 0}, true);
  // The field reaches 14 units to the right and half the view is 7.929 wide, so the camera stops
  // at 6.071.
  EXPECT_NEAR(Camera().Position().x, 6.071f, Tolerance);
  EXPECT_TRUE(Camera().IsCameraRight());

  Vector3 point{3, 1};
  Vector2 viewportPosition = Camera().ViewportCoord(point);
  Camera().SetZoom(6, false, point);
  EXPECT_NEAR(Camera().ViewportCoord(point).x, viewportPosition.x, Tolerance);

  // The custom limit is a width, not a zoom: the view ends up 20 units wide, which is a zoom of
  // 5.625.
  Camera().Limits.UseCustomMinZoom = true;
  Camera().Limits.CustomMinZoomValue = 20;
  Camera().SetZoom(100, true);
  EXPECT_NEAR(Camera().Size().x, 20, Tolerance);
}

TEST_F(BattleEnvTest, WholeFieldFitsAfterResize) {
  Enter(24, 2);
  Camera().SetZoom(100, true);
  for (ScreenSize size : {ScreenSize{960, 720}, {1600, 720}, {1280, 720}}) {
    Screen = size;
    world.RunFrame(0.05);
    // The zoom has to follow the aspect ratio to keep the width: 28 units need 10.5 at 960 x 720,
    // but only 6.3 at 1600 x 720.
    EXPECT_NEAR(Camera().Size().x, 28, 0.01f);
  }
}

TEST_F(BattleEnvTest, SkyAndGroundFillAllAspectRatios) {
  for (const char* name : {"01_a_forest", "01_b_village", "02_a_beach", "02_b_cave", "03_a_snow", "03_b_castle",
                           "04_a_swamp", "05_a_volcano"}) {
    std::string envName = std::string("Env_") + name;
    // The previous environment left the screen at the last size of the inner loop.
    Screen = {1280, 720};
    Enter(17, 1.5f, App::Db::CameraStartPosition::Center, "Prefabs/Battle/Env/Env_prefabs/" + envName + "/" + envName);
    Ref<ParallaxLayer> sky = env->Find("Sky")->Get<ParallaxLayer>();
    for (ScreenSize size : {ScreenSize{1280, 720}, {960, 1050}, {1200, 1060}, {1600, 720}, {3840, 1080}}) {
      Screen = size;
      world.RunFrame(0.05);
      // Both values are out of range, so they lead to the furthest and the nearest zoom that the
      // field allows.
      for (float zoom : {100.f, 0.f}) {
        Camera().SetZoom(zoom, true);
        Rect image;  // The largest image.
        for (const Ref<SpriteRenderer>& sprite : sky->Container()->FindAllInChildren<SpriteRenderer>()) {
          if (Rect bounds = sprite->WorldBounds(); bounds.width > image.width) image = bounds;
        }
        // The sky is drawn by its layer's own camera, so it is compared with that view, while the
        // ground is compared with the main camera's view. A rectangle that contains two opposite
        // corners of a view covers all of it.
        Rect skyView = sky->Camera->View();
        EXPECT_TRUE(image.Contains(skyView.Min()) && image.Contains(skyView.Max()))
            << name << " at " << size.Width << "x" << size.Height;
        Rect below = env->Find("Below")->Get<SpriteRenderer>()->WorldBounds(), view = Camera().Main()->View();
        EXPECT_TRUE(below.Min().y <= view.Min().y && below.Min().x <= view.Min().x && below.Max().x >= view.Max().x)
            << "the ground of " << name << " at " << size.Width << "x" << size.Height;
      }
    }
    env->Owner()->DestroyNow();
  }
}

// On long fields the camera scrolls further, especially on narrow screens. Even then, the trees at the ends of the
// field must not move in front of the summoners.
TEST_F(BattleEnvTest, EdgeSceneryStaysBehindSummoners) {
  auto getTreeDistance = [&](float length, ScreenSize size) {
    Screen = size;
    Enter(length, 1.5f, App::Db::CameraStartPosition::Left,
          "Prefabs/Battle/Env/Env_prefabs/Env_04_a_swamp/Env_04_a_swamp");
    world.RunFrame(0.05);
    Camera().SetZoom(0, true);
    // Far more than the field allows, so the camera stops at the right end. The layers then get a
    // frame to follow before the distance is measured.
    Camera().Shift({100, 0}, true);
    world.RunFrame(0.05);
    float distance = env->Find("TreeRight")->Position().x - env->Find("RightObj")->Position().x;
    env->Owner()->DestroyNow();
    return distance;
  };
  float usualDistance = getTreeDistance(17, {1280, 720});
  EXPECT_GT(usualDistance, 1.5f);
  for (ScreenSize size : {ScreenSize{1280, 720}, {1600, 720}, {960, 1050}, {960, 720}}) {
    EXPECT_NEAR(getTreeDistance(24, size), usualDistance, 0.3f) << size.Width << "x" << size.Height;
  }
}

TEST_F(BattleEnvTest, ParallaxLayersScrollAndZoomAtTheirOwnSpeed) {
  Enter(24, 2);
  Ref<ParallaxLayer> far = env->Find("Far")->Get<ParallaxLayer>();
  far->Speed = 0.5f;
  far->ZoomSpeed = -1;
  float size = far->Camera->Size;
  Camera().ZoomBy(-1, false);
  // The layer zooms by -1 * 0.5, so a ZoomSpeed of -1 isn't used as a factor here: Speed applies
  // instead.
  EXPECT_NEAR(far->Camera->Size, size - 0.5f, Tolerance);
  Camera().Shift({2, 0}, false);
  EXPECT_NEAR(far->Container()->Position().x, 1, Tolerance);
  EXPECT_EQ(env->Find("Ground")->Get<ParallaxLayer>()->Container()->Position().x, 0);
}

TEST_F(BattleEnvTest, GesturesPanAndZoomCamera) {
  Enter(24, 2);
  Camera().SetZoom(4.46f, true);
  // Pixels per field unit: at a zoom of 4.46, the screen's 720 pixels show 8.92 units. Dragging by
  // this much to the left moves the camera 1 to the right.
  float unit = 720 / 8.92f;

  Drag({640, 600}, {-unit, 30});
  EXPECT_NEAR(Camera().Position().x, 1, Tolerance);
  // Finger 0 is still down near (559, 630). Moving this one brings the two closer, from about 420
  // to 391 pixels, which zooms out.
  Drag({300, 300}, {50, 0}, 1);  // A second finger doesn't scroll: together, the two zoom.
  EXPECT_NEAR(Camera().Position().x, 1, Tolerance);
  EXPECT_NEAR(Camera().Zoom(), 4.46f + 0.5f, 0.2f);
  Input.Release(0, {});
  Input.Release(1, {});
  Seconds(0.5f);

  Input.Hover({640, 400});
  Input.ScrollWheel(-2);
  world.RunFrame(0.05);
  float zoomAfterWheel = Camera().Zoom();
  EXPECT_GT(zoomAfterWheel, 5.2f);
  float before = Camera().Position().x;
  // The first number is vertical and the second one sideways. The larger one decides, so the zoom
  // must stay exactly the same.
  Input.ScrollWheel(0.2f, -0.5f);  // Two fingers on a touchpad, moving mostly to the side.
  world.RunFrame(0.05);
  EXPECT_LT(Camera().Position().x, before - 0.1f);
  EXPECT_EQ(Camera().Zoom(), zoomAfterWheel);

  env->SetCanSwipe(false);
  env->SetCanZoom(false);
  float x = Camera().Position().x;
  Drag({640, 600}, {-unit, 0});
  Input.Release(0, {});
  Input.ScrollWheel(-2);
  Seconds(0.5f);
  EXPECT_EQ(Camera().Position().x, x);
  EXPECT_EQ(Camera().Zoom(), zoomAfterWheel);

  // The field keeps scrolling after a quick swipe, but not after a tap.
  env->SetCanSwipe(true);
  Drag({640, 600}, {100, 0});
  float releaseX = Camera().Position().x;
  Input.Release(0, {740, 600});
  // Long enough for the scrolling to fade out, so that any later movement would come from the tap.
  Seconds(2);
  EXPECT_LT(Camera().Position().x, releaseX - 0.01f);
  float finalX = Camera().Position().x;
  Input.Press(0, {200, 600});
  Input.Release(0, {200, 600});
  Seconds(0.5f);
  EXPECT_EQ(Camera().Position().x, finalX);

  // A finger that is lifted while touch input is disabled must not count as down forever.
  env->SetCanZoom(true);
  Drag({640, 600}, {20, 0});
  // The manager is disabled for a frame before the finger is lifted and for another one
  // afterwards, so it can't notice the release itself.
  env->TouchManager->Enabled = false;
  world.RunFrame(0.05);
  Input.Release(0, {});
  world.RunFrame(0.05);
  env->TouchManager->Enabled = true;
  float zoom = Camera().Zoom();
  // If the lost finger still counted as down, these drags would be taken for two-finger gestures
  // and change the zoom.
  for (int i = 0; i < 2; i++) {
    Drag({640, 600}, {-unit, 0});
    Input.Release(0, {});
    Seconds(1);
  }
  EXPECT_EQ(Camera().Zoom(), zoom);
}

TEST_F(BattleEnvTest, AllEnvironmentsLoad) {
  for (const std::string& path : world.Assets.List("Prefabs/Battle/Env/Env_prefabs/", ".json")) {
    BattleEnv& loadedEnv = Enter(17, 1.5f, {}, path);
    EXPECT_EQ(loadedEnv.BattleCamera->Layers.size(), 6) << path;
    // Offset 0 is the upper end of the field and 1 the lower one.
    EXPECT_GT(loadedEnv.Offset01ToPosY(0), loadedEnv.Offset01ToPosY(1)) << path;
    loadedEnv.Owner()->DestroyNow();
  }
  // Problems collects what went wrong while loading, so one check after the loop covers all
  // environments.
  EXPECT_EQ(world.Templates.Problems, std::vector<std::string>());
}

TEST(ActivityTest, RunsInOrder) {
  std::string order;
  auto step = [&](std::string name, bool endsAtOnce = true) {
    Step newStep = Activity::New(name);
    // The handler holds a plain pointer, so the step doesn't own itself through its own action.
    newStep->RunAction.Add([&order, at = newStep.get(), endsAtOnce] { order += at->Name, at->Finished = endsAtOnce; });
    return newStep;
  };
  ActivityManager manager;
  Step first = step("a");
  first->SetNext(step("b"), step("c"))->SetNext(step("d"));
  first->Run(&manager);
  manager.Update();
  // Both "b" and "c" follow "a", and "d" comes last. Steps that finish at once don't wait for
  // another update, so one is enough for the whole chain.
  EXPECT_EQ(order, "abcd");
  EXPECT_TRUE(manager.Activities.empty());

  order.clear();
  Step skipped = step("a", false);
  skipped->SetNext(step("b"));
  skipped->SetSkip(step("s"));
  skipped->CompleteAction.Add([&] { order += "!"; });
  skipped->Run(&manager)->Skip();
  manager.Update();
  EXPECT_EQ(manager.Activities.size(), 1);  // Still there until one of its own handlers sets Finished.
  skipped->Finished = true;
  manager.Update();
  // Skipping runs "s" in place of the rest: neither the next step "b" nor the complete action "!"
  // may run, even once the step has finished.
  EXPECT_EQ(order, "as");
  EXPECT_TRUE(manager.Activities.empty());
}

TEST_F(BattleEnvTest, CutSceneStepsEndWhenDone) {
  Enter(17, 0);
  ActivityManager& scenes = *env->CutSceneActivityManager;
  CameraController& camera = env->CutSceneContext->CameraController;

  CutSceneUtils::Wait(0.5f)->Run(&scenes);
  Step dim = CutSceneUtils::DimEnv(0, 1, 0.2f, false);
  dim->SetNext(CutSceneUtils::DimEnv(1, 1, 0.2f, true));  // A fade without a change ends immediately.
  dim->Run(&scenes);
  Seconds(0.3f);
  // After 0.3 seconds both fades are over, as the first takes 0.2 and the second no time. Only the
  // wait of 0.5 is left, and it ends during the next 0.4 seconds.
  EXPECT_EQ(scenes.Activities.size(), 1);
  EXPECT_FALSE(world.Get<DimBg>());
  Seconds(0.4f);
  EXPECT_TRUE(scenes.Activities.empty());

  // Skipping doesn't wait until the camera has arrived.
  Step move = CutSceneUtils::MoveCameraTo(camera, {5, 0}, 2, false);
  Step instead = CutSceneUtils::MoveCameraTo(camera, {1, 0}, 0, false);
  move->SetSkip(instead);
  move->Run(&scenes);
  Seconds(0.2f);
  move->Skip();
  Seconds(0.1f);
  EXPECT_TRUE(scenes.Activities.empty());
  // The replacement takes no time and has the last word: the abandoned move towards 5 must not
  // pull the camera any further.
  EXPECT_EQ(Camera().Position().x, 1);
}
