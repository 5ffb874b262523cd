/*
 * Checks how events treat handlers that come and go, and how weak references behave once their
 * target dies. Listener supplies the tracked object that both parts rely on: its destruction has
 * to silence the handlers it owns and turn each Ref to it null, also when two threads create and
 * destroy objects at once.
 */
#include "base/event.h"

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

namespace {

struct Listener : Tracked {
  int sum = 0;
  void Receive(int by) { sum += by; }
};

}  // namespace

TEST(Event, IgnoresChangesToHandlersDuringRaise) {
  Event<> event;
  std::string calls;
  Subscription second{};
  event.Add([&] {
    calls += "1";
    // The first raise still runs the removed handler and not the new one, giving "12". The second
    // raise runs "1" and the "3" added earlier, while the "3" added during it has to wait.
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
  event.Add<&Listener::Receive>(&a);
  event.Add<&Listener::Receive>(&a);
  event(1);
  // One Remove takes away one of the two equal handlers, so the sum is 1 + 1 + 10 = 12.
  event.Remove<&Listener::Receive>(&a);
  event(10);
  EXPECT_EQ(a.sum, 12);
  event.Remove<&Listener::Receive>(&a);
  // Nothing is left to remove here, which must be harmless.
  event.Remove<&Listener::Receive>(&a);
  EXPECT_FALSE(event.HasListeners());

  int calls = 0;
  {
    Listener destroyed;
    event.Add(&destroyed, [&](int) { calls++; });
    event.Add<&Listener::Receive>(&destroyed);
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
    ref->Receive(2);
    EXPECT_EQ(target.sum, 2);
  }
  Listener next;  // Probably gets the address and slot of the destroyed listener.
  EXPECT_FALSE(ref);
  EXPECT_THROW(ref->Receive(1), Error);
}

// Tests run the server in the same process as the game, on another thread.
TEST(Ref, WorksOnSeveralThreads) {
  std::atomic<int> wrong = 0;
  auto createAndDestroy = [&] {
    for (int i = 0; i < 20000; ++i) {
      std::vector<std::unique_ptr<Listener>> things;
      std::vector<Ref<Listener>> refs;
      for (int j = 0; j < 20; ++j) refs.push_back(things.emplace_back(std::make_unique<Listener>()).get());
      // A live target must never read as null, and after the clear below each reference must.
      for (const auto& ref : refs) wrong += !ref;
      things.clear();
      for (const auto& ref : refs) wrong += bool(ref);
    }
  };
  std::thread server(createAndDestroy);
  createAndDestroy();
  server.join();
  EXPECT_EQ(wrong, 0);
}
