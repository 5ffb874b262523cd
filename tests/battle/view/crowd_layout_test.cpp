/*
 * Runs SpreadInDepth and SeparateHealthBars on real peasant figures and checks where bodies and
 * bars come to rest. Put adds a body to the shared list, and Seconds then calls both layout
 * functions before each world frame, so a test has to place its bodies before it lets time pass.
 * The list keeps the order of the Put calls, which the first test uses to work out where each body
 * was placed.
 */
#include "battle/view/crowd_layout.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "../../figure/figure_world.h"
#include "battle/view/battle_factory.h"
#include "figure/bar.h"

using namespace Engine;
using namespace App::Vis;
using App::Battle::CombatSide;

namespace {

constexpr float nearEdge = -1, farEdge = 1, step = 0.05f;

struct CrowdLayoutTest : FigureWorld {
  // The sorting order falls as depth grows: depth -1 gives 1, depth 0 gives 0.5 and depth 1 gives
  // 0. Nearer bodies therefore start with the larger value, which the tests expect to still hold
  // after bodies have moved.
  Visual& Put(float position, float depth, float height = 1.5f) {
    auto made = Instantiate(world.Templates.Load("Prefabs/Battle/Units/Visuals/Peasant1"))->Get<Visual>();
    made->UseHealthBar = true;
    made->SetPositionY(depth);
    BattleFactory::SetSortingOrder(*made, (farEdge - depth) / (farEdge - nearEdge));
    made->Init(context);
    made->SetTeam(CombatSide::Player);
    made->BoxDef = {1, height};
    made->Health = made->MaxHealth = 100;
    made->Position = position;
    bodies.push_back(made);
    return *made;
  }
  // Seconds(step) runs exactly one frame, which the first test needs to measure movement frame by
  // frame.
  void Seconds(float seconds) {
    for (float t = 0; t < seconds; t += step) {
      SpreadInDepth(bodies, nearEdge, farEdge);
      SeparateHealthBars(bodies);
      world.RunFrame(step);
    }
  }
  Context context;
  std::vector<Ref<Visual>> bodies;
};

}  // namespace

TEST_F(CrowdLayoutTest, CoveredUnitsDriftApartSlowlyAndComeToRest) {
  // Nine units at almost the same position, and one that has enough room.
  for (int i = 0; i < 9; i++) Put(5 + 0.1f * float(i), 0.1f * float(i % 3));
  Visual& distant = Put(8, 0);
  std::vector<float> depths;
  auto getLargestMovement = [&] {
    float largest = 0;
    for (size_t i = 0; i < bodies.size(); i++) {
      largest = std::max(largest, std::abs(bodies[i]->PositionY() - depths[i]));
      depths[i] = bodies[i]->PositionY();
    }
    return largest;
  };
  for (const Ref<Visual>& body : bodies) depths.push_back(body->PositionY());
  for (int i = 0; i < 400; i++) {
    Seconds(step);
    // At most 0.2 units per second, which is 0.01 in a frame of 0.05 seconds.
    ASSERT_LT(getLargestMovement(), 0.2f * step);
  }
  Seconds(5);
  // The depths were last recorded at the end of the loop, so this is the total drift over five
  // seconds, not that of one frame.
  EXPECT_LT(getLargestMovement(), 0.02f);

  EXPECT_EQ(distant.PositionY(), 0);
  auto [nearest, farthest] = std::ranges::minmax(depths);
  EXPECT_GE(nearest, nearEdge);
  EXPECT_LE(farthest, farEdge);
  EXPECT_GT(farthest - nearest, 1.5f);
  for (const Ref<Visual>& body : bodies) {
    // The loop variable refers into the vector, so the pointer difference is the body's index and
    // gives its initial position. Only the depth may change, not the position along the lane.
    EXPECT_EQ(body->Position, body == Ref<Visual>(&distant) ? 8 : 5 + 0.1f * float(&body - bodies.data()));
    for (const Ref<Visual>& other : bodies) {
      // Pairs less than 0.1 apart in depth may be sorted either way.
      if (body->PositionY() < other->PositionY() - 0.1f) {
        EXPECT_GT(body->SortingOrder, other->SortingOrder);
      }
    }
  }
}

TEST_F(CrowdLayoutTest, TallUnitsMoveBehindSmallOnes) {
  // The tall unit starts in front, so the two have to swap places.
  Visual& tall = Put(5, -0.1f, 3);
  Visual& small = Put(5, 0.1f, 1);
  Seconds(10);
  EXPECT_GT(tall.PositionY(), small.PositionY());
  EXPECT_LT(tall.SortingOrder, small.SortingOrder);
}

TEST_F(CrowdLayoutTest, WallsStayAndNewUnitsFindRoomBeforeTheyAppear) {
  Visual& wall = Put(5, 0);
  wall.IsRooted = true;
  Visual& unit = Put(5, 0.05f);
  unit.OnSummoned();
  Seconds(0.2f);
  float depth = unit.PositionY();
  // At the speed limit of the first test, 0.2 seconds would allow only 0.04 units. A unit that has
  // just been summoned has to get there faster.
  EXPECT_GT(std::abs(depth), 0.5f);
  Seconds(3);
  EXPECT_EQ(unit.PositionY(), depth);
  EXPECT_EQ(wall.PositionY(), 0);
}

TEST_F(CrowdLayoutTest, HealthBarsDontCoverEachOther) {
  // Rooted bodies keep their places, so only the bars can make room.
  for (int i = 0; i < 3; i++) Put(5 + 0.3f * float(i), 0).IsRooted = true;
  std::vector<Ref<Bar>> bars;
  for (const Ref<Visual>& body : bodies) {
    bars.push_back(body->GetAddon<Bar>());
    bars.back()->Show();
  }
  Seconds(2);
  std::vector<float> heights;
  for (const Ref<Bar>& bar : bars) heights.push_back(bar->Owner()->Position().y);
  std::ranges::sort(heights);
  for (size_t i = 1; i < heights.size(); i++) EXPECT_GT(heights[i] - heights[i - 1], 0.17f);
  EXPECT_LE(heights.back(), heights.front() + Bar::MaxRise + 0.05f);

  // With its neighbours hidden, the remaining bar has to sink back to its own resting height.
  for (size_t i = 1; i < bars.size(); i++) bars[i]->HideImmediately();
  Seconds(2);
  EXPECT_FLOAT_EQ(bars[0]->Owner()->Position().y, bars[0]->RestingPosition().y);
}
