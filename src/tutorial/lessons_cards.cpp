#include <algorithm>
#include <optional>

#include "battle/screens/post_battle_window.h"
#include "battle/screens/versus_window.h"
#include "cards/cards_content_controller.h"
#include "data/user.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "tutorial/conditions.h"
#include "tutorial/lessons.h"
#include "tutorial/script.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"
#include "ui_common/main_frame_handler.h"

// Tutorial lessons about the player's cards.
namespace App::Tut::Lessons {

namespace {

struct TeamChange {
  std::string NewCard;
  size_t Slot;  // The slot in the team, which may be free.
};

// Suggests the strongest card outside the team for the slot of the weakest card, or for a free slot. Returns nothing if
// this would weaken the team.
std::optional<TeamChange> FindTeamChange(const Ui::CardUtils::Team& team) {
  auto getLevel = [](const Usr::Data::CardInfo* card) { return card ? card->Level : 0; };
  size_t weakest = 0;
  for (size_t slot = 1; slot < team.size(); ++slot) {
    if (getLevel(team[slot]) <= getLevel(team[weakest])) weakest = slot;
  }
  const std::vector<std::string> teamIds = Ui::CardUtils::GetUnitsId(team);
  const Usr::Data::CardInfo* strongest = nullptr;
  for (const auto& [id, card] : Player().Profile.Cards.OwnedCards) {
    if (std::ranges::count(teamIds, id) == 0 && card.Level >= getLevel(strongest)) strongest = &card;
  }
  if (!strongest || strongest->Level < getLevel(team[weakest])) return {};
  return TeamChange{strongest->Id, weakest};
}

// Once the player has enough cards to choose from, suggests changing the team and highlights the button "Cards".
class ChangeUnitLesson final : public LessonScript {
public:
  using LessonScript::LessonScript;
  void Begin() {
    CancelVersusWindow();
    Narrate({NaratorEmotion::GOOD, "STR_TUT_V4_CHANGE_UNITa"},
            [this] { Highlight({.Name = "Cards", .Glow = "TutorialMenuCardGlow"}); });
  }
};

Vector3 GetCenter(const Engine::Object& object) {
  return object.ToWorld(object.Get<Engine::Rectangle>()->Area().Center());
}

Ui::CardsContentController* FindCardsPage() {
  Ref<Lib::Ui::MainFrameController> frame =
      Lib::Ui::UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  return frame ? Engine::Cast<Ui::CardsContentController>(frame->GetMiddleContent().Get()) : nullptr;
}

// Returns the card's position, or the nearest point at the edge of the list if the card is scrolled out of view.
Vector3 GetVisiblePosition(const Engine::Object& card, const Engine::Rectangle& viewport) {
  Vector2 position = viewport.Owner()->ToLocal(GetCenter(card)).xy();
  Vector2 min = viewport.Area().Min();
  Vector2 max = viewport.Area().Max();
  Vector2 visiblePosition(std::clamp(position.x, min.x, max.x), std::clamp(position.y, min.y, max.y));
  return viewport.Owner()->ToWorld(visiblePosition);
}

Engine::Coroutine AnimateDrag(Ref<Engine::Object> hand, Ref<Engine::Object> card, Ref<Engine::Rectangle> viewport,
                              Vector3 slotPosition) {
  constexpr float pauseBefore = 0.4F;
  constexpr float animationDuration = 2;  // The movement itself takes one second.
  Vector3 cardPosition;
  float elapsed = 0;
  while (true) {
    if (card && viewport) cardPosition = GetVisiblePosition(*card, *viewport);
    float progress = std::clamp(elapsed - pauseBefore, 0.0F, 1.0F);
    float easedProgress = progress * progress * (3 - 2 * progress);  // Slow at both ends of the movement.
    hand->SetPosition(Lerp(cardPosition, slotPosition, easedProgress));
    co_await Engine::NextFrame();
    elapsed = elapsed < animationDuration ? elapsed + Engine::Time.Step : 0;
  }
}

// Shows a hand that drags one of the player's cards into the team, again and again. Returns null if no change of the
// team can be suggested.
Ref<Engine::Object> ShowDragHint(const Ui::CardsContentController& page) {
  std::optional<TeamChange> change = FindTeamChange(page.GetUnitsFromSlots());
  if (!change) return nullptr;
  auto card = std::ranges::find_if(page.Inventory(), [&](const auto& item) { return item->Id() == change->NewCard; });
  if (card == page.Inventory().end()) return nullptr;
  const Engine::Object& cardObject = *(*card)->Owner();
  Ref<Engine::ScrollView> scrollView = page.CardsView().ScrollRect();
  scrollView->Show(*cardObject.Get<Engine::Rectangle>());  // The player may have scrolled away.
  Ref<Engine::Object> hand = Engine::Instantiate(Engine::World::Current().Templates.Load("Prefabs/Ui/Tut/Pointer"),
                                                 Lib::Ui::UiManager::Current()->SceneCanvas->TopPanel);
  Ref<Engine::Object> cardCopy = Engine::Instantiate((*card)->View->Owner(), hand);
  cardCopy->SetLocalPosition({});
  cardCopy->SetLocalRotation(-6);
  cardCopy->SetSiblingIndex(0);
  Ref<Engine::Rectangle> viewport = scrollView->Viewport ? scrollView->Viewport : scrollView->Get<Engine::Rectangle>();
  Engine::Run(hand->Get<Engine::Animator>(),
              AnimateDrag(hand, (*card)->Owner(), viewport, GetCenter(*page.Slots[change->Slot]->Owner())));
  return hand;
}

// Explains how to swap cards, with a text and a moving hand, until the player has done so or left the page. The text
// and the hand are hidden while another window is open, and come back afterwards. A tap on the narrator closes only the
// text. Ends early if every other card would weaken the team.
Engine::Coroutine ExplainTeamChange() {
  co_await Engine::RealSeconds(0.6F);  // Wait for the page to open.
  const NarratorLine line{.Emotion = NaratorEmotion::NEUTRAL,
                          .Text = "STR_TUT_CHANGE_UNIT",
                          .Position = NaratorType::DOWN_RIGHT,
                          .IsCaption = true,
                          .IsDismissible = true};
  const Lib::Ui::WindowManager& windows = Lib::Ui::UiManager::Current()->WindowManager;
  Ref<Engine::Object> hand;
  std::function<void()> closeNarrator;
  int initialTeam = 0;
  std::vector<std::string> initialCards;
  const Ref<Ui::CardsContentController> page = FindCardsPage();
  while (page && page == FindCardsPage()) {
    Ref<Lib::Ui::WindowController> window = windows.GetActualWindow();
    bool isPageFree = !window || window->Name() == Ui::KvUiConfig::Window::TutorialNarratorDown;
    std::vector<std::string> cards = Ui::CardUtils::GetUnitsId(page->GetUnitsFromSlots());
    if (hand) {
      bool isHintVisible = isPageFree && initialTeam == page->CurrentTeam;  // The hint is only for this team.
      bool hasChanged = cards != initialCards;
      if (isHintVisible && hasChanged && page->CanClose()) break;  // The player has swapped two cards.
      if (!isHintVisible || hasChanged) {
        hand->Destroy();
        closeNarrator();
      }
    } else if (isPageFree) {
      initialTeam = page->CurrentTeam;
      initialCards = cards;
      hand = ShowDragHint(*page);
      if (!hand) co_return;
      closeNarrator = Say(line);
    }
    co_await Engine::NextFrame();
  }
  if (!hand) co_return;
  hand->Destroy();
  closeNarrator();
}

// Returns true if the battle was lost. The same window also opens after victories.
bool WasBattleLost(const std::string& resultWindow) {
  Ref<Lib::Ui::WindowController> controller = Lib::Ui::UiManager::Current()->WindowManager.GetWindow(resultWindow);
  auto* view = controller ? Engine::Cast<Ui::PostBattleView>(controller->View.Get()) : nullptr;
  return !view || view->LostScene->IsActive();
}

// Highlights a card that can be upgraded in the window before a battle, and then the upgrade button in the card's own
// window.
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
                        MinionsCountCondition(ParseWholeNumber(step.Condition2)),
                        [] { return FindTeamChange(Player().CurrentTeam()).has_value(); }};
  lesson->EndTriggers = {{"Click", "Cards"}};
  ResetOnVersus(*lesson);  // The player may open a mission before the narrator appears.
  lesson->EndActions = {[] { Engine::Run(Lib::Ui::UiManager::Current(), ExplainTeamChange()); }};
  return lesson;
}

std::unique_ptr<Part> ChangeUnitReminder(const Db::TutorialStep& step) {
  auto lesson = std::make_unique<Part>(step.Id);
  // Wait for the animation of the crowns.
  lesson->StartTriggers = {{.Name = "WindowOpenFinished", .Param = step.Trigger, .Delay = 2}};
  lesson->ResetTriggers.push_back({"WindowClose", step.Trigger});  // The player has left before the narrator appeared.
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
