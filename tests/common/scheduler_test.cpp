/*
 * Tests the scheduler with given times instead of a clock, recording the order in which handlers
 * run.
 */
#include "common/scheduler.h"

#include <gtest/gtest.h>

namespace {

struct SchedulerTest : testing::Test {
  App::Scheduler scheduler;
  std::string ran;
  App::ScheduledAction::Handler Note(const char* name) {
    return [this, name](int64_t) { ran += name; };
  }
  std::string UpdateAt(int64_t now) {
    ran.clear();
    scheduler.Update(now);
    return ran;
  }
};

}  // namespace

TEST_F(SchedulerTest, RunsDueActionsInOrder) {
  scheduler.Add(Note("every "));
  scheduler.Add(Note("at ")).At(1000);
  scheduler.Add(Note("repeat ")).At(1000).Repeat(3);
  scheduler.Add(Note("once ")).At(1000).Once();
  // An action is due only after its time, not at it.
  EXPECT_EQ(UpdateAt(1000), "every ");
  EXPECT_EQ(UpdateAt(1001), "every at repeat once ");
  EXPECT_EQ(UpdateAt(1003), "every at ");
  EXPECT_EQ(UpdateAt(1004), "every at repeat ");
  // The runs for 1006 and 1009 are both overdue and take one update each. The next is due after
  // 1012.
  EXPECT_EQ(UpdateAt(1011), "every at repeat ");  // Catches up by one interval in each update.
  EXPECT_EQ(UpdateAt(1011), "every at repeat ");
  EXPECT_EQ(UpdateAt(1011), "every at ");
}

TEST_F(SchedulerTest, ActionsCanAddRemoveAndThrow) {
  Ref<App::ScheduledAction> first = &scheduler.Add(Note("first "));
  scheduler
      .Add([&](int64_t) {
        // The list changes while it is being run: the action added here still runs in the same
        // update, after "last".
        scheduler.Remove(first);
        scheduler.Add(Note("added ")).Once();
      })
      .Once();
  scheduler.Add(Note("last "));
  EXPECT_EQ(UpdateAt(1), "first last added ");
  EXPECT_EQ(UpdateAt(2), "last ");
  EXPECT_FALSE(first);
  // The reference is already empty, and removing it is accepted.
  scheduler.Remove(first);

  scheduler.Add([](int64_t) { throw Error("no"); });
  scheduler.Add(Note("even so "));
  EXPECT_EQ(UpdateAt(3), "last even so ");
}
