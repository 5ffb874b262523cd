/*
 * Fills a world with actors that create, move, copy, disable and destroy random objects from
 * within their own hooks and coroutines, and does so for 60 seeds. There are no checks of results:
 * a run passes if nothing crashes and the sanitisers stay quiet. The actors share static state,
 * namely the generator, a pool of 30 references to pick targets from, the nesting depth and the
 * object count of the current frame.
 */
#include <random>

#include "engine/core/coroutine.h"
#include "engine/core/tween.h"
#include "world_test.h"

namespace {

using namespace Engine;

// Does random things to random objects, from within any hook. Whatever game code does, it must never leave dangling
// pointers, which the sanitisers detect.
struct RandomActor : Component {
  void Created() override { DoSomethingRandom(); }
  void Enabled() override { DoSomethingRandom(); }
  void Started() override { DoSomethingRandom(); }
  void Frame() override { DoSomethingRandom(); }
  void LateFrame() override { DoSomethingRandom(); }
  void Disabled() override { DoSomethingRandom(); }
  void Destroyed() override { DoSomethingRandom(); }
  void ChildrenChanged() override { DoSomethingRandom(); }
  void ParentChanged() override { DoSomethingRandom(); }

  // Takes a reference instead of using "this", because the actor may be destroyed during any wait.
  // It is tested again after the random action, which can destroy the actor itself.
  static Coroutine Wander(Ref<RandomActor> self) {
    for (int i = 0; i < 3; i++) {
      co_await (RandomBelow(2) ? NextFrame() : EndOfFrame());
      if (self) self->DoSomethingRandom();
      if (self && RandomBelow(3) == 0) co_await Engine::Run(self, Wander(self));
    }
  }

  // The argument must be above 0, as it is the divisor. All choices come from the one seeded
  // generator, so a seed repeats its choices.
  static int RandomBelow(int below) { return int(random() % unsigned(below)); }
  static Ref<Object> Any() { return objects[size_t(RandomBelow(int(objects.size())))]; }

  void DoSomethingRandom() {
    // Actions trigger hooks, which come back here. Depths 0 to 3 may act, so at most four actions
    // are nested, and three of four calls do nothing.
    if (depth > 3 || RandomBelow(4) != 0) return;
    struct Depth {
      Depth() { depth++; }
      // The destructor also lowers the depth when an action throws. Otherwise each rejected action
      // would use up a level until no actor could act any more.
      ~Depth() { depth--; }
    } deeper;
    Ref<Object> object = Any(), otherObject = Any();
    if (!object) return;
    switch (RandomBelow(12)) {
      case 0: object->Destroy(); break;
      case 1:
        if (RandomBelow(3) == 0) object->DestroyNow();
        break;
      case 2:
      case 3: object->SetActive(RandomBelow(3) != 0); break;
      case 4: object->SetParent(otherObject); break;
      case 5: object->SetSiblingIndex(RandomBelow(4)); break;
      case 6:
        // Copies can contain whole trees, so growth needs a limit. The count is taken once per
        // frame and can be exceeded within it.
        if (alive < 150) Keep(Instantiate(object, otherObject));
        break;
      case 7:
        if (alive < 150) Keep(Object::New("new", otherObject));
        break;
      case 8:
        if (Ref<RandomActor> actor = object->Get<RandomActor>()) Engine::Run(actor, Wander(actor));
        break;
      case 9:
        if (Ref<RandomActor> actor = object->Get<RandomActor>())
          RandomBelow(2) ? actor->Destroy() : actor->DestroyNow();
        break;
      case 10:
        if (Ref<RandomActor> actor = object->Get<RandomActor>()) actor->SetEnabled(RandomBelow(2));
        break;
      case 11: CallLater(this, 0.1f, [this] { DoSomethingRandom(); }); break;
    }
  }
  static void Keep(Ref<Object> made) {
    if (!made) return;
    // The object enters the pool before it gets components, so the hooks that Add runs can already
    // pick it. The object that held the slot stays in the world.
    objects[size_t(RandomBelow(int(objects.size())))] = made;
    if (RandomBelow(2)) made->Add<RandomActor>();
    if (RandomBelow(3) == 0) made->Add<Animator>();
    if (RandomBelow(3) == 0) made->Add<BoxCollider>();
  }

  static inline std::mt19937 random;
  static inline std::vector<Ref<Object>> objects;
  static inline int depth = 0;
  static inline int alive = 0;
};

using StressTest = WorldTest;

// Counts the given objects and everything below them: two roots, one of them with three children,
// make 5.
int CountObjects(const std::vector<Ref<Object>>& objects) {
  int count = int(objects.size());
  for (const Ref<Object>& object : objects) count += CountObjects(object->Children());
  return count;
}

}  // namespace

TEST_F(StressTest, RandomHooksDontBreakTheWorld) {
  testing::internal::CaptureStderr();  // Many of the actions are rejected, which is logged.
  for (unsigned seed = 1; seed <= 60; seed++) {
    RandomActor::random.seed(seed);
    RandomActor::objects.assign(30, nullptr);
    for (int i = 0; i < 40; i++) {
      for (Ref<Object>& object : RandomActor::objects) {
        // A reference is also false once its object is destroyed, so each round refills the pool
        // to 30 living targets.
        if (!object && (object = Object::New("old"))) object->Add<RandomActor>();
      }
      RandomActor::alive = CountObjects(world.Roots());
      Frames(1);
    }
    for (const Ref<Object>& root : world.Roots()) root->Destroy();
    // A count above the limit of 150 stops New and Instantiate in the hooks of the last frame,
    // which would otherwise refill the world while it is being emptied.
    RandomActor::alive = 1000;
    Frames(1);
  }
  testing::internal::GetCapturedStderr();
}
