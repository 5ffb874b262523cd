/*
 * Checks animated units against the game's own data, and the drawing of a figure against real
 * pixels. The animation tests load prefabs and clips through the world of the fixture, which has
 * the content folders added. The drawing test builds its figures by hand, runs a frame after each
 * change and reads the center pixel back from an offscreen image.
 */
#include "figure/figure.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/files.h"
#include "engine/core/animator.h"
#include "engine/draw/camera.h"
#include "engine/draw/graphics.h"
#include "engine/draw/offscreen_context.h"
#include "engine/draw/scene_renderer.h"
#include "figure_world.h"

using namespace Engine;
using App::Vis::Figure;

namespace {

struct FigureTest : FigureWorld {};

}  // namespace

TEST_F(FigureTest, AnimatorFollowsBattleTriggers) {
  Ref<Animator> animator = Instantiate(world.Templates.Load("Prefabs/Battle/Units/Visuals/Peasant1"))->Get<Animator>();
  struct Case {
    const char* trigger;
    const char* state;
    float seconds;
    const char* after;
  };
  // The cases share one animator, so each starts in the state that the case before has left
  // behind. Dazed and Death don't end by themselves, unlike Attack, which is back in Idle after a
  // second.
  for (Case c : std::initializer_list<Case>{{"Move", "Idle_To_Move", 0.3f, "Move"},
                                            {"Attack", "Attack", 1, "Idle"},
                                            {"Summon", "Summon", 1.2f, "Idle"},
                                            {"Cast", "Cast", 1, "Idle"},
                                            {"Daze", "Dazed", 3, "Dazed"},
                                            {"Idle", "Idle", 1, "Idle"},
                                            {"Die", "Death", 3, "Death"}}) {
    animator->Trigger(c.trigger);
    world.RunFrame(0.01);
    EXPECT_EQ(animator->State().Name, c.state) << c.trigger;
    for (float t = 0; t < c.seconds; t += 0.05f) world.RunFrame(0.05);
    EXPECT_EQ(animator->State().Name, c.after) << c.trigger;
  }
}

// The simulation doesn't read the animation clips. It takes the times from the game data, so both have to match.
TEST_F(FigureTest, AttackClipsMatchHitTimings) {
  Json database = Json::Parse(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  JsonView times = database["TimingDb"];
  // Without entries, the loop below would pass without having compared anything.
  ASSERT_GT(times["AttackTimings"].Size(), 40u);
  for (auto [id, hitTime] : times["AttackTimings"]) {
    auto animation = world.Assets.Load<Animation>("Animations/Units/" + std::string(id));
    const Animation::Clip* attack = animation ? animation->FindClip("Attack") : nullptr;
    ASSERT_TRUE(attack) << id;
    auto impact = std::ranges::find(attack->Events, "OnImpactEvent", &ClipEvent::Call);
    ASSERT_NE(impact, attack->Events.end()) << id;
    EXPECT_NEAR(impact->Time, hitTime.Float(), 0.02f) << id;
    // The duration in the data counts from the hit, not from the start: a hit at 0.4 with a
    // duration of 0.6 needs a clip of about 1 second.
    EXPECT_NEAR(attack->Length, hitTime.Float() + times["AttackDurations"][id].Float(), 0.1f) << id;
  }
}

// Draws two white parts on top of each other, in front of a black background.
TEST_F(FigureTest, TranslucentFigureIsDrawnAsOneImage) {
  Screen = {64, 64};
  OffscreenContext context;
  Graphics graphics;
  graphics.SetScreen(64, 64, false);
  SceneRenderer renderer(world, &graphics);
  auto camera = Object::New("Camera")->Add<Camera>();
  camera->Owner()->SetPosition({0, 0, -10});
  camera->Size = 1;
  camera->Background = {0, 0, 0, 1};

  Pixels white(32, 32);
  std::fill(white.Data.begin(), white.Data.end(), uint8_t(255));
  std::unique_ptr<Sprite> sprite = Sprite::Make("White", white);
  // If the two equal parts were blended one after the other at half opacity, they would cover 1 -
  // 0.5 * 0.5 = 0.75 of the background and give about 191 instead of 128.
  auto make = [&](int order, float x) {
    Ref<Object> body = Object::New("Body");
    auto figure = body->Add<Figure>();
    figure->Order = order;
    figure->Parts = {{.Joint = body, .Sprite = sprite.get(), .At = {x, 0}, .Size = {1, 1}},
                     {.Joint = body, .Sprite = sprite.get(), .At = {x, 0}, .Size = {1, 1}}};
    return figure;
  };
  auto colorAt = [&](int x, int y) {
    world.RunFrame(0.03);
    Pixels image = renderer.Read();
    const uint8_t* pixel = image.At(x, y);
    return std::array<int, 3>{pixel[0], pixel[1], pixel[2]};
  };
  auto figure = make(1, 0);
  figure->Color = {1, 0, 0, 1};
  EXPECT_EQ(colorAt(32, 32), (std::array{255, 0, 0}));

  figure->Color = {2, 2, 2, 1};  // Values above 1 make the figure flash white.
  EXPECT_EQ(colorAt(32, 32), (std::array{255, 255, 255}));

  figure->Color = {1, 1, 1, 0.5f};  // Only the background is visible through the figure, not its other parts.
  EXPECT_NEAR(colorAt(32, 32)[0], 128, 2);
  // Order 0 puts the blue figure behind the white one. Half blue over black gives 128, and half
  // white over that gives 128 + 64, while red gets nothing from behind.
  auto behind = make(0, 0);
  behind->Color = {0, 0, 1, 0.5f};
  auto [red, green, blue] = colorAt(32, 32);
  EXPECT_NEAR(red, 128, 2);
  EXPECT_NEAR(blue, 128 + 64, 3);
}
