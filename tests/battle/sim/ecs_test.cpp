/*
 * Checks the entity manager, component lists, filtered selections and the processor scheduler with
 * plain numbers instead of battle data. Component changes reach a selection through the manager,
 * so a selection stays current after it was requested. The scheduler tests write each run to a
 * shared log and compare the order and the times.
 */
#include <gtest/gtest.h>

#include "battle/sim/ecs/component_list.h"
#include "battle/sim/ecs/scheduler.h"

using namespace Lib::ECS;

namespace {

std::string Text(const EntitySet& set) {
  std::string text;
  for (int entity : set) text += std::to_string(entity) + " ";
  return text;
}

struct EcsTest : testing::Test {
  EntityManager manager;
  ComponentList<int> health{manager, "Health"};
  ComponentList<float> position{manager, "Position"};
  SmallComponentList<int> slow{manager, "Slow"};
};

// Logs each run as "name time+frame ".
struct LoggingProcessor : BaseProcessor {
  LoggingProcessor(EntityManager& manager, std::string name, std::string& log, std::function<void()> then = {})
      : BaseProcessor(manager, {}), name(std::move(name)), log(log), then(std::move(then)) {
    // These processors select no particular components and the tests create no entities for them,
    // so without this flag they wouldn't run.
    shouldRunWhenEmpty = true;
  }
  void Run(const RunContext& context, const EntitySet&) override {
    log += name + " " + std::to_string(context.TotalTime) + "+" + std::to_string(context.FrameTime) + " ";
    if (then) then();
  }
  std::string name;
  std::string& log;
  std::function<void()> then;
};

}  // namespace

TEST_F(EcsTest, ReusesEntityIdsLastFirst) {
  for (int i = 0; i < 6; i++) EXPECT_EQ(manager.CreateEntity(), i);
  health.AddComponent(3, 7);
  std::string seen;
  // The event comes before the components are removed, so listeners can still read them. Deleting
  // entity 3 a second time raises no event.
  manager.OnEntityDestroyed.Add([&](int entity) { seen += health.Has(entity) ? "healthy " : "other "; });
  manager.DeleteEntity(5);
  manager.DeleteEntity(3);
  manager.DeleteEntity(3);
  EXPECT_EQ(seen, "other healthy ");
  EXPECT_EQ(manager.CreateEntity(), 3);
  EXPECT_FALSE(health.Has(3));
  // A ComponentList keeps the old value after removal, so only Has tells whether it is valid. A
  // SmallComponentList throws instead.
  EXPECT_EQ(health[3], 7);
  EXPECT_EQ(manager.CreateEntity(), 5);

  // Brings the number of entities to 139. With the 140th, no more units are allowed, but the
  // remaining places up to EntityCapacity can still be filled.
  for (int i = 6; i < 139; i++) manager.CreateEntity();
  EXPECT_TRUE(manager.CanCreateUnit());
  manager.CreateEntity();
  EXPECT_FALSE(manager.CanCreateUnit());
  for (int i = 140; i < EntityCapacity; i++) manager.CreateEntity();
  EXPECT_FALSE(manager.CanCreateProjectile());
  EXPECT_THROW(manager.CreateEntity(), Error);
  EXPECT_THROW(health[-1], Error);
  EXPECT_FALSE(health.Has(-1));
}

TEST_F(EcsTest, SelectionsFollowComponentChanges) {
  const EntitySet& movable = manager.Select(Filter::CreateFilter({health, position}, {slow}));
  for (int i = 0; i < 150; i++) manager.CreateEntity();
  // Added out of order and on both sides of 64 and 128, yet the set lists them in ascending order.
  for (int entity : {140, 70, 3, 64, 63}) {
    health.AddComponent(entity, 1);
    position.AddComponent(entity, 1);
  }
  EXPECT_EQ(Text(movable), "3 63 64 70 140 ");
  slow.AddComponent(64, 1);
  health.RemoveComponent(3);
  manager.DeleteEntity(140);
  EXPECT_EQ(Text(movable), "63 70 ");
  slow.RemoveComponent(64);
  EXPECT_EQ(Text(movable), "63 64 70 ");
  // The order of components in a filter doesn't matter: an equal filter returns the same set
  // object.
  EXPECT_EQ(&manager.Select(Filter::CreateFilter({position, health}, {slow})), &movable);
  EXPECT_EQ(Text(manager.Select(Filter::CreateFilter({health}))), "63 64 70 ");
}

TEST_F(EcsTest, RemovedRareComponentThrows) {
  int entity = manager.CreateEntity();
  // Listeners can still read the value while it is being removed.
  slow.OnRemoved.Add([&](int who) { EXPECT_EQ(slow[who], 5); });
  slow.AddComponent(entity, 5);
  slow.RemoveComponent(entity);
  EXPECT_THROW(slow[entity], Error);
}

TEST_F(EcsTest, ProcessorsWithPeriodsGetExtraPasses) {
  std::string log;
  LoggingProcessor each(manager, "each", log);
  LoggingProcessor seldom(manager, "250", log);
  ProcessorScheduler scheduler;
  scheduler.AddProcessor(each, 0, 1);
  scheduler.AddProcessor(seldom, 250, 1);
  scheduler.Run(33);
  EXPECT_EQ(log, "each 0+0 250 0+250 each 33+33 ");
  // Brings the time to 7 * 33 = 231. The next run ends at 264 and crosses 250, so the frame is
  // split into 19 before the periodic processor and 14 after it.
  for (int i = 0; i < 6; i++) scheduler.Run(33);
  log.clear();
  scheduler.Run(33);
  EXPECT_EQ(log, "each 250+19 250 250+250 each 264+14 ");
}

TEST_F(EcsTest, RemovalDuringRunContinuesByIndex) {
  std::string log;
  ProcessorScheduler scheduler;
  LoggingProcessor a(manager, "a", log);
  // Tags are bit masks, so removing 2 also removes d, whose tag is 3. That leaves c and e at
  // indexes 0 and 1, while the loop goes on with index 2.
  LoggingProcessor b(manager, "b", log, [&] { scheduler.RemoveByTag(2); });
  LoggingProcessor c(manager, "c", log);
  LoggingProcessor d(manager, "d", log);
  LoggingProcessor e(manager, "e", log);
  scheduler.AddProcessor(a, 0, 2);
  scheduler.AddProcessor(b, 0, 2);
  scheduler.AddProcessor(c, 0, 1);
  scheduler.AddProcessor(d, 0, 3);
  scheduler.AddProcessor(e, 0, 1);
  scheduler.Run(10);
  EXPECT_EQ(log, "a 10+10 b 10+10 ");  // c and e have moved to indexes that were already processed.
  scheduler.Run(10);
  EXPECT_EQ(log, "a 10+10 b 10+10 c 20+20 e 20+20 ");
}
