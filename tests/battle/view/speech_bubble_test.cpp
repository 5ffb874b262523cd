/*
 * Checks that a speech bubble faces the way its speaker does and that its lifetime follows the
 * battle's clock, not the frames of the world. The fixture registers the classes and content
 * folders that the bubble's template needs, and a fake session supplies the clock. The test
 * advances battle time with Time.Update and animations with RunFrame, so it can stop one while the
 * other goes on.
 */
#include <gtest/gtest.h>

#include "battle/sim/battle_logic.h"
#include "battle/view/register.h"
#include "battle/view/session_scheduler.h"
#include "battle/view/speech_bubble.h"
#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/draw/register.h"
#include "framework/register.h"

using namespace App::Vis;
using namespace Engine;

namespace {

// A battle session in which only the timers work.
class FakeBattleSession final : public IBattleSession, public Tracked {
public:
  // This clock moves only when the test calls Update. BattleScheduler returns this same object, so
  // the bubble sees each change.
  BattleSessionScheduler Time;
  const App::Db::Mission* CurrentMission() const override { return nullptr; }
  App::Battle::BattleLogic* BattleLogic() const override { return nullptr; }
  App::Vis::BattleVisual* BattleVisual() const override { return nullptr; }
  App::Vis::BattleCache* BattleCache() const override { return nullptr; }
  const App::Battle::BattleConfig* BattleConfig() const override { return nullptr; }
  const App::Db::CustomSettings* BattleCustomSettings() const override { return nullptr; }
  std::shared_ptr<PreBattleModel> BattleParams() const override { return nullptr; }
  App::Battle::BattleModes BattleMode() const override { return {}; }
  BattleSessionScheduler& BattleScheduler() override { return Time; }
  float BattleSpeedCoef() const override { return 1; }
  void StartBattle() override {}
  void Pause(bool) override {}
  bool IsPaused() const override { return false; }
  void Resume() override {}
  void Quit() override {}
  void QuitEventBattle() override {}
  void SetAutoplay(bool) override {}
  void SetBattleSpeed(float) override {}
  Ref<IBattleEnd> BattleEndHandler() const override { return nullptr; }
};

struct SpeechBubbleTest : testing::Test {
  // The classes have to be registered before the test loads a template that uses them.
  SpeechBubbleTest() {
    RegisterCore(world.Classes);
    RegisterDraw(world);
    Kelvar::RegisterFramework(world);
    App::RegisterBattleView(world);
    world.Assets.AddFolder(SOURCE_DIR "/content");
    world.Assets.AddFolder(BINARY_DIR "/content");
  }
  // Members are destroyed in reverse order, so the world outlives the battle session.
  World world;
  FakeBattleSession battle;
};

}  // namespace

TEST_F(SpeechBubbleTest, FollowsBattleTime) {
  Ref<Object> speechPoint = Object::New("speech");
  speechPoint->SetLocalScale({-1, 1, 1});  // The speaker looks to the left.
  Ref<Object> object = Instantiate(world.Templates.Load("Prefabs/Battle/Taunts/SpeechBubble"));
  Ref<BattleSpeechBubble> bubble = object->Get<BattleSpeechBubble>();
  bubble->Init(speechPoint);
  bubble->ShowTxt("Does that tickle?", 4, {&battle, &battle}, false);
  EXPECT_LT(object->Scale().x, 0);                // The bubble opens to the left,
  EXPECT_GT(object->Find("Text")->Scale().x, 0);  // but its text isn't mirrored.

  // The bubble is shown for 4 seconds and the clock counts milliseconds, so this reaches the limit
  // without passing it. The two seconds of frames that follow must not end the bubble.
  battle.Time.Update(4000);
  for (int i = 0; i < 40; i++) world.RunFrame(0.05);  // The battle is paused.
  EXPECT_TRUE(bubble);
  // One more millisecond passes the limit. The ten frames give the bubble half a second to
  // disappear, after which the reference becomes false.
  battle.Time.Update(1);
  for (int i = 0; i < 10; i++) world.RunFrame(0.05);
  EXPECT_FALSE(bubble);
}
