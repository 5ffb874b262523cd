#include "world_test.h"

namespace {

using namespace Engine;

// Notes each of its hooks with its object's name.
struct Diary : Component {
  void Say(const char* what) { WorldTest::Note(Owner()->Name + "." + what); }
  void Created() override { Say("created"); }
  void Enabled() override { Say("enabled"); }
  void Started() override { Say("started"); }
  void Frame() override { Say("frame"); }
  void Late() override { Say("late"); }
  void Disabled() override { Say("disabled"); }
  void Destroyed() override { Say("destroyed"); }
};

using LifecycleTest = WorldTest;

}  // namespace

TEST_F(LifecycleTest, RunsHooksInOrder) {
  Ref<Object> a = Object::New("a");
  a->Add<Diary>();
  EXPECT_EQ(Notes(), "a.created a.enabled");
  Frames(1);
  EXPECT_EQ(Notes(), "a.started a.frame a.late");
  a->SetActive(false);
  Frames(1);
  a->Destroy();
  EXPECT_EQ(Notes(), "a.disabled");
  Frames(1);
  EXPECT_EQ(Notes(), "a.destroyed");
  EXPECT_FALSE(a);
}
