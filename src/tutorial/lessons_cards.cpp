#include <algorithm>

#include "battle/screens/post_battle_window.h"
#include "battle/screens/versus_window.h"
#include "cards/cards_content_controller.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "kit/main_frame_handler.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

// Lessons about the player's cards.
namespace App::Tut::Lessons {

namespace {

// The player has enough cards to choose: the way to them glows.
class Change final : public Script {
public:
  using Script::Script;
  void Begin() {
    NoVersusWindow();
    Tell({NaratorEmotion::GOOD, "STR_TUT_V4_CHANGE_UNITa"},
         [this] { Light({.Name = "Cards", .Glow = "TutorialMenuCardGlow"}); });
  }
};

Vector3 MiddleOf(const Engine::Object& thing) { return thing.ToWorld(thing.Get<Engine::Rectangle>()->Area().Center()); }

Ui::CardsContentController* CardsPage() {
  Ref<Lib::Ui::MainFrameController> frame =
      Lib::Ui::UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  return frame ? Engine::Cast<Ui::CardsContentController>(frame->GetMiddleContent().Get()) : nullptr;
}

// A hand carries one of the player's cards into the team, again and again, as long as Wick speaks of it.
Engine::Routine ShowDrag(Ref<Engine::Object> wick) {
  co_await Engine::RealSeconds(0.6F);  // The page turns.
  Ui::CardsContentController* page = CardsPage();
  if (!page) co_return;
  auto card =
      std::ranges::find_if(page->Inventory(), [](const auto& one) { return one->Owned() && one->Owner()->IsActive(); });
  auto slot = std::ranges::find_if(page->Slots, [](const auto& one) { return !one->Card(); });
  if (slot == page->Slots.end() && !page->Slots.empty()) --slot;  // In a full team they change places.
  if (card == page->Inventory().end() || slot == page->Slots.end()) co_return;
  if (Ref<Engine::ScrollView> list =
          (*card)->Owner()->GetAbove<Engine::ScrollView>())  // They may have looked at others.
    list->Show(*(*card)->Owner()->Get<Engine::Rectangle>());
  Vector3 from = MiddleOf(*(*card)->Owner()), to = MiddleOf(*(*slot)->Owner());
  Ref<Engine::Object> hand =
      Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Ui/Tut/Pointer"), wick);
  Ref<Engine::Object> carried = Engine::Instantiate((*card)->View->Owner(), hand);
  carried->SetLocalPosition({});
  carried->SetLocalRotation(-6);
  carried->SetSiblingIndex(0);
  for (float t = 0;; t = t < 2 ? t + Engine::Time.Step : 0) {
    float way = std::clamp(t - 0.4F, 0.0F, 1.0F);
    hand->SetPosition(Lerp(from, to, way * way * (3 - 2 * way)));
    co_await Engine::NextFrame();
  }
}

// Her words are in nobody's way: a tap sends her off, and so does a card that has found its place. One that has missed it
// doesn't.
Engine::Routine HushAfterTouch(std::function<void()> hush) {
  constexpr auto wick = Ui::KvUiConfig::Window::TutorialNarratorDown;
  const Lib::Ui::UiManager& ui = *Lib::Ui::UiManager::Current();
  co_await Engine::RealSeconds(0.6F);
  Vector2 from;
  for (bool isMeant = false; ui.WindowManager.IsOpen(wick);) {  // Not with a finger on a message that came in between.
    bool isFree = ui.WindowManager.GetActualWindow()->Name() == wick;
    if (Engine::Input.WasPressed()) isMeant = isFree, from = Engine::Input.Pointer();
    if (isFree && Engine::Input.WentDown(Engine::Key::Back)) break;
    if (isMeant && Engine::Input.WasReleased()) {
      bool isDrag = (Engine::Input.Pointer() - from).Length() >= float(ui.GetPixelDragThreshold());
      co_await Engine::NextFrame();  // The card lands.
      Ui::CardsContentController* page = CardsPage();
      if (!isDrag || !page || page->HasTeamChanged()) break;
      isMeant = false;
      continue;
    }
    co_await Engine::NextFrame();
  }
  hush();
}

// The same window opens after victories.
bool WasLost(const std::string& window) {
  Ref<Lib::Ui::WindowController> open = Lib::Ui::UiManager::Current()->WindowManager.GetWindow(window);
  auto* result = open ? Engine::Cast<Ui::PostBattleView>(open->View.Get()) : nullptr;
  return !result || result->LostScene->IsActive();
}

// In the versus window one of the player's cards can grow: it glows, and then the button in its own window.
class Upgrade final : public Script {
public:
  Upgrade(Part& lesson, std::string unit) : Script(lesson), unit(std::move(unit)) {}
  void Begin() {
    When({"WindowOpenFinished", "PrebattleAnimFinished"}, [this] { ShowUnit(); });
    Lock();
  }

private:
  void ShowUnit() {
    Unlock();
    std::string window = Ui::KvUiConfig::Window::VersusWindow();
    Ref<Lib::Ui::WindowController> versus = Lib::Ui::UiManager::Current()->WindowManager.GetWindow(window);
    if (!versus || static_cast<Ui::VersusWindowController&>(*versus).PvpParams().AutomaticBattleStart) return Abort();
    When({"WindowClose", window}, [this] { Abort(); });
    Light(
        {.Name = unit, .Below = window, .Usable = "Btn_" + unit, .Pointer = "Btn_" + unit, .Glow = "TutorialCardGlow"});
    Comment("STR_TUT_UPGRADE");
    When({"Click", "Btn_" + unit}, [this] {
      Dim();
      Hush();
      When({"WindowClose", "CardInfoWindow"}, [this] { Abort(); });
      When({"WindowOpenFinished", "CardInfoWindow"}, [this] {
        Light({.Name = "BtnUpgrade_" + unit, .Pointer = "Center", .Glow = "TutorialLevelUpGlow"});
        Comment("STR_TUT_UPGRADE_BUTTON");
      });
    });
  }

  const std::string unit;
};

}  // namespace

std::unique_ptr<Part> ChangeUnit(const Db::TutorialStep& step) {
  auto part = Scripted<Change>(step.Id);
  part->StartTriggers = {{"SceneLoaded", step.Trigger}};
  part->Conditions = {FinishedMissionCondition(step.Condition1), MinionsCountCondition(WholeNumber(step.Condition2))};
  part->EndTriggers = {{"Click", "Cards"}};
  part->EndActions = {[] {
    auto hush = Say({.Emotion = NaratorEmotion::NEUTRAL,
                     .Text = "STR_TUT_CHANGE_UNIT",
                     .Place = NaratorType::DOWN_RIGHT,
                     .IsCaption = true});
    Engine::Run(Lib::Ui::UiManager::Current(), HushAfterTouch(hush));
    Ref<Lib::Ui::WindowController> wick =
        Lib::Ui::UiManager::Current()->WindowManager.GetWindow(Ui::KvUiConfig::Window::TutorialNarratorDown);
    if (wick) Engine::Run(wick, ShowDrag(wick->Owner()));
  }};
  return part;
}

std::unique_ptr<Part> ChangeUnitReminder(const Db::TutorialStep& step) {
  auto part = std::make_unique<Part>(step.Id);
  part->StartTriggers = {{.Name = "WindowOpenFinished", .Param = step.Trigger, .Delay = 4}};  // The crowns come first.
  part->ResetTriggers.push_back({"WindowClose", step.Trigger});  // They didn't wait for her.
  part->Conditions = {TutorialPartFinishedCondition("ChangeUnit"), [window = step.Trigger] { return WasLost(window); }};
  part->StartActions = {[] { Say({NaratorEmotion::FEAR, "STR_TUT_V4_CHANGE_UNITc"}); }};
  // The back key closes it without a click.
  part->EndTriggers = {{"Click", "TutorialNarrator"}, {"WindowClose", "TutorialNarrator"}};
  return part;
}

std::unique_ptr<Part> UpgradeUnit(const Db::TutorialStep& step) {
  auto part = Scripted<Upgrade>(step.Id, step.Condition2);
  part->StartTriggers = {{"WindowOpen", "VersusWindow 3x2"}, {"WindowOpen", "VersusWindow 4x2"}};
  part->Conditions = {FinishedMissionCondition(step.Condition1), HasMinionCondition(step.Condition2),
                      CanLevelUpHeroCondition(step.Condition2)};
  part->EndTriggers = {{"Click", "BtnUpgrade_" + step.Condition2}};
  return part;
}

}  // namespace App::Tut::Lessons
