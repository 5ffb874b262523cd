#include <algorithm>
#include <vector>

#include "battle/screens/post_battle_window.h"
#include "battle/screens/versus_window.h"
#include "data/user.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

// Tutorial lessons about the player's cards.
namespace App::Tut::Lessons {

namespace {

// Returns true if the player has a card outside the team that is at least as strong as the weakest card in the team.
// Otherwise, any change would weaken the team.
bool HasReplacement() {
  const std::vector<const Usr::Data::CardInfo*> team = Player().CurrentTeam();  // Empty slots are null.
  return std::ranges::any_of(Player().Profile.Cards.OwnedCards, [&](const auto& entry) {
    const Usr::Data::CardInfo& card = entry.second;
    auto canReplace = [&](const Usr::Data::CardInfo* member) { return !member || member->Level <= card.Level; };
    return std::ranges::count(team, &card) == 0 && std::ranges::any_of(team, canReplace);
  });
}

// Once the player has enough cards to choose from, suggests changing the team and highlights the "Cards" button.
class ChangeUnitLesson final : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    CancelVersusWindow();
    Narrate({NaratorEmotion::GOOD, "STR_TUT_V4_CHANGE_UNITa"},
            [this] { Highlight({.Name = "Cards", .Glow = "TutorialMenuCardGlow"}); });
  }
};

// Returns true if the battle was lost. The same window also opens after victories.
bool WasBattleLost(const std::string& resultWindow) {
  Ref<Lib::Ui::WindowController> controller = Lib::Ui::UiManager::Current()->WindowManager.GetWindow(resultWindow);
  auto* view = controller ? Engine::Cast<Ui::PostBattleView>(controller->View.Get()) : nullptr;
  return !view || view->LostScene->IsActive();
}

// In the versus window, where players prepare for a battle, highlights a card that can be upgraded. Then highlights the
// upgrade button in the card's own window.
class UpgradeUnitLesson final : public LessonScript {
public:
  UpgradeUnitLesson(Part& lesson, std::string unit) : LessonScript(lesson), unit(std::move(unit)) {}
  void Begin() {
    When({"WindowOpenFinished", "PrebattleAnimFinished"}, [this] { HighlightUnit(); });
    LockButtons();
  }

private:
  void HighlightUnit() {
    UnlockButtons();
    std::string versusWindow = Ui::KvUiConfig::Window::VersusWindow();
    Ref<Lib::Ui::WindowController> controller = Lib::Ui::UiManager::Current()->WindowManager.GetWindow(versusWindow);
    if (!controller || static_cast<Ui::VersusWindowController&>(*controller).PvpParams().AutomaticBattleStart)
      return Abort();
    When({"WindowClose", versusWindow}, [this] { Abort(); });
    Highlight({.Name = unit,
               .ParentName = versusWindow,
               .TouchTarget = "Btn_" + unit,
               .Pointer = "Btn_" + unit,
               .Glow = "TutorialCardGlow"});
    ShowCaption("STR_TUT_UPGRADE");
    When({"Click", "Btn_" + unit}, [this] {
      RemoveHighlight();
      CloseCaption();
      When({"WindowClose", "CardInfoWindow"}, [this] { Abort(); });
      When({"WindowOpenFinished", "CardInfoWindow"}, [this] {
        Highlight({.Name = "BtnUpgrade_" + unit, .Pointer = "Center", .Glow = "TutorialLevelUpGlow"});
        ShowCaption("STR_TUT_UPGRADE_BUTTON");
      });
    });
  }

  const std::string unit;
};

}  // namespace

std::unique_ptr<Part> ChangeUnit(const Db::TutorialStep& step) {
  auto lesson = MakeLesson<ChangeUnitLesson>(step.Id);
  lesson->StartTriggers = {{"SceneLoaded", step.Trigger}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1),
                        MinionsCountCondition(ParseWholeNumber(step.Condition2)), HasReplacement};
  lesson->EndTriggers = {{"Click", "Cards"}};
  ResetOnVersus(*lesson);  // The player may open a mission before the narrator appears.
  lesson->EndActions = {[] { Say({NaratorEmotion::NEUTRAL, "STR_TUT_CHANGE_UNIT"}); }};
  return lesson;
}

std::unique_ptr<Part> ChangeUnitReminder(const Db::TutorialStep& step) {
  auto lesson = std::make_unique<Part>(step.Id);
  // Wait for the crown animation.
  lesson->StartTriggers = {{.Name = "WindowOpenFinished", .Param = step.Trigger, .Delay = 2}};
  lesson->ResetTriggers.push_back({"WindowClose", step.Trigger});  // The player left before the narrator appeared.
  lesson->ResetTriggers.push_back({"WindowOpen", "CardInfoWindow"});
  lesson->Conditions = {TutorialPartFinishedCondition("ChangeUnit"),
                        [window = step.Trigger] { return WasBattleLost(window); }};
  lesson->StartActions = {[] { Say({NaratorEmotion::FEAR, "STR_TUT_V4_CHANGE_UNITc"}); }};
  // The back key closes the window without a click.
  lesson->EndTriggers = {{"Click", "TutorialNarrator"}, {"WindowClose", "TutorialNarrator"}};
  return lesson;
}

std::unique_ptr<Part> UpgradeUnit(const Db::TutorialStep& step) {
  const std::string& cardId = step.Condition2;
  auto lesson = MakeLesson<UpgradeUnitLesson>(step.Id, cardId);
  lesson->StartTriggers = {{"WindowOpen", "VersusWindow 3x2"}, {"WindowOpen", "VersusWindow 4x2"}};
  lesson->Conditions = {FinishedMissionCondition(step.Condition1), HasMinionCondition(cardId),
                        CanLevelUpHeroCondition(cardId)};
  lesson->EndTriggers = {{"Click", "BtnUpgrade_" + cardId}};
  return lesson;
}

}  // namespace App::Tut::Lessons
