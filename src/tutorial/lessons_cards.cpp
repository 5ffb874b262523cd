#include "battle/screens/versus_window.h"
#include "kit/main_frame_handler.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/ui_manager.h"
#include "ui/kv_ui_config.h"

// Lessons about the player's cards.
namespace App::Tut::Lessons {

namespace {

// The player has enough cards to choose: the way to them glows.
class Change final : public Script {
public:
  using Script::Script;
  void Begin() {
    NoVersusWindow();
    Tell({NaratorEmotion::GOOD, "STR_TUT_V4_CHANGE_UNITa"}, [this] { Light({.Name = "Cards", .HasPointer = false, .Glow = "TutorialMenuCardGlow"}); });
  }
};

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
    Light({.Name = unit, .Below = window, .Usable = "Btn_" + unit, .Glow = "TutorialCardGlow"});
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
  part->EndActions = {[] { Say({NaratorEmotion::NEUTRAL, "STR_TUT_CHANGE_UNIT"}); }};
  return part;
}

std::unique_ptr<Part> ChangeUnitReminder(const Db::TutorialStep& step) {
  auto part = std::make_unique<Part>(step.Id);
  part->StartTriggers = {{"WindowOpenFinished", step.Trigger}};
  part->Conditions = {TutorialPartFinishedCondition("ChangeUnit")};
  part->StartActions = {[] { Say({NaratorEmotion::FEAR, "STR_TUT_V4_CHANGE_UNITc"}); }};
  part->EndTriggers = {{"Click", "TutorialNarrator"}};
  return part;
}

std::unique_ptr<Part> UpgradeUnit(const Db::TutorialStep& step) {
  auto part = Scripted<Upgrade>(step.Id, step.Condition2);
  part->StartTriggers = {{"WindowOpen", "VersusWindow 3x2"}, {"WindowOpen", "VersusWindow 4x2"}};
  part->Conditions = {FinishedMissionCondition(step.Condition1), HasMinionCondition(step.Condition2), CanLevelUpHeroCondition(step.Condition2)};
  part->EndTriggers = {{"Click", "BtnUpgrade_" + step.Condition2}};
  return part;
}

}  // namespace App::Tut::Lessons
