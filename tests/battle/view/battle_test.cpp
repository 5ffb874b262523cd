// Tests whole battles: how they load, run, pause and end.
#include <fmt/format.h>

#include <set>

#include "../../loaded_bundle.h"
#include "../../ui_common/ui_common_test.h"
#include "battle/effects/blast_effect.h"
#include "battle/effects/effect_manager.h"
#include "battle/effects/register.h"
#include "battle/sim/hits.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_factory.h"
#include "battle/view/battle_handler.h"
#include "battle/view/battle_templates.h"
#include "battle/view/battle_visual.h"
#include "battle/view/boss_intro.h"
#include "battle/view/boss_taunts.h"
#include "battle/view/mission_env_param.h"
#include "battle/view/preview_session.h"
#include "battle/view/register.h"
#include "battle/view/scenario_session.h"
#include "battle/view/sfx_visual_effect_limiter.h"
#include "battle/view/speech_bubble.h"
#include "data/user.h"
#include "engine/sound/audio_source.h"
#include "engine/system/clock.h"
#include "figure/prototype.h"
#include "figure/register.h"
#include "figure/visual.h"
#include "motion/register.h"
#include "res/sound_def.h"
#include "ui/game.h"

using namespace App;
using namespace App::Vis;
using Battle::ScenarioSides;
using namespace std::literals;

namespace {

// A HUD that only gives access to the cards.
struct TestHud final : Lib::Ui::UiSceneController, IBattleHud {
  using UiSceneController::Init;
  // Keeps the player's own card model and ignores the opponent's. Without the using-declaration
  // above, this overload would hide the Init methods inherited from UiSceneController.
  void Init(IBattleSession&, Battle::BattleUiModel& own, Battle::BattleUiModel&) override { Own = &own; }
  void Show(bool) override {}
  bool ExistsSpellCancel() const override { return IsAiming; }
  // Drops the number and the callback, so aiming can't be cancelled through this HUD. It ends when
  // HideSpellCancel is called or when a test resets IsAiming itself.
  void ShowSpellCancel(int, std::function<void()>) override { IsAiming = true; }
  void SetSpellCancelInactive() override {}
  void HideSpellCancel() override { IsAiming = false; }
  Battle::BattleUiModel* Own = nullptr;
  bool IsAiming = false;
};

// Runs complete battles in a minimal scene. A test first calls Choose, which stores the scenario
// in a static member, and then Load, which creates the session. Load can be repeated with the same
// scenario. Each Load replaces session, so references into the old battle have to be fetched
// again.
struct BattleTest : UiCommonTest {
  BattleTest() {
    RegisterMotion(world);
    RegisterFigure(world);
    RegisterBattleView(world);
    RegisterBattleEffects(world);
    ui->Context.SoundManager->Init(std::string("Prefabs/Snd/UiSoundDefs"));
    // The scene below asks for "BattleSession" and gets a ScenarioSession through this name, so
    // the battle takes its cards and commands from the scenario of the test.
    world.Classes.Add<ScenarioSession>("BattleSession");
    world.Classes.Add<TestHud>();
    world.Assets.AddText("Scenes/Game.json", R"({"children": [{"BattleSession": {}, "EffectManager": {}}]})");
    world.Assets.AddText("Prefabs/Ui/UiScene/UiSceneGame.json",
                         R"({"TestHud": {}, "UiSceneView": {}, "size": [1, 1]})");
  }
  // Leaves the battle scene while the members of this fixture still exist, because the progress
  // handler added in Load writes to percents.
  ~BattleTest() override { world.LoadScene("Restart"), Frames(2); }

  // Gives both sides this number of real cards.
  void Choose(int units, const std::string& changes = "{}") {
    // The order matters: Choose(1) means knights, and Choose(2) adds wolves. The list has eight
    // entries, so units must not exceed 8.
    static const char* unitIds[] = {"Knight1", "Wolf1", "Golem1", "Archer1", "Troll1", "Healer1", "Peasant1", "Ogre1"};
    Json json = Json::Parse(R"({"length": 24, "mission": "", "left": {"cards": []}, "right": {"cards": []}})");
    // The changes are merged before the numbered cards are added. Choose(1) with a left card
    // Druid1 therefore gives Druid1 and Knight1 on the left, but just Knight1 on the right.
    json.Merge(Json::Parse(changes));
    auto scenario = std::make_shared<Battle::Scenario>(ReadRecord<Battle::Scenario>(json));
    // Takes just the World from the file. As this happens after the merge, a World in the changes
    // would have no effect.
    scenario->World = Battle::Scenario::Load(SOURCE_DIR "/tests/battle/view/forest.json").World;
    for (int i = 0; i < units; i++) {
      scenario->Left.Cards.push_back({unitIds[i]});
      scenario->Right.Cards.push_back({unitIds[i]});
    }
    ScenarioSession::Scenario = scenario;
  }
  void Load() {
    percents.clear();
    world.LoadScene("Game");
    // The session can be fetched after this first frame, and the handlers are added right after
    // that. Progress reported earlier would be missing from percents.
    Frames(1, step);
    session = world.Get<ScenarioSession>();
    session->LoadStepAction.Add([this](int percent) { percents.push_back(percent); });
    bool isLoaded = false;
    session->LoadFinishAction.Add([&isLoaded] { isLoaded = true; });
    // Gives up after 300 frames, which is 10 seconds of game time, so that a stuck loading process
    // fails the test instead of hanging it.
    for (int i = 0; i < 300 && !isLoaded; i++) Frames(1, step);
    ASSERT_TRUE(isLoaded);
  }
  const Battle::BattleLogic& Logic() { return *session->BattleLogic(); }
  // This is the live list of the battle, not a copy. Whoever removes bodies while iterating has to
  // copy it first. The summoners are in it too.
  const std::vector<Ref<Visual>>& Bodies() { return session->BattleVisual()->Manager.VisualEntities(); }

  double step = 1.0 / 30;
  std::vector<int> percents;
  Ref<ScenarioSession> session;
};

}  // namespace

// Between 45 and 60 percent, one value is reported per card. Sixteen cards give steps of 1 from 46
// to 61, after which the next fixed value, 60, is one lower. Three cards give steps of 4: 49, 53,
// 57.
TEST_F(BattleTest, ReportsLoadingProgress) {
  Choose(8);
  Load();
  std::vector<int> expected = {2, 10, 15, 20, 25, 30, 35, 40, 45};
  for (int i = 46; i <= 61; i++) expected.push_back(i);
  for (int last : {60, 63, 70, 75, 80, 85, 90, 95, 100}) expected.push_back(last);
  EXPECT_EQ(percents, expected);

  // The wolf is on both sides and counts twice, so three values are expected here although there
  // are just two types of units.
  Choose(0, R"({"left": {"cards": [{"id": "Wolf1"}, {"id": "Archer1"}]}, "right": {"cards": [{"id": "Wolf1"}]}})");
  Load();
  EXPECT_EQ(percents,
            (std::vector{2, 10, 15, 20, 25, 30, 35, 40, 45, 49, 53, 57, 60, 63, 70, 75, 80, 85, 90, 95, 100}));
}

TEST_F(BattleTest, SimulatesInFixedSteps) {
  Choose(1);
  Load();
  // Both counters have to start at zero after loading: 1800 frames of 33 ms are exactly 59400 ms,
  // with nothing left over from the frames that Load has run.
  Frames(1800, step);
  EXPECT_EQ(Logic().RealTime, 59400);  // 33 ms per frame. Fractions are dropped.
  EXPECT_EQ(Logic().Frame, 1800);

  Load();
  // At half speed, a frame of 33.3 ms adds 16 whole milliseconds, and 1800 * 16 = 28800. The
  // simulation still moves in steps of 33 ms, so it completes 872 of them (28776 ms), and 24 ms
  // wait for the next one.
  session->SetBattleSpeed(0.5f);
  Frames(1800, step);
  EXPECT_EQ(Logic().RealTime, 28800);
  EXPECT_EQ(Logic().Frame, 872);
}

TEST_F(BattleTest, FreezesWhilePaused) {
  Choose(1, R"({"commands": [{"time": 9000, "card": "Knight1"}]})");
  Load();
  // 300 frames are 9900 ms, so the knight played at 9000 ms has been walking for almost a second.
  Frames(300, step);
  // Two summoners and the knight. The newest body is at the end of the list.
  ASSERT_EQ(Bodies().size(), 3U);
  Ref<Visual> knight = Bodies().back();
  // With false, the visuals stop as well. With true, as at the end of this test, the animators
  // keep their speed.
  session->Pause(false);
  // Lets the pause take effect before the state is recorded. The 60 frames after that must not
  // change position, play time or animator speed.
  Frames(1, step);
  auto getState = [&] {
    return std::tuple(knight->Owner()->Position().x, Logic().PlayTime, knight->AnimatorWrapper.GetSpeed());
  };
  auto before = getState();
  Frames(60, step);
  EXPECT_EQ(getState(), before);
  EXPECT_EQ(std::get<2>(before), 0);

  session->Resume();
  session->SetBattleSpeed(0.2f);  // Continues in slow motion instead of staying paused.
  Frames(30, step);
  EXPECT_GT(knight->Owner()->Position().x, std::get<0>(before));
  EXPECT_FLOAT_EQ(knight->AnimatorWrapper.GetSpeed(), 0.2f);
  session->Pause(true);  // Only pauses the simulation.
  EXPECT_FLOAT_EQ(knight->AnimatorWrapper.GetSpeed(), 0.2f);
}

TEST_F(BattleTest, ShowsInitialEffectsOfUnits) {
  Choose(0, R"({"left": {"cards": [{"id": "Assassin1"}, {"id": "Paladin1"}]}, "right": {"cards": [{"id": "Wolf1"}]},
    "commands": [{"time": 11000, "card": "Assassin1"}, {"time": 12000, "card": "Paladin1"}]})");
  Load();
  // 420 frames are 13860 ms, enough for both cards, which are played at 11000 and 12000 ms.
  Frames(420, step);
  for (const Ref<Visual>& body : Bodies()) {
    const char* effect = body->Prototype->Id() == "Assassin1"  ? "Stealth"
                         : body->Prototype->Id() == "Paladin1" ? "HealingAura"
                                                               : nullptr;
    if (!effect) continue;
    // Effects that belong to a unit are found by effect name plus body ID, for example "Stealth7"
    // for body 7.
    Ref<IEffect> startedEffect = session->BattleVisual()->Effects->GetEffect(effect + std::to_string(body->Id));
    ASSERT_TRUE(startedEffect) << effect;
    // The effect is as large as the healing range.
    EXPECT_NEAR(std::abs(startedEffect->Go()->Scale().x), body->Prototype->Id() == "Paladin1" ? 2 / 1.5f : 1, 0.01f);
  }
  // Two summoners and two units. This also makes sure that the loop above hasn't passed just
  // because a unit was missing.
  EXPECT_EQ(Bodies().size(), 4U);
}

// In a real-time match, both players have to see the same battle, even if one device has stalled.
TEST_F(BattleTest, MatchCatchesUpAfterPause) {
  Choose(1);
  Load();
  // From here on, the clock moves only through Advance, so the stall lasts exactly two seconds
  // however long the test takes.
  Engine::Clock::UseManualTime(Engine::Clock::UtcMilliseconds());
  session->BattleParams()->Mode = Battle::BattleModes::Sync;
  // The mode is changed after loading, so the battle is started again. Its time then counts from
  // this moment, which is why RealTime is exactly 2000 at the end.
  session->StartBattle();
  Frames(1, step);
  int before = Logic().Frame;
  session->Pause(false);
  Engine::Clock::Advance(2);
  // Two seconds have passed on the clock, but a paused battle must not simulate any of them yet.
  Frames(1, step);
  EXPECT_EQ(Logic().Frame, before);
  session->Resume();
  // A single frame has to make up for the whole stall: 2000 ms / 33 ms gives 60 simulation frames.
  // The tolerance of 1 covers the remainder.
  Frames(1, step);
  EXPECT_EQ(Logic().RealTime, 2000);
  EXPECT_NEAR(Logic().Frame - before, 60, 1);
  // The clock is global, so later tests would otherwise stay at the manual time.
  Engine::Clock::UseSystemTime();
}

TEST_F(BattleTest, LosingUnitsDieAtBattleEnd) {
  Choose(1, R"({"commands": [{"time": 9000, "card": "Knight1"}, {"time": 9000, "card": "Knight1", "side": "right"}]})");
  Load();
  Frames(300, step);
  // Returns the trigger of the first body of this type and side. If there is none, "gone" makes
  // the comparison with "Die" fail for the enemy instead of passing unnoticed.
  auto findAnimation = [this](VisType type, Battle::CombatSide side) {
    for (const Ref<Visual>& body : Bodies()) {
      if (body->Type == type && body->Side == side) return body->AnimatorTrigger;
    }
    return std::string("gone");
  };
  // Discards what has been traced so far, so that the text found below comes from the victory.
  TakeTrace();
  // Raises the event directly instead of defeating the summoner. Both knights are thus still on
  // the lane when the battle ends, and the enemy's has to die because of the result.
  session->BattleLogic()->Events.RaiseOnWin();
  EXPECT_NE(TakeTrace().find("BattleFinished Won"), std::string::npos);
  EXPECT_FALSE(session->BattleVisual()->Context.Env->TouchManager->Enabled);
  EXPECT_EQ(findAnimation(VisType::Unit, Battle::CombatSide::Enemy), "Die");
  EXPECT_NE(findAnimation(VisType::Unit, Battle::CombatSide::Player), "Die");
  EXPECT_FALSE(world.Find("MessageWindow"));
  // The result window must not open together with the victory, because the dying units are shown
  // first. It has to be there 3.2 seconds later.
  Wait(3.2);
  EXPECT_TRUE(world.Find("MessageWindow"));
  for (const Ref<Visual>& body : Bodies()) {  // The dead units have faded out and must not reappear.
    bool isVisible = body->CommonReset.Sprites.front().Renderer->Color.a > 0;
    EXPECT_EQ(isVisible, body->Type != VisType::Unit || body->Side == Battle::CombatSide::Player);
  }
}

TEST_F(BattleTest, UnitsFaceRunnersWhileTheyFightThem) {
  // The runner is slow and tough, so that both units hit it while it is passing.
  Choose(0, R"({"left": {"cards": [{"id": "Archer1"}, {"id": "Peasant1"}]},
                "right": {"cards": [{"id": "Golem1", "perks": ["Siege1"]}]},
                "changes": {"Minions": {"Golem1": {"MovementSpeed": 0.3, "Health": 100}}},
                "commands": [{"time": 9000, "card": "Archer1"}, {"time": 9000, "card": "Peasant1"},
                             {"time": 9000, "card": "Golem1", "side": "right"}]})");
  Load();
  const Battle::ComponentLookup& lookup = Logic().Lookup;
  // Collects units that have at some time looked against their walking direction. Without it, the
  // test would also pass if no runner had ever been behind an attacker.
  std::set<std::string> turnedUnits;
  for (int i = 0; i < 1500; i++) {
    Frames(1, step);
    for (const Ref<Visual>& body : Bodies()) {
      if (body->Type != VisType::Unit || body->IsDead()) continue;
      // A negative scale mirrors the figure to the left. Enemies come from the right, so they look
      // left while they walk, and the player's units look right.
      bool looksLeft = body->Owner()->LocalScale().x < 0, isEnemy = body->Side == Battle::CombatSide::Enemy;
      if (looksLeft != isEnemy) turnedUnits.insert(body->Owner()->Name);
      // Outside of an attack there may be no target to look at, and a unit that is knocked back
      // doesn't have to face its target.
      if (!lookup.Attacking.Has(body->Id) || lookup.Knockback.Has(body->Id)) continue;
      // The components of the simulation are found by the same ID as the body. Target holds the ID
      // of the attacked unit, which leads to its position.
      float targetPosition = lookup.Position[lookup.Target[body->Id]];
      // A unit at 5 with its target at 3 has to look left. With the target at 7 it has to look
      // right.
      EXPECT_EQ(looksLeft, targetPosition < lookup.Position[body->Id]) << body->Owner()->Name << " in frame " << i;
    }
  }
  // Both units of the player had to turn around for the golem that passed them, while the golem
  // itself kept its direction.
  EXPECT_EQ(turnedUnits, (std::set<std::string>{"Archer1", "Peasant1"}));
}

TEST_F(BattleTest, ExplosionThrowsNearbyUnits) {
  Choose(1, R"({"commands": [{"time": 9000, "card": "Knight1"}, {"time": 9000, "card": "Knight1", "side": "right"}]})");
  Load();
  Frames(330, step);
  Ref<Visual> near, far;
  for (const Ref<Visual>& body : Bodies()) {
    // The conditional expression chooses the variable that is assigned: the player's knight
    // becomes near, the enemy's becomes far. The summoners are skipped by their type.
    if (body->Type == VisType::Unit) (body->Side == Battle::CombatSide::Player ? near : far) = body;
  }
  // Measures the figure inside the body, because a throw lifts this part while the body itself
  // stays on its lane.
  auto getHeight = [](const Ref<Visual>& body) { return body->Owner()->Find("Figure", "Build")->LocalPosition().y; };
  // Both knights take the same damage, so that the distance to the explosion is what makes the
  // difference.
  for (const Ref<Visual>& body : {near, far}) body->OnDamage(1);
  session->BattleVisual()->Effects->StartWorldPositionEffect({near->Position, 0, 0}, "TNT_Explosion", false, "");
  Frames(5, step);
  EXPECT_GT(getHeight(near), 0.4f);
  EXPECT_EQ(getHeight(far), 0);

  bool hasLanded = false;  // The landing sound must be played, but not while a pause holds the unit in the air.
  // The handler refers to a local variable, but the list of handlers is shared by all audio
  // sources. It therefore has to be cleared before the test ends.
  Engine::AudioSource::Started.Add(
      [&](const Engine::AudioClip& clip, float) { hasLanded |= clip.Name().starts_with("Fall"); });
  // Stops the visuals while the knight is still in the air. If its fall went on during the pause,
  // the sound would come within these 1.5 seconds.
  session->BattleVisual()->Pause();
  Wait(1.5);
  EXPECT_FALSE(hasLanded);
  session->BattleVisual()->Resume();
  Wait(1.5);
  EXPECT_TRUE(hasLanded);
  EXPECT_EQ(getHeight(near), 0);

  hasLanded = false;
  far->Throw(0.53f * std::sqrt(far->Weight()), far->Position);  // After a small jump it lands on its feet.
  Wait(1);
  EXPECT_FALSE(hasLanded);
  Engine::AudioSource::Started.Clear();
}

TEST_F(BattleTest, ExtraHitEffectsAreRareAndOnlyOnUnits) {
  Choose(1, R"({"commands": [{"time": 9000, "card": "Knight1"}]})");
  Load();
  Frames(300, step);
  ASSERT_EQ(Bodies().size(), 3U);
  // The list starts with a summoner and ends with the newest unit, which is the knight.
  const Visual &summoner = *Bodies().front(), &knight = *Bodies().back();
  EffectLimiter& limiter = session->BattleVisual()->Effects->Limiter;
  // The context is passed as std::any, so the limiter has to check its type. A bare pointer to a
  // visual compiles here too, but must be refused.
  auto canStart = [&](const std::any& context) { return limiter.CanStartEffect("SfxVisual", "Wham", context); };
  using Params = SfxVisualEffectLimiter::Params;
  EXPECT_TRUE(canStart(Params{&knight}));
  EXPECT_FALSE(canStart(Params{&summoner}));
  EXPECT_FALSE(canStart(&knight));  // Not a Params.

  // Reports a critical hit, which starts a waiting time of 5 seconds. The limit itself still
  // belongs to it: after exactly 5 seconds the effect is refused, after 5.01 it is allowed.
  session->BattleVisual()->BattleHandler->OnUnitCriticallyDamaged(Bodies().back().Get(), 1);
  const double hitTime = Engine::Time.Now;
  // Sets the time directly instead of running frames, so that the battle can't change in between.
  Engine::Time.Now = hitTime + 5;
  EXPECT_FALSE(canStart(Params{&knight}));
  Engine::Time.Now = hitTime + 5.01;
  EXPECT_TRUE(canStart(Params{&knight}));
  // The waiting time is over at this point, so a refusal can only come from the missing feature.
  Player().HasFeature = [](std::string_view) { return false; };
  EXPECT_FALSE(canStart(Params{&knight}));
  // Takes the jump in time back before the destructor runs its frames.
  Engine::Time.Now = hitTime;
}

// Without an explanation, players would think that it's a bug when their army is thrown back.
TEST_F(BattleTest, SummonerShowsThatItThrowsAttackersBack) {
  Choose(0);
  Load();
  int outbursts = 0;
  session->BattleVisual()->Effects->OnEffectStarted.Add(
      [&outbursts](IEffect& effect) { outbursts += effect.Name() == "Outburst"; });
  const Battle::ComponentLookup& lookup = Logic().Lookup;
  int summoner = Logic().Other();
  // Takes a share of the maximum health, not of the current health. With a maximum of 1000 and a
  // share of 0.2, the loop runs until health is 200 lower, and each hit asks for what is still
  // missing.
  auto takeHealth = [&](float share) {  // Hits repeatedly, because the damage of a single hit is limited.
    int damage = int(share * float(lookup.Character[summoner]->Health));
    int remainingHealth = std::max(lookup.Health[summoner] - damage, 0);
    // The health component can disappear when the summoner dies, so it has to be checked before
    // each access.
    while (lookup.Health.Has(summoner) && lookup.Health[summoner] > remainingHealth) {
      damage = lookup.Health[summoner] - remainingHealth;
      lookup.DamageApplicator->ReduceHealth({}, -1, summoner, damage, false, false);
    }
  };
  auto visibleWords = [this] {
    std::vector<std::string> words;
    // A word counts as visible while it still has a text object. Effects that have lost theirs are
    // skipped.
    for (const Ref<WordEffect>& word : world.GetAll<WordEffect>()) {
      if (word->Owner()->FindInChildren<Engine::WorldText>()) words.push_back(word->Text);
    }
    return words;
  };
  // The losses add up: 20% isn't enough for an outburst, 40% causes the first, 50% none, and 80%
  // the second.
  takeHealth(0.2f);
  EXPECT_EQ(outbursts, 0);
  // Puts another word on the screen, so that there is something for the shout to replace.
  session->BattleVisual()->Effects->StartStatusEffect(Bodies()[0].Get(), "CriticalHit", "", false);
  EXPECT_EQ(visibleWords(), std::vector<std::string>{"STR_CRITICAL"});
  takeHealth(0.2f);
  EXPECT_EQ(outbursts, 1);
  // The shout replaces all other words.
  EXPECT_EQ(visibleWords(), std::vector<std::string>{"STR_SUMMONER_OUTBURST"});
  takeHealth(0.1f);  // No further crown.
  EXPECT_EQ(outbursts, 1);
  takeHealth(0.3f);
  EXPECT_EQ(outbursts, 2);
  takeHealth(1);  // The last crown ends the battle.
  EXPECT_EQ(outbursts, 2);
}

// Summoners can't be frozen, so they don't stand in the ice.
TEST_F(BattleTest, FreezeEndsInFrontOfSummoners) {
  Choose(1);
  Load();
  for (const Ref<Visual>& summoner : Bodies()) {
    // Mirrors the distances, so that for both summoners positive values point towards the middle
    // of the lane.
    float toMiddle = summoner->Side == Battle::CombatSide::Player ? 1 : -1;
    constexpr float range = 2.2f;  // The range for which the image of the ice was drawn.
    // With a range of 2.2, a target at distance 1 would put the ice 1.2 behind the summoner's
    // position, so it has to be cut. At distance 5 it reaches from 2.8 to 7.2 and stays whole.
    for (float distance : {1.f, 5.f}) {
      float target = summoner->Position + distance * toMiddle;
      session->BattleVisual()->Effects->StartAimedPositionalCastEffect(target, {.Type = "Freeze", .Range = range});
      Ref<Engine::Object> ice = world.Find("Freeze");
      // At scale 1 the image reaches as far as the range, so scale times range is half its width.
      float halfWidth = std::abs(ice->Scale().x) * range, center = ice->Position().x;
      float nearEdge = (center - summoner->Position) * toMiddle - halfWidth;
      float farEdge = (center - summoner->Position) * toMiddle + halfWidth;
      // The cut moves just the near edge. For a summoner 1 wide and a target at distance 1, the
      // ice goes from 0.7 to 3.2: its center moves to 1.95 and its half width shrinks to 1.25.
      EXPECT_NEAR(nearEdge, distance == 1 ? summoner->BoxDef.x / 2 + 0.2f : distance - range, 0.01f);
      EXPECT_NEAR(farEdge, distance + range, 0.01f);
      // Removes the ice at once, because otherwise the next search by name could find this one
      // again.
      ice->DestroyNow();
    }
  }
}

// A new unit isn't introduced if the battle has already been won, if the unit has died in the meantime, or while the
// player is aiming a spell or touching the screen. Battles with two human players have no introductions at all.
TEST_F(BattleTest, NewUnitIsIntroducedOnlyIfPlayerIsIdle) {
  // Only the last row expects an introduction, so Druid1 has to stay unknown through all rows
  // before it. A new row that introduces it would have to come after them.
  for (auto [mode, situation] : {std::pair("Pve", "won"),
                                 {"Pvp", "aims"},
                                 {"Pve", "has fallen"},
                                 {"Pve", "touches the screen"},
                                 {"Hotseat", "nothing"},
                                 {"Pvp", "nothing"}}) {
    Choose(1, R"({"mission": "l01_t01_pve02", "left": {"cards": [{"id": "Druid1"}]},
      "commands": [{"time": 9000, "card": "Druid1"}], "mode": ")" +
                  std::string(mode) + "\"}");
    Load();
    // 280 frames are 9240 ms, so the druid has just appeared and the situation can be set up
    // before the introduction begins.
    Frames(280, step);
    // Both sides are character pointers. The suffix sv makes this a comparison of the text instead
    // of the addresses.
    if (situation == "won"sv) session->BattleLogic()->Events.RaiseOnWin();
    world.Get<TestHud>()->IsAiming = situation == "aims"sv;
    // Iterates over a copy, because Remove changes the list of the manager.
    for (const Ref<Visual>& body : std::vector(Bodies())) {
      if (situation == "has fallen"sv && body->Prototype && body->Prototype->Id() == "Druid1")
        session->BattleVisual()->Manager.Remove(*body);
    }
    // The checks after the loop need this: the camera has to find its way back to its home height
    // even from here.
    session->BattleVisual()->Context.Env->BattleCamera->SetPosition(Vector3(0, 4), true);  // Simulates a strong shake.
    if (situation == "touches the screen"sv) Engine::Input.Press(0, {300, 300});
    Frames(45, step);
    // Is also called when nothing was pressed. It makes sure that no touch is left over for the
    // next row.
    Engine::Input.Release(0, {300, 300});
    bool isIntroduced = situation == "nothing"sv && mode == "Pvp"sv;
    EXPECT_EQ(session->IsPaused(), isIntroduced) << situation;
    EXPECT_EQ(IntrodactibleUnits::IsKnown("Druid1"), isIntroduced) << situation;
  }
  BattleCam& camera = *session->BattleVisual()->Context.Env->BattleCamera;
  // Gives the introduction of the last row time to end. The camera then has to be back at its
  // normal height and zoomed out.
  Frames(200, step);
  EXPECT_NEAR(camera.Position().y, camera.HomeY(), 0.01f);
  EXPECT_GE(camera.Zoom(), camera.Limits.ZoomMax);
}

// A unit that explodes at the first enemy is introduced before that, even if an enemy is very close.
TEST_F(BattleTest, SuicideUnitIsIntroducedBeforeExploding) {
  // The lane is shorter than the usual 24, so the enemy is close from the start. 310 frames leave
  // little more than a second after the card is played at 9000 ms.
  Choose(1, R"({"mode": "Pvp", "mission": "l01_t01_pve02", "length": 10, "left": {"cards": [{"id": "Suicider1"}]},
    "commands": [{"time": 9000, "card": "Suicider1"}]})");
  Load();
  Frames(310, step);
  EXPECT_TRUE(IntrodactibleUnits::IsKnown("Suicider1"));
}

// A unit's introduction can slow the battle down instead of pausing it.
TEST_F(BattleTest, UnitIntroductionCanSlowBattleDown) {
  // Replaces the normal introduction by one with a slowdown factor of 0.2. This has to happen
  // before Load.
  world.Assets.AddText(
      "Prefabs/Battle/Effects/UnitIntro.json",
      R"({"BaseEffect": {}, "UnitIntroCSEffect": {"AnimatedIntroTimeOffset": 1, "SlowDownTimeOffset": 0.5, "SlowDownCoef": 0.2, "SlowUpTimeOffset": 2}})");
  Choose(1, R"({"mode": "Pvp", "mission": "l01_t01_pve02", "left": {"cards": [{"id": "Druid1"}]},
    "commands": [{"time": 9000, "card": "Druid1"}]})");
  Load();
  std::string speeds;
  for (int i = 0; i < 480; i++) {
    Frames(1, step);
    std::string now =
        fmt::format("{:.1f}{} ", session->BattleSpeedCoef(), IntrodactibleUnits::IsKnown("Druid1") ? " known" : "");
    // Adds a state only when it differs from the last one, so that hundreds of frames shrink to
    // the few changes that matter.
    if (!speeds.ends_with(now)) speeds += now;
    EXPECT_FALSE(session->IsPaused());
  }
  // The battle slows down, the unit becomes known during the slow motion, and then the normal
  // speed returns.
  EXPECT_EQ(speeds, "1.0 0.2 0.2 known 1.0 known ");
}

TEST_F(BattleTest, DoesntLeakVisuals) {
  Choose(4, R"({"mode": "Pvp", "autoplay": true})");
  auto count = [this] {
    int objects = 0;
    // Inactive objects count too, because a visual that is merely hidden still takes up memory.
    for (const Ref<Engine::Object>& root : world.Roots())
      objects += int(root->FindAllInChildren<Visual>(Engine::Include::Inactive).size());
    return objects;
  };
  std::vector<int> counts;
  for (int i = 0; i < 20; i++) {
    Load();
    Frames(150, step);
    ui->LoadScene("MapScene");
    Wait(1);
    counts.push_back(count());
  }
  // The first rounds may still fill caches. From the sixth round on, the number must not grow any
  // more.
  EXPECT_EQ(counts[5], counts[19]);
}

TEST_F(BattleTest, RematchReusesEnvironment) {
  Choose(1, R"({"mode": "Pvp", "autoplay": true, "mission": "l01_t01_pve02"})");
  Load();
  Frames(300, step);
  Ref<BattleEnv> env = world.Get<BattleEnv>();
  // Position and camera are stored as values, so they can show whether the environment drifts a
  // little with each rematch.
  Vector3 layers = env->Find("Layers")->Position();
  float cameraX = env->BattleCamera->Position().x;
  for (int rematch = 0; rematch < 3; rematch++) {
    // Marks the next Load as a rematch. It is set again in each round.
    ui->Context.PersistentData->PushData(Ui::KvUiConfig::DataKey::ReinitBattle, true);
    Load();
    // The steps 35 and 40 of a normal loading process are missing, because the environment is
    // kept.
    EXPECT_EQ((std::vector(percents.begin(), percents.begin() + 7)), (std::vector{2, 10, 15, 20, 25, 30, 45}));
    Frames(300, step);
    // The reference from the first battle has to be valid still: the same object is reused, not
    // replaced by an equal one.
    ASSERT_TRUE(env);
    EXPECT_EQ(world.GetAll<BattleEnv>().size(), 1U);
    EXPECT_EQ(env->Find("Layers")->Position(), layers);
    EXPECT_NEAR(env->BattleCamera->Position().x, cameraX, 0.01f);
    EXPECT_GT(Bodies().size(), 2U);
  }
}

TEST_F(BattleTest, UnloadsAssetBundlesOfPreviousBattle) {
  std::string units = "prefabs/battle/units/prototypes/";
  Choose(2);  // A knight and a wolf.
  // The result doesn't keep the bundle loaded. It only tells whether the bundle still exists.
  auto music = LoadNewBundle("music");
  Load();
  EXPECT_TRUE(music.expired());

  // A rematch only unloads what it doesn't need.
  music = LoadNewBundle("music");
  auto knight = LoadNewBundle(units + "knight1"), wolf = LoadNewBundle(units + "wolf1");
  // The new scenario has only knights, so the wolf's bundle is no longer needed, while the
  // knight's is.
  Choose(1);
  ui->Context.PersistentData->PushData(Ui::KvUiConfig::DataKey::ReinitBattle, true);
  Load();
  EXPECT_FALSE(music.expired());
  EXPECT_FALSE(knight.expired());
  EXPECT_TRUE(wolf.expired());

  std::string environment = *ui->Context.PersistentData->GetData<std::string>("LastCachedEnv");
  // The bundle is named after the path of the environment in lower case, so the path has to be
  // converted first.
  auto scenery = LoadNewBundle(Extensions::ToLower(environment));
  // Loading the same environment again must keep its bundle. Only the change to another one
  // releases it.
  session->BattleVisual()->Factory->LoadEnv(Extensions::GetFilename(environment));
  EXPECT_FALSE(scenery.expired());
  session->BattleVisual()->Factory->LoadEnv("another");
  EXPECT_TRUE(scenery.expired());
}

// Units with missing or damaged files fight with a placeholder body.
TEST_F(BattleTest, RunsWithMissingOrDamagedFiles) {
  auto replaceFile = [this](const std::string& file, const std::string& text) {
    world.Assets.AddText("Prefabs/Battle/Units/" + file + ".json", text);
  };
  // Each file is broken in another way: JSON that ends too early, text that isn't a template, a
  // missing sprite, a missing projectile and sound, and an empty template. Ghost1 is added to the
  // game data below without getting any files here.
  replaceFile("Prototypes/Wolf1", "{\"Prototype\": {");
  replaceFile("Visuals/Golem1", "not a template");
  replaceFile("Visuals/Troll1", R"({"sprite": "Sprites/Nowhere"})");
  replaceFile(
      "Prototypes/Archer1",
      R"({"Prototype": {"Stars": [{"BattleVisual": "Prefabs/Battle/Units/Visuals/Archer1"}], "Projectile": "Prefabs/Nowhere", "AttackSfx": ["Audio/Nowhere"]}})");
  replaceFile("Prototypes/Healer1", "{}");
  Choose(
      0,
      R"({"changes": {"Globals": {"EnergyRechargeSpeedMs": "1"}, "Minions": {"Ghost1": {"Id": "Ghost1", "Type": "Fighter", "Rarity": "Common",
    "Faction": "Misc", "Size": "Normal", "Damage": 1, "Health": 2, "AttackSpeed": 1, "MovementSpeed": 1, "Range": 0.8, "EnergyCost": 1, "Cooldown": 1,
    "PowerScore": 1, "InTheGame": true}}}})");
  // Extends a copy of the scenario made by Choose and puts it back, because the commands are
  // easier to generate in a loop.
  auto scenario = std::make_shared<Battle::Scenario>(*ScenarioSession::Scenario);
  const char* unitIds[] = {"Ghost1", "Wolf1", "Golem1", "Troll1", "Archer1", "Healer1"};
  for (const char* unitId : unitIds) {
    scenario->Left.Cards.push_back({unitId});
    // The number of commands so far gives the delay: 0 for the first unit, 100 ms for the second,
    // 500 ms for the sixth.
    int time = 100 * int(scenario->Commands.size());  // Delays each card so that there is enough energy for all.
    scenario->Commands.push_back({.Time = time, .Card = unitId, .Interval = 1100, .Times = 40});
  }
  ScenarioSession::Scenario = scenario;
  Load();
  // Collects names over the whole battle, because units die and may be gone at the end.
  std::set<std::string> visibleUnits;
  // 1350 frames are 44550 ms, which covers 40 plays at intervals of 1100 ms.
  for (int i = 0; i < 45 * 30; i++) {
    Frames(1, step);
    for (const Ref<Visual>& body : Bodies()) visibleUnits.insert(body->Owner()->Name);
  }
  for (const char* unitId : unitIds) EXPECT_TRUE(visibleUnits.contains(unitId)) << unitId;
  EXPECT_NE(log.find("Prototypes/Wolf1, line 1"), std::string::npos);
  // This error was provoked on purpose, so it is taken out of the log again.
  log.clear();
}

// Each type of unit has its own strip of the lane, with the largest at the back.
TEST_F(BattleTest, LargeUnitsAreDrawnBehindSmallOnes) {
  Choose(8);
  Load();
  BattleEnv& env = *session->BattleVisual()->Context.Env;
  // Units can now stand up to 1 above or below the path. With eight types, each strip is 2 / 8 =
  // 0.25 high.
  env.YRandomShift = 2;
  BattleFactory& factory = *session->BattleVisual()->Factory;
  auto expect = [&](const std::string& unitId, float lowest, float highest, int from, int to) {
    // The place within the strip is random, so several units of each type are checked.
    for (int i = 0; i < 20; i++) {
      Battle::UnitStats stats;
      stats.Id = unitId;
      auto& body = static_cast<Visual&>(factory.CreateUnit(stats, 1000 + i, Battle::CombatSide::Player));
      float y = body.PositionY() - env.PathY();
      EXPECT_TRUE(y >= lowest && y <= highest) << unitId << " at " << y;
      EXPECT_TRUE(body.SortingOrder >= from && body.SortingOrder <= to) << unitId << " drawn at " << body.SortingOrder;
      body.Destroy();
    }
  };
  // The first type is the largest and gets the strip from 0.75 to 1. It covers the first eighth of
  // the sorting orders, from 25 to 25 + 20000 / 8 = 2525. The last type gets the last eighth,
  // which starts at 17525.
  expect(factory.UnitSizes.PlayerUnits.front().UnitId, 0.75f, 1, 25, 2525);
  expect(factory.UnitSizes.PlayerUnits.back().UnitId, -1, -0.75f, 17525, 20025);
}

TEST(Battle, SortingOrderFollowsDepth) {
  EXPECT_EQ(BattleFactory::Offset01ToSortingOrder(0), 25);
  EXPECT_EQ(BattleFactory::Offset01ToSortingOrder(0.25f), 5025);
  EXPECT_EQ(BattleFactory::Offset01ToSortingOrder(1), 20025);
  // The values fit 400 layers that are 50 apart and start at 25. An offset of -0.004 gives -1.6
  // layers, which is cut to -1, and 25 - 50 = -25.
  EXPECT_EQ(BattleFactory::Offset01ToSortingOrder(-0.004f), -25);
}

TEST_F(BattleTest, TauntsAppearOutsideArenaAndDontRepeat) {
  Choose(1);
  Load();
  auto summoner = [this](Battle::CombatSide side) {
    return *std::ranges::find_if(
        Bodies(), [&](const Ref<Visual>& body) { return body->Type == VisType::Character && body->Side == side; });
  };
  Ref<Visual> player = summoner(Battle::CombatSide::Player), enemy = summoner(Battle::CombatSide::Enemy);
  auto bubbles = [this] { return world.GetAll<BattleSpeechBubble>().size(); };
  Ref<IBattleSession> battle(session.Get(), session.Get());

  BossTauntsController taunts;
  session->BattleParams()->Arena = "arena";  // No taunts in the arena.
  taunts.Init(battle, *player, *enemy);
  enemy->OnVisualHit(*enemy, 0.9f);
  EXPECT_EQ(bubbles(), 0U);

  session->BattleParams()->Arena = "Event";
  // Init is called again after the arena has changed, and the same hit as before now has to bring
  // up a bubble.
  taunts.Init(battle, *player, *enemy);
  Frames(1, step);
  enemy->OnVisualHit(*enemy, 0.9f);
  EXPECT_EQ(bubbles(), 1U);
  player->OnVisualHit(*player, 0.9f);  // Too soon after the last taunt.
  // A little more than 6 seconds, after which the first bubble has disappeared and the next taunt
  // is allowed again.
  Frames(6 * 30 + 2, step);
  EXPECT_EQ(bubbles(), 0U);
  player->OnVisualHit(*player, 0.9f);  // The suppressed taunt counts as used.
  EXPECT_EQ(bubbles(), 0U);
  player->OnVisualHit(*player, 0.5f);  // This taunt is new.
  EXPECT_EQ(bubbles(), 1U);

  session->Pause(false);
  // The same time as above, but the pause keeps the bubble on the screen.
  Frames(6 * 30 + 2, step);
  EXPECT_EQ(bubbles(), 1U);
  enemy->OnVisualHit(*enemy, 0.5f);  // Replaces the taunt from before the pause.
  // The old bubble has this frame to disappear. If it stayed, there would be two.
  Frames(1, step);
  EXPECT_EQ(bubbles(), 1U);
}

TEST_F(BattleTest, BossIntroMissionsHaveBossMusic) {
  auto missions = world.Templates.Load("Prefabs/Battle/Env/MissionEnvParam")->Get<MissionEnvParam>();
  auto sounds = world.Templates.Load("Prefabs/Snd/BattleSoundDefs")->Get<Lib::Snd::SoundDef>();
  for (const std::string& mission : missions->BossIntroMissions) {
    // The music is looked up by the ID of the mission. A mission that is added to the list without
    // its own entry for the music fails here and is named in the message.
    const auto* music = sounds->GetMusicClipInfo(mission);
    EXPECT_TRUE(music && music->ClipName.ends_with("/boss")) << mission;
  }
}

TEST_F(BattleTest, DustHasColorOfGround) {
  // The sprite is white, so the result is exactly the color of the ground, whether the effect
  // replaces the color or multiplies it.
  world.Assets.AddText("Prefabs/Battle/Effects/Dust.json",
                       R"({"BaseEffect": {"UseEnvColor": true}, "SpriteRenderer": {"Color": "#ffffff"}})");
  Choose(1);
  Load();
  session->BattleVisual()->Context.Env->GroundTouchColor = {0.5f, 1, 0};
  Ref<IEffect> dust = session->BattleVisual()->Context.Effects->StartWorldPositionEffect({}, "Dust", false, "");
  EXPECT_EQ(dust->Go()->Get<Engine::SpriteRenderer>()->Color, Color(0.5f, 1, 0));
}

// The end of the scenery must never be visible, and the boss always has to be completely visible.
TEST_F(BattleTest, BossIntroFitsAllAspectRatios) {
  // The screen size is global, so it is restored at the end for the other tests.
  Engine::ScreenSize before = Engine::Screen;
  for (Engine::ScreenSize size : {Engine::ScreenSize{1280, 720}, {960, 1050}, {1024, 768}, {2400, 1080}}) {
    std::string resolution = fmt::format("{}x{}", size.Width, size.Height);
    Engine::Screen = size;
    // Empties the stored list, so that each screen size starts as if no introduction had been
    // shown yet.
    settings.Save("unit_intros", std::string("[]"));
    Choose(1, R"({"mode": "Pve", "mission": "l02_t02_pve10", "length": 17})");
    Load();
    BattleEnv& env = *session->BattleVisual()->Context.Env;
    const BattleCam& camera = *env.BattleCamera;
    float sceneryEnd = env.Find("Lane")->Get<Engine::SpriteRenderer>()->WorldBounds().Max().x;
    int frames = 0;
    // Watches the camera on its way to the boss in each frame and stops when the introduction
    // begins, at the latest after 150 frames.
    for (; frames < 150 && !world.Get<BossIntroController>(); frames++) {
      EXPECT_LE(camera.MaxCoords().x, sceneryEnd) << resolution;
      Frames(1, step);
    }
    // The introduction must not start at once. Otherwise the loop would hardly have checked the
    // camera's movement.
    EXPECT_GT(frames, 30) << resolution;
    Frames(30, step);
    ASSERT_TRUE(world.Get<BossIntroController>()) << resolution;
    for (const Ref<Visual>& body : Bodies()) {
      if (body->Type != VisType::Character || body->Side != Battle::CombatSide::Enemy) continue;
      float halfWidth = body->BoxDef.x / 2, x = body->Center()->Position().x;
      // Both sides of the boss have to be inside the picture, measured from the center of its
      // body.
      EXPECT_TRUE(x - halfWidth > camera.MinCoords().x && x + halfWidth < camera.MaxCoords().x) << resolution;
    }
  }
  Engine::Screen = before;
}

TEST_F(BattleTest, PreviewShowsUnitsWithoutBattle) {
  world.Assets.AddText("Scenes/Preview.json", R"({"children": [{"BattlePreviewSession": {}, "EffectManager": {}}]})");
  world.LoadScene("Preview");
  Frames(60);
  Ref<BattlePreviewSession> preview = world.Get<BattlePreviewSession>();
  ASSERT_TRUE(preview && preview->IsReady());
  // The positions are random, so each side is tried 20 times. The player's units stand on the
  // left, the enemy's mirrored on the right, with a gap of 3 between them.
  for (int i = 0; i < 20; i++) {
    float own = preview->AddUnit(*BattleTemplates::Unit("Peasant1"), 1, Battle::CombatSide::Player).Position;
    float other = preview->AddUnit(*BattleTemplates::Unit("Ogre1"), 1, Battle::CombatSide::Enemy).Position;
    EXPECT_TRUE(own >= -7.5f && own <= -1.5f) << own;
    EXPECT_TRUE(other >= 1.5f && other <= 7.5f) << other;
  }
  preview->AddCharacter(*BattleTemplates::Character("SummonerMale"));
  preview->Pause(false);
  // A preview has no battle to stop, so the call must have no effect.
  EXPECT_FALSE(preview->IsPaused());
  // 20 units on each side and one summoner.
  EXPECT_EQ(preview->BattleVisual()->Manager.VisualEntities().size(), 41u);
  // Lets the full preview run for a while, so that errors in the updates of the bodies show up
  // too.
  Frames(30);
}
