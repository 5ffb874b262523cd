/*
 * Checks when coroutines, delayed calls and tweens run and what ends them. Small coroutines leave
 * notes at their steps, and Play joins these into a text like "a0|a1|aend|", with a bar at the
 * start of each frame. Everything is started on a component or object and ends when that is
 * destroyed. A frame lasts 0.1 seconds unless a test says otherwise.
 */
#include "engine/core/coroutine.h"

#include "engine/core/tween.h"
#include "engine/system/clock.h"
#include "world_test.h"

namespace {

using namespace Engine;

struct Actor : Component {};

struct CoroutineTest : WorldTest {
  Ref<Object> object = Object::New("actor");
  Ref<Actor> actor = object->Add<Actor>();

  // Returns the notes of the next `count` frames, separated by "|".
  std::string Play(int count) {
    // Begins with what was noted before the first frame, such as the step that Run takes at once.
    std::string all = Notes();
    for (int i = 0; i < count; i++) {
      Frames(1);
      all += "|" + Notes();
    }
    return all;
  }
};

// The name is taken by value because the coroutine still needs it when the caller's argument is
// gone.
Coroutine Steps(std::string name, int count) {
  for (int i = 0; i < count; i++) {
    WorldTest::Note(name + std::to_string(i));
    co_await NextFrame();
  }
  WorldTest::Note(name + "end");
}

Coroutine WaitFor(Ref<Actor> actor, int steps) {
  co_await Run(actor, Steps("in", steps));
  WorldTest::Note("out");
}

Coroutine WaitForHandle(CoroutineHandle other) {
  co_await other;
  WorldTest::Note("stopped");
}

}  // namespace

TEST_F(CoroutineTest, RunsFirstStepImmediately) {
  // Needs the namespace, since a plain Run would find the private member of testing::Test first.
  CoroutineHandle handle = Engine::Run(actor, Steps("a", 2));
  EXPECT_TRUE(handle.IsRunning());
  EXPECT_EQ(Play(3), "a0|a1|aend|");
  EXPECT_FALSE(handle.IsRunning());
  Coroutine later = Steps("b", 0);  // Created now, run later.
  EXPECT_EQ(Notes(), "");
  Engine::Run(actor, std::move(later));
  EXPECT_EQ(Notes(), "bend");
  { Coroutine never = Steps("c", 0); }
}

TEST_F(CoroutineTest, AwaitingTakesAtLeastOneFrame) {
  Engine::Run(actor, WaitFor(actor, 0));
  EXPECT_EQ(Play(2), "inend|out|");
  Engine::Run(actor, WaitFor(actor, 1));
  // The inner coroutine ends first, and the outer one goes on in the same frame.
  EXPECT_EQ(Play(2), "in0|inend out|");
  Engine::Run(actor, WaitFor(actor, 5));  // Stopped coroutines count as ended.
  Frames(1);
  // Both coroutines run on the actor, so if either survived, its notes would turn up in the last
  // check.
  StopCoroutines(*actor);
  Notes();
  CoroutineHandle inner = Engine::Run(actor, Steps("x", 9));
  Engine::Run(actor, WaitForHandle(inner));
  inner.Stop();
  EXPECT_EQ(Play(2), "x0|stopped|");
}

TEST_F(CoroutineTest, SupportsAllKindsOfWaits) {
  struct Waits {
    // Parameters are copied into the coroutine and stay valid while it waits. The captures of a
    // lambda would belong to the lambda object instead, which may be gone by then.
    static Coroutine All(bool* isReady) {
      co_await Seconds(0.3f);
      WorldTest::Note("seconds");
      co_await Until([isReady] { return *isReady; });
      WorldTest::Note("ready");
      co_await EndOfFrame();
      WorldTest::Note("end1");
      co_await EndOfFrame();
      WorldTest::Note("end2");
      co_await RealSeconds(0.2f);
      WorldTest::Note("real");
    }
  };
  Clock::UseManualTime(0);
  bool isReady = false;
  world.Draw.Add([] { WorldTest::Note("draw"); });
  Engine::Run(actor, Waits::All(&isReady));
  // The 0.3 seconds are over in the third frame. After that, the wait for isReady leaves just the
  // drawing.
  EXPECT_EQ(Play(4), "|draw|draw|seconds draw|draw");
  isReady = true;
  // EndOfFrame continues after drawing. Awaiting it again there takes until the end of the next
  // frame.
  EXPECT_EQ(Play(2), "|ready draw end1|draw end2");
  // Game time stands still from here on, so RealSeconds has to follow the clock, which moves only
  // with Advance.
  Time.Scale = 0;
  Frames(2);
  Notes();
  Clock::Advance(0.2);
  EXPECT_EQ(Play(1), "|real draw");
  // The clock is global, and manual time would carry over to later tests.
  Clock::UseSystemTime();
}

TEST_F(CoroutineTest, WarnsAboutEndlessWaits) {
  struct Waits {
    static Coroutine Lid() {
      co_await Until([] { return false; }, "the chest's lid");
    }
  };
  std::string log;
  Subscription listening = Logged.Add([&](const std::string& text, const std::string&, Severity) { log += text; });
  Engine::Run(actor, Waits::Lid());
  Frames(14, 1);
  EXPECT_EQ(log, "");
  Frames(3, 1);
  // The log is appended to, so equality also shows that the warning came once within these 17
  // seconds.
  EXPECT_EQ(log, actor->Describe() + " is still waiting for the chest's lid");
  Logged.Remove(listening);
}

TEST_F(CoroutineTest, StopsWhenObjectIsDeactivated) {
  Engine::Run(actor, Steps("a", 9));
  CallLater(actor, 0.2f, [] { WorldTest::Note("call"); });
  actor->SetEnabled(false);  // Has no effect on coroutines.
  EXPECT_EQ(Play(1), "a0|a1");
  object->SetActive(false);
  // An inactive object refuses coroutines, so not even "b0" is noted.
  EXPECT_FALSE(Engine::Run(actor, Steps("b", 9)).IsRunning());
  object->SetActive(true);
  // The delayed call outlives the deactivation, unlike the coroutine "a".
  EXPECT_EQ(Play(2), "|call|");

  Engine::Run(actor, Steps("c", 9));
  // Despite its text, this note is expected once, as the call is due before Destroy takes effect.
  CallLater(actor, 0, [] { WorldTest::Note("never"); });
  object->Destroy();
  EXPECT_EQ(Play(2), "c0|c1 never|");  // The coroutine keeps running until the end of the frame.
}

TEST_F(CoroutineTest, CanDestroyItsOwnerAndThrow) {
  struct Odd {
    static Coroutine DestroysItsOwner(Ref<Actor> actor) {
      actor->Owner()->DestroyNow();
      WorldTest::Note("on");
      co_await NextFrame();
      WorldTest::Note("never");
    }
    static Coroutine Fails() {
      co_await NextFrame();
      throw Error("no");
    }
  };
  CoroutineHandle failing = Engine::Run(actor, Odd::Fails());
  Engine::Run(actor, WaitForHandle(failing));
  // The exception ends its own coroutine but doesn't get out of the frame. The waiting one
  // continues as after a normal end.
  EXPECT_EQ(Play(1), "|stopped");
  EXPECT_FALSE(failing.IsRunning());
  // The owner is destroyed in the first step, inside Run. This step still finishes, but the
  // coroutine isn't resumed.
  Engine::Run(actor, Odd::DestroysItsOwner(actor));
  EXPECT_EQ(Play(2), "on||");
}

TEST_F(CoroutineTest, DelayedCallsCanBeCancelledByName) {
  CallLater(
      actor, 0.1f, [] { WorldTest::Note("one"); }, "hide");
  CallLater(
      actor, 0.2f, [] { WorldTest::Note("two"); }, "hide");
  CallLater(
      actor, 0.3f, [] { WorldTest::Note("three"); }, "show");
  // Calls of the same name don't replace each other: "one" has run and "two" still waits.
  // Cancelling "hide" leaves "three" alone.
  EXPECT_EQ(Play(1), "|one");
  EXPECT_TRUE(IsCallWaiting(*actor, "hide"));
  CancelCalls(*actor, "hide");
  EXPECT_FALSE(IsCallWaiting(*actor, "hide"));
  EXPECT_EQ(Play(2), "||three");
}

TEST_F(CoroutineTest, TweensUpdateOncePerFrame) {
  Ref<Tween> tween = MoveTo(object, {10, 0, 0}, 0.2f);
  tween->With(Ease::Linear).Delay(0.1f).Then([] { WorldTest::Note("there"); });
  Frames(1);
  EXPECT_EQ(object->LocalPosition().x, 0);
  Frames(1);
  // The first 0.1 seconds were the delay, so half of the 0.2 seconds have passed: 10 * 0.5 = 5.
  EXPECT_NEAR(object->LocalPosition().x, 5, 1e-4);
  Frames(1);
  EXPECT_EQ(object->LocalPosition().x, 10);
  EXPECT_EQ(Notes(), "there");
  EXPECT_FALSE(tween);

  ScaleTo(object, {3, 3, 1}, 0)->Then([] { WorldTest::Note("at once"); });
  MoveTo(object, {0, 0, 0}, 5)->Then([] { WorldTest::Note("never"); });
  // Even a duration of 0 sets the value in the next frame, so there is still time to add Then.
  EXPECT_EQ(object->LocalScale().x, 1);
  EXPECT_EQ(Play(1), "|at once");
  StopTweens(*object);
  Animate<float>(object.Get(), 0, 1, 0.1f, [](float) { WorldTest::Note("gone"); });
  object->DestroyNow();
  // The tween ended with its object, before the function was called even once.
  EXPECT_EQ(Play(2), "||");
}
