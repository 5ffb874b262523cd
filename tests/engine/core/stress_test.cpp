#include <random>

#include "engine/core/coroutine.h"
#include "engine/core/tween.h"
#include "world_test.h"

namespace {

using namespace Engine;

// Does random things to random objects, from within any hook. Whatever game code does must never leave dangling
// pointers. The sanitizers detect them.
struct Troublemaker : Component {
  void Created() override { Trouble(); }
  void Enabled() override { Trouble(); }
  void Started() override { Trouble(); }
  void Frame() override { Trouble(); }
  void LateFrame() override { Trouble(); }
  void Disabled() override { Trouble(); }
  void Destroyed() override { Trouble(); }
  void ChildrenChanged() override { Trouble(); }
  void ParentChanged() override { Trouble(); }

  static Coroutine Wander(Ref<Troublemaker> self) {
    for (int i = 0; i < 3; i++) {
      co_await (RandomBelow(2) ? NextFrame() : EndOfFrame());
      if (self) self->Trouble();
      if (self && RandomBelow(3) == 0) co_await Engine::Run(self, Wander(self));
    }
  }

  static int RandomBelow(int below) { return int(random() % unsigned(below)); }
  static Ref<Object> Any() { return objects[size_t(RandomBelow(int(objects.size())))]; }

  void Trouble() {
    if (depth > 3 || RandomBelow(4) != 0) return;
    struct Depth {
      Depth() { depth++; }
      ~Depth() { depth--; }
    } deeper;
    Ref<Object> one = Any(), other = Any();
    if (!one) return;
    switch (RandomBelow(12)) {
      case 0: one->Destroy(); break;
      case 1:
        if (RandomBelow(3) == 0) one->DestroyNow();
        break;
      case 2:
      case 3: one->SetActive(RandomBelow(3) != 0); break;
      case 4: one->SetParent(other); break;
      case 5: one->SetSiblingIndex(RandomBelow(4)); break;
      case 6:
        if (alive < 150) Keep(Instantiate(one, other));
        break;
      case 7:
        if (alive < 150) Keep(Object::New("new", other));
        break;
      case 8:
        if (Ref<Troublemaker> their = one->Get<Troublemaker>()) Engine::Run(their, Wander(their));
        break;
      case 9:
        if (Ref<Troublemaker> their = one->Get<Troublemaker>()) RandomBelow(2) ? their->Destroy() : their->DestroyNow();
        break;
      case 10:
        if (Ref<Troublemaker> their = one->Get<Troublemaker>()) their->SetEnabled(RandomBelow(2));
        break;
      case 11: CallLater(this, 0.1f, [this] { Trouble(); }); break;
    }
  }
  static void Keep(Ref<Object> made) {
    if (!made) return;
    objects[size_t(RandomBelow(int(objects.size())))] = made;
    if (RandomBelow(2)) made->Add<Troublemaker>();
    if (RandomBelow(3) == 0) made->Add<Animator>();
    if (RandomBelow(3) == 0) made->Add<BoxCollider>();
  }

  static inline std::mt19937 random;
  static inline std::vector<Ref<Object>> objects;
  static inline int depth = 0;
  static inline int alive = 0;
};

using StressTest = WorldTest;

int CountObjects(const std::vector<Ref<Object>>& objects) {
  int count = int(objects.size());
  for (const Ref<Object>& object : objects) count += CountObjects(object->Children());
  return count;
}

}  // namespace

TEST_F(StressTest, RandomHooksDontBreakTheWorld) {
  testing::internal::CaptureStderr();  // Many of the actions are rejected, which is logged.
  for (unsigned seed = 1; seed <= 60; seed++) {
    Troublemaker::random.seed(seed);
    Troublemaker::objects.assign(30, nullptr);
    for (int i = 0; i < 40; i++) {
      for (Ref<Object>& object : Troublemaker::objects) {
        if (!object && (object = Object::New("old"))) object->Add<Troublemaker>();
      }
      Troublemaker::alive = CountObjects(world.Roots());
      Frames(1);
    }
    for (const Ref<Object>& root : world.Roots()) root->Destroy();
    Troublemaker::alive = 1000;
    Frames(1);
  }
  testing::internal::GetCapturedStderr();
}
