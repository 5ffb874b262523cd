/*
 * Checks the animation toolkit: clocks, path and blur calculations, canvas scaling, animated
 * materials and transforms, copying of widgets and the internet probe. The component tests set
 * public fields, run frames of the world by hand and read the result from the object, so the order
 * of setting, activating and running matters. Engine::Screen and Engine::Time are shared by all
 * tests; the fixture restores only the screen, and a test that slows time has to restore it
 * itself.
 */
#include <gtest/gtest.h>

#include <optional>

#include "../stub_server.h"
#include "engine/canvas/register.h"
#include "engine/core/frame_time.h"
#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/draw/register.h"
#include "motion/blur.h"
#include "motion/canvas_scalers.h"
#include "motion/extensions.h"
#include "motion/material_animators.h"
#include "motion/math_helper.h"
#include "motion/transform_animator.h"
#include "motion/web_helper.h"

using namespace Quillon;

namespace {

struct EffectsKitTest : testing::Test {
  EffectsKitTest() {
    Engine::RegisterCore(world.Classes);
    Engine::RegisterDraw(world);
    Engine::RegisterCanvas(world);
  }
  // The scaler test changes the shared screen size, which would otherwise carry over into later
  // tests.
  ~EffectsKitTest() override { Engine::Screen = {}; }
  Engine::World world;
};

// A linear clock makes the expected values easy to work out. The range may also run downwards, as
// in Clock(5, 2).
TimeControler Clock(float from = 0, float to = 1) {
  TimeControler clock;
  clock.EaseFunction = EaseFunctions::Linear;
  clock.TDimension.TRange = {from, to};
  return clock;
}

}  // namespace

TEST_F(EffectsKitTest, TimerRunsWithDelaysAndLoops) {
  TimeControler clock = Clock();
  clock.FirstDelay = clock.Delay = 0.5f;
  clock.Loops = 2;
  std::string events;
  // Declared outside the loop because the callbacks read it by reference to note the step in which
  // they were called.
  int step = 0;
  // The type's number picks the letter, so this depends on the order of the enumerators.
  clock.Action() = [&](BasicT::ActionTypes type) { events += std::to_string(step) + "fsec"[int(type)] + " "; };
  clock.TIMING_COMPETED = [&] { events += "done" + std::to_string(step); };
  clock.Play();
  std::vector<float> seen;
  // The value reaches 1 in step 5, but the delay of two steps belongs to the run, so its end is
  // reported in step 7. The second run ends in step 13, and only then do the completion events
  // follow.
  for (step = 1; step <= 13; step++) seen.push_back(clock.Update(0.25f));
  EXPECT_EQ(seen, (std::vector<float>{0, .25f, .5f, .75f, 1, 1, 1, .25f, .5f, .75f, 1, 1, 1}));
  EXPECT_EQ(events, "1f 2s 7e 8s 13e 13c done13");
}

TEST_F(EffectsKitTest, ProgressIsShapedBySettings) {
  TimeControler clock = Clock();
  clock.TDimension.TSplit = 3;
  clock.TDimension.TSplitPercentDelay = 0.25f;
  // At 0.5 the second of three parts is half over. A quarter of each part is delay, so the
  // progress within it is 0.5 / 0.75 = 0.667, and (1 + 0.667) / 3 = 0.5556.
  EXPECT_NEAR(clock.GetT(0.5f), 0.5556f, 1e-4);
  clock = Clock();
  clock.TDimension.YoyoEmulation = true;
  // The way there and back share one run, so the peak is at half time and 0.75 is already halfway
  // back.
  EXPECT_FLOAT_EQ(clock.GetT(0.5f), 1);
  EXPECT_FLOAT_EQ(clock.GetT(0.75f), 0.5f);
  EXPECT_NEAR(clock.GetT(1), 0, 1e-5);
  clock = Clock();
  clock.TDimension.TShift = 0.25f;
  // 0.9 + 0.25 = 1.15 wraps around to 0.15.
  EXPECT_NEAR(clock.GetT(0.9f), 0.15f, 1e-5);
  clock = Clock(5, 2);
  clock.TDimension.TShift = 0.25f;
  // The shift applies to the progress and not to the value: 5 - 3 * (0.5 + 0.25) = 2.75.
  EXPECT_NEAR(clock.GetT(0.5f), 2.75f, 1e-4);  // Goes backwards, and stays between 2 and 5.
  clock = Clock(3, 7);
  clock.TDimension.TEndValue = TimeDimension::TimeEndValue::Start;
  // The end value replaces the 7 that the range would give once the run is complete.
  EXPECT_FLOAT_EQ(clock.GetT(1), 3);
  // 0.00390625 is 0.25 to the fourth power, so the expected value is 0.03125, not the 0.0625 of a
  // cubic 4t³.
  EXPECT_FLOAT_EQ(TimeControler::GetTByFunction(0.25f, EaseFunctions::InOutCubic), 8 * 0.00390625f);
  clock = Clock();
  clock.Loops = 0;
  clock.Play();
  // The first update gives the start value although a whole second was passed in.
  EXPECT_FLOAT_EQ(clock.Update(1), 0);
  EXPECT_FLOAT_EQ(clock.Update(1), 1);
}

TEST_F(EffectsKitTest, CalculatesPathPositionsAndBlurs) {
  using namespace MathHelper;
  // Gives 1 where fmod would give 0, so a progress that ends exactly on a full round stays at the
  // end instead of jumping to the start.
  EXPECT_FLOAT_EQ(Modulo(2, 1), 1);
  EXPECT_FLOAT_EQ(Modulo(0.75f, 0.5f), 0.25f);
  EXPECT_EQ(GetRectPositionUniform(200, 100, 0.5f), Vector2(200, -100));
  // 0.4 of the perimeter of 600 is 240: 200 along the first side, then 40 down the second, where y
  // is negative.
  EXPECT_NEAR(GetRectPosition(200, 100, 0.4f).y, -40, 1e-3);
  std::vector<Vector3> path = {{0, 0}, {10, 0}, {10, 10}};
  EXPECT_EQ(GetLinePosition(path, 0.75f, false), Vector3(10, 5));
  // A closed path wraps 1.25 to 0.25, which is 5 of its 20 units. The open path below goes on in
  // the direction of its last segment instead, 5 units beyond the end.
  EXPECT_EQ(GetLinePosition(path, 1.25f, true), Vector3(5, 0));
  EXPECT_EQ(GetLinePosition(path, 1.25f, false), Vector3(10, 15));
  // A path without length has no direction to follow and has to give its point, not a division by
  // zero.
  EXPECT_EQ(GetLinePosition({{1, 2}, {1, 2}}, 0.5f, false), Vector3(1, 2));
  Engine::Pixels row(3, 1);
  for (int x : {1, 2}) row.At(x, 0)[0] = x == 1 ? 76 : 230;
  Engine::Pixels blurred = LinearBlur(row, 1);
  EXPECT_EQ(blurred.At(0, 0)[0], 76 / 3);
  // Beyond the edge the last pixel is repeated, so 230 counts twice.
  EXPECT_EQ(blurred.At(2, 0)[0], (76 + 230 + 230) / 3);
  EXPECT_EQ(BlurImage(row, 2, true).At(1, 0)[0], (76 + 230 + 76) / 3);
  EXPECT_EQ(FastBlur(row, 1, 3, 3, 1).At(2, 0)[0], 230);
  // 0.5 * 255 = 127.5 is cut off to 7F, not rounded up to 80.
  EXPECT_EQ(Extensions::ToHexString({1, 0.5f, 0}), "#FF7F00");
  EXPECT_EQ(Extensions::ExtractNumber("level 12 of 7"), 12);
  // The result is a whole number, and the fraction is dropped: 3.75 gives 3, not 4.
  EXPECT_EQ(Extensions::ExtractDecimalNumber("3.75"), 3);
}

TEST_F(EffectsKitTest, CanvasFitsAllAspectRatios) {
  Ref<Engine::Object> object = Engine::Object::New("Scaler");
  Ref<CanvasScalerCustom> scaler = object->Add<CanvasScalerCustom>();
  scaler->Canvas = Engine::Object::New("Canvas");
  scaler->Camera = Engine::Object::New("Eye")->Add<Engine::Camera>();
  scaler->Settings = {.ReferenceWidth = 960, .ReferenceHeight = 540, .BlackBorder = true};
  // Screen is only read again on Refresh, and the frame lets the change take effect before the
  // scale is returned.
  auto fit = [&](int width, int height) {
    Engine::Screen.Width = width;
    Engine::Screen.Height = height;
    scaler->Refresh();
    world.RunFrame(0.1);
    return scaler->Scale;
  };
  // Each axis has its own scale: 2400 / 960 = 2.5 and 1080 / 540 = 2. The picture fills the
  // screen, so no borders are made.
  EXPECT_EQ(fit(2400, 1080), Vector2(2.5f, 2));
  EXPECT_EQ(scaler->Canvas->ChildCount(), 0);
  Vector2 scale = fit(1024, 768);
  EXPECT_NEAR(scale.x, 1.0667f, 1e-4);
  // The full height would need 768 / 540 = 1.4222. The canvas is only 1024 / 1.5 = 682.67 high
  // instead, and 682.67 / 540 = 1.2642.
  EXPECT_NEAR(scale.y, 1.2642f, 1e-4);
  ASSERT_EQ(scaler->Canvas->ChildCount(), 2);
  // The borders share the remaining 85.33 pixels. They are children of the scaled canvas, so their
  // size has to be multiplied by its scale to get pixels.
  EXPECT_NEAR(scaler->Canvas->Child(0)->Get<Engine::SpriteRenderer>()->Size.y * scale.y, 42.67f, 0.01f);
}

TEST_F(EffectsKitTest, MaterialIsSharedUntilChanged) {
  Ref<Engine::Object> object = Engine::Object::New("Picture");
  Ref<Engine::SpriteRenderer> image = object->Add<Engine::SpriteRenderer>();
  Ref<DynamicMaterial> dynamic = object->Add<DynamicMaterial>();
  EXPECT_EQ(image->Material->Path, "Materials/Default/Alpha");
  EXPECT_EQ(dynamic->GetColorCode(), "On|Alpha|0|FFFFFFFF|0|0|0|0|Off");
  dynamic->SetColor({1, 0, 0, 1});
  world.RunFrame(0.1);
  // A mere tint still uses a ready-made material, as the colour is kept in the renderer.
  EXPECT_EQ(image->Material->Path, "Materials/Tint/AlphaTint");
  EXPECT_EQ(image->Color, Color(1, 0, 0, 1));

  dynamic->Saturation = dynamic->Hue = dynamic->Contrast = 0.5f;
  world.RunFrame(0.1);
  EXPECT_FLOAT_EQ(image->Material->GetFloat("_Saturation"), -1.5f);
  // Hue is turned into an angle: 0.5 is half of pi.
  EXPECT_FLOAT_EQ(image->Material->GetFloat("_Hue"), 1.570795f);
  EXPECT_FLOAT_EQ(image->Material->GetFloat("_Contrast"), 6);
  dynamic->Contrast = -0.5f;
  dynamic->FastBlendModes = false;
  world.RunFrame(0.1);
  // Contrast depends on its sign: 0.5 became 6 above, while -0.5 becomes 1 - 0.5.
  EXPECT_FLOAT_EQ(image->Material->GetFloat("_Contrast"), 0.5f);
  EXPECT_EQ(image->Material->LayerMode(), Engine::LayerBlend::Screen);
  dynamic->Saturation = dynamic->Hue = dynamic->Contrast = 0;
  dynamic->FastBlendModes = true;
  world.RunFrame(0.1);
  EXPECT_EQ(image->Material->Path, "Materials/Tint/AlphaTint");
  // The keyword of the previous blend mode has to be removed, although a plain one was used in between.
  dynamic->FastBlendModes = false;
  dynamic->LayerBlendMode = Engine::LayerBlend::Darken;
  world.RunFrame(0.1);
  EXPECT_FALSE(image->Material->HasKeyword("BLENDMODES_MODE_SCREEN"));

  image->Color = {0, 1, 0, 1};  // Other code changes the colour.
  world.RunFrame(0.1);
  // A colour set directly on the renderer is taken over, not overwritten with the component's old
  // one.
  EXPECT_EQ(dynamic->Color, Color(0, 1, 0, 1));
  dynamic->SetColorCode("On|additive|0.25|FF0000FF|0|0|0|0|Off");
  // The blend mode is read regardless of case and written back in its usual spelling.
  EXPECT_EQ(dynamic->GetColorCode(), "On|Additive|0.25|FF0000FF|0|0|0|0|Off");
  dynamic->SetColorCode("On|Alpha|1|nonsense");
  // A code with an unreadable part is rejected as a whole, so its valid blend mode and number
  // aren't applied either.
  EXPECT_EQ(dynamic->GetColorCode(), "On|Additive|0.25|FF0000FF|0|0|0|0|Off");
  dynamic->SetEnabled(false);
  // Disabling restores the default material at once, without waiting for a frame.
  EXPECT_EQ(image->Material->Path, "Materials/Default/Alpha");
}

TEST_F(EffectsKitTest, AnimatorsUseRealTimeAndTriggerEachOther) {
  Ref<Engine::Object> object = Engine::Object::New("One"), other = Engine::Object::New("Other");
  auto add = [&](const Ref<Engine::Object>& to) {
    // Inactive while it is set up, so the animator doesn't start before its settings are complete.
    to->SetActive(false);
    Ref<TransformAnimatorUltimate> animator = to->Add<TransformAnimatorUltimate>();
    animator->GlobalTimeSettings = Clock();
    animator->GlobalTimeSettings.Loops = 1;
    animator->Position = true;
    animator->PositionSettings.Range = {100, 0};
    return animator;
  };
  Ref<TransformAnimatorUltimate> first = add(object), second = add(other);
  first->Created();  // Connects the animator to the new clock.
  first->Actions = {
      {.Event = TransformAction::Events::End, .ActionType = TransformAction::ActionTypes::Play, .Animators = {other}}};
  // Keeps the second animator waiting until the end action of the first one plays it.
  second->GlobalTimeSettings.Mode = PlayMode::OnPlay;
  Engine::Time.Scale = 0.5f;
  object->SetActive(true);
  other->SetActive(true);
  world.RunFrame(0.5);
  EXPECT_FLOAT_EQ(object->LocalPosition().x, -25);
  EXPECT_FLOAT_EQ(other->LocalPosition().x, -100);
  // These frames complete the single run of the first animator, and its end sets the other in
  // motion.
  for (int i = 0; i < 5; i++) world.RunFrame(0.5);
  EXPECT_FLOAT_EQ(object->LocalPosition().x, 50);
  EXPECT_GT(other->LocalPosition().x, -100);
  // The fixture doesn't restore the time scale, so a slowed clock would reach the following tests.
  Engine::Time.Scale = 1;
}

TEST_F(EffectsKitTest, TimerOfOnePropertyTriggersOnlyItsActions) {
  using enum TransformAction::ActionTypes;
  Ref<Engine::Object> object = Engine::Object::New("One");
  object->SetActive(false);
  Ref<TransformAnimatorUltimate> animator = object->Add<TransformAnimatorUltimate>();
  animator->GlobalTimeSettings.FirstDelay = 10;
  // Only the position gets a clock of its own. The rotation stays on the global one and is held
  // back by its delay of ten seconds.
  animator->Rotation = animator->Position = animator->PositionSettings.AdvancedTiming = true;
  // With its own movement off, the position can only change through the action.
  animator->PositionSettings.MoveMode = PositionSettings::MoveModes::Off;
  TransformAction action = {.Event = TransformAction::Events::Start, .ActionType = Position, .Position = {5, 0}};
  // Two copies of one action; the second is then tied to the rotation and changes the scale, which
  // shows whether it was triggered.
  animator->Actions = {action, action};
  animator->Actions[1].Target = TransformAction::Targets::Rotation;
  animator->Actions[1].ActionType = Scale;
  object->SetActive(true);
  world.RunFrame(0.1);
  EXPECT_EQ(object->LocalPosition().x, 5);
  EXPECT_EQ(object->LocalScale().x, 1);  // The clock of the rotation hasn't started yet.
}

TEST_F(EffectsKitTest, CustomShineTextureLastsUntilTypeChanges) {
  Ref<Engine::Object> object = Engine::Object::New("Picture");
  object->Add<Engine::SpriteRenderer>();
  object->Add<DynamicMaterial>();
  Ref<ShinyAnimator> shiny = object->Add<ShinyAnimator>();
  // The type is adjusted during a frame, so one has to run before it is read.
  auto shown = [&] {
    world.RunFrame(0.1);
    return shiny->Type;
  };
  using enum ShinyAnimator::ShinyType;
  shiny->Type = TOP;
  EXPECT_EQ(shown(), TOP);
  shiny->ShinyTexture = &Engine::Texture::White();
  EXPECT_EQ(shown(), CUSTOM);
  // A type chosen later wins over the texture, which isn't cleared here.
  shiny->Type = TOP;
  EXPECT_EQ(shown(), TOP);
}

TEST_F(EffectsKitTest, CopiesWidgetProperties) {
  using namespace Extensions;
  Ref<Engine::Object> canvas = Engine::Object::New("Canvas");
  canvas->Add<Engine::Rectangle>()->SetSize({400, 300});
  auto add = [&](const char* tag) {
    Ref<Engine::Object> made = Engine::Object::New("Widget", canvas);
    made->Tag = tag;
    made->Add<Engine::Rectangle>();
    return made->GetOrAdd<Engine::Image>();
  };
  Ref<Engine::Image> bar = add("bar"), other = add("other");
  EXPECT_EQ(FindChildByTag(canvas, "other"), other->Owner());
  // An empty tag finds nothing, and a missing parent gives null instead of a crash.
  EXPECT_FALSE(FindChildByTag(canvas, ""));
  EXPECT_FALSE(FindChildByTag(nullptr, "bar"));

  bar->SetStyle("button go");
  bar->SetFill(0.5f);
  bar->CatchesTouches = false;
  CopyFrom(*other, *bar);
  EXPECT_EQ(other->Style() + std::to_string(other->Fill()), "button go0.500000");
  // Copying covers the look, such as style and fill, but not how the widget reacts to touches.
  EXPECT_TRUE(other->CatchesTouches);

  Engine::Rectangle &from = *bar->Get<Engine::Rectangle>(), &to = *other->Get<Engine::Rectangle>();
  from.SetAnchors({0, 0}, {1, 0});
  from.SetSizeDelta({-100, 50});
  from.SetAnchoredPosition({10, 20});
  CopyFrom(to, from);
  // The anchors span the canvas width of 400, and 400 - 100 = 300. The height isn't stretched, so
  // it is 50.
  EXPECT_EQ(to.Size(), Vector2(300, 50));
  EXPECT_EQ(to.Owner()->LocalPosition(), from.Owner()->LocalPosition());
  to.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  // With both anchors in the centre the size delta is the size itself. The resulting 300 has to be
  // copied, not the source's delta of -100.
  CopySize(to, from);
  EXPECT_EQ(to.Size(), Vector2(300, 50));
}

TEST(WebHelperTest, DetectsInternetByProbePage) {
  StubServer web([](const std::string& request) {
    // An empty page stands for an unknown address and selects the 404 answer below.
    std::string page = request.starts_with("GET /known") ? "<html><title>Example Domain</title>" : "";
    return "HTTP/1.1 " + std::string(page.empty() ? "404 Not Found" : "200 OK") +
           "\r\nContent-Length: " + std::to_string(page.size()) + "\r\n\r\n" + page;
  });
  Engine::HttpClient http;
  auto isThere = [&](const std::string& page) {
    // Stays empty until the callback runs, which tells "no answer yet" from "not reachable". The
    // loop has to update the client itself, as nothing else drives it here.
    std::optional<bool> answer;
    WebHelper::Probe.Url = page;
    auto call = WebHelper::CheckInternetReachability(http, [&](bool isThere) { answer = isThere; });
    while (!answer) http.Update();
    return *answer;
  };
  EXPECT_TRUE(isThere(web.Address() + "/known"));
  EXPECT_FALSE(isThere(web.Address() + "/gone"));
  // A failed connection also has to call back with false; without an answer the loop would never
  // end.
  EXPECT_FALSE(isThere("http://127.0.0.1:1/"));
}
