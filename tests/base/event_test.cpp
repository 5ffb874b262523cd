#include "base/event.h"

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

namespace {

struct Listener : Tracked {
  int heard = 0;
  void Hear(int by) { heard += by; }
};

}  // namespace

TEST(Event, IgnoresChangesToHandlersDuringRaise) {
  Event<> event;
  std::string calls;
  Subscription second{};
  event.Add([&] {
    calls += "1";
    event.Remove(second);
    event.Add([&] { calls += "3"; });
  });
  second = event.Add([&] { calls += "2"; });
  event();
  EXPECT_EQ(calls, "12");
  event();
  EXPECT_EQ(calls, "1213");
}

TEST(Event, RemovesLatestEqualHandlerAndSkipsDestroyedOwners) {
  Event<int> event;
  Listener a;
  event.Add<&Listener::Hear>(&a);
  event.Add<&Listener::Hear>(&a);
  event(1);
  event.Remove<&Listener::Hear>(&a);
  event(10);
  EXPECT_EQ(a.heard, 12);
  event.Remove<&Listener::Hear>(&a);
  event.Remove<&Listener::Hear>(&a);
  EXPECT_FALSE(event.HasListeners());

  int calls = 0;
  {
    Listener gone;
    event.Add(&gone, [&](int) { calls++; });
    event.Add<&Listener::Hear>(&gone);
  }
  event(1);
  EXPECT_EQ(calls, 0);
}

TEST(Ref, IsNullOnceTargetIsDestroyed) {
  Ref<Listener> ref;
  EXPECT_FALSE(ref);
  {
    Listener target;
    ref = &target;
    ref->Hear(2);
    EXPECT_EQ(target.heard, 2);
  }
  Listener next;  // Probably gets the same address and slot.
  EXPECT_FALSE(ref);
  EXPECT_THROW(ref->Hear(1), Error);
}

// Tests run the server in the same process as the game, on another thread.
TEST(Ref, WorksOnSeveralThreads) {
  std::atomic<int> wrong = 0;
  auto live = [&] {
    for (int i = 0; i < 20000; ++i) {
      std::vector<std::unique_ptr<Listener>> things;
      std::vector<Ref<Listener>> refs;
      for (int j = 0; j < 20; ++j) refs.push_back(things.emplace_back(std::make_unique<Listener>()).get());
      for (const auto& ref : refs) wrong += !ref;
      things.clear();
      for (const auto& ref : refs) wrong += bool(ref);
    }
  };
  std::thread server(live);
  live();
  server.join();
  EXPECT_EQ(wrong, 0);
}
