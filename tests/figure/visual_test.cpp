/*
 * Checks how a unit's visual turns calls and values from the battle into animation, colors, bars,
 * sounds and effects. A typical test builds a unit from a template, initializes it with a context
 * of fakes, changes its position, health or state, runs frames and then looks at the scene or at
 * the calls that the fakes have recorded. Many results only appear after a frame, so the waiting
 * times are chosen to match the speeds of animations and bars. Projectiles, skin colors, range
 * effects and faces are tested on their own objects.
 */
#include "figure/visual.h"

#include <gtest/gtest.h>

#include "engine/draw/camera.h"
#include "engine/draw/scene_renderer.h"
#include "fake_battle.h"
#include "figure/bar.h"
#include "figure/color_filter_addon.h"
#include "figure/destruction_component.h"
#include "figure/figure.h"
#include "figure/projectile_visual.h"
#include "figure/props.h"
#include "figure/prototype.h"
#include "figure/skin_color.h"
#include "figure/unit_addons.h"
#include "figure_world.h"
#include "res/object_pool.h"

using namespace Engine;
using namespace App::Vis;
using App::Battle::AnimationStates;
using App::Battle::CombatSide;

namespace {

struct VisualTest : FigureWorld {
  VisualTest() {
    // Both entries point to the same fake, so a call is recorded in one place whichever entry the
    // visual uses.
    context.Effects = {&effects, &effects};
    context.Sounds = {&sounds, &sounds};
  }
  // Each text gets a path of its own, such as Prefabs/Test/Made1, so a test can make several
  // templates without one taking the place of another.
  Ref<Object> Template(const std::string& text) {
    std::string path = "Prefabs/Test/Made" + std::to_string(++templateCount);
    world.Assets.AddText(path + ".json", text);
    return world.Templates.Load(path);
  }
  // The changes are pasted into the JSON object behind its first entry. They must therefore be
  // empty or start with a comma.
  Ref<Visual> Make(const std::string& changes = "") {
    return Instantiate(Template(R"({"is": "Prefabs/Battle/Units/Visuals/Peasant1")" + changes + "}"))->Get<Visual>();
  }
  // Returns the same unit, so that the call can wrap Make. Some tests call it again on a used
  // unit, which puts its health back to 100 of 100.
  Ref<Visual> InitUnit(Ref<Visual> unit, CombatSide side = CombatSide::Player) {
    unit->UseHealthBar = true;
    unit->Init(context);
    unit->SetTeam(side);
    unit->Health = unit->MaxHealth = 100;
    return unit;
  }
  // Runs whole frames of 0.05 seconds. The margin of 0.001 keeps rounding errors in the sum from
  // adding a frame: for 0.1, the loop runs at 0 and 0.05 and then stops.
  void Seconds(float seconds) {
    for (float t = 0; t < seconds - 0.001f; t += 0.05f) world.RunFrame(0.05);
  }
  // Units turn around by mirroring, so a negative x scale at the root means that the unit looks
  // left.
  static bool LooksLeft(const Ref<Visual>& unit) { return unit->Owner()->LocalScale().x < 0; }

  FakeEffects effects;
  FakeSounds sounds;
  Context context;
  int templateCount = 0;
};

}  // namespace

TEST_F(VisualTest, FollowsSimulatedPosition) {
  Ref<Visual> unit = InitUnit(Make(R"(, "Visual": {"BoxDef": [1, 2]})"), CombatSide::Enemy);
  unit->SetPositionY(-0.5f);
  unit->Position = 3;
  Vector3 foot = unit->Poi("pivot")->Position();  // Correct even before the first frame.
  EXPECT_FLOAT_EQ(foot.x, 3);
  EXPECT_FLOAT_EQ(foot.y, -0.5f);
  EXPECT_EQ(unit->Box().Size(), Vector2(1, 2));
  EXPECT_FLOAT_EQ(unit->Poi("SfxVisual")->Position().y, unit->Center()->Position().y + 2);
}

// The upper body stops for a moment at each hit. This must not change the animation that follows.
TEST_F(VisualTest, HitsLeavePoseUnchanged) {
  // The rested unit is the reference. Both later get the same states at the same time, so a
  // difference in their poses can only come from the hits.
  Ref<Visual> fighter = InitUnit(Make()), rested = InitUnit(Make());
  for (int hit = 0; hit < 3; hit++) {
    fighter->SetAnimationState(AnimationStates::ToAttacking);
    // After 0.4 seconds the attack is still playing, so the hit interrupts a moving upper body and
    // not a resting one.
    Seconds(0.4f);
    fighter->OnDamage(10);
    Seconds(0.6f);
  }
  for (const Ref<Visual>& unit : {fighter, rested}) unit->SetAnimationState(AnimationStates::ToIdle);
  Seconds(1);
  for (const Ref<Visual>& unit : {fighter, rested}) unit->SetAnimationState(AnimationStates::ToDying);
  // Compares the poses during 30 * 0.05 = 1.5 seconds of dying, because a wrong offset could show
  // up in the middle of the clip and be gone at its end.
  for (int i = 0; i < 30; i++) {
    Seconds(0.05f);
    for (const char* partName : {"Unit-Torso", "Unit-Head", "ArmBack", "Shadow"}) {
      Ref<Object> fighterPart = fighter->Owner()->Find(partName), restedPart = rested->Owner()->Find(partName);
      ASSERT_NEAR(fighterPart->LocalRotation(), restedPart->LocalRotation(), 0.1f) << partName;
      ASSERT_NEAR(fighterPart->LocalScale().x, restedPart->LocalScale().x, 0.01f) << partName;
      // Catches a scale that grows in both units alike, which the comparison between them can't
      // notice.
      ASSERT_LT(fighterPart->LocalScale().x, 2) << partName;
    }
  }
}

// A unit is pushed away from its attacker, on whichever side that is. A golem moves less than a peasant.
TEST_F(VisualTest, RecoilsAwayFromAttacker) {
  // Returns the largest shift of the unit's center within 5 * 0.02 = 0.1 seconds after the hit.
  // The sign tells the direction: negative is to the left, away from an attacker on the right.
  auto push = [&](const std::string& body, float attackerPosition) {
    Ref<Visual> unit =
        InitUnit(Instantiate(Template(R"({"is": "Prefabs/Battle/Units/Visuals/)" + body + R"("})"))->Get<Visual>());
    Ref<Visual> attacker = InitUnit(Make(), CombatSide::Enemy);
    attacker->Position = attackerPosition;
    // Lets the unit settle first. Otherwise, the start of its idle animation could be measured as
    // part of the push.
    Seconds(0.5f);
    float before = unit->Center()->Position().x, furthest = 0;
    // The attacker has to be known before the damage arrives, because OnDamage only gets an amount
    // and no direction.
    unit->OnStruckBy(*attacker);
    unit->OnDamage(60);
    for (int i = 0; i < 5; i++) {
      world.RunFrame(0.02);
      float distance = unit->Center()->Position().x - before;
      // Compares sizes without their signs, but stores the signed value, so that pushes to the
      // left are found as well.
      if (std::abs(distance) > std::abs(furthest)) furthest = distance;
    }
    return furthest;
  };
  EXPECT_LT(push("Peasant1", 1), -0.1f);
  EXPECT_GT(push("Peasant1", -1), 0.1f);
  // Both values are negative here. If the peasant moves by -0.2, the golem has to stay above
  // -0.16.
  EXPECT_GT(push("Golem1", 1), 0.8f * push("Peasant1", 1));
}

TEST_F(VisualTest, WalkAnimationFollowsVisibleMovement) {
  Ref<Visual> unit = InitUnit(Make());
  unit->SetAnimationState(AnimationStates::ToRunning);
  // Moves the unit for 20 frames, or one second, at a speed in units per second. The battle state
  // remains ToRunning all the time, so only the movement can change the animation.
  auto walk = [&](float speed) {
    for (int i = 0; i < 20; i++) {
      unit->Position += 0.05f * speed;
      Seconds(0.05f);
    }
    return unit->AnimatorWrapper.State();
  };
  EXPECT_EQ(walk(1), "Move");
  EXPECT_EQ(walk(0), "Idle");  // Another unit is in the way.
  EXPECT_EQ(walk(-1), "Back");
  EXPECT_EQ(walk(1), "Move");

  Ref<Object> figure = unit->Owner()->Find("Figure");
  EXPECT_EQ(figure->LocalPosition().y, 0);
  // A shift of 0.4 within one frame of 0.05 seconds is a speed of 8 units per second. The figure
  // is then lifted inside the unit, while the unit's own position stays on the ground.
  unit->Position -= 0.4f;  // Faster than any walk, so the unit was thrown back.
  Seconds(0.2f);
  EXPECT_GT(figure->LocalPosition().y, 0.2f);
}

TEST_F(VisualTest, FearTurnsUnitUntilLastOneEnds) {
  for (CombatSide side : {CombatSide::Player, CombatSide::Enemy, CombatSide::Neutral}) {
    Ref<Visual> unit = InitUnit(Make(), side);
    // Fear turns a player's unit to the left and an enemy to the right. A neutral unit looks to
    // the right in both cases.
    bool looksLeftNormally = side == CombatSide::Enemy, looksLeftInFear = side == CombatSide::Player;
    struct Step {
      void (Visual::*call)();
      bool looksLeft;
    };
    // Fears are counted: after two of them, the first removal changes nothing and the second turns
    // the unit back. The third removal has no fear left to remove and must not push the count
    // below zero, or the next fear would only bring it back to zero and not turn the unit.
    for (Step step : {Step{&Visual::OnFearApplied, looksLeftInFear},
                      {&Visual::OnFearApplied, looksLeftInFear},
                      {&Visual::OnFearRemoved, looksLeftInFear},
                      {&Visual::OnFearRemoved, looksLeftNormally},
                      {&Visual::OnFearRemoved, looksLeftNormally},
                      {&Visual::OnFearApplied, looksLeftInFear}}) {
      ((*unit).*step.call)();
      world.RunFrame(0.05);
      EXPECT_EQ(LooksLeft(unit), step.looksLeft);
    }
  }
}

TEST_F(VisualTest, FollowsSimulationUntilBattleIsLost) {
  Ref<Visual> unit = InitUnit(Make());
  // The order of the steps matters, because None has no trigger of its own and keeps the one from
  // the step before, here Attack.
  for (auto [state, trigger] : {std::pair(AnimationStates::ToRunning, "Move"),
                                {AnimationStates::ToSpecial, "Move"},
                                {AnimationStates::ToStunned, "Daze"},
                                {AnimationStates::CharacterCast, "Cast"},
                                {AnimationStates::ToAttacking, "Attack"},
                                {AnimationStates::None, "Attack"}}) {
    unit->SetAnimationState(state);
    EXPECT_EQ(unit->AnimatorTrigger, trigger);
  }
  // From here on, the unit ignores states from the simulation and stays dead until Reset.
  unit->KillAfterLostBattle();
  unit->SetAnimationState(AnimationStates::ToIdle);
  EXPECT_EQ(unit->AnimatorTrigger, "Die");
  unit->Reset();
  unit->SetAnimationState(AnimationStates::ToIdle);
  EXPECT_EQ(unit->AnimatorTrigger, "Idle");
}

TEST_F(VisualTest, TriggerCanBeReplacedInAState) {
  // Both entries match the same state and trigger. The first one in the list wins, so Cast is
  // expected and not Move.
  Ref<Visual> unit = InitUnit(Make(R"(, "AnimationTriggerModifier": {"Triggers": [
      {"SourceState": "Attack", "TriggerName": "Idle", "ModifiedTrigger": "Cast"}, {"SourceState": "Attack", "TriggerName": "Idle", "ModifiedTrigger": "Move"}]})"));
  unit->SetAnimationState(AnimationStates::ToIdle);
  EXPECT_EQ(unit->AnimatorTrigger, "Idle");
  unit->SetAnimationState(AnimationStates::ToAttacking);
  // The replacement depends on the state that the animator is in, so it gets a frame to enter
  // Attack. The Idle trigger above was kept because the unit hadn't attacked yet.
  world.RunFrame(0.05);
  unit->SetAnimationState(AnimationStates::ToIdle);
  EXPECT_EQ(unit->AnimatorTrigger, "Cast");
}

TEST_F(VisualTest, KeepsAnimatorSpeedThroughPausesAndSlowMotion) {
  Ref<Visual> unit = InitUnit(Make());
  auto speed = [&] { return unit->AnimatorWrapper.GetSpeed(); };
  unit->SetAnimatorSpeed(1.5f);  // A spell has made the unit faster.
  // A pause sets the speed of the animator to 0, but the unit remembers its own 1.5 for the time
  // after the pause.
  unit->PauseAnimator();
  EXPECT_EQ(speed(), 0);
  unit->SetAnimatorSpeedExtern();
  EXPECT_EQ(speed(), 1.5f);
  // The coefficient is multiplied with the unit's own speed when the speed is next applied: 1.5 *
  // 0.5 = 0.75. It doesn't replace the stored 1.5.
  context.SpeedCoef = 0.5f;
  unit->SetAnimatorSpeedExtern();
  EXPECT_EQ(speed(), 0.75f);
  unit->PauseAnimator();
  // Setting a speed also ends the pause, and the slow motion still applies: 2 * 0.5 = 1.
  unit->SetAnimatorSpeed(2);  // The tutorial lets one unit move while the others are paused.
  EXPECT_EQ(speed(), 1);
}

TEST_F(VisualTest, FindsPointsByPresetAndNumber) {
  Ref<Visual> unit = Make(R"(, "Visual": {"Pois": ["A/*"], "PoisVec": [
      {"PoiFrom": "A/attack[1]", "PoiTo": "A/to"}, {"PoiFrom": "A/attack[0]", "PoiTo": "A/to"}, {"PoiFrom": "A/shot", "PoiTo": "A/attack_gold"}]},
      "children": {"A": {"children": {"attack": {}, "attack_gold": {}, "attack[0]": {}, "attack[1]": {}, "to": {}, "shot": {}}}})");
  // The name has to match as a whole. Points such as attack_gold and attack[0] also begin with
  // attack, but aren't taken for it.
  EXPECT_EQ(unit->Poi("attack")->Name, "attack");
  EXPECT_FALSE(unit->Poi("icon"));
  auto all = unit->PoiVecList("attack");
  ASSERT_EQ(all.size(), 2);
  // The pairs are ordered by their numbers, although the template lists [1] before [0]. The pair
  // that starts at shot isn't one of them.
  EXPECT_EQ(all[0]->PoiFrom->Name, "attack[0]");
  EXPECT_TRUE(unit->PoiVecList("ability").empty());

  // With a preset, the point whose name ends in the preset is preferred. The pair from shot now
  // belongs to attack as well, because it leads to attack_gold.
  Ref<Object> prototype = Template(R"({"Prototype": {"VisualPreset": "gold"}})");
  unit->Prototype = prototype->Get<Prototype>();
  EXPECT_EQ(unit->Poi("attack")->Name, "attack_gold");
  EXPECT_EQ(unit->PoiVec("attack")->PoiFrom->Name, "shot");
}

TEST_F(VisualTest, CalculatesHealthPercentage) {
  Ref<Visual> unit = InitUnit(Make());
  // Percentages are rounded down, so 999 of 1000 is 99, but a unit that is still alive shows at
  // least 1. A maximum of 0 gives 0 instead of a division by zero. 29 of 100 is a trap for
  // floating point: 0.29 * 100 is slightly below 29 in doubles and would be cut to 28.
  for (auto [health, maximum, percent] :
       {std::tuple(1, 1000, 1), {0, 1000, 0}, {5, 0, 0}, {999, 1000, 99}, {29, 100, 29}, {-5, 100, -5}}) {
    unit->Health = health;
    unit->MaxHealth = maximum;
    EXPECT_EQ(unit->HealthInPercentage(), percent) << health << " of " << maximum;
  }
}

TEST_F(VisualTest, DefeatedSummonerDiesOnce) {
  Ref<Visual> summoner = InitUnit(Make(R"(, "Visual": {"Type": "Character"})"));
  int damaged = 0;
  std::vector<float> hits;
  summoner->OnVisualDamaged.Add([&](Visual&) { damaged++; });
  summoner->OnVisualHit.Add([&](Visual&, float left) { hits.push_back(left); });
  // Both calls report a hit with the share of health that is left, first 100 of 100 as 1 and then
  // 0 of 100 as 0. Only one of them counts as damage.
  summoner->OnDamage(0);
  summoner->Health = 0;
  summoner->OnDamage(100);
  EXPECT_EQ(summoner->AnimatorTrigger, "Die");
  EXPECT_EQ(damaged, 1);
  EXPECT_EQ(hits, (std::vector<float>{1, 0}));
}

TEST_F(VisualTest, ClipEventsStartSoundsAndEffects) {
  world.Assets.AddText("Prefabs/Test/Dust.json", "{}");
  Ref<Visual> unit = InitUnit(Make()), other = InitUnit(Make(), CombatSide::Enemy);
  unit->SetAnimationState(AnimationStates::ToAttacking);
  Seconds(0.5f);
  EXPECT_NE(sounds.Calls.find("attack"), std::string::npos);

  // Take returns the recorded calls and forgets them, so the next check isn't disturbed by effects
  // of the attack.
  effects.Take();
  ClipEvent event{.Text = "center", .Value = 0.5f, .Asset = "Prefabs/Test/Dust", .Clip = "Death"};
  unit->OnStartEffectEvent(event);
  unit->OnEndEffectEvent(event);
  // The id consists of the clip, the last part of the asset path and the id of the object. Start
  // and end build it in the same way, which is how the end finds its effect.
  std::string id = "DeathDust" + std::to_string(unit->Owner()->Id);
  EXPECT_EQ(effects.Take(), "start " + id + ", end " + id);
  EXPECT_EQ(effects.Started.back().Scale, 0.5f);
  event.Text = "";
  // A value of 0 means that the event sets no scale, so the effect gets its normal size of 1 and
  // doesn't vanish.
  event.Value = 0;
  other->OnStartEffectEvent(event);
  // The other unit plays the same clip with the same effect. Only the object's id keeps the two
  // effects apart, so that one unit can't end the effect of the other.
  EXPECT_NE(effects.Take(), "start " + id);
  EXPECT_EQ(effects.Started.back().Scale, 1);
}

TEST_F(VisualTest, StateEffectLastsAsLongAsState) {
  world.Assets.AddText("Prefabs/Test/Stars.json", "{}");
  Ref<Object> prototype =
      Template(R"({"Prototype": {"StateEffects": [{"State": "Dazed", "EffectPrefab": "Prefabs/Test/Stars"}]}})");
  Ref<Visual> unit = Make();
  unit->Prototype = prototype->Get<Prototype>();
  InitUnit(unit);
  std::string id = "DazedStars" + std::to_string(unit->Owner()->Id);
  unit->SetAnimationState(AnimationStates::ToStunned);
  // The effect belongs to the state of the animator, not to the call, so it starts and ends in the
  // frames after a change.
  Seconds(0.1f);
  EXPECT_EQ(effects.Take(), "start " + id);
  unit->SetAnimationState(AnimationStates::ToIdle);
  Seconds(0.1f);
  EXPECT_EQ(effects.Take(), "end " + id);
}

TEST_F(VisualTest, OutlineShowsSideWhateverTheTint) {
  // Draws the figure into a list of vertices without a screen. The current color is passed on as
  // the tint, so a tint that reached the outline would change the result.
  auto outlineColor = [](const Ref<Visual>& body) {
    Ref<Figure> figure = body->Owner()->FindInChildren<Figure>();
    Painter painter;
    figure->DrawTinted(painter, figure->Color);
    return painter.Vertices.front().Color;  // Outlines are drawn first.
  };
  const std::string summoner = R"(, "Visual": {"Type": "Character"})";
  Ref<Visual> unit = InitUnit(Make()), enemy = InitUnit(Make(), CombatSide::Enemy);
  // The last body is never initialized and has no side, so its outline shows the plain color to
  // compare with.
  uint32_t playerColor = outlineColor(unit), enemyColor = outlineColor(enemy), plainColor = outlineColor(Make());
  EXPECT_NE(playerColor, enemyColor);
  EXPECT_NE(playerColor, plainColor);
  // Summoners keep the plain outline even when they belong to a side.
  EXPECT_EQ(outlineColor(InitUnit(Make(summoner), CombatSide::Enemy)), plainColor);

  unit->CommonReset.SetColor({1, 0, 0, 1});  // A hit.
  EXPECT_EQ(outlineColor(unit), playerColor);
  unit->SetSideFlipped(true);
  EXPECT_EQ(outlineColor(unit), enemyColor);
  unit->SetSideFlipped(false);
  EXPECT_EQ(outlineColor(unit), playerColor);
  unit->Reset();
  EXPECT_EQ(outlineColor(unit), plainColor);
}

TEST_F(VisualTest, PooledUnitIsFullyReset) {
  // The same unit fights five times. The first fight creates whatever is only made once, the
  // second provides the expected numbers and the others have to match them. Objects, listeners or
  // orders that survive a fight add up and become visible.
  Lib::Res::MicroPool pool(Template(R"({"is": "Prefabs/Battle/Units/Visuals/Peasant1"})"), nullptr);
  int expectedObjects = 0, expectedListeners = 0;
  std::vector<int> expectedOrders;
  for (int fight = 0; fight < 5; fight++) {
    Ref<Visual> unit = pool.GetObject()->Get<Visual>();
    unit->SortingOrder = 5000;
    // Raises the orders as a battle does. If the unit came back without its old orders, they would
    // grow by 5000 per fight and differ from those of the second one.
    for (const auto& part : unit->Owner()->FindAllInChildren<SpriteRenderer>(Include::Inactive)) part->Order += 5000;
    InitUnit(unit);
    unit->OnAdd();
    EXPECT_TRUE(unit->IsActive());
    EXPECT_FALSE(LooksLeft(unit));
    EXPECT_EQ(unit->VisualSide, CombatSide::Player);
    std::vector<int> currentOrders;
    for (const auto& part : unit->Owner()->FindAllInChildren<Renderer>(Include::Inactive))
      currentOrders.push_back(part->Order);

    int destroyedCount = 0;
    unit->OnVisualDestroyed.Add([&](Visual&) { destroyedCount++; });
    // Nothing damages the unit in this test. The handler also has to disappear with the fight, as
    // the number of listeners shows.
    unit->OnVisualDamaged.Add([&](Visual&) { ADD_FAILURE(); });
    // Leaves an effect, a fear, a perk and a tint active on purpose, so that the unit returns to
    // the pool in the worst condition.
    unit->RegisterStatusEffect("Burns");
    unit->OnFearApplied();
    unit->ActivateManualPerk();
    unit->CommonReset.SetColor({1, 0, 0, 1});
    unit->SetAnimationState(AnimationStates::ToDying);
    Seconds(1);
    effects.Take();
    unit->Destroy();
    // The second call must do nothing: neither report the destruction again nor cancel the effect
    // twice.
    unit->Destroy();
    EXPECT_EQ(destroyedCount, 1);
    EXPECT_EQ(effects.Take(), "cancel Burns");
    world.RunFrame(0.05);

    int objectCount = 0;
    for (const auto& [path, copies] : world.Templates.LiveCopies()) objectCount += copies;
    if (fight == 1)
      expectedObjects = objectCount, expectedListeners = HandlerCounter::Count, expectedOrders = currentOrders;
    if (fight > 1) {
      EXPECT_EQ(objectCount, expectedObjects);
      EXPECT_EQ(HandlerCounter::Count, expectedListeners);
      EXPECT_EQ(currentOrders, expectedOrders);
    }
  }
  EXPECT_EQ(pool.TotalCount(), 1);
}

TEST_F(VisualTest, ReportsEachVisibilityChange) {
  SceneRenderer renderer(world);
  Object::New("Camera")->Add<Camera>();
  Ref<Visual> unit = InitUnit(Make());
  std::string seen;
  unit->BecameVisibleAction.Add([&](Visual&) { seen += "in "; });
  unit->BecameInvisibleAction.Add([&](Visual&) { seen += "out "; });
  // Only the steps that cross the edge of the view are reported: 0 enters, 1 stays inside, 50
  // leaves, 51 stays outside and the last 0 enters again.
  for (float x : {0, 1, 50, 51, 0}) {
    unit->Position = x;
    Seconds(0.15f);
  }
  EXPECT_EQ(seen, "in out in ");
}

TEST_F(VisualTest, HiddenHealthBarForgetsOldDamage) {
  Ref<Visual> unit = InitUnit(Make());
  Ref<Bar> bar = unit->GetAddon<Bar>();
  Seconds(2.9f);
  unit->Health = 50;
  unit->OnDamage(50);
  Seconds(2);  // The bar of a new unit disappears after 3 seconds, although it hasn't shown all of the damage yet.
  EXPECT_FALSE(bar->Content->IsActive());
  unit->Health = 40;
  unit->OnDamage(10);
  world.RunFrame(0.05);
  // The trail starts at the 50 percent from before this hit and shrinks for one frame: 0.5 - 0.05
  // = 0.45. If it continued where it was when the bar was hidden, it would still be close to 0.9.
  EXPECT_NEAR(bar->Trail->LocalScale().x, 0.45f, 0.06f);
}

TEST_F(VisualTest, HealthBarAppearsOnlyForChanges) {
  Ref<Visual> unit = InitUnit(Make());
  Ref<Bar> bar = unit->GetAddon<Bar>();
  ASSERT_TRUE(bar);
  auto isSeen = [&] { return bar->Content->IsActive(); };
  auto width = [](const Ref<Object>& part) { return part->LocalScale().x; };
  EXPECT_FALSE(isSeen());
  Seconds(0.9f);
  EXPECT_TRUE(isSeen());  // The bar is shown because the unit has arrived.
  Seconds(2.4f);
  EXPECT_FALSE(isSeen());

  unit->Health = 50;
  unit->OnDamage(50);
  Seconds(0.3f);
  EXPECT_TRUE(isSeen());
  // The fill jumps to the new health at once, 50 of 100. Only the trail behind it takes time.
  EXPECT_FLOAT_EQ(width(bar->Fill), 0.5f);
  // The lost health immediately begins to disappear from the bar, at a speed of one full bar per second.
  EXPECT_NEAR(width(bar->Trail), 0.7f, 0.06f);
  unit->Health = 25;
  unit->OnDamage(25);
  // The trail would need 0.45 seconds from 0.7 to 0.25. After half a second it has arrived, and it
  // must stop at the fill instead of shrinking further.
  Seconds(0.5f);
  EXPECT_FLOAT_EQ(width(bar->Trail), 0.25f);
  Seconds(1.3f);
  EXPECT_FALSE(isSeen());

  unit->Health = 100;
  unit->OnHealed();
  world.RunFrame(0.05);
  // Healing works the other way round: the trail jumps to the new health, and the fill grows
  // towards it.
  EXPECT_FLOAT_EQ(width(bar->Trail), 1);
  EXPECT_LT(width(bar->Fill), 0.5f);
  Seconds(2.3f);
  // The bar has disappeared by now. A heal that changes nothing must not bring it back.
  unit->OnHealed();  // The unit already had its full health.
  Seconds(0.2f);
  EXPECT_FALSE(isSeen());

  unit->SetTeam(CombatSide::Enemy);
  unit->Health = 0;
  unit->OnDamage(100);
  Seconds(0.2f);
  EXPECT_GT(bar->Owner()->Scale().x, 0);  // The text isn't mirrored with the unit.
  Seconds(1.5f);
  EXPECT_FALSE(isSeen());

  unit->PermanentBar = true;
  unit->Health = 80;
  InitUnit(unit);
  Seconds(6);
  EXPECT_TRUE(isSeen());

  // No call announces this change. The bar still follows the health, but without a trail, since
  // both parts jump to 0.4 in the same frame.
  unit->Health = 40;  // The unit was revived, so there was no hit.
  world.RunFrame(0.05);
  EXPECT_FLOAT_EQ(width(bar->Fill), 0.4f);
  EXPECT_FLOAT_EQ(width(bar->Trail), 0.4f);
  unit->KillAfterLostBattle();
  unit->Health = 30;
  unit->OnDamage(10);  // The last hit can come after the battle has been lost.
  Seconds(0.3f);
  EXPECT_FALSE(isSeen());
}

TEST_F(VisualTest, ProjectileFliesInArc) {
  Ref<Object> arrow = Template(R"({"ProjectileVisual": {}, "children": {"Shaft": {"SpriteRenderer": {}}}})");
  Ref<ProjectileVisual> shot = Instantiate(arrow)->Get<ProjectileVisual>();
  shot->SetTeam(CombatSide::Player);
  shot->Init({-8, 1}, {4, 0.2f}, {-7.5f, 1}, {1, 0}, nullptr, nullptr);
  shot->Init(context);
  // The height is the straight line from start to target plus half a sine wave. At x = -2, half of
  // the way from -8 to 4 is done: 0.6 on the line plus 1 gives 1.6. At -5 it is a quarter: 0.8 +
  // 0.707 = 1.507. A height of 0 marks the point that is only tested for visibility.
  for (auto [x, y] : {std::pair(-7.8f, 0.f), {-5.f, 1.507f}, {-2.f, 1.6f}, {1.f, 1.107f}}) {
    shot->Position = x;
    world.RunFrame(0.1);
    if (y > 0) {
      EXPECT_NEAR(shot->Owner()->Position().y, y, 0.001f);
    }
    EXPECT_EQ(shot->Owner()->Find("Shaft")->IsActive(), x > -7.5f);  // Hidden until it has passed the bow.
  }
  // The arrow is past the top of its arc, so it has to point downwards.
  EXPECT_LT(shot->Owner()->Rotation(), 0);

  int arrivals = 0;
  // The projectile now moves by itself. From x = 1, it has 3 units left to its target at 4, which
  // takes 0.1 seconds. The handler destroys the projectile during the call and must still be
  // called only once.
  shot->SwitchToManualMode([&](ProjectileVisual& projectile) {
    arrivals++;
    projectile.Destroy();
  });
  Seconds(0.05f);
  EXPECT_EQ(arrivals, 0);
  Seconds(0.1f);
  EXPECT_EQ(arrivals, 1);  // The projectile moves at 30 units per second.
  EXPECT_EQ(sounds.Calls, "impact ");

  // Paths that start at the weapon, and a path with a length of 0.
  Ref<ProjectileVisual> bullet =
      Instantiate(Template(R"({"ProjectileVisual": {"ShouldStartAtWeapon": true, "Trajectory": "Straight"}})"))
          ->Get<ProjectileVisual>();
  bullet->Init({1, 0}, {11, 0}, {2, 0}, {1, 0}, nullptr, nullptr);
  bullet->Init(context);
  bullet->Position = 6;
  bullet->UpdatePosition();
  // The position 6 is half of the way from 1 to 11. The path that is shown starts at the weapon,
  // so half of the way from 2 to 11 is 6.5.
  EXPECT_FLOAT_EQ(bullet->Owner()->Position().x, 6.5f);

  // Straight paths keep the height of the weapon if they meet the target there. Otherwise, they end at its body.
  Ref<Visual> target = Make();
  target->Position = 10;
  Rect body = target->Box();
  // Tries a weapon at the height of the body's center, one below the body and one above it.
  for (float height : {body.Center().y, body.y - 1, body.y + body.height + 1}) {
    bullet->Init({0, height}, {10, 0}, {0, height}, {1, 0}, nullptr, target);
    bullet->Init(context);
    bullet->Position = 10;
    bullet->UpdatePosition();
    float end = bullet->Owner()->Position().y;
    EXPECT_TRUE(end > body.y && end < body.y + body.height) << "from " << height << " to " << end;
    if (height == body.Center().y) {
      EXPECT_FLOAT_EQ(end, height);
    }
  }
  shot = Instantiate(arrow)->Get<ProjectileVisual>();
  shot->Init({2, 1}, {2, 3}, {2, 1}, {1, 0}, nullptr, nullptr);
  // Start and target have the same x. A division by the length of the path would give an invalid
  // position here, so the projectile has to stay at its start.
  EXPECT_EQ(shot->Owner()->Position(), Vector3(2, 1, 0));

  // Beyond its target, a projectile keeps the height that it had at the target.
  shot = Instantiate(arrow)->Get<ProjectileVisual>();
  shot->Init({0, 1}, {2, 0.5f}, {0.5f, 1}, {1, 0}, nullptr, nullptr);
  shot->Init(context);
  shot->Position = 9;
  shot->UpdatePosition();
  EXPECT_NEAR((shot->Owner()->Position() - Vector3(9, 0.5f, 0)).Length(), 0, 0.001f);

  // The steeper a shot points upwards, the higher its arc: 1 for a level shot to either side and 3
  // for one straight up. For a steep shot downwards the value stops at 0, so the arc never bends
  // below the line.
  for (auto [direction, height] : {std::pair(Vector3(1, 0), 1.f), {{0, 1}, 3.f}, {{-1, 0}, 1.f}, {{1, -1.5f}, 0.f}}) {
    EXPECT_NEAR(ProjectileVisual::ComputeHeightParamForBallisticTrajectory(direction), height, 0.001f);
  }
}

TEST_F(VisualTest, HitStartsAtMostOneDestructionEffect) {
  world.Assets.AddText("Prefabs/Test/Planks.json", "{}");
  Ref<Visual> wall = Make(R"(, "DestructionComponent": {"DamageStages": [
      {"Value": 75, "Effect": "Prefabs/Test/Planks"}, {"Value": 50, "Effect": "Prefabs/Test/Planks"}, {"Value": 25, "Effect": "Prefabs/Test/Planks"}]})");
  // A hit that passes several stages starts only the first of them and uses up the rest, so 20
  // starts 75 and 10 starts nothing more. With 60 and 40, each hit reaches one new stage. Health
  // of 90 makes the stage at 75 available again, so 70 starts it a second time.
  for (const auto& [healths, stages] :
       {std::pair(std::vector{20, 10}, std::vector{75}), {{60, 40}, {75, 50}}, {{60, 90, 70}, {75, 75}}}) {
    InitUnit(wall);
    wall->OnAdd();
    effects.Take();
    std::string expected;
    for (int stage : stages)
      expected += (expected.empty() ? "start Destruction" : ", start Destruction") + std::to_string(stage) +
                  std::to_string(wall->Owner()->Id);
    for (int health : healths) {
      wall->Health = health;
      wall->OnDamage(1);
    }
    EXPECT_EQ(effects.Take(), expected);
    // Makes the used stages available again for the next case, since the same wall is used
    // throughout.
    wall->Reset();
  }
}

TEST_F(VisualTest, PartsAppearByHealth) {
  Ref<Visual> wall = Make(
      R"(, "children": {"Flag": {"ActiveLimit": {"From": 51, "To": 100}}, "Crack": {"ActiveLimit": {"From": 0, "To": 50}}})");
  InitUnit(wall);
  wall->OnAdd();
  Ref<Object> flag = wall->Owner()->Find("Flag"), crack = wall->Owner()->Find("Crack");
  // The limits are percentages and include both ends. The parts are already right at full health,
  // before any hit.
  EXPECT_TRUE(flag->IsActive() && !crack->IsActive());
  wall->Health = 50;
  wall->OnDamage(50);
  EXPECT_TRUE(!flag->IsActive() && crack->IsActive());
}

TEST_F(VisualTest, ColorFilterCanBeReset) {
  Ref<Visual> unit = InitUnit(Make());
  Ref<SpriteRenderer> part = unit->CommonReset.Sprites.front().Renderer;
  unit->GetAddon<ColorFilterAddon>()->Recolor({0.5f, 0, 0});
  // The filter stores an offset from the normal value of 1, so 0.5 becomes 1.5.
  EXPECT_EQ(part->Material->GetFloat("_RMod"), 1.5f);
  unit->GetAddon<ColorFilterAddon>()->SetOriginal();
  // Resetting removes the material from the sprite and doesn't just set its values back.
  EXPECT_FALSE(part->Material);
}

TEST_F(VisualTest, OnlyAttackingUnitsAnimateOffscreen) {
  Ref<Visual> unit = InitUnit(Make());
  AnimatorCulling::Add(*unit);
  unit->SetAnimationState(AnimationStates::ToRunning);
  unit->OnBecameInvisible();
  EXPECT_FALSE(unit->AnimatorWrapper.IsEnabled());
  // Entering an attack switches the animator on again although the unit is still invisible.
  unit->SetAnimationState(AnimationStates::ToAttacking);
  EXPECT_TRUE(unit->AnimatorWrapper.IsEnabled());
  unit->SetAnimationState(AnimationStates::ToIdle);
  unit->OnBecameVisible();
  EXPECT_TRUE(unit->AnimatorWrapper.IsEnabled());
}

TEST_F(VisualTest, SkinColorAppliesToAllBodyParts) {
  Ref<Object> summoner =
      Instantiate(Template(R"({"SkinColor": {"BodyParts": ["Face", "Hand"]}, "SkinColorsDef": {"Colors": [
      {"Name": "pale", "Color": "#ffffff"}, {"Name": "green", "Color": "#00ff00"}]},
      "children": {"Face": {"SpriteRenderer": {}}, "Hand": {"SpriteRenderer": {}}}})"));
  Ref<SkinColor> skin = summoner->Get<SkinColor>();
  skin->Colors = summoner->Get<SkinColorsDef>();
  // An unknown name gives white, the first color of the list, and doesn't keep the green from the
  // step before. The hand is the second body part, so checking it shows that the color isn't only
  // applied to the first.
  for (auto [id, red] : {std::pair("green", 0.f), {"nobody's", 1.f}}) {
    skin->SetSkinColor(id);
    EXPECT_EQ(summoner->Find("Hand")->Get<SpriteRenderer>()->Color.r, red);
  }
}

TEST_F(VisualTest, RangeScaleDoesntAccumulate) {
  Ref<Object> ring = Instantiate(Template(
      R"({"ParticleSystem": {"Radius": 2}, "TrailRenderer": {"WidthFactor": 1}, "RangeEffectModificator": {}})"));
  // Each cast starts from the original values. The radius stays at 2 * 3 = 6, while repeated
  // scaling would end at 2 * 27 = 54. The trail gets wider by a smaller factor than the radius.
  for (int cast = 0; cast < 3; cast++) ring->Get<RangeEffectModificator>()->SetMultiplier(3);
  EXPECT_EQ(ring->Get<ParticleSystem>()->Radius, 6);
  EXPECT_EQ(ring->Get<TrailRenderer>()->WidthFactor, 1.5f);
}

// What has just happened to the unit is most important, then what it does, then its mood.
TEST_F(VisualTest, FaceShowsMostImportantEmotion) {
  // The swapper stores pointers to these sprites, so the vector must keep its size from here on.
  std::vector<Sprite> sprites(6);
  Ref<Object> head = Object::New("Mood");
  head->Add<SpriteRenderer>();
  Ref<SpriteSwapper> swapper = head->Add<SpriteSwapper>();
  for (const Sprite& sprite : sprites) swapper->Sprites.emplace_back(&sprite);
  Faces faces;
  faces.Init({swapper});
  std::string seen;
  auto recordFace = [&](float seconds) {
    faces.LateFrame(seconds);
    // Time that runs out in the first call may only show in the next one, so a call without any
    // time follows before the face is read.
    faces.LateFrame(0);
    seen += std::string(1, char('0' + swapper->CurrentIndex()));
  };
  faces.OnStateEntered("Attack");
  recordFace(0);
  faces.ShowReaction(Face::Hurt, 0.35f);
  recordFace(0.3f);
  recordFace(0.1f);
  faces.OnStateEntered("Idle");
  faces.SetMood(Face::Afraid);
  recordFace(0);
  faces.OnStateEntered("Death");
  recordFace(0.3f);
  recordFace(0.2f);
  faces.Reset();
  recordFace(0);
  // The digits are sprite indices: 1 for the attack, 2 while it hurts and 1 again once 0.35
  // seconds are over. Then 5 for fear while idle, 2 and later 3 during death, and 0 after the
  // reset.
  EXPECT_EQ(seen, "1215230");
}
