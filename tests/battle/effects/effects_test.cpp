/*
 * Plays battle effects in a complete world and checks what becomes visible: colours, scales,
 * positions, drawing order and the number of running effects. The fixture registers the classes,
 * adds the game's content and writes small effect templates as JSON. A test then starts effects
 * through the manager, advances time with Frames and inspects the effect's objects. Named effects
 * can be looked up and cancelled, and ended ones return to a pool, so many tests run an effect
 * twice to find state left over from its first use.
 */
#include <gtest/gtest.h>

#include <set>

#include "../../allocations.h"
#include "battle/effects/collect_effect.h"
#include "battle/effects/effect_manager.h"
#include "battle/effects/register.h"
#include "battle/sim/stats.h"
#include "engine/core/register.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "engine/draw/register.h"
#include "engine/draw/trail.h"
#include "engine/system/clock.h"
#include "figure/paths.h"
#include "figure/prototype.h"
#include "figure/register.h"
#include "figure/visual.h"

using namespace Engine;
using namespace App;
using namespace App::Vis;

namespace {

// The world is declared first, so it is created before the references into it and destroyed after
// them. Classes have to be registered before templates that mention them are loaded.
struct EffectsTest : testing::Test {
  EffectsTest() {
    RegisterCore(world.Classes);
    RegisterDraw(world);
    RegisterFigure(world);
    RegisterBattleEffects(world);
    world.Assets.AddFolder(SOURCE_DIR "/content");
    world.Assets.AddFolder(BINARY_DIR "/content");
    manager = Object::New("Battle")->Add<EffectManager>();
    context.Effects = manager;
    camera = Object::New("Camera")->Add<Camera>();
    // Sign has no Duration, so it runs until it is cancelled or loses its body. It then shows
    // EndPart for another 0.3 s, which is 9 frames.
    Write("Sign", R"({"BaseEffect": {"EndDuration": 0.3}, "BodyModifierEffect": {"Color": "#00ff00"}, "children": {
      "LoopPart": {"ParticleSystem": {"Order": 2}}, "EndPart": {"active": false, "ParticleSystem": {"Order": 3}}}})");
    // Spark ends by itself after 0.2 s, or 6 frames. Its two parts have orders of opposite sign,
    // to be sorted in front of and behind a body.
    Write(
        "Spark",
        R"({"BaseEffect": {"Duration": 0.2}, "children": {"Dots": {"ParticleSystem": {"Order": 1}}, "Below": {"ParticleSystem": {"Order": -1}}}})");
  }
  void Write(const std::string& name, const std::string& text) {
    world.Assets.AddText(Paths::EffectDir + name + ".json", text);
  }
  // Thirty frames are one second. The manager is updated by hand after each frame of the world, so
  // both calls are needed for effects to advance.
  void Frames(int count) {
    for (int i = 0; i < count; i++) {
      world.RunFrame(1 / 30.0);
      manager->Update();
    }
  }
  // Builds the smallest body that effects can attach to, with one sprite of order 100. The health
  // has to be above 0, because a dead body ends its status effects.
  Ref<Visual> Body(int id) {
    Ref<Object> object = Object::New("Unit");
    Object::New("Picture", object)->Add<SpriteRenderer>()->Order = 100;
    Ref<Visual> body = object->Add<Visual>();
    body->Init(context);
    body->Id = id;
    body->Health = body->MaxHealth = 10;
    return body;
  }
  // Loads a real unit from the game's content, for tests that need its attachment points, its
  // "Build" part or its arrival.
  Ref<Visual> Fighter(const std::string& kind) {
    Ref<Visual> body = Instantiate(world.Templates.Load("Prefabs/Battle/Units/Visuals/" + kind))->Get<Visual>();
    body->Init(context);
    body->Health = body->MaxHealth = 10;
    return body;
  }
  // Gives the colour that is drawn after all tints, read from the first sprite, so the body needs
  // at least one.
  static Color ColorOf(const Ref<Visual>& body) { return body->CommonReset.Sprites[0].Renderer->Color; }

  World world;
  Vis::Context context;
  Ref<EffectManager> manager;
  Ref<Camera> camera;
};

constexpr Color red = {1, 0, 0, 1}, green = {0, 1, 0, 1}, white = {1, 1, 1, 1};

}  // namespace

TEST_F(EffectsTest, StatusEffectEndsWhenCancelledOrBodyIsLost) {
  Ref<Visual> unit = Body(7);
  Ref<IEffect> sign = manager->StartStatusEffect(unit.Get(), "Sign", "Sign7", true, nullptr);
  ASSERT_TRUE(sign);
  // 40 frames are far more than the end phase lasts, which shows that the effect doesn't run out
  // by itself.
  Frames(40);
  EXPECT_EQ(manager->GetEffect("Sign7"), sign);
  EXPECT_EQ(ColorOf(unit), green);

  manager->Cancel("Sign7");
  // The name is free at once, although the object stays visible for its end phase.
  EXPECT_FALSE(manager->GetEffect("Sign7"));
  EXPECT_TRUE(sign->Go()->Find("EndPart")->IsActive());
  Frames(1);
  EXPECT_EQ(ColorOf(unit), white);
  Frames(10);
  EXPECT_FALSE(sign->Go()->IsActive());  // The effect has returned to the pool.

  // The plus signs turn the lambdas into plain function pointers. Without them each would have its
  // own type and the list couldn't be formed.
  for (auto end : {+[](Visual& body) { body.Health = 0; }, +[](Visual& body) { body.Id = 8; },
                   +[](Visual& body) { body.Owner()->DestroyNow(); }}) {
    Ref<Visual> another = Body(7);
    manager->StartStatusEffect(another.Get(), "Sign", "Sign7", true, nullptr);
    Frames(2);
    end(*another);
    Frames(1);
    EXPECT_FALSE(manager->GetEffect("Sign7"));  // The effect ends when the body dies, is reused or is destroyed.
  }
}

// When a body dies, all its effects stop emitting particles. They have to start again when they are reused.
TEST_F(EffectsTest, ReusedEffectEmitsParticlesAgain) {
  Ref<Visual> victim = Body(1), next = Body(2);
  Ref<IEffect> sign = manager->StartStatusEffect(victim.Get(), "Sign", "", true, nullptr);
  Frames(1);
  victim->DisableAllParticleEffects();
  victim->Health = 0;
  Frames(20);
  // The same object has to come back from the pool here, otherwise the check below would say
  // nothing about reuse. The 20 frames before leave enough time for the end phase of 9.
  ASSERT_EQ(manager->StartStatusEffect(next.Get(), "Sign", "", true, nullptr), sign);
  EXPECT_TRUE(sign->Go()->Find("LoopPart")->Get<ParticleSystem>()->IsEmitting);
}

TEST_F(EffectsTest, TimedEffectsOutliveTheirUnit) {
  Ref<Visual> bomb = Body(1);
  Ref<IEffect> blast = manager->StartStatusEffect(bomb.Get(), "Spark", "Blast", true, nullptr);
  // The last hit also adds a status effect.
  Ref<IEffect> honey = manager->StartStatusEffect(bomb.Get(), "Sign", "Honey", true, nullptr);
  bomb->Health = 0;  // The simulation reports the death a little later.
  bomb->DisableAllParticleEffects();
  Frames(2);
  // Two frames are within the 0.2 s of Spark, so it must go on and keep emitting. Sign has no
  // duration and has to vanish without its end phase.
  EXPECT_TRUE(manager->GetEffect("Blast"));
  EXPECT_TRUE(blast->Go()->Find("Dots")->Get<ParticleSystem>()->IsEmitting);
  EXPECT_FALSE(manager->GetEffect("Honey") || honey->Go()->IsActive());
}

TEST_F(EffectsTest, EffectsStayHiddenUntilUnitHasArrived) {
  Ref<Visual> unit = Fighter("Peasant1");
  unit->OnSummoned();
  Ref<Object> sign = manager->StartStatusEffect(unit.Get(), "Sign", "", true, nullptr)->Go();
  int hidden = 0;
  // The limit of 100 stops the loop if the unit never arrives. In each frame the effect has to be
  // visible exactly when the arrival is over.
  for (; hidden < 100 && unit->IsArriving(); hidden++) {
    Frames(1);
    EXPECT_EQ(sign->IsActive(), !unit->IsArriving());
  }
  EXPECT_NEAR(hidden, 26, 2);
}

TEST_F(EffectsTest, DeadUnitFadesOutAndReappearsWhenRevived) {
  Ref<Visual> unit = Body(1);
  unit->Health = 0;
  manager->StartDyingEffect(unit.Get(), 0);
  // Three seconds are enough for the body to become fully transparent. Restoring the health must
  // then undo the fading without any further call to the manager.
  Frames(90);
  EXPECT_EQ(ColorOf(unit).a, 0);
  unit->Health = 5;
  Frames(2);
  EXPECT_EQ(ColorOf(unit).a, 1);
}

TEST_F(EffectsTest, MindControlledUnitSwitchesSidesUntilEffectEnds) {
  Ref<Visual> unit = Body(1);
  manager->StartStatusEffect(unit.Get(), "FlipEffect", "Flip1", true, nullptr);
  Frames(150);
  // A negative x scale means that the unit is mirrored. Scale and colour side are checked
  // separately, since fear changes the direction but not the side.
  EXPECT_LT(unit->Owner()->LocalScale().x, 0);
  EXPECT_EQ(unit->ColorSide(), Battle::CombatSide::Enemy);
  unit->OnFearApplied();  // The unit turns round again, but keeps the other side's colours.
  EXPECT_EQ(unit->ColorSide(), Battle::CombatSide::Enemy);
  unit->OnFearRemoved();
  manager->Cancel("Flip1");
  // One frame after the cancel both the direction and the colours have to be restored.
  Frames(1);
  EXPECT_GT(unit->Owner()->LocalScale().x, 0);
  EXPECT_EQ(unit->ColorSide(), Battle::CombatSide::Player);
}

TEST_F(EffectsTest, HigherLevelShowsMorePartsOfSpell) {
  for (int level : {0, 1, 2, 5}) {
    manager->StartAimedPositionalCastEffect(0, {.Type = "Freeze", .VisualLevel = level});
    Ref<Object> spell = world.Find("Freeze");
    int more = 0;
    for (const Ref<Object>& part : spell->Children()) more += part->Name.starts_with("Level") && part->IsActive();
    // Levels 0 and 1 show none of the extra parts, level 2 shows one and level 5 shows four.
    EXPECT_EQ(more, std::max(level - 1, 0));
    // The spell has to be gone before the next round, because the lookup goes by name and could
    // find the old one.
    manager->ReleaseAll();
    Frames(1);
  }
}

TEST_F(EffectsTest, HitFlashTintsBodyOnTopOfStatusColor) {
  constexpr Color flash = {1.5f, 0.75f, 0.75f, 1};  // Brighter than white.
  Ref<Visual> unit = Body(1);
  // The flash lasts 0.1 s, which is 3 frames: it is visible after two and gone after four.
  manager->StartFlashEffect(unit.Get(), flash, 0.1f);
  Frames(2);
  EXPECT_EQ(ColorOf(unit), flash);
  Frames(2);
  EXPECT_EQ(ColorOf(unit), white);

  manager->StartStatusEffect(unit.Get(), "Sign", "Sign1", true, nullptr);
  manager->StartFlashEffect(unit.Get(), flash, 0.1f);
  Frames(2);
  // The tints are multiplied component by component, giving (0, 0.75, 0, 1). When the flash ends,
  // the green of the status effect has to remain.
  EXPECT_EQ(ColorOf(unit), flash * green);
  Frames(2);
  EXPECT_EQ(ColorOf(unit), green);
}

TEST_F(EffectsTest, SimultaneousStretchesAreLimited) {
  // A curve with a single key holds its value, so each effect stretches the body evenly. The
  // durations of 9 s make all of them overlap during the test.
  Write("Blow", R"({"BaseEffect": {"Duration": 9}, "BodyModifierEffect": {"CurveX": [[0, 1.5]]}})");
  Write("Great", R"({"BaseEffect": {"Duration": 9}, "BodyModifierEffect": {"CurveX": [[0, 2.5]]}})");
  Ref<Visual> unit = Fighter("Peasant1");
  // The width is taken without its sign, as a unit can be mirrored, and is compared with the
  // unit's own width because the template may be scaled.
  auto width = [&] { return std::abs(unit->Owner()->Find("Build")->LocalScale().x); };
  Frames(1);
  float own = width();
  // The first Blow gives 1.5. Two would give 1.5 * 1.5 = 2.25, but the combination is limited to
  // 1.7, and a third changes nothing. Great exceeds the limit on its own, so its 2.5 is kept.
  for (auto [effect, stretch] : {std::pair("Blow", 1.5f), {"Blow", 1.7f}, {"Blow", 1.7f}, {"Great", 2.5f}}) {
    manager->StartStatusEffect(unit.Get(), effect, "", true, nullptr);
    Frames(2);
    EXPECT_NEAR(width() / own, stretch, 0.01f);
  }
}

TEST_F(EffectsTest, SummonedUnitAppearsAfterTwentyFrames) {
  Ref<Visual> unit = Body(1), summoner = Body(2);
  manager->StartSummonEffect(unit.Get(), summoner.Get());
  Frames(1);
  // One frame has already run, so the count starts at 1. The unit must be fully transparent until
  // it appears at once, without fading in.
  int hidden = 1;
  for (; ColorOf(unit).a < 1 && hidden < 100; hidden++) {
    EXPECT_EQ(ColorOf(unit).a, 0);
    Frames(1);
  }
  EXPECT_EQ(hidden, 20);
}

TEST_F(EffectsTest, PartsAreSortedBehindAndInFrontOfBody) {
  Ref<Visual> unit = Body(1);
  Ref<Object> spark = manager->StartStatusEffect(unit.Get(), "Spark", "", true, nullptr)->Go();
  // The body's sprite has order 100, and the sign of a part's own order decides on which side of
  // it the part is drawn.
  EXPECT_GT(spark->Find("Dots")->Get<ParticleSystem>()->Order, 100);
  EXPECT_LT(spark->Find("Below")->Get<ParticleSystem>()->Order, 100);

  // Ring has the same order as Below, but it is flattened like a circle on the ground and
  // therefore goes far behind the body.
  Write("Circle",
        R"({"BaseEffect": {}, "children": {"Ring": {"scale": [1, 0.3, 1], "ParticleSystem": {"Order": -1}}}})");
  Ref<Object> circle = manager->StartStatusEffect(unit.Get(), "Circle", "", true, nullptr)->Go();
  EXPECT_LT(circle->Find("Ring")->Get<ParticleSystem>()->Order, -20000);  // The ring must not cover any legs.

  // FrontLayer wins over the negative order.
  Write("Front", R"({"BaseEffect": {"FrontLayer": true}, "ParticleSystem": {"Order": -1}})");
  Ref<Object> front = manager->StartStatusEffect(unit.Get(), "Front", "", true, nullptr)->Go();
  EXPECT_GT(front->Get<ParticleSystem>()->Order, 100000);
}

// Bodies can be drawn at an offset from their position in the simulation, and at different depths.
TEST_F(EffectsTest, EffectsFollowVisualPositionOfBody) {
  auto put = [this](const char* name, float position, float depth) {
    Ref<Visual> body = Fighter(name);
    body->Position = position;
    body->SetPositionY(depth);
    body->SetTargetOffset(-1.5f);
    return body;
  };
  Ref<Visual> attacker = put("Peasant1", 0, -0.7f), golem = put("Golem1", 1, 0.7f);
  // Gives the offset time to reach its target of -1.5. The unit's object stays where it is, while
  // effects have to appear at the shifted place.
  Frames(30);
  Ref<Object> sign = manager->StartStatusEffect(golem.Get(), "Sign", "", true, nullptr)->Go();
  EXPECT_NEAR(sign->Position().x, golem->Owner()->Position().x - 1.5f, 0.01f);
  Write("Ice", R"({"BaseEffect": {"Point": "size"}})");
  Ref<Object> ice = manager->StartStatusEffect(golem.Get(), "Ice", "", true, nullptr)->Go();
  // The effect's own scale stays 1. The larger size comes from the point it is attached to, so it
  // fits the golem without being changed itself.
  EXPECT_EQ(ice->LocalScale().x, 1);
  EXPECT_GT(ice->Scale().x, 1.3f);

  Write("Bang", R"({"BaseEffect": {"Duration": 1}})");
  Ref<Prototype> fighter = Object::New("Fighter")->Add<Prototype>();
  fighter->ImpactEffect = world.Templates.Load(Paths::EffectDir + std::string("Bang"));
  attacker->Prototype = fighter;
  manager->StartImpactEffect(attacker.Get(), golem.Get());
  // The impact keeps the height of the attacker's point but moves to the depth of the target: 0.7
  // - (-0.7) = 1.4.
  EXPECT_NEAR(world.Find("Bang")->Position().y, attacker->Poi("impact")->Position().y + 1.4f, 0.1f);
}

// Some attachment points have a direction. Effects have to follow it on units of both teams.
TEST_F(EffectsTest, EffectIsPlacedAndAimedByItsPoint) {
  Write("Muzzle", R"({"BaseEffect": {}, "PoiList": {"PoiName": "barrel"}, "children": {"Tip": {"at": [1, 0]}}})");
  Write("HPEffect", R"({"BaseEffect": {}, "PoiList": {"PoiName": "barrel"}})");
  Write("Lost", R"({"BaseEffect": {"Point": "tail"}})");
  // The barrel at (2, 1) is aimed at (3, 0), so its direction is (1, -1), 45 degrees downwards.
  world.Assets.AddText("Prefabs/Test/Gunner.json",
                       R"({"Visual": {"Pois": ["barrel"], "PoisVec": [{"PoiFrom": "barrel", "PoiTo": "aim"}]},
    "children": {"barrel": {"at": [2, 1]}, "aim": {"at": [3, 0]}}})");
  for (Battle::CombatSide side : {Battle::CombatSide::Player, Battle::CombatSide::Enemy}) {
    Ref<Visual> unit = Instantiate(world.Templates.Load("Prefabs/Test/Gunner"))->Get<Visual>();
    unit->Init(context);
    unit->SetTeam(side);
    unit->Health = unit->MaxHealth = 10;
    float ahead = side == Battle::CombatSide::Player ? 1 : -1;
    // Tip lies on the x axis of the effect, so its distance from the effect shows where the effect
    // points. For the enemy x is mirrored, and the factor makes both teams comparable.
    auto expectAim = [&](const Ref<Object>& muzzle) {
      Vector3 direction = muzzle->Find("Tip")->Position() - muzzle->Position();
      EXPECT_NEAR(muzzle->Position().x, 2 * ahead, 0.01f);
      EXPECT_NEAR(direction.x * ahead, -direction.y, 0.01f);
      EXPECT_LT(direction.y, -0.5f);
    };
    expectAim(manager->StartStatusEffect(unit.Get(), "Muzzle", "Status", true, nullptr)->Go());
    manager->StartHPEffect(unit.Get(), 12);
    EXPECT_NEAR(world.Find("HPEffect")->Position().x, 2 * ahead, 0.01f);
    manager->ReleaseAll();
    Frames(1);
    // Position and direction must be the same whether the effect is attached to the body or placed
    // in the world.
    for (bool inWorld : {false, true}) {
      Ref<Object> muzzle = world.Templates.Load(Paths::EffectDir + std::string("Muzzle"));
      manager->OnAnimStartEffect(
          {.Body = unit, .Id = "Clip", .Template = muzzle, .Container = "barrel", .WorldSpace = inWorld, .Scale = 2});
      Ref<Object> shown = manager->GetEffect("Clip")->Go();
      expectAim(shown);
      EXPECT_EQ(shown->LocalScale().y, 1);
      manager->Cancel("Clip");
      Frames(2);
    }
  }
  // Checked before the last effect, which names a point that this body wasn't given. Starting it
  // must simply not crash.
  EXPECT_TRUE(world.Templates.Problems.empty());
  manager->StartStatusEffect(Body(1).Get(), "Lost", "", true, nullptr);
}

TEST_F(EffectsTest, TrailIsAsWideAsTheWeapon) {
  Write("Stroke", R"({"BaseEffect": {}, "TrailEffect": {}, "TrailRenderer": {"StartWidth": 0.3, "EndWidth": 0.1}})");
  Ref<Visual> bare = Body(1), armed = Body(2);
  // The end of the weapon is sqrt(0.36 + 0.64) = 1 away from the point, so both widths become 1.
  // The body without a TrailEnd keeps the widths of the template.
  Object::New("TrailEnd", armed->Poi("topCenter"))->SetLocalPosition({0.6f, 0.8f});
  for (const auto& [body, start, end] : {std::tuple(armed, 1.f, 1.f), {bare, 0.3f, 0.1f}}) {
    manager->OnAnimStartEffect({.Body = body,
                                .Id = "Stroke",
                                .Template = world.Templates.Load(Paths::EffectDir + std::string("Stroke")),
                                .Container = "topCenter"});
    Ref<TrailRenderer> trail = manager->GetEffect("Stroke")->Go()->Get<TrailRenderer>();
    EXPECT_FLOAT_EQ(trail->StartWidth, start);
    EXPECT_FLOAT_EQ(trail->EndWidth, end);
    manager->Cancel("Stroke");
    Frames(2);
  }
}

TEST_F(EffectsTest, ShakeEndsWithCameraAtItsPosition) {
  Write("Shake", R"({"BaseEffect": {"Duration": 5}, "ShakeEffect": {"ShakeAmount": 1, "DecreaseFactor": 0.9}})");
  // The comparisons with this position are exact. Adding an offset and subtracting it again could
  // leave a rounding error, which would add up over many frames.
  Vector3 home(1.1f, 2.3f, -10);
  camera->Owner()->SetPosition(home);
  manager->StartWorldPositionEffect({}, "Shake", false, "Shake");
  int moved = 0;  // The number of shaken frames. The camera is only moved while a frame is rendered.
  auto countMove = [&] { moved += camera->Owner()->Position() != home; };
  world.Draw.Add(countMove);
  for (int i = 0; i < 40; i++) {
    Frames(1);
    EXPECT_EQ(camera->Owner()->Position(), home);
  }
  // The shake fades out after about half a second, long before the 5 s of the effect are over.
  EXPECT_NEAR(moved, 15, 1);
  EXPECT_EQ(camera->Owner()->Position(), home);

  // The camera doesn't shake while the battle is paused.
  manager->StartWorldPositionEffect({}, "Shake", false, "Shake");
  Frames(3);
  manager->Pause(0);
  std::set<float> positions;
  auto recordPosition = [&] { positions.insert(camera->Owner()->Position().x); };
  world.Draw.Add(recordPosition);
  Frames(5);
  // The five frames were drawn at one position. It may still be off the camera's home, since
  // pausing freezes the shake.
  EXPECT_EQ(positions.size(), 1u);
  manager->Resume();
  manager->ReleaseAll();

  // Cancel the shake early, after the player has moved the camera.
  manager->StartWorldPositionEffect({}, "Shake", false, "Shake");
  Frames(3);
  camera->Owner()->SetPosition(camera->Owner()->Position() + Vector3(2, 0, 0));
  Frames(2);
  manager->ReleaseAll();
  // 1.1 + 2 = 3.1: ending the shake must keep the player's movement and not return to the position
  // from before the shake.
  EXPECT_NEAR(camera->Owner()->Position().x, 3.1f, 1e-5f);
}

// The screen stays dark between aiming a spell and casting it.
TEST_F(EffectsTest, ScreenStaysDarkWhenSpellIsCast) {
  manager->StartFadeOutEffect("FadeScreenEffect");
  Frames(12);
  // Cancelling starts to brighten the screen, and the spell started one frame later brings its own
  // darkness. The overlay must not become visibly lighter between the two.
  manager->Cancel("FadeScreenEffect");
  Frames(1);
  manager->StartAimedPositionalCastEffect(0, {.Type = "Freeze"});
  Ref<SpriteRenderer> overlay = world.Find("Shade", Include::Inactive)->Get<SpriteRenderer>();
  for (int i = 0; i < 10; i++) {
    Frames(1);
    EXPECT_GT(overlay->Color.a, 0.33f) << i;
  }
}

TEST_F(EffectsTest, AimingReusesOneDarkOverlay) {
  // Counts the root objects by name, as a second overlay would appear there beside the first.
  auto countOverlays = [&] {
    int count = 0;
    for (const Ref<Object>& root : world.Roots()) count += root->Name == "Shade";
    return count;
  };
  for (int i = 0; i < 20; i++) {
    manager->StartFadeOutEffect("FadeScreenEffect");
    Frames(12);
    Ref<SpriteRenderer> overlay = world.Find("Shade", Include::Inactive)->Get<SpriteRenderer>();
    EXPECT_GT(overlay->Color.a, 0.4f);
    manager->Cancel("FadeScreenEffect");
    Frames(12);
    // The overlay is switched off but not destroyed, so the next round can use it again. That is
    // why the lookup above includes inactive objects.
    EXPECT_FALSE(overlay->IsEnabled());
    EXPECT_EQ(countOverlays(), 1);
  }
}

TEST_F(EffectsTest, EffectChainStartsEffectsOnTimeAndEndsWithThem) {
  auto play = [this](const char* name, const char* independent) {
    Write(name, R"({"BaseEffect": {}, "EffectChainer": {"KeepEffectsIndependent": )" + std::string(independent) +
                    R"(, "Effects": [
      {"Prefab": "Prefabs/Battle/Effects/Spark"}, {"Time": 0.15, "Prefab": "Prefabs/Battle/Effects/Spark", "Scale": 2},
      {"Time": 0.6, "Prefab": "Prefabs/Battle/Effects/Spark"}]}})");
    manager->StartWorldPositionEffect({3, 0, 0}, name, false, name);
    std::string counts;
    // The counts are taken after 2, 5, 9, 14, 19 and 27 frames and include the chain itself. The
    // second Spark starts at 0.15 s, so 5 frames give three, and the first has ended by 9 frames.
    for (int frames : {2, 3, 4, 5, 5, 8}) {
      Frames(frames);
      counts += std::to_string(manager->RunningCount());
    }
    return counts;
  };
  EXPECT_EQ(play("Storm", "false"), "232000");  // No effect was running any more, so the last entry wasn't started.
  // Here the chain outlives the gap and is alone after 14 frames. It starts the last Spark at 0.6
  // s and then ends, so one effect is left after 19 frames and none after 27.
  EXPECT_EQ(play("Fireworks", "true"), "232110");
}

TEST_F(EffectsTest, AnimationOfEffectStartsAndEndsOthers) {
  Write("Torch", R"({"BaseEffect": {"Duration": 1}, "children": {"Tip": {"at": [0, 2]}}})");
  auto count = [&] { return manager->RunningCount(); };
  Ref<Object> torch = manager->StartWorldPositionEffect({3, 0, 0}, "Torch", false, "")->Go();
  ClipEvent event{.Text = "Tip", .Asset = Paths::EffectDir + std::string("Sign"), .Clip = "Burn"};
  auto call = [&](const char* operation) {
    event.Call = operation;
    EXPECT_TRUE(torch->Call(event));
    Frames(1);
  };
  // Both pairs of operations must behave alike. The two rounds take 24 frames together, which is
  // less than the 30 frames of the torch.
  for (auto [start, end] :
       {std::pair("OnStartEffectEvent", "OnEndEffectEvent"), std::pair("OnTrailEffectStart", "OnTrailEffectEnd")}) {
    call(start);
    EXPECT_EQ(count(), 2);
    Ref<Object> sign = torch->Find("Tip")->Child(0);
    // The effect sits at the part named in the event: the torch at (3, 0) plus its tip at (0, 2).
    EXPECT_EQ(sign->Position(), Vector3(3, 2, 0));
    call(end);
    EXPECT_EQ(count(), 1);
    Frames(10);
    EXPECT_FALSE(sign->IsActiveSelf());
  }
  call("OnStartEffectEvent");
  Frames(30);
  EXPECT_EQ(count(), 0);  // The torch has ended, and so has the effect at its tip.
}

TEST_F(EffectsTest, EffectWithIgnoreFlipIsNeverMirrored) {
  Write("Letters", R"({"BaseEffect": {"IgnoreFlip": true}})");
  for (const char* name : {"Letters", "Spark"}) {
    Ref<Object> effect = manager->StartWorldPositionEffect({}, name, false, "")->Go();
    // With false as third argument Spark is mirrored, which shows as a negative x scale, while
    // Letters must keep a positive one.
    EXPECT_EQ(effect->Scale().x > 0, name == std::string("Letters"));
  }
}

TEST_F(EffectsTest, ReusedProjectileEffectStartsAtSamePosition) {
  Ref<Visual> vampire = Fighter("Peasant1"), target = Fighter("Golem1");
  target->Position = 6;
  Frames(2);
  auto startEffect = [&] {
    manager->StartStatusEffect(vampire.Get(), "Vampire1", "Flies", true, target.Get());
    // The positions are taken right after the start, before any frame can move the parts. Inactive
    // parts count as well, since they may appear later.
    std::vector<float> positions;
    for (const Ref<PointFollower>& part :
         manager->GetEffect("Flies")->Go()->FindAllInChildren<PointFollower>(Include::Inactive))
      positions.push_back(part->Owner()->Position().x);
    // Two seconds let the effect finish, so that the second start can reuse it. Parts left at the
    // target would then give other positions.
    Frames(60);
    return positions;
  };
  EXPECT_EQ(startEffect(), startEffect());
}

TEST_F(EffectsTest, BeamGrowsUntilItHits) {
  Write("Ray",
        R"({"BaseEffect": {}, "ScalingBeamEffect": {"ScalingPart": "Beam", "Speed": 10}, "children": {"Beam": {}}})");
  Ref<Visual> unit = Body(1), other = Body(2);
  other->Position = 5;
  Ref<Object> ray = manager->StartStatusEffect(unit.Get(), "Ray", "Ray", true, other.Get())->Go();
  Frames(9);
  // At a speed of 10, 9 frames or 0.3 s give a length of 3. The target at distance 5 is reached
  // after 15 frames, so the beam is gone after 17.
  EXPECT_NEAR(ray->Find("Beam")->LocalScale().x, 3, 0.01f);
  Frames(8);
  EXPECT_FALSE(manager->GetEffect("Ray"));
}

TEST_F(EffectsTest, CollectibleBurstsOnceAndDisappears) {
  manager->StartCollectibleEffect({2, 0, 0});
  ASSERT_EQ(manager->RunningCount(), 1);
  Ref<Object> coin = world.Find("CollectibleEffect");
  Frames(60);
  // The second tap must not start another burst. The coin has waited two seconds by then without
  // disappearing.
  for (int tap = 0; tap < 2; tap++) coin->Get<CollectEffect>()->PointerDown();
  int number = std::stoi(coin->Find("Number")->Get<WorldText>()->Value);
  EXPECT_TRUE(number >= 100 && number < 200) << number;
  Frames(50);
  // The burst is still shown after 50 frames and has ended after 65.
  EXPECT_EQ(manager->RunningCount(), 1);
  Frames(15);
  EXPECT_EQ(manager->RunningCount(), 0);
}

// If an effect loses its body while it ends, it must return to the pool only once. Otherwise two bodies would share it.
TEST_F(EffectsTest, BodiesDontShareStatusEffects) {
  Ref<Visual> first = Body(1), second = Body(2), third = Body(3);
  manager->StartStatusEffect(first.Get(), "Sign", "", true, nullptr);
  Frames(2);
  // A changed Id means that the body now stands for another unit, so the effect has lost it.
  first->Id = 4;
  Frames(20);
  Ref<IEffect> sign = manager->StartStatusEffect(second.Get(), "Sign", "", true, nullptr);
  EXPECT_NE(manager->StartStatusEffect(third.Get(), "Sign", "", true, nullptr), sign);
}

TEST_F(EffectsTest, ReusedEffectDoesntAllocate) {
  Ref<Visual> unit = Body(1);
  auto show = [&] {
    manager->StartStatusEffect(unit.Get(), "Sign", "Sign1", true, nullptr);
    manager->StartFlashEffect(unit.Get(), red, 0.1f);
    Frames(5);
    manager->Cancel("Sign1");
    Frames(12);
  };
  // The first rounds may allocate while objects are created and containers grow. Each round ends
  // with 12 frames, more than the end phase of Sign, so that the effect is back in the pool.
  for (int i = 0; i < 3; i++) show();
  size_t before = allocations.load();
  manager->StartStatusEffect(unit.Get(), "Sign", "Sign1", true, nullptr);
  manager->StartFlashEffect(unit.Get(), red, 0.1f);
  EXPECT_EQ(allocations.load() - before, 0u);
}

TEST_F(EffectsTest, PerkEffectStartsAtItsEvent) {
  Write("Strong1", R"({"BaseEffect": {"Duration": 0.2, "PerkEvent": "OnHitting", "IsImpact": true}})");
  Write("Proud1", R"({"BaseEffect": {"PerkEvent": "always"}})");
  Ref<Visual> unit = Body(5), other = Body(6);
  std::vector<std::string> perks = {"Strong1", "Proud1", "Hidden1"};
  Frames(30);
  manager->StartPerkEffects(unit.Get(), perks, "attack", other.Get());
  // Neither perk belongs to this event, so nothing may start.
  EXPECT_EQ(manager->RunningCount(), 0);
  manager->StartPerkEffects(unit.Get(), perks, "OnHitting", other.Get());
  // The name is made of the perk and the Id of the body that carries the effect. An impact sits on
  // the unit that was hit, hence 6 and not 5.
  ASSERT_TRUE(manager->GetEffect("Strong16"));
  EXPECT_EQ(manager->GetEffect("Strong16")->AttachedBody(), other);
  // Seen from the unit that was hit, the impact points backwards.
  EXPECT_LT(manager->GetEffect("Strong16")->Go()->Scale().x, 0);
  // The effect itself is over after 6 frames, so the missing repetition isn't caused by one that
  // is still running.
  Frames(20);
  manager->StartPerkEffects(unit.Get(), perks, "OnHitting", other.Get());  // The effect isn't repeated so soon.
  EXPECT_EQ(manager->RunningCount(), 0);
  manager->StartPerkEffects(unit.Get(), perks, "arrival", nullptr);
  manager->Pause(0);
  Frames(30);
  // The effect doesn't start while the battle is paused, although a full second passes. It has to
  // follow after the battle resumes.
  EXPECT_FALSE(manager->GetEffect("Proud15"));
  manager->Resume();
  Frames(30);
  EXPECT_TRUE(manager->GetEffect("Proud15"));
}

TEST_F(EffectsTest, HundredEffectsAreFast) {
  std::vector<Ref<Visual>> units;
  // With 100 effects on 60 bodies, 40 of them carry two. Each effect gets a name of its own.
  for (int i = 0; i < 60; i++) units.push_back(Body(i));
  for (int i = 0; i < 100; i++)
    manager->StartStatusEffect(units[size_t(i % 60)].Get(), "Sign", "Sign" + std::to_string(i), true, nullptr);
  Frames(20);
  double began = Clock::RealSeconds(), spent = 0;
  for (int i = 0; i < 100; i++) {
    world.RunFrame(1 / 30.0);
    began = Clock::RealSeconds();
    // Just the manager's update is timed, without the frame of the world. The average over 100
    // frames has to stay below 1.5 ms.
    manager->Update();
    spent += Clock::RealSeconds() - began;
  }
  EXPECT_LT(spent / 100, 0.0015) << "seconds a frame";
  // The sum covers 100 frames, so the factor 1e4 gives microseconds for one frame.
  RecordProperty("microseconds", int(spent * 1e4));
}

TEST_F(EffectsTest, BattlesDontLeakEffects) {
  std::map<std::string, int> first;
  for (int battle = 0; battle < 3; battle++) {
    Ref<Visual> unit = Body(1);
    for (int i = 0; i < 5; i++) {
      manager->StartStatusEffect(unit.Get(), i % 2 ? "Sign" : "Spark", "Sign", true, nullptr);
      manager->StartFadeOutEffect("Fade");
      Frames(3);
    }
    // The body goes first, so the manager has to release effects whose body no longer exists.
    unit->Owner()->Destroy();
    manager->ReleaseAll();
    Frames(2);
    auto left = world.Templates.LiveCopies();
    // Pools may keep copies after a battle. The first one sets the expected number for each
    // template, and later battles must not add to it.
    if (battle == 0) first = left;
    EXPECT_EQ(left, first);
    EXPECT_EQ(manager->RunningCount(), 0);
  }
}
