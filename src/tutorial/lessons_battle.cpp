#include <array>

#include "battle/sim/battle_logic.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_session.h"
#include "battle/view/battle_visual.h"
#include "battle/view/session_scheduler.h"
#include "engine/core/animator.h"
#include "engine/core/world.h"
#include "figure/visual.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/ui_manager.h"
#include "ui/event.h"

// Lessons during a fight.
namespace App::Tut::Lessons {

using Engine::World;
using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;

namespace {

// A card in the light, which hops now and then while the battle waits for it.
class CardPrompt {
public:
  CardPrompt(Part& lesson, const std::string& button)
      : light(Spotlight::In(lesson, {.Name = button, .Pointer = "Center", .HasPointer = false})) {
    lesson.WhenOver([this] { Hide(); });
  }
  void Show() {
    light->Show();
    Ref<Engine::Object> card = light->Target();
    if (!card) return;
    if (!glow) {
      glow = Engine::Instantiate(World::Current().Templates.Load("Prefabs/Ui/Tut/TutorialBattleCardGlow"), card);
      glow->SetSiblingIndex(0);
    }
    glow->SetActive(true);
    hops = Engine::Run(light->Target()->Get<Lib::Ui::Comp::CButton>(), Hop(card));
  }
  void Hide() {
    light->Hide();
    hops.Stop();
    if (glow) glow->SetActive(false);
  }

private:
  static Engine::Routine Hop(Ref<Engine::Object> card) {
    while (true) {
      co_await Engine::RealSeconds(3);
      if (Ref<Engine::Animator> animator = card->Get<Engine::Animator>()) animator->Trigger("Bump");
    }
  }

  std::shared_ptr<Spotlight> light;
  Ref<Engine::Object> glow;
  Engine::RoutineHandle hops;
};

// The very first battle. It stands still when one of the first three cards is ready, until the player has played it.
class FirstBattle final : public Tracked {
public:
  explicit FirstBattle(Part& lesson) : lesson(lesson) {}

  void Begin() {
    session = World::Current().Get<Vis::IBattleSession>();
    Battle::BattleLogic& battle = *session->BattleLogic();
    cards = battle.GetBattleModel(battle.Own())->UnitButtons();
    cards.resize(std::min(cards.size(), ReadyAt.size()));
    prompts.clear();
    for (size_t i = 0; i < cards.size(); ++i) {
      prompts.push_back(std::make_unique<CardPrompt>(lesson, ButtonOf(i)));
      if (i == 0) battle.TutorialAccess.SetCharge(*cards[i], 1);
      else battle.TutorialAccess.SetChargeByRemainingTime(*cards[i], ReadyAt[i]);
    }
    battle.TutorialAccess.SetEnergy(battle.Own(), 6);
    if (cards.size() > 1) {
      if (auto stats = battle.TutorialAccess.GetUnitStatsOfEntity(cards[1]->Entity)) stats->Range = 5;
    }
    played = -1;
    hasNewUnit = false;
    World::Current().Get<Vis::BattleEnv>()->SetCanZoom(false);
    Event::Register<&FirstBattle::OnUiEvent>(this);
    lesson.WhenOver([this] { Event::Unregister<&FirstBattle::OnUiEvent>(this); });
    lesson.WhenOver([session = session] { if (session) session->Resume(); });
    Ask(0);
  }

private:
  static constexpr std::array<int, 3> ReadyAt = {0, 9000, 20200};      // Milliseconds of battle.
  static constexpr std::array<int, 3> ReadyAgain = {23000, 16000, 0};  // 0: as usual.
  static std::string ButtonOf(size_t card) { return "BtnUnit_" + std::to_string(card); }

  void Ask(size_t card) {
    if (card >= cards.size()) return;
    asked = static_cast<int>(card);
    session->Pause(false);
    prompts[card]->Show();
  }

  void OnUiEvent(const Event& event) {
    if (!session) return;
    for (size_t card = 0; card < cards.size(); ++card) {
      if (event.Param != ButtonOf(card)) continue;
      int index = static_cast<int>(card);
      if (event.Type == Types::Click && !event.Param2 && asked == index) OnPlayed(card);
      else if (event.Type == Types::ChangeEnabled && event.Param2 == "True" && played < index && asked != index) Ask(card);
    }
  }

  void OnPlayed(size_t card) {
    bool isFirstTime = played < static_cast<int>(card);
    asked = -1;
    played = std::max(played, static_cast<int>(card));
    prompts[card]->Hide();
    if (ReadyAgain[card] > 0) session->BattleLogic()->TutorialAccess.SetChargeByRemainingTime(*cards[card], ReadyAgain[card]);
    session->Resume();
    if (card == 2 && isFirstTime) WatchForUnit();
  }

  // A child may have let go of the last card before it lay on the field.
  void WatchForUnit() {
    session->BattleLogic()->Events.OnUnitCreated.Add(this, [this](Battle::IVisualUnit*, Battle::IVisualUnit* owner) {
      auto* summoner = dynamic_cast<Vis::Visual*>(owner);
      if (summoner && summoner->Side == Battle::CombatSide::Player) hasNewUnit = true;
    });
    session->BattleScheduler().Schedule([self = Ref<FirstBattle>(this)] {
      if (self && !self->hasNewUnit && !self->session->BattleLogic()->GameOver) self->Ask(2);
    }, 12);
  }

  Part& lesson;
  Ref<Vis::IBattleSession> session;
  std::vector<Battle::BattleUiButtonModel*> cards;
  std::vector<std::unique_ptr<CardPrompt>> prompts;
  int asked = -1;
  int played = -1;
  bool hasNewUnit = false;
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
    Tell({emotion, text}, [this, movement] {
      Ref<Engine::Object> hand = Engine::Instantiate(World::Current().Templates.Load("Prefabs/Ui/Tut/Pointer"), Lib::Ui::UiManager::Current()->SceneCanvas->TopPanel);
      hand->Name = std::string("Pointer") + movement;
      hand->SetLocalPosition({});
      hand->Get<Engine::Animator>()->Trigger(movement);
      lesson.WhenOver([hand] { if (hand) hand->Destroy(); });
      Lock();
    });
  }
};

class SwipeGesture final : public Gesture {
public:
  using Gesture::Gesture;
  void Begin() {
    Ref<Vis::Visual> summoner = EnemySummoner();
    lesson.EndTriggers.clear();  // Whoever sees them already has nothing to learn.
    if (!summoner || World::Current().Get<Vis::BattleEnv>()->BattleCamera->ViewportCoord(summoner->Owner()->Position()).x < 1) return;
    lesson.EndTriggers = {{"BecameVisible", summoner->Owner()->Name}};
    Teach(NaratorEmotion::NEUTRAL, "STR_TUTORIAL_SWIPE", "Swipe", &Vis::BattleEnv::SetCanZoom);
  }

  // The other gesture follows.
  static void GoOn() {
    Ref<Vis::IBattleSession> session = World::Current().Get<Vis::IBattleSession>();
    if (session) session->BattleScheduler().Schedule([] { Event{Types::ActionFinished, "Part4_Swipe"}.Send(); }, 3);
  }

private:
  static Ref<Vis::Visual> EnemySummoner() {
    for (const Ref<Vis::Visual>& one : World::Current().Get<Vis::IBattleSession>()->BattleVisual()->Manager.VisualEntities()) {
      if (one && one->Side == Battle::CombatSide::Enemy && one->Type == Vis::VisType::Character) return one;
    }
    return nullptr;
  }
};

class ZoomGesture final : public Gesture {
public:
  using Gesture::Gesture;
  void Begin() {
    bool isPhone = IsPhone();
    Teach(NaratorEmotion::OOO, isPhone ? "STR_TUTORIAL_ZOOM" : "STR_TUTORIAL_ZOOM_WHEEL", isPhone ? "Zoom" : "Wheel", &Vis::BattleEnv::SetCanSwipe);
  }
};

const std::vector<Trigger> anyEnd = {{"BattleFinished"}, {"BattleQuit"}};

}  // namespace

std::unique_ptr<Part> OneMission(const Db::TutorialStep& step) {
  auto part = std::make_unique<Part>(step.Id);
  part->StartTriggers = {{"BattleLoaded", step.Condition1}};
  part->EndTriggers = {{"MissionWon"}};
  part->ResetTriggers = {{"BattleFinished", "Lost"}, {"BattleFinished", "Draw"}};
  part->StartActions = {[lesson = std::make_shared<FirstBattle>(*part)] { lesson->Begin(); }};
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
  part->EndTriggers = {{"ZoomLimit", "min"}};
  part->ResetTriggers = anyEnd;
  return part;
}

}  // namespace App::Tut::Lessons
