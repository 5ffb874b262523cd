#include <algorithm>
#include <optional>
#include <vector>

#include "battle/hud/game_scene.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/sim/manual_targeting.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_session.h"
#include "battle/view/battle_visual.h"
#include "battle/view/session_scheduler.h"
#include "data/user.h"
#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/event_system.h"
#include "engine/core/animator.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/event.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

// Tutorial lessons that take place during a battle.
namespace App::Tut::Lessons {

using Engine::World;
using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;

namespace {

Vis::Visual* FindVisual(const std::function<bool(const Vis::Visual&)>& matches) {
  Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
  for (const Ref<Vis::Visual>& visual : session->BattleVisual()->Manager.VisualEntities()) {
    if (visual && !visual->IsDead() && matches(*visual)) return visual.Get();
  }
  return nullptr;
}
Vis::Visual* FindEnemy(Vis::VisType type) {
  return FindVisual(
      [type](const Vis::Visual& visual) { return visual.Side == Battle::CombatSide::Enemy && visual.Type == type; });
}
// Returns the object's horizontal position on the screen, from 0 (left edge) to 1 (right edge).
float GetScreenX(const Vis::Visual& visual) {
  return World::Current().Get<Vis::BattleEnv>()->BattleCamera->ViewportCoord(visual.Owner()->Position()).x;
}
Vis::Visual* FindEnemySummoner() { return FindEnemy(Vis::VisType::Character); }

// Base class for lessons that can pause the battle until the player taps a highlighted button.
class FightLesson : public LessonScript {
public:
  using LessonScript::LessonScript;

protected:
  void PrepareLesson() {
    session = World::Current().Get<Vis::IBattleSession>();
    lesson.AddCleanup([session = session] {
      if (session) session->Resume();
    });
    aliveToken = std::make_shared<int>();
    lesson.AddCleanup([this] { aliveToken = nullptr; });
  }
  Battle::BattleLogic& Logic() const { return *session->BattleLogic(); }
  Battle::BattleUiModel& Cards() const { return *Logic().GetBattleModel(Logic().LocalPlayerId()); }
  const std::vector<Battle::BattleUiButtonModel*>& CardButtons() const { return Cards().UnitButtons(); }
  static std::string ButtonName(size_t card) { return "BtnUnit_" + std::to_string(card); }

  // Runs `step` after `delay` seconds of battle time, unless the lesson has ended by then.
  void Schedule(float delay, Step step, bool repeat = false) {
    session->BattleScheduler().Schedule(
        [token = std::weak_ptr(aliveToken), step = std::move(step)] {
          if (token.lock()) step();
        },
        delay, repeat);
  }

  // Pauses the battle until the player taps the button, then calls `onTapped`, which may be null.
  void PromptTap(const std::string& button, const char* text, const char* glow, Step onTapped) {
    When({"Click", button}, [this, onTapped = std::move(onTapped)] {
      RemoveHighlight();
      CloseCaption();
      session->Resume();
      if (onTapped) onTapped();
    });
    constexpr bool logicOnly = false;
    session->Pause(logicOnly);
    Highlight({.Name = button, .Pointer = "Fingertip", .Glow = glow, .IsHopping = true});
    if (!Target()) return session->Resume();  // The button isn't visible.
    ShowCaption(text);
  }

  Ref<Vis::IBattleSession> session;

private:
  std::shared_ptr<int> aliveToken;  // Reset when the lesson ends, which cancels its scheduled steps.
};

// Explains the player's very first battle. The first three cards become ready one by one, and each time, the battle is
// paused until the player plays the new card.
class FirstBattleLesson final : public FightLesson {
public:
  using FightLesson::FightLesson;

  void Begin() {
    PrepareLesson();
    World::Current().Get<Vis::BattleEnv>()->SetCanZoom(false);
    if (CardButtons().size() <= Peasant) return;
    PrepareBattle();
    constexpr float loadingScreenDuration = 0.4F;  // Until the loading screen has disappeared.
    Schedule(loadingScreenDuration, [this] { PromptCard(Zazari, "STR_TUT_BATTLE_FIRST"); });
    When({"ChangeEnabled", ButtonName(Grandpa), "True"}, [this] { PromptCard(Grandpa, "STR_TUT_BATTLE_SECOND"); });
    When({"ChangeEnabled", ButtonName(Peasant), "True"},
         [this] { PromptCard(Peasant, "STR_TUT_BATTLE_THIRD", [this] { RepeatPromptIfNoUnitAppears(); }); });
  }

private:
  static constexpr size_t Zazari = 0, Grandpa = 1, Peasant = 2;

  // All times are in milliseconds of battle time.
  void PrepareBattle() {
    Battle::TutorialAccess& access = Logic().TutorialAccess;
    access.SetChargeByRemainingTime(*CardButtons()[Grandpa], 9000);
    access.SetChargeByRemainingTime(*CardButtons()[Peasant], 20200);
    SetFirstRechargeTime(Zazari, 23000);
    SetFirstRechargeTime(Grandpa, 16000);
    constexpr float startEnergy = 6;
    // Never increase the energy: the server assumes the normal amount and would reject cards that cost more.
    access.SetEnergy(Logic().LocalPlayerId(), std::min(startEnergy, Cards().Energy().CurrentCharge));
  }

  // Sets how long the card takes to recharge after it is played for the first time.
  void SetFirstRechargeTime(size_t card, int milliseconds) {
    Cards().OnButtonUsed.Add(
        this, [this, milliseconds, button = CardButtons()[card], isFirstUse = true](int usedButton) mutable {
          if (usedButton == button->Entity && std::exchange(isFirstUse, false))
            Logic().TutorialAccess.SetChargeByRemainingTime(*button, milliseconds);
        });
  }

  // Does nothing if the player is already playing the card.
  void PromptCard(size_t card, const char* text, Step onPlayed = {}) {
    const Battle::BattleUiButtonModel* button = CardButtons()[card];
    if (!button->Available() || Cards().EarlyChoice == button) return;
    PromptTap(ButtonName(card), text, "TutorialBattleCardGlow", std::move(onPlayed));
  }

  // Explains the last card again if no unit has appeared, for example because the player dropped the card before it
  // reached the battlefield.
  void RepeatPromptIfNoUnitAppears() {
    hasNewUnit = false;
    constexpr bool repeat = false;
    unitListener.emplace(BattleEventType::PLAYER_UNIT_SPAWN, repeat, "", [this] { hasNewUnit = true; });
    unitListener->Perform();
    constexpr float maxWait = 12;  // In seconds.
    Schedule(maxWait, [this] {
      if (!hasNewUnit && !Logic().GameOver) PromptCard(Peasant, "STR_TUT_BATTLE_AGAIN");
    });
  }

  bool hasNewUnit = false;
  std::optional<WaitForBattleEventAction> unitListener;
};

// Base class for lessons about a spell or skill that has to be aimed. A hand on the battlefield points at the target.
class AimLesson : public FightLesson {
public:
  using FightLesson::FightLesson;

protected:
  static Vis::Visual* FindEnemyTarget() {
    Vis::Visual* unit = FindEnemy(Vis::VisType::Unit);
    return unit ? unit : FindEnemySummoner();
  }

  struct AimPrompt {
    std::string Button;
    const char* Text;             // Asks the player to tap the button.
    const char* (*GetAimText)();  // Asks the player to aim at the target.
    const char* Glow;
    Vis::Visual* (*FindTarget)();  // No hand is shown if this returns null.
    Step OnTapped = {};
    // How far in front of a summoner the hand points. 0 for spells that strike from above.
    float SummonerOffset = 5;
  };

  void PromptAim(const AimPrompt& prompt) {
    PromptTap(prompt.Button, prompt.Text, prompt.Glow, [=, this] {
      if (prompt.OnTapped) prompt.OnTapped();
      ShowAimCaption(prompt);
      ShowAimHand(prompt);
      LockButtons();
      When({"ChangeEnabled", prompt.Button, "False"}, [this] { EndAim(); });
      // Also raised if the player cancels the spell.
      Logic().Lookup.TargetingTracker->OnManualTargettingEffectStopped.Add(this, [this] { EndAim(); });
    });
  }

private:
  void ShowAimCaption(const AimPrompt& prompt) {
    Vis::Visual* target = prompt.FindTarget();
    bool isLeft = target && GetScreenX(*target) < 0.35F;
    captionText = prompt.GetAimText();
    Narrate({.Emotion = NaratorEmotion::NEUTRAL,
             .Text = captionText,
             .Position = isLeft ? NaratorType::UP_RIGHT : NaratorType::UP_LEFT,
             .IsCaption = true});
  }

  void EndAim() {
    CloseCaption();
    UnlockButtons();
    if (hand) hand->Destroy();
  }

  // Shows a hand that follows its target. If the target dies, the hand moves to another one.
  void ShowAimHand(const AimPrompt& prompt) {
    hand = Engine::Instantiate(World::Current().Templates.Load("Prefabs/Ui/Tut/ScenePointer"));
    hand->Name = "AimPointer";
    lesson.AddCleanup([hand = hand] {
      if (hand) hand->Destroy();
    });
    hand->SetLocalScale(Vector3{-0.013F, 0.013F, 1});
    hand->SetLocalRotation(180);  // Point from above, because the cards are at the bottom.
    auto followTarget = [=, this, hand = hand] {
      if (!hand) return;
      Vis::Visual* target = prompt.FindTarget();
      hand->SetActive(target != nullptr);
      if (!target) return;
      float offset = target->Type == Vis::VisType::Unit ? 0 : prompt.SummonerOffset;
      hand->SetPosition(target->Center()->Position() - Vector3{offset, 0, 0});
      if (captionText != prompt.GetAimText()) ShowAimCaption(prompt);  // The previous target has died.
    };
    hand->Get<Engine::Animator>()->Trigger("Tap");
    followTarget();
    constexpr float interval = 0.03F;
    constexpr bool repeat = true;
    Schedule(interval, followTarget, repeat);
  }

  Ref<Engine::Object> hand;
  const char* captionText = "";
};

// Explains the lightning card. Locks this card at the beginning of the battle, and the other cards during the
// explanation.
class LightningLesson final : public AimLesson {
public:
  using AimLesson::AimLesson;
  void Begin() {
    PrepareLesson();
    hud = World::Current().Get<Ui::GameSceneController>();
    if (!hud || CardButtons().size() <= LightningCard) return;
    lesson.AddCleanup([this] {
      UpdateOtherCards(false, true);
      LockCard(LightningCard, false);
    });
    LockCard(LightningCard, true);
    constexpr float explanationDelay = 9;  // In seconds.
    Schedule(explanationDelay, [this] {
      LockCard(LightningCard, false);
      UpdateOtherCards(true, true);
      if (CardButtons()[LightningCard]->Available()) return PromptLightning();
      ShowCaption("STR_TUT_LIGHTNING_WAIT");  // Explains why the other cards are locked.
      When({"ChangeEnabled", ButtonName(LightningCard), "True"}, [this] {
        CloseCaption();  // The next caption needs a new window, in front of the darkened screen.
        UpdateOtherCards(true, false);
        PromptLightning();
      });
    });
  }

private:
  static constexpr size_t LightningCard = 3;

  static Vis::Visual* FindGrandpa() {
    return FindVisual([](const Vis::Visual& visual) {
      return visual.Side == Battle::CombatSide::Enemy && visual.Prototype && visual.Prototype->Id() == "Grandpa1";
    });
  }
  static Vis::Visual* FindGrandpaOrEnemy() {
    Vis::Visual* grandpa = FindGrandpa();
    return grandpa ? grandpa : FindEnemyTarget();
  }
  void PromptLightning() {
    PromptAim({.Button = ButtonName(LightningCard),
               .Text = "STR_TUT_LIGHTNING",
               .GetAimText = [] { return FindGrandpa() ? "STR_TUT_LIGHTNING_AIM" : "STR_TUT_SKILL_AIM"; },
               .Glow = "TutorialBattleCardGlow",
               .FindTarget = FindGrandpaOrEnemy,
               .OnTapped = [this] { UpdateOtherCards(false, true); },
               .SummonerOffset = 0});
  }
  void LockCard(size_t card, bool shouldLock) {
    if (!session) return;  // The game was restarted, which destroyed the battle.
    if (Ref<Ui::BattleButtonController> button = hud ? hud->GetButtonCntr(int(card)) : nullptr)
      button->LockButton(shouldLock);
  }
  void UpdateOtherCards(bool shouldLock, bool canDrag) {
    for (size_t card = 0; hud && card < LightningCard; ++card) {
      LockCard(card, shouldLock);
      if (Ref<Ui::BattleButtonController> button = hud->GetButtonCntr(int(card))) button->EnableDrag(canDrag);
    }
  }

  Ref<Ui::GameSceneController> hud;
};

// Explains how to use a unit's skill on the battlefield.
class UnitSkillLesson final : public AimLesson {
public:
  using AimLesson::AimLesson;
  void Begin() {
    PrepareLesson();
    auto cardWithSkill =
        std::ranges::find_if(CardButtons(), [](const auto* model) { return model->SkillButtonModel != nullptr; });
    const Battle::BattleUiButtonModel* skill = (*cardWithSkill)->SkillButtonModel;
    std::string buttonName = "BtnSkill_" + skill->ImageName;
    When({"ChangeEnabled", buttonName, "True"}, [this, buttonName] {
      PromptAim({.Button = buttonName,
                 .Text = "STR_TUT_SKILL",
                 .GetAimText = [] { return "STR_TUT_SKILL_AIM"; },
                 .Glow = "TutorialSkillGlow",
                 .FindTarget = FindEnemyTarget});
    });
  }
};

// Ends a gesture lesson if the player continued the battle without making the gesture.
const Trigger battleContinued = {"ActionFinished", "GestureLesson"};

// Explains one of the two camera gestures, swiping or zooming, while the battle is paused and the other gesture is
// disabled.
class GestureLesson : public LessonScript {
public:
  using LessonScript::LessonScript;

protected:
  // Explains the gesture and pauses the battle until the player makes it. After `maxGestureDuration` seconds, a tap is
  // enough to continue.
  void ExplainGesture(NaratorEmotion emotion, const char* text, const char* animation,
                      void (Vis::BattleEnv::*allowOtherGesture)(bool), float maxGestureDuration = 15) {
    Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
    Ref<Vis::BattleEnv> environment = World::Current().Get<Vis::BattleEnv>();
    constexpr bool logicOnly = false;
    session->Pause(logicOnly);
    (environment.Get()->*allowOtherGesture)(false);
    lesson.AddCleanup([=] {
      if (session) session->Resume();
      if (environment) (environment.Get()->*allowOtherGesture)(true);
    });
    Engine::Run(environment, LockCardsWhilePaused(session));
    NarratorLine line{.Emotion = emotion, .Text = text, .HasMore = true, .HasVeil = false};
    Narrate(line, [=, this]() mutable {
      line.HasMore = false;
      line.IsCaption = true;  // Keep the text visible, because players may have tapped without reading it.
      Narrate(line);
      Ref<Engine::Rectangle> hand = ShowHand(animation);
      if (session && session->IsPaused()) LockButtons();
      line.IsCaption = false;
      Engine::CallLater(hand, maxGestureDuration, [=, this] { AllowToContinue(line, session); });
    });
    Engine::CoroutineHandle tapForwarding = Engine::Run(environment, ForwardTapsToNarrator());
    lesson.AddCleanup([tapForwarding]() mutable { tapForwarding.Stop(); });
  }

private:
  Ref<Engine::Rectangle> ShowHand(const char* animation) {
    Ref<Engine::Object> hand = Engine::Instantiate(World::Current().Templates.Load("Prefabs/Ui/Tut/Pointer"),
                                                   Lib::Ui::UiManager::Current()->SceneCanvas->TopPanel);
    hand->Name = std::string("Pointer") + animation;
    Ref<Engine::Rectangle> rectangle = hand->Get<Engine::Rectangle>();
    rectangle->SetAnchors({0.5F, 0}, {0.5F, 0});
    // Between the text and the cards, which are anchored to the bottom edge of the screen.
    rectangle->SetAnchoredPosition({0, 390});
    hand->Get<Engine::Canvas>()->Order = 1999;  // Behind windows, such as the pause menu.
    hand->Get<Engine::Animator>()->Trigger(animation);
    lesson.AddCleanup([hand] {
      if (hand) hand->Destroy();
    });
    return rectangle;
  }

  // Lets players continue with a tap if they can't make the gesture, for example because they have no mouse wheel.
  void AllowToContinue(const NarratorLine& line, Ref<Vis::IBattleSession> session) {
    UnlockButtons();  // The narrator's window is a button, too, and has to react to taps.
    Narrate(line, [session] {
      if (session) session->Resume();
    });
    // Let touches pass through the narrator, so that the gesture works everywhere. ForwardTapsToNarrator still detects
    // taps on her.
    if (Ref<Lib::Ui::WindowController> narrator = NarratorWindow()) narrator->Owner()->Add<Engine::IgnoreTouches>();
  }

  // Locks the cards while the battle is paused, because units that are summoned during the pause would only appear
  // after it. Then ends the lesson if the player continued without making the gesture.
  static Engine::Coroutine LockCardsWhilePaused(Ref<Vis::IBattleSession> session) {
    Ref<Ui::GameSceneController> hud = World::Current().Get<Ui::GameSceneController>();
    std::vector<Ref<Ui::BattleButtonController>> cards;  // Stored because their indexes may change in the meantime.
    for (int card = 0; hud && hud->GetButtonCntr(card); card++) cards.push_back(hud->GetButtonCntr(card));
    for (const Ref<Ui::BattleButtonController>& card : cards) card->LockButton(true);
    while (session && session->IsPaused()) co_await Engine::NextFrame();
    for (const Ref<Ui::BattleButtonController>& card : cards) {
      if (card) card->LockButton(false);
    }
    Event{Types::ActionFinished, battleContinued.Param}.Send();
  }

  // Makes taps beside the narrator and on the locked cards count as taps on the narrator. In most lessons, the
  // narrator's veil does that, but here it would also block the swipes.
  static Engine::Coroutine ForwardTapsToNarrator() {
    Vector2 touchStart;
    while (true) {
      co_await Engine::NextFrame();
      bool hasTapped = false;
      for (const Engine::Touch& touch : Engine::Input.Touches()) {
        if (touch.Phase == Engine::TouchPhase::Began) touchStart = touch.Position;
        bool isTap = touch.Phase == Engine::TouchPhase::Ended &&
                     (touch.Position - touchStart).Length() < Engine::EventSystem::TapTolerance();
        if (isTap && IsBesideNarrator(Engine::Canvas::Pick(touch.Position).Object)) hasTapped = true;
      }
      Ref<Lib::Ui::WindowController> narrator = NarratorWindow();
      if (hasTapped && narrator) narrator->Get<Engine::Button>()->Click();
    }
  }
  static Ref<Lib::Ui::WindowController> NarratorWindow() {
    return Lib::Ui::UiManager::Current()->WindowManager.GetWindow(Ui::KvUiConfig::Window::TutorialNarrator);
  }
  static bool IsBesideNarrator(const Ref<Engine::Object>& touched) {
    bool isOnCard = touched && touched->FindInParents<Ui::BattleButtonController>();
    if (!touched || isOnCard) return true;
    // The HUD covers the screen, but only its buttons react to taps.
    return touched->FindInParents<Ui::GameSceneController>() && !touched->FindInParents<Engine::Button>();
  }
};

class SwipeLesson final : public GestureLesson {
public:
  using GestureLesson::GestureLesson;
  void Begin() {
    // If the enemy summoner is already visible, there is nothing to explain. The lesson then has no end triggers, so
    // the next event ends it.
    lesson.EndTriggers.clear();
    Vis::Visual* summoner = FindEnemySummoner();
    if (!summoner || GetScreenX(*summoner) < 1) return;
    lesson.EndTriggers = {{"BecameVisible", summoner->Owner()->Name}, battleContinued};
    ExplainGesture(NaratorEmotion::NEUTRAL, "STR_TUTORIAL_SWIPE", "Swipe", &Vis::BattleEnv::SetCanZoom);
  }

  // Starts the zoom lesson three seconds after this one.
  static void ScheduleZoomLesson() {
    Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
    if (session) session->BattleScheduler().Schedule([] { Event{Types::ActionFinished, "Part4_Swipe"}.Send(); }, 3);
  }
};

class ZoomLesson final : public GestureLesson {
public:
  using GestureLesson::GestureLesson;
  void Begin() {
    bool isMobile = IsMobile();
    ExplainGesture(NaratorEmotion::OOO, isMobile ? "STR_TUTORIAL_ZOOM" : "STR_TUTORIAL_ZOOM_WHEEL",
                   isMobile ? "Zoom" : "Wheel", &Vis::BattleEnv::SetCanSwipe, isMobile ? 15 : 5);
  }
};

// Events that interrupt a lesson. The first list contains only defeats and draws, the second any way a battle can end,
// including quitting.
const std::vector<Trigger> notWonTriggers = {{"BattleFinished", "Lost"}, {"BattleFinished", "Draw"}};
const std::vector<Trigger> battleEndTriggers = {{"BattleFinished"}, {"BattleQuit"}};

}  // namespace

std::unique_ptr<Part> OneMission(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<FirstBattleLesson>(step.Id);
  const std::string& missionId = step.Condition1;
  lesson->StartTriggers = {{"BattleLoaded", missionId}};
  lesson->EndTriggers = {{"MissionWon"}};
  lesson->ResetTriggers = notWonTriggers;
  return lesson;
}

std::unique_ptr<Part> Lightning(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<LightningLesson>(step.Id);
  const std::string& missionId = step.Condition1;
  lesson->StartTriggers = {{"BattleLoaded", missionId}};
  lesson->EndTriggers = {{"MissionWon"}};
  lesson->ResetTriggers = notWonTriggers;
  return lesson;
}

std::unique_ptr<Part> ManualSkill(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<UnitSkillLesson>(step.Id);
  lesson->StartTriggers = {{"BattleLoaded"}};
  lesson->FeatureConditions = {[] { return !Player().Data.RandomDecks.Enabled; }};
  lesson->Conditions = {HasManualUnitSkillCondition()};
  lesson->EndTriggers = {{"SpellCasted", "GroundSpikes"}};
  lesson->ResetTriggers = battleEndTriggers;
  return lesson;
}

std::unique_ptr<Part> Swipe(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<SwipeLesson>(step.Id);
  const std::string& missionId = step.Condition1;
  lesson->StartTriggers = {{"BattleLoaded", missionId}};
  lesson->ResetTriggers = battleEndTriggers;
  lesson->EndActions = {SwipeLesson::ScheduleZoomLesson};
  return lesson;
}

std::unique_ptr<Part> Zoom(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<ZoomLesson>(step.Id);
  lesson->StartTriggers = {{"ActionFinished", "Part4_Swipe"}};  // Sent a few seconds after the "Swipe" lesson.
  lesson->Conditions = {[] {  // If the battle is already decided, both gestures are taught in another battle.
    Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
    return session && !session->BattleLogic()->IsDecided();
  }};
  // At the "min" limit, the player sees as much of the battlefield as possible.
  lesson->EndTriggers = {{"ZoomLimit", "min"}, battleContinued};
  lesson->ResetTriggers = battleEndTriggers;
  return lesson;
}

}  // namespace App::Tut::Lessons
