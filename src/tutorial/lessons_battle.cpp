#include <algorithm>
#include <array>
#include <optional>
#include <vector>

#include "base/if_there.h"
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
#include "engine/core/frame_time.h"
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

// Lessons during a fight.
namespace App::Tut::Lessons {

using Engine::World;
using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;

namespace {

Vis::Visual* FirstOf(const std::function<bool(const Vis::Visual&)>& isMeant) {
  Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
  for (const Ref<Vis::Visual>& one : session->BattleVisual()->Manager.VisualEntities()) {
    if (one && !one->HasFallen() && isMeant(*one)) return one.Get();
  }
  return nullptr;
}
Vis::Visual* FirstEnemy(Vis::VisType type) {
  return FirstOf([type](const Vis::Visual& one) { return one.Side == Battle::CombatSide::Enemy && one.Type == type; });
}
Vis::Visual* EnemySummoner() { return FirstEnemy(Vis::VisType::Character); }

// A lesson for which the battle stands still now and then, until the player has played what is in the light.
class FightLesson : public Script {
public:
  using Script::Script;

protected:
  void Enter() {
    session = World::Current().Get<Vis::IBattleSession>();
    lesson.WhenOver([session = session] {
      if (session) session->Resume();
    });
    visit = std::make_shared<int>();
    lesson.WhenOver([this] { visit = nullptr; });
  }
  Battle::BattleLogic& Logic() const { return *session->BattleLogic(); }
  const std::vector<Battle::BattleUiButtonModel*>& Cards() const {
    return Logic().GetBattleModel(Logic().Own())->UnitButtons();
  }
  static std::string ButtonOf(size_t card) { return "BtnUnit_" + std::to_string(card); }

  // In battle time, as long as the lesson goes on.
  void After(float seconds, Step next, bool repeat = false) {
    session->BattleScheduler().Schedule(
        [now = std::weak_ptr(visit), next = std::move(next)] {
          if (now.lock()) next();
        },
        seconds, repeat);
  }

  void Ask(const std::string& button, const char* words, const char* glow) {
    session->Pause(false);
    Light({.Name = button, .Pointer = "Fingertip", .Glow = glow, .Hops = true});
    if (!Target()) return session->Resume();
    Comment(words);
  }
  void Answered() {
    Dim();
    Hush();
    session->Resume();
  }

  Ref<Vis::IBattleSession> session;

private:
  std::shared_ptr<int> visit;  // Of the battle that goes on.
};

// The very first battle. It waits when one of the first three cards is ready.
class FirstBattle final : public FightLesson {
public:
  using FightLesson::FightLesson;

  void Begin() {
    Enter();
    count = std::min(Cards().size(), ReadyAt.size());
    Battle::TutorialAccess& access = Logic().TutorialAccess;
    for (size_t i = 0; i < count; ++i) {
      if (i == 0) access.SetCharge(*Cards()[i], 1);
      else access.SetChargeByRemainingTime(*Cards()[i], ReadyAt[i]);
    }
    access.SetEnergy(Logic().Own(), 6);
    if (count > 1) {
      if (auto stats = access.GetUnitStatsOfEntity(Cards()[1]->Entity)) stats->Range = 5;
    }
    asked = played = -1;
    hasNewUnit = false;
    World::Current().Get<Vis::BattleEnv>()->SetCanZoom(false);
    Event::Register<&FirstBattle::OnUiEvent>(this);
    lesson.WhenOver([this] { Event::Unregister<&FirstBattle::OnUiEvent>(this); });
    After(0.4F, [this] { AskFor(0, "STR_TUT_BATTLE_FIRST"); });  // The loading screen is still there.
  }

private:
  static constexpr std::array<int, 3> ReadyAt = {0, 9000, 20200};      // Milliseconds of battle.
  static constexpr std::array<int, 3> ReadyAgain = {23000, 16000, 0};  // 0: as usual.

  void AskFor(size_t card, const char* words) {
    if (card >= count) return;
    asked = int(card);
    FightLesson::Ask(ButtonOf(card), words, "TutorialBattleCardGlow");
  }

  void OnUiEvent(const Event& event) {
    static constexpr const char* words[] = {"STR_TUT_BATTLE_FIRST", "STR_TUT_BATTLE_SECOND", "STR_TUT_BATTLE_THIRD"};
    for (size_t card = 0; card < count; ++card) {
      if (event.Param != ButtonOf(card)) continue;
      int index = int(card);
      if (event.Type == Types::Click && !event.Param2 && asked == index) OnPlayed(card);
      else if (event.Type == Types::ChangeEnabled && event.Param2 == "True" && played < index && asked != index)
        AskFor(card, words[card]);
    }
  }

  void OnPlayed(size_t card) {
    bool isFirstTime = played < int(card);
    asked = -1;
    played = std::max(played, int(card));
    constexpr float aStep = 0.04F;  // In which the battle empties the card.
    if (ReadyAgain[card] > 0) {
      After(aStep, [this, card] { Logic().TutorialAccess.SetChargeByRemainingTime(*Cards()[card], ReadyAgain[card]); });
    }
    Answered();
    if (card == 2 && isFirstTime) WatchForUnit();
  }

  // A child may have let go of the last card before it lay on the field.
  void WatchForUnit() {
    newUnit.emplace(BattleEventType::PLAYER_UNIT_SPAWN, true, "", [this] { hasNewUnit = true; });
    newUnit->Perform();
    After(12, [this] {
      if (!hasNewUnit && !Logic().GameOver) AskFor(2, "STR_TUT_BATTLE_AGAIN");
    });
  }

  size_t count = 0;  // Of the cards that are explained.
  int asked = -1;
  int played = -1;
  bool hasNewUnit = false;
  std::optional<WaitForBattleEventAction> newUnit;
};

// Who reads slowly, has put the phone down or taps only on cards doesn't come back to a defeat: as long as the hand
// points somewhere, the battle nearly stands still after a while, until the spell has its aim or is put back.
Engine::Routine WaitForAim(Ref<Vis::IBattleSession> session, Ref<Engine::Object> hand, float patience) {
  constexpr float nearlyStill = 0.01F;
  bool isSlow = false;
  for (float waited = 0; session && (hand || isSlow); waited += Engine::Time.UnscaledStep) {
    if (session->IsPaused()) isSlow = false;  // It goes on as usual.
    if (session->IsPaused() || !hand || !session->BattleLogic()->Lookup.TargetingTracker->NeedsAim()) waited = 0;
    if (waited > patience && !isSlow) {
      session->SetBattleSpeed(nearlyStill);
      isSlow = true;
    } else if (waited == 0 && isSlow) {
      session->Pause(true);
      session->Resume();
      isSlow = false;
    }
    co_await Engine::NextFrame();
  }
}

// What is cast wants an aim, too. A hand on the field shows where.
class AimLesson : public FightLesson {
public:
  using FightLesson::FightLesson;

protected:
  static Vis::Visual* Enemy() {
    Vis::Visual* unit = FirstEnemy(Vis::VisType::Unit);
    return unit ? unit : EnemySummoner();
  }

  struct Shot {
    std::string Button;
    const Battle::BattleUiButtonModel* Model;
    const char* Words;
    const char* (*AimWords)();
    const char* Glow;
    Vis::Visual* (*FindTarget)();  // Without one there is no hand.
    Step Tapped = {};
    float BeforeSummoner = 5;  // So far before one the hand points. What strikes from above strikes right there.
    float Patience = 9;        // Until the battle nearly stands still.
    bool IsAgain = false;
  };

  void AskWhenReady(const Shot& shot) {
    if (shot.Model->Available()) AskForAim(shot);
    else When({"ChangeEnabled", shot.Button, "True"}, [=, this] { AskForAim(shot); });
  }

  void AskForAim(const Shot& shot) {
    Ask(shot.Button, shot.Words, shot.Glow);
    When({"Click", shot.Button}, [=, this] {
      Answered();
      if (shot.Tapped) shot.Tapped();
      PointAt(shot);
      Engine::Run(World::Current().Get<Vis::BattleEnv>(), WaitForAim(session, hand, shot.Patience));
      TellAim(shot);
      Lock();
      When({"ChangeEnabled", shot.Button, "False"}, [this] { PutDown(); });
      WatchAim(shot);
    });
  }

private:
  void TellAim(const Shot& shot) {
    Vis::Visual* target = shot.FindTarget();
    bool isLeft =
        target &&
        World::Current().Get<Vis::BattleEnv>()->BattleCamera->ViewportCoord(target->Owner()->Position()).x < 0.35F;
    told = shot.AimWords();
    Tell({NaratorEmotion::NEUTRAL, told, isLeft ? NaratorType::UP_RIGHT : NaratorType::UP_LEFT, false, true});
  }

  void PutDown() {
    Hush();
    Unlock();
    if (hand) hand->Destroy();
  }

  // Who takes it back, or another card, is shown once more. After that they mean it.
  void WatchAim(const Shot& shot) {
    After(
        0.25F,
        [=, this, mine = hand, quiet = 0]() mutable {
          quiet = session->BattleVisual()->UiGame->ExistsSpellCancel() ? 0 : quiet + 1;
          if (mine && quiet == 0 && told != shot.AimWords()) TellAim(shot);  // Who was meant has fallen.
          if (!mine || quiet < 2 || Logic().IsDecided()) return;
          PutDown();
          mine = nullptr;
          if (shot.IsAgain) return;
          Shot again = shot;
          again.IsAgain = true;
          again.Patience = 1;
          AskWhenReady(again);
        },
        true);
  }

  // The hand follows its target, and finds another one when that falls.
  void PointAt(const Shot& shot) {
    hand = Engine::Instantiate(World::Current().Templates.Load("Prefabs/Ui/Tut/ScenePointer"));
    hand->Name = "AimPointer";
    lesson.WhenOver([hand = hand] {
      if (hand) hand->Destroy();
    });
    hand->SetLocalScale(Vector3{-0.013F, 0.013F, 1});
    hand->SetLocalRotation(180);  // From above: the cards lie below.
    auto follow = [hand = hand, findTarget = shot.FindTarget, before = shot.BeforeSummoner] {
      if (!hand) return;
      Vis::Visual* target = findTarget();
      if (target)
        hand->SetPosition(target->Center()->Position() -
                          Vector3{target->Type == Vis::VisType::Unit ? 0.0F : before, 0, 0});
      hand->SetActive(target != nullptr);
    };
    hand->Get<Engine::Animator>()->Trigger("Tap");
    follow();
    After(0.03F, follow, true);
  }

  Ref<Engine::Object> hand;
  const char* told = "";
};

// The lightning waits until its time has come, and then everything else does.
class LightningStrikes final : public AimLesson {
public:
  using AimLesson::AimLesson;
  void Begin() {
    Enter();
    hud = World::Current().Get<Ui::GameSceneController>();
    if (!hud || Cards().size() <= Card) return;
    lesson.WhenOver([this] { SetOthers(false, true), LockCard(Card, false); });
    LockCard(Card, true);
    After(9, [this] {
      LockCard(Card, false);
      SetOthers(true, true);
      if (Cards()[Card]->Available()) return Prompt();
      When({"ChangeEnabled", ButtonOf(Card), "True"}, [this] {
        SetOthers(true, false);
        Prompt();
      });
    });
  }

private:
  static constexpr size_t Card = 3;

  static Vis::Visual* Grandpa() {
    return FirstOf([](const Vis::Visual& one) {
      return one.Side == Battle::CombatSide::Enemy && one.Prototype && one.Prototype->Id() == "Grandpa1";
    });
  }
  static Vis::Visual* GrandpaFirst() {
    Vis::Visual* grandpa = Grandpa();
    return grandpa ? grandpa : Enemy();
  }
  void Prompt() {
    AskForAim({.Button = ButtonOf(Card),
               .Model = Cards()[Card],
               .Words = "STR_TUT_LIGHTNING",
               .AimWords = [] { return Grandpa() ? "STR_TUT_LIGHTNING_AIM" : "STR_TUT_SKILL_AIM"; },
               .Glow = "TutorialBattleCardGlow",
               .FindTarget = GrandpaFirst,
               .Tapped = [this] { SetOthers(false, true); },
               .BeforeSummoner = 0});
  }
  void LockCard(size_t card, bool lock) {
    if (!session) return;  // A new start of the game has ended it.
    if (Ref<Ui::BattleButtonController> button = hud ? hud->GetButtonCntr(int(card)) : nullptr)
      button->LockButton(lock);
  }
  void SetOthers(bool lock, bool canDrag) {
    for (size_t card = 0; hud && card < Card; ++card) {
      LockCard(card, lock);
      if (Ref<Ui::BattleButtonController> button = hud->GetButtonCntr(int(card))) button->EnableDrag(canDrag);
    }
  }

  Ref<Ui::GameSceneController> hud;
};

// A unit on the field can do something when it is told to.
class UnitSkill final : public AimLesson {
public:
  using AimLesson::AimLesson;
  void Begin() {
    Enter();
    auto card = std::ranges::find_if(Cards(), [](const auto* one) { return one->SkillButtonModel != nullptr; });
    const Battle::BattleUiButtonModel* skill = (*card)->SkillButtonModel;
    std::string button = "BtnSkill_" + skill->ImageName;
    When({"ChangeEnabled", button, "True"}, [this, button, skill] {
      AskForAim({.Button = button,
                 .Model = skill,
                 .Words = "STR_TUT_SKILL",
                 .AimWords = [] { return "STR_TUT_SKILL_AIM"; },
                 .Glow = "TutorialSkillGlow",
                 .FindTarget = Enemy});
    });
  }
};

// Lets the player look around. The battle stands still meanwhile, and knows no other gesture.
class Gesture : public Script {
public:
  using Script::Script;

protected:
  void Teach(NaratorEmotion emotion, const char* text, const char* movement, void (Vis::BattleEnv::*allowOther)(bool)) {
    Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
    Ref<Vis::BattleEnv> field = World::Current().Get<Vis::BattleEnv>();
    session->Pause(false);
    (field.Get()->*allowOther)(false);
    lesson.WhenOver([=] {
      if (session) session->Resume();
      if (field) (field.Get()->*allowOther)(true);
    });
    Engine::Run(field, HoldCards(session, IfThere(this, [this] { Abort(); })));
    Words words{.Emotion = emotion, .Text = text, .HasMore = true, .HasVeil = false};
    Tell(words, [=, this]() mutable {
      words.HasMore = false;
      words.IsCaption = true;  // Who has only tapped can still read what the hand wants.
      Tell(words);
      Ref<Engine::Object> hand = Engine::Instantiate(World::Current().Templates.Load("Prefabs/Ui/Tut/Pointer"),
                                                     Lib::Ui::UiManager::Current()->SceneCanvas->TopPanel);
      hand->Name = std::string("Pointer") + movement;
      Ref<Engine::Rectangle> place = hand->Get<Engine::Rectangle>();
      place->SetAnchors({0.5F, 0}, {0.5F, 0});
      place->SetAnchoredPosition({0, 390});       // Between the words and the cards, which hold on to the lower edge.
      hand->Get<Engine::Canvas>()->Order = 1999;  // Below windows, such as the pause.
      hand->Get<Engine::Animator>()->Trigger(movement);
      lesson.WhenOver([hand] {
        if (hand) hand->Destroy();
      });
      if (session && session->IsPaused()) Lock();
      constexpr float patience = 15;  // Who has no wheel, or only taps, fights on.
      Engine::CallLater(place, patience, [=, this]() mutable {
        words.IsCaption = false;
        Tell(words, [session] {
          if (session) session->Resume();
        });
        // The gesture still counts across her words. Taps there are heard like those beside her.
        if (Ref<Lib::Ui::WindowController> wick = Wick()) wick->Owner()->Add<Engine::IgnoreTouches>();
      });
    });
    Engine::RoutineHandle taps = Engine::Run(field, HearTapsBeside());
    lesson.WhenOver([taps]() mutable { taps.Stop(); });
  }

private:
  // Whoever they called now would come only afterwards. Who fights on without it learns it another time.
  static Engine::Routine HoldCards(Ref<Vis::IBattleSession> session, Step giveUp) {
    Ref<Ui::GameSceneController> hud = World::Current().Get<Ui::GameSceneController>();
    std::vector<Ref<Ui::BattleButtonController>> held;  // They may slide on meanwhile.
    for (int card = 0; hud && hud->GetButtonCntr(card); card++) held.push_back(hud->GetButtonCntr(card));
    for (const Ref<Ui::BattleButtonController>& card : held) card->LockButton(true);
    while (session && session->IsPaused()) co_await Engine::NextFrame();
    for (const Ref<Ui::BattleButtonController>& card : held) {
      if (card) card->LockButton(false);
    }
    giveUp();
  }

  // Swipes beside her already count. A tap there is one on her, as everywhere else, and so is one on the dark cards.
  static Engine::Routine HearTapsBeside() {
    Vector2 began;
    while (true) {
      co_await Engine::NextFrame();
      bool hasTapped = false;
      for (const Engine::Touch& touch : Engine::Input.Touches()) {
        if (touch.Phase == Engine::TouchPhase::Began) began = touch.Position;
        hasTapped |= touch.Phase == Engine::TouchPhase::Ended &&
                     (touch.Position - began).Length() < Engine::EventSystem::Slip() &&
                     IsBeside(Engine::Canvas::Pick(touch.Position).On);
      }
      Ref<Lib::Ui::WindowController> wick = Wick();
      if (hasTapped && wick) wick->Get<Engine::Button>()->Click();
    }
  }
  static Ref<Lib::Ui::WindowController> Wick() {
    return Lib::Ui::UiManager::Current()->WindowManager.GetWindow(Ui::KvUiConfig::Window::TutorialNarrator);
  }
  static bool IsBeside(const Ref<Engine::Object>& touched) {
    return !touched || touched->GetAbove<Ui::BattleButtonController>() ||
           (touched->GetAbove<Ui::GameSceneController>() && !touched->GetAbove<Engine::Button>());
  }
};

class SwipeGesture final : public Gesture {
public:
  using Gesture::Gesture;
  void Begin() {
    Vis::Visual* summoner = EnemySummoner();
    lesson.EndTriggers.clear();  // Whoever sees them already has nothing to learn.
    if (!summoner ||
        World::Current().Get<Vis::BattleEnv>()->BattleCamera->ViewportCoord(summoner->Owner()->Position()).x < 1)
      return;
    lesson.EndTriggers = {{"BecameVisible", summoner->Owner()->Name}};
    Teach(NaratorEmotion::NEUTRAL, "STR_TUTORIAL_SWIPE", "Swipe", &Vis::BattleEnv::SetCanZoom);
  }

  // The other gesture follows.
  static void GoOn() {
    Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
    if (session) session->BattleScheduler().Schedule([] { Event{Types::ActionFinished, "Part4_Swipe"}.Send(); }, 3);
  }
};

class ZoomGesture final : public Gesture {
public:
  using Gesture::Gesture;
  void Begin() {
    bool isPhone = IsPhone();
    Teach(NaratorEmotion::OOO, isPhone ? "STR_TUTORIAL_ZOOM" : "STR_TUTORIAL_ZOOM_WHEEL", isPhone ? "Zoom" : "Wheel",
          &Vis::BattleEnv::SetCanSwipe);
    Ref<Vis::BattleEnv> field = World::Current().Get<Vis::BattleEnv>();
    Engine::RoutineHandle watch = Engine::Run(field, WaitForZoom(field));
    lesson.WhenOver([watch]() mutable { watch.Stop(); });
  }

  static constexpr const char* Done = "Part4_Zoom";

private:
  // However far: who has seen the picture grow or shrink knows how it goes.
  static Engine::Routine WaitForZoom(Ref<Vis::BattleEnv> field) {
    constexpr float clear = 0.12F;
    const float before = field->BattleCamera->Zoom();
    while (std::abs(field->BattleCamera->Zoom() / before - 1) < clear) co_await Engine::NextFrame();
    Event{Types::ActionFinished, Done}.Send();
  }
};

// How a fight ends in which nothing was learnt.
const std::vector<Trigger> notWon = {{"BattleFinished", "Lost"}, {"BattleFinished", "Draw"}};
const std::vector<Trigger> anyEnd = {{"BattleFinished"}, {"BattleQuit"}};

}  // namespace

std::unique_ptr<Part> OneMission(const Db::TutorialStep& step) {
  auto part = Scripted<FirstBattle>(step.Id);
  part->StartTriggers = {{"BattleLoaded", step.Condition1}};
  part->EndTriggers = {{"MissionWon"}};
  part->ResetTriggers = notWon;
  return part;
}

std::unique_ptr<Part> Lightning(const Db::TutorialStep& step) {
  auto part = Scripted<LightningStrikes>(step.Id);
  part->StartTriggers = {{"BattleLoaded", step.Condition1}};
  part->EndTriggers = {{"MissionWon"}};
  part->ResetTriggers = notWon;
  return part;
}

std::unique_ptr<Part> ManualSkill(const Db::TutorialStep& step) {
  auto part = Scripted<UnitSkill>(step.Id);
  part->StartTriggers = {{"BattleLoaded"}};
  part->Switches = {[] { return !Player().Data.RandomDecks.Enabled; }};
  part->Conditions = {HasManualUnitSkillCondition()};
  part->EndTriggers = {{"SpellCasted", "GroundSpikes"}};
  part->ResetTriggers = anyEnd;
  return part;
}

std::unique_ptr<Part> Swipe(const Db::TutorialStep& step) {
  auto part = Scripted<SwipeGesture>(step.Id);
  part->StartTriggers = {{"BattleLoaded", step.Condition1}};
  part->ResetTriggers = anyEnd;
  part->EndActions = {SwipeGesture::GoOn};
  return part;
}

std::unique_ptr<Part> Zoom(const Db::TutorialStep& step) {
  auto part = Scripted<ZoomGesture>(step.Id);
  part->StartTriggers = {{"ActionFinished", "Part4_Swipe"}};
  part->Conditions = {[] {  // Who was faster than this learns both another time.
    Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
    return session && !session->BattleLogic()->IsDecided();
  }};
  part->EndTriggers = {{"ZoomLimit", "min"}, {"ActionFinished", ZoomGesture::Done}};
  part->ResetTriggers = anyEnd;
  return part;
}

}  // namespace App::Tut::Lessons
