#include "figure/figure.h"

#include <gtest/gtest.h>

#include "engine/core/animator.h"
#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/draw/register.h"
#include "figure/register.h"
#include "motion/register.h"

using namespace Engine;
using App::Vis::Figure;

namespace {

struct FigureTest : testing::Test {
  FigureTest() {
    RegisterCore(world.Classes);
    RegisterDraw(world);
    App::RegisterMotion(world);
    App::RegisterFigure(world);
    world.Assets.AddFolder(SOURCE_DIR "/content");
    world.Assets.AddFolder(BINARY_DIR "/content");
    unit = Instantiate(world.Templates.Load("Prefabs/Figure"));
    figure = unit->Get<Figure>();
    animator = unit->Get<Animator>();
  }
  void Seconds(float seconds) {
    for (float t = 0; t < seconds; t += 0.05f) world.RunFrame(0.05);
  }
  World world;
  Ref<Object> unit;
  Ref<Figure> figure;
  Ref<Animator> animator;
};

}  // namespace

TEST_F(FigureTest, GoesWhereBattlesSendIt) {
  EXPECT_TRUE(world.Templates.Problems.empty()) << world.Templates.Problems[0];
  struct Case {
    const char* trigger;
    const char* state;
    float seconds;
    const char* after;
  };
  for (Case c : std::initializer_list<Case>{{"Move", "Idle_To_Move", 0.3f, "Move"},
                                            {"Attack", "Attack", 1, "Idle"},
                                            {"Hit", "Hit", 1, "Idle"},
                                            {"Summon", "Summon", 1, "Idle"},
                                            {"Cast", "Cast", 1, "Idle"},
                                            {"Daze", "Dazed", 3, "Dazed"},
                                            {"Idle", "Idle", 1, "Idle"},
                                            {"Die", "Death", 3, "Death"}}) {
    animator->Trigger(c.trigger);
    world.RunFrame(0.01);
    EXPECT_EQ(animator->State().Name, c.state) << c.trigger;
    Seconds(c.seconds);
    EXPECT_EQ(animator->State().Name, c.after) << c.trigger;
  }
}

TEST_F(FigureTest, HasThePointsThatBattlesAskFor) {
  for (const char* name : {"pivot", "center", "attack", "impact", "bar", "uiPivot", "uiCenter", "ability", "speech",
                           "Unit-Head", "Unit-Torso", "Shadow"}) {
    EXPECT_TRUE(unit->Find(name)) << name;
  }
  const Animation& animation = *animator->Animation;
  ASSERT_TRUE(animation.FindClip("Death"));
  bool fades = false;
  for (const ClipEvent& event : animation.FindClip("Death")->Events) fades |= event.Call == "OnDeathFadeStart";
  EXPECT_TRUE(fades);
}

TEST_F(FigureTest, IsDressedByALineOfData) {
  figure->Picture = world.Assets.Load<Sprite>("ninja");
  figure->Weapon = world.Assets.Load<Sprite>("Sprites/Battle/Figure/Sword");
  figure->Dress();
  EXPECT_EQ(unit->Find("Bust")->Get<SpriteRenderer>()->Sprite->Path, "ninja");
  EXPECT_TRUE(unit->Find("Hand")->IsActive());
  EXPECT_FALSE(unit->Find("Unit-Head")->Get<SpriteRenderer>()->Sprite);

  figure->Body = {1, 0, 0, 1};
  figure->Weapon = nullptr;
  figure->HasLegs = false;
  figure->Dress();
  EXPECT_EQ(unit->Find("Unit-Head")->Get<SpriteRenderer>()->Sprite->Path, "ninja");
  EXPECT_EQ(unit->Find("Bust")->Get<SpriteRenderer>()->Color, figure->Body);
  EXPECT_FALSE(unit->Find("Hand")->IsActive());
  EXPECT_FALSE(unit->Find("LegFront")->IsActive());
}
