/*
 * Checks that FindGrowth names what has grown since the call before: nothing while the counts stay
 * level, then a prefab with its old and new number of instances, then the handlers of events.
 */
#include "startup/leak_detector.h"

#include "../engine/core/world_test.h"

TEST_F(WorldTest, LeakDetectorReportsGrowth) {
  world.Assets.AddText("Prefabs/Card.json", "{}");
  Ref<Engine::Object> card = world.Templates.Load("Prefabs/Card");
  App::LeakDetector census(nullptr);
  Ref<Engine::Object> first = Engine::Instantiate(card);
  EXPECT_EQ(census.FindGrowth(), "");
  EXPECT_EQ(census.FindGrowth(), "");
  Engine::Instantiate(card);
  Event<> clicked;
  clicked.Add([] {});
  EXPECT_EQ(census.FindGrowth(), "Prefabs/Card 1 -> 2");
  clicked.Add([] {});
  EXPECT_TRUE(census.FindGrowth().starts_with("handlers of events "));
  first->DestroyNow();
  clicked.Clear();
  EXPECT_EQ(census.FindGrowth(), "");
}
