/*
 * Checks in which frame each part of a routine runs, by comparing the notes of successive frames.
 */
#include "engine/core/routine.h"

#include "engine/core/tween.h"
#include "world_test.h"

namespace {

using namespace Engine;

struct Actor : Component {};

struct RoutineTest : WorldTest {
  Ref<Object> object = Object::New("actor");
  Ref<Actor> actor = object->Add<Actor>();

  // The notes of the next `count` frames, with a bar between them.
  std::string Play(int count) {
    // What was noted before the first frame comes ahead of the first bar.
    std::string all = Notes();
    for (int i = 0; i < count; i++) {
      Frames(1);
      all += "|" + Notes();
    }
    return all;
  }
};

Routine Steps(std::string name, int count) {
  for (int i = 0; i < count; i++) {
    WorldTest::Note(name + std::to_string(i));
    co_await NextFrame();
  }
  WorldTest::Note(name + "end");
}

Routine WaitFor(Ref<Actor> actor, int steps) {
  co_await Run(actor, Steps("in", steps));
  WorldTest::Note("out");
}

}  // namespace

TEST_F(RoutineTest, BeginsInsideTheCall) {
  Engine::Run(actor, Steps("a", 2));
  EXPECT_EQ(Play(3), "a0|a1|aend|");
}

TEST_F(RoutineTest, WaitingForAnotherTakesAFrameAtLeast) {
  Engine::Run(actor, WaitFor(actor, 0));
  // The inner routine ends inside the call, but the outer one resumes a frame later.
  EXPECT_EQ(Play(2), "inend|out|");
  Engine::Run(actor, WaitFor(actor, 1));
  // An inner routine that ends during a frame lets the outer one go on in that same frame.
  EXPECT_EQ(Play(2), "in0|inend out|");
}
