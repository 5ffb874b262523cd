/*
 * Runs ArrangeFighters on real figures and checks how far it shifts them along the lane. The tests
 * set Position as the simulation would, and ArrangeFighters answers with LaneOffset; the sum of
 * both is where a unit is seen. Put fills the shared list, and Seconds arranges the list before
 * each frame, so offsets build up over time and most expectations hold only after a few seconds.
 * Player units give way towards lower positions and enemies towards higher ones.
 */
#include "battle/view/fighter_layout.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "../../figure/figure_world.h"
#include "figure/visual.h"

using namespace Engine;
using namespace App::Vis;
using App::Battle::CombatSide;

namespace {

struct FighterLayoutTest : FigureWorld {
  // Gives each body a width of 1, whatever its template says, because the expected distances are
  // worked out for that width. The Id is the index in the list, so it is unique within a test.
  Visual& Put(CombatSide side, float position, const char* body = "Units/Visuals/Peasant1") {
    auto made = Instantiate(world.Templates.Load(std::string("Prefabs/Battle/") + body))->Get<Visual>();
    made->Init(context);
    made->SetTeam(side);
    made->BoxDef.x = 1;
    made->Health = made->MaxHealth = 100;
    made->Position = position;
    made->Id = int(bodies.size());
    bodies.push_back(made);
    return *made;
  }
  void Seconds(float seconds) {
    for (float t = 0; t < seconds; t += 0.05f) {
      ArrangeFighters(bodies);
      world.RunFrame(0.05);
    }
  }
  Context context;
  std::vector<Ref<Visual>> bodies;
};

constexpr float enemyDistance = 0.95f + 0.1f;  // The distance between two enemies that are 1 unit wide.

}  // namespace

TEST_F(FighterLayoutTest, EnemiesMakeEqualRoomAndFriendsQueue) {
  Visual& own = Put(CombatSide::Player, 5);
  Visual& enemy = Put(CombatSide::Enemy, 5.4f);
  Seconds(2);
  // The units are 0.4 apart and need 1.05, so 0.65 is missing and each side gives way by 0.325.
  EXPECT_NEAR(own.LaneOffset(), -(enemyDistance - 0.4f) / 2, 0.01f);
  EXPECT_NEAR(enemy.LaneOffset(), (enemyDistance - 0.4f) / 2, 0.01f);
  EXPECT_EQ(own.Position, 5);
  // The drawn bodies have to show the gap too, not just the computed offsets.
  EXPECT_NEAR(own.Poi("center")->Position().x - enemy.Poi("center")->Position().x, -enemyDistance, 0.2f);

  Visual& ally = Put(CombatSide::Player, 3);
  // The ally approaches in stages and ends at 4.9, only 0.1 behind the fighting unit's Position.
  for (float at : {3.5f, 4.f, 4.5f, 4.9f}) {
    ally.Position = at;
    Seconds(0.4f);
  }
  Visual& late = Put(CombatSide::Player, 1);
  Seconds(2);
  // A friend queues 0.75 behind the unit in front. That unit is seen at 5 - 0.325 = 4.675, so the
  // ally is seen at 3.925, an offset of -0.975.
  EXPECT_NEAR(ally.Position + ally.LaneOffset(), own.Position + own.LaneOffset() - 0.75f, 0.01f);
  EXPECT_EQ(late.LaneOffset(), 0);  // No other body is near.

  enemy.Health = 0;
  Seconds(2);
  // A defeated enemy no longer takes up room, so the unit goes back to its real position.
  EXPECT_NEAR(own.LaneOffset(), 0, 0.01f);
}

TEST_F(FighterLayoutTest, FirstAttackedUnitStaysInFront) {
  Visual& first = Put(CombatSide::Player, 5);
  Put(CombatSide::Enemy, 5.4f);
  Seconds(2);
  Visual& second = Put(CombatSide::Player, 4.9f);
  Seconds(2);
  // The first unit has been pushed back to 4.675, so without queueing the newcomer at 4.9 would be
  // seen in front of it.
  EXPECT_LT(second.Position + second.LaneOffset(), first.Position + first.LaneOffset() - 0.3f);
}

// The simulation moves a unit 30 times per second, whatever the frame rate is.
TEST_F(FighterLayoutTest, QueuedUnitsStandStill) {
  Put(CombatSide::Player, 5);
  Put(CombatSide::Enemy, 5.4f);
  Visual& late = Put(CombatSide::Player, 3);
  for (int frameRate : {30, 60, 144}) {
    // Each frame rate starts from the same settled state, far behind the fight.
    late.Position = 3;
    Seconds(2);
    late.SetAnimationState(App::Battle::AnimationStates::ToRunning);
    float stoppedAt = 0;
    for (int i = 0, steps = 0; late.Position < 4.9f; i++) {
      // The integer division spreads 30 moves over the frames of a second: every frame at 30,
      // every second frame at 60, and every fourth or fifth frame at 144. Between two moves
      // Position stands still although frames go on.
      if (i * 30 / frameRate >= steps) late.Position += 0.06f, steps++;
      ArrangeFighters(bodies);
      world.RunFrame(1.0 / frameRate);
      // Up to 4.4 this records where the unit is seen. From there on the visible place must not
      // change, so while Position advances to 4.9 the offset has to grow by the same amount in the
      // other direction, even in frames without a move.
      if (late.Position < 4.4f) stoppedAt = late.Position + late.LaneOffset();
      else ASSERT_NEAR(late.Position + late.LaneOffset(), stoppedAt, 0.01f) << frameRate;
      // The unit was told to run and its Position still advances, but as it is seen standing it
      // has to play the idle animation.
      if (late.Position > 4.6f) {
        ASSERT_EQ(late.AnimatorWrapper.State(), "Idle") << frameRate;
      }
    }
  }
}

TEST_F(FighterLayoutTest, SummonersYieldLittleAndIgnoreUnitsBehindThem) {
  Visual& summoner = Put(CombatSide::Enemy, 10, "Characters/Visuals/Brumm");
  Visual& own = Put(CombatSide::Player, 9.9f);
  Seconds(2);
  // The units are 0.1 apart, so 0.95 is missing. The summoner gives way by 0.45 instead of half,
  // and the other unit takes the remaining 0.5.
  EXPECT_NEAR(summoner.LaneOffset(), 0.45f, 0.01f);
  EXPECT_NEAR(own.LaneOffset(), -(enemyDistance - 0.1f - 0.45f), 0.01f);

  // This enemy is already past the unit at 9.9 and still 3 units away from the player's summoner,
  // so nothing should shift it.
  Visual& jumper = Put(CombatSide::Enemy, 3);
  Put(CombatSide::Player, 0, "Characters/Visuals/Brumm");
  Seconds(2);
  EXPECT_EQ(jumper.LaneOffset(), 0);
  EXPECT_NEAR(own.LaneOffset(), -(enemyDistance - 0.1f - 0.45f), 0.01f);  // There is still an enemy in front of it.
}

TEST_F(FighterLayoutTest, AttackersStayInFrontOfDefeatedSummoner) {
  Visual& summoner = Put(CombatSide::Player, 0, "Characters/Visuals/Brumm");
  Visual& enemy = Put(CombatSide::Enemy, 0);
  Seconds(2);
  float offset = enemy.LaneOffset();
  EXPECT_GT(offset, 0.5f);
  summoner.Health = 0;
  Seconds(2);
  // Unlike in the first test, where a defeated enemy frees its room, the attacker keeps its offset
  // here.
  EXPECT_NEAR(enemy.LaneOffset(), offset, 0.01f);
}

TEST_F(FighterLayoutTest, CrowdsMoveCloserTogether) {
  for (int i = 0; i < 12; i++) Put(CombatSide::Player, 5);
  Put(CombatSide::Enemy, 5.5f);
  Seconds(3);
  std::vector<float> positions;
  for (size_t i = 0; i < 12; i++) positions.push_back(bodies[i]->LaneOffset());
  std::ranges::sort(positions);
  // At the usual 0.75 per friend, twelve units would form a queue 8.25 long. They have to squeeze
  // together so that the last one is at -2.3, yet no two may share a place.
  EXPECT_NEAR(positions.front(), -2.3f, 0.01f);
  for (size_t i = 1; i < positions.size(); i++) EXPECT_GT(positions[i] - positions[i - 1], 0.1f);
}

TEST_F(FighterLayoutTest, CrowdedUnitsStayVisible) {
  constexpr float rows[] = {-0.7f, 0, 0.7f};
  // Units 0 to 2 stand in the near row, 3 to 5 in the middle and 6 to 8 in the far one.
  for (int i = 0; i < 9; i++) Put(CombatSide::Player, 5).SetPositionY(rows[i / 3]);
  Put(CombatSide::Enemy, 5.5f);
  Seconds(4);
  for (int i = 0; i < 9; i++) {
    for (int j = 0; j < i; j++) {
      float distance = std::abs(bodies[size_t(i)]->LaneOffset() - bodies[size_t(j)]->LaneOffset());
      // Units in one row hide each other more, so they need a larger distance than units in
      // different rows.
      EXPECT_GT(distance, i / 3 == j / 3 ? 0.4f : 0.15f) << i << " and " << j;
    }
  }
}

TEST_F(FighterLayoutTest, AttackingUnitsTakeOneStepAtMost) {
  Visual& own = Put(CombatSide::Player, 5);
  Seconds(1);
  own.SetAnimationState(App::Battle::AnimationStates::ToAttacking);
  Seconds(0.1f);
  // The enemy appears behind the unit's position, so the two have to change sides: 1.05 + 0.4 =
  // 1.45 is missing, or 0.725 for each.
  Put(CombatSide::Enemy, 4.6f);
  Seconds(0.35f);
  ASSERT_EQ(own.AnimatorWrapper.State(), "Attack");
  // While the attack animation plays, the unit covers only 0.5 of its 0.725. The rest follows
  // later, which the last check confirms.
  EXPECT_NEAR(own.LaneOffset(), -0.5f, 0.01f);
  Seconds(3);
  EXPECT_LT(own.LaneOffset(), -0.7f);
}

TEST_F(FighterLayoutTest, UnitAttacksImmediatelyAfterWalking) {
  Visual& own = Put(CombatSide::Player, 5);
  own.SetAnimationState(App::Battle::AnimationStates::ToRunning);
  // Moves the unit by 0.1 in each single frame, so it is still walking when the attack begins.
  for (; own.Position < 6; own.Position += 0.1f) Seconds(0.05f);
  ASSERT_EQ(own.AnimatorWrapper.State(), "Move");
  own.SetAnimationState(App::Battle::AnimationStates::ToAttacking);
  Seconds(0.1f);
  EXPECT_EQ(own.AnimatorWrapper.State(), "Attack");
}

TEST_F(FighterLayoutTest, WallsDontSlide) {
  Visual& wall = Put(CombatSide::Player, 5);
  wall.IsRooted = true;
  Visual& enemy = Put(CombatSide::Enemy, 5.4f);
  Visual& ally = Put(CombatSide::Player, 4.8f);
  Seconds(2);
  EXPECT_EQ(wall.LaneOffset(), 0);
  // The wall can't give way, so the enemy takes the whole missing 0.65. The ally queues 0.75
  // behind the wall, at 4.25, which is 0.55 behind its Position of 4.8.
  EXPECT_NEAR(enemy.LaneOffset(), enemyDistance - 0.4f, 0.01f);
  EXPECT_NEAR(ally.LaneOffset(), -0.55f, 0.01f);
}

TEST_F(FighterLayoutTest, EachWallHasItsOwnPosition) {
  Put(CombatSide::Player, -8, "Characters/Visuals/Brumm");
  std::vector<float> positions;
  for (int i = 0; i < 3; i++) {
    // The pointers stay valid when the list grows, because it holds references to the figures and
    // not the figures themselves.
    std::vector<Visual*> together = {&Put(CombatSide::Player, -7.9f), &Put(CombatSide::Player, -7.9f)};
    for (Visual* wall : together) {
      wall->IsRooted = true;
      wall->OnSummoned();
      // The walls are invisible during the summoning delay and have to find their places in that
      // time. Each position is read once, at the moment the wall appears.
      wall->CommonReset.SetAlpha(0);
    }
    Seconds(Visual::SummonDelay);
    for (Visual* wall : together) {
      wall->CommonReset.SetAlpha(1);
      positions.push_back(wall->Position + wall->LaneOffset());
    }
  }
  std::ranges::sort(positions);
  EXPECT_GT(positions.front(), -7.3f);
  EXPECT_LT(positions.back(), positions.front() + 1.1f);  // Otherwise attackers would stand among the walls.
  for (size_t i = 1; i < positions.size(); i++) EXPECT_GT(positions[i] - positions[i - 1], 0.05f);
}

TEST_F(FighterLayoutTest, ManyWallsStayWithinLimit) {
  Put(CombatSide::Player, -8, "Characters/Visuals/Brumm");
  std::vector<float> positions;
  for (int i = 0; i < 25; i++) {
    Visual& wall = Put(CombatSide::Player, -7.9f);
    wall.IsRooted = true;
    wall.OnSummoned();
    wall.CommonReset.SetAlpha(0);
    Seconds(Visual::SummonDelay);
    wall.CommonReset.SetAlpha(1);
    positions.push_back(wall.Position + wall.LaneOffset());
  }
  auto [nearest, farthest] = std::ranges::minmax(positions);
  // With 25 walls in less than 1.1 units, neighbours are under 0.05 apart on average, so unlike
  // above no minimum distance is expected.
  EXPECT_LT(farthest, nearest + 1.1f);
}

// Three defenders, one of them a wall, against three attackers: all defenders stand between their summoner and the
// enemies, and the whole fight moves to make room for them.
TEST_F(FighterLayoutTest, DefendersStandInFrontOfSummoner) {
  Visual& summoner = Put(CombatSide::Player, -8, "Characters/Visuals/Brumm");
  Visual& passingUnit = Put(CombatSide::Player, -7.9f);
  passingUnit.SetAnimationState(App::Battle::AnimationStates::ToRunning);
  Seconds(1);
  EXPECT_EQ(passingUnit.LaneOffset(), 0);  // No enemy is near, so it walks past.

  // Moves the unit away from the summoner, so that it takes no part in the fight.
  passingUnit.Position = 5;
  std::vector<Visual*> own, enemies;
  for (int i = 0; i < 3; i++) {
    own.push_back(&Put(CombatSide::Player, -7.9f));
    enemies.push_back(&Put(CombatSide::Enemy, -7.2f));
  }
  own[0]->IsRooted = true;
  own[0]->OnSummoned();
  own[0]->CommonReset.SetAlpha(0);
  Seconds(Visual::SummonDelay);
  own[0]->CommonReset.SetAlpha(1);
  Seconds(3);
  auto getVisiblePosition = [](const Visual* body) { return body->Position + body->LaneOffset(); };
  float foremost = -100;
  for (const Visual* defender : own) {
    // Put sets the summoner's width to 1, so defenders have to be more than 0.7 in front of it.
    EXPECT_GT(getVisiblePosition(defender), getVisiblePosition(&summoner) + 0.7f * (summoner.BoxDef.x + 1) / 2);
    foremost = std::max(foremost, getVisiblePosition(defender));
  }
  for (const Visual* enemy : enemies) EXPECT_GT(getVisiblePosition(enemy), foremost + 1);
}
